// A list of the kinds of data that have no button of their own.
#pragma once

#include <span>
#include <vector>

#include "dialogs/navigator_pages.h"
#include "platform/ui/workplace.h"

namespace zintra {

// Set types that the planner can fill and that no button of these pages opens: those of the plan's
// state, or all others.
std::vector<int> KindsWithoutButton(const Plan& plan, Opens group,
                                    std::span<const NavigatorPage> pages);

// Shows them with the number of their sets. Returns the set type to open, 0 for none.
int ChooseKind(Workplace& work, Opens group, std::span<const NavigatorPage> pages);

}  // namespace zintra
