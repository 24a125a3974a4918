// The sheet of a report. The report's text says by its tags what each row is; the sheet gives it
// the place, the look and the room that a reader expects.
#pragma once

#include "core/station/printer_definition.h"
#include "platform/workbook/sheet.h"
#include "reports/report_colours.h"
#include "reports/report_text.h"

namespace zintra {

// Captions become texts, figures numbers that are shown as the text has them.
void LoadReportIntoSheet(Sheet& sheet, const ReportText& report);

// Fonts, colours and number formats.
void FormatReportSheet(Sheet& sheet, const ReportText& report, const ReportColours& colours,
                       const PrinterDefinition& printer);

}  // namespace zintra
