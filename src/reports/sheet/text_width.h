// How much room a text takes on paper, near enough to choose the widths of columns.
#pragma once

#include <string_view>

#include "platform/workbook/cell_format.h"

namespace zintra {

double TextWidth(std::string_view text, const CellFont& font);  // points

// What the widths of columns are counted in: 1/256 of a digit of the sheet's default font. That has
// this size, however large the planner has set the print: his sizes belong to the cells.
inline constexpr int SizeOfColumnDigits = 10;  // points
int ColumnWidthOf(double points);
double PointsOf(int columnWidth);

}  // namespace zintra
