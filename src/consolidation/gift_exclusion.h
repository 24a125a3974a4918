// The part of the gifts to one person that is free of gift tax each year.
#pragma once

#include "core/plan.h"

namespace zintra {

double AnnualGiftExclusion(const Plan& plan, int calendarYear);

}  // namespace zintra
