// Virginia income tax: Form 760 with Schedule ADJ.
//
// Leaves out the credit for low incomes: the planner enters it with the other credits.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdditions = Line::StateTax2;
constexpr int kExemptions = Line::StateTax3;
constexpr int kSubtractions = Line::StateTax4;
constexpr int kStandardDeduction = Line::StateTax5;
constexpr int kItemized = Line::StateTax6;
constexpr int kChildCare = Line::StateTax7;
constexpr int kTaxableIncome = Line::StateTax8;
constexpr int kTaxBeforeCredits = Line::StateTax9;
constexpr int kCreditForOtherStates = Line::StateTax10;
constexpr int kOtherCredits = Line::StateTax11;
constexpr int kIncome = Line::StateTax13;

constexpr int kEnteredAdditions = Line::StateAdjustment1;
constexpr int kEnteredSubtractions = Line::StateAdjustment2;
constexpr int kEnteredChildCare = Line::StateAdjustment3;
constexpr int kIncomeElsewhere = Line::StateAdjustment4;
constexpr int kTaxElsewhere = Line::StateAdjustment5;
constexpr int kEnteredCredits = Line::StateAdjustment7;

constexpr double kExemptionFrom65 = 800;
constexpr double kMostChildCare = 6000;

bool IsAged(const StateReturn& state, Person person) {
    return Files(state, person) && AgeIn(state.Year.Year, state.Household(), person) >= 65;
}

// The state has no status for widows and widowers.
FilingStatus StatusOf(const YearValues& year) {
    return year.Status == FilingStatus::QualifyingWidow ? FilingStatus::Single : year.Status;
}

double Tax(const StateReturn& state, double income) {
    return state.Law("virginia-rates").Rates().Tax(income);
}

// --- Subtractions and deductions -------------------------------------------------------------

// From age 65 on, less what the household's income is above a limit, by equal parts. Who was born
// before 1939 has the whole deduction at any income.
PersonAmounts AgeDeductions(const StateReturn& state) {
    constexpr double kFull = 12000;
    constexpr int kFirstLimitedYear = 1939;
    const YearValues& year = state.Year;
    const auto isLimited = [&](Person person) {
        return IsAged(state, person) && BirthYear(state.Household(), person) >= kFirstLimitedYear;
    };
    const double incomeLimit =
        year.Status == FilingStatus::Joint || year.Status == FilingStatus::MarriedSeparate ? 75000
                                                                                           : 50000;
    const double excess = NotNegative(year[Line::AdjustedGrossIncome] -
                                      year[Line::TaxableSocialSecurity] - incomeLimit);
    const int limited = isLimited(Person::Client) + isLimited(Person::Spouse);
    const auto deduction = [&](Person person) {
        if (!IsAged(state, person)) return 0.0;
        return isLimited(person) ? NotNegative(kFull - excess / limited) : kFull;
    };
    return {deduction(Person::Client), deduction(Person::Spouse)};
}

double Subtractions(const StateReturn& state, const LawTable& law,
                    const PersonAmounts& ageDeductions) {
    const YearValues& year = state.Year;
    return UsualSubtractions(state) + year[Line::TaxableSocialSecurity] + ageDeductions.Client +
           ageDeductions.Spouse + CarePremiumsNotDeducted(year, Person::Client) +
           CarePremiumsNotDeducted(year, Person::Spouse) +
           EducationPlans(state, law.Amount("education_plan")) + year[kEnteredSubtractions];
}

// The kind of deduction is that of the federal return.
void Deduct(const StateReturn& state, const LawTable& law) {
    YearValues& year = state.Year;
    year[kChildCare] = SmallerOf(kMostChildCare, ChildCareExpenses(year)) + year[kEnteredChildCare];
    year[kExemptions] = law.Amount("exemption") * year[Line::TotalDependents] +
                        kExemptionFrom65 * TaxpayersOfAge(state, 65);
    const double standard = law.Amount("standard_deduction", StatusOf(year));
    if (ItemizesFederally(state)) {
        year[kItemized] = ItemizedWithoutIncomeTaxes(state);
    } else {
        year[kStandardDeduction] = standard;
    }
}

// --- Credits ---------------------------------------------------------------------------------

// A couple with two incomes pays no more than if each were taxed alone, up to the gain of the
// lower rates.
double SpouseTaxAdjustment(const StateReturn& state, const LawTable& law,
                           const PersonAmounts& ageDeductions) {
    constexpr double kMost = 259;  // of the form, which adds up rounded amounts
    constexpr double kTopRateFrom = 17000;
    const YearValues& year = state.Year;
    if (year.Status != FilingStatus::Joint) return 0;
    PersonAmounts incomes = IncomeBesideRetirement(state);
    incomes += TaxedPensions(state, ageDeductions);
    const auto income = [&](Person person) {
        return incomes.Of(person) - law.Amount("exemption") -
               (IsAged(state, person) ? kExemptionFrom65 : 0);
    };
    const double lower = NotNegative(SmallerOf(income(Person::Client), income(Person::Spouse)));
    if (lower > kTopRateFrom && year[kTaxableIncome] > 2 * kTopRateFrom) return kMost;
    const double part = SmallerOf(lower, year[kTaxableIncome] / 2);
    const double apart = Tax(state, part) + Tax(state, year[kTaxableIncome] - part);
    return SmallerOf(kMost, NotNegative(year[kTaxBeforeCredits] - apart));
}

// Averaged ones, less the federal allowance (Code of Virginia, section 58.1-322.01).
double LumpSums(const YearValues& year) {
    const double total = LumpSumsOutsideIncome(year);
    return total - MinimumDistributionAllowance(total);
}

}  // namespace

void ComputeVirginiaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("virginia");
    const PersonAmounts ageDeductions = AgeDeductions(state);
    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdditions] = UsualAdditions(state) + LumpSums(year) + year[kEnteredAdditions];
    year[kSubtractions] = Subtractions(state, law, ageDeductions);
    year[kIncome] = year[kFederalIncome] + year[kAdditions] - year[kSubtractions];
    Deduct(state, law);
    if (year[kIncome] >= law.Amount("no_tax_below", StatusOf(year))) {
        year[kTaxableIncome] = NotNegative(year[kIncome] - year[kStandardDeduction] -
                                           year[kItemized] - year[kChildCare] - year[kExemptions]);
    }
    year[kTaxBeforeCredits] = Tax(state, year[kTaxableIncome]);
    year[kCreditForOtherStates] = CreditForOtherStates(
        year[kTaxBeforeCredits], year[kTaxableIncome], year[kIncomeElsewhere], year[kTaxElsewhere]);
    year[kOtherCredits] = year[kEnteredCredits] + SpouseTaxAdjustment(state, law, ageDeductions);
    year[Line::StateIncomeTax] =
        NotNegative(year[kTaxBeforeCredits] - year[kCreditForOtherStates] - year[kOtherCredits]);

    // Reports show what is taken off as negative amounts.
    for (const int line : {kExemptions, kSubtractions, kStandardDeduction, kItemized, kChildCare,
                           kCreditForOtherStates, kOtherCredits}) {
        year[line] = 0 - year[line];
    }
}

}  // namespace zintra
