// What scenarios have of their own, when a death, a disability or a retirement gets another year:
// because the planner corrects it, or because the plan begins later and it hasn't happened yet.
//
// The first change after the event moves with it and leaves the same share of the base plan; all
// other entries keep their calendar years. They are always made from what was typed, which stays
// with the item until the planner edits it: no year that is only tried out costs an entry.
#pragma once

#include <string>

#include "core/household.h"
#include "platform/table.h"

namespace zintra {

// The years of all events, once the plan begins in `firstYear`.
class ScenarioEvents {
  public:
    ScenarioEvents(const Plan& plan, int firstYear);

    // Those that the entries of a set line follow, behind the first year of the plan: the event of
    // the scenario, the first death in old age, and the retirement, as in "2017.2019.2051.2040".
    std::string Of(const Plan& plan, int setLine) const;

    bool operator==(const ScenarioEvents&) const = default;

  private:
    int firstYear_;
    int firstDeath_ = 9999;
    Table<int> retirement_{0, PersonCount - 1};
    Table<int> event_{0, Profile::Count - 1};
};

// Makes the entries of the plan anew, from what was typed.
void FollowEvents(Plan& plan, const ScenarioEvents& before, const ScenarioEvents& now);
// The plan as it is before it begins in another year: what lies before that hasn't happened.
Plan WithEventsFrom(const Plan& plan, int firstYear);

}  // namespace zintra
