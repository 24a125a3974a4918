// When a plan for the retirement can pay what is needed: only IRAs do that by themselves.
#pragma once

#include <algorithm>

#include "engine/slips/entered_set.h"

namespace zintra {

// Year indexes, beyond the plan for never.
struct PlanAccess {
    int Rollover = 0;  // its owner has stopped working and is 59 1/2: then an IRA takes it over
    int Event = 0;     // the scenario's death or disability frees the money
    int Itself = 0;    // it pays without the 10% of an early withdrawal
    int First() const { return std::min({Rollover, Event, Itself}); }
};
PlanAccess AccessTo(const Plan& plan, const EnteredSet& account);

}  // namespace zintra
