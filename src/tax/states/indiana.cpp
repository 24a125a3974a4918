// Indiana adjusted gross income tax: Form IT-40 with Schedules 1 to 3 and CT-40, the county tax.
//
// Leaves out the earned income credit and the credit for education savings: the planner enters them
// with the other credits.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdjustments = Line::StateTax2;
constexpr int kIncome = Line::StateTax3;
constexpr int kExemptions = Line::StateTax4;
constexpr int kTaxableIncome = Line::StateTax5;
constexpr int kRegularTax = Line::StateTax6;
constexpr int kCountyTax = Line::StateTax7;
constexpr int kOtherTaxes = Line::StateTax8;
constexpr int kTaxBeforeCredits = Line::StateTax11;
constexpr int kCreditForOtherStates = Line::StateTax12;
constexpr int kOtherCredits = Line::StateTax13;

constexpr int kEarningsTaxedElsewhere = Line::StateAdjustment1;
constexpr int kEnteredAdjustment = Line::StateAdjustment2;
constexpr int kCountyRate = Line::StateAdjustment3;
constexpr int kEnteredTaxes = Line::StateAdjustment4;
constexpr int kTaxElsewhere = Line::StateAdjustment6;
constexpr int kIncomeElsewhere = Line::StateAdjustment7;
constexpr int kEnteredCredits = Line::StateAdjustment8;

double Deductions(const YearValues& year, const LawTable& law) {
    return SmallerOf(law.Amount("rent"), year[Line::Rent]) +
           SmallerOf(law.Amount("property_tax"), year[Line::RealEstateTax]) +
           SmallerOf(law.Amount("earnings_elsewhere"), year[kEarningsTaxedElsewhere]);
}

double Exemptions(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const bool hasLowIncome = year[Line::AdjustedGrossIncome] < 40000;
    return law.Amount("exemption") * year[Line::TotalDependents] +
           law.Amount("child") * Dependents(year) +
           TaxpayersOfAge(state, 65) *
               (law.Amount("from_65") + (hasLowIncome ? law.Amount("from_65_low_income") : 0));
}

// In percent. A county without an entry takes 1 %, one with a negative entry nothing.
double CountyRate(const YearValues& year) {
    return year[kCountyRate] == 0 ? 1 : NotNegative(year[kCountyRate]);
}

}  // namespace

void ComputeIndianaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("indiana");

    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdjustments] = UsualAdditions(state) - UsualSubtractions(state) -
                         year[Line::TaxableSocialSecurity] - Deductions(year, law) +
                         year[kEnteredAdjustment];
    year[kIncome] = year[kFederalIncome] + year[kAdjustments];
    year[kExemptions] = Exemptions(state, law);
    year[kTaxableIncome] = NotNegative(year[kIncome] - year[kExemptions]);

    year[kRegularTax] = year[kTaxableIncome] * law.Amount("rate") / 100;
    year[kCountyTax] = year[kTaxableIncome] * CountyRate(year) / 100;
    year[kOtherTaxes] = year[kEnteredTaxes];
    year[kTaxBeforeCredits] = year[kRegularTax] + year[kCountyTax] + year[kOtherTaxes];
    year[kCreditForOtherStates] = CreditForOtherStates(year[kRegularTax], year[kTaxableIncome],
                                                       year[kIncomeElsewhere], year[kTaxElsewhere]);
    year[kOtherCredits] = year[kEnteredCredits];
    year[Line::StateIncomeTax] =
        NotNegative(year[kTaxBeforeCredits] - year[kCreditForOtherStates] - year[kOtherCredits]);
}

}  // namespace zintra
