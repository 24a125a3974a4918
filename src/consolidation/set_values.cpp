/*
 * Works on the set that a SetWork holds: its items are read and overwritten in place, while
 * results are added to what is already there. The rows are year indexes, with 1 for the first plan
 * year and 0 for what precedes it. Several steps depend on the profile, because a what-if profile
 * can fall back on values or titles of the base plan. Where a gain is worked out from other items,
 * those have to be final before the call.
 */
#include "consolidation/set_values.h"

#include <algorithm>
#include <cmath>

#include "consolidation/cost_at_death.h"
#include "core/names.h"
#include "core/retirement_terms.h"
#include "platform/number.h"

namespace zintra {

// --- Entries ----------------------------------------------------------------------------------

FilledEntries OwnEntries(const SetWork& work, int item) {
    return FilledEntries(work.Set.ItemTexts[item]);
}

FilledEntries AllEntries(const SetWork& work, int item) {
    return work.Set.AllEntries(item);
}

void ClearYearsWithoutEntry(SetWork& work, int item, int firstYear) {
    if (!work.WhatIf()) return;
    const FilledEntries entered = OwnEntries(work, item);
    // An event before the plan can give a negative index, but the rows begin at 0.
    for (int year = MaxInt(firstYear, 0); year <= work.PlanYears(); ++year) {
        if (!entered[year]) work.Item(item, year) = 0;
    }
}

void EndWithEarnings(SetWork& work, int item, Person person) {
    ClearYearsWithoutEntry(work, item, work.EarningsEnd(person));
}

// --- Owners -----------------------------------------------------------------------------------

Ownership OwnershipOf(const SetWork& work) {
    return OwnershipOfCode(work.Household, work.Characteristic(CharacteristicsField::Owner));
}

// The pair is sorted, so deaths in years 31 and 24 give {24, 31}. A single owner's death fills
// both places, which lets callers take the second as the last death without asking how many owners
// there are.
std::pair<int, int> GetDeathsOfOwners(const Plan& plan, const Ownership& owner) {
    const int death = DeathOf(plan, owner.Earner);
    if (!owner.IsShared()) return {death, death};
    return std::minmax({death, DeathOf(plan, OtherOf(owner.Earner))});
}

std::pair<int, int> GetDeathsOfOwners(const SetWork& work) {
    return GetDeathsOfOwners(work.Household, OwnershipOf(work));
}

int GetDeathOfOwner(const SetWork& work) {
    return GetDeathsOfOwners(work).second;
}

// --- Amounts ----------------------------------------------------------------------------------

double ExpandPerUnitAmount(double value, double count) {
    // With a count of 100, an entry of 5 and one of -500 both give 500.
    return value < 0 ? -value : value * count;
}

double DropRounding(double gain) {
    return std::abs(gain) < 0.01 ? 0 : gain;
}

double GetItemFraction(const SetWork& work, int yearIndex) {
    return work.Item(0, yearIndex) / 100;
}

double SmallBusinessPreference(int calendarYear) {
    if (calendarYear >= 2003) return 0.07;
    return calendarYear >= 1998 ? 0.42 : 0.5;
}

void AddSmallBusinessGain(SetWork& work, std::span<const double> gain, int taxedSlot,
                          int preferenceSlot) {
    for (int year = 1; year <= work.PlanYears(); ++year) {
        const double amount = gain[static_cast<std::size_t>(year)];
        // Both amounts are rounded from the same unrounded half: a gain of 1001 in 2005 adds 501
        // to the taxed slot and 35 (500.5 * 0.07) to the preference.
        work.Result(taxedSlot, year) += RoundHalfUp(amount * 0.5);
        const double preference = SmallBusinessPreference(work.Household.CalendarYear(year));
        work.Result(preferenceSlot, year) += RoundHalfUp(amount * 0.5 * preference);
    }
}

// --- Sale of a home ---------------------------------------------------------------------------

void TakeGainOfHeirs(SetWork& work) {
    constexpr int kPrice = 5;
    const int gainItem = work.Set.SetType() == Line::Residence ? 6 : 10;
    const auto& layout = work.Set.ItemLayout;
    if (!work.WhatIf() || layout[kPrice].Line != Line::SaleOfAssets) return;  // a business
    const Plan& plan = work.Household;
    const int common = plan.FindSetLine(Profile::CommonData, layout[gainItem].Line, work.Set.Dsi);
    if (common == 0) return;
    for (int year = 1; year <= work.PlanYears(); ++year) {
        // The gain comes from the base plan's set line, the price from the current profile. A gain
        // entered in the what-if itself wins and is left alone.
        const double gain = plan.GetSetLineValue(common, year);
        const double price = work.Item(kPrice, year);
        if (gain <= 0 || price <= 0 || HasOwnEntry(work, gainItem, year)) continue;
        // Nobody deducts a loss on what he has used himself.
        work.Item(gainItem, year) =
            NotNegative(price - CostToHeirs(price - gain, InheritedParts(work, year)));
    }
}

// Reads the gain from item 6, which TakeGainOfHeirs can rewrite for a residence, so that has to
// run first where both are used.
void ComputeSaleGainExclusion(SetWork& work) {
    constexpr int kGain = 6;
    constexpr int kTaxableGain = 10;
    constexpr int kReductions = 11;

    const int saleYear = RoundToInt(work.Characteristic(CharacteristicsField::SaleYear));
    // A sale in 2020 in a plan that begins in 2017 has index 4. Without a sale year the index
    // falls below 1 and nothing is written.
    const int year = saleYear - work.Household.FirstPlanYear() + 1;
    if (year < 1 || year > work.LastYear()) return;

    double reductions = 0;
    for (int y = 0; y <= year; ++y) {
        // Reductions of all years up to the sale count, index 0 included. The running sum is
        // rounded at each step, so three reductions of 0.4 add up to 0.
        reductions = std::nearbyint(reductions + work.Item(kReductions, y));
    }
    const double gain = std::nearbyint(work.Item(kGain, year)) - reductions;

    const bool joint = StatusIn(work.Household, year) == FilingStatus::Joint;
    // The filing status in the year of the sale sets the limit: a joint gain of 600000 leaves
    // 100000 taxable. A loss is smaller than either limit and cancels itself out to 0.
    work.Item(kTaxableGain, year) = gain - SmallerOf(gain, joint ? 500000 : 250000);
}

// --- Linked sets ------------------------------------------------------------------------------

void MarkLinkedRetirementSet(Plan& plan, int dsi) {
    const int setLine = FindRetirementPlan(plan, dsi);
    if (setLine != 0) plan.FlagForReconsolidation(setLine);
}

// --- Notices ----------------------------------------------------------------------------------

void NoticeOf(const SetWork& work, const std::string& text, const std::string& boxTitle) {
    const LoadedSet& set = work.Set;
    std::string title = GetEntryText(set.ItemTexts[0], EntryTexts::First);
    // A what-if set without a title of its own goes by that of the base plan. If both are empty,
    // the notice names just the kind of set.
    if (title.empty()) title = GetEntryText(set.CommonItemTexts[0], EntryTexts::First);
    const std::string kind = GetSetTypeShortName(work.Household, set.SetType());
    work.Run.Notice((title.empty() ? kind : kind + ": " + title) + "\r\n" + text, boxTitle);
}

}  // namespace zintra
