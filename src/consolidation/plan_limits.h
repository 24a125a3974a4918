// What the law allows to be paid into company and Keogh plans, by year.
#pragma once

#include "core/plan.h"

namespace zintra {

// Stands where no limit applies.
inline constexpr double NoPlanLimit = 99999999999;

// Plans that have their limits in common.
enum class PlanRules {
    Unlimited,
    DefinedContribution,  // regular, top-heavy and Keogh plans
    Elective,             // 401(k) and 403(b)
    Sep,
    Section457,
    Last457Years,  // the three years before retirement
    Simple
};

struct PlanYearLimits {
    double Compensation = NoPlanLimit;  // pay that counts
    double Overall = NoPlanLimit;       // contributions of owner and company together
    double OverallShare = 1;            // the same as a share of the pay that counts
    double Deferral = NoPlanLimit;      // the owner's own
    double CatchUp = 0;                 // more of them from age 50 on
};
PlanYearLimits ComputePlanYearLimits(const Plan& plan, PlanRules rules, int calendarYear);

// Whether the tax act of 2001 holds, which raised the limits and brought catch-up contributions
// and Roth 401(k) plans.
bool HasPensionRulesOf2001(const Plan& plan, int calendarYear);

}  // namespace zintra
