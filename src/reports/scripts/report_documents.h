// Reports inside letters: with word processor output chosen in the report options, the values
// REPORT1 to REPORT12 of a letter name the first reports of the report tree.
//
//   {IF REPORT2}{INCLUDE {REPORT2}}{ENDIF}
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "reports/report_run.h"
#include "reports/scripts/letter.h"

namespace zintra {

// The report with that number, from 1; "" when the plan has no such report, or reports aren't
// wanted.
std::string NameOfReportDocument(const Plan& plan, int number);

// The pages of the report that has this name. Nothing when no report has it, or when there is
// nothing to show.
std::optional<Letter> MakeReportDocument(ReportRun& run, std::string_view name);

// Into the work folder, for word processors that include the reports by themselves.
void WriteReportDocuments(ReportRun& run);

}  // namespace zintra
