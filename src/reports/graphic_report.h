// The graphic reports: the plan as charts.
#pragma once

#include "reports/report_run.h"

namespace zintra {

inline constexpr int GraphicReportCount = 21;

// A report graph has a script, which collects its data from the plan, and a style; the station's
// graph assignment names both. A script of the planner's with mistakes gives way to the shipped
// one, and he is told. Raises RuntimeError with the reason when there is no chart.
ReportContent MakeGraphicReport(ReportRun& run);

}  // namespace zintra
