// The text at the foot of printed pages, as the planner writes it.
#pragma once

#include <string>

#include "platform/ui/workplace.h"

namespace zintra {

// `name` is that of a file among the station's own or the program's. One that ships with the
// program stays: the station gets its own. Whether the text has changed.
bool EditFootnotes(Workplace& work, const std::string& name);

}  // namespace zintra
