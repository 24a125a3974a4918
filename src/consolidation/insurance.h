// What the projection reads of insurance policies besides their sets.
#pragma once

#include "core/plan.h"

namespace zintra {

// Most that disability policies pay a year: a share of what the person earned in the year before
// the disability, or an amount, as the planner set it.
double DisabilityBenefitLimit(Plan& plan, bool spouse, int disabilityYear);

}  // namespace zintra
