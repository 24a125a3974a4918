// The part of the gifts to one person that is free of gift tax each year.
#pragma once

#include "core/plan.h"

namespace zintra {

// 10,000, since 2002 with the inflation up to the year before, down to whole thousands.
double AnnualGiftExclusion(const Plan& plan, int calendarYear);

}  // namespace zintra
