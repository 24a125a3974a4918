// What happens to one dollar of a bond's face value from coupon to coupon: a premium that was paid
// is written off against the coupons, a discount of the issue accrues as income.
#pragma once

#include "consolidation/bond_arithmetic.h"

namespace zintra {

enum class PremiumMethod { None = 0, ByYield = 1, InEqualParts = 2 };

struct BondTerms {  // days are 0 where there is none, prices are for one dollar of face value
    float Purchase = 0;
    double Price = 0;  // paid without accrued interest
    float Maturity = 0;
    double Coupon = 0;  // of half a year
    float Call = 0;
    double CallPrice = 0;
    float Issue = 0;
    double IssuePrice = 0;
    PremiumMethod Premium = PremiumMethod::None;
};

class BondHistory {
  public:
    explicit BondHistory(const BondTerms& terms);  // in the period of the purchase
    void BeginNextPeriod();

    // From the last coupon, or from the purchase, to the next coupon.
    float Begin() const { return begin_; }
    float End() const { return period_.NextCoupon; }
    double Premium() const { return premium_; }    // written off by the next coupon
    double Discount() const { return discount_; }  // earned by then

    BondPeriod PeriodOn(float day) const;
    double ShareOn(float day) const { return (day - begin_) / (End() - begin_); }
    // The purchase price less the premium written off until the last coupon, with the discount
    // earned until the day.
    double BasisOn(float day) const { return basis_ + ShareOn(day) * discount_; }
    // What a buyer paid less than the bond was worth to its issuer, as far as it has accrued since.
    double MarketDiscountOn(float day) const;

  private:
    struct WriteOff {
        float End = 0;  // the day by which the premium is written off
        bool ByYield = true;
        double Rate = 0;  // the yield, or the part of a full period
    };
    void PlanWriteOff();
    WriteOff WriteOffUntil(float end, double redemption) const;
    double AmountOf(const WriteOff& writeOff) const;

    void FindDiscount();
    void FindMarketDiscount();
    double AfterCoupon(double amount, double yield) const;
    void Accrue();

    const BondTerms terms_;
    BondPeriod period_;
    float begin_;
    double basis_;  // at the beginning of the period
    double premium_ = 0;
    double discount_ = 0;

    WriteOff writeOff_;
    double issueYield_ = 0;
    double accruedValue_ = 0;   // issue price with the discount accrued since
    double earnedShare_ = 1;    // of the discount, by a buyer who paid more than that
    double discountOfDay_ = 0;  // of an issue whose discount accrues evenly
    double marketDiscount_ = 0;
};

}  // namespace zintra
