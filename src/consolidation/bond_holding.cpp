// One lot of identical bonds from purchase to redemption (consolidation class 23).
//
// The history is worked out for one dollar of face value, from coupon to coupon: a premium that
// was paid is written off against the coupons, a discount of the issue accrues as income. Sales,
// calls and cash management then take out face value at the state of their day.
#include <algorithm>
#include <cmath>
#include <tuple>

#include "consolidation/bond_arithmetic.h"
#include "consolidation/set_values.h"
#include "core/dates.h"
#include "platform/number.h"

namespace zintra {

namespace {

enum Item { Bonds = 0, PlannedSales = 1, IssueAndCall = 2 };

enum BondField {  // year indexes; prices are in percent of the face value
    PurchaseDate = 0,
    NumberOfBonds = 1,
    PurchasePrice = 2,
    CouponRate = 4,
    MaturityDate = 5,
    Kind = 6,  // 0 corporate, 1 U.S., 2 municipal taxed by the home state, 3 free of all tax
    StartPrice = 7,
    Yield = 8,
    FaceValue = 9
};

enum SaleField { SaleDate = 0, BondsSold = 1, SalePrice = 2, Commissions = 3, SaleFields = 4 };

enum IssueField {
    IssueDate = 0,
    IssuePrice = 1,
    CallDate = 2,
    CallPrice = 3,
    AssumedCalled = 4,
    PremiumMethod = 5  // 0 not written off, 1 by yield, 2 and 3 in equal parts
};

enum Result {
    Value = 0,
    Interest = 1,  // this and the next: one slot for each kind of bond
    Discount = 5,
    Purchase = 9,
    SaleProceeds = 10,
    UntaxedInterest = 11,  // the part of the coupons that gives back a premium or accrued interest
    Gain = 13,
    AccruedInterest = 14,
    CashManagement = 19,  // sold for it
    Basis = 20
};

struct Event {
    enum Type { Sale, Withdrawal, Redemption, YearEnd };  // in the order in which a day has them
    float Day = 0;
    Type What = Sale;
    int Year = 0;  // year index
    double Face = 0;
    double Price = 0;
    double Costs = 0;
};

class BondLot {
  public:
    explicit BondLot(const SetWork& work) : work_(work) {}

    void Project() {
        if (!ReadTerms()) return;
        FindYield();
        FindBasis();
        FindDiscount();
        ListEvents();
        Buy();
        for (; face_ > 0 && next_ != events_.end(); BeginNextPeriod()) {
            WriteOffPremium();
            AccrueDiscount();
            for (; next_ != events_.end() && IsInPeriod(*next_); ++next_) Handle(*next_);
            ReceiveCoupon();
        }
    }

  private:
    double Field(int item, int field) const { return work_.Item(item, field); }
    float Day(int item, int field) const {  // 0 when none was entered
        const double date = ExpandTwoDigitYear(Field(item, field));
        return date > 0 ? DayNumberFromDateNumber(date) : 0;
    }
    float YearEndDay(int yearIndex) const {
        return DayNumberFromDate(work_.Household.CalendarYear(yearIndex), 12, 31);
    }
    int YearIndexOf(float day) const {
        return SplitDayNumber(day).Year - work_.Household.FirstPlanYear() + 1;
    }
    void Add(int slot, int yearIndex, double amount) const {
        if (yearIndex >= 1 && yearIndex <= work_.PlanYears()) {
            work_.Result(slot, yearIndex) += amount;
        }
    }

    // --- Terms ------------------------------------------------------------------------------

    bool ReadTerms() {
        const float planStart = YearEndDay(0);
        purchase_ = Day(Bonds, PurchaseDate);
        heldBefore_ = purchase_ == 0;
        if (heldBefore_) purchase_ = planStart;
        maturity_ = Day(Bonds, MaturityDate);
        faceOfBond_ = Field(Bonds, FaceValue) > 0 ? Field(Bonds, FaceValue) : 1000;
        face_ = faceOfBond_ * Field(Bonds, NumberOfBonds);
        coupon_ = Field(Bonds, CouponRate) / 200;
        kind_ = std::clamp(RoundToInt16(Field(Bonds, Kind)), 0, 3);
        if (face_ <= 0 || maturity_ <= planStart || maturity_ <= purchase_) return false;

        callPrice_ = Field(IssueAndCall, CallPrice) / 100;
        callDay_ = callPrice_ > 0 ? Day(IssueAndCall, CallDate) : 0;
        if (callDay_ <= purchase_ || callDay_ >= maturity_) callDay_ = 0;
        called_ = callDay_ > 0 && Field(IssueAndCall, AssumedCalled) != 0;
        period_ = BondPeriodFraction(purchase_, maturity_);
        return true;
    }

    void FindYield() {
        yield_ = Field(Bonds, Yield) / 200;
        const auto takeFrom = [&](BondField price, float day) {
            if (yield_ != 0 || Field(Bonds, price) <= 0) return;
            yield_ = BondYieldFromPrice(Field(Bonds, price) / 100, 1, day, maturity_, coupon_);
        };
        takeFrom(StartPrice, YearEndDay(0));
        takeFrom(PurchasePrice, purchase_);
        if (yield_ == 0) yield_ = coupon_;
    }

    // Of one dollar of face value, without accrued interest.
    double PriceAt(double yield, const BondPeriod& period) const {
        return BondPresentValue(yield, RemainingPayments(period, coupon_)) -
               period.Fraction * coupon_;
    }

    void FindBasis() {
        const double paid = Field(Bonds, PurchasePrice) / 100;
        basis_ = paid > 0 ? paid : PriceAt(yield_, period_);
        accruedPaid_ = heldBefore_ ? 0 : period_.Fraction * coupon_;
        start_ = purchase_;
    }

    void Buy() const {
        if (!heldBefore_) Add(Purchase, YearIndexOf(purchase_), face_ * (basis_ + accruedPaid_));
    }

    // What an amount that grows with the yield is worth after the coupon of the period.
    double AfterCoupon(double amount, double yield) const {
        const double elapsed = period_.Fraction;
        return (amount + elapsed * coupon_) * std::pow(1 + yield, 1 - elapsed) - coupon_;
    }

    // --- Premium ----------------------------------------------------------------------------

    struct WriteOff {
        float End = 0;  // the day by which the premium is written off
        bool ByYield = true;
        double Rate = 0;  // the yield, or the part of a full period
    };

    bool WritesOffByYield(int method) const {
        const float lawOfYield = DayNumberFromDate(1985, 9, 28);
        const float issue = Day(IssueAndCall, IssueDate);
        return method == 1 || issue == 0 || issue >= lawOfYield;
    }

    WriteOff WriteOffUntil(float end, double redemption, bool byYield) const {
        if (byYield) {
            return {end, true, BondYieldFromPrice(basis_, redemption, start_, end, coupon_)};
        }
        const BondPeriod period = BondPeriodFraction(start_, end);
        return {end, false, (basis_ - redemption) / (period.WholePeriods + 1 - period.Fraction)};
    }

    double AmountOf(const WriteOff& writeOff) const {
        if (writeOff.ByYield) return basis_ - AfterCoupon(basis_, writeOff.Rate);
        return writeOff.Rate * (1 - period_.Fraction);
    }

    // Until the call or until maturity, whichever takes more off; after a call that didn't come,
    // what is left until maturity.
    void PlanWriteOff() {
        int method = RoundToInt16(Field(IssueAndCall, PremiumMethod));
        if (method == 0 && kind_ > 0) method = 1;
        if (method == 0 || basis_ <= 1) return;
        const bool byYield = WritesOffByYield(method);
        writeOff_ = WriteOffUntil(maturity_, 1, byYield);
        if (callDay_ <= start_) return;
        const WriteOff untilCall = WriteOffUntil(callDay_, callPrice_, byYield);
        if (AmountOf(untilCall) > AmountOf(writeOff_)) writeOff_ = untilCall;
    }

    void WriteOffPremium() {
        if (start_ >= writeOff_.End) PlanWriteOff();
        premium_ = writeOff_.End > start_ ? AmountOf(writeOff_) : 0;
    }

    // --- Discount of the issue --------------------------------------------------------------

    // A bond that was issued below its face value earns the difference over its life. A buyer who
    // paid more than the value accrued by then earns less.
    void FindDiscount() {
        constexpr double kIgnored = 0.0025;  // for each full year
        float issue = Day(IssueAndCall, IssueDate);
        double price = Field(IssueAndCall, IssuePrice) / 100;
        if (issue == 0 || price <= 0) {
            if (coupon_ != 0) return;
            issue = purchase_;
            price = basis_;
        }
        if (issue >= maturity_ || basis_ >= 1) return;
        const double discount = 1 - price;
        const double years = std::floor(YearsBetweenDates(maturity_, issue));
        if (discount <= 0 || discount < kIgnored * years) return;
        if (issue > DayNumberFromDate(1982, 7, 1)) {
            issueYield_ = BondYieldFromPrice(price, 1, issue, maturity_, coupon_);
            accruedValue_ = issue >= purchase_ ? price : PriceAt(issueYield_, period_);
            if (basis_ > accruedValue_) earnedShare_ = (1 - basis_) / (1 - accruedValue_);
        } else if (issue > DayNumberFromDate(1969, 5, 27)) {
            discountOfDay_ = discount / (maturity_ - issue);
        }
    }

    void AccrueDiscount() {
        discount_ = discountOfDay_ * (period_.NextCoupon - start_);
        if (issueYield_ == 0) return;
        const double next = AfterCoupon(accruedValue_, issueYield_);
        discount_ = (next - accruedValue_) * earnedShare_;
        accruedValue_ = next;
    }

    // --- Events -----------------------------------------------------------------------------

    void ListEvents() {
        events_.reserve(2 * static_cast<std::size_t>(work_.PlanYears()) + 4);
        const float redemption = called_ ? callDay_ : maturity_;
        events_.push_back({redemption, Event::Redemption, YearIndexOf(redemption), face_,
                           called_ ? callPrice_ : 1, 0});
        ListPlannedSales(redemption);
        for (int year = 0; year <= work_.PlanYears(); ++year) {
            if (YearEndDay(year) < purchase_) continue;
            events_.push_back({YearEndDay(year), Event::YearEnd, year});
            const bool asked = year == work_.CashYear && work_.CashNeeded > 0;
            if (year == 0 || (work_.Result(CashManagement, year) <= 0 && !asked)) continue;
            const float july = DayNumberFromDate(work_.Household.CalendarYear(year), 7, 1);
            events_.push_back({std::max(july, purchase_), Event::Withdrawal, year});
        }
        std::ranges::sort(events_, {},
                          [](const Event& event) { return std::tuple(event.Day, event.What); });
        next_ = events_.begin();
    }

    void ListPlannedSales(float redemption) {
        for (int sale = 0; sale < 2 * SaleFields; sale += SaleFields) {
            const float day = Day(PlannedSales, sale + SaleDate);
            const double bonds = Field(PlannedSales, sale + BondsSold);
            if (bonds <= 0 || day < purchase_ || day > redemption) continue;
            events_.push_back({day, Event::Sale, YearIndexOf(day), faceOfBond_ * bonds,
                               Field(PlannedSales, sale + SalePrice) / 100,
                               Field(PlannedSales, sale + Commissions)});
        }
    }

    // A year that ends on a coupon day is valued after the coupon.
    bool IsInPeriod(const Event& event) const {
        return event.What == Event::YearEnd ? event.Day < period_.NextCoupon
                                            : event.Day <= period_.NextCoupon;
    }

    void Handle(const Event& event) {
        switch (event.What) {
            case Event::Withdrawal:
                return RaiseCash(event);
            case Event::YearEnd:
                return EndYear(event);
            default: {
                const double face = SmallerOf(event.Face, face_);
                const double price = event.Price > 0 ? event.Price : PriceOn(event.Day);
                return Sell(event, face, face * price - event.Costs);
            }
        }
    }

    BondPeriod PeriodOn(float day) const {
        BondPeriod period = period_;
        period.Fraction =
            (day - period.PreviousCoupon) / (period.NextCoupon - period.PreviousCoupon);
        return period;
    }
    double PriceOn(float day) const { return PriceAt(yield_, PeriodOn(day)); }
    // How far a day is on the way from the purchase or the last coupon to the next one.
    double ShareOfPeriod(float day) const { return (day - start_) / (period_.NextCoupon - start_); }

    void Sell(const Event& event, double face, double proceeds) {
        if (face <= 0) return;
        const double share = ShareOfPeriod(event.Day);
        const double basis = basis_ + share * (discount_ - premium_);
        Add(SaleProceeds, event.Year, proceeds);
        Add(Gain, event.Year, GainOnSale(proceeds, face * basis));
        Earn(event.Year, face, PeriodOn(event.Day).Fraction * coupon_, share * premium_);
        SpreadAmountByYear(work_, Discount + kind_, face * share * discount_, start_, event.Day);
        face_ -= face;
    }

    void Earn(int year, double face, double interest, double premium) const {
        const double untaxed = premium + accruedPaid_;
        Add(Interest + kind_, year, face * (interest - untaxed));
        Add(UntaxedInterest, year, face * untaxed);
    }

    // What the bonds would still have paid in the year has to be made up for. Bonds that leave
    // the lot until the end of the year anyway can't raise anything.
    void RaiseCash(const Event& event) {
        const double price = PriceOn(event.Day);
        double& sold = work_.Result(CashManagement, event.Year);
        double amount = sold;
        if (event.Year == work_.CashYear) {
            const bool couponDue = YearIndexOf(period_.NextCoupon) == event.Year;
            const double lost =
                couponDue ? (1 - PeriodOn(event.Day).Fraction) * coupon_ / price : 0;
            amount = NotNegative(sold + work_.CashNeeded / (1 - lost));
        }
        const double face = SmallerOf(amount / price, NotNegative(face_ - FaceSoldLater()));
        if (event.Year == work_.CashYear) sold = face * price;
        Sell(event, face, face * price);
    }

    double FaceSoldLater() const {
        double face = 0;
        for (auto event = next_ + 1; event->What != Event::YearEnd; ++event) face += event->Face;
        return face;
    }

    void EndYear(const Event& event) const {
        const BondPeriod period = PeriodOn(event.Day);
        work_.Result(Value, event.Year) =
            face_ * BondPresentValue(yield_, RemainingPayments(period, coupon_));
        work_.Result(AccruedInterest, event.Year) = face_ * period.Fraction * coupon_;
        work_.Result(Basis, event.Year) = face_ * (basis_ + ShareOfPeriod(event.Day) * discount_);
    }

    void ReceiveCoupon() {
        Earn(YearIndexOf(period_.NextCoupon), face_, coupon_, premium_);
        SpreadAmountByYear(work_, Discount + kind_, face_ * discount_, start_, period_.NextCoupon);
    }

    void BeginNextPeriod() {
        basis_ += discount_ - premium_;
        accruedPaid_ = 0;
        start_ = period_.NextCoupon;
        period_ = PeriodAfter(period_, maturity_);
    }

    const SetWork& work_;
    float purchase_ = 0;
    bool heldBefore_ = false;  // bought at an unknown time before the plan
    float maturity_ = 0;
    float callDay_ = 0;  // 0: none
    double callPrice_ = 0;
    bool called_ = false;
    double faceOfBond_ = 0;
    double coupon_ = 0;  // of a half-year
    int kind_ = 0;
    double yield_ = 0;

    double issueYield_ = 0;
    double accruedValue_ = 0;  // issue price with the discount accrued since
    double earnedShare_ = 1;   // of the discount, by a buyer who paid more than that
    double discountOfDay_ = 0;

    std::vector<Event> events_;
    std::vector<Event>::const_iterator next_;

    // In the present period, for one dollar of face value but for the face itself.
    BondPeriod period_;
    float start_ = 0;  // the last coupon, or the purchase
    double face_ = 0;  // still held
    double basis_ = 0;
    double accruedPaid_ = 0;
    double premium_ = 0;   // written off by the next coupon
    double discount_ = 0;  // accrued by then
    WriteOff writeOff_;
};

}  // namespace

void ProjectBondHolding(SetWork& work) {
    BondLot(work).Project();
}

}  // namespace zintra
