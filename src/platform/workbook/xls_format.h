// What the reader and the writer of .xls files must agree on: record numbers and fixed tables.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "platform/workbook/cell_format.h"

namespace zintra {

// A workbook is a stream of records: a number, the length of the data, the data.
namespace Record {
inline constexpr int Formula = 0x0006;
inline constexpr int End = 0x000A;
inline constexpr int Locked = 0x0012;
inline constexpr int Header = 0x0014;
inline constexpr int Footer = 0x0015;
inline constexpr int Name = 0x0018;
inline constexpr int RowPageBreaks = 0x001B;
inline constexpr int Comment = 0x001C;
inline constexpr int Selection = 0x001D;
inline constexpr int DateMode = 0x0022;
inline constexpr int LeftMargin = 0x0026;
inline constexpr int RightMargin = 0x0027;
inline constexpr int TopMargin = 0x0028;
inline constexpr int BottomMargin = 0x0029;
inline constexpr int PrintHeadings = 0x002A;
inline constexpr int PrintGridLines = 0x002B;
inline constexpr int Protected = 0x002F;  // the rest of the file is encrypted
inline constexpr int Font = 0x0031;
// Data too long for one record goes on in records of this number. RecordReader joins them to the
// record before, so the code that reads a record's fields doesn't meet this number.
inline constexpr int Continue = 0x003C;
inline constexpr int BookWindow = 0x003D;
inline constexpr int Panes = 0x0041;
inline constexpr int CodePage = 0x0042;
inline constexpr int DefaultColumnWidth = 0x0055;
inline constexpr int Object = 0x005D;
inline constexpr int ColumnInfo = 0x007D;
inline constexpr int SheetOptions = 0x0081;
inline constexpr int GridSet = 0x0082;
// One for each sheet, chart or macro sheet of the book, with the position in the stream where its
// own records begin.
inline constexpr int SheetEntry = 0x0085;
inline constexpr int Palette = 0x0092;
inline constexpr int PageSetup = 0x00A1;
inline constexpr int Pivot = 0x00B0;
inline constexpr int RkNumbers = 0x00BD;
inline constexpr int Blanks = 0x00BE;
inline constexpr int CellFormat = 0x00E0;
inline constexpr int MergedCells = 0x00E5;
inline constexpr int SharedTexts = 0x00FC;
inline constexpr int SharedText = 0x00FD;
inline constexpr int Book = 0x01AE;
inline constexpr int BookSheets = 0x0017;
inline constexpr int ConditionalFormat = 0x01B0;
inline constexpr int Link = 0x01B8;
inline constexpr int InputCheck = 0x01BE;
inline constexpr int Extent = 0x0200;
inline constexpr int Blank = 0x0201;
inline constexpr int Number = 0x0203;
inline constexpr int Label = 0x0204;
inline constexpr int Error = 0x0205;  // also true and false
inline constexpr int FormulaText = 0x0207;
inline constexpr int Row = 0x0208;
inline constexpr int SheetWindow = 0x023E;
inline constexpr int RkNumber = 0x027E;
inline constexpr int Style = 0x0293;
inline constexpr int NumberFormat = 0x041E;
// Opens the tables of the book, each sheet and each chart within a sheet. An End closes it, so the
// two nest like brackets.
inline constexpr int Begin = 0x0809;
}  // namespace Record

// In bytes, without the four of number and length. The reader doesn't hold files to it: it takes
// any length that the two-byte field states, as long as the data ends within the stream.
inline constexpr std::size_t kMaxRecordData = 8224;
// The first field of a Begin record. ReadTables refuses a book whose first record has another
// value here.
inline constexpr int kVersion = 0x0600;  // of all programs since 1997
inline constexpr int kBookPart = 0x0005;
inline constexpr int kSheetPart = 0x0010;
// Font sizes and row heights are stored in this unit: 300 is a row of 15 points.
inline constexpr int kTwips = 20;  // in a point

// Smaller numbers, 0 to 7, are fixed colours, the first eight of kStandardPalette. Numbers 8 to 63
// are places in the book's palette: 8 is place 0, 63 is place 55.
inline constexpr int kFirstPaletteColor = 8;
inline constexpr int kAutomaticLine = 64;  // colour numbers outside the palette
inline constexpr int kAutomaticGround = 65;
inline constexpr int kAutomaticText = 0x7FFF;
// With the first number 8 this ends the palette just below kAutomaticLine: 8 + 56 = 64.
inline constexpr std::size_t kPaletteSize = 56;
// The colours of a book that brings none of its own.
inline constexpr std::array<CellColor, kPaletteSize> kStandardPalette{
    0x000000, 0xFFFFFF, 0x0000FF, 0x00FF00, 0xFF0000, 0x00FFFF, 0xFF00FF, 0xFFFF00,
    0x000080, 0x008000, 0x800000, 0x008080, 0x800080, 0x808000, 0xC0C0C0, 0x808080,
    0xFF9999, 0x663399, 0xCCFFFF, 0xFFFFCC, 0x660066, 0x8080FF, 0xCC6600, 0xFFCCCC,
    0x800000, 0xFF00FF, 0x00FFFF, 0xFFFF00, 0x800080, 0x000080, 0x808000, 0xFF0000,
    0xFFCC00, 0xFFFFCC, 0xCCFFCC, 0x99FFFF, 0xFFCC99, 0xCC99FF, 0xFF99CC, 0x99CCFF,
    0xFF6633, 0xCCCC33, 0x00CC99, 0x00CCFF, 0x0099FF, 0x0066FF, 0x996666, 0x969696,
    0x663300, 0x669933, 0x003300, 0x003333, 0x003399, 0x663399, 0x993333, 0x333333};

// Number formats that files name without spelling them out.
struct BuiltInFormat {
    int Number;
    std::string_view Picture;
};
// Numbers 23 to 36 are not in the table, so search by Number and don't use it as an index. In the
// picture of format 13 the backslashes keep two question marks and a slash apart, which older C++
// would read as a trigraph.
inline constexpr std::array<BuiltInFormat, 36> kBuiltInFormats{{
    {0, "General"},
    {1, "0"},
    {2, "0.00"},
    {3, "#,##0"},
    {4, "#,##0.00"},
    {5, "$#,##0_);($#,##0)"},
    {6, "$#,##0_);[Red]($#,##0)"},
    {7, "$#,##0.00_);($#,##0.00)"},
    {8, "$#,##0.00_);[Red]($#,##0.00)"},
    {9, "0%"},
    {10, "0.00%"},
    {11, "0.00E+00"},
    {12, "# ?/?"},
    {13, "# ?\?/?\?"},
    {14, "m/d/yyyy"},
    {15, "d-mmm-yy"},
    {16, "d-mmm"},
    {17, "mmm-yy"},
    {18, "h:mm AM/PM"},
    {19, "h:mm:ss AM/PM"},
    {20, "h:mm"},
    {21, "h:mm:ss"},
    {22, "m/d/yyyy h:mm"},
    {37, "#,##0_);(#,##0)"},
    {38, "#,##0_);[Red](#,##0)"},
    {39, "#,##0.00_);(#,##0.00)"},
    {40, "#,##0.00_);[Red](#,##0.00)"},
    {41, "_(* #,##0_);_(* (#,##0);_(* \"-\"_);_(@_)"},
    {42, "_($* #,##0_);_($* (#,##0);_($* \"-\"_);_(@_)"},
    {43, "_(* #,##0.00_);_(* (#,##0.00);_(* \"-\"??_);_(@_)"},
    {44, "_($* #,##0.00_);_($* (#,##0.00);_($* \"-\"??_);_(@_)"},
    {45, "mm:ss"},
    {46, "[h]:mm:ss"},
    {47, "mm:ss.0"},
    {48, "##0.0E+0"},
    {49, "@"},
}};
// Formats that a file spells out itself are numbered from here, clear of the built-in ones. The
// reader doesn't insist on it: a picture in the file counts under any number.
inline constexpr int kFirstOwnFormat = 164;

}  // namespace zintra
