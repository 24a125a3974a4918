#include "consolidation/personal_plan.h"

#include "consolidation/set_values.h"
#include "core/dates.h"
#include "platform/number.h"

namespace zintra {

namespace {

PlanWithdrawal ReadWithdrawal(const SetWork& work) {
    const auto term = [&](int index) { return work.Item(PlanItem::Terms, index); };
    const int firstYear = RoundToInt(term(PersonalTerm::FirstWithdrawal));
    return {RoundToInt(term(PersonalTerm::WithdrawalCode)), term(PersonalTerm::WithdrawalAmount),
            firstYear < 1 ? NeverWithdrawn : firstYear};
}

void AddOneTimeAddition(RetirementPlan& plan) {
    const double date = plan.Work.Item(PlanItem::Terms, PersonalTerm::AdditionDate);
    const double amount = plan.Work.Item(PlanItem::Terms, PersonalTerm::AdditionAmount);
    if (date < plan.Work.Household.FirstPlanYear()) return;  // part of the opening balance
    const float day = DayNumberFromDateNumber(date);
    plan.Events.AddAnnuityEvent(plan.Roth ? AnnuityEvent{day, amount, 0}
                                          : AnnuityEvent{day, 0, amount});
}

// A year from before the owner's birth is a slip of the planner, whatever follows from it.
void CheckYears(const RetirementPlan& plan) {
    const int firstYear = plan.YearOf(1);
    const int birth = firstYear - AgeOf(plan, plan.Spouse, firstYear);
    for (const int term : {PersonalTerm::FirstContribution, PersonalTerm::LastContribution,
                           PersonalTerm::FirstWithdrawal}) {
        const double year = plan.Work.Item(PlanItem::Terms, term);
        if (year == 0 || year >= birth) continue;
        NoticeOf(plan.Work, "The year " + DecimalText(year) + " lies before the owner's birth in " +
                                std::to_string(birth) + ".");
    }
}

}  // namespace

RetirementPlan OpenPersonalPlan(SetWork& work) {
    RetirementPlan plan = OpenRetirementPlan(work, {});
    plan.OpenedIn = RoundToInt(work.Item(PlanItem::Terms, PersonalTerm::FirstContribution));
    plan.Growth = GetItemFraction(work, PersonalTerm::Growth);
    plan.Withdrawal = ReadWithdrawal(work);
    CheckYears(plan);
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
