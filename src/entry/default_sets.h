// Data sets that a plan gets without the planner typing them. Each takes the set opened for it;
// the caller then has it consolidated.
#pragma once

#include "core/loaded_set.h"

namespace zintra {

// The kind of will that a couple or a single person has unless the planner chose another.
const char* UsualWill(bool couple);
// Planning information (type 239) of a new plan: discount rate, usual owner, kind of will.
void S239Default(LoadedSet& set);
// Cash on hand (type 180), wanted as soon as excess cash is invested.
void S180Default(LoadedSet& set);

}  // namespace zintra
