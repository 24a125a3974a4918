// A list of the kinds of data that have no button of their own.
#pragma once

#include <string>
#include <vector>

#include "dialogs/navigator_pages.h"
#include "platform/ui/workplace.h"

namespace zintra {

// Set types that the planner can fill and that no button of this style opens: those of the plan's
// state, or all others.
std::vector<int> KindsWithoutButton(const Plan& plan, Opens group, NavigatorStyle style);

// Its name there. Where two kinds have one name it says which of them is meant.
std::string ListedName(const Plan& plan, int setType);

// Shows them with the number of their sets. Returns the set type to open, 0 for none.
int ChooseKind(Workplace& work, Opens group, NavigatorStyle style);

}  // namespace zintra
