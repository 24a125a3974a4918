// Idaho individual income tax: Form 40 with Form 39R.
//
// Leaves out that public pensions are free within limits, and all credits but that for groceries.
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

void ComputeIdahoTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("idaho");

    AdjustIncome(
        year, UsualAdditions(state) - UsualSubtractions(state) - year[Line::TaxableSocialSecurity]);
    TakeDeduction(year, year[Line::StandardDeduction], ItemizedWithoutIncomeAndSalesTaxes(state));
    year[UsualForm::Exemptions] = year[Line::PersonalExemptions];
    year[UsualForm::TaxableIncome] = IncomeAfterDeductions(year);
    year[UsualForm::RegularTax] =
        state.Law("idaho-rates").Rates(year.Status).Tax(year[UsualForm::TaxableIncome]);
    // Every return pays into the permanent building fund.
    year[UsualForm::OtherTaxes] = law.Amount("building_fund_tax");
    year[UsualForm::OtherCredits] = law.Amount("grocery_credit") * year[Line::TotalDependents] +
                                    law.Amount("aged_grocery_credit") * TaxpayersOfAge(state, 65);
    FinishReturn(year, year[UsualForm::OtherCredits]);
}

}  // namespace zintra
