// What scenarios have of their own, when their death or disability gets another year: because the
// planner corrects it, or because the plan begins later and it hasn't happened yet.
//
// Until its event a scenario is the base plan. So what begins with the event moves with it, and so
// do rollovers, sales and payoffs of that year. What goes on up to the end of somebody's pay, with
// empty rows behind it, goes on up to the new end. Plans that the base plan rolls over when their
// owner retires follow the retirement.
#pragma once

#include <array>
#include <string>

#include "core/entry_texts.h"
#include "core/household.h"

namespace zintra {

// The year in which the death or disability of a profile happens, once the plan begins in
// `firstYear`.
int EventYearFrom(const Plan& plan, int profile, int firstYear);

// When somebody's pay ends in each profile, and the event happens, in calendar years.
class ScenarioEvents {
  public:
    ScenarioEvents(const Plan& plan, int firstYear);

    // Brings the entries of a set line to other years. Returns whether any text changed.
    bool Follow(const ScenarioEvents& now, const Plan& plan, int setLine, EntryTexts& texts) const;

    bool operator==(const ScenarioEvents&) const = default;

  private:
    struct Ends {
        int Earnings;
        int Retirement;
        int Death;
        bool operator==(const Ends&) const = default;
    };
    // The year of the death or disability; in the retirement that of the first death.
    int EventOf(int profile) const;
    bool FollowPay(const ScenarioEvents& now, const Plan& plan, int setLine,
                   EntryTexts& texts) const;

    std::array<std::array<Ends, PersonCount>, Profile::Count> ends_{};
};

// The same for all entries of the plan, whose years they still have.
void FollowEvents(Plan& plan, const ScenarioEvents& before, const ScenarioEvents& now);
// The plan as it is before it begins in another year: what lies before that hasn't happened.
Plan WithEventsFrom(const Plan& plan, int firstYear);

}  // namespace zintra
