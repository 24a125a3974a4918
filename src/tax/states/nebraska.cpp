// Nebraska income tax: Form 1040N with Schedules I and II.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kIncome = Line::StateTax3;
constexpr int kStandardDeduction = Line::StateTax4;
constexpr int kItemized = Line::StateTax5;
constexpr int kAdditions = Line::StateTax7;
constexpr int kSubtractions = Line::StateTax8;
constexpr int kTaxableIncome = Line::StateTax9;
constexpr int kRegularTax = Line::StateTax10;
constexpr int kHighIncomeTax = Line::StateTax11;
constexpr int kOtherTax = Line::StateTax12;
constexpr int kCreditForOtherStates = Line::StateTax13;
constexpr int kOtherCredits = Line::StateTax14;
constexpr int kExemptionCredit = Line::StateTax15;
constexpr int kCredits = Line::StateTax17;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kEnteredTax = Line::StateAdjustment2;
constexpr int kIncomeElsewhere = Line::StateAdjustment3;
constexpr int kTaxElsewhere = Line::StateAdjustment4;
constexpr int kEnteredCredits = Line::StateAdjustment5;

double FreeBenefits(const YearValues& year, const LawTable& law) {
    return year[Line::AdjustedGrossIncome] <= law.Amount("free_benefits_income", year.Status)
               ? year[Line::TaxableSocialSecurity]
               : 0;
}

// At low incomes the state gives more of the federal credit, and pays it out.
struct ChildCareCredit {
    double Refundable = 0;
    double Other = 0;
};
ChildCareCredit ChildCareCreditOf(const YearValues& year) {
    constexpr double kLowIncome = 29000;
    const double credit = NotNegative(year[Line::ChildCare]);
    const double income = year[Line::AdjustedGrossIncome];
    if (income > kLowIncome) return {0, 0.25 * credit};
    return {(1 - 0.1 * StepsBegun(income, 22000, 1000)) * credit, 0};
}

}  // namespace

void ComputeNebraskaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("nebraska");
    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdditions] = UsualAdditions(state) + NotNegative(year[kEnteredAdjustment]);
    year[kSubtractions] =
        UsualSubtractions(state) + FreeBenefits(year, law) +
        SmallerOf(law.Amount("education_plans", year.Status), EducationPlans(state)) +
        NotNegative(-year[kEnteredAdjustment]);
    year[kIncome] = year[kFederalIncome] + year[kAdditions] - year[kSubtractions];
    year[kStandardDeduction] = year[Line::StandardDeduction];
    year[kItemized] = ItemizedWithoutIncomeTaxes(state);
    year[kTaxableIncome] =
        NotNegative(year[kIncome] - LargerOf(year[kStandardDeduction], year[kItemized]));

    year[kRegularTax] = state.Law("nebraska-rates").Rates(year.Status).Tax(year[kTaxableIncome]);
    year[kHighIncomeTax] =
        state.Law("nebraska-additional-tax").Rates(year.Status).Tax(year[kFederalIncome]);
    year[kOtherTax] = year[kEnteredTax];
    const double tax = NotNegative(year[kRegularTax] + year[kHighIncomeTax] + year[kOtherTax]);

    const ChildCareCredit childCare = ChildCareCreditOf(year);
    const double refundable = childCare.Refundable + law.Amount("earned_income_credit") / 100 *
                                                         year[Line::EarnedIncomeCredit];
    year[kExemptionCredit] = law.Amount("exemption_credit") * year[Line::TotalDependents];
    year[kCreditForOtherStates] =
        CreditForOtherStates(tax, year[kIncome], year[kIncomeElsewhere], year[kTaxElsewhere]);
    year[kOtherCredits] = year[kEnteredCredits] + year[Line::ElderlyCredit] + childCare.Other;
    const double credits =
        year[kExemptionCredit] + year[kCreditForOtherStates] + year[kOtherCredits];
    year[kCredits] = 0 - credits - refundable;
    year[Line::StateIncomeTax] = NotNegative(tax - credits) - refundable;
}

}  // namespace zintra
