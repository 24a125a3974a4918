// What a what-if profile assumes, worked out from the persons' dates and ages.
#pragma once

#include "core/household.h"

namespace zintra {

// The year indexes of retirement, disability and death as the profile has them; all beyond the end
// of the plan in the base plan.
void SetEventYears(Plan& plan, int profile);

}  // namespace zintra
