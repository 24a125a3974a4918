// The ownership and allocation report: who owns what, how the assets are spread over kinds and
// risks, and every holding with its target. data/reports/ownership.md describes its pages.
#pragma once

#include "reports/report_run.h"

namespace zintra {

// Numbers in the report catalogue.
namespace OwnershipReport {
inline constexpr int Allocation = 0;
inline constexpr int Owners = 1;
inline constexpr int Groups = 2;
inline constexpr int Risks = 3;
inline constexpr int Balance = 4;
inline constexpr int Income = 5;
inline constexpr int Holdings = 6;
inline constexpr int AllPages = 7;
}  // namespace OwnershipReport

void PrintOwnershipReport(ReportRun& run);

}  // namespace zintra
