// The inputs of states (lines 243 to 253) in a household that moves from one to another.
//
// All states share these lines, and an entry goes on for all later years. In another state it goes
// on only where that state calls the input by the same name: 3,000 for child care in one are no
// local tax rate in the next. Where an entry begins tells for which state it was made.
#pragma once

#include <bitset>
#include <string>
#include <vector>

#include "core/entry_texts.h"
#include "core/plan.h"

namespace zintra {

// The group of states in which the household lives, by year index (StateGroupOf). The time before
// the first state belongs to it too.
std::vector<int> StateGroupsOf(const Plan& plan);

// Of the current profile, as its entries are when this is made.
class StateInputYears {
  public:
    explicit StateInputYears(const Plan& plan) : StateInputYears(plan, StateGroupsOf(plan)) {}
    StateInputYears(const Plan& plan, const std::vector<int>& groups);

    // Whether the set line's entry for the year was made for the state of that year.
    bool Counts(int setLine, int yearIndex) const;
    bool HasForeignEntry(int line, int yearIndex) const;
    // What the year's amounts contain of entries that don't count.
    template <typename Visit>
    void ForEachForeign(int yearIndex, Visit visit) const {
        for (const Foreign& foreign : foreign_) {
            if (foreign.Years[static_cast<std::size_t>(yearIndex)]) visit(foreign.SetLine);
        }
    }

  private:
    struct Foreign {
        int Line;
        int SetLine;
        std::bitset<EntryTexts::Last + 1> Years;
    };
    std::vector<Foreign> foreign_;  // empty in a plan with one state
};

// The long help of all states in which the household lives.
std::string HelpOfStateInput(const Plan& plan, int line);

// What the planner should know after a change of states: which inputs now stand for something else,
// and which have ended. They stay in the plan. An empty text without any.
std::string DescribeChangedInputs(const Plan& plan, const std::vector<int>& groupsBefore);

}  // namespace zintra
