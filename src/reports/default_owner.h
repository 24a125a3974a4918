// A line below the reports on who owns what: planners leave the owner of most items open, and these
// all count as one person's.
#pragma once

#include "reports/report_run.h"

namespace zintra {

// For a couple with such assets in that year.
void TellDefaultOwner(ReportRun& run, int yearIndex);

}  // namespace zintra
