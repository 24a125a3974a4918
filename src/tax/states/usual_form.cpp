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

double ClientsShareOfIncome(const StateReturn& state) {
    const YearValues& year = state.Year;
    if (year.Status != FilingStatus::Joint) return 1;
    const PersonAmounts invested = InvestmentIncomeOfEach(state);
    const auto incomeOf = [&](Person person, double investments) {
        const PersonLines& lines = LinesOf(person);
        return NotNegative(PayAndBusinessIncome(year, person) + year[lines.PensionIncome] -
                           year[lines.RetirementContributions] + investments);
    };
    const double client = incomeOf(Person::Client, invested.Client);
    const double both = client + incomeOf(Person::Spouse, invested.Spouse);
    return both == 0 ? 1 : client / both;
}

}  // namespace zintra
