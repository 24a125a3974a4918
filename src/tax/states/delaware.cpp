// Delaware personal income tax: Form 200-01 with Form 329, and the wage tax of Wilmington.
//
// Couples file together or, on the same form, each for their own income: what costs less. Leaves
// out the exclusion for people of 60 with low incomes: the planner enters it as an adjustment.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdjustments = Line::StateTax2;
constexpr int kIncome = Line::StateTax3;
constexpr int kExemptions = Line::StateTax4;
constexpr int kItemizedDeductions = Line::StateTax5;
constexpr int kStandardDeduction = Line::StateTax6;
constexpr int kDeductions = Line::StateTax8;
constexpr int kTaxableIncome = Line::StateTax9;
constexpr int kRegularTax = Line::StateTax10;
constexpr int kLumpSumTax = Line::StateTax11;
constexpr int kTotalTax = Line::StateTax12;
constexpr int kCredits = Line::StateTax13;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kTaxElsewhere = Line::StateAdjustment3;
constexpr int kIncomeElsewhere = Line::StateAdjustment4;
constexpr int kEnteredCredits = Line::StateAdjustment5;
constexpr int kIncomeInWilmington = Line::StateAdjustment6;

// --- Retirement income -----------------------------------------------------------------------

PersonAmounts LeftOutForRetirement(const StateReturn& state, const LawTable& law) {
    // From 60 on investments count like a pension.
    const PersonAmounts investments = InvestmentIncomeOfEach(state);
    return OfEach([&](Person person) {
        const bool isOld = AgeIn(state.Year.Year, state.Household(), person) >= 60;
        const double most = law.Amount(isOld ? "retirement_income_from_60" : "pension_before_60");
        const double income = OfTaxpayer(state, person, [&](Person owner) {
            return ExcludedPension(state, owner, most) + (isOld ? investments.Of(owner) : 0);
        });
        return SmallerOf(most, income);
    });
}

// --- Tax -------------------------------------------------------------------------------------

double RegularTax(const StateReturn& state, const PersonAmounts& leftOut, const TaxSchedule& rates,
                  double standard, double itemized) {
    const YearValues& year = state.Year;
    const double together = rates.Tax(year[kTaxableIncome]);
    if (year.Status != FilingStatus::Joint) return together;
    const double apart =
        TaxOfSpousesApart(ClientsShareOfIncome(state, TaxedPensions(state, leftOut)),
                          year[kIncome] - year[kExemptions], itemized, standard / 2,
                          [&](double part) { return rates.Tax(part); });
    return SmallerOf(together, apart);
}

// --- Credits ---------------------------------------------------------------------------------

double Credits(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const double persons = year[Line::TotalDependents] + TaxpayersOfAge(state, 60);
    return law.Amount("personal_credit") * persons +
           law.Amount("child_care") / 100 * NotNegative(year[Line::ChildCare]) +
           law.Amount("earned_income_credit") / 100 * year[Line::EarnedIncomeCredit] +
           CreditForOtherStates(year[kRegularTax], year[kIncome], year[kIncomeElsewhere],
                                year[kTaxElsewhere]) +
           year[kEnteredCredits];
}

}  // namespace

void ComputeDelawareTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("delaware");
    const TaxSchedule rates = state.Law("delaware-rates").Rates();

    const PersonAmounts leftOut = LeftOutForRetirement(state, law);
    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdjustments] = UsualAdditions(state) - UsualSubtractions(state) -
                         year[Line::TaxableSocialSecurity] - leftOut.Sum() +
                         year[kEnteredAdjustment];
    year[kIncome] = year[kFederalIncome] + year[kAdjustments];

    const double itemized = ItemizedWithoutIncomeTaxes(state);
    const double standard = law.Amount("standard", StatusWithoutWidows(year)) +
                            law.Amount("standard_from_65") * TaxpayersOfAge(state, 65);
    (itemized < standard ? year[kStandardDeduction] : year[kItemizedDeductions]) =
        LargerOf(itemized, standard);
    year[kExemptions] =
        law.Amount("exemption") * (year[Line::TotalDependents] + TaxpayersOfAge(state, 60));
    year[kDeductions] = LargerOf(itemized, standard) + year[kExemptions];
    year[kTaxableIncome] = NotNegative(year[kIncome] - year[kDeductions]);

    year[kRegularTax] = RegularTax(state, leftOut, rates, standard, itemized);
    year[kLumpSumTax] = AveragedLumpSumTax(state, rates);
    year[kTotalTax] = year[kRegularTax] + year[kLumpSumTax];
    year[kCredits] = Credits(state, law);
    year[Line::StateIncomeTax] = NotNegative(year[kTotalTax] - year[kCredits]);
    year[Line::LocalIncomeTax] = law.Amount("wilmington") / 100 * year[kIncomeInWilmington];

    // Reports show what is taken off as negative amounts.
    for (const int line :
         {kExemptions, kItemizedDeductions, kStandardDeduction, kDeductions, kCredits}) {
        year[line] = 0 - year[line];
    }
}

}  // namespace zintra
