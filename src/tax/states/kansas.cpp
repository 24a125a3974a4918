// Kansas individual income tax: Form K-40 with Schedule S.
//
// Leaves out that public pensions are free, which the planner enters as an adjustment, and the
// credit for food sales tax.
#include "platform/number.h"
#include "tax/states/returns.h"
#include "tax/states/steps.h"
#include "tax/states/usual_form.h"

namespace zintra {

namespace {

constexpr int kEnteredAdjustment = Line::StateAdjustment1;
constexpr int kEnteredDeductions = Line::StateAdjustment2;
constexpr int kTaxElsewhere = Line::StateAdjustment4;
constexpr int kIncomeElsewhere = Line::StateAdjustment5;
constexpr int kEnteredCredits = Line::StateAdjustment7;

// --- Income ----------------------------------------------------------------------------------

// What isn't pay and comes from businesses, rents and partnerships. From 2013 to 2016 it was free.
double BusinessIncome(const YearValues& year) {
    return year[Line::ClientBusinessIncome] + year[Line::ClientNoncashBusinessIncome] +
           year[Line::SpouseBusinessIncome] + year[Line::SpouseNoncashBusinessIncome] +
           year[Line::Royalties] + year[Line::LimitedPartnershipIncomeNoncash] +
           year[Line::NetInvestmentIncomeNoncash] + year[Line::OtherIncomeNoncash] -
           year[Line::SelfEmploymentTaxDeduction];
}

double FreeBenefits(const YearValues& year, const LawTable& law) {
    return year[Line::AdjustedGrossIncome] <= law.Amount("benefits_income_limit")
               ? year[Line::TaxableSocialSecurity]
               : 0;
}

double CarePremiums(const YearValues& year, const LawTable& law) {
    const double limit = law.Amount("care_premium_limit");
    return SmallerOf(limit, year[Line::LongTermCarePremiumsClient]) +
           SmallerOf(limit, year[Line::LongTermCarePremiumsSpouse]);
}

// --- Deductions ------------------------------------------------------------------------------

double ItemizedDeductions(const StateReturn& state, const LawTable& law) {
    constexpr int kFirstYearOfOwnRules = 2013;
    const YearValues& year = state.Year;
    if (year.Year < kFirstYearOfOwnRules) return ItemizedWithoutIncomeTaxes(state);
    return year[Line::CharityDeducted] +
           (law.Amount("medical") * year[Line::Medical] +
            law.Amount("mortgage_interest") * year[Line::HomeMortgageInterest] +
            law.Amount("property_tax") * (year[Line::RealEstateTax] + year[Line::OtherTaxes])) /
               100;
}

double StandardDeduction(const StateReturn& state, const LawTable& law) {
    const FilingStatus status = StatusWithoutWidows(state.Year);
    return law.Amount("standard", status) + law.Amount("aged", status) * TaxpayersOfAge(state, 65);
}

// --- Tax -------------------------------------------------------------------------------------

double Tax(const StateReturn& state, const LawTable& law) {
    const FilingStatus status = StatusWithoutWidows(state.Year);
    const double income = IncomeAfterDeductions(state.Year);
    return income <= law.Amount("no_tax_up_to", status)
               ? 0
               : state.Law("kansas-rates").Rates(status).Tax(income);
}

}  // namespace

void ComputeKansasTax(StateReturn& state) {
    constexpr double kShareOfLumpSumTax = 0.13;
    YearValues& year = state.Year;
    const LawTable law = state.Law("kansas");
    const double freeBusinessIncome =
        (1 - law.Amount("business_income_taxed") / 100) * BusinessIncome(year);

    AdjustIncome(year,
                 UsualAdditions(state) - UsualSubtractions(state) - FreeBenefits(year, law) -
                     freeBusinessIncome - CarePremiums(year, law) -
                     EducationPlans(state, Taxpayers(year.Status) * law.Amount("education_plan")) +
                     year[kEnteredAdjustment]);
    const bool isHead = StatusWithoutWidows(year) == FilingStatus::HeadOfHousehold;
    year[UsualForm::Exemptions] =
        law.Amount("exemption") * (year[Line::TotalDependents] + (isHead ? 1 : 0));

    TakeDeduction(
        year, StandardDeduction(state, law),
        ItemizesFederally(state) ? ItemizedDeductions(state, law) + year[kEnteredDeductions] : 0);
    year[UsualForm::TaxableIncome] = IncomeAfterDeductions(year);
    year[UsualForm::RegularTax] = Tax(state, law);
    year[UsualForm::OtherTaxes] = kShareOfLumpSumTax * year[Line::LumpSumTax];
    year[UsualForm::CreditForOtherStates] =
        CreditForOtherStates(year[UsualForm::RegularTax] + year[UsualForm::OtherTaxes],
                             year[UsualForm::Income], year[kIncomeElsewhere], year[kTaxElsewhere]);
    const double childCare =
        law.Amount("child_care_credit") / 100 * NotNegative(year[Line::ChildCare]);
    const double refundable =
        law.Amount("earned_income_credit") / 100 * year[Line::EarnedIncomeCredit];
    year[UsualForm::OtherCredits] = year[kEnteredCredits] + childCare + refundable;
    FinishReturn(year, refundable);
}

}  // namespace zintra
