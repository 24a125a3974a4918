// Asks how much of a data set to delete.
#pragma once

#include <optional>

#include "entry/entry_deletion.h"

namespace zintra {

// Nothing when the planner cancels. Set types that hold a single item offer no subset.
std::optional<DeletionScope> AskDeletionScope(int setType);

}  // namespace zintra
