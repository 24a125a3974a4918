// Units of a partnership whose deductions are given for each unit, by year of holding.
#pragma once

#include <span>

namespace zintra {

// What all units deduct in a calendar year. `units` holds their number and the year in which they
// were bought, `schedule` the deductions of one unit from the year of holding 1 on; the last one
// goes on.
double DeductionOfUnits(std::span<const double> units, std::span<const double> schedule,
                        int calendarYear, int lastYearIndex);

}  // namespace zintra
