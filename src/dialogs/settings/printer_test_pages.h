// Two pages that show what the printer in force makes of a report: the length of its lines, the
// fonts of its parts, and where its pages end.
#pragma once

#include "core/plan.h"
#include "platform/workbook/workbook.h"

namespace zintra {

Workbook MakeTestPages(Plan& plan);

}  // namespace zintra
