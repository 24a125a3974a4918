// Asks how much of a data set to delete.
#pragma once

#include <optional>

#include "entry/entry_deletion.h"

namespace zintra {

// Nothing when the planner cancels. Set types that hold a single item offer no subset, except in a
// scenario, where all its entries give way to the common ones while the set stays.
std::optional<DeletionScope> AskDeletionScope(int setType, bool givesWay);

}  // namespace zintra
