// Leads the planner through a new plan, or through the answers that one still lacks.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

// Client data, taxes and dates, surplus cash and dependants, on three pages of one window. False
// when the planner gave up: the plan is then of no use.
bool RunNewPlanWizard(Workplace& work);

// Before the reports of a plan are shown: lists what is missing in these answers and lets the
// planner complete what he ticks. Shows nothing when nothing that matters is missing, or when the
// planner doesn't want to be told.
void CheckInput(Workplace& work);

}  // namespace zintra
