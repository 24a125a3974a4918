#include "engine/slips/property_lines.h"

#include "consolidation/amortization.h"
#include "consolidation/depreciation.h"

namespace zintra {

bool IsBoughtIn(const EnteredSet& property, int valueLine, int year) {
    return property(valueLine, year - 1) <= 0 && property(valueLine, year) > 0;
}

bool IsGoneFrom(const EnteredSet& property, int valueLine, int year) {
    return property(valueLine, year - 1) > 0 && property(valueLine, year) <= 0 &&
           property.IsEnteredAnew(valueLine, year);
}

std::vector<EnteredSet> SetsWith(const Plan& plan, int line) {
    std::vector<EnteredSet> sets = SetsOf(plan, line);
    for (const PropertyLines& kind : kProperties) {
        for (const EnteredSet& property : SetsOf(plan, kind.Type)) {
            if (property.HasEntries(line)) sets.push_back(property);
        }
    }
    return sets;
}

namespace {

// For the year, the one before or the one after, without what comes or is paid every year. What is
// larger than the most is for something else.
double EnteredAround(const Plan& plan, int line, int year, double most) {
    double sum = 0;
    for (const EnteredSet& set : SetsWith(plan, line)) {
        for (int y = MaxInt(year - 1, 1); y <= MinInt(year + 1, plan.PlanYears()); ++y) {
            if (set.IsEnteredAnew(line, y) && set(line, y) <= most) sum += set(line, y);
        }
    }
    return sum;
}

// By loans whose payments begin in the year of the purchase or the next one.
double BorrowedFor(const Plan& plan, int bought) {
    double borrowed = 0;
    for (const int setType : {Line::HomeMortgage, Line::AmortizedLoans}) {
        for (const EnteredSet& loan : SetsOf(plan, setType)) {
            const int wait = YearOfFirstPayment(plan, loan) - plan.CalendarYear(bought);
            if (wait == 0 || wait == 1) borrowed += loan(setType, LoanField::Amount);
        }
    }
    return borrowed;
}

}  // namespace

HomeTrade HomesTradedIn(const Plan& plan, int year) {
    constexpr int kAsset = Line::DepreciableAsset;
    HomeTrade trade;
    for (const PropertyLines& kind : kHomes) {
        for (const EnteredSet& home : SetsOf(plan, kind.Type)) {
            if (IsBoughtIn(home, kind.Value, year)) trade.Bought += home(kind.Value, year);
            if (IsGoneFrom(home, kind.Value, year)) trade.Gone += home(kind.Value, year - 1);
            if (RoundToInt(home(kAsset, AssetField::SaleYear)) == plan.CalendarYear(year)) {
                trade.Received += home(kAsset, AssetField::SalePrice);
            }
        }
    }
    constexpr double kMost = 1.5;  // of the value
    trade.Received += EnteredAround(plan, Line::TaxFreeIncome, year, kMost * trade.Gone) +
                      EnteredAround(plan, Line::SaleOfAssets, year, kMost * trade.Gone);
    trade.Borrowed = BorrowedFor(plan, year);
    trade.Paid = EnteredAround(plan, Line::PurchaseOfAssets, year, kMost * trade.Bought);
    return trade;
}

}  // namespace zintra
