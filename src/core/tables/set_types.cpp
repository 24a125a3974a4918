/*
 * Loads four files that describe input lines: their names, their set types and two grids of line
 * codes. The numeric files share one reader, which checks the range of each value and the exact
 * length. A set type's format code picks a row in each of the two grids, so its parts are checked
 * against their row counts while loading.
 */
#include "core/tables/set_types.h"

#include "core/tables/shipped_file.h"
#include "platform/bytes.h"
#include "platform/text.h"
#include "platform/text_items.h"

namespace zintra {

namespace {

constexpr std::size_t LineNameLength = 25;
constexpr int SlotFormatRows = 51;
constexpr int ItemFormatRows = 41;
constexpr int HighestLineCode = 29999;

std::array<std::string, LineCount> ReadLineNames(std::string_view content) {
    std::array<std::string, LineCount> names;
    ItemReader items(content);
    for (std::string& name : names) {
        // Cuts to the name's width first and trims afterwards, so that blanks before the cut go
        // too.
        name = Trim(std::string_view(items.Item()).substr(0, LineNameLength));
    }
    return names;
}

// Numbers without a header, column after column.
Grid<int> ReadInt16Table(std::string_view content, int rows, int columns, int highest) {
    // The file runs down the columns: with 361 rows, the 362nd number is row 0 of column 1.
    // Swapping the loops would scramble the table without changing its length.
    Grid<int> table(rows, columns);
    ByteReader file(content);
    for (int column = 0; column < columns; ++column) {
        for (int row = 0; row < rows; ++row) {
            const int value = file.Int16();
            CheckContent(value >= 0 && value <= highest,
                         "value " + std::to_string(value) + " is out of range");
            table(row, column) = value;
        }
    }
    CheckContent(file.Remaining() == 0, "it is too long");
    return table;
}

std::array<SetType, InputLineCount> ReadSetTypes(std::string_view content) {
    // 32767 is the highest Int16, so here only negative values are refused; the formats are
    // checked below.
    const Grid<int> table = ReadInt16Table(content, InputLineCount, 6, 32767);
    std::array<SetType, InputLineCount> types;
    for (int number = 0; number < InputLineCount; ++number) {
        // The columns follow the order of SetType's fields, which must not change on its own.
        const SetType type{table(number, 0), table(number, 1), table(number, 2),
                           table(number, 3), table(number, 4), table(number, 5)};
        // A code of 1203 means slot format 12 and item format 3. Both must be rows of the grids,
        // which have 51 and 41.
        CheckContent(type.ItemFormat() < ItemFormatRows && type.SlotFormat() < SlotFormatRows,
                     "set type " + std::to_string(number) + " has an unknown format");
        types[static_cast<std::size_t>(number)] = type;
    }
    return types;
}

}  // namespace

// Each file is read under its own name, so that an error tells which of the four is damaged.
SetTypeTables::SetTypeTables(std::string_view lineNames, std::string_view setTypes,
                             std::string_view slotFormats, std::string_view itemFormats)
    : LineNames(
          ReadShippedFile("file of line names (X1.dat)", [&] { return ReadLineNames(lineNames); })),
      SetTypes(ReadShippedFile("set-type file (X11A.QVN)", [&] { return ReadSetTypes(setTypes); })),
      FieldFormatsB(ReadShippedFile(
          "slot format file (X11B.QVN)",
          [&] { return ReadInt16Table(slotFormats, SlotFormatRows, SlotCount, HighestLineCode); })),
      FieldFormatsC(ReadShippedFile("item format file (X11C.QVN)", [&] {
          return ReadInt16Table(itemFormats, ItemFormatRows, ItemCount, HighestLineCode);
      })) {}

}  // namespace zintra
