/*
 * Words mistakes for the planner, one line for each, with a limit on how many a message lists.
 */
#include "reports/scripts/script_mistake.h"

#include "platform/text.h"

namespace zintra {

std::string DescribeMistake(const ScriptMistake& mistake) {
    return mistake.File + ", line " + std::to_string(mistake.Place.Line) + ", column " +
           std::to_string(mistake.Place.Column) + ": " + mistake.Text;
}

std::string DescribeMistakes(const std::vector<ScriptMistake>& mistakes) {
    constexpr std::size_t kMost = 15;
    std::string text;
    for (std::size_t i = 0; i < mistakes.size() && i < kMost; ++i) {
        text += (i == 0 ? "" : CrLf) + DescribeMistake(mistakes[i]);
    }
    // The rest is only counted, and the test keeps the unsigned subtraction from wrapping round:
    // 17 mistakes give 15 lines and "and 2 more".
    const std::size_t more = mistakes.size() > kMost ? mistakes.size() - kMost : 0;
    return more == 0 ? text : text + CrLf + "and " + std::to_string(more) + " more";
}

std::string UnknownName(const std::string& name) {
    return "operator not expected here: nothing is called " + name;
}

}  // namespace zintra
