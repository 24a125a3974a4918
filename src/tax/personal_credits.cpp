#include "tax/personal_credits.h"

#include <cmath>

#include "platform/number.h"
#include "tax/indexing.h"
#include "tax/set_lines.h"
#include "tax/tax_law.h"

namespace zintra {

namespace {

constexpr int kLastYearOfChildCredit = 2017;

// Amounts of the year grow with prices from 2000 on.
double Indexed(const Plan& plan, double amount, int year, double step) {
    return InflateAmount(plan, IndexSeries::From2000, amount, 2000, year - 1, step, Rounding::Down);
}

IncomePhaseOut EducationPhaseOut(const Plan& plan, int year, FilingStatus status) {
    if (status != FilingStatus::Joint) {
        return {year > 2001 ? Indexed(plan, 40000, year, 1000) : 40000, 10000};
    }
    if (year == 2014) return {108000, 20000};  // as published; prices just gave 109,000
    return {year > 2001 ? Indexed(plan, 80000, year, 1000) : 80000, 20000};
}

CollegeCreditLaw CollegeCreditOf(const Plan& plan, int year, FilingStatus status) {
    if (year >= 2009) {
        const bool joint = status == FilingStatus::Joint;
        return {2000, 2000, 0.25, 0.4, {joint ? 160000.0 : 80000.0, joint ? 20000.0 : 10000.0}};
    }
    const double expenses = year > 2001 ? Indexed(plan, 1000, year, 100) : 1000;
    return {expenses, expenses, 0.5, 0, EducationPhaseOut(plan, year, status)};
}

double ChildCreditAmount(int year, bool reverted) {
    if (year < 1998 || year > kLastYearOfChildCredit) return 0;
    if (year == 1998) return 400;
    if (year <= 2000 || reverted) return 500;
    return year <= 2002 ? 600 : 1000;
}

ChildCreditLaw ChildCreditOf(const Plan& plan, int year, FilingStatus status) {
    const bool reverted = year > 2012 && Reverts(plan, TaxLawSwitch::ChildCredit);
    ChildCreditLaw law;
    law.PerChild = ChildCreditAmount(year, reverted);
    law.PhaseOutFrom = status == FilingStatus::Joint             ? 110000
                       : status == FilingStatus::MarriedSeparate ? 55000
                                                                 : 75000;
    if (year <= 2000 || reverted) return law;

    constexpr double kFloors[] = {10000, 10350, 10500, 10750, 11000, 11300, 11750, 8500};
    law.EarnedIncomeShare = year <= 2003 ? 0.10 : 0.15;
    law.EarnedIncomeFloor = year <= 2008 ? kFloors[year - 2001] : 3000;
    return law;
}

SavingsCreditLaw SavingsCreditOf(const Plan& plan, int year, FilingStatus status) {
    if (year < 2002) return {};
    const double share = status == FilingStatus::Joint             ? 1
                         : status == FilingStatus::HeadOfHousehold ? 0.75
                                                                   : 0.5;
    const auto limit = [&](double joint) {
        if (year > 2006) {
            joint = InflateAmount(plan, IndexSeries::From2005, joint, 2005, year - 1, 500,
                                  Rounding::Nearest);
        }
        return share * joint;
    };
    return {limit(30000), limit(32500), limit(50000)};
}

}  // namespace

double CollegeCreditLaw::ForStudent(double expenses) const {
    const double full = SmallerOf(expenses, FullExpenses);
    return full + PartRate * SmallerOf(expenses - full, PartExpenses);
}

double RateReductionCredit(double taxableIncome, int year, FilingStatus status) {
    if (year != 2001) return 0;
    const double bracket = FilesJointly(status)                      ? 12000
                           : status == FilingStatus::HeadOfHousehold ? 10000
                                                                     : 6000;
    return 0.05 * SmallerOf(taxableIncome, bracket);
}

double SavingsCreditLaw::Rate(double adjustedGrossIncome) const {
    if (adjustedGrossIncome > TenthUpTo) return 0;
    if (adjustedGrossIncome > FifthUpTo) return 0.1;
    return adjustedGrossIncome > HalfUpTo ? 0.2 : 0.5;
}

double ChildTaxCredit(int children, double adjustedGrossIncome, const ChildCreditLaw& law) {
    // A started thousand counts; a cent too much doesn't start one.
    const double thousandsAbove =
        std::ceil(NotNegative(adjustedGrossIncome - law.PhaseOutFrom - 0.01) / 1000);
    return NotNegative(children * law.PerChild - 50 * thousandsAbove);
}

double AdditionalChildCredit(double unusedCredit, int children, double earnedIncome,
                             double payrollTaxes, const ChildCreditLaw& law) {
    double most = law.EarnedIncomeShare * NotNegative(earnedIncome - law.EarnedIncomeFloor);
    if (children >= 3) most = LargerOf(most, payrollTaxes);
    return SmallerOf(unusedCredit, most);
}

double RetirementSavingsCredit(const YearValues& year, Plan& household,
                               const SavingsCreditLaw& law) {
    const double rate = law.Rate(year[Line::AdjustedGrossIncome]);
    if (rate == 0 || law.TenthUpTo == 0) return 0;

    double client = year[Line::ClientRetirementContributions] - year[Line::ClientPensionIncome];
    double spouse = year[Line::SpouseRetirementContributions] - year[Line::SpousePensionIncome];
    const auto addSets = [&](int line, double sign) {
        for (const int setLine : household.SetLinesOf(line)) {
            const double value = sign * household.GetSetLineValue(setLine, year.YearIndex);
            if (value == 0) continue;
            const Person owner = OwnerOf(household, household.SetLine(setLine).Dsi);
            if (owner == Person::Client) client += value;
            if (owner == Person::Spouse) spouse += value;
        }
    };
    addSets(Line::EmployeeContributions, 1);
    addSets(Line::UntaxedRetirementWithdrawals, -1);

    constexpr double kMostContributions = 2000;  // of each person
    return rate * (NotNegative(SmallerOf(client, kMostContributions)) +
                   NotNegative(SmallerOf(spouse, kMostContributions)));
}

PersonalCreditLaw PersonalCreditsOf(const Plan& plan, int year, FilingStatus status) {
    PersonalCreditLaw law;
    if (year >= 1998 && status != FilingStatus::MarriedSeparate) {
        law.College = CollegeCreditOf(plan, year, status);
        law.Lifetime.MostExpenses = year <= 2002 ? 5000 : 10000;
        law.Lifetime.PhaseOut = EducationPhaseOut(plan, year, status);
    }
    law.Child = ChildCreditOf(plan, year, status);
    law.Savings = SavingsCreditOf(plan, year, status);
    return law;
}

EducationCredits EducationCreditsOf(const YearValues& year, const Plan& household,
                                    const PersonalCreditLaw& law) {
    EducationCredits credits;
    if (law.Lifetime.MostExpenses == 0) return credits;

    constexpr double kCollege = 1;  // kinds of tuition benefit
    constexpr double kLifetime = 2;
    double lifetimeExpenses = 0;
    for (const int s : household.SetLinesOf(Line::ChildEducation)) {
        const double expenses = household.GetSetLineValue(s, year.YearIndex);
        if (expenses <= 0) continue;
        const int benefitLine =
            household.FindSetLine(Line::ActivationCode, household.SetLine(s).Dsi);
        const double benefit = household.GetSetLineValue(benefitLine, year.YearIndex);
        if (benefit == kCollege) credits.College += law.College.ForStudent(expenses);
        if (benefit == kLifetime) lifetimeExpenses += expenses;
    }
    const double income = year[Line::AdjustedGrossIncome];
    credits.College *= law.College.PhaseOut.ShareLeft(income);
    credits.Lifetime = law.Lifetime.Rate * SmallerOf(lifetimeExpenses, law.Lifetime.MostExpenses) *
                       law.Lifetime.PhaseOut.ShareLeft(income);
    if (year[Line::EnteredHopeCredit] > 0) credits.College = year[Line::EnteredHopeCredit];
    credits.CollegeRefundable = law.College.RefundableShare * credits.College;
    return credits;
}

int ChildrenUnder17(const Plan& household, int year) {
    int children = 0;
    for (const int setLine : household.SetLinesOf(Line::DependentChild)) {
        const double age = year - household.GetSetLineValue(setLine, 0);
        if (age >= 0 && age < 17) ++children;
    }
    return children;
}

}  // namespace zintra
