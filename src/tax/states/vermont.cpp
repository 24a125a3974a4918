// Vermont income tax: Form IN-111 with Schedules IN-112, IN-113 and IN-153.
//
// Years before 2010 follow the rules of 2010. The planner enters the credit for taxes of other
// states with the other credits.
#include "platform/number.h"
#include "tax/capital_gains.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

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
    if (!ItemizedFederally(year)) return 0;
    const double taxes = IncomeTaxesDeducted(state);
    if (year.Year < kFirstYearOfLimits) return taxes;
    const double limited =
        year[Line::AllowedDeductions] - taxes - year[Line::CharityDeducted] - year[Line::Medical];
    return taxes + NotNegative(limited - 2.5 * year[Line::StandardDeduction]);
}

double FreeGain(const YearValues& year, const CapitalGains& gains) {
    constexpr double kMost = 5000;
    const double gain = SmallerOf(gains.LongTermNet(), year[Line::NetCapitalGain]);
    return SmallerOf(SmallerOf(kMost, NotNegative(gain)), 0.4 * year[Line::TaxableIncome]);
}

double Tax(const StateReturn& state) {
    const YearValues& year = state.Year;
    const double tax = state.Law("vermont-rates").Rates(year.Status).Tax(year[kTaxableIncome]);
    const double income = year[Line::AdjustedGrossIncome];
    if (year.Year < kFirstYearOfLimits || income <= 150000) return tax;
    return LargerOf(tax, 0.03 * NotNegative(income - InterestOfObligations(year)));
}

}  // namespace

void ComputeVermontTax(StateReturn& state) {
    YearValues& year = state.Year;
    year[kFederalIncome] = year[Line::TaxableIncome];
    year[kAdjustments] =
        UsualAdditions(state) - UsualSubtractions(state) + year[kEnteredAdjustment];
    year[kDeductionsAddedBack] = DeductionsAddedBack(state);
    year[kFreeGain] = FreeGain(year, GainsOfYear(year));
    year[kTaxableIncome] = NotNegative(year[kFederalIncome] + year[kAdjustments] +
                                       year[kDeductionsAddedBack] - year[kFreeGain]);
    year[kTaxBeforeCredits] = Tax(state);
    year[kOtherCredits] = year[kEnteredCredits] +
                          0.24 * (NotNegative(year[Line::ChildCare]) + year[Line::ElderlyCredit]);
    year[Line::StateIncomeTax] = NotNegative(year[kTaxBeforeCredits] - year[kOtherCredits]) -
                                 0.32 * year[Line::EarnedIncomeCredit];
}

}  // namespace zintra
