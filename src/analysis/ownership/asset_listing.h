// Every holding under its asset category, with what the planner recommends.
#pragma once

#include <string>
#include <vector>

#include "analysis/ownership/asset_holdings.h"

namespace zintra {

struct ListedCategory {
    int Number = 0;                      // 1 to 7, or one of the planner's own
    std::string Name = {};               // of an own one
    double Total = 0;                    // whole dollars
    double Target = 0;                   // percent of all listed assets
    std::vector<Holding> Holdings = {};  // without those that are worth nothing
};

struct AssetListing {
    // With tax refunds due, which belong to no category.
    double TotalAssets = 0;
    // Each built-in category, followed by the planner's own that are reported under it.
    std::vector<ListedCategory> Categories;
};

// The planner's own categories without a group are left out and don't count. With `folded`, own
// categories are part of the one that they are reported under.
AssetListing ListAssets(const Plan& plan, int yearIndex, bool folded);

}  // namespace zintra
