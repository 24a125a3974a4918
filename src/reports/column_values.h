// Figures as the columns of a report show them.
#pragma once

#include <span>
#include <string>

namespace zintra {

// Characters of a value column.
inline constexpr int ColumnWidth = 11;

// Without decimals: separators between the thousands, and what is too wide in thousands ("T"),
// millions ("M") or billions ("B"). With decimals: no separators. Stars stand for a number that
// doesn't fit.
std::string ColumnValueText(double value, int decimals = 0);

// The yearly rate at which an investment at the start of the first year turns into the cash flows
// (received in the middle of each year) and the final value at the end of the last one. A fraction;
// 0 when there is none between -60 % and 200 %.
double SolveRateOfReturn(double investment, double finalValue, std::span<const double> cashFlows);

}  // namespace zintra
