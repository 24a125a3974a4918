// Gives the columns of a styled report sheet their widths, long texts their lines, and each page of
// the report a page of paper.
#pragma once

#include "core/printer_definition.h"
#include "platform/workbook/sheet.h"
#include "reports/report_text.h"

namespace zintra {

void FitReportSheet(Sheet& sheet, const ReportText& report, const PrinterDefinition& printer);

}  // namespace zintra
