// The planner's own asset categories, 8 to 20, as the plan keeps them beside the seven built-in
// ones.
#pragma once

#include <string>

#include "core/plan.h"

namespace zintra {

namespace AssetCategoryNumber {
inline constexpr int FirstOwn = 8;
inline constexpr int Last = 20;  // assets that can't be sold: in no report, and never removed
}  // namespace AssetCategoryNumber

constexpr bool IsOwnCategory(int category) {
    return category >= AssetCategoryNumber::FirstOwn && category <= AssetCategoryNumber::Last;
}

struct OwnAssetCategory {
    std::string Name;      // of its line where the planner gave none
    bool IsNamed = false;  // by the planner
    int Group = 0;         // the built-in category that it is reported under, 2 to 5; 0 without one
};

OwnAssetCategory OwnCategory(const Plan& plan, int category);

// What the planner chose for an asset, or else the usual one of its kind, which also takes
// up what is in a category of his own that he has removed.
int AssetCategoryOf(const Plan& plan, int setType, int dsi);

// Of any line, without leading dots; the sums of the planner's categories have the names that he
// gave these.
std::string ShownLineName(const Plan& plan, int line);

// The recommended part of all assets in percent, of any category.
double TargetOf(const Plan& plan, int category);

}  // namespace zintra
