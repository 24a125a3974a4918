// How a lot of bonds is entered in a plan that begins while it is held.
#pragma once

#include <vector>

#include "consolidation/consolidation.h"

namespace zintra {

struct BondEntry {
    int Index;  // year index of the first item
    double Value;
};
// What has to be entered anew for a plan that begins behind this year. What cash management has
// sold by then is among the set's results.
std::vector<BondEntry> BondEntriesBehind(SetWork& work, int yearIndex);

}  // namespace zintra
