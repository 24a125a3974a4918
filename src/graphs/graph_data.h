// What a report graph shows: the data file that a chart's script writes, items in quotes with
// commas between them. First come pairs of a keyword and its value, then DATA with the number of
// columns, the names of these, and the rows.
#pragma once

#include <string>
#include <string_view>

#include "platform/chart/chart.h"

namespace zintra {

struct GraphData {
    std::string Title;
    std::string BottomTitle;  // of the names; of a pie what all its slices are
    std::string LeftTitle;    // of the amounts
    std::string Type;         // "LINE", or the code of a style
    ChartData Values;
};

// Nobody could read a chart of more, and it would take long to draw.
inline constexpr int MostGraphRows = 1000;
inline constexpr int MostGraphColumns = 100;

// Raises RuntimeError, in the planner's words, when the content is no such file or is damaged.
// `name` is what messages call it.
GraphData ReadGraphData(std::string_view content, const std::string& name);
std::string WriteGraphData(const GraphData& graph);

}  // namespace zintra
