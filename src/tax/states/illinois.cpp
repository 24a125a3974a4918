// Illinois income tax: Form IL-1040 with Schedules M, CR and ICR.
//
// Retirement income and Social Security are free. Leaves out the earned income credit and the
// credit for education expenses: the planner enters them with the other credits.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdditions = Line::StateTax2;
constexpr int kSubtractions = Line::StateTax3;
constexpr int kIncome = Line::StateTax4;
constexpr int kExemptions = Line::StateTax5;
constexpr int kTaxableIncome = Line::StateTax6;
constexpr int kTaxBeforeCredits = Line::StateTax7;  // only where credits lower it
constexpr int kCreditForOtherStates = Line::StateTax8;
constexpr int kOtherCredits = Line::StateTax9;

constexpr int kEnteredAdditions = Line::StateAdjustment1;
constexpr int kEnteredSubtractions = Line::StateAdjustment2;
constexpr int kIncomeElsewhere = Line::StateAdjustment3;
constexpr int kTaxElsewhere = Line::StateAdjustment4;
constexpr int kEnteredCredits = Line::StateAdjustment5;

double RetirementIncome(const StateReturn& state) {
    const YearValues& year = state.Year;
    return year[Line::ClientPensionIncome] + year[Line::SpousePensionIncome] +
           RothConversionIncome(state.Household(), year.YearIndex) + year[Line::LumpSumInIncome] +
           year[Line::TaxableSocialSecurity];
}

}  // namespace

void ComputeIllinoisTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("illinois");
    // From 2017 on high incomes have neither exemptions nor the credit for property tax.
    const bool isHighIncome =
        year[Line::AdjustedGrossIncome] > law.Amount("income_limit", year.Status);

    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdditions] = UsualAdditions(state) + year[kEnteredAdditions];
    year[kSubtractions] = InterestOfObligations(year) + StateTaxRefunds(year) +
                          RetirementIncome(state) + EducationPlansOfTaxpayers(state, law) +
                          year[kEnteredSubtractions];
    year[kIncome] = year[kFederalIncome] + year[kAdditions] - year[kSubtractions];
    if (!isHighIncome) {
        year[kExemptions] = law.Amount("exemption") * year[Line::TotalDependents] +
                            law.Amount("exemption_at_65") * TaxpayersOfAge(state, 65);
    }
    year[kTaxableIncome] = NotNegative(year[kIncome] - year[kExemptions]);

    const double tax = year[kTaxableIncome] * law.Amount("rate") / 100;
    const double propertyTax =
        isHighIncome ? 0 : law.Amount("property_tax_credit") / 100 * year[Line::RealEstateTax];
    year[kCreditForOtherStates] =
        0 - CreditForOtherStates(tax, year[kIncome], year[kIncomeElsewhere], year[kTaxElsewhere]);
    year[kOtherCredits] = 0 - year[kEnteredCredits] - propertyTax;
    year[Line::StateIncomeTax] =
        NotNegative(tax + year[kCreditForOtherStates] + year[kOtherCredits]);
    year[kTaxBeforeCredits] = tax == year[Line::StateIncomeTax] ? 0 : tax;
}

}  // namespace zintra
