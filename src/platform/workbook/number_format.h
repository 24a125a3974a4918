// Number format pictures as spreadsheets know them: "#,##0", "#.0%", "$#,##0_);[Red](-$#,##0)",
// "mm/dd/yy". Up to four sections, parted by semicolons: positive, negative, zero, text.
#pragma once

#include <string>
#include <string_view>

#include "platform/workbook/cell_format.h"

namespace zintra {

struct FormattedText {
    std::string Text;
    // A picture such as "* #,##0" fills the cell: what follows the filling stands at the right
    // edge, whatever the cell's alignment. FillAt is the place of the filling in Text, or -1.
    int FillAt = -1;
    CellColor Color = AutomaticColor;  // asked for by the picture, as in "[Red]"
};

// Dates are numbers of days: 1 is 1 January 1900, 36526 is 1 January 2000. A picture that can't be
// read shows the number in its general form.
FormattedText FormatNumber(double value, std::string_view picture);
bool IsDatePicture(std::string_view picture);
FormattedText FormatText(std::string_view text, std::string_view picture);

}  // namespace zintra
