// The reports that their format files describe: the financial profile reports, and those that
// analyse the data sets of a kind.
#pragma once

#include <string>

#include "reports/report_run.h"

namespace zintra {

inline constexpr int AllProfileReports = 7;  // the number that stands for all of them

bool IsProfileReport(int number);
void PrintProfileReport(ReportRun& run);
void PrintDataSetReport(ReportRun& run);

// Why there is no such report of the plan's data sets; empty when there is one.
std::string DataSetReportRefusal(const Plan& plan, int number);

}  // namespace zintra
