// Louisiana individual income tax: Form IT-540 with Schedule E.
//
// Deducts the federal income tax. Leaves out that public pensions are free, which the planner
// enters as an adjustment, and all credits.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

constexpr int kItemizedDeductions = Line::StateTax6;
constexpr int kStandardDeduction = Line::StateTax7;
constexpr int kDeduction = Line::StateTax8;
constexpr int kFederalTax = Line::StateTax10;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;

}  // namespace

void ComputeLouisianaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("louisiana");

    AdjustIncome(
        year, UsualAdditions(state) - UsualSubtractions(state) - year[Line::TaxableSocialSecurity] -
                  PensionsOfEach(state, law.Amount("free_pension"), 65) + year[kEnteredAdjustment]);
    // The standard deduction is a part of the exemption: only what exceeds it counts.
    year[kItemizedDeductions] = year[Line::AllowedDeductions];
    year[kStandardDeduction] = year[Line::StandardDeduction];
    year[kDeduction] = NotNegative(year[kItemizedDeductions] - year[kStandardDeduction]);
    year[kFederalTax] = FederalTaxAfterCredits(year);
    year[UsualForm::TaxableIncome] =
        NotNegative(year[UsualForm::Income] - year[kDeduction] - year[kFederalTax]);

    // Exemptions come off the lowest brackets.
    const double exemptions =
        law.Amount("exemption", year.Status) +
        law.Amount("further_exemption") * (Dependents(year) + TaxpayersOfAge(state, 65));
    const TaxSchedule rates = state.Law("louisiana-rates").Rates(year.Status);
    year[UsualForm::RegularTax] =
        NotNegative(rates.Tax(year[UsualForm::TaxableIncome]) - rates.Tax(exemptions));
    FinishReturn(year);
}

}  // namespace zintra
