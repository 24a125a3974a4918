// What scenarios have of their own, when a death, a disability or a retirement gets another year:
// because the planner corrects it, or because the plan begins later and it hasn't happened yet.
//
// The first change after the event moves with it and leaves the same share of the base plan; all
// other entries keep their calendar years. They are always made from what was typed, which stays
// with the item until the planner edits it: no year that is only tried out costs an entry.
#pragma once

#include <algorithm>
#include <array>
#include <bitset>
#include <string>
#include <vector>

#include "core/entry_texts.h"
#include "core/household.h"

namespace zintra {

// What the plan has of an item, year by year, for entries that leave a part of it.
class PlannedItem {
  public:
    PlannedItem(const Plan& plan, int setLine);

    // What is paid for one year alone doesn't count.
    double In(int row) const { return amounts_[static_cast<std::size_t>(std::max(row, 0))]; }
    // The first year from this one on in which there is anything, 101 for none.
    int NextYear(int row) const;
    bool IsPaidOnce(int row) const;
    // The share that an entry leaves, such as "%-20"; 0 for an amount that is no part of the
    // plan's.
    double ShareLeftBy(std::string_view entry, int row) const;
    // The entry that leaves a share, where the row above has another one.
    std::string EntryFor(int row, double share, double shareAbove) const;

  private:
    EntryTexts texts_;
    std::array<double, EntryTexts::Last + 1> amounts_{};
    std::bitset<EntryTexts::Last + 1> isPaid_;
};

// The calendar years of all events.
class ScenarioEvents {
  public:
    // Once the plan begins in `firstYear`.
    ScenarioEvents(const Plan& plan, int firstYear);

    // Of those that the entries of a set line follow.
    std::vector<int> Of(const Plan& plan, const SetLineRecord& record) const;

    bool operator==(const ScenarioEvents&) const = default;

  private:
    struct Years {
        int Event = 0;  // the death or disability; in the retirement the first death
        std::array<int, PersonCount> Retirement{};
        std::array<int, PersonCount> Death{};
        bool operator==(const Years&) const = default;
    };
    std::array<Years, Profile::Count> years_;
};

// Makes the entries of the plan anew, from what was typed.
void FollowEvents(Plan& plan, const ScenarioEvents& before, const ScenarioEvents& now);
// The plan as it is before it begins in another year: what lies before that hasn't happened.
Plan WithEventsFrom(const Plan& plan, int firstYear);

}  // namespace zintra
