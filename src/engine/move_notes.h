// What a planner should look at once a plan begins later: entries of scenarios that then meet
// another household than they were made for.
#pragma once

#include <string>
#include <vector>

#include "core/plan.h"

namespace zintra {

// Each with its scenario: sales that haven't happened or have happened already, and assets that the
// scenario alone has which the household begins with.
std::vector<std::string> NotesOnMove(const Plan& plan, int firstYear);

}  // namespace zintra
