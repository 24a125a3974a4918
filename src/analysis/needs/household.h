// What the analysis knows of the household before it asks any question: who the plan is for, what
// is assumed, and what comes in, goes out and grows in each computed year.
#pragma once

#include "analysis/needs/figures.h"
#include "core/plan.h"

namespace zintra {

// Persons, event, rates and length of the analysis. It ends with the last death, or with the last
// computed year.
void DescribePlan(const Plan& plan, int computedYears, NeedsTable& table);

// Capital is savings, investments and the IRAs that can be drawn on, less what was borrowed for a
// shortfall. In every year it changes by total income less total expenses, and by its growth.
void AddYearlyFigures(const Plan& plan, int computedYears, NeedsTable& table);

// How many years the profile would need to be shown as a whole: up to the last death.
int YearsToLastDeath(const Plan& plan);

}  // namespace zintra
