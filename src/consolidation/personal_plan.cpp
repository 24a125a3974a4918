#include "consolidation/personal_plan.h"

#include "consolidation/plan_payout.h"
#include "consolidation/set_values.h"
#include "core/dates.h"
#include "platform/number.h"

namespace zintra {

namespace {

// Nobody pays into the account of a person who has died: what is still to come, such as a pension
// paid out at once, needs an entry in the scenario. What comes on the first day of that year is
// there, like all that a spouse brings who only marries then.
bool IsLeftOut(const RetirementPlan& plan, float day) {
    const int death = plan.Work.Household.CalendarYear(plan.Work.Death(plan.Owner));
    return day > DayNumberFromDate(death, 1, 1) &&
           !OwnEntries(plan.Work, PlanItem::Terms)[PersonalTerm::AdditionAmount];
}

void AddOneTimeAddition(RetirementPlan& plan) {
    const double date = plan.Work.Item(PlanItem::Terms, PersonalTerm::AdditionDate);
    double& amount = plan.Work.Item(PlanItem::Terms, PersonalTerm::AdditionAmount);
    if (date < plan.Work.Household.FirstPlanYear()) return;  // part of the opening balance
    const float day = DayNumberFromDateNumber(date);
    if (IsLeftOut(plan, day)) amount = 0;
    plan.Events.AddAnnuityEvent(plan.Roth ? AnnuityEvent{day, amount, 0}
                                          : AnnuityEvent{day, 0, amount});
}

}  // namespace

RetirementPlan OpenPersonalPlan(SetWork& work) {
    RetirementPlan plan = OpenRetirementPlan(work, {});
    ReadPlanTerms(plan, PersonalTerm::FirstContribution);
    CheckPlanYears(plan, PersonalTerm::FirstContribution);
    AddOneTimeAddition(plan);
    return plan;
}

ContributionYears EnteredContributionYears(const Plan& plan, std::span<const double> terms) {
    ContributionYears years{RoundToInt(terms[PersonalTerm::FirstContribution]),
                            RoundToInt(terms[PersonalTerm::LastContribution])};
    const int withdrawals = RoundToInt(terms[PersonalTerm::FirstWithdrawal]);
    if (years.Last != 0) return years;
    if (withdrawals > 0) {
        years.Last = withdrawals - 1;
    } else if (years.First > 0) {
        years.Last = plan.CalendarYear(plan.PlanYears());
    }
    return years;
}

ContributionYears IraContributionYears(const Plan& plan, std::span<const double> terms,
                                       std::span<const double> payout, bool roth) {
    ContributionYears years = EnteredContributionYears(plan, terms);
    const int withdrawals = RoundToInt(terms[PersonalTerm::FirstWithdrawal]);
    if (withdrawals > 0) years.Last = MinInt(years.Last, withdrawals - 1);
    const int closed = ClosingYear(payout);
    if (closed >= plan.FirstPlanYear() && (!roth || IsAboutDeath(plan.CurrentProfile))) {
        years.Last = MinInt(years.Last, closed - 1);
    }
    return years;
}

}  // namespace zintra
