#pragma once

#include <exception>

#include "core/station/station.h"

namespace zintra {

// Tells the planner of an error that the step he started doesn't handle, and logs it. The program
// goes on with the plan as it is.
void ReportFailure(Station& station, const std::exception& error);

}  // namespace zintra
