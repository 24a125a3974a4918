// The data input report: what the planner entered, set by set.
#pragma once

#include "reports/report_run.h"

namespace zintra {

void PrintDataInput(ReportRun& run);

}  // namespace zintra
