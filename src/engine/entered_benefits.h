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

// --- For a survivor ------------------------------------------------------------------------------

int FirstYearOfSurvivor(const Plan& plan, Person person, bool drawsOwn);
// Who dies before drawing benefits leaves as much, in the prices of the time. Returns the year
// index in which they begin.
int BringForward(const Plan& plan, Person dead, std::vector<EnteredBenefit>& planned);
// What is drawn from a calendar year on of the benefit that is entered for the dead: by the ages at
// which both begin.
double PartOfSurvivor(const Plan& plan, Person dead, int begins, int year);

}  // namespace zintra
