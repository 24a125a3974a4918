// Rhode Island income tax: Form RI-1040 with Schedules I and M.
//
// Until 2010 the state took a share of the federal tax, from 2001 on of what the federal law of
// before that year would have given. Leaves out the credit for property tax and, from 2001 to 2010,
// the minimum tax: the planner enters them.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"

namespace zintra {

namespace {

constexpr int kFirstYearOfOldFederalLaw = 2001;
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
constexpr int kEnteredFederalTax = Line::StateAdjustment2;
constexpr int kEnteredFederalCredits = Line::StateAdjustment3;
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

// Couples had their standard deduction of before 2001, too.
double MarriageRelief(const StateReturn& state) {
    const YearValues& year = state.Year;
    const bool married = FilesJointly(year.Status) || year.Status == FilingStatus::MarriedSeparate;
    if (!married || year.Year < kFirstYearOfOldFederalLaw || TakesItemizedDeductions(year))
        return 0;
    return state.Run.Federal.StandardDeduction -
           state.Law("standard-deduction").Amount("before_2001_act", year.Status);
}

// The standard deduction and the exemptions shrink by a fifth for each step of income begun.
void Deduct(const StateReturn& state, const LawTable& law) {
    YearValues& year = state.Year;
    if (year.Year < kFirstYearOfOwnDeductions) {
        year[kDeduction] = year[Line::AllowedDeductions] - MarriageRelief(state);
        year[kExemptions] = year[Line::PersonalExemptions];
        return;
    }
    const double steps =
        StepsBegun(year[kIncome], law.Amount("phase_out_from"), law.Amount("phase_out_step"));
    const double left = NotNegative(1 - 0.2 * steps);
    year[kDeduction] = left * law.Amount("standard", year.Status);
    year[kExemptions] = left * law.Amount("exemption") * year[Line::TotalDependents];
}

// The federal tax as the law of before 2001 would have it, without minimum tax.
double TaxOfOldFederalLaw(const StateReturn& state) {
    constexpr int kLastYearOfItsGainRates = 2002;
    const YearValues& year = state.Year;
    const TaxSchedule rates = state.Law("rhode-island-rates").Rates(year.Status);
    const double tax = CapitalGainTax({rates, kLastYearOfItsGainRates}, year[kTaxableIncome],
                                      state.Federal.Gains, 0)
                           .Tax;
    return tax + year[Line::LumpSumTax] + year[Line::AdditionalIncomeTax] +
           year[Line::InvestmentCreditRecapture] + year[Line::OtherFederalTaxes] +
           year[Line::RetirementPlanExciseTax] - year[Line::EnteredForeignTaxCredit] -
           year[Line::ElderlyCredit] - NotNegative(year[Line::ChildCare]) -
           year[Line::BusinessCredit];
}

double ShareOfFederalTax(const StateReturn& state) {
    const YearValues& year = state.Year;
    const double tax = year.Year < kFirstYearOfOldFederalLaw
                           ? FederalTaxOn(state, year[kTaxableIncome])
                           : TaxOfOldFederalLaw(state);
    return state.Law("rhode-island-share")
        .Rates()
        .Tax(NotNegative(tax + year[kEnteredFederalTax] - year[kEnteredFederalCredits]));
}

// From 2006 to 2010 a flat tax on the whole income could be chosen.
double Tax(const StateReturn& state, const LawTable& law) {
    const YearValues& year = state.Year;
    if (year.Year >= kFirstYearOfOwnDeductions) {
        return state.Law("rhode-island-rates").Rates(year.Status).Tax(year[kTaxableIncome]);
    }
    const double tax = ShareOfFederalTax(state);
    const double flatRate = law.Amount("flat_rate") / 100;
    return flatRate == 0 ? tax : SmallerOf(tax, flatRate * NotNegative(year[kIncome]));
}

// What the credit has left of the tax was paid out only in part until 2014.
double EarnedIncomeCreditOf(const YearValues& year, const LawTable& law, double tax) {
    const double credit = law.Amount("earned_income_credit") / 100 * year[Line::EarnedIncomeCredit];
    const double used = SmallerOf(credit, tax);
    return used + law.Amount("earned_income_refund") / 100 * (credit - used);
}

}  // namespace

void ComputeRhodeIslandTax(StateReturn& state) {
    YearValues& year = state.Year;
    const LawTable law = state.Law("rhode-island");
    year[kFederalIncome] = year[Line::AdjustedGrossIncome];
    year[kAdjustments] = UsualAdditions(state) - UsualSubtractions(state) -
                         FreeRetirementIncome(state, law) - EducationPlansOfTaxpayers(state, law) +
                         year[kEnteredAdjustment];
    year[kIncome] = year[kFederalIncome] + year[kAdjustments];
    Deduct(state, law);
    year[kTaxableIncome] = NotNegative(year[kIncome] - year[kDeduction] - year[kExemptions]);
    year[kTaxBeforeCredits] = Tax(state, law);
    year[kCreditForOtherStates] = CreditForOtherStates(year[kTaxBeforeCredits], year[kIncome],
                                                       year[kIncomeElsewhere], year[kTaxElsewhere]);
    year[kOtherCredits] = year[kEnteredCredits];
    if (year.Year >= kFirstYearOfOwnDeductions) {
        year[kOtherCredits] += 0.25 * NotNegative(year[Line::ChildCare]);
    }
    const double tax =
        NotNegative(year[kTaxBeforeCredits] - year[kCreditForOtherStates] - year[kOtherCredits]);
    year[Line::StateIncomeTax] = tax - EarnedIncomeCreditOf(year, law, tax);
}

}  // namespace zintra
