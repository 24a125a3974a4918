// Pay and contributions that scenarios have of their own, when an event gets another year, and
// retirement plans that are rolled over then.
//
// What a planner enters in a scenario goes on up to the retirement, disability or death that ends
// the pay: the rows behind it stay empty, and hold what is entered for later. When the event moves,
// the entry has to follow it.
#pragma once

#include <array>
#include <string>

#include "core/entry_texts.h"
#include "core/household.h"

namespace zintra {

// The year in which the death or disability of a profile happens, once the plan begins in
// `firstYear`.
int EventYearFrom(const Plan& plan, int profile, int firstYear);

// When somebody's pay ends in each profile, in calendar years.
class EndsOfPay {
  public:
    EndsOfPay(const Plan& plan, int firstYear);

    // Brings the entries of a set line to other ends: what went on up to the old one goes on up to
    // the new one, or ends there. What begins behind it stays. The line belongs to a what-if
    // profile of the plan, whose years the texts still have. Returns whether any text changed.
    bool Follow(const EndsOfPay& now, const Plan& plan, int setLine, EntryTexts& texts) const;

    bool operator==(const EndsOfPay&) const = default;

  private:
    struct Ends {
        int Earnings;
        int Retirement;
        int Death;
        bool operator==(const Ends&) const = default;
    };
    int EventOf(int profile) const;  // the year of the death or disability

    std::array<std::array<Ends, PersonCount>, Profile::Count> ends_{};
};

// The same for all entries of the plan.
void MoveOwnPay(Plan& plan, const EndsOfPay& before);

}  // namespace zintra
