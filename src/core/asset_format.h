// What a new plan knows of its asset categories and of the reports about them.
#pragma once

#include <array>
#include <string>
#include <string_view>

namespace zintra {

// The strings of a plan, by their number: 0 to 6 the target percents of the built-in categories,
// 7 to 19 those of the planner's own, 20 to 32 their names, 33 to 45 the built-in categories that
// they are reported under, 46 to 48 settings of the reports.
using AssetFormat = std::array<std::string, 49>;

namespace PlanString {
inline constexpr int OwnNames = 20;
inline constexpr int OwnGroups = 33;
inline constexpr int SecondLayout = 46;  // 1: the asset groups under headings
inline constexpr int ReportYear = 47;    // of the characteristics reports, 0 for the plan's start
}  // namespace PlanString

// Raises RuntimeError when an item is missing.
AssetFormat ReadAssetFormat(std::string_view content);

}  // namespace zintra
