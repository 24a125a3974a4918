// The workbook of a finished report: a window shows it, a printer prints it, a file keeps it.
#pragma once

#include <optional>

#include "platform/workbook/workbook.h"
#include "reports/report_run.h"

namespace zintra {

// Runs a report of the current profile and lays it out. Nothing comes back when there is nothing to
// show: the planner has then been told why. Raises RuntimeError as ProduceReport does.
std::optional<Workbook> LoadReportBook(Plan& plan, ComputationResults& results,
                                       const ReportRequest& request);

// A report text as a book with one sheet, in the station's report colours and for its printer.
Workbook MakeReportBook(Plan& plan, const ReportText& report);

// A book that was shown stays in the work folder, with what the planner has changed in it, until
// the plan is computed again. `entry` is the place of the report in the catalogue.
std::optional<Workbook> FindCachedBook(Station& station, int entry);
void KeepCachedBook(Station& station, int entry, const Workbook& book);
void DeleteCachedBooks(Station& station);

}  // namespace zintra
