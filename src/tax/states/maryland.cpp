// Maryland income tax and the income tax of its counties and Baltimore City: Form 502 with Forms
// 502CR and 502TP.
//
// Leaves out the credits of low incomes: the planner enters them with the other credits.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdditions = Line::StateTax2;
constexpr int kSubtractions = Line::StateTax3;
constexpr int kIncome = Line::StateTax4;
constexpr int kStandardDeduction = Line::StateTax5;
constexpr int kItemized = Line::StateTax6;
constexpr int kNetIncome = Line::StateTax7;
constexpr int kExemptions = Line::StateTax8;
constexpr int kTaxableIncome = Line::StateTax9;
constexpr int kStateTax = Line::StateTax10;
constexpr int kLocalTax = Line::StateTax11;
constexpr int kTaxBeforeCredits = Line::StateTax12;
constexpr int kCreditForOtherStates = Line::StateTax13;
constexpr int kOtherCredits = Line::StateTax14;
constexpr int kEarnedIncomeCredit = Line::StateTax15;

constexpr int kEnteredAdditions = Line::StateAdjustment1;
constexpr int kEnteredSubtractions = Line::StateAdjustment2;
constexpr int kLocalRate = Line::StateAdjustment3;
constexpr int kIncomeElsewhere = Line::StateAdjustment5;
constexpr int kTaxElsewhere = Line::StateAdjustment6;
constexpr int kEnteredCredits = Line::StateAdjustment7;

constexpr double kMostForTwoIncomes = 1200;

// Averaged ones with 40 percent of their gain, less the federal allowance.
double LumpSums(const YearValues& year) {
    constexpr double kTaxedGain = 0.4;
    return NotNegative(year[Line::OrdinaryLumpSum] + kTaxedGain * year[Line::LumpSumGainAt20] -
                       MinimumDistributionAllowance(LumpSumsOutsideIncome(year)));
}

// Form 502TP: half of the tax preferences above an amount. Stock of S corporations has none.
double TaxPreferences(const StateReturn& state) {
    const YearValues& year = state.Year;
    const double free = year.Status == FilingStatus::Joint ? 20000 : 10000;
    const double preferences =
        year[Line::InvestmentTaxPreference] +
        CountedPart(state.Household(), Line::OtherTaxPreferences, year.YearIndex,
                    CountedShare::Whole, Line::SCorporationStock);
    return 0.5 * NotNegative(preferences - free);
}

// Pensions of employers, up to a limit that the person's Social Security benefits use up.
double FreePension(const StateReturn& state, const LawTable& law, Person person) {
    const bool isRetired = AgeIn(state.Year.Year, state.Household(), person) >= 65;
    if (!isRetired && !IsDisabled(state, person)) return 0;
    const double pension =
        OfTaxpayer(state, person, [&](Person owner) { return EmployerPension(state, owner); });
    const double benefits =
        OfTaxpayer(state, person, [&](Person owner) { return BenefitsOf(state.Year, owner); });
    return SmallerOf(pension, NotNegative(law.Amount("pension_exclusion") - benefits));
}

// A couple's lower income is free up to a limit.
double TwoIncomes(const StateReturn& state, const PersonAmounts& freePensions) {
    if (state.Year.Status != FilingStatus::Joint) return 0;
    PersonAmounts incomes = IncomeBesideRetirement(state);
    incomes += TaxedPensions(state, freePensions);
    return SmallerOf(kMostForTwoIncomes, NotNegative(SmallerOf(incomes.Client, incomes.Spouse)));
}

double Subtractions(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const PersonAmounts pensions{FreePension(state, law, Person::Client),
                                 FreePension(state, law, Person::Spouse)};
    return UsualSubtractions(state) + year[Line::TaxableSocialSecurity] + pensions.Client +
           pensions.Spouse + TwoIncomes(state, pensions) +
           EducationPlans(state, law.Amount("education_plan")) + year[kEnteredSubtractions];
}

double StandardDeduction(const YearValues& year) {
    const bool isDouble = FilesJointly(year.Status) || year.Status == FilingStatus::HeadOfHousehold;
    const double least = isDouble ? 3000 : 1500;
    const double most = isDouble ? 4000 : 2000;
    return LargerOf(least, SmallerOf(most, 0.15 * year[kIncome]));
}

double Exemptions(const StateReturn& state) {
    constexpr double kFrom65 = 1000;
    const YearValues& year = state.Year;
    return state.Law("maryland-exemptions")
                   .AmountFor(year[Line::AdjustedGrossIncome], "exemption", year.Status) *
               year[Line::TotalDependents] +
           kFrom65 * TaxpayersOfAge(state, 65);
}

double StateTax(const StateReturn& state, double income) {
    return state.Law("maryland-rates").Rates(state.Year.Status).Tax(income);
}

// Until 1998 the counties took a share of the state's tax, since then of the taxable income.
double LocalTax(const YearValues& year, double income, double stateTax) {
    constexpr int kFirstYearOnIncome = 1999;
    return year[kLocalRate] / 100 * (year.Year < kFirstYearOnIncome ? stateTax : income);
}

// Only who itemizes on the federal return can do so here.
void Deduct(const StateReturn& state) {
    YearValues& year = state.Year;
    year[kExemptions] = Exemptions(state);
    year[kStandardDeduction] = StandardDeduction(year);
    if (ItemizesFederally(state)) year[kItemized] = ItemizedWithoutIncomeTaxes(state);
    const int notTaken =
        year[kItemized] > year[kStandardDeduction] ? kStandardDeduction : kItemized;
    year[notTaken] = 0;
    year[kNetIncome] = year[kIncome] - year[kStandardDeduction] - year[kItemized];
}

// --- Credits ---------------------------------------------------------------------------------

// What the state's tax would be lower without the income that another state taxes.
double OtherStatesCredit(const StateReturn& state) {
    const YearValues& year = state.Year;
    const double rest = NotNegative(year[kTaxableIncome] - year[kIncomeElsewhere]);
    return SmallerOf(NotNegative(year[kTaxElsewhere]), year[kStateTax] - StateTax(state, rest));
}
// What is left of the other state's tax lowers the local one.
double LocalCreditForOtherStates(const YearValues& year, double localTax) {
    return CreditForOtherStates(localTax, year[kTaxableIncome], year[kIncomeElsewhere],
                                year[kTaxElsewhere] - year[kCreditForOtherStates]);
}

// A part of the federal credit that falls as income rises.
double ChildCareCredit(const YearValues& year) {
    const double scale = ShareForSeparateFilers(year.Status);
    const double steps = StepsBegun(year[Line::AdjustedGrossIncome], 41000 * scale, 1000 * scale);
    return NotNegative(0.325 - 0.0325 * steps) * NotNegative(year[Line::ChildCare]);
}

// Once for each person, in the first year of long-term care insurance (Tax-General, section
// 10-718). Whether the plan's first year is that one only the planner knows, and who enters credits
// for a year has this one among them.
double CareInsuranceCredit(const YearValues& year) {
    constexpr double kMost = 500;
    if (year.YearIndex <= 1 || year[kEnteredCredits] != 0) return 0;
    const auto credit = [&](int premiums, int allowed) {
        return year.Prior(premiums) != 0 ? 0 : SmallerOf(kMost, NotNegative(year[allowed]));
    };
    return credit(Line::LongTermCarePremiumsClient, Line::LongTermCarePremiumsAllowedClient) +
           credit(Line::LongTermCarePremiumsSpouse, Line::LongTermCarePremiumsAllowedSpouse);
}

}  // namespace

void ComputeMarylandTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("maryland");
    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdditions] =
        UsualAdditions(state) + LumpSums(year) + TaxPreferences(state) + year[kEnteredAdditions];
    year[kSubtractions] = Subtractions(state, law);
    year[kIncome] = year[kFederalIncome] + year[kAdditions] - year[kSubtractions];
    Deduct(state);
    year[kTaxableIncome] = NotNegative(year[kNetIncome] - year[kExemptions]);

    const double earnedIncomeCredit = year[Line::EarnedIncomeCredit];
    year[kStateTax] = StateTax(state, year[kTaxableIncome]);
    year[kLocalTax] = LocalTax(year, year[kTaxableIncome], year[kStateTax]);
    year[kTaxBeforeCredits] = year[kStateTax] + year[kLocalTax];
    year[kCreditForOtherStates] = OtherStatesCredit(state);
    year[kOtherCredits] = year[kEnteredCredits] + ChildCareCredit(year) + CareInsuranceCredit(year);
    year[kEarnedIncomeCredit] = SmallerOf(year[kStateTax], earnedIncomeCredit / 2);

    const double refunded = NotNegative(
        law.Amount("earned_income_credit") / 100 * earnedIncomeCredit - year[kStateTax]);
    year[Line::StateIncomeTax] = NotNegative(year[kStateTax] - year[kEarnedIncomeCredit] -
                                             year[kCreditForOtherStates] - year[kOtherCredits]) -
                                 refunded;
    year[Line::LocalIncomeTax] = NotNegative(
        year[kLocalTax] - LocalTax(year, 10 * earnedIncomeCredit, earnedIncomeCredit / 2) -
        LocalCreditForOtherStates(year, year[kLocalTax]));

    // Reports show what is taken off as negative amounts.
    for (const int line : {kSubtractions, kStandardDeduction, kItemized, kExemptions,
                           kCreditForOtherStates, kOtherCredits, kEarnedIncomeCredit}) {
        year[line] = 0 - year[line];
    }
}

}  // namespace zintra
