// Takes back what the planner entered in a what-if profile, so that it follows the base plan again.
#pragma once

#include "core/plan.h"

namespace zintra {

enum class Restoration {
    Clean,  // entries without a positive value in any year: what was overridden with zeros
    Clear,  // all entries
};

// Of the sets whose number lies in the range, with all their items. The number is that of their
// type; the tax data, which are one set, go by their lines. Dates of birth and ages always stay.
// Works on every profile but the base plan, whichever is active. Returns the number of items taken
// back. The results are then out of date.
int RestoreScenario(Plan& plan, int profile, Restoration restoration, int firstSet, int lastSet);

}  // namespace zintra
