// The input error report: what the plan still lacks of the answers that every report rests on.
#pragma once

#include "engine/input_checks.h"
#include "platform/ui/workplace.h"

namespace zintra {

// Before the reports of a plan are shown: lists the questions without an answer and lets the
// planner complete those that he ticks. Shows nothing when all are answered, or when he doesn't
// want to be told.
void CheckInput(Workplace& work);

void ShowMissingInput(Workplace& work, const std::vector<MissingInput>& missing);

}  // namespace zintra
