#include "tax/business_credits.h"

#include <gtest/gtest.h>

#include "tests/tax/household.h"
#include "tests/tax/published_schedules.h"

namespace zintra {
namespace {

TEST(BusinessCredits, LimitOfForm3800) {
    const struct {
        const char* What;
        int Year;
        FilingStatus Status;
        double NetTax;
        double MinimumTax;
        double TentativeMinimumTax;
        double Limit;
    } cases[] = {
        {"25% of the tax above 25,000 stays", 1990, FilingStatus::Joint, 125000, 0, 0, 100000},
        {"15% in the years before the reform", 1985, FilingStatus::Joint, 125000, 0, 0, 110000},
        {"separate returns", 2012, FilingStatus::MarriedSeparate, 62500, 0, 0, 50000},
        {"small tax", 2012, FilingStatus::Joint, 20000, 0, 0, 20000},
        {"the tentative minimum tax stays", 2012, FilingStatus::Joint, 60000, 0, 52000, 8000},
        {"minimum tax is due", 2012, FilingStatus::Joint, 60000, 5000, 65000, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(
            BusinessCreditLimit(c.NetTax, c.MinimumTax, c.TentativeMinimumTax, c.Status, c.Year),
            c.Limit)
            << c.What;
    }
}

TEST(BusinessCredits, WhatIsAboveTheLimitGoesBackAndThenForward) {
    BusinessCreditCarryover carried;
    carried.UnusedLimit = {1000, 2000, 4000};

    // 1990: the oldest of three years first, investment credits before the others.
    const BusinessCreditUse use = UseBusinessCredits(9000, 5000, 6000, 1990, carried);
    EXPECT_EQ(use.Investment, 6000);
    EXPECT_EQ(use.General, 0);
    EXPECT_EQ(use.InvestmentDisallowed, 3000);
    EXPECT_EQ(use.GeneralDisallowed, 5000);
    EXPECT_EQ(use.CarriedBack, 7000);
    EXPECT_EQ(use.Next.Investment, 0);
    EXPECT_EQ(use.Next.General, 1000);
    EXPECT_EQ(use.Next.UnusedLimit, (std::array<double, 3>{0, 0, 0}));

    // From 1998 on credits go back one year only.
    const BusinessCreditUse later = UseBusinessCredits(0, 9000, 6000, 2012, carried);
    EXPECT_EQ(later.CarriedBack, 1000);
    EXPECT_EQ(later.Next.General, 2000);

    // What the limit leaves is room for later years.
    const BusinessCreditUse small = UseBusinessCredits(1000, 500, 6000, 2012, carried);
    EXPECT_EQ(small.Next.UnusedLimit, (std::array<double, 3>{4500, 1000, 2000}));
}

TEST(BusinessCredits, InvestmentCreditsShrinkIn1987) {
    const BusinessCreditUse use = UseBusinessCredits(10000, 0, 50000, 1987, {});
    EXPECT_EQ(use.Investment, 8250);
    EXPECT_EQ(use.InvestmentDisallowed, 1750);
    EXPECT_EQ(use.Next.Investment, 0);
    EXPECT_EQ(UseBusinessCredits(10000, 0, 6250, 1987, {}).Next.Investment, 1300);  // 65% of 2,000
}

TEST(BusinessCredits, PassiveCreditsOffsetTheTaxOfPassiveIncome) {
    // Joint, 2012: taxable income 130,000, all in the 25% bracket down to 70,700.
    const IncomeTaxSchedule schedule(kJoint2012, 2012);
    const auto limited = [&](const BusinessCredits& credits, const PassiveCreditLimit& limit) {
        return LimitPassiveCredits(credits, limit, schedule, 130000, {}, 0);
    };
    BusinessCredits credits;
    credits.General = 100;
    credits.Rental = 3000;
    credits.Passive = 1000;

    // 8,000 of passive income bring 2,000 of tax: half of each credit.
    PassiveCreditLimit limit{8000, {}, 0};
    BusinessCredits left = limited(credits, limit);
    EXPECT_NEAR(left.General, 2100, 0.005);
    EXPECT_NEAR(left.Rental, 1500, 0.005);
    EXPECT_NEAR(left.Passive, 500, 0.005);

    // An allowance of 4,000 gives active rentals 1,000 more.
    limit.Allowance = {4000, 4000, 4000};
    left = limited(credits, limit);
    EXPECT_NEAR(left.General, 3100, 0.005);
    EXPECT_NEAR(left.Rental, 500, 0.005);
    EXPECT_NEAR(left.Passive, 500, 0.005);

    // Housing credits have only what rentals leave of the allowance.
    credits = {};
    credits.Rental = 700;
    credits.EarlyHousing = 800;
    credits.Housing = 800;
    left = limited(credits, {0, {4000, 4000, 8000}, 0});
    EXPECT_NEAR(left.Rental, 0, 0.005);
    EXPECT_NEAR(left.EarlyHousing, 500, 0.005);
    EXPECT_NEAR(left.Housing, 0, 0.005);

    // The transition after 1986 still allows a part of credits from early rentals.
    credits = {};
    credits.EarlyRental = 1000;
    EXPECT_NEAR(limited(credits, {0, {}, 0.65}).EarlyRental, 350, 0.005);
}

TEST(BusinessCredits, AreSortedByKindAndActivity) {
    Household home;
    int dsi = 0;
    const auto add = [&](double credit, int kind, int activity) {
        const int setLine = home.Add(Line::BusinessCredit, Line::BusinessCredit, ++dsi, credit);
        home.Data.SetSetLineValue(setLine, 0, kind);
        home.SetActivity(dsi, activity);
    };
    add(1, 0, 0);
    add(10, 0, 2);
    add(100, 0, 3);
    add(1000, 0, 4);
    add(10000, 0, 6);
    add(2, 1, 4);
    add(20, 2, 3);
    add(200, 3, 0);

    YearValues year;
    year.Year = 2012;
    const BusinessCredits credits = BusinessCreditsOf(year, home.Data);
    EXPECT_EQ(credits.General, 11);
    EXPECT_EQ(credits.Rental, 100);
    EXPECT_EQ(credits.Passive, 1000);
    EXPECT_EQ(credits.EarlyPassive, 10000);
    EXPECT_EQ(credits.Investment, 2);
    EXPECT_EQ(credits.EarlyHousing, 20);
    EXPECT_EQ(credits.Housing, 200);

    year.Year = 1986;  // neither passive limits nor housing credits yet
    const BusinessCredits early = BusinessCreditsOf(year, home.Data);
    EXPECT_EQ(early.General, 11111);
    EXPECT_EQ(early.Investment, 222);
}

}  // namespace
}  // namespace zintra
