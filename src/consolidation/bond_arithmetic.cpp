/*
 * Turns days into positions between coupons and, from these, converts between a bond's price and
 * its yield. BondPeriodFraction locates a day, RemainingPayments turns that into a payment
 * schedule, and BondPresentValue discounts it; SolveBondYield inverts this, so both must treat the
 * schedule alike. Quoted prices leave out accrued interest, which is added before solving and
 * taken off after pricing. SpreadAmountByYear stands apart and books amounts straight into the
 * results of a set.
 */
#include "consolidation/bond_arithmetic.h"

#include <algorithm>
#include <cmath>

#include "core/dates.h"
#include "platform/number.h"

namespace zintra {

namespace {

// A bond that matures on the 31st pays on the last day of a shorter month.
float CouponDay(const CalendarDate& maturity, int periodsBefore) {
    // Zero or negative for earlier years, while the year stays that of maturity, so the date
    // functions must carry months across years.
    const int month = maturity.Month - 6 * periodsBefore;
    return DayNumberFromDate(maturity.Year, month,
                             std::min(maturity.Day, DaysInMonth(month, maturity.Year)));
}

}  // namespace

BondPeriod BondPeriodFraction(float day, float maturity) {
    const CalendarDate last = SplitDayNumber(maturity);
    const CalendarDate date = SplitDayNumber(day);
    // Months alone can count one period too many: from 20 September 1999 to 15 March 2000 gives 1,
    // but that coupon was paid on the 15th, so the loop below goes down to 0.
    int periods = MaxInt((12 * (last.Year - date.Year) + last.Month - date.Month) / 6, 0);
    float next = CouponDay(last, periods);
    while (next <= day && periods > 0) next = CouponDay(last, --periods);
    float previous = CouponDay(last, periods + 1);
    while (previous > day) {
        next = previous;
        previous = CouponDay(last, ++periods + 1);
    }
    return {(day - previous) / (next - previous), periods, previous, next};
}

BondPeriod PeriodAfter(const BondPeriod& period, float maturity) {
    // Becomes -1 when BondHistory moves on past maturity; the next coupon then lies half a year
    // after it.
    const int periods = period.WholePeriods - 1;
    return {0, periods, period.NextCoupon, CouponDay(SplitDayNumber(maturity), periods)};
}

BondPayments RemainingPayments(const BondPeriod& period, double coupon, double redemption) {
    return {1 - period.Fraction, period.WholePeriods + 1, coupon, redemption};
}

double BondPresentValue(double yield, const BondPayments& payments) {
    if (yield <= -1) {
        throw RuntimeError(ErrorNumber::InvalidCall,
                           "A bond can't yield " + DecimalText(200 * yield) + " percent a year");
    }
    const double growth = std::log1p(yield);
    // Sum of the discount factors, counted from the first coupon. Without growth the quotient
    // would be 0/0, and each factor is 1.
    const double coupons = growth == 0
                               ? payments.Coupons
                               : std::expm1(-growth * payments.Coupons) / std::expm1(-growth);
    return std::exp(-growth * payments.ToFirst) *
           (payments.Coupon * coupons +
            payments.Redemption * std::exp(-growth * (payments.Coupons - 1)));
}

double BondCleanPrice(double yield, const BondPeriod& period, double coupon) {
    return BondPresentValue(yield, RemainingPayments(period, coupon)) - period.Fraction * coupon;
}

// Newton's method on the logarithms of price and growth. The one is a convex function of the
// other, so that the steps approach the solution from below and never pass it.
double SolveBondYield(double price, const BondPayments& payments) {
    constexpr double kHighestYield = 3;
    constexpr double kPrecise = 1e-14;
    constexpr int kMostSteps = 100;
    // Also catches a single payment due at once, whose worth no yield changes and whose duration
    // below would be zero.
    if (price <= 0 || price >= BondPresentValue(0, payments) ||
        price < BondPresentValue(kHighestYield, payments)) {
        return 0;
    }
    double growth = 0;
    for (int step = 0; step < kMostSteps; ++step) {
        const double discount = std::exp(-growth);
        double factor = 1;
        double value = 0;
        double weighted = 0;  // by the periods from the first coupon
        for (int i = 0; i < payments.Coupons; ++i) {
            const bool last = i + 1 == payments.Coupons;
            const double paid = (payments.Coupon + (last ? payments.Redemption : 0)) * factor;
            value += paid;
            weighted += i * paid;
            factor *= discount;
        }
        // The slope of the logarithm of the price against growth, with its sign reversed.
        const double duration = payments.ToFirst + weighted / value;
        const double missing = std::log(value / price) - growth * payments.ToFirst;
        growth += missing / duration;
        // Compared with its sign, so that a remainder pushed below zero by rounding also ends the
        // search.
        if (missing < kPrecise) break;
    }
    return std::expm1(growth);
}

double BondYieldFromPrice(double price, double redemption, float start, float end, double coupon) {
    const BondPeriod period = BondPeriodFraction(start, end);
    return SolveBondYield(price + period.Fraction * coupon,
                          RemainingPayments(period, coupon, redemption));
}

void SpreadAmountByYear(const SetWork& work, int slot, double amount, float start, float end) {
    if (amount == 0) return;
    const int firstPlanYear = work.Household.FirstPlanYear();
    const int lastYear = SplitDayNumber(end).Year;
    float from = start;
    for (int year = SplitDayNumber(start).Year; year <= lastYear; ++year) {
        const float until = std::min(DayNumberFromDate(year, 12, 31), end);
        // From 1 October to 1 April of a common year, 91 of 182 days fall before 31 December, so
        // each year gets half. An empty span gives its one year everything.
        const double share = end == start ? 1 : (until - from) / (end - start);
        const int index = year - firstPlanYear + 1;
        // Shares outside the plan are dropped, not moved to other years.
        if (index >= 1 && index <= work.PlanYears()) work.Result(slot, index) += amount * share;
        from = until;
    }
}

}  // namespace zintra
