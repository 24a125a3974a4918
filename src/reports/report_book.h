// The workbook of a finished report: a window shows it, a printer prints it, a file keeps it.
#pragma once

#include <optional>

#include "platform/workbook/workbook.h"
#include "reports/report_run.h"

namespace zintra {

// A report text as a book with one sheet, in the station's report colours and for its printer. The
// sheet is named after the report.
Workbook MakeReportBook(Plan& plan, const ReportRequest& request, const ReportText& report);

// Runs a report that comes out as a sheet. Nothing comes back, and RuntimeError is raised, where
// ProduceReport does so.
std::optional<Workbook> LoadReportBook(Plan& plan, ComputationResults& results,
                                       const ReportRequest& request);

// The same report for paper: tables of different kinds stand on sheets of their own.
std::vector<Sheet> LoadReportPages(Plan& plan, ComputationResults& results,
                                   const ReportRequest& request);

// A book that was shown stays in the work folder, with what the planner has changed in it, until
// the plan is computed again. `entry` is the place of the report in the catalogue.
std::optional<Workbook> FindCachedBook(Station& station, int entry);
void KeepCachedBook(Station& station, int entry, const Workbook& book);
void ForgetCachedBook(Station& station, int entry);
void DeleteCachedBooks(Station& station);

}  // namespace zintra
