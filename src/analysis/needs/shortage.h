// Money that lacks: for good, or for a while because accounts can't pay yet.
#pragma once

#include "analysis/needs/figures.h"
#include "core/plan.h"

namespace zintra {

// Accounts whose owner is too young to draw on them: capital that can't pay anything yet.
double AccountsOutOfReach(const Plan& plan, int yearIndex, NeedsTable& table);

// What was borrowed beyond all capital; below 0 what is left.
double LackingIn(const NeedsYear& year);

struct Shortage {
    int Year = 0;  // index, 0 without any
    double Amount = 0;
    double OutOfReach = 0;
};

// What has been saved by then makes up for it: one of SavingBlock, or 0 without savings.
Shortage ShortageIn(const Plan& plan, int yearIndex, NeedsTable& table, int savingBlock = 0);

// The worst of the years up to this one.
Shortage WorstShortage(const Plan& plan, int lastYear, NeedsTable& table);

// The worst that savings leave open. From the first tested year on they are enough, or it is told
// how much still lacks: only accounts that can't pay yet may leave a shortage that nobody knows of.
Shortage ShortageInSpite(const Plan& plan, int firstTested, int years, NeedsTable& table,
                         int savingBlock);

}  // namespace zintra
