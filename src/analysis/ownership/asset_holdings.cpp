/*
 * Turns the balances of a plan into holdings, each with its owner, category and risk, and spreads
 * them over five columns. HoldingsOn builds a holding from the data set behind each balance and
 * then corrects its owner for deaths; cash takes a path of its own, because it is a single line.
 * Callers pass each holding to ColumnOf, add up the values by column themselves, and have
 * PercentagesOf turn the sums into percentages. No state is kept here: everything is read from the
 * plan.
 */
#include "analysis/ownership/asset_holdings.h"

#include <numeric>

#include "core/characteristics.h"
#include "core/household.h"
#include "core/own_categories.h"
#include "core/station/station.h"
#include "platform/number.h"

namespace zintra {

namespace {

constexpr int kHighestRisk = 5;

OwnerGroup GroupOf(Holder holder) {
    switch (holder) {
        case Holder::Client:
            return OwnerGroup::Client;
        case Holder::Spouse:
            return OwnerGroup::Spouse;
        case Holder::Joint:
            return OwnerGroup::Joint;
        case Holder::Community:
            return OwnerGroup::Community;
        default:
            return OwnerGroup::Trust;
    }
}

// Policies have codes of their own, which are the groups; others are as good as no entry.
OwnerGroup OwnerOfPolicy(const Plan& plan, int policy) {
    constexpr int kOwner = 0;
    const int code = RoundToInt(plan.GetSetLineValue(policy, kOwner));
    // The code is cast straight to the enum, so the order of OwnerGroup must stay as it is: 0 is
    // Client and 4 is Trust, while 5 or -1 falls back to Client.
    return code >= 0 && code < AssetColumns ? static_cast<OwnerGroup>(code) : OwnerGroup::Client;
}

OwnerGroup OwnerGroupOf(const Plan& plan, int setType, int dsi) {
    const int policy = plan.FindSetLine(Line::InsuranceCharacteristics, dsi);
    // Only a cash value with an entry among the insurance characteristics has a policy code;
    // everything else goes by its general ownership.
    if (setType == Line::InsuranceCashValue && policy != 0) return OwnerOfPolicy(plan, policy);
    return GroupOf(OwnershipOf(plan, dsi).Holder);
}

// What isn't a trust's goes to the survivor: the plan keeps it.
OwnerGroup OwnerAfterDeaths(const Plan& plan, OwnerGroup owner, int yearIndex) {
    const Person survivor = SurvivorOf(plan, yearIndex);
    // Nobody also stands for a couple of whom both are dead, so the owners then stay as entered.
    if (survivor == Person::Nobody || owner == OwnerGroup::Trust) return owner;
    return survivor == Person::Client ? OwnerGroup::Client : OwnerGroup::Spouse;
}

// Leaves SetLine at 0. Callers must fill it in, because ColumnOf needs it for a holding without a
// category.
Holding HoldingOf(const Plan& plan, int setType, int dsi, double value) {
    const AssetClass usual = UsualClassOf(plan, setType, dsi);
    const int risk = RoundToInt(Characteristic(plan, dsi, CharacteristicsField::Risk));
    Holding holding;
    holding.Value = RoundHalfUp(value);
    holding.Owner = OwnerGroupOf(plan, setType, dsi);
    holding.Category = AssetCategoryOf(plan, setType, dsi);
    // A risk of 0 or 6 is outside the scale and gives way to the one that is usual for this kind
    // of asset.
    holding.Risk = risk < 1 || risk > kHighestRisk ? usual.Risk : risk;
    holding.SetType = setType;
    return holding;
}

// Cash has the characteristics of the opening balance, where the planner has entered one.
Holding CashOf(const Plan& plan, int yearIndex) {
    const int opening = plan.SetDirectory(Line::BeginningCash).First;
    Holding cash = HoldingOf(plan, Line::BeginningCash, plan.SetLine(opening).Dsi,
                             plan.GetLineValue(Line::EndingCashBalance, yearIndex));
    cash.SetLine = opening;
    // Replaces the owner that HoldingOf found, since only OwnershipOfCash knows what to do without
    // an opening balance.
    cash.Owner =
        OwnerAfterDeaths(plan, GroupOf(OwnershipOfCash(plan, yearIndex).Holder), yearIndex);
    return cash;
}

}  // namespace

Ownership OwnershipOfCash(const Plan& plan, int yearIndex) {
    const int opening = plan.SetDirectory(Line::BeginningCash).First;
    if (opening != 0) return OwnershipOf(plan, plan.SetLine(opening).Dsi);
    // Year 0 lies before the first return, so the filing status of year 1 counts for it.
    const bool joint = FamilyStatusIn(plan, MaxInt(yearIndex, 1)) == FilingStatus::Joint;
    return OwnershipOfCode(plan, joint ? OwnerCode::Joint : 0);
}

Person SurvivorOf(const Plan& plan, int yearIndex) {
    const bool clientDied = IsDead(plan, Person::Client, yearIndex);
    // Equal answers mean that both live or both are dead; either way there is no single survivor.
    if (clientDied == IsDead(plan, Person::Spouse, yearIndex) || !IsForTwo(plan)) {
        return Person::Nobody;
    }
    return clientDied ? Person::Spouse : Person::Client;
}

std::vector<Holding> HoldingsOn(const Plan& plan, int line, int yearIndex) {
    if (line == Line::EndingCashBalance) return {CashOf(plan, yearIndex)};
    const bool isBalance = line > Line::Characteristics;
    // Balances lie a fixed offset behind their input lines. Taking it off gives the type of the
    // data set, by which class and ownership are looked up.
    const int setType = isBalance ? line - BalanceOffset : line;
    std::vector<Holding> holdings;
    for (const int setLine : plan.SetLinesOf(line)) {
        holdings.push_back(HoldingOf(plan, setType, plan.SetLine(setLine).Dsi,
                                     plan.GetSetLineValue(setLine, yearIndex)));
        holdings.back().SetLine = setLine;
        holdings.back().Owner = OwnerAfterDeaths(plan, holdings.back().Owner, yearIndex);
    }
    return holdings;
}

int ColumnOf(const Plan& plan, const Holding& holding, AssetSpread spread) {
    if (spread == AssetSpread::Owner) return static_cast<int>(holding.Owner);
    // Risks 1 to 5 become columns 0 to 4; a risk of 0 shares column 0 with risk 1.
    if (spread == AssetSpread::Risk) return MaxInt(holding.Risk - 1, 0);

    int category = holding.Category;
    if (IsOwnCategory(category)) category = OwnCategory(plan, category).Group;
    // Reached without a category, and also for an own category that has no group.
    if (category == 0) {
        const int dsi = plan.SetLine(holding.SetLine).Dsi;
        category = UsualClassOf(plan, holding.SetType, dsi).Category;
    }
    constexpr int kBuiltIn = 8;
    // Keeps the index within both tables. Category 5, for example, is in column 4 of the
    // allocation but in column 2 of the groups.
    if (category < 1 || category >= kBuiltIn) return -1;
    // Cash, two kinds of fixed income, two of equity, the own business, personal assets.
    constexpr std::array<int, kBuiltIn> kAllocation{-1, 0, 1, 2, 3, 4, -1, -1};
    constexpr std::array<int, kBuiltIn> kGroups{-1, 0, 1, 1, 2, 2, 3, 4};
    const auto place = static_cast<std::size_t>(category);
    return spread == AssetSpread::Allocation ? kAllocation[place] : kGroups[place];
}

std::array<int, AssetColumns> PercentagesOf(const ColumnAmounts& amounts) {
    std::array<int, AssetColumns> percentages{};
    const double total = std::accumulate(amounts.begin(), amounts.end(), 0.0);
    if (total == 0) return percentages;
    for (std::size_t i = 0; i < amounts.size(); ++i) {
        percentages[i] = RoundToInt(amounts[i] * 100 / total);
    }
    // What rounding leaves over goes to the last columns that are large enough not to show it.
    constexpr int kLarge = 10;
    // Amounts of 1, 1, 1, 0 and 0 give 33, 33, 33, 0 and 0, so 1 is missing. Going backwards, the
    // two zeros are passed over and the third column becomes 34. Each column moves by one at most.
    int missing = 100 - std::accumulate(percentages.begin(), percentages.end(), 0);
    for (std::size_t i = percentages.size(); i-- > 0 && missing != 0;) {
        if (percentages[i] <= kLarge) continue;
        const int step = missing > 0 ? 1 : -1;
        percentages[i] += step;
        missing -= step;
    }
    return percentages;
}

}  // namespace zintra
