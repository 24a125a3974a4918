// The age up to which somebody is a dependent.
#pragma once

#include <optional>

namespace zintra {

inline constexpr int AlwaysDependent = 99;  // for the entire plan

// Asks for the age, beginning with this one; nothing when the planner gives up.
std::optional<int> AskDependentAge(int age);

}  // namespace zintra
