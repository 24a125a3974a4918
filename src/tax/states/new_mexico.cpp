// New Mexico personal income tax: Form PIT-1 with Schedule PIT-ADJ.
//
// Leaves out the rebates for low incomes, the deduction for medical expenses and all credits.
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

constexpr int kFederalExemptions = Line::StateTax10;
constexpr int kLowIncomeExemption = Line::StateTax11;
constexpr int kAgeAndGainDeduction = Line::StateTax12;

double LowIncomeExemption(const YearValues& year, const LawTable& law) {
    const double above =
        NotNegative(year[Line::AdjustedGrossIncome] - law.Amount("low_income", year.Status));
    return year[Line::TotalDependents] *
           NotNegative(law.Amount("low_income_exemption") -
                       law.Amount("low_income_loss", year.Status) / 100 * above);
}

double AgeDeduction(const StateReturn& state) {
    const YearValues& year = state.Year;
    return TaxpayersOfAge(state, 65) *
           state.Law("new-mexico-age")
               .AmountFor(year[Line::AdjustedGrossIncome], "exemption", year.Status);
}

// Half of the long-term gain, or all of a small one.
double FreeGain(const YearValues& year, const LawTable& law) {
    const double gain = LongTermGainInIncome(year);
    return LargerOf(law.Amount("free_gain_share") / 100 * gain,
                    SmallerOf(gain, law.Amount("free_gain")));
}

}  // namespace

void ComputeNewMexicoTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("new-mexico");

    AdjustIncome(year, UsualAdditions(state) - UsualSubtractions(state));
    // The income taxes deducted on the federal return are added again, down to its standard
    // deduction.
    year[UsualForm::Deduction] =
        LargerOf(year[Line::StandardDeduction], ItemizedWithoutIncomeAndSalesTaxes(state));
    year[kFederalExemptions] = year[Line::PersonalExemptions];
    year[kLowIncomeExemption] = LowIncomeExemption(year, law);
    year[kAgeAndGainDeduction] = AgeDeduction(state) + FreeGain(year, law);
    year[UsualForm::TaxableIncome] = NotNegative(
        year[UsualForm::Income] - year[UsualForm::Deduction] - year[kFederalExemptions] -
        year[kLowIncomeExemption] - year[kAgeAndGainDeduction]);
    year[UsualForm::RegularTax] =
        state.Law("new-mexico-rates").Rates(year.Status).Tax(year[UsualForm::TaxableIncome]);
    FinishReturn(year);
}

}  // namespace zintra
