// Individual retirement accounts, as their consolidation and the projection both see them.
#pragma once

#include "consolidation/personal_plan.h"
#include "consolidation/plans_at_work.h"
#include "tax/ira_deduction.h"

namespace zintra {

RetirementPlan OpenIra(SetWork& work);

// What the owner of an account pays in: a share of the year's earnings, or what the law allows for
// an education account.
class IraContributions {
  public:
    // Both have to outlive this.
    IraContributions(const RetirementPlan& plan, const PlansAtWork& plansAtWork);

    bool Any() const;  // in any year of the plan
    // In the year, before the limits that depend on income and on the owner's other accounts.
    IraContribution WantedIn(int yearIndex) const;

  private:
    bool IsTooOldIn(int year) const;
    double LimitOf(int year) const;
    double ShareOfEarnings(int yearIndex) const;

    const RetirementPlan& plan_;
    const PlansAtWork& plansAtWork_;
    const ContributionYears years_;
    const double cap_;
    const int firstPay_;  // year index: the owner's, in the base plan
};

// What is paid in of a contribution that has been limited, in whole amounts.
PlanContributions PaidIn(const IraContribution& contribution);

}  // namespace zintra
