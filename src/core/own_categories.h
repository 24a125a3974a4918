// The planner's own asset categories, 8 to 20, as the plan keeps them beside the seven built-in
// ones.
#pragma once

#include <string>

#include "core/plan.h"

namespace zintra {

namespace AssetCategoryNumber {
inline constexpr int FirstOwn = 8;
inline constexpr int Last = 20;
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

// Of any line, without leading dots; the sums of the planner's categories have the names that he
// gave these.
std::string ShownLineName(const Plan& plan, int line);

// The recommended part of all assets in percent, of any category.
double TargetOf(const Plan& plan, int category);

}  // namespace zintra
