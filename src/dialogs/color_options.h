// The planner chooses the colours of the tab navigator. True when something was changed.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

bool EditTabColors(Workplace& work);
bool EditButtonColors(Workplace& work);

}  // namespace zintra
