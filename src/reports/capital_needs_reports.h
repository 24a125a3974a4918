// The reports of the capital needs analysis: Financial Independence, Capital/Critical Period Needs,
// Amounts to Meet Shortfall and Recommendation Analysis. Their pages are files.
#pragma once

#include <string>

#include "reports/report_run.h"

namespace zintra {

inline constexpr int FirstCapitalNeedsReport = 11;
inline constexpr int LastCapitalNeedsReport = 14;

void PrintCapitalNeedsReport(ReportRun& run);

// What these reports say in sentences, as a paragraph for letters: whether the money lasts, and
// what would close a gap.
std::string MoneyVerdict(ReportRun& run);
std::string MoneyAdvice(ReportRun& run);

}  // namespace zintra
