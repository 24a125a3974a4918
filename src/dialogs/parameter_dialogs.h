// The dialogs of the plan's parameters. Each edits the open plan and returns when it is closed.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

void EditIdentification(Workplace& work);
void EditTaxParameters(Workplace& work);
void EditPlanningHorizon(Workplace& work);
void EditPlanningFirm(Workplace& work);

}  // namespace zintra
