// Gives the columns of a styled report sheet their widths, long texts their lines, and each page of
// the report a page of paper.
#pragma once

#include "core/station/printer_definition.h"
#include "platform/workbook/sheet.h"
#include "reports/report_text.h"

namespace zintra {

// So many lines fit on a page in print that is nearly as large as the planner has set it, or as
// small as so many columns of figures make it.
int LinesOnPaper(const PrinterDefinition& printer, int columns);

void FitReportSheet(Sheet& sheet, const ReportText& report, const PrinterDefinition& printer);

// Puts a report below what a sheet holds; each of its pages still fits on one of paper.
void AppendReportSheet(Sheet& sheet, const Sheet& report);

// Makes columns wider and rows higher where cells that have got another look need it, and the print
// smaller by as much.
void FitCells(Sheet& sheet, const CellRange& changed);

}  // namespace zintra
