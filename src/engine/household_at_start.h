// What a household brings along into a plan that begins later, beside its data sets: cash, losses
// and credits carried forward, taxes due, gifts, past earnings and the dates assumed until then.
#pragma once

#include <vector>

#include "engine/computation_results.h"
#include "engine/plan_move.h"

namespace zintra {

struct HouseholdAtStart {
    std::vector<NewEntry> Amounts;      // of no set yet: the household has one of a kind
    std::vector<NewEntry> OfFirstYear;  // each becomes a set
    std::vector<NewEntry> Withdrawals;  // the first year of those from its accounts
};
HouseholdAtStart BringHouseholdToStart(const PlanMove& move, const ComputationResults& results);

}  // namespace zintra
