// Montana individual income tax: Form 2.
//
// Couples file together or, on the same form, each for their own income: what costs less. Leaves
// out that pensions are free at low incomes; the planner enters them as an adjustment.
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"
#include "tax/taxable_social_security.h"

namespace zintra {

namespace {

constexpr int kGainCredit = Line::StateTax22;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kEnteredDeductions = Line::StateAdjustment2;
constexpr int kEnteredCredits = Line::StateAdjustment7;

// From 65 on.
double FreeInterest(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    if (TaxpayersOfAge(state, 65) == 0) return 0;
    return SmallerOf(law.Amount("free_interest") * Taxpayers(year.Status),
                     year[Line::TaxableInterestCash] + year[Line::TaxableInterestNoncash]);
}

// What the state taxes more of the benefits than the federal return: the same worksheet, for the
// state's own income.
double MoreTaxableBenefits(const StateReturn& state, double adjustments) {
    const YearValues& year = state.Year;
    const double federal = year[Line::TaxableSocialSecurity];
    const double otherIncome = year[Line::AdjustedGrossIncome] - federal + adjustments;
    return TaxableSocialSecurity(SocialSecurityBenefits(year), otherIncome, year.Year,
                                 year.Status) -
           federal;
}

// A share of the income, between limits.
double StandardDeduction(const YearValues& year, const LawTable& law) {
    const double share = law.Amount("standard_share") / 100 * year[UsualForm::Income];
    return LargerOf(law.Amount("standard_least", year.Status),
                    SmallerOf(law.Amount("standard_most", year.Status), share));
}

}  // namespace

void ComputeMontanaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("montana");

    const double adjustments = UsualAdditions(state) - UsualSubtractions(state) -
                               FreeInterest(state, law) + year[kEnteredAdjustment];
    AdjustIncome(year, adjustments + MoreTaxableBenefits(state, adjustments));
    // The federal income tax is one of the itemized deductions.
    year[UsualForm::FederalTax] =
        SmallerOf(FederalTaxAfterCredits(year), law.Amount("federal_tax_limit", year.Status));
    TakeDeduction(
        year, StandardDeduction(year, law),
        ItemizedWithoutIncomeTaxes(state) + year[UsualForm::FederalTax] + year[kEnteredDeductions]);
    year[UsualForm::Exemptions] =
        law.Amount("exemption") * (year[Line::TotalDependents] + TaxpayersOfAge(state, 65));
    year[UsualForm::TaxableIncome] = IncomeAfterDeductions(year);
    const TaxSchedule rates = state.Law("montana-rates").Rates();
    year[UsualForm::RegularTax] = TaxApart(year[UsualForm::TaxableIncome],
                                           ClientsShareOfIncome(state, PensionsAndBenefits(state)),
                                           [&](double part) { return rates.Tax(part); });
    year[kGainCredit] = law.Amount("gain_credit") / 100 * NotNegative(year[Line::NetCapitalGain]);
    year[UsualForm::OtherCredits] = year[kEnteredCredits];
    FinishReturn(year);
}

}  // namespace zintra
