// Federal gift tax of a projection year: Form 709 for both persons.
#pragma once

#include "engine/projection_run.h"

namespace zintra {

// Lines 601 to 614 and the lifetime gifts of the year. Calling it again for the same year gives the
// same result.
void ComputeGiftTaxForYear(ProjectionRun& run);

}  // namespace zintra
