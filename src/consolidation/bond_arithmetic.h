// Prices and yields of bonds with a coupon every six months, on days counted back from maturity.
// Prices and payments are for one dollar of face value, yields for half a year. Days are day
// numbers (core/dates.h).
#pragma once

#include "consolidation/consolidation.h"

namespace zintra {

// The half-year from one coupon to the next in which a day lies. A coupon day begins a new one;
// maturity ends the last.
struct BondPeriod {
    double Fraction = 0;   // of it, what has passed
    int WholePeriods = 0;  // after it until maturity
    float PreviousCoupon = 0;
    float NextCoupon = 0;
};
BondPeriod BondPeriodFraction(float day, float maturity);
BondPeriod PeriodAfter(const BondPeriod& period, float maturity);

// What a bond still pays.
struct BondPayments {
    double ToFirst = 0;  // periods until the next coupon, up to 1
    int Coupons = 0;     // the last one at redemption
    double Coupon = 0;
    double Redemption = 1;
};
BondPayments RemainingPayments(const BondPeriod& period, double coupon, double redemption = 1);

// With the interest accrued since the last coupon.
double BondPresentValue(double yield, const BondPayments& payments);
// Without it, as bonds are quoted.
double BondCleanPrice(double yield, const BondPeriod& period, double coupon);
// The yield at which the payments are worth the price; 0 when none up to 300 % does it.
double SolveBondYield(double price, const BondPayments& payments);
// The same for a quoted price.
double BondYieldFromPrice(double price, double redemption, float start, float end, double coupon);

// Adds an amount that accrued day by day to the plan years from the first day to the last.
void SpreadAmountByYear(const SetWork& work, int slot, double amount, float start, float end);

}  // namespace zintra
