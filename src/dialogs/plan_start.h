// How a new plan begins: with the wizard, with the windows that it consists of, or empty.
#pragma once

#include <optional>

#include "platform/files.h"
#include "platform/ui/workplace.h"

namespace zintra {

enum class PlanStart { Wizard, Windows, Empty };
// The wizard when the planner always wants it; asks otherwise. Nothing when he wants no new plan
// after all.
std::optional<PlanStart> AskForPlanStart(Files& files);

// False when the planner gave up: the plan is then of no use.
bool StartNewPlan(Workplace& work, PlanStart start);

}  // namespace zintra
