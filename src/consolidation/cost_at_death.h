// What shares have cost for tax changes when their owner dies: it becomes the price of that day
// (Internal Revenue Code, section 1014).
#pragma once

#include <array>

#include "core/household.h"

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

}  // namespace zintra
