// The data input report: every data set of the current profile with all that was entered for it.
#pragma once

#include "reports/report_run.h"

namespace zintra {

void PrintDataInput(ReportRun& run);

}  // namespace zintra
