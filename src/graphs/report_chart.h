// Draws the data of a report graph the way that its assignment and the planner's settings ask for.
#pragma once

#include <string>

#include "core/station/graph_assignment.h"
#include "graphs/chart_formats.h"
#include "graphs/chart_settings.h"
#include "graphs/graph_data.h"

namespace zintra {

// Who made a graph of the plan, for whom and when: stands above it on paper.
struct GraphHeading {
    std::string Firm;
    std::string Clients;
    std::string Date;
};

// What a report shows as a chart.
struct ReportGraph {
    std::string Id;  // three digits, by which its assignment is found
    GraphData Data;
    Chart Drawn;
    GraphHeading Heading = {};  // empty for graphs from a file
};

// Large amounts are drawn in thousands or millions, which the axis then says. Pies have a series
// for each slice that isn't 0, all others one for each column. Without an assignment the chart is
// of the type that its data name. Raises RuntimeError for a type that there isn't.
Chart MakeReportChart(const GraphData& data, const GraphAssignment* assignment,
                      const ChartFormats& formats, const ChartSettings& settings);

// False: the chart would be an empty frame.
bool HasAmounts(const ChartData& data);
inline constexpr const char* NothingToShow =
    "There is nothing to show: all amounts of this graph are 0.";

// What the chart made of these data can't show of them, in the planner's words. Empty when it shows
// all.
std::string AmountsLeftOut(const Chart& chart, const GraphData& data);

}  // namespace zintra
