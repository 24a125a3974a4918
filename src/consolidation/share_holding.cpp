// Shares of one company or fund, followed purchase by purchase (consolidation class 7).
//
// In a year the shares are bought and sold at its opening price. The distributions go to the
// shares left then, and are paid out or buy new ones; gifts are made at the closing price. Basis
// is what the shares held have cost: what was paid, and all that was taxed and stayed in them.
#include <array>
#include <cmath>

#include "consolidation/cost_at_death.h"
#include "consolidation/gift_exclusion.h"
#include "consolidation/set_values.h"
#include "consolidation/share_lots.h"
#include "platform/number.h"

namespace zintra {

namespace {

enum Item {
    Opening = 0,
    Growth = 1,             // of a fund's price in percent, or the closing price with a minus
    Purchases = 2,          // shares, or the amount paid with a minus
    FundPurchasePrice = 3,  // before the load, where it isn't the opening price
    StockSales = 3,  // shares, or the amount with a minus; year index 0 the cost of a share held
    SpecialPurchases = 4,
    Dividends = 5,
    TaxableInterest = 6,
    TaxFreeInterest = 7,
    OtherDividends = 8,
    CapitalGains = 9,
    UndistributedGains = 10,
    SmallBusinessGains = 11,
    UndistributedSmallBusinessGains = 12,
    FundSales = 13,
    SalesCharges = 14,
    TaxFreeDistributions = 15,
    Gifts = 16  // an amount, or shares with a minus
};

enum OpeningField {  // year indexes
    SharesHeld = 0,
    StartPrice = 1,
    FirstClosingPrice = 2,  // of a stock, one row for each year
    SalesLoad = 2,          // of a fund, in percent of the price with the load
    CostOfShare = 3
};

enum Result {
    Value = 0,
    Paid = 1,
    Sold = 2,  // less charges
    QualifiedDividendsPaid = 3,
    TaxableInterestPaid = 4,
    FederalTaxFreePaid = 5,
    StateTaxFreePaid = 6,
    CashReceived = 7,  // of gains that a fund distributes
    QualifiedDividendsKept = 8,
    TaxableInterestKept = 9,
    FederalTaxFreeKept = 10,
    StateTaxFreeKept = 11,
    LongTermGain = 12,
    TaxCredit = 13,  // what a fund has paid on the gains that it keeps
    SmallBusinessGain = 14,
    ExclusionPreference = 15,
    NoncashIncome = 17,  // special purchases below their basis, such as stock options
    ShortTermGain = 18,
    CashManagement = 19,  // shares sold for it, at the opening price
    Basis = 20,
    GiftValue = 21,  // above the exclusions
    TaxFreePaid = 22,
    TaxFreeKept = 23
};

// Where a distribution counts as income, paid out or reinvested.
struct Income {
    Item Source;
    Result PaidOut;
    Result Reinvested;
};
constexpr Income kIncome[] = {
    {Dividends, QualifiedDividendsPaid, QualifiedDividendsKept},
    {TaxFreeDistributions, TaxFreePaid, TaxFreeKept},  // a stock has these two alone
    {TaxableInterest, TaxableInterestPaid, TaxableInterestKept},
    {TaxFreeInterest, FederalTaxFreePaid, FederalTaxFreeKept},
    {OtherDividends, StateTaxFreePaid, StateTaxFreeKept}};
constexpr std::size_t kStockIncome = 2;

struct Gain {
    Item Source;
    Result Taxed;
};
constexpr Gain kDistributedGains[] = {{CapitalGains, LongTermGain},
                                      {SmallBusinessGains, SmallBusinessGain}};
constexpr Gain kUndistributedGains[] = {{UndistributedGains, LongTermGain},
                                        {UndistributedSmallBusinessGains, SmallBusinessGain}};

// An entry above 0 is a number of shares, one below 0 an amount of money at the price.
double CountShares(double entry, double price) {
    if (entry >= 0) return entry;
    return price > 0 ? -entry / price : 0;
}

// How much of the gain on small business stock is taxed, by the year in which it was bought, and
// how much of the rest can count for the minimum tax (Internal Revenue Code, section 1202(a)).
struct SmallBusinessShares {
    double Taxed;
    double Preference;
};
SmallBusinessShares SmallBusinessSharesOf(int yearBought) {
    if (yearBought > 2010) return {0, 0};
    return yearBought >= 2009 ? SmallBusinessShares{0.25, 0.75} : SmallBusinessShares{0.5, 0.5};
}

// --- Prices -------------------------------------------------------------------------------------

// A plan of ten years or more has no row for a stock's last closing price: the last entry goes on
// for another year.
double ContinuedPrice(const SetWork& work) {
    const int row = work.LastYear();
    const double last = work.Item(Opening, row);
    const double before = work.Item(Opening, row - 1);
    std::string entry = GetEntryText(work.Set.ItemTexts[Opening], row);
    if (entry.empty()) entry = GetEntryText(work.Set.CommonItemTexts[Opening], row);
    switch (entry.empty() ? '\0' : entry.front()) {
        case '%':
        case '#':
            return before > 0 ? last * last / before : last;
        case '>':
        case '<':
        case '@':
            return NotNegative(last + (last - before));
        default:
            return last;
    }
}

double ClosingPriceOf(const SetWork& work, int year, double before) {
    if (work.Set.SetType() == Line::Stocks) {
        const int row = StartPrice + year;
        return row <= work.LastYear() ? work.Item(Opening, row) : ContinuedPrice(work);
    }
    const double growth = work.Item(Growth, year);
    return growth < 0 ? -growth : before * (1 + growth / 100);
}

// At the start of the plan and at the end of each year.
using YearlyPrices = std::array<double, Plan::LongestPlan + 1>;
YearlyPrices SharePrices(const SetWork& work) {
    YearlyPrices prices{};
    double price = prices[0] = work.Item(Opening, StartPrice);
    for (int year = 1; year <= work.PlanYears(); ++year) {
        price = ClosingPriceOf(work, year, price);
        prices[static_cast<std::size_t>(year)] = price;
    }
    return prices;
}

// --- The holding --------------------------------------------------------------------------------

class Holding {
  public:
    explicit Holding(SetWork& work)
        : work_(work),
          fund_(work.Set.SetType() != Line::Stocks),
          load_(fund_ ? work.Item(Opening, SalesLoad) / 100 : 0),
          atDeath_(work.Household, OwnershipOf(work)),
          prices_(SharePrices(work)) {
        if (load_ >= 1) {
            throw RuntimeError(ErrorNumber::DivisionByZero,
                               "A sales load of 100 percent leaves nothing to buy shares with");
        }
    }

    void Follow() {
        FollowUntil(work_.PlanYears());
        AddSmallBusinessGain(work_, work_.Set.ConsolidatedValues.Row(SmallBusinessGain),
                             LongTermGain, ExclusionPreference);
    }

    std::vector<ShareLot> LotsAfter(int year) {
        FollowUntil(year);
        std::vector<ShareLot> left;
        lots_.Take(lots_.Shares(), [&](const ShareLot& lot) { left.push_back(lot); });
        return left;
    }

  private:
    void FollowUntil(int lastYear) {
        ReadSpecialPurchases();
        BeginPlan();
        for (year_ = 1; year_ <= lastYear; ++year_) {
            InheritShares();
            BuyShares();
            SellShares();
            Distribute();
            GiveShares();
            EndYear();
        }
    }

    double Entry(int item) const { return work_.Item(item, year_); }
    double& Now(Result slot) const { return work_.Result(slot, year_); }
    double OpeningPrice() const { return prices_[static_cast<std::size_t>(year_) - 1]; }
    double ClosingPrice() const { return prices_[static_cast<std::size_t>(year_)]; }

    // --- Purchases --------------------------------------------------------------------------

    void ReadSpecialPurchases() {
        constexpr int kFields = 5;
        const Plan& plan = work_.Household;
        for (std::size_t i = 0; i < special_.size(); ++i) {
            const auto field = [&](int index) {
                return work_.Item(SpecialPurchases, static_cast<int>(i) * kFields + index);
            };
            const int calendarYear = RoundToInt16(std::trunc(field(0)));
            const int year = calendarYear - plan.FirstPlanYear() + 1;
            const int planYear = MaxInt(year, 0);
            if (calendarYear <= 0 || planYear > work_.PlanYears()) continue;
            if (prices_[static_cast<std::size_t>(planYear)] == 0) {
                NoticeOf(work_, "Special purchase ignored: no value per share established for " +
                                    std::to_string(calendarYear));
                continue;
            }
            const double shares = field(1);
            if (shares <= 0) continue;
            const double paid = ExpandPerUnitAmount(field(2), shares);
            const double basis = field(3) == 0 ? paid : ExpandPerUnitAmount(field(3), shares);
            special_[i] = {year, shares, basis, ExpandPerUnitAmount(field(4), shares)};
            work_.Result(Paid, planYear) += paid;
            work_.Result(NoncashIncome, planYear) += NotNegative(basis - paid);
        }
    }

    void TakeSpecialPurchases() {
        for (const ShareLot& lot : special_) {
            if (MaxInt(lot.Year, 0) == year_) lots_.AddSpecial(lot);
        }
    }

    void BeginPlan() {
        const double shares = work_.Item(Opening, SharesHeld);
        const double entered = fund_ ? work_.Item(Opening, CostOfShare) : work_.Item(StockSales, 0);
        const double cost = entered == 0 ? work_.Item(Opening, StartPrice) : entered;
        lots_.Add({0, shares, shares * cost});
        TakeSpecialPurchases();
        Now(Value) = lots_.Shares() * ClosingPrice();
        Now(Basis) = lots_.Basis();

        double& dividendClass = work_.Characteristic(CharacteristicsField::DividendClass);
        if (dividendClass != 0) dividendClass = 2;
    }

    void InheritShares() {
        const double part = atDeath_.NewPartIn(year_);
        const bool hasOwnCost =
            fund_ ? HasOwnEntry(work_, Opening, CostOfShare) : HasOwnEntry(work_, StockSales, 0);
        if (part == 0 || OpeningPrice() <= 0 || hasOwnCost) return;
        lots_.CountAsBoughtAt(OpeningPrice(), part);
    }

    // What one share costs with the load.
    double PurchasePrice() const {
        const double entered = fund_ ? Entry(FundPurchasePrice) : 0;
        return (entered == 0 ? OpeningPrice() : entered) / (1 - load_);
    }

    void BuyShares() {
        const double price = PurchasePrice();
        const double entry = Entry(Purchases);
        if (entry < 0 && price == 0 && !purchaseRefused_) {
            purchaseRefused_ = true;
            NoticeOf(work_, "Purchase ignored: no value per share established for " +
                                std::to_string(work_.Household.CalendarYear(year_)));
        }
        const double shares = CountShares(entry, price);
        lots_.Add({year_, shares, shares * price});
        Now(Paid) += shares * price;
        TakeSpecialPurchases();
    }

    // --- Sales ------------------------------------------------------------------------------

    void SellShares() {
        heldInYear_ = lots_.Shares() > 0;
        const double price = OpeningPrice();
        double shares = CountShares(Entry(fund_ ? FundSales : StockSales), price);
        if (work_.CashNeeded != 0 && year_ == work_.CashYear) {
            RaiseCash(NotNegative(lots_.Shares() - shares));
        }
        if (price > 0) shares += Now(CashManagement) / price;
        shares = SmallerOf(shares, lots_.Shares());
        if (shares <= 0) return;
        Now(Sold) = NotNegative(shares * price - SalesCharge(shares, shares * price));
        TaxSale(shares, Now(Sold) / shares);
    }

    // Sells more or less than before for cash management. What the shares would have paid out
    // later in the year has to be made up for, unless they pay out all that they are worth.
    void RaiseCash(double available) {
        const double price = OpeningPrice();
        const double lost = price > 0 ? CashPaidOnShare() / price : 0;
        const double amount = lost < 1 ? work_.CashNeeded / (1 - lost) : work_.CashNeeded;
        double& sold = Now(CashManagement);
        const double most = available * price;
        const double raised = sold < most ? sold : most + TotalsPaidWithLastShare();
        sold = SmallerOf(NotNegative(raised + amount), most);
    }

    // Reinvested as long as shares are left.
    double TotalsPaidWithLastShare() const {
        double total = 0;
        ForEachPaidDistribution([&](const Distribution& distribution) {
            if (distribution.Reinvested) total += distribution.Total;
        });
        return total;
    }

    double SalesCharge(double shares, double proceeds) const {
        const double charge = Entry(SalesCharges);
        switch (RoundToInt16(work_.Item(SalesCharges, 0))) {
            case 0:
                return shares * charge;
            case 1:
                return charge;
            case 2:
                return proceeds * charge / 100;
            default:
                return 0;
        }
    }

    // Shares of the same year give a short-term gain. The gain on small business stock that was
    // held for five years is free in part or whole, up to ten times its basis and a limit for the
    // holding. The result is the gain of which half is taxed.
    void TaxSale(double shares, double price) {
        constexpr int kHoldingPeriod = 5;
        constexpr double kMostOfBasis = 10;
        constexpr double kLimit = 10000000;
        double shortTerm = 0;
        double longTerm = 0;
        double smallBusiness = 0;
        double smallBusinessBasis = 0;
        double taxed = 0;
        double preference = 0;
        lots_.Take(shares, [&](const ShareLot& lot) {
            const double gain = lot.Shares * price - lot.Basis;
            (lot.Year == year_ ? shortTerm : longTerm) += gain;
            if (lot.SmallBusinessBasis > 0 && year_ - lot.Year >= kHoldingPeriod) {
                smallBusiness += gain;
                smallBusinessBasis += lot.SmallBusinessBasis;
                const SmallBusinessShares rule =
                    SmallBusinessSharesOf(work_.Household.CalendarYear(lot.Year));
                taxed += gain * rule.Taxed;
                preference += gain * rule.Preference;
            }
        });
        const double halfTaxed = CappedRatio(2 * taxed, smallBusiness);
        const double furtherPreference = CappedRatio(preference - taxed, smallBusiness);
        smallBusiness = SmallerOf(smallBusiness, kMostOfBasis * smallBusinessBasis);
        smallBusiness = SmallerOf(smallBusiness, kLimit - smallBusinessGains_);
        smallBusiness = NotNegative(SmallerOf(smallBusiness, longTerm));
        smallBusinessGains_ += smallBusiness;
        Now(ShortTermGain) += DropRounding(shortTerm);
        Now(LongTermGain) += DropRounding(longTerm - smallBusiness);
        Now(SmallBusinessGain) += smallBusiness * halfTaxed;
        Now(ExclusionPreference) +=
            RoundHalfUp(smallBusiness * furtherPreference *
                        SmallBusinessPreference(work_.Household.CalendarYear(year_)));
    }

    // --- Distributions ----------------------------------------------------------------------

    // One item's distribution of the year: an amount for each share, or a total.
    struct Distribution {
        double OfShare = 0;
        double Total = 0;
        bool Reinvested = false;
        bool Reported = true;
    };

    Distribution Read(Item item) const {
        const double amount = Entry(item);
        if (!fund_) {
            const double kept = work_.Characteristic(CharacteristicsField::EarningsKept);
            return {amount, 0, kept != 0, kept <= 1};
        }
        // 0 to 2 paid out, 3 to 5 reinvested; dividends that aren't qualified have 10 to 15.
        const int code = RoundToInt16(work_.Item(item, 0)) % 10;
        const bool reinvested = code > 2;
        switch (code % 3) {
            case 0:
                return {amount, 0, reinvested};
            case 1:
                return {0, amount, reinvested};
            default:
                return {amount / 100 * ClosingPrice(), 0, reinvested};
        }
    }

    // As the holding pays it after the year's sales. An entered total goes on for all years, but
    // ends with that of the last sale, when nothing is left to reinvest it in.
    Distribution ReadAfterSales(Item item) const {
        Distribution distribution = Read(item);
        if (lots_.Shares() <= 0) distribution.Reinvested = false;
        if (!heldInYear_) distribution.Total = 0;
        return distribution;
    }

    double AmountOf(const Distribution& distribution) const {
        return lots_.Shares() * distribution.OfShare + distribution.Total;
    }

    std::span<const Income> IncomeKinds() const {
        return std::span(kIncome).first(fund_ ? std::size(kIncome) : kStockIncome);
    }

    template <typename Visit>
    void ForEachPaidDistribution(Visit visit) const {
        for (const Income& income : IncomeKinds()) visit(Read(income.Source));
        if (!fund_) return;
        for (const Gain& gain : kDistributedGains) visit(Read(gain.Source));
    }

    double CashPaidOnShare() const {
        double cash = 0;
        ForEachPaidDistribution([&](const Distribution& distribution) {
            if (!distribution.Reinvested) cash += distribution.OfShare;
        });
        return cash;
    }

    void Distribute() {
        double reinvested = 0;
        double untaxed = 0;
        for (const Income& income : IncomeKinds()) {
            const Distribution distribution = ReadAfterSales(income.Source);
            const double amount = AmountOf(distribution);
            if (distribution.Reinvested) reinvested += amount;
            if (!distribution.Reported) {
                untaxed += amount;
            } else {
                Now(distribution.Reinvested ? income.Reinvested : income.PaidOut) += amount;
            }
        }
        if (fund_) reinvested += DistributeGains();
        Reinvest(reinvested, reinvested - untaxed);
    }

    double DistributeGains() {
        double reinvested = 0;
        for (const Gain& gain : kDistributedGains) {
            const Distribution distribution = ReadAfterSales(gain.Source);
            const double amount = AmountOf(distribution);
            Now(gain.Taxed) += amount;
            (distribution.Reinvested ? reinvested : Now(CashReceived)) += amount;
        }
        if (lots_.Shares() <= 0) return reinvested;
        // The fund pays the tax of a company on what it keeps; the owner gets it credited.
        const double taxRate = work_.Household.CalendarYear(year_) > 1992 ? 0.35 : 0.34;
        for (const Gain& gain : kUndistributedGains) {
            const double amount = AmountOf(Read(gain.Source));
            Now(gain.Taxed) += amount;
            Now(TaxCredit) += amount * taxRate;
            lots_.RaiseBasis(amount * (1 - taxRate));
        }
        return reinvested;
    }

    void Reinvest(double amount, double basis) {
        const double price = PurchasePrice();
        if (price > 0) lots_.Add({year_, amount / price, basis});
    }

    // --- Gifts ------------------------------------------------------------------------------

    void GiveShares() {
        const double entry = Entry(Gifts);
        const double price = ClosingPrice();
        const bool refused = entry != 0 && (lots_.Shares() <= 0 || price == 0);
        if (refused && !giftRefused_) ExplainRefusal();
        giftRefused_ = refused;
        if (entry == 0 || refused || OwnershipOf(work_).IsTrust()) return;

        const double shares = SmallerOf(CountShares(-entry, price), lots_.Shares());
        lots_.Take(shares, [](const ShareLot&) {});
        Now(GiftValue) = NotNegative(shares * price - GiftExclusion());
    }

    // Of two givers each has the exclusion.
    double GiftExclusion() const {
        constexpr int kSplitWithSpouse = 3;  // and above: kinds of gifts
        const int entered =
            RoundToInt16(work_.Characteristic(CharacteristicsField::GiftExclusions));
        const int receivers = entered == 0 ? 1 : MaxInt(entered, 0);
        const bool ofBoth =
            OwnershipOf(work_).IsShared() || work_.Item(Gifts, 0) >= kSplitWithSpouse;
        const int year = work_.Household.CalendarYear(year_);
        return (ofBoth ? 2 : 1) * receivers * AnnualGiftExclusion(work_.Household, year);
    }

    // Told for the first of several years.
    void ExplainRefusal() const {
        const std::string year = " " + std::to_string(year_);
        const std::string reason = lots_.Shares() <= 0
                                       ? "There are no shares at the end of year " + year + "."
                                       : "The end of year " + year + " share value is zero.";
        NoticeOf(work_,
                 (work_.Household.CurrentCase == 1 ? "Revised Case: " : "Initial Case: ") + reason +
                     "  Cannot give a gift this year.",
                 "Gift Warning");
    }

    void EndYear() {
        Now(Value) = lots_.Shares() * ClosingPrice();
        Now(Basis) = lots_.Basis();
    }

    SetWork& work_;
    const bool fund_;
    const double load_;  // as a share of the price with the load
    const CostAtDeath atDeath_;
    const YearlyPrices prices_;
    std::array<ShareLot, 2> special_;
    ShareLots lots_;
    int year_ = 0;
    bool heldInYear_ = false;
    double smallBusinessGains_ = 0;
    bool purchaseRefused_ = false;  // in any year
    bool giftRefused_ = false;      // in the year before
};

}  // namespace

void ConsolidateShareHolding(SetWork& work) {
    Holding(work).Follow();
}

std::vector<ShareLot> SharesHeldAt(SetWork& work, int yearIndex) {
    return Holding(work).LotsAfter(yearIndex);
}

}  // namespace zintra
