// The charts that planners can choose for a graph: scripts in the folder Graphs, known by their
// names without extension. The planner's own ones lie in the work folder.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files.h"

namespace zintra {

inline constexpr std::string_view ChartExtension = ".chx";

// Names stand between the commas of graph assignments and lead to files of these folders only.
bool IsChartName(std::string_view name);

// The planner's own chart and the shipped one of that name, as far as there are.
std::vector<Path> FindCharts(const Files& disk, std::string_view name);
// Where the planner's own chart of that name belongs.
Path OwnChart(const Files& disk, std::string_view name);

// Whether the script makes the data of a graph.
bool MakesGraph(std::string_view script);
// The style that its author chose; nothing when that isn't known before it runs.
std::optional<int> StyleOfScript(std::string_view script);

}  // namespace zintra
