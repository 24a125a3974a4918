// What individual accounts and Keogh plans have in common: the planner describes both by the same
// terms.
#pragma once

#include "consolidation/retirement_plan.h"
#include "core/retirement_terms.h"

namespace zintra {

// The plan with its terms; a one-time addition stands among its events.
RetirementPlan OpenPersonalPlan(SetWork& work);

// Calendar years in which money is paid in.
struct ContributionYears {
    int First = 0;
    int Last = 0;
    bool Include(int year) const { return year >= First && year <= Last; }
};
// Both read the values of a main item, as a set or its set line holds them. As entered; an open end
// is the year before the withdrawals.
ContributionYears EnteredContributionYears(const Plan& plan, std::span<const double> terms);
// Contributions to an account end before the withdrawals begin and, unless it is a Roth account,
// before a payout of all that it holds. The entries stay as they are, so that a projection has to
// ask here too.
ContributionYears IraContributionYears(const Plan& plan, std::span<const double> terms,
                                       std::span<const double> payout, bool roth);

}  // namespace zintra
