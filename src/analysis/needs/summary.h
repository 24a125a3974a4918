// What stands behind the years of the tables: sums over all years and over the critical period, and
// what they are worth today at three discount rates.
#pragma once

#include "analysis/needs/figures.h"
#include "analysis/needs/needs_rules.h"

namespace zintra {

// Four places each: the sum, and its value today at the low, the middle and the high rate.
namespace SummaryPlace {
inline constexpr int AllYears = 101;
inline constexpr int CriticalPeriod = 105;
inline constexpr int SumOfYears = 109;  // also of figures of which the last year is shown
}  // namespace SummaryPlace

void SumUpAllYears(const NeedsRules& rules, int years, NeedsTable& table);
// The years up to the critical one, with the capital that they need and have.
void SumUpCriticalPeriod(const NeedsRules& rules, int criticalYear, NeedsTable& table);

// Average growth of investments, retirement accounts and prices, in percent a year.
void AddAverageRates(int years, NeedsTable& table);

}  // namespace zintra
