#include "consolidation/bond_history.h"

#include <algorithm>
#include <cmath>

#include "core/dates.h"
#include "platform/number.h"

namespace zintra {

BondHistory::BondHistory(const BondTerms& terms)
    : terms_(terms),
      period_(BondPeriodFraction(terms.Purchase, terms.Maturity)),
      begin_(terms.Purchase),
      basis_(terms.Price) {
    if (basis_ < 1) {
        FindDiscount();
        FindMarketDiscount();
    }
    Accrue();
}

void BondHistory::BeginNextPeriod() {
    basis_ += discount_ - premium_;
    begin_ = period_.NextCoupon;
    period_ = PeriodAfter(period_, terms_.Maturity);
    Accrue();
}

BondPeriod BondHistory::PeriodOn(float day) const {
    BondPeriod period = period_;
    period.Fraction = (day - period.PreviousCoupon) / (period.NextCoupon - period.PreviousCoupon);
    return period;
}

void BondHistory::Accrue() {
    if (begin_ >= writeOff_.End && basis_ > 1) PlanWriteOff();
    premium_ = begin_ < writeOff_.End ? AmountOf(writeOff_) : 0;

    const double next = issueYield_ != 0 ? AfterCoupon(accruedValue_, issueYield_)
                                         : accruedValue_ + discountOfDay_ * (End() - begin_);
    discount_ = (next - accruedValue_) * earnedShare_;
    accruedValue_ = next;
}

// What an amount that grows with the yield is worth after the coupon of the period.
double BondHistory::AfterCoupon(double amount, double yield) const {
    const double elapsed = period_.Fraction;
    return (amount + elapsed * terms_.Coupon) * std::pow(1 + yield, 1 - elapsed) - terms_.Coupon;
}

// --- Premium ------------------------------------------------------------------------------------

// Until the call or until maturity, whichever takes more off. After a call that didn't come, what
// is left goes until maturity.
void BondHistory::PlanWriteOff() {
    if (terms_.Premium == PremiumMethod::None) return;
    writeOff_ = WriteOffUntil(terms_.Maturity, 1);
    if (terms_.Call <= begin_) return;
    const WriteOff untilCall = WriteOffUntil(terms_.Call, terms_.CallPrice);
    if (AmountOf(untilCall) > AmountOf(writeOff_)) writeOff_ = untilCall;
}

BondHistory::WriteOff BondHistory::WriteOffUntil(float end, double redemption) const {
    if (terms_.Premium == PremiumMethod::ByYield) {
        return {end, true, BondYieldFromPrice(basis_, redemption, begin_, end, terms_.Coupon)};
    }
    const BondPeriod period = BondPeriodFraction(begin_, end);
    const double periods = period.WholePeriods + 1 - period.Fraction;
    return {end, false, (basis_ - redemption) / periods};
}

double BondHistory::AmountOf(const WriteOff& writeOff) const {
    if (writeOff.ByYield) return basis_ - AfterCoupon(basis_, writeOff.Rate);
    return writeOff.Rate * (1 - period_.Fraction);
}

namespace {

// A discount below a quarter of a percent for each full year until maturity counts as none.
bool IsIgnored(double discount, float from, float maturity) {
    return discount < 0.0025 * std::floor(YearsBetweenDates(maturity, from));
}

}  // namespace

// --- Discount of the issue ----------------------------------------------------------------------

// A bond that was issued below its face value earns the difference over its life: by its yield, or
// evenly when it was issued before July 1982. A buyer who paid more than had accrued earns less.
void BondHistory::FindDiscount() {
    const double discount = 1 - terms_.IssuePrice;
    if (terms_.Issue == 0 || terms_.Issue >= terms_.Maturity || discount <= 0) return;
    if (IsIgnored(discount, terms_.Issue, terms_.Maturity)) return;

    const float held = std::max(terms_.Purchase - terms_.Issue, 0.0F);
    accruedValue_ = terms_.IssuePrice;
    if (terms_.Issue > DayNumberFromDate(1982, 7, 1)) {
        issueYield_ =
            BondYieldFromPrice(terms_.IssuePrice, 1, terms_.Issue, terms_.Maturity, terms_.Coupon);
        if (held > 0) accruedValue_ = BondCleanPrice(issueYield_, period_, terms_.Coupon);
    } else if (terms_.Issue > DayNumberFromDate(1969, 5, 27)) {
        discountOfDay_ = discount / (terms_.Maturity - terms_.Issue);
        accruedValue_ += held * discountOfDay_;
    }
    if (basis_ > accruedValue_) earnedShare_ = (1 - basis_) / (1 - accruedValue_);
}

// --- Market discount ----------------------------------------------------------------------------

void BondHistory::FindMarketDiscount() {
    const bool accrues = accruedValue_ > 0;
    const bool boughtAtIssue = terms_.Issue > 0 && terms_.Price == terms_.IssuePrice;
    if (boughtAtIssue && !accrues) return;
    const double owed = accrues ? accruedValue_ : 1;
    const double discount = owed - terms_.Price;
    if (discount > 0 && !IsIgnored(discount, terms_.Purchase, terms_.Maturity)) {
        marketDiscount_ = discount;
    }
}

// It accrues evenly, whatever the discount of the issue does.
double BondHistory::MarketDiscountOn(float day) const {
    return marketDiscount_ * (day - terms_.Purchase) / (terms_.Maturity - terms_.Purchase);
}

}  // namespace zintra
