// When a death, a disability or a retirement gets another year, the first change that an item has
// from the event on moves with it: as the same share of the base plan, or as an amount in the
// prices of its new year. All other entries keep their calendar years, and what was typed stays
// with the item, so that a year that is only tried out costs no entry.
#pragma once

#include <string>

#include "core/household.h"
#include "platform/table.h"

namespace zintra {

// The years of all events, once the plan begins in `firstYear`.
class ScenarioEvents {
  public:
    ScenarioEvents(const Plan& plan, int firstYear);

    // Those that a set line follows, behind the first year of the plan: the event of its scenario,
    // the first death in old age, and the retirement, as in "2017.2019.2051.2040".
    std::string Of(const Plan& plan, int setLine) const;

    bool operator==(const ScenarioEvents&) const = default;

  private:
    int firstYear_;
    int firstDeath_ = 9999;
    Table<int> retirement_{0, PersonCount - 1};
    Table<int> event_{0, Profile::Count - 1};  // by scenario
};

void FollowEvents(Plan& plan, const ScenarioEvents& before, const ScenarioEvents& now);
// The plan as it is before it begins in another year: what lies before that hasn't happened.
Plan WithEventsFrom(const Plan& plan, int firstYear);

}  // namespace zintra
