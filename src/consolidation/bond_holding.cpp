// One lot of identical bonds from purchase to redemption (consolidation class 23). What happens to
// it is booked in the year of its date.
#include <algorithm>
#include <cmath>
#include <tuple>

#include "consolidation/bond_history.h"
#include "consolidation/bond_lot.h"
#include "consolidation/cost_at_death.h"
#include "consolidation/set_values.h"
#include "core/dates.h"
#include "platform/number.h"

namespace zintra {

namespace {

enum Item { Bonds = 0, PlannedSales = 1, IssueAndCall = 2 };

enum BondField {       // year indexes; prices are in percent of the face value
    PurchaseDate = 0,  // none: bought before the plan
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
    WriteOffMethod = 5  // 0 none, 1 by yield, 2 and 3 in equal parts
};

enum Result {
    Value = 0,
    Interest = 1,  // this and Discount: one slot for each kind of bond
    Discount = 5,
    Purchase = 9,
    SaleProceeds = 10,
    UntaxedInterest = 11,  // the part of the coupons that gives back a premium or accrued interest
    Gain = 13,
    AccruedInterest = 14,
    CashManagement = 19,  // sold for it, without accrued interest
    Basis = 20
};

// --- Entries ------------------------------------------------------------------------------------

float EntryDay(const SetWork& work, int item, int field) {  // 0 when none was entered
    const double date = ExpandTwoDigitYear(work.Item(item, field));
    return date > 0 ? DayNumberFromDateNumber(date) : 0;
}

float YearEnd(const SetWork& work, int yearIndex) {
    return DayNumberFromDate(work.Household.CalendarYear(yearIndex), 12, 31);
}

int YearIndexOf(const SetWork& work, float day) {
    return SplitDayNumber(day).Year - work.Household.FirstPlanYear() + 1;
}

double FaceOfBond(const SetWork& work) {
    constexpr double kUsual = 1000;
    const double entered = work.Item(Bonds, FaceValue);
    return entered > 0 ? entered : kUsual;
}

// Municipal and government bonds always write a premium off, and those issued since 28 September
// 1985 by their yield.
PremiumMethod ReadPremiumMethod(const SetWork& work, float issue) {
    const int entered = RoundToInt16(work.Item(IssueAndCall, WriteOffMethod));
    if (entered == 0 && work.Item(Bonds, Kind) == 0) return PremiumMethod::None;
    const bool choice = issue > 0 && issue < DayNumberFromDate(1985, 9, 28);
    return choice && entered > 1 ? PremiumMethod::InEqualParts : PremiumMethod::ByYield;
}

BondTerms ReadTerms(const SetWork& work) {
    BondTerms terms;
    terms.Purchase = EntryDay(work, Bonds, PurchaseDate);
    if (terms.Purchase == 0) terms.Purchase = YearEnd(work, 0);
    terms.Price = work.Item(Bonds, PurchasePrice) / 100;
    terms.Maturity = EntryDay(work, Bonds, MaturityDate);
    terms.Coupon = work.Item(Bonds, CouponRate) / 200;
    terms.CallPrice = work.Item(IssueAndCall, CallPrice) / 100;
    const float call = EntryDay(work, IssueAndCall, CallDate);
    const bool callable = terms.CallPrice > 0 && call > terms.Purchase && call < terms.Maturity;
    if (callable) terms.Call = call;
    terms.Issue = EntryDay(work, IssueAndCall, IssueDate);
    terms.IssuePrice = work.Item(IssueAndCall, IssuePrice) / 100;
    terms.Premium = ReadPremiumMethod(work, terms.Issue);
    return terms;
}

// As entered, or from the first price that gives one.
double FindYield(const SetWork& work, const BondTerms& terms) {
    const auto yieldFrom = [&](double price, float day) {
        return price > 0 ? BondYieldFromPrice(price, 1, day, terms.Maturity, terms.Coupon) : 0;
    };
    double yield = work.Item(Bonds, Yield) / 200;
    if (yield == 0) yield = yieldFrom(work.Item(Bonds, StartPrice) / 100, YearEnd(work, 0));
    if (yield == 0) yield = yieldFrom(terms.Price, terms.Purchase);
    return yield == 0 ? terms.Coupon : yield;
}

void CompleteTerms(BondTerms& terms, double yield) {
    if (terms.Price <= 0) {
        terms.Price =
            BondCleanPrice(yield, BondPeriodFraction(terms.Purchase, terms.Maturity), terms.Coupon);
    }
    if (terms.Issue > 0 && terms.IssuePrice > 0) return;
    // Without coupons the discount is all that a bond earns.
    terms.Issue = terms.Coupon == 0 ? terms.Purchase : 0;
    terms.IssuePrice = terms.Price;
}

// --- Events -------------------------------------------------------------------------------------

struct Event {
    enum Type { Sale, Withdrawal, Redemption, YearEnd };  // in the order in which a day has them
    float Day = 0;
    Type What = Sale;
    int Year = 0;  // year index
    double Face = 0;
    double Price = 0;  // 0: by the yield
    double Costs = 0;
};

// Two planned sales, the redemption, and a withdrawal and an end for each year.
using Events = ShortList<Event, 2 * (Plan::LongestPlan + 1) + 3>;

void AddPlannedSales(const SetWork& work, float purchase, float redemption, Events& events) {
    for (int sale = 0; sale < 2 * SaleFields; sale += SaleFields) {
        const float day = EntryDay(work, PlannedSales, sale + SaleDate);
        const double bonds = work.Item(PlannedSales, sale + BondsSold);
        if (bonds <= 0 || day < purchase || day > redemption) continue;
        events.push_back({day, Event::Sale, YearIndexOf(work, day), FaceOfBond(work) * bonds,
                          work.Item(PlannedSales, sale + SalePrice) / 100,
                          work.Item(PlannedSales, sale + Commissions)});
    }
}

double BondsSoldAsPlanned(const SetWork& work, float from, float until) {
    double bonds = 0;
    for (int sale = 0; sale < 2 * SaleFields; sale += SaleFields) {
        const float day = EntryDay(work, PlannedSales, sale + SaleDate);
        if (day >= from && day <= until) bonds += work.Item(PlannedSales, sale + BondsSold);
    }
    return bonds;
}

// Cash management sells in the middle of the year.
void AddYears(const SetWork& work, float purchase, Events& events) {
    for (int year = 0; year <= work.PlanYears(); ++year) {
        const float end = YearEnd(work, year);
        if (end < purchase) continue;
        events.push_back({end, Event::YearEnd, year});
        const bool asked = year == work.CashYear && work.CashNeeded > 0;
        if (year == 0 || (work.Result(CashManagement, year) <= 0 && !asked)) continue;
        const float july = DayNumberFromDate(work.Household.CalendarYear(year), 7, 1);
        events.push_back({std::max(july, purchase), Event::Withdrawal, year});
    }
}

Events ListEvents(const SetWork& work, const BondTerms& terms, double face) {
    Events events;
    const bool called = terms.Call > 0 && work.Item(IssueAndCall, AssumedCalled) != 0;
    const float redemption = called ? terms.Call : terms.Maturity;
    events.push_back({redemption, Event::Redemption, YearIndexOf(work, redemption), face,
                      called ? terms.CallPrice : 1});
    AddPlannedSales(work, terms.Purchase, redemption, events);
    AddYears(work, terms.Purchase, events);
    std::ranges::sort(events, {},
                      [](const Event& event) { return std::tuple(event.Day, event.What); });
    return events;
}

// --- The lot ------------------------------------------------------------------------------------

class BondLot {
  public:
    BondLot(const SetWork& work, const BondTerms& terms, double yield, double face)
        : work_(work),
          history_(terms),
          coupon_(terms.Coupon),
          yield_(yield),
          kind_(std::clamp(RoundToInt16(work.Item(Bonds, Kind)), 0, 3)),
          atDeath_(work.Household, OwnershipOf(work)),
          events_(ListEvents(work, terms, face)),
          next_(events_.begin()),
          face_(face) {
        if (work.Item(Bonds, PurchaseDate) > 0) Buy(terms);
    }

    void Project() {
        while (face_ > 0 && next_ != events_.end()) {
            for (; next_ != events_.end() && IsInPeriod(*next_); ++next_) Handle(*next_);
            ReceiveCoupon();
            history_.BeginNextPeriod();
        }
    }

  private:
    void Add(int slot, int yearIndex, double amount) const {
        if (yearIndex >= 1 && yearIndex <= work_.PlanYears()) {
            work_.Result(slot, yearIndex) += amount;
        }
    }

    void Buy(const BondTerms& terms) {
        accruedPaid_ = history_.PeriodOn(terms.Purchase).Fraction * coupon_;
        Add(Purchase, YearIndexOf(work_, terms.Purchase), face_ * (terms.Price + accruedPaid_));
    }

    void ReceiveCoupon() {
        Earn(YearIndexOf(work_, history_.End()), face_, coupon_, history_.Premium());
        SpreadAmountByYear(work_, Discount + kind_, face_ * history_.Discount(), history_.Begin(),
                           history_.End());
        accruedPaid_ = 0;
    }

    void Earn(int year, double face, double interest, double premium) const {
        const double untaxed = premium + accruedPaid_;
        Add(Interest + kind_, year, face * (interest - untaxed));
        Add(UntaxedInterest, year, face * untaxed);
    }

    // A year that ends on a coupon day is valued after the coupon.
    bool IsInPeriod(const Event& event) const {
        return event.What == Event::YearEnd ? event.Day < history_.End()
                                            : event.Day <= history_.End();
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

    double PriceOn(float day) const {
        return BondCleanPrice(yield_, history_.PeriodOn(day), coupon_);
    }

    void Sell(const Event& event, double face, double proceeds) {
        if (face <= 0) return;
        const double share = history_.ShareOn(event.Day);
        const double premium = share * history_.Premium();
        const double basis = history_.BasisOn(event.Day) + addedAtDeath_ - premium;
        Add(SaleProceeds, event.Year, proceeds);
        BookGain(event, proceeds - face * basis, face);
        Earn(event.Year, face, history_.PeriodOn(event.Day).Fraction * coupon_, premium);
        SpreadAmountByYear(work_, Discount + kind_, face * share * history_.Discount(),
                           history_.Begin(), event.Day);
        face_ -= face;
    }

    // Of the gain the market discount is taxed as interest, that of tax-free bonds too.
    void BookGain(const Event& event, double gain, double face) const {
        const double interest =
            SmallerOf(NotNegative(gain), face * history_.MarketDiscountOn(event.Day));
        constexpr int kTaxed = Discount;  // the slot of corporate bonds
        Add(kTaxed, event.Year, interest);
        Add(Gain, event.Year, DropRounding(gain - interest));
    }

    // What the bonds would still have paid in the year has to be made up for. Bonds that leave
    // the lot by the end of the year anyway can't raise anything.
    void RaiseCash(const Event& event) {
        const double price = PriceOn(event.Day);
        double& sold = work_.Result(CashManagement, event.Year);
        if (event.Year == work_.CashYear) {
            const bool couponDue = YearIndexOf(work_, history_.End()) == event.Year;
            const double lost = couponDue ? 1 - history_.PeriodOn(event.Day).Fraction : 0;
            sold = NotNegative(sold + work_.CashNeeded / (1 - lost * coupon_ / price));
            sold = SmallerOf(sold, price * NotNegative(face_ - FaceSoldLater()));
        }
        const double face = SmallerOf(sold / price, face_);
        Sell(event, face, face * price);
    }

    double FaceSoldLater() const {  // in the same year
        double face = 0;
        for (auto event = next_ + 1; event->What != Event::YearEnd; ++event) face += event->Face;
        return face;
    }

    // What heirs have beyond the redemption is written off by then.
    void Inherit(const Event& event) {
        const double part = atDeath_.NewPartIn(event.Year + 1);
        if (part == 0 || HasOwnEntry(work_, Bonds, PurchasePrice)) return;
        const double basis = history_.BasisOn(event.Day) + addedAtDeath_;
        addedAtDeath_ += part * (SmallerOf(PriceOn(event.Day), LargerOf(basis, 1)) - basis);
    }

    void EndYear(const Event& event) {
        const BondPeriod period = history_.PeriodOn(event.Day);
        work_.Result(Value, event.Year) =
            face_ * BondPresentValue(yield_, RemainingPayments(period, coupon_));
        work_.Result(AccruedInterest, event.Year) = face_ * period.Fraction * coupon_;
        work_.Result(Basis, event.Year) = face_ * (history_.BasisOn(event.Day) + addedAtDeath_);
        Inherit(event);
    }

    const SetWork& work_;
    BondHistory history_;
    const double coupon_;  // of half a year, for one dollar of face value
    const double yield_;   // that prices follow
    const int kind_;
    const CostAtDeath atDeath_;
    const Events events_;
    const Event* next_;
    double face_;              // still held
    double accruedPaid_ = 0;   // with the purchase; the first coupon gives it back
    double addedAtDeath_ = 0;  // to the cost of one dollar of face value
};

}  // namespace

void ProjectBondHolding(SetWork& work) {
    const double face = FaceOfBond(work) * work.Item(Bonds, NumberOfBonds);
    BondTerms terms = ReadTerms(work);
    if (face <= 0 || terms.Maturity <= std::max(terms.Purchase, YearEnd(work, 0))) return;
    const double yield = FindYield(work, terms);
    CompleteTerms(terms, yield);
    BondLot(work, terms, yield, face).Project();
}

std::vector<BondEntry> BondEntriesBehind(SetWork& work, int yearIndex) {
    BondTerms terms = ReadTerms(work);
    const float day = YearEnd(work, yearIndex);
    const double number = work.Item(Bonds, NumberOfBonds);
    if (number <= 0 || terms.Purchase > day || terms.Maturity <= day) return {};
    ProjectBondHolding(work);
    const double yield = FindYield(work, terms);
    CompleteTerms(terms, yield);
    BondHistory history(terms);
    while (history.End() <= day) history.BeginNextPeriod();
    const BondPeriod period = history.PeriodOn(day);

    const double valueOfOne =
        FaceOfBond(work) * BondPresentValue(yield, RemainingPayments(period, terms.Coupon));
    double held = work.Result(Value, yearIndex) / valueOfOne;
    std::vector<BondEntry> entries;
    const bool isDated = work.Item(Bonds, PurchaseDate) > 0;
    if (isDated) {
        // The planned sales since the purchase will be taken off again.
        if (held > 0) held += BondsSoldAsPlanned(work, terms.Purchase, day);
    } else {
        entries.push_back({PurchasePrice, 100 * history.BasisOn(day)});
    }
    constexpr double kRounding = 1e-6;
    if (std::abs(held - number) > kRounding) entries.push_back({NumberOfBonds, held});
    const bool followsStartPrice = !isDated || work.Item(Bonds, StartPrice) > 0;
    if (followsStartPrice && work.Item(Bonds, Yield) == 0) {
        entries.push_back({StartPrice, 100 * BondCleanPrice(yield, period, terms.Coupon)});
    }
    return entries;
}

}  // namespace zintra
