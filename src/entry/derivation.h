// The derivation pass: inputs that follow from other inputs, brought up to date before every
// computation: the filing status, index series and inflation, ages, life expectancies, event
// years, the defaults of the planning information.
#pragma once

#include "core/household.h"
#include "core/plan.h"
#include "core/station/station.h"

namespace zintra {

void DerivePlanInputs(Plan& plan);

// Carries every index series from its last known year to the end of the plan with the inflation
// that the planner entered, and gives the plan years before that their real inflation.
void ExtendIndexSeries(Plan& plan);

// Makes the pass a step of the station's plans (after a reset, a load, a change of length).
void InstallDerivation(Station& station);

}  // namespace zintra
