// Leads the planner through a new plan, or through the answers that one still lacks.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

// Client data, taxes and dates, surplus cash and dependants, on three pages of one window. False
// when the planner gave up: the plan is then of no use.
bool RunNewPlanWizard(Workplace& work);

// The questions about taxes and dates in a window of their own, for a plan that knows its names.
bool RunHorizonStep(Workplace& work);
// Surplus cash and dependants in the same way. Who gives up leaves them out.
void RunDependantsStep(Workplace& work);

}  // namespace zintra
