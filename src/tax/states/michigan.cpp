// Michigan income tax: Form MI-1040 with Schedule 1 and Form 4884, the pension schedule.
//
// What retired people leave out goes by the year in which the older of a couple was born. Leaves
// out the credits for property tax and home heating, and that public pensions of the oldest are
// free without a limit: the planner enters it as an adjustment.
#include <algorithm>

#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFirstYearByBirth = 2012;

constexpr int kFederalIncome = Line::StateTax1;
constexpr int kAdjustments = Line::StateTax3;
constexpr int kIncome = Line::StateTax5;
constexpr int kExemptions = Line::StateTax7;
constexpr int kTaxableIncome = Line::StateTax9;
constexpr int kTaxBeforeCredits = Line::StateTax11;
constexpr int kCityTaxCredit = Line::StateTax13;
constexpr int kCreditForOtherStates = Line::StateTax14;
constexpr int kOtherCredits = Line::StateTax15;

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kCityTax = Line::StateAdjustment2;
constexpr int kTaxElsewhere = Line::StateAdjustment3;
constexpr int kIncomeElsewhere = Line::StateAdjustment4;
constexpr int kEnteredCredits = Line::StateAdjustment5;

// --- Retirement income -----------------------------------------------------------------------

int OldestBirthYear(const StateReturn& state) {
    const int client = BirthYear(state.Household(), Person::Client);
    const int spouse = BirthYear(state.Household(), Person::Spouse);
    if (state.Year.Status == FilingStatus::Joint) return std::min(client, spouse);
    return Files(state, Person::Client) ? client : spouse;
}

// Pensions up to a limit, and what of the limit for investments they leave.
double PensionsAndInvestments(const StateReturn& state, const LawTable& law, int age) {
    const YearValues& year = state.Year;
    const FilingStatus status = StatusWithoutWidows(year);
    const double mostPension = law.Amount("pension", status);
    const double pensions =
        SmallerOf(mostPension, ExcludedPension(state, Person::Client, mostPension) +
                                   ExcludedPension(state, Person::Spouse, mostPension));
    if (age < 65) return pensions;
    const double investments = year[Line::TaxableInterestAndDividends] -
                               InterestOfObligations(year) +
                               NotNegative(year[Line::NetCapitalGain]);
    const double mostInvestments = NotNegative(law.Amount("investments", status) - pensions);
    return pensions + SmallerOf(mostInvestments, NotNegative(investments));
}

// What goes free for age. From 67 on it is income of any kind; those born after 1952 give up their
// exemptions and the deduction of Social Security for it, and take it only where it is more.
double LeftOutForRetirement(const StateReturn& state, const LawTable& law, double exemptions) {
    const YearValues& year = state.Year;
    const int born = OldestBirthYear(state);
    const int age = year.Year - born;
    if (year.Year < kFirstYearByBirth || born < 1946) {
        return PensionsAndInvestments(state, law, age);
    }
    const double most = 20000 * Taxpayers(year.Status);
    if (born > 1952) {
        return age < 67 ? 0 : NotNegative(most - exemptions - year[Line::TaxableSocialSecurity]);
    }
    if (age >= 67) return most;
    return SmallerOf(most, ExcludedPension(state, Person::Client, most) +
                               ExcludedPension(state, Person::Spouse, most));
}

// --- Credits ---------------------------------------------------------------------------------

// Until 2011 a part of the city's tax came back.
double CityTaxCredit(const YearValues& year) {
    if (year.Year >= kFirstYearByBirth) return 0;
    const double tax = NotNegative(year[kCityTax]);
    if (tax <= 100) return 0.2 * tax;
    return tax <= 150 ? 20 + 0.1 * (tax - 100) : SmallerOf(10000, 25 + 0.05 * (tax - 150));
}

}  // namespace

void ComputeMichiganTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("michigan");

    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    const double exemptions = law.Amount("exemption") * year[Line::TotalDependents];
    year[kExemptions] = exemptions + law.Amount("from_65") * TaxpayersOfAge(state, 65) +
                        law.Amount("child") * ChildrenUnder(state, 19);
    // The deduction for half of the tax on self-employment is federal only.
    year[kAdjustments] = UsualAdditions(state) + year[Line::SelfEmploymentTaxDeduction] -
                         UsualSubtractions(state) - year[Line::TaxableSocialSecurity] -
                         LeftOutForRetirement(state, law, exemptions) -
                         EducationPlansOfTaxpayers(state, law) + year[kEnteredAdjustment];
    year[kIncome] = year[kFederalIncome] + year[kAdjustments];
    year[kTaxableIncome] = NotNegative(year[kIncome] - year[kExemptions]);

    const double tax = year[kTaxableIncome] * law.Amount("rate") / 100;
    year[kTaxBeforeCredits] = tax;
    year[kCityTaxCredit] = CityTaxCredit(year);
    year[kCreditForOtherStates] =
        CreditForOtherStates(tax, year[kIncome], year[kIncomeElsewhere], year[kTaxElsewhere]);
    const double refundable =
        law.Amount("earned_income_credit") / 100 * year[Line::EarnedIncomeCredit];
    year[kOtherCredits] = year[kEnteredCredits] + refundable;
    year[Line::StateIncomeTax] = NotNegative(tax - year[kCityTaxCredit] -
                                             year[kCreditForOtherStates] - year[kEnteredCredits]) -
                                 refundable;
    year[Line::LocalIncomeTax] = year[kCityTax];
}

}  // namespace zintra
