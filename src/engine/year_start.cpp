#include "engine/year_start.h"

#include <algorithm>
#include <utility>

#include "engine/social_security_household.h"
#include "platform/number.h"

namespace zintra {

void LoadYear(ProjectionRun& run, int yearIndex) {
    Plan& plan = run.Household;
    YearValues& year = run.Year;
    year.YearIndex = yearIndex;
    year.Year = plan.CalendarYear(yearIndex);
    const std::span<const double> stored = plan.YearRow(yearIndex);
    std::copy_n(stored.begin(), InputLineCount, year.Lines.begin());
    std::fill(year.Lines.begin() + InputLineCount, year.Lines.end(), 0.0);
    run.Taxes.StateInputs.ForEachForeign(yearIndex, [&](int setLine) {
        year[plan.SetLine(setLine).Line] -= plan.GetSetLineValue(setLine, yearIndex);
    });
    // Texts of the plan's identification lie on these lines; a number among them is no amount.
    std::fill_n(year.Lines.begin(), Line::FootNotes + 1, 0.0);
    year.Before = yearIndex > 0 ? plan.YearRow(yearIndex - 1) : std::span<double>();

    year.Status = StatusOfCode(year[Line::TaxFilingStatus]);
    year[Line::InflationRate] = year[Line::TaxInflationRate];
    run.IraLimit = IraContributionLimitOf(plan, year.Year);
}

namespace {

// Amounts above 0 are due, those below are refunds to come.
void SplitDue(double entered, double& due, double& refund) {
    due = NotNegative(entered);
    refund = NotNegative(-entered);
}

void LoadTaxesDue(YearValues& year, Plan& plan) {
    const auto entered = [&plan](int field) {
        return plan.GetLineValue(Line::TaxesDueOrRefunds, field);
    };
    SplitDue(entered(1), year[Line::FederalTaxDueNextYear], year[Line::FederalRefundDue]);
    SplitDue(entered(2), year[Line::StateTaxDue], year[Line::StateTaxOverpaid]);
    SplitDue(entered(3), year[Line::LocalTaxDue], year[Line::LocalTaxOverpaid]);
    year[Line::FederalTaxDueIn2Years] = entered(4);
    year[Line::FederalTaxDueIn3Years] = entered(5);
    year[Line::FederalTaxDue] = year[Line::FederalTaxDueNextYear] +
                                year[Line::FederalTaxDueIn2Years] +
                                year[Line::FederalTaxDueIn3Years];
}

// The losses stand where later years have their gains.
void LoadCapitalLosses(YearValues& year) {
    struct Loss {
        int Entered;
        int Carryover;
        int AmtAdjustment;
        int CarryoverAmt;
    };
    constexpr Loss kLosses[] = {{Line::ShortTermGain, Line::ShortTermLossCarryover,
                                 Line::ShortTermGainAmtAdjustment, Line::ShortTermLossCarryoverAmt},
                                {Line::LongTermGain, Line::LongTermLossCarryover,
                                 Line::LongTermGainAmtAdjustment, Line::LongTermLossCarryoverAmt},
                                {Line::Rate28Gain, Line::Rate28LossCarryover,
                                 Line::Rate28GainAmtAdjustment, Line::Rate28LossCarryoverAmt},
                                {Line::FiveYearGain, Line::FiveYearLossCarryover,
                                 Line::FiveYearGainAmtAdjustment, Line::FiveYearLossCarryoverAmt}};
    for (const Loss& loss : kLosses) {
        year[loss.Carryover] = year[loss.Entered];
        year[loss.CarryoverAmt] = year[loss.Entered] + year[loss.AmtAdjustment];
    }
}

void LoadCredits(YearValues& year, Plan& plan) {
    const auto entered = [&plan](int field) {
        return plan.GetLineValue(Line::TaxCarryoversIn, field);
    };
    // For plans from before this year the first field is an investment credit.
    constexpr int kFirstYearOfNewHousingCredit = 1991;
    if (plan.FirstPlanYear() >= kFirstYearOfNewHousingCredit) {
        year[Line::HousingCreditCarryoverFrom1990] = entered(0);
    }
    year[Line::HousingCreditCarryoverBefore1990] = entered(1);
    year[Line::RentalCreditCarryover] = entered(2);
    year[Line::PassiveCreditCarryover] = entered(3);
    year[Line::MinimumTaxCreditCarryover] = entered(8);
}

}  // namespace

void LoadCarryoversIntoPlan(ProjectionRun& run) {
    LoadTaxesDue(run.Year, run.Household);
    LoadCapitalLosses(run.Year);
    LoadCredits(run.Year, run.Household);
}

namespace {

std::array<std::vector<EnteredBenefit>, PersonCount> EnteredBenefitsIn(const Plan& plan,
                                                                       int profile) {
    const ProfileScope scope(plan, profile);
    return {EnteredBenefitsOf(plan, Person::Client), EnteredBenefitsOf(plan, Person::Spouse)};
}

}  // namespace

BenefitsOfHousehold::BenefitsOfHousehold(ProjectionRun& run, const SocialSecurityResults& computed)
    : run_(run),
      computed_(computed),
      entered_(EnteredBenefitsIn(run.Household, run.Household.CurrentProfile)),
      planned_(EnteredBenefitsIn(run.Household, Profile::CommonData)) {
    KeepDisabilityBenefit();
    for (const Person person : EachPerson) LetSurvivorDraw(person);
}

// By law the benefit for a disability goes on unchanged in old age: an amount that the base plan
// has from then on is that of a whole working life.
void BenefitsOfHousehold::KeepDisabilityBenefit() {
    const Person disabled = run_.Events.Disabled;
    if (disabled == Person::Nobody) return;
    const auto person = static_cast<std::size_t>(disabled);
    std::vector<EnteredBenefit>& entered = entered_[person];
    const auto draws = [&](int year) {
        const int ownBenefit =
            PayColumn::OwnBenefit + static_cast<int>(disabled) * PayColumn::OfPerson;
        return !entered[static_cast<std::size_t>(year)].IsEntered &&
               computed_.Pay(ownBenefit, year) > 0;
    };
    const int last = run_.Household.PlanYears();
    for (int year = MaxInt(run_.Events.Disability, 1); year < last && draws(year); ++year) {
        EnteredBenefit& next = entered[static_cast<std::size_t>(year + 1)];
        if (next.IsOwn() || next.Amount == 0) continue;
        LeaveOutEnteredBenefits(run_.Household, disabled, year + 1);
        next = {};
        planned_[person].assign(entered.size(), {});  // the survivor doesn't draw it either
    }
}

// What the profile has entered on for the dead is drawn in place of the survivor's own benefit.
double BenefitsOfHousehold::TakeBenefitOfDead(Person dead, int yearIndex) {
    EnteredBenefit& entered =
        entered_[static_cast<std::size_t>(dead)][static_cast<std::size_t>(yearIndex)];
    if (entered.Amount > 0) LeaveOutEnteredBenefits(run_.Household, dead, yearIndex);
    return std::exchange(entered, {}).Amount;
}

// The rest is drawn on the record of the dead.
double BenefitsOfHousehold::OwnPartOfEstimate(Person person, int yearIndex) const {
    const auto column = [&](int of) {
        return computed_.Pay(of + static_cast<int>(person) * PayColumn::OfPerson, yearIndex);
    };
    return CappedRatio(column(PayColumn::OwnBenefit), column(PayColumn::BestBenefit));
}

// Entered benefits are each person's own, and the estimate knows only its own ones. By law a
// survivor goes on with the larger benefit of the two, less what is taken off an early one, unless
// a new marriage ends that.
void BenefitsOfHousehold::LetSurvivorDraw(Person person) {
    const Plan& plan = run_.Household;
    const Person dead = OtherOf(person);
    const auto own = static_cast<std::size_t>(person);
    moreAsSurvivor_[own].resize(entered_[own].size());
    // What the profile has entered since the death is the planner's answer. That of a disability
    // began before it, or before the plan.
    const int death = MaxInt(DeathOf(plan, dead), 1);
    const int end = MinInt(DeathOf(plan, person), plan.PlanYears() + 1);
    if (!IsForTwo(plan) || death >= end) return;
    const bool isDisabled = plan.CurrentProfile == DisabilityProfile(person);
    const int firstAnswer = isDisabled ? MaxInt(death, 2) : death;
    const int birthYear = YearOfBirth(plan, person);
    const int newMarriage = YearOfNewMarriage(plan);
    const int lastYear = EndOfSurvivorBenefits(newMarriage, birthYear) - 1;
    const int begins = BringForward(plan, dead, planned_[static_cast<std::size_t>(dead)]);
    double part = 0;  // of the benefit of the dead: stays once it is drawn
    bool isDrawn = false;
    for (int index = death; index < end && plan.CalendarYear(index) <= lastYear; ++index) {
        const auto year = static_cast<std::size_t>(index);
        const EnteredBenefit& entered = entered_[own][year];
        const double estimate = computed_.Benefits[own][year];
        const double drawn = entered.IsEntered ? entered.Amount : estimate;
        const int calendarYear = plan.CalendarYear(index);
        if (entered.OwnSince >= firstAnswer || (entered.IsEntered && drawn == 0) ||
            calendarYear < FirstYearOfSurvivor(plan, person, drawn > 0)) {
            continue;
        }
        double ofDead = planned_[static_cast<std::size_t>(dead)][year].Amount;
        // From a new marriage on it is the new spouse's.
        if (calendarYear < newMarriage) ofDead = LargerOf(ofDead, TakeBenefitOfDead(dead, index));
        const double ownPart = OwnPartOfEstimate(person, index);
        const double ofOwn = entered.IsEntered ? drawn : ownPart * estimate;
        if (!isDrawn) part = PartOfSurvivor(plan, dead, begins, calendarYear);
        isDrawn |= part * ofDead > ofOwn;
        const double asSurvivor = ofDead > 0 ? part * ofDead : ownPart < 1 ? estimate : 0;
        moreAsSurvivor_[own][year] = LargerOf(ofOwn, asSurvivor) - drawn;
    }
}

void BenefitsOfHousehold::LoadYear() {
    const auto index = static_cast<std::size_t>(run_.Index());
    YearValues& year = run_.Year;
    double computed = computed_.Household[index];
    int personsEntered = 0;
    for (const Person person : EachPerson) {
        const auto of = static_cast<std::size_t>(person);
        const double own = computed_.Benefits[of][index];
        const EnteredBenefit& entered = entered_[of][index];
        year[BenefitLine(person)] = entered.IsEntered ? entered.Amount : own;
        if (!entered.IsEntered) continue;
        computed -= own;
        ++personsEntered;
    }
    year[Line::SocialSecurityBenefits] = personsEntered == PersonCount ? 0 : NotNegative(computed);
    for (const Person person : EachPerson) {
        const double more = moreAsSurvivor_[static_cast<std::size_t>(person)][index];
        year[BenefitLine(person)] += more;
        year[Line::SocialSecurityBenefits] += more;
    }
}

}  // namespace zintra
