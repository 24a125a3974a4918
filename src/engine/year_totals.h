// What a projection year adds up to: totals of property and business interests, net worth, and
// assets by category.
#pragma once

#include "engine/projection_run.h"

namespace zintra {

// Lines 485 to 496 over rental, business and partnership property, 501 to 512 over private business
// interests. Before the year's taxes.
void ComputeYearSubtotals(ProjectionRun& run);

// Assets, debts and net worth (lines 361 to 365), of the settled year.
void SumNetWorth(YearValues& year);
// Lines 621 to 640, one for each asset category.
void ComputeCategoryTotals(ProjectionRun& run);

}  // namespace zintra
