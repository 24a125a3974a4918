// What the plan still lacks of the answers that every report rests on.
#pragma once

#include <string>
#include <vector>

#include "entry/findings.h"
#include "platform/ui/workplace.h"

namespace zintra {

struct MissingInput {
    int Line = 0;
    int EntryIndex = 0;
    Grade Weight = Grade::Informational;
    std::string Field;
    std::string Text;
};
std::vector<MissingInput> FindMissingInput(const Plan& plan);

// The input error report. Returns what the planner ticked to correct it now.
std::vector<MissingInput> ShowMissingInput(Workplace& work,
                                           const std::vector<MissingInput>& missing);

}  // namespace zintra
