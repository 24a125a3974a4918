// Arkansas individual income tax: Form AR1000F.
//
// Couples file together or, on the same form, each for their own income: what costs less. Leaves
// out the tables for low incomes and the credits beside the personal ones, which the planner
// enters.
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

constexpr int kPersonalCredits = Line::StateTax22;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kEnteredCredits = Line::StateAdjustment7;

// A part of long-term gains is free, and all of them above a limit.
double FreeGain(const YearValues& year, const LawTable& law) {
    const double gain = LongTermGainInIncome(year);
    const double above = NotNegative(gain - law.Amount("gain_limit"));
    return above + law.Amount("free_gain") / 100 * (gain - above);
}

// Incomes go by one of three schedules. What the highest one takes at once is given back over the
// first brackets above its limit.
double Tax(const StateReturn& state, const LawTable& law, double income) {
    if (income < law.Amount("low_income"))
        return state.Law("arkansas-rates low").Rates().Tax(income);
    if (income <= law.Amount("middle_income")) {
        return state.Law("arkansas-rates middle").Rates().Tax(income);
    }
    return state.Law("arkansas-rates high").Rates().Tax(income) -
           state.Law("arkansas-relief").AmountFor(income, "relief");
}

double TaxOfCouple(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const PersonAmounts free = ExcludedPensions(state, law.Amount("free_pension"));
    return TaxOfSpousesApart(ClientsShareOfIncome(state, TaxedPensions(state, free)),
                             year[UsualForm::Income], year[UsualForm::ItemizedDeductions],
                             law.Amount("standard", FilingStatus::Single),
                             [&](double part) { return Tax(state, law, part); });
}

// From 65 on there is another credit for each taxpayer who has no free pension.
int AgedWithoutFreePension(const StateReturn& state, const LawTable& law) {
    const auto hasCredit = [&](Person person) {
        return Files(state, person) && AgeIn(state.Year.Year, state.Household(), person) >= 65 &&
               OfTaxpayer(state, person, [&](Person owner) {
                   return ExcludedPension(state, owner, law.Amount("free_pension"));
               }) == 0;
    };
    return hasCredit(Person::Client) + hasCredit(Person::Spouse);
}

double PersonalCredits(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const bool hasChildAlone = year.Status == FilingStatus::HeadOfHousehold ||
                               year.Status == FilingStatus::QualifyingWidow;
    return law.Amount("personal_credit") *
           (year[Line::TotalDependents] + TaxpayersOfAge(state, 65) +
            AgedWithoutFreePension(state, law) + (hasChildAlone ? 1 : 0));
}

}  // namespace

void ComputeArkansasTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("arkansas");

    AdjustIncome(year, UsualAdditions(state) - UsualSubtractions(state) -
                           year[Line::TaxableSocialSecurity] -
                           PensionsOfEach(state, law.Amount("free_pension")) - FreeGain(year, law) +
                           year[kEnteredAdjustment]);
    TakeDeduction(year, law.Amount("standard", StatusWithoutWidows(year)),
                  year[Line::GrossDeductions] + year[Line::RealEstateTax] + year[Line::OtherTaxes]);
    year[UsualForm::TaxableIncome] = IncomeAfterDeductions(year);
    const double together = Tax(state, law, year[UsualForm::TaxableIncome]);
    year[UsualForm::RegularTax] = year.Status == FilingStatus::Joint
                                      ? SmallerOf(together, TaxOfCouple(state, law))
                                      : together;
    year[kPersonalCredits] = PersonalCredits(state, law);
    year[UsualForm::OtherCredits] = year[kEnteredCredits];
    FinishReturn(year);
}

}  // namespace zintra
