/*
 * Finds a workbook's active sheet and writes ranges as addresses such as "A1:C5".
 */
#include "platform/workbook/workbook.h"

#include "platform/error.h"
#include "platform/text.h"

namespace zintra {

namespace {

std::string CellAddress(int row, int column) {
    std::string letters;
    // Letters have no zero, hence the minus 1: 28 gives 'B', then 27 / 26 = 1 gives 'A', so "AB".
    for (int rest = column; rest > 0; rest = (rest - 1) / 26) {
        letters.insert(letters.begin(), static_cast<char>('A' + (rest - 1) % 26));
    }
    return letters + std::to_string(row);
}

}  // namespace

const Sheet& Workbook::Active() const {
    // Without sheets, no index passes.
    if (ActiveSheet < 0 || ActiveSheet >= std::ssize(Sheets)) {
        ThrowOutOfRange("sheet", ActiveSheet, 0, std::ssize(Sheets) - 1);
    }
    return Sheets[static_cast<std::size_t>(ActiveSheet)];
}

std::string AddressOf(const CellRange& range) {
    return CellAddress(range.Row1, range.Column1) + ":" + CellAddress(range.Row2, range.Column2);
}

}  // namespace zintra
