// Utah individual income tax: Form TC-40 with Schedules A and C.
//
// One rate, and a credit that stands for deductions and exemptions. Leaves out all credits but this
// one and that for retired people.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

constexpr int kCreditIncomeLimit = Line::StateTax6;
constexpr int kDeductionAndExemptions = Line::StateTax9;
constexpr int kTaxAfterCredits = Line::StateTax16;
constexpr int kTaxpayerCredit = Line::StateTax23;

constexpr int kEnteredDeductions = Line::StateAdjustment2;

double Deduction(YearValues& year, const StateReturn& state) {
    year[UsualForm::ItemizedDeductions] =
        ItemizedWithoutIncomeTaxes(state) + year[kEnteredDeductions];
    return ItemizesFederally(state) ? year[UsualForm::ItemizedDeductions]
                                    : year[Line::StandardDeduction];
}

double TaxpayerCredit(const YearValues& year, const LawTable& law) {
    const double above = NotNegative(year[UsualForm::Income] - year[kCreditIncomeLimit]);
    return NotNegative(law.Amount("credit") * year[kDeductionAndExemptions] -
                       law.Amount("credit_loss") * above) /
           100;
}

// For people who were born before 1953.
double RetirementCredit(const StateReturn& state, const LawTable& law) {
    constexpr int kAge = 65;
    constexpr int kLastYearOfBirth = 1952;
    const YearValues& year = state.Year;
    const double above = NotNegative(year[UsualForm::FederalIncome] + InterestOfOtherStates(year) -
                                     law.Amount("retirement_income", year.Status));
    const int persons = TaxpayersOfAge(state, MaxInt(kAge, year.Year - kLastYearOfBirth));
    return NotNegative(law.Amount("retirement_credit") * persons -
                       law.Amount("retirement_loss") / 100 * above);
}

}  // namespace

void ComputeUtahTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("utah");

    AdjustIncome(year, UsualAdditions(state) - UsualSubtractions(state));
    year[UsualForm::Exemptions] = law.Amount("exemption_share") / 100 *
                                  state.Run.Federal.ExemptionAmount * year[Line::TotalDependents];
    year[kDeductionAndExemptions] = Deduction(year, state) + year[UsualForm::Exemptions];
    year[kCreditIncomeLimit] = law.Amount("credit_income", year.Status);
    year[kTaxpayerCredit] = TaxpayerCredit(year, law);

    const double tax = law.Amount("rate") / 100 * NotNegative(year[UsualForm::Income]);
    year[kTaxAfterCredits] =
        NotNegative(tax - year[kTaxpayerCredit] - RetirementCredit(state, law));
    year[UsualForm::TotalTax] = year[kTaxAfterCredits];
    year[Line::StateIncomeTax] = year[kTaxAfterCredits];
}

}  // namespace zintra
