// Reports go to the printer that the station is set up for.
#pragma once

#include <QPrinter>

#include "platform/ui/workplace.h"
#include "platform/workbook/sheet.h"

namespace zintra {

void ChoosePrinter(Workplace& work, QPrinter& printer);
// Shows the pages, from where the planner prints them. Tells him when the printer refuses.
void PrintReportSheet(Workplace& work, const Sheet& sheet, QPrinter& printer, QWidget* owner);

}  // namespace zintra
