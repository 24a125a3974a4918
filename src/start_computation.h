// What a program calls once, after it has made its station and before it makes a plan.
#pragma once

#include "core/station/station.h"

namespace zintra {

// Gives the station the steps that the later rooms perform for its plans.
void StartComputation(Station& station);

}  // namespace zintra
