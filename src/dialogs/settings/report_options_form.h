// The window in which the planner sets how the reports of the open plan are printed.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

// Whether he pressed OK: reports in sight have to be made anew then.
bool EditReportOptions(Workplace& work);

}  // namespace zintra
