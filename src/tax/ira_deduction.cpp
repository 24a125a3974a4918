/*
 * Splits contributions to retirement and education accounts into deductible and other parts within
 * the limits of the law, and takes the deductible part off income. DeductIraContributions works
 * out the incomes, IraLimitsOf collects the limits, and LimitIraContributions lets the accounts
 * draw on shared room in the order of the span. Traditional accounts draw first and Roth accounts
 * get what they leave. Incomes are measured before the deduction, so adjusted gross income has to
 * come in without it.
 */
#include "tax/ira_deduction.h"

#include "core/retirement_terms.h"
#include "core/tables/year_tables.h"
#include "platform/number.h"
#include "tax/tax_law.h"

namespace zintra {

namespace {

double DeductibleLimit(const AccountKind& kind, double personLimit, const IraLimits& limits) {
    const double limit =
        kind.IsSpousal() ? SmallerOf(personLimit, limits.SpousalLimit) : personLimit;
    // This test comes first: an account without a plan keeps its limit whatever the income or
    // filing status.
    if (kind.HasNoPlan()) return limit;
    if (kind.IsSpousal() && !limits.JointReturn) return 0;
    const IncomePhaseOut& range = kind.SpouseCovered() ? limits.SpouseCovered : limits.Covered;
    return PhasedOutIraLimit(limit, limits.Income, range);
}

// What the contributions of one person have left of his limits.
struct PersonRoom {
    // Stays fixed while Left falls, because the phase-outs start from the full limit.
    double Limit = 0;
    double Left = 0;                // for all accounts
    double LeftWithoutCatchUp = 0;  // for those that don't take the further amount
    double Deducted = 0;            // so far

    double For(const AccountKind& kind) const {
        // An account without the catch-up is bound by both amounts, since the others may already
        // have used up the common room.
        return kind.TakesCatchUp() ? Left : SmallerOf(Left, LeftWithoutCatchUp);
    }
};

// What is left of the limits while the accounts take their share.
class ContributionRoom {
  public:
    explicit ContributionRoom(const IraLimits& limits)
        : limits_(limits), earnings_(limits.Earnings) {
        for (std::size_t person = 0; person < PersonCount; ++person) {
            const double limit = limits.Limit[person];
            persons_[person] = {limit, limit, limits.LimitWithoutCatchUp};
        }
    }

    void PayIntoTraditional(IraContribution& account) {
        const AccountKind kind(account.Kind);
        PersonRoom& room = RoomOf(account);
        // Several accounts of one person share one deductible limit. The difference can be
        // negative when an earlier account had a higher limit; Take turns that into 0.
        const double deductible = DeductibleLimit(kind, room.Limit, limits_) - room.Deducted;
        account.Deductible = Take(account, SmallerOf(deductible, account.Amount));
        room.Deducted += account.Deductible;
        if (kind.TakesNondeductible()) {
            // Draws on the same room as the deductible part. With a limit of 5000, of which 2000
            // is deductible, a payment of 4000 gives 2000 and 2000, and 1000 is left.
            account.Other = Take(account, account.Amount - account.Deductible);
        }
    }
    void PayIntoRoth(IraContribution& account) { account.Other = Take(account, account.Amount); }

    void LimitRoth() {
        for (PersonRoom& room : persons_) {
            // The phase-out applies to the full limit, not to the rest: with 3000 left and a
            // phased-out limit of 2000, 2000 remains. Done before the traditional accounts, it
            // would cut their room too.
            room.Left = SmallerOf(room.Left,
                                  PhasedOutIraLimit(room.Limit, limits_.RothIncome, limits_.Roth));
        }
    }

  private:
    PersonRoom& RoomOf(const IraContribution& account) {
        return persons_[account.Owner == Person::Spouse ? 1 : 0];
    }
    double Take(const IraContribution& account, double wanted) {
        const AccountKind kind(account.Kind);
        PersonRoom& room = RoomOf(account);
        // The earnings are those of the household, so what one person pays in leaves less for the
        // other as well.
        const double taken = NotNegative(SmallerOf(wanted, SmallerOf(room.For(kind), earnings_)));
        room.Left -= taken;
        if (!kind.TakesCatchUp()) room.LeftWithoutCatchUp -= taken;
        earnings_ -= taken;
        return taken;
    }

    const IraLimits& limits_;
    std::array<PersonRoom, PersonCount> persons_;
    double earnings_;
};

}  // namespace

IraContributionLimit IraContributionLimitOf(const Plan& plan, int year) {
    constexpr int kBeforeTheAct = 2001;
    // If the plan lets these rules revert, years from 2013 on use the law of 2001, catch-up
    // included.
    const bool reverted = year >= 2013 && Reverts(plan, TaxLawSwitch::IraRules);
    const LawTable law = LawOf(plan, "ira", reverted ? kBeforeTheAct : year);
    return {law.Amount("limit"), law.Amount("catch_up")};
}

double EarningsForIra(const Plan& plan, Person person, int yearIndex) {
    // A loss counts as 0, so that it doesn't lower the other person's earnings when IraLimitsOf
    // adds them up.
    return NotNegative(AllEarnings(plan, person, yearIndex));
}

IncomePhaseOut IraDeductionPhaseOut(const Plan& plan, int year, FilingStatus status) {
    const LawTable law = LawOf(plan, "ira", year);
    return {law.Amount("covered_from", status), law.Amount("covered_range", status)};
}

IncomePhaseOut SpousalIraPhaseOut(const Plan& plan, int year, FilingStatus status) {
    if (status != FilingStatus::Joint) return IraDeductionPhaseOut(plan, year, status);
    return {LawOf(plan, "ira", year).Amount("spouse_covered_from"), 10000};
}

IncomePhaseOut RothIraPhaseOut(const Plan& plan, int year, FilingStatus status) {
    const LawTable law = LawOf(plan, "ira", year);
    return {law.Amount("roth_from", status), law.Amount("roth_range", status)};
}

EducationIraLimit EducationIraLimitOf(const Plan& plan, int year, FilingStatus status) {
    constexpr int kBeforeTheAct = 2001;
    const bool reverted = year >= 2013 && Reverts(plan, TaxLawSwitch::EducationIra);
    const LawTable law = LawOf(plan, "education", reverted ? kBeforeTheAct : year);
    // Only two scales are used: every status other than Joint goes by that of Single.
    const FilingStatus scale =
        status == FilingStatus::Joint ? FilingStatus::Joint : FilingStatus::Single;
    return {law.Amount("savings_limit"),
            {law.Amount("savings_from", scale), law.Amount("savings_range", scale)}};
}

double PhasedOutIraLimit(double limit, double income, const IncomePhaseOut& range) {
    constexpr double LeastLimit = 200;
    constexpr double Step = 10;
    // A limit of 5000 with a share of 0.333 gives 1665, rounded up to 1670. A result of 50 is
    // lifted to 200, but not above the limit itself. Only a share of zero or less gives 0.
    const double reduced = limit * range.ShareLeft(income);
    if (reduced <= 0) return 0;
    // A cent too much doesn't start a step.
    return SmallerOf(limit, LargerOf(LeastLimit, std::ceil((reduced - 0.01) / Step) * Step));
}

void LimitIraContributions(std::span<IraContribution> contributions, const IraLimits& limits) {
    ContributionRoom room(limits);
    for (IraContribution& account : contributions) {
        // Clears what an earlier pass left, also for accounts that neither loop pays into.
        account.Deductible = 0;
        account.Other = 0;
        if (AccountKind(account.Kind).IsTraditional()) room.PayIntoTraditional(account);
    }

    room.LimitRoth();
    // Applies to each education account by itself and draws on neither the room of a person nor
    // the earnings.
    const double education =
        limits.Education.Limit * limits.Education.Range.ShareLeft(limits.Income);
    for (IraContribution& account : contributions) {
        const AccountKind kind(account.Kind);
        if (kind.IsRoth()) room.PayIntoRoth(account);
        if (kind.IsEducation()) account.Other = SmallerOf(account.Amount, education);
    }
}

IraLimits IraLimitsOf(const Plan& plan, int year, FilingStatus status,
                      const IraContributionLimit& contribution, double income, double rothIncome) {
    constexpr int CatchUpAge = 50;

    IraLimits limits;
    for (std::size_t person = 0; person < PersonCount; ++person) {
        const bool older = AgeIn(year, plan, static_cast<Person>(person)) >= CatchUpAge;
        limits.Limit[person] = contribution.Limit + (older ? contribution.CatchUp : 0);
        limits.Earnings +=
            EarningsForIra(plan, static_cast<Person>(person), year - plan.CalendarYear(0));
    }
    limits.JointReturn = status == FilingStatus::Joint;
    limits.LimitWithoutCatchUp = contribution.Limit;
    limits.SpousalLimit = LawOf(plan, "ira", year).Amount("spousal_limit");
    limits.Income = income;
    limits.RothIncome = rothIncome;
    limits.Covered = IraDeductionPhaseOut(plan, year, status);
    limits.SpouseCovered = SpousalIraPhaseOut(plan, year, status);
    limits.Roth = RothIraPhaseOut(plan, year, status);
    limits.Education = EducationIraLimitOf(plan, year, status);
    return limits;
}

double RothConversionIncome(const Plan& plan, int yearIndex) {
    return RothConversionIncome(plan, Person::Client, yearIndex) +
           RothConversionIncome(plan, Person::Spouse, yearIndex);
}

double RothConversionIncome(const Plan& plan, Person owner, int yearIndex) {
    double income = 0;
    for (const int setLine : plan.SetLinesOf(Line::OtherIncomeNoncash)) {
        const SetLineRecord& set = plan.SetLine(setLine);
        if (!IsRetirementPlan(set.SetType)) continue;
        const double converted = plan.GetSetLineValue(setLine, yearIndex);
        // The owner is looked up through the account that the set line belongs to, and only where
        // something was converted.
        if (converted != 0 && OwnerOf(plan, set.Dsi) == owner) income += converted;
    }
    return income;
}

void DeductIraContributions(YearValues& year, Plan& plan, double taxableSocialSecurity,
                            double limit, double catchUp,
                            std::span<IraContribution> contributions) {
    const double income = year[Line::AdjustedGrossIncome] + taxableSocialSecurity;
    // Converted amounts are income, but don't count toward the Roth phase-out. The deduction
    // phase-out keeps them.
    const double rothIncome = income - RothConversionIncome(plan, year.YearIndex);
    LimitIraContributions(contributions, IraLimitsOf(plan, year.Year, year.Status, {limit, catchUp},
                                                     income, rothIncome));

    year[Line::ModifiedAgi] = rothIncome;
    double deducted = 0;
    for (const IraContribution& account : contributions) deducted += account.Deductible;
    // Only the deductible part lowers income. ModifiedAgi above keeps the amount before this
    // deduction.
    year[Line::EarnedIncome] -= deducted;
    year[Line::AdjustedGrossIncome] -= deducted;
}

}  // namespace zintra
