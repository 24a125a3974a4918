// What a what-if profile assumes, worked out from the persons' dates and ages.
#pragma once

#include "core/household.h"

namespace zintra {

const char* ProfileName(int profile);

// The year indexes of retirement, disability and death in the active profile; all beyond the end of
// the base plan.
void SetEventYears(Plan& plan);
// The same as if what the profile is about didn't happen: people retire and grow old.
void SetEventYearsOfRetirement(Plan& plan);

}  // namespace zintra
