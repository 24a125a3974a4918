// Maine income tax: Form 1040ME with Schedules 1, 2 and A.
//
// Leaves out the credits for property tax and sales tax: the planner enters them with the other
// credits.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdjustments = Line::StateTax2;
constexpr int kIncome = Line::StateTax3;
constexpr int kExemptions = Line::StateTax4;
constexpr int kDeduction = Line::StateTax5;
constexpr int kTaxableIncome = Line::StateTax6;
constexpr int kDeductionBeforeLimit = Line::StateTax7;
constexpr int kCredits = Line::StateTax8;
constexpr int kTaxBeforeCredits = Line::StateTax9;
constexpr int kCreditForOtherStates = Line::StateTax12;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kEnteredCredits = Line::StateAdjustment2;
constexpr int kEnteredTax = Line::StateAdjustment3;
constexpr int kIncomeElsewhere = Line::StateAdjustment5;
constexpr int kTaxElsewhere = Line::StateAdjustment6;

// Since then the state has a standard deduction of its own, and deductions shrink with income.
constexpr int kFirstYearOfOwnDeduction = 2016;

// Withdrawals from IRAs have counted as pensions since 2014.
double FreePension(const StateReturn& state, const LawTable& law, Person person) {
    constexpr int kFirstYearOfIras = 2014;
    const double benefits =
        OfTaxpayer(state, person, [&](Person owner) { return BenefitsOf(state.Year, owner); });
    const double most = NotNegative(law.Amount("pension") - benefits);
    const double pension = OfTaxpayer(state, person, [&](Person owner) {
        return state.Year.Year >= kFirstYearOfIras ? ExcludedPension(state, owner, most)
                                                   : EmployerPension(state, owner);
    });
    return SmallerOf(most, pension);
}

double StandardDeduction(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    if (year.Year < kFirstYearOfOwnDeduction) return year[Line::StandardDeduction];
    const double forAge = year[Line::StandardDeduction] - state.Run.Federal.StandardDeduction;
    return law.Amount("standard", year.Status) + forAge;
}

double Itemized(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const double others = ItemizedWithoutIncomeAndSalesTaxes(state) - year[Line::Medical];
    return SmallerOf(law.Amount("most_itemized"), others) + year[Line::Medical];
}

// The part of the deduction that an income above the limit leaves.
double DeductionLeft(const YearValues& year, const LawTable& law) {
    const double range = FilesJointly(year.Status)                      ? 150000
                         : year.Status == FilingStatus::HeadOfHousehold ? 112500
                                                                        : 75000;
    return 1 - CappedRatio(year[kIncome] - law.Amount("phase_out_from", year.Status), range);
}

// The credit for child care is paid out where the tax is less, up to a limit.
double AfterChildCare(double tax, double credit) {
    constexpr double kMostPaidOut = 500;
    return LargerOf(tax - credit, -kMostPaidOut);
}

}  // namespace

void ComputeMaineTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("maine");
    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdjustments] =
        UsualAdditions(state) - UsualSubtractions(state) - year[Line::TaxableSocialSecurity] -
        FreePension(state, law, Person::Client) - FreePension(state, law, Person::Spouse) -
        CarePremiumsNotDeducted(year, Person::Client) -
        CarePremiumsNotDeducted(year, Person::Spouse) + year[kEnteredAdjustment];
    year[kIncome] = year[kFederalIncome] + year[kAdjustments];

    year[kDeductionBeforeLimit] = LargerOf(StandardDeduction(state, law), Itemized(state, law));
    year[kDeduction] = DeductionLeft(year, law) * year[kDeductionBeforeLimit];
    year[kExemptions] = law.Amount("exemption") * year[Line::TotalDependents];
    year[kTaxableIncome] = NotNegative(year[kIncome] - year[kDeduction] - year[kExemptions]);

    const double tax = state.Law("maine-rates").Rates(year.Status).Tax(year[kTaxableIncome]);
    year[kTaxBeforeCredits] = tax + 0.15 * year[Line::LumpSumTax];
    year[kCreditForOtherStates] =
        CreditForOtherStates(tax, year[kIncome], year[kIncomeElsewhere], year[kTaxElsewhere]);
    // Parts of federal credits.
    const double earnedIncomeCredit = 0.05 * year[Line::EarnedIncomeCredit];
    const double careCredit = 0.25 * NotNegative(year[Line::ChildCare]);
    const double credits =
        year[kCreditForOtherStates] + 0.2 * year[Line::ElderlyCredit] + year[kEnteredCredits];
    year[kCredits] = credits + careCredit + earnedIncomeCredit;
    year[Line::StateIncomeTax] =
        AfterChildCare(NotNegative(year[kTaxBeforeCredits] - credits), careCredit) -
        earnedIncomeCredit + year[kEnteredTax];
}

}  // namespace zintra
