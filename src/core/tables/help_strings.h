// Help texts of the input form and the dialogs by number: below 1000 the lines that stand under a
// form, from 1000 on the longer texts that F9 opens.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace zintra {

class HelpStrings {
  public:
    HelpStrings() = default;
    explicit HelpStrings(std::string_view content);  // HELP.QVN; raises BadFileContent

    std::string_view Text(int number) const;  // empty when there is none
    // The F9 text that begins at a number: its strings up to the first that is missing.
    std::string LongText(int firstNumber) const;
    std::string TextOfHelpIndex(int helpIndex) const { return LongText(helpIndex * 10 + 990); }

  private:
    std::vector<std::pair<int, std::string>> strings_;  // in the order of their numbers
};

}  // namespace zintra
