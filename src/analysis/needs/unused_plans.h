// Retirement plans and annuities that could help when money is short: they count as income once
// they pay out, and the planner decides when that is.
#pragma once

#include "core/household.h"

namespace zintra {

// What a person could have drawn by the end of a year without a penalty.
struct UnusedPlans {
    double CompanyPlans = 0;  // whatever they pay already: an IRA would pay all that is needed
    double Annuities = 0;     // that have paid nothing yet
};
UnusedPlans UnusedPlansOf(const Plan& plan, Person owner, int yearIndex);

// What a person pays into retirement plans in a year, but for those to which the employer adds.
double PaidIntoPlans(const Plan& plan, Person owner, int yearIndex);

}  // namespace zintra
