// The choices that the input form offers for rows that take a code.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/plan.h"

namespace zintra {

inline constexpr const char* ChoiceFile = "combo2.QVN";

class ChoiceLists {
  public:
    // Blocks of lines: "S13,R0,E0" with set type, row of the item list and entry index, then one
    // choice a line until 999. What can't be read ends the lists.
    ChoiceLists(std::string_view content, int setType);

    // Choices of the form "code--description"; none when the row takes any value.
    const std::vector<std::string>& At(int itemRow, int entryIndex) const;

    // Replaces what a row offers.
    void Offer(int itemRow, int entryIndex, std::vector<std::string> choices);
    // Gives a choice another description, in the lists of an entry index.
    void Describe(int entryIndex, std::string_view code, std::string_view description);
    // Takes a choice out of them.
    void Drop(int entryIndex, std::string_view code);

  private:
    struct List {
        int ItemRow;
        int EntryIndex;
        std::vector<std::string> Choices;
    };
    int setType_;
    std::vector<List> lists_;
};

// The plans and annuities that can take what a retirement plan rolls over, by their DSIs.
std::vector<std::string> ReceivingPlans(const Plan& plan, int payingDsi);

// "Joint" for the 2 of "2--Joint"; a value without a choice stays as it is.
std::string NameOfChoice(const std::vector<std::string>& choices, const std::string& value);

// What is entered when the planner picks a choice.
std::string CodeOfChoice(std::string_view choice);

}  // namespace zintra
