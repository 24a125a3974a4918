// The shares of a fund that the plan begins with.
//
// The plan can hold them as several lots: those under Shares Held, and up to two special purchases
// of years before it, which the form of a fund doesn't show. A plan that was moved to a later year
// keeps the newer shares there.
#pragma once

#include "core/loaded_set.h"

namespace zintra {

bool HasEarlierPurchases(const LoadedSet& fund);

// Once the planner has changed how many shares are held, from so many `before`: what stands there
// is the number of all. They become one lot, with what one share has cost on average. A what-if
// profile without a number of its own has all lots of the base plan again.
void TakeAllShares(LoadedSet& fund, double before);

}  // namespace zintra
