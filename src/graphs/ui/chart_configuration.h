// The window from which the planner changes how each type of chart looks.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

void ConfigureCharts(Workplace& work);

}  // namespace zintra
