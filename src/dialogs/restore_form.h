#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

// Lets the planner take back what he entered in the what-if scenarios. Returns whether the plan
// changed. Only from the base plan; the planner is told otherwise.
bool RestoreScenarios(Workplace& work);

}  // namespace zintra
