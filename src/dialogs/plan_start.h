// How a new plan begins: with the wizard, with the windows that it consists of, or empty.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

// Starts the wizard when the planner always wants it, and asks otherwise. False when the planner
// gave up: the plan is then of no use.
bool StartNewPlan(Workplace& work);

}  // namespace zintra
