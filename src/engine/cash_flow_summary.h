// The household's cash flow of a year, added up from its lines.
#pragma once

#include "tax/year_values.h"

namespace zintra {

// Lines 381 and 386 to 407: the cash received and paid, and what is left at the end of the year.
void SumCashFlow(YearValues& year);

}  // namespace zintra
