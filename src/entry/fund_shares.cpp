#include "entry/fund_shares.h"

#include <algorithm>
#include <cmath>

#include "entry/evaluation.h"
#include "platform/number.h"

namespace zintra {
namespace {

constexpr int kShares = 0;  // rows of the first item
constexpr int kPrice = 1;
constexpr int kCost = 3;
constexpr int kFields = 5;  // of a special purchase: year, shares, price, basis, small business

int PurchasesOf(const LoadedSet& fund) {
    int item = 0;
    while (fund.ItemLayout[item].Line != Line::SpecialPurchases) ++item;
    return item;
}

bool IsEarlierPurchase(const LoadedSet& fund, int first) {
    const double year = fund.ItemValues(PurchasesOf(fund), first);
    return year > 0 && year < fund.Owner().FirstPlanYear();
}

// A price of one share, or with a minus sign that of all.
double Paid(double price, double shares) {
    return price < 0 ? -price : price * shares;
}

void FollowBasePlan(LoadedSet& fund) {
    const int item = PurchasesOf(fund);
    for (const int first : {0, kFields}) {
        if (GetEntryText(fund.ItemTexts[item], first) != "0") continue;
        for (int index = 0; index < kFields; ++index) DeleteItemText(fund, item, first + index);
        DeleteItemText(fund, 0, kCost);
    }
}

}  // namespace

bool HasEarlierPurchases(const LoadedSet& fund) {
    return fund.SetType() == Line::StocksMutualFunds &&
           (IsEarlierPurchase(fund, 0) || IsEarlierPurchase(fund, kFields));
}

void TakeAllShares(LoadedSet& fund, double before) {
    if (fund.SetType() != Line::StocksMutualFunds) return;
    const bool whatIf = fund.Owner().CurrentProfile != Profile::CommonData;
    if (whatIf && GetEntryText(fund.ItemTexts[0], kShares).empty()) return FollowBasePlan(fund);
    if (!HasEarlierPurchases(fund)) return;
    const int item = PurchasesOf(fund);
    const double entered = fund.ItemValues(0, kCost);
    double shares = before;
    double cost = before * (entered == 0 ? fund.ItemValues(0, kPrice) : entered);
    for (const int first : {0, kFields}) {
        if (!IsEarlierPurchase(fund, first)) continue;
        const auto field = [&](int index) { return fund.ItemValues(item, first + index); };
        shares += field(1);
        cost += Paid(field(3) == 0 ? field(2) : field(3), field(1));
        // Where a what-if profile has no entry, it takes the purchases of the base plan.
        for (int index = kFields - 1; index >= 0; --index) {
            EnterItemText(fund, item, first + index, whatIf ? "0" : "");
        }
    }
    if (fund.ItemValues(0, kShares) == 0 || shares <= 0) return;
    constexpr double kLeast = 0.000001;  // 0 means the price at the start
    const double average = std::round(cost / shares * 1e6) / 1e6;
    EnterItemText(fund, 0, kCost, DecimalText(std::max(average, kLeast)));
}

}  // namespace zintra
