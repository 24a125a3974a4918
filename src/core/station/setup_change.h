// Changes of the setup that a planner makes in a window.
#pragma once

#include <functional>

#include "core/station/station.h"

namespace zintra {

// Changes the setup file and then the setup of this program. What another running program has
// written meanwhile stays in the file. Raises the error when the file can't be written; nothing has
// changed then.
void ChangeSetup(Station& station, const std::function<void(Setup&)>& change);

}  // namespace zintra
