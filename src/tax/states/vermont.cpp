// Vermont income tax: Form IN-111 with Schedules IN-112, IN-113 and IN-153.
//
// Until 2001 the state took a share of the federal tax. The planner enters the credit for taxes of
// other states with the other credits.
#include "platform/number.h"
#include "tax/federal_lines.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFirstYearOfOwnRates = 2002;
constexpr int kFirstYearOfTaxesAddedBack = 2009;
// Since then itemized deductions have a limit, and high incomes a least tax.
constexpr int kFirstYearOfLimits = 2015;

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdjustments = Line::StateTax2;
constexpr int kDeductionsAddedBack = Line::StateTax3;
constexpr int kTaxableIncome = Line::StateTax4;
constexpr int kFreeGain = Line::StateTax5;
constexpr int kTaxBeforeCredits = Line::StateTax20;
constexpr int kOtherCredits = Line::StateTax23;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kEnteredCredits = Line::StateAdjustment7;

// Income taxes, and what other deductions than gifts and medical expenses come to beyond two and a
// half times the standard deduction.
double DeductionsAddedBack(const StateReturn& state) {
    const YearValues& year = state.Year;
    if (year.Year < kFirstYearOfTaxesAddedBack || !TakesItemizedDeductions(year)) return 0;
    const double taxes = IncomeTaxesDeducted(state);
    if (year.Year < kFirstYearOfLimits) return taxes;
    const double limited =
        year[Line::AllowedDeductions] - taxes - year[Line::CharityDeducted] - year[Line::Medical];
    return taxes + NotNegative(limited - 2.5 * year[Line::StandardDeduction]);
}

double FreeGain(const YearValues& year, const LawTable& law) {
    const double free = law.Amount("free_gain_share") / 100 * LongTermGainInIncome(year);
    return SmallerOf(SmallerOf(law.Amount("free_gain"), free), 0.4 * year[Line::TaxableIncome]);
}

double Tax(const StateReturn& state) {
    const YearValues& year = state.Year;
    const double tax = state.Law("vermont-rates").Rates(year.Status).Tax(year[kTaxableIncome]);
    const double income = year[Line::AdjustedGrossIncome];
    if (year.Year < kFirstYearOfLimits || income <= 150000) return tax;
    return LargerOf(tax, 0.03 * NotNegative(income - InterestOfObligations(year)));
}

// The share of the federal tax that falls on income taxed by the state. Credits of the federal
// return have lowered it already; that for earned income is paid out by the state itself.
double ShareOfFederalTax(const StateReturn& state) {
    const YearValues& year = state.Year;
    const double tax =
        FederalTaxOn(state, year[Line::TaxableIncome]) + year[Line::EarnedIncomeCredit];
    const double income = year[Line::AdjustedGrossIncome];
    return state.Law("vermont-share").Rates().Tax(NotNegative(tax)) *
           CappedRatio(income + year[kAdjustments], income);
}

// The tax, and the federal credits that the state grants a part of.
void TaxByOwnRates(StateReturn& state, const LawTable& law) {
    YearValues& year = state.Year;
    year[kDeductionsAddedBack] = DeductionsAddedBack(state);
    year[kFreeGain] = FreeGain(year, law);
    year[kTaxableIncome] = NotNegative(year[kFederalIncome] + year[kAdjustments] +
                                       year[kDeductionsAddedBack] - year[kFreeGain]);
    year[kTaxBeforeCredits] = Tax(state);
    year[kOtherCredits] += 0.24 * (NotNegative(year[Line::ChildCare]) + year[Line::ElderlyCredit]);
}

void TaxByShare(StateReturn& state) {
    YearValues& year = state.Year;
    year[kAdjustments] = year[kEnteredAdjustment] - InterestOfObligations(year);
    year[kTaxableIncome] = NotNegative(year[kFederalIncome] + year[kAdjustments]);
    year[kTaxBeforeCredits] = ShareOfFederalTax(state);
}

}  // namespace

void ComputeVermontTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("vermont");
    year[kFederalIncome] = FederalIncomeLessDeductions(year);
    year[kAdjustments] =
        UsualAdditions(state) - UsualSubtractions(state) + year[kEnteredAdjustment];
    year[kOtherCredits] = year[kEnteredCredits];
    if (year.Year < kFirstYearOfOwnRates) {
        TaxByShare(state);
    } else {
        TaxByOwnRates(state, law);
    }
    year[Line::StateIncomeTax] =
        NotNegative(year[kTaxBeforeCredits] - year[kOtherCredits]) -
        law.Amount("earned_income_credit") / 100 * year[Line::EarnedIncomeCredit];
}

}  // namespace zintra
