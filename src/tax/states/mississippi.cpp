// Mississippi individual income tax: Form 80-105 with Form 80-108.
//
// Social Security and pensions are free. Spouses are taxed on their parts of the joint income.
// Leaves out all credits.
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

double Pensions(const StateReturn& state) {
    return NotNegative(TaxedPension(state.Year, state.Household(), Person::Client)) +
           NotNegative(TaxedPension(state.Year, state.Household(), Person::Spouse));
}

// The state deducts less of the tax of the self-employed than the federal return.
double SelfEmploymentAddition(const YearValues& year, const LawTable& law) {
    return year[Line::SelfEmploymentTaxDeduction] -
           law.Amount("self_employment_tax") / 100 * year[Line::SelfEmploymentTax];
}

}  // namespace

void ComputeMississippiTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("mississippi");

    AdjustIncome(year, UsualAdditions(state) + SelfEmploymentAddition(year, law) -
                           UsualSubtractions(state) - year[Line::TaxableSocialSecurity] -
                           Pensions(state));
    year[UsualForm::Exemptions] =
        law.Amount("exemption", year.Status) +
        law.Amount("further_exemption") * (Dependents(year) + TaxpayersOfAge(state, 65));
    TakeDeduction(year, law.Amount("standard", year.Status),
                  ItemizedWithoutIncomeAndSalesTaxes(state));
    year[UsualForm::TaxableIncome] = IncomeAfterDeductions(year);
    const TaxSchedule rates = state.Law("mississippi-rates").Rates();
    year[UsualForm::RegularTax] =
        TaxApart(year[UsualForm::TaxableIncome], ClientsShareOfIncome(state, {}),
                 [&](double part) { return rates.Tax(part); });
    FinishReturn(year);
}

}  // namespace zintra
