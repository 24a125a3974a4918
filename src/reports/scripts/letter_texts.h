// The letter texts that a plan lists under Letter Text Files: up to ten parts of the planner's own,
// and the main text, which the plan or the station can name.
#pragma once

#include <string>

#include "core/plan.h"

namespace zintra {

// How the values of a letter name a file. Other word processors look for it by its whole path.
std::string NameInLetter(const Station& station, const Path& file);

// The name of the file, or "" when the plan names none or it isn't there: the planner is told then.
std::string FindOwnText(const Plan& plan, int number);
// Raises RuntimeError when there is no such file.
std::string FindMainText(const Plan& plan);

}  // namespace zintra
