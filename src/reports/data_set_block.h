// The data sets of a type with their lines, each analysed as an investment.
#pragma once

#include "reports/report_format.h"
#include "reports/report_run.h"

namespace zintra {

// Reads its set types and lines from the format, behind the code that begins the block. False when
// nothing was held in the years of the page.
bool PrintDataSetBlock(ReportRun& run, ReportFormat& format);

}  // namespace zintra
