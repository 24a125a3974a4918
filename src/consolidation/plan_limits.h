// What the law allows to be paid into company and Keogh plans, by year.
#pragma once

#include <vector>

#include "consolidation/consolidation.h"

namespace zintra {

// Stands where no limit applies.
inline constexpr double NoPlanLimit = 99999999999;

struct PlanYearLimits {
    double Compensation = 0;  // pay that counts
    double Overall = 0;       // contributions of owner and company together
    double Deferral = 0;      // the owner's own
    double CatchUp = 0;       // more of them from age 50 on
};
// By year index, from 1 to the last plan year. The code is the kind of plan without its catch-up
// tens, 0 for a Keogh plan.
std::vector<PlanYearLimits> ComputePlanYearLimits(const SetWork& work, int planCode);

}  // namespace zintra
