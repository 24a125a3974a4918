/*
 * Copies one sheet's rows below the last row of another that holds or shows something. Since cells
 * know formats by position, the added sheet's formats are taken over first and each cell's
 * position is translated through the resulting list. Cells, heights, merges and page breaks then
 * move down by the same shift.
 */
#include "platform/workbook/sheet_append.h"

#include <algorithm>
#include <vector>

#include "platform/error.h"

namespace zintra {
namespace {

// The places of the formats in the sheet that takes them. A font that was the other sheet's own has
// to be told.
std::vector<int> TakeFormats(Sheet& sheet, const Sheet& added) {
    std::vector<int> places;
    for (CellFormat format : added.Formats()) {
        // Left blank, these would follow the default font of the sheet that takes them.
        if (format.Font.Name.empty()) format.Font.Name = added.DefaultFont().Name;
        if (format.Font.Size <= 0) format.Font.Size = added.DefaultFont().Size;
        places.push_back(sheet.AddFormat(format));
    }
    return places;
}

void CopyCell(Sheet& sheet, const Sheet& added, int row, int column, int shift) {
    switch (added.KindOf(row, column)) {
        case CellKind::Number:
            return sheet.SetNumber(row + shift, column, added.Number(row, column));
        case CellKind::Text:
            return sheet.SetText(row + shift, column, added.Text(row, column));
        default:
            // The caller has already set the format, so an empty cell needs nothing more.
            return;
    }
}

}  // namespace

int AppendRows(Sheet& sheet, const Sheet& added) {
    const CellRange used = sheet.UsedRange();
    // With 12 rows in use, row 1 goes to row 13; for an empty sheet the shift is 0.
    const int shift = used.Row2;
    // Tested before the first change, so on failure the sheet is untouched.
    if (shift + added.RowCount() > Sheet::MaxRow) {
        throw RuntimeError(ErrorNumber::SubscriptOutOfRange,
                           "The sheet \"" + sheet.Name + "\" has no room for so many rows more.");
    }
    const std::vector<int> formats = TakeFormats(sheet, added);
    for (int row = 1; row <= added.RowCount(); ++row) {
        for (int column = 1; column <= added.CellCount(row); ++column) {
            const auto format = static_cast<std::size_t>(added.FormatNumberOf(row, column));
            sheet.UseFormat(row + shift, column, formats[format]);
            CopyCell(sheet, added, row, column, shift);
        }
        if (added.HasOwnHeight(row)) sheet.SetRowHeight(row + shift, added.RowHeight(row));
        if (added.IsRowHidden(row)) sheet.HideRow(row + shift);
    }
    for (CellRange merged : added.MergedRanges()) {
        merged.Row1 += shift;
        merged.Row2 += shift;
        sheet.MergeRange(merged);
    }
    for (int column = 1; column <= added.LastColumn(); ++column) {
        // A column not yet in use counts as 0; otherwise its default width would beat a narrower
        // one from the added sheet.
        const int present = column <= used.Column2 ? sheet.ColumnWidth(column) : 0;
        sheet.SetRangeColWidth({1, column, 1, column},
                               std::max(present, added.ColumnWidth(column)));
    }
    if (shift > 0) sheet.AddRowPageBreak(shift + 1);
    for (const int row : added.RowPageBreaks()) sheet.AddRowPageBreak(row + shift);
    return shift + 1;
}

}  // namespace zintra
