// The window in which the planner keeps the station's printer configurations: fonts, lines and
// margins of printed reports.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

// Whether he pressed OK: reports in sight have to be made anew then. Test pages need an open plan.
bool EditPrinterOptions(Workplace& work, bool planIsOpen);

}  // namespace zintra
