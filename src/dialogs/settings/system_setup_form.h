// The window in which the planner sets the program up for his office.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

enum class SetupOpenedFrom {
    FirstStart,  // suggests the word processor that is on this computer
    PlanList,    // no plan is open yet
    MainWindow,
};

// Whether he pressed OK: the open plan then has to be shown anew. It may begin in another year, if
// the planner agreed to that.
bool EditSystemSetup(Workplace& work, SetupOpenedFrom place, bool planIsOpen = false);

}  // namespace zintra
