// The limit on investment interest: Form 4952.
#pragma once

#include "engine/passive_activities.h"
#include "engine/projection_run.h"

namespace zintra {

// Finds how much of the year's investment interest can be deducted; the rest is carried
// forward. Called in every run of the year, before the adjusted gross income. Returns the gains
// that count as investment income for the minimum tax.
double LimitInvestmentInterest(ProjectionRun& run, const PassiveActivities& activities);

}  // namespace zintra
