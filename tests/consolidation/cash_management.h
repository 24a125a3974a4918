// What cash management does with an asset in the middle of a projection: it asks for money in one
// year, on top of what it has already taken.
#pragma once

#include "consolidation/consolidation.h"

namespace zintra {

constexpr int kTaken = 19;  // the result that carries it from one call to the next

using ClassRoutine = void (*)(SetWork&);

inline void RaiseCash(LoadedSet& set, ClassRoutine routine, int year, double amount) {
    const auto taken = set.ConsolidatedValues.Row(kTaken);
    const std::vector<double> before(taken.begin(), taken.end());
    set.ConsolidatedValues.Fill(0);
    std::ranges::copy(before, taken.begin());

    ConsolidationRun run(set.Owner());
    SetWork work = PrepareWork(run, set);
    work.CashYear = year;
    work.CashNeeded = amount;
    routine(work);
}

// Received less paid, by the lines that the results go to.
inline double NetCash(const LoadedSet& set, int year) {
    double cash = 0;
    for (int slot = 0; slot < SlotCount; ++slot) {
        const int line = set.LineLayout[slot].Line;
        const int category = set.Owner().SetTypes[static_cast<std::size_t>(line)].CashCode & 6;
        if (line == 0 || category == 0) continue;
        cash += (category == 2 ? 1 : -1) * set.ConsolidatedValues(slot, year);
    }
    return cash;
}

}  // namespace zintra
