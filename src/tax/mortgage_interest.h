// The limits on deducting the interest of home loans.
#pragma once

#include "core/plan.h"
#include "tax/year_values.h"

namespace zintra {

// Share of the interest that can be deducted when the debt is above its limit.
double DeductibleInterestShare(double averageDebt, double limit);

// Leaves the interest that can be deducted on line 133 and moves the rest to the personal interest
// (line 134), in the data sets and in the year. Doing so again changes nothing.
void LimitMortgageInterest(YearValues& year, Plan& plan);

// The part of the interest on line 133 that the minimum tax deducts as well: not that of home
// equity loans, which weren't taken up for the home.
double MortgageInterestAmt(const YearValues& year, const Plan& plan);

}  // namespace zintra
