// The data input reports: a statement of what the household has, earns and spends, and a list of
// all that was entered.
#pragma once

#include "reports/report_run.h"

namespace zintra {

void PrintDataInput(ReportRun& run);

}  // namespace zintra
