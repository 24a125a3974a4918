// The value column of the input form.
#pragma once

#include <string>
#include <vector>

#include "core/loaded_set.h"
#include "core/tables/window_layouts.h"

namespace zintra {

// The text of each row of the item's window, from its first label on: the value in the form of its
// field, or the entry where the field holds text.
std::vector<std::string> GridValues(const LoadedSet& set, int item, const WindowLabels& labels);

}  // namespace zintra
