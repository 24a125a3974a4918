// What a tag in a report's text makes of its row.
#pragma once

#include <string_view>

#include "platform/workbook/cell_format.h"
#include "reports/report_text.h"

namespace zintra {

// The row has ages, years or rates: a number format that is chosen for amounts leaves them alone.
inline constexpr std::string_view NumbersTag = "Plain";

namespace ReportFont {  // places among the printer's fonts
inline constexpr int Keep = -1;
inline constexpr int Standard = 0;
inline constexpr int Title = 1;
inline constexpr int Client = 2;
inline constexpr int Heading = 3;
inline constexpr int Footnote = 4;
}  // namespace ReportFont

enum class RowPart {
    Cell,
    Figures,     // from the second column on
    OwnFigures,  // up to the last that the row or the one below has
    Row
};

enum class RowLook {
    Plain,
    ColumnHeading,
    MainTotal,
    RuleBelow,  // what follows is a sum
    Ungrouped,  // numbers that aren't amounts
};

struct TagStyle {
    std::string_view Tag;
    int Column = 0;  // 0 stands for any
    RowPart Part = RowPart::Cell;
    int Font = ReportFont::Keep;
    Horizontal Align = Horizontal::General;  // keeps what is
    std::string_view NumberFormat = {};      // keeps it when empty
    RowLook Look = RowLook::Plain;
};

// The style of a tag in reports of a style code; nothing for tags that change no cell.
const TagStyle* FindTagStyle(std::string_view styleCode, const RowFormatTag& tag);

}  // namespace zintra
