// Disability policies pay less while Social Security pays.
#pragma once

#include "engine/projection_run.h"

namespace zintra {

// Takes the disabled person's Social Security benefit of the year off what his policies pay, one
// after another; policies that pay in full are left alone. Once a year, and only in the profiles of
// a disability.
void OffsetDisabilityBenefits(ProjectionRun& run);

}  // namespace zintra
