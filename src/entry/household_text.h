// A household written as a text: every data set with the entries as a planner types them.
//
//   plan  2017  50                                  first year and number of years
//   26  Joint Checking                              a set: type and title
//       26  Balance at Start of Plan  9500          line of the item, caption of the row, entry
//       300 Owner (Code)  2
//
// Fields are separated by tabs, the lines of an entry begin with one; "#" begins a comment. What
// the input form enters by itself (entry_defaults.h) has to stand there too, such as the method
// without which a rental home isn't depreciated.
#pragma once

#include <string_view>

#include "core/plan.h"

namespace zintra {

// Empties the plan and enters the household; its sets are left flagged for consolidation. Raises
// BadFileContent with the line and the problem.
void EnterHousehold(Plan& plan, std::string_view text);

}  // namespace zintra
