// What data sets are called where several of their lines stand in one group of a report.
#pragma once

#include <span>
#include <string>

#include "reports/report_run.h"

namespace zintra {

// The title of a data set. Where another of these lines shows the same set as something else, what
// it is on its own line follows: "Farm Equipment: Sale". `years` are the indexes of those that the
// report shows.
std::string CaptionInGroup(const ReportRun& run, int setLine, std::span<const int> group,
                           std::span<const int> years);

}  // namespace zintra
