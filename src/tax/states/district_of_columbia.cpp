// District of Columbia income tax: Form D-40 with Schedule I and Calculations F, G and the one for
// the earned income credit.
//
// Social Security and the interest of all states' bonds are free. Leaves out the credits for low
// incomes and property tax: the planner enters them with the other credits.
#include "platform/number.h"
#include "tax/federal_lines.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdditions = Line::StateTax2;
constexpr int kSubtractions = Line::StateTax3;
constexpr int kIncome = Line::StateTax4;
constexpr int kStandardDeduction = Line::StateTax5;
constexpr int kItemizedDeductions = Line::StateTax6;
constexpr int kIncomeLessDeductions = Line::StateTax7;
constexpr int kExemptions = Line::StateTax8;
constexpr int kTaxableIncome = Line::StateTax9;
constexpr int kTaxBeforeCredits = Line::StateTax10;
constexpr int kCreditForOtherStates = Line::StateTax11;
constexpr int kOtherCredits = Line::StateTax12;

constexpr int kEnteredAdditions = Line::StateAdjustment1;
constexpr int kEnteredSubtractions = Line::StateAdjustment3;
constexpr int kEnteredDeductions = Line::StateAdjustment4;
constexpr int kIncomeElsewhere = Line::StateAdjustment5;
constexpr int kTaxElsewhere = Line::StateAdjustment6;
constexpr int kEnteredCredits = Line::StateAdjustment7;
constexpr int kMonthsElsewhere = Line::StateAdjustment8;

// The District took over the federal standard deduction and exemption.
constexpr int kFirstYearOfFederalAmounts = 2018;

double PartOfYear(const YearValues& year) {
    return NotNegative(12 - NotNegative(year[kMonthsElsewhere])) / 12;
}

PersonAmounts FreePensions(const StateReturn& state, const LawTable& law) {
    return ExcludedPensions(state, law.Amount("pension_exclusion"), 62);
}

double PensionsAndPremiums(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    return SmallerOf(law.Amount("care_premium"), year[Line::LongTermCarePremiumsClient]) +
           SmallerOf(law.Amount("care_premium"), year[Line::LongTermCarePremiumsSpouse]) +
           FreePensions(state, law).Sum();
}

// --- Deductions and exemptions ---------------------------------------------------------------

double StandardDeduction(const YearValues& year, const LawTable& law) {
    return year.Year >= kFirstYearOfFederalAmounts ? year[Line::StandardDeduction]
                                                   : law.Amount("standard", year.Status);
}

double ItemizedDeductions(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const double deductions = ItemizedWithoutIncomeTaxes(state) + year[kEnteredDeductions];
    const double reducible =
        NotNegative(deductions - year[Line::Medical] - ItemizedInvestmentInterest(year) -
                    year[Line::CasualtyLoss]);
    const double excess = year[kIncome] - law.Amount("itemized_phase_out_from", year.Status);
    return NotNegative(deductions - SmallerOf(reducible, 0.05 * NotNegative(excess)));
}

double Exemptions(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const double number = year[Line::TotalDependents] + TaxpayersOfAge(state, 65) +
                          (year.Status == FilingStatus::HeadOfHousehold ? 1 : 0);
    const double amount = year.Year >= kFirstYearOfFederalAmounts
                              ? state.Run.Federal.ExemptionAmount
                              : law.Amount("exemption");
    const double steps = StepsBegun(year[kIncome], law.Amount("exemption_phase_out_from"), 2500);
    return PartOfYear(year) * number * amount * NotNegative(1 - steps / 50);
}

// Spouses file separately on the same return: with one schedule for everybody it never costs more.
double Tax(const StateReturn& state, const LawTable& law, double deduction) {
    const YearValues& year = state.Year;
    const TaxSchedule rates = state.Law("district-of-columbia-rates").Rates();
    // Interest of other states' bonds isn't taxed here.
    PersonAmounts free = FreePensions(state, law);
    free += SplitByOwner(year, state.Household(), Line::FederalTaxFreeInterestCash);
    free += SplitByOwner(year, state.Household(), Line::FederalTaxFreeInterestNoncash);
    return TaxApart(NotNegative(year[kIncome] - deduction - year[kExemptions]),
                    ClientsShareOfIncome(state, TaxedPensions(state, free)),
                    [&](double part) { return rates.Tax(part); });
}

// The kind of deduction is that of the federal return.
void Deduct(const StateReturn& state, const LawTable& law) {
    YearValues& year = state.Year;
    if (ItemizesFederally(state)) {
        year[kItemizedDeductions] = ItemizedDeductions(state, law);
    } else {
        year[kStandardDeduction] = PartOfYear(year) * StandardDeduction(year, law);
    }
    year[kIncomeLessDeductions] =
        year[kIncome] - year[kItemizedDeductions] - year[kStandardDeduction];
}

// --- Credits ---------------------------------------------------------------------------------

// For people of 25 to 64 who work; pensions are no earnings.
double EarnedIncomeCreditOfChildless(const StateReturn& state, const LawTable& law) {
    if (TaxpayersOfAge(state, 25) == TaxpayersOfAge(state, 65)) return 0;
    const double earned = NotNegative(state.Federal.Income.WorkIncome);
    const double credit = 0.0765 * SmallerOf(earned, law.Amount("childless_earnings"));
    const double income = LargerOf(earned, state.Year[Line::AdjustedGrossIncome]);
    return NotNegative(credit -
                       0.0848 * NotNegative(income - law.Amount("childless_phase_out_from")));
}

double EarnedIncomeCredit(const StateReturn& state, const LawTable& law) {
    return law.Amount("childless_earnings") > 0 && Dependents(state.Year) == 0
               ? EarnedIncomeCreditOfChildless(state, law)
               : law.Amount("earned_income_credit") / 100 * state.Year[Line::EarnedIncomeCredit];
}

}  // namespace

void ComputeDistrictOfColumbiaTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("district-of-columbia");

    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdditions] = UndeductedContributions(year, state.Household()) +
                       year[Line::OrdinaryLumpSum] + year[kEnteredAdditions];
    year[kSubtractions] = UsualSubtractions(state) + year[Line::TaxableSocialSecurity] +
                          PensionsAndPremiums(state, law) + EducationPlansOfTaxpayers(state, law) +
                          year[kEnteredSubtractions];
    year[kIncome] = year[kFederalIncome] + year[kAdditions] - year[kSubtractions];
    year[kExemptions] = Exemptions(state, law);
    Deduct(state, law);
    year[kTaxableIncome] = NotNegative(year[kIncomeLessDeductions] - year[kExemptions]);

    const double tax = Tax(state, law, year[kItemizedDeductions] + year[kStandardDeduction]);
    year[kTaxBeforeCredits] = tax;
    const double elsewhere =
        CreditForOtherStates(tax, year[kIncome], year[kIncomeElsewhere], year[kTaxElsewhere]);
    const double credits =
        law.Amount("child_care") / 100 * NotNegative(year[Line::ChildCare]) + year[kEnteredCredits];
    const double refundable = EarnedIncomeCredit(state, law);
    year[Line::StateIncomeTax] = NotNegative(tax - elsewhere - credits) - refundable;

    // Reports show what is taken off as negative amounts.
    year[kCreditForOtherStates] = 0 - elsewhere;
    year[kOtherCredits] = 0 - credits - refundable;
    for (const int line : {kSubtractions, kStandardDeduction, kItemizedDeductions, kExemptions}) {
        year[line] = 0 - year[line];
    }
}

}  // namespace zintra
