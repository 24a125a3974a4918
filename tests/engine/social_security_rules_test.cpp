#include "engine/social_security_rules.h"

#include <gtest/gtest.h>

namespace zintra {
namespace {

constexpr double Months = 1.0 / 12;

// Social Security Administration, "Retirement Benefits" (05-10035): full retirement age and what
// is left at 62 of a benefit of 1,000 dollars and of a spouse's 500 dollars, by year of birth.
TEST(SocialSecurityRules, FollowThePublishedTableOfBirthYears) {
    const struct {
        int BirthYear;
        double RetirementAge;
        double At62;
        double SpouseAt62;
    } table[] = {
        {1920, 65, 800, 375},
        {1937, 65, 800, 375},
        {1938, 65 + 2 * Months, 791, 370},
        {1940, 65 + 6 * Months, 775, 362},
        {1942, 65 + 10 * Months, 758, 354},
        {1943, 66, 750, 350},
        {1954, 66, 750, 350},
        {1955, 66 + 2 * Months, 741, 345},
        {1957, 66 + 6 * Months, 725, 337},
        {1959, 66 + 10 * Months, 708, 329},
        {1960, 67, 700, 325},
        {1990, 67, 700, 325},
    };
    for (const auto& born : table) {
        SCOPED_TRACE(born.BirthYear);
        EXPECT_NEAR(NormalRetirementAge(born.BirthYear), born.RetirementAge, 1e-9);
        EXPECT_NEAR(1000 + 10 * AdjustForStartAge(born.BirthYear, 62), born.At62, 1);
        EXPECT_NEAR(500 + 5 * SpouseAdjustment(born.BirthYear, 62), born.SpouseAt62, 1);
        EXPECT_NEAR(AdjustForStartAge(born.BirthYear, born.RetirementAge), 0, 1e-9);
        EXPECT_NEAR(SpouseAdjustment(born.BirthYear, 70), 0, 1e-9);
    }
}

// The Administration's table of delayed retirement credits, percent a year.
TEST(SocialSecurityRules, CreditWaitingUntilSeventy) {
    const struct {
        int BirthYear;
        double Credit;
    } table[] = {{1920, 3},   {1924, 3},   {1925, 3.5}, {1926, 3.5}, {1927, 4}, {1930, 4.5},
                 {1934, 5.5}, {1937, 6.5}, {1938, 6.5}, {1941, 7.5}, {1943, 8}, {1990, 8}};
    for (const auto& born : table) {
        const double retirementAge = NormalRetirementAge(born.BirthYear);
        EXPECT_NEAR(AdjustForStartAge(born.BirthYear, retirementAge + 1), born.Credit, 1e-9)
            << born.BirthYear;
        EXPECT_NEAR(AdjustForStartAge(born.BirthYear, 73), born.Credit * (70 - retirementAge), 1e-9)
            << born.BirthYear;
    }
}

// "Survivors Benefits" (05-10084): 71.5 percent at 60 whatever the year of birth, more in equal
// steps up to an age that follows the worker's two years later.
TEST(SocialSecurityRules, ReduceTheBenefitOfAnEarlySurvivor) {
    for (const int birthYear : {1930, 1950, 1958, 1962, 1990}) {
        EXPECT_NEAR(SurvivorAdjustment(birthYear, 60), -28.5, 1e-9) << birthYear;
    }
    EXPECT_EQ(SurvivorRetirementAge(1956), 66);
    EXPECT_EQ(SurvivorRetirementAge(1962), 67);
    EXPECT_NEAR(SurvivorAdjustment(1950, 63), -14.25, 1e-9);
    EXPECT_NEAR(SurvivorAdjustment(1950, 70), 0, 1e-9);
}

// The bend points of 2017: 885 and 5,336 dollars of average earnings; 1,131, 1,633 and 2,130
// dollars of the worker's amount for the family.
TEST(SocialSecurityRules, BendWhereThePublishedFormulasDo) {
    const BenefitFormula formula(48098.63 / 9779.44);
    EXPECT_NEAR(formula.PrimaryInsuranceAmount(500), 450, 0.01);
    EXPECT_NEAR(formula.PrimaryInsuranceAmount(5336), 0.9 * 885 + 0.32 * 4451, 0.5);
    EXPECT_NEAR(formula.PrimaryInsuranceAmount(6336), 0.9 * 885 + 0.32 * 4451 + 150, 0.5);
    EXPECT_NEAR(formula.FamilyMaximum(1000), 1500, 0.01);
    EXPECT_NEAR(formula.FamilyMaximum(1633), 1.5 * 1131 + 2.72 * 502, 1);
    EXPECT_NEAR(formula.FamilyMaximum(2130), 1.5 * 1131 + 2.72 * 502 + 1.34 * 497, 1);
    EXPECT_NEAR(formula.FamilyMaximum(2630), 1.75 * 2630, 2);

    EXPECT_EQ(DisabilityFamilyMaximum(4000, 1800), 2700);  // one and a half times the amount
    EXPECT_EQ(DisabilityFamilyMaximum(1000, 800), 850);    // 85 percent of the earnings
    EXPECT_EQ(DisabilityFamilyMaximum(500, 450), 450);     // never below the worker's own
}

// "Quarter of Coverage": 50 dollars of wages until 1977, 250 in 1978, 1,300 in 2017.
TEST(QuartersOfCoverage, AreAsPublished) {
    constexpr double kGrowth2017 = 48098.63 / 9226.48;
    EXPECT_EQ(QuartersOfCoverage(1977, 150, 1), 3);
    EXPECT_EQ(QuartersOfCoverage(1978, 999, 1), 3);
    EXPECT_EQ(QuartersOfCoverage(2017, 1299, kGrowth2017), 0);
    EXPECT_EQ(QuartersOfCoverage(2017, 5200, kGrowth2017), 4);
    EXPECT_EQ(QuartersOfCoverage(2017, 90000, kGrowth2017), 4);
}

}  // namespace
}  // namespace zintra
