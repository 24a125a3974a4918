// Individual retirement accounts (consolidation class 12).
//
// The owner's contributions follow the earned income within the limits of the year; how much of
// them is deductible depends on the income of the last projection. The projection then settles
// both year by year.
#include "consolidation/ira.h"

#include "consolidation/plan_withdrawals.h"
#include "consolidation/set_values.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr int kPayout = 2;  // item

// --- Entries ----------------------------------------------------------------------------------

void CheckKind(SetWork& work) {
    double& kind = work.Characteristic(CharacteristicsField::Kind);
    if (AccountKind::IsKnown(kind)) return;
    NoticeOf(work, "There is no kind of account " + DecimalText(kind) +
                       ". It is treated as the only plan of its owner (0).");
    kind = 0;
}

// Plans on file hold accounts of the name "Rollover" that say nothing of withdrawals: these are the
// usual ones.
bool IsRolloverWithoutTerms(const SetWork& work) {
    const FilledEntries terms = AllEntries(work, PlanItem::Terms);
    return AccountKind(work.Characteristic(CharacteristicsField::Kind)).IsTraditional() &&
           !terms[PersonalTerm::FirstWithdrawal] && !terms[PersonalTerm::WithdrawalCode] &&
           work.Household.GetSetLineText(work.Set.MainSetLine(), Line::Ira, EntryTexts::First) ==
               "Rollover";
}

// In a what-if profile withdrawals begin with the event, unless the planner chose a year.
void BeginWithdrawals(SetWork& work) {
    const auto term = [&](int row) -> double& { return work.Item(PlanItem::Terms, row); };
    const Person owner = OwnerOf(work);
    if (IsRolloverWithoutTerms(work)) {
        term(PersonalTerm::FirstWithdrawal) = YearOfFirstDistribution(work.Household, owner);
        term(PersonalTerm::WithdrawalCode) =
            AccountKind(AccountKind::Traditional).UsualWithdrawal();
    } else if (work.WhatIf() && !AllEntries(work, PlanItem::Terms)[PersonalTerm::FirstWithdrawal]) {
        term(PersonalTerm::FirstWithdrawal) = work.Household.CalendarYear(work.EarningsEnd(owner));
    }
}

// --- Contributions ----------------------------------------------------------------------------

// Income of the last projection before it deducted what the accounts took; 0 when there was none.
double IncomeForLimits(Plan& household, int line, int yearIndex) {
    double income = household.GetLineValue(line, yearIndex);
    if (income == 0) return 0;
    for (const int deducted :
         {Line::ClientRetirementContributions, Line::SpouseRetirementContributions}) {
        for (const int setLine : household.SetLinesOf(deducted)) {
            if (household.SetLine(setLine).SetType != Line::Ira) continue;
            income += household.GetSetLineValue(setLine, yearIndex);
        }
    }
    return income;
}

// The household's other accounts that take their share of the limits before this one: in their
// order, Roth accounts after all others.
class AccountsBefore {
  public:
    AccountsBefore(const RetirementPlan& plan, const PlansAtWork& plansAtWork)
        : household_(plan.Work.Household), plansAtWork_(plansAtWork) {
        const int own = plan.Work.Set.Dsi;
        for (const int setLine : household_.SetLinesOf(Line::Ira)) {
            const SetLineRecord& record = household_.SetLine(setLine);
            if (record.SetType != Line::Ira || record.Dsi == own) continue;
            const int kind =
                RoundToInt(Characteristic(household_, record.Dsi, CharacteristicsField::Kind));
            const bool roth = AccountKind(kind).IsRoth();
            if (AccountKind(kind).IsEducation() ||
                std::pair(roth, record.Dsi) > std::pair(plan.Roth, own))
                continue;
            accounts_.push_back({kind, OwnerOf(household_, record.Dsi), record.Dsi});
        }
    }

    // As the plan holds them.
    std::vector<IraContribution> ContributionsIn(int yearIndex) const {
        std::vector<IraContribution> contributions;
        for (const Account& account : accounts_) {
            double amount = 0;
            for (const int line :
                 {Line::ClientRetirementContributions, Line::SpouseRetirementContributions,
                  Line::EmployeeContributions}) {
                amount += household_.GetSetLineValue(household_.FindSetLine(line, account.Dsi),
                                                     yearIndex);
            }
            if (amount <= 0) continue;
            const int kind = plansAtWork_.KindInYear(account.Kind, account.Owner, yearIndex);
            contributions.push_back({kind, account.Owner, amount});
        }
        return contributions;
    }

  private:
    struct Account {
        int Kind;
        Person Owner;
        int Dsi;
    };
    Plan& household_;
    const PlansAtWork& plansAtWork_;
    std::vector<Account> accounts_;
};

PlanContributions ContributionsOf(const IraContributions& contributions,
                                  const AccountsBefore& others, Plan& household, int yearIndex) {
    const IraContribution wanted = contributions.WantedIn(yearIndex);
    if (wanted.Amount == 0) return {};
    std::vector<IraContribution> all = others.ContributionsIn(yearIndex);
    all.push_back(wanted);
    const int year = household.CalendarYear(yearIndex);
    const FilingStatus status = StatusIn(household, yearIndex);
    LimitIraContributions(
        all, IraLimitsOf(household, year, status, IraContributionLimitOf(household, year),
                         IncomeForLimits(household, Line::AdjustedGrossIncome, yearIndex),
                         IncomeForLimits(household, Line::ModifiedAgi, yearIndex)));
    return PaidIn(all.back());
}

int FirstPayInBasePlan(const Plan& plan, Person person) {
    const ProfileScope scope(plan, Profile::CommonData);
    int year = 1;
    while (year <= plan.PlanYears() && EarningsForIra(plan, person, year) == 0) ++year;
    return year;
}

// The projection writes its own amounts on these lines; it needs them even while all are 0.
void KeepLinesForProjection(const RetirementPlan& plan, bool contributes) {
    const SetWork& work = plan.Work;
    const AccountKind kind(plan.Kind);
    const int owner = static_cast<int>(plan.Owner);
    work.KeepLine(PlanResult::TaxableWithdrawals + owner);
    const bool nondeductible = contributes && kind.TakesNondeductible();
    if (contributes) {
        work.KeepLine(PlanResult::Balance);
        if (kind.IsTraditional()) work.KeepLine(PlanResult::Deductible + owner);
    }
    if (nondeductible) work.KeepLine(PlanResult::Nondeductible);
    if (nondeductible || plan.Basis > 0) {
        work.KeepLine(PlanResult::UntaxedWithdrawals);
        work.KeepLine(PlanResult::Basis);
    }
}

}  // namespace

// --- Contributions of any run -------------------------------------------------------------------

IraContributions::IraContributions(const RetirementPlan& plan, const PlansAtWork& plansAtWork)
    : plan_(plan),
      plansAtWork_(plansAtWork),
      years_(IraContributionYears(plan.Work.Household,
                                  plan.Work.Set.ItemValues.Row(PlanItem::Terms),
                                  plan.Work.Set.ItemValues.Row(kPayout), plan.Roth)),
      cap_(plan.Work.Item(PlanItem::Terms, PersonalTerm::LargestContribution)),
      firstPay_(FirstPayInBasePlan(plan.Work.Household, plan.Owner)) {}

bool IraContributions::Any() const {
    return years_.Last >= MaxInt(years_.First, plan_.YearOf(1));
}

IraContribution IraContributions::WantedIn(int yearIndex) const {
    IraContribution account{plansAtWork_.KindInYear(plan_.Kind, plan_.Owner, yearIndex),
                            plan_.Owner};
    const int year = plan_.YearOf(yearIndex);
    const bool dead = yearIndex >= plan_.Work.Death(plan_.Owner);
    if (IsTooOldIn(year) || !years_.Include(year) || dead) return account;
    account.Amount =
        AccountKind(plan_.Kind).IsEducation()
            ? EducationIraLimitOf(plan_.Work.Household, year, FilingStatus::Joint).Limit
            : SmallerOf(ShareOfEarnings(yearIndex), LimitOf(year));
    if (cap_ != 0) account.Amount = RoundHalfUp(SmallerOf(account.Amount, cap_));
    return account;
}

// Nothing may be paid into a traditional account from the year on in which its owner is 70 and a
// half.
bool IraContributions::IsTooOldIn(int year) const {
    constexpr int kAge = 70;
    return AccountKind(plan_.Kind).IsTraditional() &&
           year >= YearOfHalfBirthday(plan_.Work.Household, plan_.Owner, kAge);
}

double IraContributions::LimitOf(int year) const {
    constexpr int kCatchUpAge = 50;
    const SetWork& work = plan_.Work;
    const IraContributionLimit limit = IraContributionLimitOf(work.Household, year);
    if (!AccountKind(plan_.Kind).TakesCatchUp() ||
        AgeIn(year, work.Household, plan_.Owner) < kCatchUpAge) {
        return limit.Limit;
    }
    const double share = work.Characteristic(CharacteristicsField::CatchUpShare);
    if (share <= 0) return limit.Limit + limit.CatchUp;
    return limit.Limit + std::nearbyint(limit.CatchUp * SmallerOf(share, 100) / 100);
}

// On a joint return the pay of both counts. The contributions still end with the pay of an owner
// who has had any, and a percentage is one of his own pay.
double IraContributions::ShareOfEarnings(int yearIndex) const {
    const AccountKind kind(plan_.Kind);
    const Plan& household = plan_.Work.Household;
    const double own = EarningsForIra(household, plan_.Owner, yearIndex);
    const double others = EarningsForIra(household, OtherOf(plan_.Owner), yearIndex);
    const double share = GetItemFraction(plan_.Work, PersonalTerm::EarningsShare);
    const bool joint = StatusIn(household, yearIndex) == FilingStatus::Joint;

    double earnings = kind.IsSpousal() && others > 0 ? others : own;
    if (own == 0 && joint && yearIndex < firstPay_) earnings = others;
    // Who only has a spouse with a plan at work may earn more or less than the spouse.
    if (kind.SpouseCovered() || (own > 0 && joint && share >= 1)) earnings = own + others;
    return RoundHalfUp(earnings * share);
}

PlanContributions PaidIn(const IraContribution& contribution) {
    return {.Deductible = RoundHalfUp(contribution.Deductible),
            .Nondeductible = RoundHalfUp(contribution.Other)};
}

// --- Consolidation ------------------------------------------------------------------------------

RetirementPlan OpenIra(SetWork& work) {
    CheckKind(work);
    BeginWithdrawals(work);
    RetirementPlan plan = OpenPersonalPlan(work);
    if (AccountKind(plan.Kind).IsEducation()) plan.Use = WithdrawalUse::Education;
    return plan;
}

void ConsolidateIra(SetWork& work) {
    RetirementPlan plan = OpenIra(work);
    const PlansAtWork plansAtWork(work.Household);
    const IraContributions contributions(plan, plansAtWork);
    const AccountsBefore others(plan, plansAtWork);
    KeepLinesForProjection(plan, contributions.Any());
    RunPlanYears(plan, [&](int year) {
        return ContributionsOf(contributions, others, work.Household, year);
    });
}

}  // namespace zintra
