// What a report run produces: rows of text and, for some rows, what they are in the report, so that
// a sheet can be styled after them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace zintra {

// What a row or a cell is in the report. A tag has five characters at most.
namespace RowTag {
inline constexpr std::string_view Title = "font1";
inline constexpr std::string_view Client = "font2";  // also the firm, and the caption of a data set
inline constexpr std::string_view Heading = "font3";
inline constexpr std::string_view FilingStatus = "statu";  // these three name the columns
inline constexpr std::string_view Years = "curre";
inline constexpr std::string_view Ages = "ageee";
inline constexpr std::string_view ColumnHeading = "Headr";  // also the heading of a part
inline constexpr std::string_view MainTotal = "HLTot";
inline constexpr std::string_view RuleBelow = "Singl";  // what follows is a sum
inline constexpr std::string_view Rates = "Brack";      // all figures of the row
inline constexpr std::string_view Percentage = "%";
inline constexpr std::string_view PercentageBelowRule = "Sing%";
inline constexpr std::string_view Left = "Left";
inline constexpr std::string_view Underlined = "Under";  // a caption, or the figures above a sum
inline constexpr std::string_view PageBreak = "PgBrk";
// In tables, whose columns are of different kinds.
inline constexpr std::string_view WholePercentages = "0%";
inline constexpr std::string_view FinePercentages = "%%%";
inline constexpr std::string_view FinePercentage = "%%%%";
inline constexpr std::string_view Dollars = "$";
inline constexpr std::string_view Dollar = "$$";
inline constexpr std::string_view DollarTotal = "dblb";
inline constexpr std::string_view Change = "+";
inline constexpr std::string_view Total = "TOTAL";
inline constexpr std::string_view RuleBelowFigures = "Sin41";
inline constexpr std::string_view Border = "Bordr";
// In tables of estates.
inline constexpr std::string_view ColumnNames = "SubHd";
inline constexpr std::string_view Across = "SubH1";  // each text stands over two columns
// Around headings of columns: column, number of columns and of rows are the digits of the column.
inline constexpr std::string_view Frame = "SubH0";
// In flowcharts, see reports/sheet/flowchart_sheet.h.
inline constexpr std::string_view Box = "Bordr";
inline constexpr std::string_view Share = "Leftr";  // a percentage beside a box
inline constexpr std::string_view Arrow = "Arrow";
}  // namespace RowTag

struct RowFormatTag {
    int Row = 0;      // from 1
    int Column = 0;   // from 1
    std::string Tag;  // a RowTag
};

struct ReportPage {
    int FirstRow = 1;
    int HeadingLineCount = 0;  // rows of the page heading; the column headings follow it
    int FootnoteRow = 0;       // the first row of the footnotes, 0 without any
    bool BeginsTable = false;  // of another kind than the pages before
};

struct ReportText {
    std::vector<std::string> Rows;               // a tab separates the cells
    std::vector<RowFormatTag> ReportRowFormats;  // in the order in which they are applied
    std::vector<ReportPage> Pages;
    std::string StyleCode = "1";  // of the sheet's layout: "0", "1", "2", "5", "414"
    std::string FormatName;  // that names the report's colours: "KT111"; "" for reports without any

    // Windows-1252 lines ended by CR LF.
    std::string Content() const;

    // Of the sheet, two at least. Titles don't count: they will stand in the first column.
    int ColumnCount() const;

    // Tables of different kinds as texts of their own, so that each gets the widths that it needs.
    std::vector<ReportText> Tables() const;
};

}  // namespace zintra
