// North Carolina individual income tax: Form D-400 with Schedules S and A. For years from 1990 on.
//
// Until 2013 the return went by the federal deductions and exemptions. Leaves out the surtax of
// 2009 and 2010, and what court rulings keep free of public pensions: the planner enters it.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFirstYear = 1990;
constexpr int kFirstYearOfOwnDeductions = 2014;

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kDeduction = Line::StateTax2;
constexpr int kAdditions = Line::StateTax3;
constexpr int kSubtractions = Line::StateTax5;
constexpr int kPensionExclusion = Line::StateTax7;
constexpr int kIncome = Line::StateTax8;
constexpr int kExemptions = Line::StateTax10;  // with the deduction for children
constexpr int kTaxableIncome = Line::StateTax11;
constexpr int kTaxBeforeCredits = Line::StateTax17;
constexpr int kCreditForOtherStates = Line::StateTax19;
constexpr int kOtherCredits = Line::StateTax21;
constexpr int kChildCredit = Line::StateTax22;

constexpr int kEnteredAdditions = Line::StateAdjustment1;
constexpr int kEnteredSubtractions = Line::StateAdjustment2;
constexpr int kPensionExclusionInstead = Line::StateAdjustment3;
constexpr int kIncomeElsewhere = Line::StateAdjustment7;
constexpr int kTaxElsewhere = Line::StateAdjustment8;
constexpr int kEnteredCredits = Line::StateAdjustment9;

double PensionExclusion(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const double most = law.Amount("pension");
    if (most > 0 && year[kPensionExclusionInstead] != 0) return year[kPensionExclusionInstead];
    return PensionsOfEach(state, most);
}

// --- Deductions ------------------------------------------------------------------------------

double ItemizedDeductions(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    if (year.Year < kFirstYearOfOwnDeductions) return ItemizedWithoutIncomeAndSalesTaxes(state);
    const double mortgageInterest = year[Line::HomeMortgageInterest] + year[Line::PersonalInterest];
    return SmallerOf(law.Amount("mortgage_and_property_tax"),
                     mortgageInterest + year[Line::RealEstateTax]) +
           year[Line::CharityDeducted] + law.Amount("medical") * year[Line::Medical];
}

double StandardDeduction(const StateReturn& state, const LawTable& law) {
    const FilingStatus status = state.Year.Status;
    return law.Amount("standard", status) +
           law.Amount("from_65", status) * TaxpayersOfAge(state, 65);
}

double Exemptions(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    const bool isAboveLimit =
        year[Line::AdjustedGrossIncome] >= law.Amount("income_limit", year.Status);
    return year[Line::TotalDependents] *
           law.Amount(isAboveLimit ? "exemption_above_limit" : "exemption");
}

double ForChildren(const StateReturn& state, std::string_view column) {
    const YearValues& year = state.Year;
    return ChildrenUnder(state, 17) *
           state.Law("north-carolina-children")
               .AmountFor(year[Line::AdjustedGrossIncome], column, year.Status);
}

// --- Credits that ended with 2013 ------------------------------------------------------------

double ChildCareCredit(const StateReturn& state) {
    const YearValues& year = state.Year;
    const LawTable law = state.Law("north-carolina-child-care");
    const auto rate = [&](std::string_view column) {
        return law.AmountFor(year[Line::AdjustedGrossIncome], column, year.Status) / 100;
    };
    const double shareUnder7 = CappedRatio(ChildrenUnder(state, 7), ChildrenUnder(state, 13));
    return ChildCareExpenses(year) *
           (shareUnder7 * rate("under_7") + (1 - shareUnder7) * rate("others"));
}

double CareInsuranceCredit(const YearValues& year, const LawTable& law) {
    constexpr double kMost = 350;
    return SmallerOf(kMost, law.Amount("care_premium_credit") / 100 *
                                (CarePremiumsNotDeducted(year, Person::Client) +
                                 CarePremiumsNotDeducted(year, Person::Spouse)));
}

// For gifts that lower neither the federal income nor the state's.
double CharityCredit(const YearValues& year, const LawTable& law, bool itemizes) {
    if (itemizes || TakesItemizedDeductions(year)) return 0;
    return law.Amount("charity_credit") / 100 *
           NotNegative(year[Line::CharityDeducted] - 0.02 * year[Line::AdjustedGrossIncome]);
}

}  // namespace

void ComputeNorthCarolinaTax(StateReturn& state) {
    YearValues& year = state.Year;
    if (year.Year < kFirstYear) return;
    const LawTable law = state.Law("north-carolina");

    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdditions] =
        UsualAdditions(state) + year[Line::OrdinaryLumpSum] + year[kEnteredAdditions];
    year[kSubtractions] =
        UsualSubtractions(state) + year[Line::TaxableSocialSecurity] + year[kEnteredSubtractions];
    year[kPensionExclusion] = PensionExclusion(state, law);
    year[kIncome] =
        year[kFederalIncome] + year[kAdditions] - year[kSubtractions] - year[kPensionExclusion];
    const double standard = StandardDeduction(state, law);
    const double itemized = ItemizedDeductions(state, law);
    year[kDeduction] = LargerOf(standard, itemized);
    year[kExemptions] = Exemptions(state, law) + ForChildren(state, "deduction");
    year[kTaxableIncome] = NotNegative(year[kIncome] - year[kDeduction] - year[kExemptions]);

    const double tax =
        RoundHalfUp(state.Law("north-carolina-rates").Rates(year.Status).Tax(year[kTaxableIncome]));
    year[kTaxBeforeCredits] = tax;
    year[kCreditForOtherStates] =
        CreditForOtherStates(tax, year[kIncome], year[kIncomeElsewhere], year[kTaxElsewhere]);
    year[kOtherCredits] = year[kEnteredCredits] + ChildCareCredit(state) +
                          CareInsuranceCredit(year, law) +
                          CharityCredit(year, law, itemized > standard);
    year[kChildCredit] = ForChildren(state, "credit");
    year[Line::StateIncomeTax] =
        NotNegative(tax - year[kCreditForOtherStates] - year[kOtherCredits] - year[kChildCredit]);

    // Reports show what is taken off as negative amounts.
    for (const int line : {kDeduction, kSubtractions, kPensionExclusion, kExemptions,
                           kCreditForOtherStates, kOtherCredits, kChildCredit}) {
        year[line] = 0 - year[line];
    }
}

}  // namespace zintra
