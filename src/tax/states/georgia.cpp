// Georgia income tax: Form 500 with Schedule 1.
//
// Leaves out the credit for low incomes: the planner enters it with the other credits.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdjustments = Line::StateTax2;
constexpr int kIncome = Line::StateTax3;
constexpr int kStandardDeduction = Line::StateTax5;
constexpr int kItemized = Line::StateTax6;
constexpr int kExemptions = Line::StateTax8;
constexpr int kTaxableIncome = Line::StateTax9;
constexpr int kTaxBeforeCredits = Line::StateTax10;
constexpr int kCredits = Line::StateTax11;
constexpr int kTaxAfterCredits = Line::StateTax12;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kIncomeInstead = Line::StateAdjustment2;
constexpr int kEnteredDeductions = Line::StateAdjustment3;
constexpr int kIncomeElsewhere = Line::StateAdjustment4;
constexpr int kTaxElsewhere = Line::StateAdjustment5;
constexpr int kEnteredCredits = Line::StateAdjustment6;

// Retired and disabled persons have pensions and investment income free up to a limit, which may
// hold a little that they earn.
double RetirementExclusion(const StateReturn& state, const LawTable& law, Person person) {
    constexpr double kMostEarned = 4000;
    const YearValues& year = state.Year;
    const int age = AgeIn(year.Year, state.Household(), person);
    if (age < 62 && !IsDisabled(state, person)) return 0;
    const PersonAmounts investments = InvestmentIncomeOfEach(state);
    const double retired = OfTaxpayer(state, person, [&](Person owner) {
        return investments.Of(owner) + TaxedPension(state.Year, state.Household(), owner);
    });
    const double earned =
        OfTaxpayer(state, person, [&](Person owner) { return PayAndBusinessIncome(year, owner); });
    const double income = NotNegative(retired) + SmallerOf(kMostEarned, NotNegative(earned));
    return SmallerOf(income, law.Amount(age >= 65 ? "retirement_from_65" : "retirement_from_62"));
}

// Until 1986 both shared one exclusion, for pensions at any age.
double RetirementExclusions(const StateReturn& state, const LawTable& law) {
    constexpr int kFirstYearForEach = 1987;
    if (state.Year.Year < kFirstYearForEach) {
        const double most = law.Amount("retirement_from_62");
        return SmallerOf(most, ExcludedPension(state, Person::Client, most) +
                                   ExcludedPension(state, Person::Spouse, most));
    }
    return RetirementExclusion(state, law, Person::Client) +
           RetirementExclusion(state, law, Person::Spouse);
}

double StandardDeduction(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const LawTable standard = state.Law("georgia-standard-deduction");
    const double share = standard.Amount("share", year.Status) / 100 * year[kIncome];
    return SmallerOf(standard.Amount("most", year.Status),
                     LargerOf(standard.Amount("least", year.Status), share)) +
           law.Amount("aged_deduction") * TaxpayersOfAge(state, 65);
}

double Tax(const StateReturn& state, double income) {
    return state.Law("georgia-rates").Rates(state.Year.Status).Tax(NotNegative(income));
}

// The kind of deduction is that of the federal return. Income tax of other states isn't deductible,
// Georgia's own is.
double Itemized(const StateReturn& state) {
    const YearValues& year = state.Year;
    if (!ItemizesFederally(state)) return 0;
    const double deductions = year[Line::GrossDeductions] + year[Line::RealEstateTax] +
                              year[Line::OtherTaxes] + year[Line::StateTaxDeducted] +
                              year[Line::LocalTaxDeducted] + year[Line::SalesTaxDeducted] +
                              year[Line::PastStateTaxPaid] - year[Line::HighIncomeReduction];
    return NotNegative(deductions - SmallerOf(year[kTaxElsewhere], year[Line::StateAndLocalTax]) +
                       year[kEnteredDeductions]);
}

// The tax on the part of the taxable income that another state taxes as well.
double OtherStatesCredit(const StateReturn& state) {
    const YearValues& year = state.Year;
    const double share = CappedRatio(year[kIncomeElsewhere], year[kIncome]);
    return SmallerOf(NotNegative(year[kTaxElsewhere]), Tax(state, share * year[kTaxableIncome]));
}

}  // namespace

void ComputeGeorgiaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("georgia");
    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdjustments] =
        UsualAdditions(state) - UsualSubtractions(state) + year[Line::OrdinaryLumpSum] -
        year[Line::TaxableSocialSecurity] - RetirementExclusions(state, law) -
        EducationPlans(state, law.Amount("education_plan", year.Status)) + year[kEnteredAdjustment];
    year[kIncome] = year[kIncomeInstead] != 0
                        ? year[kIncomeInstead]
                        : NotNegative(year[kFederalIncome] + year[kAdjustments]);

    year[kStandardDeduction] = StandardDeduction(state, law);
    year[kExemptions] =
        law.Amount("exemption", year.Status) + law.Amount("dependent") * Dependents(year);
    year[kItemized] = Itemized(state);
    year[kTaxableIncome] = NotNegative(
        year[kIncome] - LargerOf(year[kStandardDeduction], year[kItemized]) - year[kExemptions]);
    year[kTaxBeforeCredits] = Tax(state, year[kTaxableIncome]);
    year[kCredits] = OtherStatesCredit(state) + year[kEnteredCredits];
    year[kTaxAfterCredits] = NotNegative(year[kTaxBeforeCredits] - year[kCredits]);
    year[Line::StateIncomeTax] = year[kTaxAfterCredits];
}

}  // namespace zintra
