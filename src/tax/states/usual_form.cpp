#include "tax/states/usual_form.h"

#include "tax/states/steps.h"

namespace zintra {

void AdjustIncome(YearValues& year, double adjustments) {
    year[UsualForm::FederalIncome] = year[Line::AdjustedGrossIncome];
    year[UsualForm::Adjustments] = adjustments;
    year[UsualForm::Income] = year[UsualForm::FederalIncome] + adjustments;
}

void TakeDeduction(YearValues& year, double standard, double itemized) {
    year[UsualForm::StandardDeduction] = standard;
    year[UsualForm::ItemizedDeductions] = itemized;
    year[UsualForm::Deduction] = LargerOf(standard, itemized);
}

double IncomeAfterDeductions(const YearValues& year) {
    return NotNegative(year[UsualForm::Income] - year[UsualForm::Deduction] -
                       year[UsualForm::Exemptions]);
}

void FinishReturn(YearValues& year, double refundable) {
    year[UsualForm::TotalTax] =
        NotNegative(year[UsualForm::RegularTax] + year[UsualForm::OtherTaxes] -
                    year[UsualForm::PersonalCredits]);
    year[Line::StateIncomeTax] =
        NotNegative(year[UsualForm::TotalTax] - year[UsualForm::CreditForOtherStates] -
                    (year[UsualForm::OtherCredits] - refundable)) -
        refundable;
}

double FederalTaxAfterCredits(const YearValues& year) {
    return NotNegative(year[Line::FederalIncomeTax] - year[Line::SelfEmploymentTax] -
                       year[Line::Surtaxes] - year[Line::RetirementPlanExciseTax]);
}

double ClientsShareOfIncome(const StateReturn& state, const PersonAmounts& retirementIncome) {
    if (state.Year.Status != FilingStatus::Joint) return 1;
    PersonAmounts income = IncomeBesideRetirement(state);
    income += retirementIncome;
    const double client = NotNegative(income.Client);
    const double both = client + NotNegative(income.Spouse);
    return both == 0 ? 1 : client / both;
}

}  // namespace zintra
