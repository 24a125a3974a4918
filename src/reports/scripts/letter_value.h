// A value that a letter names in braces.
#pragma once

#include <string>
#include <string_view>

namespace zintra {

struct LetterValue {
    std::string Name;
    std::string Text;
    bool IsNumber = false;  // compares as one, and stands without quotes in a data file
    bool IsAmount = false;  // of money, also when it is empty
};

// "$1,200", "-$50"; empty where nothing is left of it in whole dollars.
std::string AmountInLetter(double amount);

inline constexpr std::string_view ClosingItem = "DUMMY";  // ends the list of values

}  // namespace zintra
