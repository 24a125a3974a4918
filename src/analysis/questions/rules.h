// The rules that find questions. Each looks at the plan as it stands in one scenario, computed.
//
// To add one, write a function that finds where the question arises and what is usually answered,
// declare it here and name it in the table of questions.cpp. What the planner has entered there,
// also a 0, is his answer. Each rule has rows in tests/analysis/questions_test.cpp.
#pragma once

#include <string>
#include <vector>

#include "engine/slips/entered_set.h"

namespace zintra {

struct Question {
    struct Entry {
        int Line = 0;
        int Row = 0;
        std::string Text;
    };

    Slip Asked;
    std::vector<Entry> Answer;  // the usual one, for the set that the question is about
};

using QuestionRule = std::vector<Question>(const Plan& plan);

// retirement_plans.cpp
QuestionRule AskAboutRollovers;

}  // namespace zintra
