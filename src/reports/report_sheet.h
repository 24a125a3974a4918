// Lays out the sheet of a report: what each row is, the report's text says by its tags.
#pragma once

#include "core/printer_definition.h"
#include "platform/workbook/sheet.h"
#include "reports/report_colours.h"
#include "reports/report_text.h"

namespace zintra {

// Captions become texts, figures numbers that are shown as the report has them.
void LoadReportIntoSheet(Sheet& sheet, const ReportText& report);

// Fonts, colours, number formats and column widths.
void FormatReportSheet(Sheet& sheet, const ReportText& report, const ReportColours& colours,
                       const PrinterDefinition& printer);

// How a report is shown and printed: each page of the text on a page of paper.
void SetSheetPrintOptions(Sheet& sheet, const ReportText& report, const PrinterDefinition& printer);

}  // namespace zintra
