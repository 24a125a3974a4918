/*
 * Holds tables that turn a row's tag into the cells to style and the font, alignment, number
 * format and look to give them. The style code picks one table for the kind of report, and a table
 * common to all reports answers for tags that the first doesn't have. The entries are constants,
 * so a pointer to one stays valid for as long as the program runs.
 */
#include "reports/sheet/tag_styles.h"

#include <array>
#include <span>

namespace zintra {

namespace {

constexpr std::string_view kTableStyle = "5";
constexpr std::string_view kEstateStyle = "3";

constexpr auto Keep = ReportFont::Keep;
constexpr auto AsIs = Horizontal::General;
constexpr auto Left = Horizontal::Left;
constexpr auto Right = Horizontal::Right;

// Font, alignment and number format stay as they are, so a rule can be added to a row without
// losing its decimals.
constexpr TagStyle Rule(std::string_view tag, int column, RowPart part) {
    return {tag, column, part, Keep, AsIs, "", RowLook::RuleBelow};
}
// Without a number format the cells keep theirs; "0" drops the separator, so that a heading shows
// 2017 and not 2,017.
constexpr TagStyle ColumnHeading(std::string_view tag, std::string_view numberFormat = "") {
    return {tag, 0, RowPart::Row, Keep, AsIs, numberFormat, RowLook::ColumnHeading};
}
constexpr TagStyle Figures(std::string_view tag, RowPart part, std::string_view numberFormat) {
    return {tag, 0, part, Keep, Right, numberFormat};
}

// An entry here gives way to one for the same tag in the report's own table: statements end the
// rule of RuleBelow where the figures end, other reports draw it through to the last column.
constexpr std::array kAllReports{
    TagStyle{RowTag::Title, 0, RowPart::Cell, ReportFont::Title, Left},
    TagStyle{RowTag::Client, 0, RowPart::Cell, ReportFont::Client, Left},
    TagStyle{RowTag::Heading, 0, RowPart::Cell, ReportFont::Heading, Left},
    Rule(RowTag::RuleBelow, 0, RowPart::Figures),
    TagStyle{RowTag::MainTotal, 0, RowPart::Row, Keep, AsIs, "", RowLook::MainTotal},
};

// Years side by side.
constexpr std::array kStatements{
    Rule(RowTag::RuleBelow, 0, RowPart::OwnFigures),
    ColumnHeading(RowTag::ColumnHeading),
    ColumnHeading(RowTag::FilingStatus),
    ColumnHeading(RowTag::Years, "0"),
    ColumnHeading(RowTag::Ages, "0"),
    TagStyle{NumbersTag, 0, RowPart::Figures, Keep, AsIs, "", RowLook::Ungrouped},
    Figures(RowTag::Rates, RowPart::Figures, "0.0%"),
    Figures(RowTag::Percentage, RowPart::Cell, "0.00%"),
    Figures(RowTag::PercentageBelowRule, RowPart::Cell, "0.00%"),
    TagStyle{RowTag::Underlined, 2, RowPart::Figures, ReportFont::Heading, Left},
    TagStyle{RowTag::Left, 0, RowPart::Cell, Keep, Left},
};

// Columns of different kinds.
constexpr std::array kTables{
    ColumnHeading(RowTag::ColumnHeading),
    Figures(RowTag::Percentage, RowPart::Figures, "0.0%"),
    Figures(RowTag::WholePercentages, RowPart::Figures, "0%"),
    Figures(RowTag::FinePercentages, RowPart::Figures, "0.00%"),
    Figures(RowTag::FinePercentage, RowPart::Cell, "0.00%"),
    Figures(RowTag::Dollars, RowPart::Figures, "$#,##0"),
    Figures(RowTag::Change, RowPart::Figures, "+#,##0;-#,##0"),
    Figures(RowTag::Dollar, RowPart::Cell, "$#,##0_);[Red](-$#,##0)"),
    Figures(RowTag::DollarTotal, RowPart::Cell, "$#,##0_);[Red](-$#,##0)"),
    Figures(RowTag::Total, RowPart::Figures, "#,##0"),
    Rule(RowTag::Underlined, 1, RowPart::Row),
    Rule(RowTag::Underlined, 2, RowPart::Figures),
    Rule(RowTag::RuleBelowFigures, 0, RowPart::Figures),
    Rule(RowTag::Border, 0, RowPart::Figures),
};

// Estates side by side.
constexpr std::array kEstates{
    ColumnHeading(RowTag::ColumnNames),
    TagStyle{RowTag::Across, 0, RowPart::Figures, Keep, Horizontal::CenterAcross},
    Figures(RowTag::Percentage, RowPart::Figures, "0.0%"),
    Figures(RowTag::Dollar, RowPart::Figures, "$#,##0"),
    Rule(RowTag::Underlined, 0, RowPart::Figures),
};

// The first match wins, so an entry for one column must stand before one with column 0, which
// takes the tag in any column. In kTables, Underlined with column 1 gives a rule across the row,
// with column 2 one below the figures, and with column 3 neither.
const TagStyle* Find(std::span<const TagStyle> styles, const RowFormatTag& tag) {
    for (const TagStyle& style : styles) {
        if (style.Tag == tag.Tag && (style.Column == 0 || style.Column == tag.Column)) {
            return &style;
        }
    }
    return nullptr;
}

}  // namespace

const TagStyle* FindTagStyle(std::string_view styleCode, const RowFormatTag& tag) {
    // Codes other than the two tested below get the table of statements.
    std::span<const TagStyle> own = kStatements;
    if (styleCode == kTableStyle) own = kTables;
    if (styleCode == kEstateStyle) own = kEstates;
    const TagStyle* style = Find(own, tag);
    return style != nullptr ? style : Find(kAllReports, tag);
}

}  // namespace zintra
