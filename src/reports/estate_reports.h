// The six reports of the estate analysis, by their numbers in the report catalogue: what is taxed,
// who receives what, how much money must be at hand, what both deaths cost together, and the way of
// the assets when the client or the spouse dies first.
#pragma once

#include "reports/report_run.h"

namespace zintra {

namespace EstateReport {
inline constexpr int TaxStatement = 1;
inline constexpr int Distribution = 2;
inline constexpr int Liquidity = 3;
inline constexpr int Combined = 4;
inline constexpr int ClientFirst = 5;  // flowcharts
inline constexpr int SpouseFirst = 6;
}  // namespace EstateReport

// Nothing is printed of the spouse's death in a household of one.
void PrintEstateReport(ReportRun& run);

}  // namespace zintra
