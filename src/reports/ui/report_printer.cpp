#include "reports/ui/report_printer.h"

#include <QPrinterInfo>

#include "core/station.h"
#include "platform/ui/screen.h"
#include "platform/ui/sheet_print.h"

namespace zintra {

void ChoosePrinter(Workplace& work, QPrinter& printer) {
    const QPrinterInfo chosen =
        QPrinterInfo::printerInfo(Shown(work.Station.CurrentPrinter.DeviceName));
    if (!chosen.isNull()) printer.setPrinterName(chosen.printerName());
    // A PDF file has no paper of its own.
    if (printer.outputFormat() == QPrinter::PdfFormat) {
        printer.setPageSize(QPageSize(QPageSize::Letter));
    }
}

void PrintReportSheet(Workplace& work, const Sheet& sheet, QPrinter& printer, QWidget* owner) {
    if (PreviewSheet(sheet, sheet.Name, printer, owner)) return;
    work.Station.Planner().Show(
        "The report couldn't be printed. Check the printer, or the folder of the PDF file.",
        "Print Report", Icon::Warning);
}

}  // namespace zintra
