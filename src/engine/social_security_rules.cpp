#include "engine/social_security_rules.h"

#include <array>

#include "core/tables/brackets.h"
#include "core/tables/wage_base.h"
#include "platform/number.h"

namespace zintra {

namespace {

double MonthsUntil(double retirementAge, double age) {
    return NotNegative(12 * (retirementAge - age));
}

// Percent a month: one rate for the three years before full retirement age, 5/12 before them.
double EarlyReduction(double monthsEarly, double monthlyRate) {
    constexpr double FirstMonths = 36;
    return -(SmallerOf(monthsEarly, FirstMonths) * monthlyRate +
             NotNegative(monthsEarly - FirstMonths) * 5 / 12);
}

// Percent a year: more by half a point for every second year of birth.
double DelayedCredit(int birthYear) {
    constexpr int LastBornFor3 = 1924;
    constexpr int FirstBornFor8 = 1943;
    if (birthYear <= LastBornFor3) return 3;
    if (birthYear >= FirstBornFor8) return 8;
    return 3 + 0.5 * ((birthYear - LastBornFor3 + 1) / 2);
}

constexpr double NoThreshold = 9e12;

}  // namespace

double SurvivorRetirementAge(int birthYear) {
    return NormalRetirementAge(birthYear - 2);
}

int YearsSince22(int birthYear, int year) {
    const int last = MinInt(year, birthYear + static_cast<int>(EarliestRetirementAge));
    return MaxInt(last - MaxInt(birthYear + 22, SocialSecurityTable::FirstYear), 0);
}

int ComputationYears(int yearsSince22, bool disability) {
    const int dropped = disability ? MinInt(yearsSince22 / 5, 5) : 5;
    return MaxInt(yearsSince22 - dropped, 2);
}

double AdjustForStartAge(int birthYear, double age) {
    const double retirementAge = NormalRetirementAge(birthYear);
    if (age < retirementAge) return EarlyReduction(MonthsUntil(retirementAge, age), 5.0 / 9);
    return DelayedCredit(birthYear) * (SmallerOf(age, LastCreditedAge) - retirementAge);
}

double SpouseAdjustment(int birthYear, double age) {
    return EarlyReduction(MonthsUntil(NormalRetirementAge(birthYear), age), 25.0 / 36);
}

double SurvivorAdjustment(int birthYear, double age) {
    constexpr double MostTakenOff = 28.5;
    const double retirementAge = SurvivorRetirementAge(birthYear);
    return -MostTakenOff * MonthsUntil(retirementAge, LargerOf(age, EarliestSurvivorAge)) /
           MonthsUntil(retirementAge, EarliestSurvivorAge);
}

double ShareOfSurvivor(double adjustment, double ofDead) {
    constexpr double kLeastLimit = 0.825;
    const double share = 1 + adjustment / 100;
    return ofDead < 0 ? SmallerOf(share, LargerOf(kLeastLimit, 1 + ofDead / 100)) : share;
}

double BenefitFormula::PrimaryInsuranceAmount(double averageEarnings) const {
    const std::array<RateStep, 4> formula{
        {{0, 90}, {180 * growth_, 32}, {1085 * growth_, 15}, {NoThreshold, 0}}};
    return TaxFromBracketTable(averageEarnings, formula).Tax;
}

double BenefitFormula::FamilyMaximum(double primaryAmount) const {
    const std::array<RateStep, 5> formula{{{0, 150},
                                           {230 * growth_, 272},
                                           {332 * growth_, 134},
                                           {433 * growth_, 175},
                                           {NoThreshold, 0}}};
    return TaxFromBracketTable(primaryAmount, formula).Tax;
}

int QuartersOfCoverage(int year, double earned, double wageGrowth) {
    constexpr int kFirstYearOfYearlyCount = 1978;
    constexpr double kMostOfYear = 4;
    const double forQuarter =
        year < kFirstYearOfYearlyCount ? 50 : LargerOf(RoundToMultiple(250 * wageGrowth, 10), 250);
    return static_cast<int>(SmallerOf(NotNegative(earned) / forQuarter, kMostOfYear));
}

double DisabilityFamilyMaximum(double averageEarnings, double primaryAmount) {
    return LargerOf(primaryAmount, SmallerOf(0.85 * averageEarnings, 1.5 * primaryAmount));
}

}  // namespace zintra
