// The dialogs of the plan's parameters. Each edits the open plan and returns when it is closed.
#pragma once

#include "platform/ui/workplace.h"

namespace zintra {

void EditIdentification(Workplace& work);
void EditTaxParameters(Workplace& work);
void EditPlanningHorizon(Workplace& work);
void EditPlanningFirm(Workplace& work);
// Opens the input form on the tax data, at the item of this line (-1 the first).
void EnterTaxData(Workplace& work, int line);

}  // namespace zintra
