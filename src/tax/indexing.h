// Amounts of a law carried from the year that fixed them to another year.
#pragma once

#include "core/plan.h"

namespace zintra {

// How an indexed amount is rounded to a multiple of its step.
enum class Rounding { None, Nearest, Down };

// amount x factor(toYear) / factor(fromYear) in the current case of the plan, rounded; a year
// outside the series leaves the amount as it is.
double InflateAmount(const Plan& plan, IndexSeries series, double amount, int fromYear, int toYear,
                     double step = 1, Rounding rounding = Rounding::Nearest);

}  // namespace zintra
