// The texts of page files: a report page that is written as a file, with the plan's figures named
// in braces.
//
//     "Your capital lasts until {F{V2,7},0,0,0}."
//
// A field is a code letter with its arguments; fields may stand in one another.
//
//     V row,cell      a cell of the first table         # row,cell   of the second one
//     ? line,year     a line of the plan                L            the year of the table row
//     + P - S N * /   arithmetic: + P and N round all but the first, P gives 0 for less
//     F value,mode,width,decimals   a figure as text; with a width it is a cell of its own
//     X number        0 leaves the whole text out       H ...        nothing
//     M number        a name, see PageNames             A number     entry texts of a set line
//     T number<a=b>c  a choice: below, equal to, above 0 (whole numbers)
//     & prefix&one&two&suffix       a list in words
//
// Names are inserted as they are: braces in them are no fields.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "core/plan.h"
#include "platform/table.h"

namespace zintra {

using PageNames = std::array<std::string, 21>;

// What the fields of a page read. A cell that a table doesn't have counts as 0.
struct PageFigures {
    const Plan& Household;
    const Grid<double>& First;  // place by row
    const Grid<double>& Second;
    PageNames Names;
    int TableYear = 0;
};

// Nothing when a field leaves the text out.
std::optional<std::string> ExpandPageText(const PageFigures& figures, std::string_view text);

// Mode 0 writes no separators, one above 0 does; below 0 the value is a month (year + month / 16).
// What is too wide is given in thousands, millions or billions, or as stars. A width puts a tab in
// front.
std::string PageFigureText(double value, int mode, int width, int decimals);

}  // namespace zintra
