// The last age at which somebody is a dependent.
#pragma once

#include <optional>

namespace zintra {

inline constexpr int AlwaysDependent = 99;  // for the entire plan

// Asks from which age on he is none any more, beginning with the year after this one. Returns the
// last age as a dependent; nothing when the planner gives up.
std::optional<int> AskDependentAge(int age);

}  // namespace zintra
