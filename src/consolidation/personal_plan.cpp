#include "consolidation/personal_plan.h"

#include "consolidation/set_values.h"
#include "core/dates.h"
#include "platform/number.h"

namespace zintra {

namespace {

void AddOneTimeAddition(RetirementPlan& plan) {
    const double date = plan.Work.Item(PlanItem::Terms, PersonalTerm::AdditionDate);
    const double amount = plan.Work.Item(PlanItem::Terms, PersonalTerm::AdditionAmount);
    if (date < plan.Work.Household.FirstPlanYear()) return;  // part of the opening balance
    const float day = DayNumberFromDateNumber(date);
    plan.Events.AddAnnuityEvent(plan.Roth ? AnnuityEvent{day, amount, 0}
                                          : AnnuityEvent{day, 0, amount});
}

}  // namespace

RetirementPlan OpenPersonalPlan(SetWork& work) {
    RetirementPlan plan = OpenRetirementPlan(work, {});
    ReadPlanTerms(plan, PersonalTerm::FirstContribution);
    AddOneTimeAddition(plan);
    return plan;
}

ContributionYears EnteredContributionYears(const RetirementPlan& plan) {
    const auto term = [&](int index) { return plan.Work.Item(PlanItem::Terms, index); };
    ContributionYears years{RoundToInt(term(PersonalTerm::FirstContribution)),
                            RoundToInt(term(PersonalTerm::LastContribution))};
    const bool contributes = years.First > 0 || plan.Withdrawal.FirstYear != NeverWithdrawn;
    if (years.Last == 0 && contributes) {
        years.Last = MinInt(plan.YearOf(plan.Work.PlanYears()), plan.Withdrawal.FirstYear - 1);
    }
    return years;
}

ContributionYears IraContributionYears(const RetirementPlan& plan) {
    ContributionYears years = EnteredContributionYears(plan);
    years.Last = MinInt(years.Last, plan.Withdrawal.FirstYear - 1);
    const int profile = plan.Work.Household.CurrentProfile;
    const bool death = profile == Profile::ClientDeath || profile == Profile::SpouseDeath;
    if (plan.Payout.YearIndex != 0 && (!plan.Roth || death)) {
        years.Last = MinInt(years.Last, plan.YearOf(plan.Payout.YearIndex) - 1);
    }
    return years;
}

}  // namespace zintra
