// A workbook: sheets in their order, at least one.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/workbook/sheet.h"

namespace zintra {

struct Workbook {
    std::vector<Sheet> Sheets = std::vector<Sheet>(1);
    int ActiveSheet = 0;  // position in Sheets

    // What the file that this book was read from holds and the book doesn't, in the planner's
    // words ("charts and pictures"). Writing the book over that file would lose it: ask first.
    std::vector<std::string> LeftOut;

    const Sheet& Active() const;
    Sheet& Active() { return const_cast<Sheet&>(std::as_const(*this).Active()); }
};

// "B12:F12"; a single cell is written twice, "C5:C5".
std::string AddressOf(const CellRange& range);

}  // namespace zintra
