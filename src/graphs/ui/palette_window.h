// The window that sets the colours, patterns and marks of the first sixteen series of all charts.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

void ConfigurePalette(Workplace& work);

}  // namespace zintra
