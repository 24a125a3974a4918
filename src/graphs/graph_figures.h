// The figures behind a graph as a sheet: a planner looks at them, takes them to other programs and
// tries others. The first row names the columns, the first column the rows.
#pragma once

#include <string>

#include "graphs/graph_data.h"
#include "platform/workbook/sheet.h"

namespace zintra {

Sheet FiguresOf(const GraphData& graph);

// The graph with the figures of the sheet, as many as a graph can have. Empty rows and columns are
// left out, and where there is no amount the graph has a gap. A sum that the title under a pie
// tells is made anew.
GraphData WithFigures(GraphData graph, const Sheet& figures);

// The first cell, from the top, that should hold an amount and holds another text; "" for none.
std::string TextAmongFigures(const Sheet& figures);

}  // namespace zintra
