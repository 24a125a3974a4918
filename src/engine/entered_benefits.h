// Social Security benefits of a person as the planner entered them: they replace the estimate.
#pragma once

#include <vector>

#include "core/household.h"

namespace zintra {

struct EnteredBenefit {
    bool IsEntered = false;  // 0 ends what is computed
    // The year index from which an entry of the what-if profile goes on until here; 0 where it
    // follows the base plan.
    int OwnSince = 0;
    double Amount = 0;

    bool IsOwn() const { return OwnSince > 0; }
};

// By year index, in the current profile.
std::vector<EnteredBenefit> EnteredBenefitsOf(const Plan& plan, Person person);
// The profile doesn't count them in the year.
void LeaveOutEnteredBenefits(Plan& plan, Person person, int yearIndex);

}  // namespace zintra
