// The planner chooses the chart of each graph in the report tree, and the type and format in which
// it is drawn. True when he changed something: reports in sight are to be made anew.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

bool EditGraphicOptions(Workplace& work);

}  // namespace zintra
