// What a household owns at one time, holding by holding: whose each one is, what kind of asset it
// is and how much risk it bears.
#pragma once

#include <array>
#include <vector>

#include "core/household.h"
#include "core/plan.h"

namespace zintra {

enum class OwnerGroup { Client, Spouse, Joint, Community, Trust };

struct Holding {
    int SetLine = 0;   // of the balance; 0 for cash that no data set describes
    double Value = 0;  // whole dollars
    OwnerGroup Owner = OwnerGroup::Client;
    int Category = 0;  // 1 to 20, see Line::CashAndEquivalents and the lines behind it
    int Risk = 0;      // 1 safe to 5 extremely high, 0 none
    int SetType = 0;
};

// Whose the plan's cash is: that of the opening balance, and without one a couple's on a joint
// return.
Ownership OwnershipOfCash(const Plan& plan, int yearIndex);

// Who owns alone what a couple had once the other one has died; Nobody while both live, and for
// whom there is nobody to leave it to.
Person SurvivorOf(const Plan& plan, int yearIndex);

// The holdings of a line with the balances of assets, or what the data sets of another input line
// hold, in their order. Cash is a single one.
std::vector<Holding> HoldingsOn(const Plan& plan, int line, int yearIndex);

// --- Over columns -------------------------------------------------------------------------------

inline constexpr int AssetColumns = 5;
using ColumnAmounts = std::array<double, AssetColumns>;

enum class AssetSpread { Allocation, Owner, Group, Risk };

// The column of a holding, from 0; -1 for one that the spread leaves out.
int ColumnOf(const Plan& plan, const Holding& holding, AssetSpread spread);

// Whole percentages that add up to 100; all 0 without a total.
std::array<int, AssetColumns> PercentagesOf(const ColumnAmounts& amounts);

}  // namespace zintra
