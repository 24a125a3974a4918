// The law's rules for Social Security benefits, each for one person. Ages are in years, with months
// as fractions; adjustments are in percent of the full benefit.
#pragma once

#include "core/retirement_age.h"

namespace zintra {

inline constexpr double EarliestRetirementAge = 62;
inline constexpr double EarliestSurvivorAge = 60;
inline constexpr double LastCreditedAge = 70;  // waiting longer brings nothing more

double SurvivorRetirementAge(int birthYear);  // from which a widow or widower gets it all

// Of the years from the 22nd birthday to the one in which benefits could begin, those with the
// highest earnings count.
int YearsSince22(int birthYear, int year);
int ComputationYears(int yearsSince22, bool disability = false);

// What beginning at this age takes off a benefit, or adds to it.
double AdjustForStartAge(int birthYear, double age);  // own benefit
double SpouseAdjustment(int birthYear, double age);
double SurvivorAdjustment(int birthYear, double age);
// The part that a survivor gets, by both adjustments: when the dead began early it is no more than
// he had, or 82.5 percent of his full benefit.
double ShareOfSurvivor(double adjustment, double ofDead);

// The formulas of the year in which a person could first draw benefits.
class BenefitFormula {
  public:
    // The average wage of two years earlier, over that of 1977.
    explicit BenefitFormula(double wageGrowth) : growth_(wageGrowth) {}

    // Amounts a month.
    double PrimaryInsuranceAmount(double averageEarnings) const;
    double FamilyMaximum(double primaryAmount) const;

  private:
    double growth_;
};
// Work entitles to benefits by its quarters of coverage, four a year at most. `wageGrowth` is the
// average wage of two years earlier, over that of 1976 (42 U.S.C. 413).
int QuartersOfCoverage(int year, double earned, double wageGrowth);
inline constexpr int LeastQuarters = 6;  // also those of the last three years that insure children
inline constexpr int MostQuarters = 40;  // that anybody needs

// What a disabled worker's family can draw.
double DisabilityFamilyMaximum(double averageEarnings, double primaryAmount);

}  // namespace zintra
