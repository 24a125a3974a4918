// The window in which the planner sets how the reports of the open plan are printed.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

// Whether he pressed OK: reports in sight have to be made anew then. Without an open plan he sets
// what new plans begin with.
bool EditReportOptions(Workplace& work, bool planIsOpen = true);

}  // namespace zintra
