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

// Free income: public pensions are entered as a negative adjustment.
double ExemptIncome(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    return UsualSubtractions(state) + year[Line::TaxableSocialSecurity] +
           PensionsOfEach(state, law.Amount("free_pension"), 65) +
           NotNegative(-year[kEnteredAdjustment]);
}

// Schedule E: as the federal tax is deducted as a whole, free income gives back what of it falls
// on that income, by its share or by a scale, whichever is less.
double FederalTaxOnExemptIncome(const StateReturn& state, double exempt) {
    const YearValues& year = state.Year;
    const double share = CappedRatio(exempt, year[Line::AdjustedGrossIncome]);
    return SmallerOf(share * year[kFederalTax],
                     state.Law("louisiana-exempt-income").Rates().Tax(exempt));
}

}  // namespace

void ComputeLouisianaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("louisiana");

    year[kFederalTax] = FederalTaxAfterCredits(year);
    const double exempt = ExemptIncome(state, law);
    AdjustIncome(year, UsualAdditions(state) + NotNegative(year[kEnteredAdjustment]) - exempt +
                           FederalTaxOnExemptIncome(state, exempt));
    // The standard deduction is a part of the exemption: only what exceeds it counts.
    year[kItemizedDeductions] = year[Line::AllowedDeductions];
    year[kStandardDeduction] = year[Line::StandardDeduction];
    year[kDeduction] = NotNegative(year[kItemizedDeductions] - year[kStandardDeduction]);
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
