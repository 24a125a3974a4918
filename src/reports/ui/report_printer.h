// Reports go to the printer that the station is set up for, on the paper that was used last.
#pragma once

#include <QPrinter>

#include "platform/ui/sheet_print.h"
#include "platform/ui/workplace.h"

namespace zintra {

void ChoosePrinter(Workplace& work, QPrinter& printer);
// What the planner has changed in a window of the printer itself is for all reports from now on.
void RememberPaper(Workplace& work, const QPageLayout& before, const QPageLayout& chosen);

void TellNotPrinted(Workplace& work);

// Shows the pages, from where the planner prints them. Tells him when the printer refuses. Paper
// that he turns there is turned for this print.
void PrintReportSheet(Workplace& work, const std::string& name, const SheetsForPaper& sheetsFor,
                      QPrinter& printer, QWidget* owner);

}  // namespace zintra
