// West Virginia personal income tax: Form IT-140 with Schedules M, E and FTC-1.
//
// Taxes Social Security as the federal return does. Leaves out the part of public pensions that is
// free: the planner enters it as an adjustment.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdjustments = Line::StateTax3;
constexpr int kIncome = Line::StateTax5;
constexpr int kExemptions = Line::StateTax7;
constexpr int kTaxableIncome = Line::StateTax8;
constexpr int kRegularTax = Line::StateTax9;
constexpr int kMinimumTax = Line::StateTax11;
constexpr int kCreditForOtherStates = Line::StateTax13;
constexpr int kOtherCredits = Line::StateTax15;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kIncomeElsewhere = Line::StateAdjustment2;
constexpr int kTaxElsewhere = Line::StateAdjustment3;
constexpr int kEnteredCredits = Line::StateAdjustment4;

// Income of any kind that taxpayers of 65 leave out, less their interest of obligations, which is
// free already.
double IncomeLeftOutForAge(const StateReturn& state, double most) {
    const YearValues& year = state.Year;
    PersonAmounts incomes = IncomeBesideRetirement(state);
    incomes += PensionsAndBenefits(state);
    PersonAmounts freeInterest;
    for (const int line : {Line::StateTaxFreeInterestCash, Line::StateTaxFreeInterestNoncash}) {
        freeInterest += SplitByOwner(year, state.Household(), line);
    }
    const auto leftOut = [&](Person person) {
        if (AgeIn(year.Year, state.Household(), person) < 65) return 0.0;
        const double freeAlready =
            OfTaxpayer(state, person, [&](Person owner) { return freeInterest.Of(owner); });
        const double income =
            OfTaxpayer(state, person, [&](Person owner) { return incomes.Of(owner); });
        return SmallerOf(NotNegative(most - freeAlready), NotNegative(income));
    };
    return leftOut(Person::Client) + leftOut(Person::Spouse);
}

// Separate filers have brackets of half the size.
double RegularTax(const StateReturn& state, double income) {
    const double parts = state.Year.Status == FilingStatus::MarriedSeparate ? 2 : 1;
    return RoundHalfUp(state.Law("west-virginia-rates").Rates().Tax(parts * income) / parts);
}

// The family tax credit: the whole tax up to the poverty guideline, a tenth less for each 300 begun
// above it.
double FamilyCredit(const StateReturn& state, double tax) {
    constexpr int kFirstYear = 2006;
    constexpr double kMostPersons = 8;
    const YearValues& year = state.Year;
    if (year.Year < kFirstYear || year[Line::AlternativeMinimumTax] > 0) return 0;
    const double persons = SmallerOf(kMostPersons, year[Line::TotalDependents]);
    const double income = year[Line::AdjustedGrossIncome] + InterestOfOtherStates(year);
    const double steps = StepsBegun(income, PovertyGuideline(state, persons), 300);
    return RoundHalfUp(tax * NotNegative(1 - 0.1 * steps));
}

}  // namespace

void ComputeWestVirginiaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("west-virginia");

    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdjustments] = UsualAdditions(state) + year[Line::OrdinaryLumpSum] +
                         year[kEnteredAdjustment] - UsualSubtractions(state) -
                         EducationPlans(state) - IncomeLeftOutForAge(state, law.Amount("from_65")) -
                         law.Amount("care_premium") * (year[Line::LongTermCarePremiumsClient] +
                                                       year[Line::LongTermCarePremiumsSpouse]);
    year[kIncome] = year[kFederalIncome] + year[kAdjustments];
    // Widows and widowers have one more for two years, as long as they keep their filing status.
    const bool isWidow = year.Status == FilingStatus::QualifyingWidow;
    year[kExemptions] = law.Amount("exemption") * (year[Line::TotalDependents] + (isWidow ? 1 : 0));
    year[kTaxableIncome] = NotNegative(year[kIncome] - year[kExemptions]);

    year[kRegularTax] = RegularTax(state, year[kTaxableIncome]);
    year[kMinimumTax] = NotNegative(
        law.Amount("minimum_tax") / 100 * year[Line::AlternativeMinimumTax] - year[kRegularTax]);
    const double tax = year[kRegularTax] + year[kMinimumTax];
    year[kCreditForOtherStates] =
        CreditForOtherStates(tax, year[kIncome], year[kIncomeElsewhere], year[kTaxElsewhere]);
    year[kOtherCredits] = year[kEnteredCredits] + FamilyCredit(state, tax);
    year[Line::StateIncomeTax] =
        NotNegative(tax - year[kCreditForOtherStates] - year[kOtherCredits]);
}

}  // namespace zintra
