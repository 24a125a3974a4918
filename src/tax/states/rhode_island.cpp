// Rhode Island income tax: Form RI-1040 with Schedules I and M.
//
// Until 2010 the tax was a quarter of what the federal rates of before 2001 would have given.
// Leaves out the flat tax of 2006 to 2010 and the credit for property tax: the planner enters them
// with the other credits.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFirstYearOfOwnDeductions = 2011;

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdjustments = Line::StateTax2;
constexpr int kIncome = Line::StateTax3;
constexpr int kTaxableIncome = Line::StateTax4;
constexpr int kDeduction = Line::StateTax5;
constexpr int kExemptions = Line::StateTax6;
constexpr int kTaxBeforeCredits = Line::StateTax20;
constexpr int kCreditForOtherStates = Line::StateTax22;
constexpr int kOtherCredits = Line::StateTax23;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kTaxElsewhere = Line::StateAdjustment4;
constexpr int kIncomeElsewhere = Line::StateAdjustment5;
constexpr int kEnteredCredits = Line::StateAdjustment7;

// From full retirement age on, benefits and some of the pensions are free up to an income.
double FreeRetirementIncome(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    if (year[Line::AdjustedGrossIncome] > law.Amount("retired_income", year.Status)) return 0;
    double income = 0;
    for (const Person person : {Person::Client, Person::Spouse}) {
        const int fullRetirementAge = BirthYear(state.Household(), person) < 1960 ? 66 : 67;
        if (AgeIn(year.Year, state.Household(), person) < fullRetirementAge) continue;
        const double pension =
            OfTaxpayer(state, person, [&](Person owner) { return EmployerPension(state, owner); });
        income +=
            OfTaxpayer(state, person, [&](Person owner) { return TaxableBenefits(year, owner); }) +
            SmallerOf(law.Amount("pension"), pension);
    }
    return income;
}

// The standard deduction and the exemptions shrink by a fifth for each step of income begun.
void Deduct(YearValues& year, const LawTable& law) {
    if (year.Year < kFirstYearOfOwnDeductions) {
        year[kDeduction] = year[Line::AllowedDeductions];
        year[kExemptions] = year[Line::PersonalExemptions];
        return;
    }
    const double steps =
        StepsBegun(year[kIncome], law.Amount("phase_out_from"), law.Amount("phase_out_step"));
    const double left = NotNegative(1 - 0.2 * steps);
    year[kDeduction] = left * law.Amount("standard", year.Status);
    year[kExemptions] = left * law.Amount("exemption") * year[Line::TotalDependents];
}

// Until 2010 long-term gains had a rate of their own.
double Tax(const StateReturn& state) {
    constexpr double kGainRate = 0.05;
    const YearValues& year = state.Year;
    const TaxSchedule rates = state.Law("rhode-island-rates").Rates(year.Status);
    const double tax = rates.Tax(year[kTaxableIncome]);
    if (year.Year >= kFirstYearOfOwnDeductions) return tax;
    const double gain = SmallerOf(year[kTaxableIncome], NotNegative(state.Federal.Gains.Net()));
    return SmallerOf(tax, rates.Tax(year[kTaxableIncome] - gain) + kGainRate * gain);
}

}  // namespace

void ComputeRhodeIslandTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("rhode-island");
    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdjustments] = UsualAdditions(state) - UsualSubtractions(state) -
                         FreeRetirementIncome(state, law) + year[kEnteredAdjustment];
    year[kIncome] = year[kFederalIncome] + year[kAdjustments];
    Deduct(year, law);
    year[kTaxableIncome] = NotNegative(year[kIncome] - year[kDeduction] - year[kExemptions]);
    year[kTaxBeforeCredits] = Tax(state);
    year[kCreditForOtherStates] = CreditForOtherStates(year[kTaxBeforeCredits], year[kIncome],
                                                       year[kIncomeElsewhere], year[kTaxElsewhere]);
    year[kOtherCredits] = year[kEnteredCredits] + 0.25 * NotNegative(year[Line::ChildCare]);
    year[Line::StateIncomeTax] =
        NotNegative(year[kTaxBeforeCredits] - year[kCreditForOtherStates] - year[kOtherCredits]) -
        law.Amount("earned_income_credit") / 100 * year[Line::EarnedIncomeCredit];
}

}  // namespace zintra
