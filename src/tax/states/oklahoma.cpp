// Oklahoma individual income tax: Form 511 with its schedules.
//
// Leaves out that public pensions are free beyond the limit for all pensions, the deduction for
// gains on property in the state, and all credits: the planner enters them.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kEnteredDeductions = Line::StateAdjustment2;
constexpr int kEnteredCreditForOtherStates = Line::StateAdjustment4;
constexpr int kEnteredCredits = Line::StateAdjustment7;

// Until 2016 the federal one, without its additions for age.
double StandardDeduction(const StateReturn& state, const LawTable& law) {
    const double own = law.Amount("standard", state.Year.Status);
    return own != 0 ? own : state.Run.Federal.StandardDeduction;
}

// Until 2015 those of the federal return as they are, with the income taxes.
double ItemizedDeductions(const StateReturn& state) {
    constexpr int kLastYearOfIncomeTaxes = 2015;
    return state.Year.Year > kLastYearOfIncomeTaxes ? ItemizedWithoutIncomeAndSalesTaxes(state)
                                                    : state.Year[Line::AllowedDeductions];
}

double Exemptions(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const bool hasLowIncome =
        year[Line::AdjustedGrossIncome] <= law.Amount("aged_income_limit", year.Status);
    return law.Amount("exemption") *
           (year[Line::TotalDependents] + (hasLowIncome ? TaxpayersOfAge(state, 65) : 0));
}

}  // namespace

void ComputeOklahomaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("oklahoma");

    AdjustIncome(
        year, UsualAdditions(state) - UsualSubtractions(state) - year[Line::TaxableSocialSecurity] -
                  PensionsOfEach(state, law.Amount("free_pension")) + year[kEnteredAdjustment]);
    // The kind of deduction is that of the federal return.
    const bool itemizes = ItemizesFederally(state);
    TakeDeduction(year, itemizes ? 0 : StandardDeduction(state, law),
                  itemizes ? ItemizedDeductions(state) + year[kEnteredDeductions] : 0);
    year[UsualForm::Exemptions] = Exemptions(state, law);
    year[UsualForm::TaxableIncome] = IncomeAfterDeductions(year);
    year[UsualForm::RegularTax] =
        state.Law("oklahoma-rates").Rates(year.Status).Tax(year[UsualForm::TaxableIncome]);
    year[UsualForm::CreditForOtherStates] = year[kEnteredCreditForOtherStates];
    year[UsualForm::OtherCredits] = year[kEnteredCredits];
    FinishReturn(year);
}

}  // namespace zintra
