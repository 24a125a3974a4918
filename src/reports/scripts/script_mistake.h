// What is wrong with a text that a planner wrote: a report script or a letter.
#pragma once

#include <compare>
#include <string>
#include <vector>

#include "platform/error.h"

namespace zintra {

struct TextPlace {
    int Line = 0;  // from 1
    int Column = 0;
    auto operator<=>(const TextPlace&) const = default;
};

struct ScriptMistake {
    std::string File;
    TextPlace Place;
    std::string Text;  // what was expected
    bool operator==(const ScriptMistake&) const = default;
};

// "Fees.rsp, line 3, column 12: left paren expected"
std::string DescribeMistake(const ScriptMistake& mistake);
// A line for each, as many as fit in a box.
std::string DescribeMistakes(const std::vector<ScriptMistake>& mistakes);

// For a name that is neither a variable nor a constant where it stands.
std::string UnknownName(const std::string& name);

// Ends the work on an expression; whoever reads the text around it makes a ScriptMistake of it.
class ScriptProblem : public RuntimeError {
  public:
    ScriptProblem(int column, const std::string& text)
        : RuntimeError(ErrorNumber::InvalidCall, text), Column(column) {}
    const int Column;  // in the line
};

}  // namespace zintra
