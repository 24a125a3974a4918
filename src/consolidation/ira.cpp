// Individual retirement accounts (consolidation class 12).
//
// The owner's contributions follow the earned income within the limits of the year; how much of
// them is deductible depends on the income of the last projection. The projection then settles
// both year by year.
#include <algorithm>

#include "consolidation/personal_plan.h"
#include "consolidation/set_values.h"
#include "platform/number.h"
#include "tax/ira_deduction.h"

namespace zintra {

namespace {

constexpr int kPayout = 2;         // item
constexpr int kCatchUpShare = 10;  // characteristics: percent of the further amount from age 50 on

// --- Kinds of accounts ------------------------------------------------------------------------

// 0 to 9; 10 more stand for the same with the further amount from age 50 on, 26 and 36 for Roth
// accounts whose conversion of 2010 is taxed at once.
constexpr int kRoth = 6;
constexpr int kEducation = 9;

bool IsKnownKind(double kind) {
    return kind == std::trunc(kind) && ((kind >= 0 && kind <= 18) || kind == 26 || kind == 36);
}

bool TakesCatchUp(int kind) {
    return kind >= 10 && kind != 26;
}

// Accounts for a spouse live on the earnings of the other one.
bool FollowsOtherEarnings(int kind) {
    constexpr std::array kKinds{3, 4, 5, 7, 8};
    return std::ranges::find(kKinds, kind % 10) != kKinds.end();
}

bool TakesNondeductible(int kind) {
    constexpr std::array kKinds{2, 5, 8, kRoth, kEducation};
    return std::ranges::find(kKinds, kind % 10) != kKinds.end();
}

// --- Entries ----------------------------------------------------------------------------------

void CheckKind(SetWork& work) {
    double& kind = work.Item(PlanItem::Characteristics, PlanCharacteristic::Kind);
    if (IsKnownKind(kind)) return;
    NoticeOf(work, "There is no kind of account " + DecimalText(kind) +
                       ". It is treated as the only plan of its owner (0).");
    kind = 0;
}

// In a what-if profile withdrawals begin with the event, unless the planner chose a year.
void BeginWithdrawalsWithEvent(SetWork& work) {
    if (!work.WhatIf() || AllEntries(work, PlanItem::Terms)[PersonalTerm::FirstWithdrawal]) return;
    const bool spouse = GetSpouseOwnerFlag(work, PlanItem::Characteristics);
    work.Item(PlanItem::Terms, PersonalTerm::FirstWithdrawal) =
        work.Household.CalendarYear(work.EarningsEnd(spouse));
}

// --- Contributions ----------------------------------------------------------------------------

double EarningsOf(Plan& household, bool spouse, int yearIndex) {
    constexpr std::array kClient{
        Line::ClientWages,       Line::ClientBusinessIncome,        Line::ClientNoncashPay,
        Line::ClientDeferredPay, Line::ClientNoncashBusinessIncome, Line::ClientExemptWages};
    constexpr std::array kSpouse{
        Line::SpouseWages,       Line::SpouseBusinessIncome,        Line::SpouseNoncashPay,
        Line::SpouseDeferredPay, Line::SpouseNoncashBusinessIncome, Line::SpouseExemptWages};
    double earnings = 0;
    for (const int line : spouse ? kSpouse : kClient) {
        earnings += household.GetLineValue(line, yearIndex);
    }
    return NotNegative(earnings);
}

class IraContributions {
  public:
    explicit IraContributions(const RetirementPlan& plan)
        : plan_(plan),
          household_(plan.Work.Household),
          years_(IraContributionYears(household_, ItemOf(PlanItem::Terms), ItemOf(kPayout),
                                      plan.Roth)),
          kind_(plan.Kind),
          cap_(plan.Work.Item(PlanItem::Terms, PersonalTerm::LargestContribution)) {}

    bool Any() const { return years_.Last >= MaxInt(years_.First, plan_.YearOf(1)); }

    PlanContributions Of(int yearIndex) const {
        const int year = plan_.YearOf(yearIndex);
        if (!years_.Include(year)) return {};
        const auto status =
            static_cast<FilingStatus>(household_.GetLineValue(Line::TaxFilingStatus, yearIndex));
        const IraLimits limits =
            IraLimitsOf(household_, year, status, LimitOf(year),
                        household_.GetLineValue(Line::AdjustedGrossIncome, yearIndex),
                        household_.GetLineValue(Line::ModifiedAgi, yearIndex));

        IraContribution account{kind_, plan_.Spouse ? Person::Spouse : Person::Client};
        account.Amount = kind_ == kEducation ? limits.Education.Limit : ShareOfEarnings(yearIndex);
        if (cap_ != 0) account.Amount = SmallerOf(account.Amount, cap_);
        LimitIraContributions({&account, 1}, limits);
        return {0, 0, RoundHalfUp(account.Deductible), RoundHalfUp(account.Other)};
    }

  private:
    std::span<const double> ItemOf(int item) const { return plan_.Work.Set.ItemValues.Row(item); }

    IraContributionLimit LimitOf(int year) const {
        IraContributionLimit limit = IraContributionLimitOf(household_, year);
        const double share = plan_.Work.Item(PlanItem::Characteristics, kCatchUpShare);
        if (!TakesCatchUp(kind_)) limit.CatchUp = 0;
        if (share > 0) limit.CatchUp = std::nearbyint(limit.CatchUp * SmallerOf(share, 100) / 100);
        return limit;
    }

    double ShareOfEarnings(int yearIndex) const {
        const bool other = FollowsOtherEarnings(kind_);
        double earnings = EarningsOf(household_, plan_.Spouse != other, yearIndex);
        if (other && earnings == 0) earnings = EarningsOf(household_, plan_.Spouse, yearIndex);
        return RoundHalfUp(earnings * GetItemFraction(plan_.Work, PersonalTerm::EarningsShare));
    }

    const RetirementPlan& plan_;
    Plan& household_;
    const ContributionYears years_;
    const int kind_;
    const double cap_;
};

// The projection writes its own amounts on these lines; it needs them even while all are 0.
void KeepLinesForProjection(const RetirementPlan& plan, bool contributes) {
    const SetWork& work = plan.Work;
    const int owner = plan.Spouse ? 1 : 0;
    work.KeepLine(PlanResult::TaxableWithdrawals + owner);
    const bool nondeductible = contributes && TakesNondeductible(plan.Kind);
    if (contributes) {
        work.KeepLine(PlanResult::Balance);
        if (!plan.Roth && plan.Kind != kEducation) work.KeepLine(PlanResult::Deductible + owner);
    }
    if (nondeductible) work.KeepLine(PlanResult::Nondeductible);
    if (nondeductible || plan.Basis > 0) {
        work.KeepLine(PlanResult::UntaxedWithdrawals);
        work.KeepLine(PlanResult::Basis);
    }
}

}  // namespace

void ConsolidateIra(SetWork& work) {
    CheckKind(work);
    BeginWithdrawalsWithEvent(work);
    RetirementPlan plan = OpenPersonalPlan(work);
    if (plan.Kind == kEducation) plan.Use = WithdrawalUse::Education;
    const IraContributions contributions(plan);
    KeepLinesForProjection(plan, contributions.Any());
    RunPlanYears(plan, [&](int year) { return contributions.Of(year); });
}

}  // namespace zintra
