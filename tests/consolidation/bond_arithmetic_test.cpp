/*
 * Checks bond prices, the yields solved from them and the place of a day between two coupons.
 * Prices are tested in both directions: a yield has to give the price, and the price has to lead
 * back to the yield. The functions count in coupon periods, so the yearly figures of the textbook
 * are converted first.
 */
#include "consolidation/bond_arithmetic.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/dates.h"

namespace zintra {
namespace {

// Bodie, Kane, Marcus, "Investments", chapter on bond prices: a 30-year bond of 1,000 that pays 8
// %, last as one that is called after ten years at 1,100. The yields are for a year.
struct TextbookBond {
    int Coupons;
    double Redemption;
    double Yield;
    double Price;
    double PriceRounding;  // what the rounding of the yield makes in the price
};
constexpr TextbookBond kTextbookBonds[] = {{60, 1000, 0.08, 1000, 0.005},
                                           {60, 1000, 0.10, 810.71, 0.005},
                                           {60, 1000, 0.06, 1276.76, 0.005},
                                           {60, 1000, 0.0682, 1150, 0.7},
                                           {20, 1100, 0.0664, 1150, 0.5}};

TEST(BondPrices, AreThoseOfATextbook) {
    for (const TextbookBond& bond : kTextbookBonds) {
        SCOPED_TRACE(bond.Yield);
        // Per 1 of face value and for half a year: a coupon of 8 % a year is 0.04, and a
        // redemption of 1,100 is 1.1.
        const BondPayments payments{1, bond.Coupons, 0.04, bond.Redemption / 1000};
        EXPECT_NEAR(1000 * BondPresentValue(bond.Yield / 2, payments), bond.Price,
                    bond.PriceRounding);
        EXPECT_NEAR(2 * SolveBondYield(bond.Price / 1000, payments), bond.Yield, 0.00005);
    }
}

// The price formula in full, between two coupons: each payment discounted on its own.
TEST(BondPrices, AddUpTheDiscountedPayments) {
    // A closed formula for the coupons divides by the yield, so 0 and 1e-9 are where it would
    // break down or lose digits.
    for (const double yield : {0.0, 1e-9, 0.02, 0.5}) {
        for (const int coupons : {1, 2, 61}) {
            for (const double toFirst : {0.01, 0.5, 1.0}) {
                const BondPayments payments{toFirst, coupons, 0.03, 1.02};
                // The redemption comes with the last coupon: with 2 coupons and half a period to
                // the first, the coupons are discounted by 0.5 and 1.5 periods and the redemption
                // by 1.5.
                double price = 1.02 / std::pow(1 + yield, toFirst + coupons - 1);
                for (int i = 0; i < coupons; ++i) price += 0.03 / std::pow(1 + yield, toFirst + i);
                EXPECT_NEAR(BondPresentValue(yield, payments), price, 1e-12 * price);
                EXPECT_NEAR(SolveBondYield(price, payments), yield, 1e-10);
            }
        }
    }
}

TEST(BondPrices, HaveNoYieldOutsideTheRange) {
    const BondPayments payments{1, 4, 0.05};
    // A result of 0 means that there is no yield, but it is also the yield of a bond priced at the
    // sum of its payments.
    EXPECT_EQ(SolveBondYield(1.3, payments), 0) << "more than all payments";
    EXPECT_EQ(SolveBondYield(0.001, payments), 0) << "beyond 300 % for half a year";
    EXPECT_EQ(SolveBondYield(0, payments), 0);
    EXPECT_THROW(BondPresentValue(-1, payments), RuntimeError);
}

struct PeriodCase {
    const char* Name;
    CalendarDate Day;
    CalendarDate Maturity;
    CalendarDate Previous;
    CalendarDate Next;
    // Counted from the next coupon to maturity: 15 May 2020 to 15 November 2024 makes 9.
    int WholePeriods;
};
// A coupon day opens the period after it, but the day of maturity closes the last one.
constexpr PeriodCase kPeriods[] = {
    {"inside", {2020, 2, 14}, {2024, 11, 15}, {2019, 11, 15}, {2020, 5, 15}, 9},
    {"just after a coupon", {2020, 5, 16}, {2024, 11, 15}, {2020, 5, 15}, {2020, 11, 15}, 8},
    {"on a coupon day", {2020, 5, 15}, {2024, 11, 15}, {2020, 5, 15}, {2020, 11, 15}, 8},
    {"just before one", {2020, 5, 14}, {2024, 11, 15}, {2019, 11, 15}, {2020, 5, 15}, 9},
    {"in the last period", {2024, 7, 1}, {2024, 11, 15}, {2024, 5, 15}, {2024, 11, 15}, 0},
    {"at maturity", {2024, 11, 15}, {2024, 11, 15}, {2024, 5, 15}, {2024, 11, 15}, 0},
    {"at the end of February", {2020, 2, 29}, {2023, 8, 31}, {2020, 2, 29}, {2020, 8, 31}, 6},
};

TEST(BondPeriods, LieBetweenTwoCoupons) {
    const auto number = [](CalendarDate date) {
        return DayNumberFromDate(date.Year, date.Month, date.Day);
    };
    for (const PeriodCase& expected : kPeriods) {
        SCOPED_TRACE(expected.Name);
        const float day = number(expected.Day);
        const BondPeriod period = BondPeriodFraction(day, number(expected.Maturity));
        EXPECT_EQ(SplitDayNumber(period.PreviousCoupon), expected.Previous);
        EXPECT_EQ(SplitDayNumber(period.NextCoupon), expected.Next);
        EXPECT_EQ(period.WholePeriods, expected.WholePeriods);
        // The fraction is the part of the period that is over: 14 February 2020 is 91 of 182 days
        // after the coupon, so 0.5. At maturity it is 1.
        EXPECT_FLOAT_EQ(
            period.PreviousCoupon + period.Fraction * (period.NextCoupon - period.PreviousCoupon),
            day);
    }
}

}  // namespace
}  // namespace zintra
