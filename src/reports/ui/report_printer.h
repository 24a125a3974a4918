// Reports go to the printer that the station is set up for, on the paper that was used last.
#pragma once

#include <QPrinter>

#include "platform/ui/sheet_print.h"
#include "platform/ui/workplace.h"

namespace zintra {

void ChoosePrinter(Workplace& work, QPrinter& printer);
// Size and orientation that the planner has chosen in one of the printer's own windows.
void RememberPaper(Workplace& work, const QPrinter& printer);

void TellNotPrinted(Workplace& work);

// Shows the pages, from where the planner prints them. Tells him when the printer refuses.
void PrintReportSheet(Workplace& work, const std::string& name, const SheetForPaper& sheetFor,
                      QPrinter& printer, QWidget* owner);

}  // namespace zintra
