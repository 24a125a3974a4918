// The dialogs of the plan's parameters. Each edits the open plan and returns when it is closed.
#pragma once

#include "entry/ui/input_form_window.h"
#include "platform/ui/workplace.h"

namespace zintra {

void EditIdentification(Workplace& work);
void EditTaxParameters(Workplace& work);
void EditPlanningHorizon(Workplace& work);
void EditPlanningFirm(Workplace& work);
// Identification and firm in one window, taxes and horizon in another.
void EditClientData(Workplace& work);
void EditTaxTechnical(Workplace& work);

// The first window of a new plan. False when the planner gives up.
bool EnterClientData(Workplace& work);
// Opens the input form on the tax data.
void EnterTaxData(Workplace& work, const FormStart& start);

}  // namespace zintra
