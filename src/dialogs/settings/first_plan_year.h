// The year in which the open plan begins.
#pragma once

#include <string>

#include "core/plan.h"
#include "platform/ui/workplace.h"

namespace zintra {

// Asks whether the plan should begin in this year, and tells what becomes of its entries.
std::string QuestionAboutFirstYear(const Plan& plan, int year);
// Tells the planner when it can't: the plan then is as it was.
void BeginPlanIn(Workplace& work, int year);

int YearOfPlanningDate(const Plan& plan);  // 0 without one
// Once the planner has entered a planning date in another year, he is asked whether the plan should
// begin there too, if new plans can.
void FollowPlanningDate(Workplace& work, int yearBefore);

}  // namespace zintra
