// Social Security benefits of a person as the planner entered them: they replace the estimate.
#pragma once

#include <vector>

#include "core/household.h"

namespace zintra {

struct EnteredBenefit {
    bool IsEntered = false;  // 0 ends what is computed
    bool IsOwn = false;      // of a what-if profile, which doesn't follow the base plan here
    double Amount = 0;
};

// By year index, in the current profile.
std::vector<EnteredBenefit> EnteredBenefitsOf(const Plan& plan, Person person);
// The profile doesn't count them in the year.
void LeaveOutEnteredBenefits(Plan& plan, Person person, int yearIndex);

}  // namespace zintra
