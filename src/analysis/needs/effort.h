// Whether the household can save a monthly amount, and from what.
#pragma once

#include "analysis/needs/figures.h"

namespace zintra {

// Where somebody still works after this year and as long as the saving goes on.
bool CanSaveFromPay(int years, NeedsTable& table);

SavingEffort EffortOf(double monthlySaving, int years, NeedsTable& table);

}  // namespace zintra
