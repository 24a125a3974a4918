// The sheet of a flowchart: boxes of a caption and an amount, and the lines between them.
//
// The column of its tags is a code. That of a box is 10 x its first column + the rows that follow
// the tagged one; a box has two columns. Boxes one below the other are connected. An arrow's column
// tells where its head stands: two rows with slashes, or one for an arrow that points down. A line
// leads to it from the box beside or above.
#pragma once

#include "platform/workbook/sheet.h"
#include "reports/report_text.h"

namespace zintra {

inline constexpr std::string_view FlowchartStyle = "2";

void StyleFlowchart(Sheet& sheet, const ReportText& report);

// Widths in which every text and amount has its room, and which fill the page where that is wider.
// All in points; returns the sum.
double FitFlowchartColumns(Sheet& sheet, const ReportText& report, double page);

}  // namespace zintra
