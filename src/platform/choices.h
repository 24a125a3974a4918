// Choices as lists offer them: names, or codes with names such as "041--New Jersey:Res".
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace zintra {

// The first choice from a place on, and around the end, whose code or name begins with what was
// typed; -1 without one. A whole code comes first, also without its leading zeros. Where states are
// to choose from, name or abbreviation finds a state alone, and one without an income tax "None".
int FindChoice(const std::vector<std::string>& choices, std::string_view typed, int from = 0);

// The choice whose name was typed in place of its code, in full or as far as it tells it from all
// others; -1 when it is none, or could be several.
int FindNamedChoice(const std::vector<std::string>& choices, std::string_view typed);

}  // namespace zintra
