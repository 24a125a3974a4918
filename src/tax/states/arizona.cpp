// Arizona individual income tax: Form 140 with its Schedule A.
//
// Itemized deductions hold all medical expenses and, as on the federal return, the state's own tax.
// Leaves out what the plan can't know, such as the part of gains on assets bought after 2011 that
// is free: the planner enters it as a subtraction.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdditions = Line::StateTax2;
constexpr int kSubtractions = Line::StateTax3;
constexpr int kIncome = Line::StateTax4;
constexpr int kItemizedDeductions = Line::StateTax5;
constexpr int kStandardDeduction = Line::StateTax6;
constexpr int kExemptions = Line::StateTax7;
constexpr int kTaxableIncome = Line::StateTax8;
constexpr int kTaxBeforeCredits = Line::StateTax9;  // only where credits lower it
constexpr int kCredits = Line::StateTax10;

constexpr int kEnteredAdditions = Line::StateAdjustment1;
constexpr int kExemptionsInstead = Line::StateAdjustment2;
constexpr int kEnteredSubtractions = Line::StateAdjustment3;
constexpr int kFurtherSubtractions = Line::StateAdjustment4;
constexpr int kEnteredDeductions = Line::StateAdjustment5;
constexpr int kIncomeElsewhere = Line::StateAdjustment6;
constexpr int kTaxElsewhere = Line::StateAdjustment7;
constexpr int kEnteredCredits = Line::StateAdjustment8;

// All taxes are those that the federal return has deducted in the pass before.
double ItemizedDeductions(const YearValues& year) {
    return year[Line::GrossDeductions] + year[Line::MedicalDisallowed] + year[Line::RealEstateTax] +
           year[Line::OtherTaxes] + year[Line::SalesTaxDeducted] + year[Line::StateTaxDeducted] +
           year[Line::LocalTaxDeducted] + year[Line::PastStateTaxPaid] -
           year[Line::HighIncomeReduction] + year[kEnteredDeductions];
}

double DependentsInArizona(const YearValues& year) {
    return year[kExemptionsInstead] == 0
               ? Dependents(year)
               : NotNegative(year[kExemptionsInstead] - Taxpayers(year.Status));
}

double Exemptions(const StateReturn& state, const LawTable& law) {
    const FilingStatus status = StatusWithoutWidows(state.Year);
    const double dependents = DependentsInArizona(state.Year);
    return law.Amount(dependents > 0 ? "family" : "exemption", status) +
           law.Amount("dependent") * dependents + law.Amount("from_65") * TaxpayersOfAge(state, 65);
}

double FamilyCredit(const StateReturn& state) {
    const FilingStatus status = StatusWithoutWidows(state.Year);
    const double dependents = DependentsInArizona(state.Year);
    const LawTable law = state.Law("arizona-family-credit");
    return state.Year[kIncome] > law.AmountFor(dependents, "income", status)
               ? 0
               : SmallerOf(law.Amount("most", status), 40 * (Taxpayers(status) + dependents));
}

}  // namespace

void ComputeArizonaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("arizona");

    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdditions] =
        UsualAdditions(state) + year[Line::OrdinaryLumpSum] + year[kEnteredAdditions];
    // Refunds stay in income, as the tax has been deducted.
    year[kSubtractions] = UsualSubtractions(state) - StateTaxRefunds(year) +
                          year[Line::TaxableSocialSecurity] + year[kEnteredSubtractions] +
                          year[kFurtherSubtractions];
    year[kIncome] = year[kFederalIncome] + year[kAdditions] - year[kSubtractions];

    const double itemized = ItemizedDeductions(year);
    const double standard = law.Amount("standard", year.Status);
    (itemized > standard ? year[kItemizedDeductions] : year[kStandardDeduction]) =
        LargerOf(itemized, standard);
    year[kExemptions] = Exemptions(state, law);
    year[kTaxableIncome] =
        NotNegative(year[kIncome] - LargerOf(itemized, standard) - year[kExemptions]);

    const double tax = state.Law("arizona-rates").Rates(year.Status).Tax(year[kTaxableIncome]);
    year[kCredits] = FamilyCredit(state) + year[kEnteredCredits] +
                     CreditForOtherStates(tax, year[kTaxableIncome], year[kIncomeElsewhere],
                                          year[kTaxElsewhere]);
    year[Line::StateIncomeTax] = NotNegative(tax - year[kCredits]);
    year[kTaxBeforeCredits] = tax == year[Line::StateIncomeTax] ? 0 : tax;

    // Reports show what is taken off as negative amounts.
    for (const int line :
         {kSubtractions, kItemizedDeductions, kStandardDeduction, kExemptions, kCredits}) {
        year[line] = 0 - year[line];
    }
}

}  // namespace zintra
