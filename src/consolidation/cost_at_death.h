// What an asset has cost for tax changes when its owner dies: it becomes the value of that day
// (Internal Revenue Code, section 1014).
#pragma once

#include <array>

#include "consolidation/consolidation.h"
#include "consolidation/depreciation.h"

namespace zintra {

class CostAtDeath {
  public:
    CostAtDeath(const Plan& plan, const Ownership& owner);

    // The part of a holding that has a new cost from the start of the year on: all that the
    // deceased owned, half of joint property, all of community property. Trusts keep theirs.
    double NewPartIn(int yearIndex) const;

  private:
    std::array<int, PersonCount> deaths_{};  // year indexes; 0 for none within the plan
    std::array<double, PersonCount> parts_{};
};

// Of a property that is sold as a whole in a year: its set shows the value at the deaths before.
std::vector<InheritedPart> InheritedParts(const SetWork& work, int saleYearIndex);

// The planner who has entered something else in a scenario has counted the death there. What the
// scenario alone holds is no such entry.
bool HasOwnEntry(const SetWork& work, int item, int yearIndex);

}  // namespace zintra
