// The input form's check of a set that the planner leaves.
#pragma once

#include <string>

#include "core/loaded_set.h"

namespace zintra {

// Tells the planner and the plan log what is missing or unusual in the set, as far as the setup
// wants it. Returns whether something has to be corrected.
bool CheckFields(const LoadedSet& set, const std::string& title);

}  // namespace zintra
