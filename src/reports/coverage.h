// The amounts of a plan as reports, charts and letters show them: without policies that cover
// nobody any more.
#pragma once

#include "core/plan.h"

namespace zintra {

double ShownSetValue(const Plan& plan, int line, int setLine, int yearIndex);
double ShownLineValue(const Plan& plan, int line, int yearIndex);

}  // namespace zintra
