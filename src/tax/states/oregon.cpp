// Oregon income tax: Form OR-40 with Schedules OR-A and OR-ASC.
//
// Deducts the federal income tax up to a limit. Leaves out the subtraction for medical expenses of
// older people and all credits but that for exemptions: the planner enters them.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

constexpr int kExemptionCredit = UsualForm::Exemptions;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kEnteredDeductions = Line::StateAdjustment2;
constexpr int kEnteredCreditForOtherStates = Line::StateAdjustment5;
constexpr int kEnteredCredits = Line::StateAdjustment7;

double Tax(const StateReturn& state, const LawTable& law, double income) {
    const FilingStatus status = state.Year.Status;
    const double above = NotNegative(income - law.Amount("high_income", status));
    return state.Law("oregon-rates").Rates(status).Tax(income) +
           law.Amount("high_income_rate") / 100 * above;
}

}  // namespace

void ComputeOregonTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("oregon");
    const double federalIncome = year[Line::AdjustedGrossIncome];

    AdjustIncome(year, UsualAdditions(state) - UsualSubtractions(state) -
                           year[Line::TaxableSocialSecurity] + year[kEnteredAdjustment]);
    year[UsualForm::FederalTax] =
        SmallerOf(FederalTaxAfterCredits(year),
                  state.Law("oregon-federal-tax").AmountFor(federalIncome, "limit", year.Status));
    TakeDeduction(year,
                  law.Amount("standard", year.Status) +
                      law.Amount("aged", year.Status) * TaxpayersOfAge(state, 65),
                  ItemizedWithoutIncomeTaxes(state) + year[kEnteredDeductions]);
    if (federalIncome <= law.Amount("credit_income_limit", year.Status)) {
        year[kExemptionCredit] = law.Amount("exemption_credit") * year[Line::TotalDependents];
    }

    year[UsualForm::TaxableIncome] = NotNegative(
        year[UsualForm::Income] - year[UsualForm::Deduction] - year[UsualForm::FederalTax]);
    year[UsualForm::RegularTax] =
        NotNegative(Tax(state, law, year[UsualForm::TaxableIncome]) - year[kExemptionCredit]);
    year[UsualForm::CreditForOtherStates] = year[kEnteredCreditForOtherStates];
    year[UsualForm::OtherCredits] = year[kEnteredCredits];
    FinishReturn(year);
}

}  // namespace zintra
