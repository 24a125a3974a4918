/*
 * Turns a tag from a report's text into the style that its row takes, by looking it up in fixed
 * tables. The style code picks one of two tables, and its entries go before those that all reports
 * share; a tag that is in neither gives null. The pointers lead into constant arrays of this file,
 * so callers may keep them and must not delete them.
 */
#include "reports/tag_styles.h"

#include <array>
#include <span>

namespace zintra {

namespace {

// Any other code, an empty one included, is read with kStatements.
constexpr std::string_view kTableStyle = "5";

constexpr auto Keep = ReportFont::Keep;
constexpr auto AsIs = Horizontal::General;
constexpr auto Left = Horizontal::Left;
constexpr auto Right = Horizontal::Right;

constexpr TagStyle Rule(std::string_view tag, int column, RowPart part) {
    return {tag, column, part, Keep, AsIs, "", RowLook::RuleBelow};
}
constexpr TagStyle ColumnHeading(std::string_view tag, std::string_view numberFormat = "") {
    return {tag, 0, RowPart::Row, Keep, AsIs, numberFormat, RowLook::ColumnHeading};
}
constexpr TagStyle Figures(std::string_view tag, RowPart part, std::string_view numberFormat) {
    return {tag, 0, part, Keep, Right, numberFormat};
}

constexpr std::array kAllReports{
    TagStyle{"font1", 0, RowPart::Cell, ReportFont::Title, Left},
    TagStyle{"font2", 0, RowPart::Cell, ReportFont::Client, Left},
    TagStyle{"font3", 0, RowPart::Cell, ReportFont::Heading, Left},
    Rule("Singl", 0, RowPart::Figures),
    TagStyle{"HLTot", 0, RowPart::Row, Keep, AsIs, "", RowLook::MainTotal},
};

// Years side by side.
constexpr std::array kStatements{
    ColumnHeading("statu"),
    ColumnHeading("curre", "0"),
    ColumnHeading("ageee"),
    Figures("Brack", RowPart::Figures, "0.0%"),
    Figures("%", RowPart::Cell, "0.00%"),
    Figures("Sing%", RowPart::Cell, "0.00%"),
    TagStyle{"Under", 2, RowPart::Figures, ReportFont::Heading, Left},
    TagStyle{"Left", 0, RowPart::Cell, Keep, Left},
};

// Columns of different kinds.
constexpr std::array kTables{
    Figures("%", RowPart::Figures, "0.0%"),
    Figures("%%%", RowPart::Figures, "0.00%"),
    Figures("%%%%", RowPart::Cell, "0.00%"),
    Figures("$", RowPart::Figures, "$#,##0"),
    Figures("+", RowPart::Figures, "+#,##0;-#,##0"),
    Figures("$$", RowPart::Cell, "$#,##0_);[Red](-$#,##0)"),
    Figures("dblb", RowPart::Cell, "$#,##0_);[Red](-$#,##0)"),
    Figures("TOTAL", RowPart::Figures, "#,##0"),
    Rule("Under", 1, RowPart::Row),
    Rule("Under", 2, RowPart::Figures),
    Rule("Sin41", 0, RowPart::Figures),
    Rule("Bordr", 0, RowPart::Figures),
};

// The first match wins. An entry for any column must therefore stand behind entries of the same
// tag that name a column, or it hides them.
const TagStyle* Find(std::span<const TagStyle> styles, const RowFormatTag& tag) {
    for (const TagStyle& style : styles) {
        if (style.Tag == tag.Tag && (style.Column == 0 || style.Column == tag.Column)) {
            return &style;
        }
    }
    return nullptr;
}

}  // namespace

// The same tag can give different styles: "%" means "0.0%" from the second column on in style "5",
// but "0.00%" in a single cell elsewhere. "Under" in column 3 finds nothing with any code, as its
// entries name columns 1 and 2.
const TagStyle* FindTagStyle(std::string_view styleCode, const RowFormatTag& tag) {
    const std::span<const TagStyle> own =
        styleCode == kTableStyle ? std::span<const TagStyle>(kTables) : kStatements;
    const TagStyle* style = Find(own, tag);
    return style != nullptr ? style : Find(kAllReports, tag);
}

}  // namespace zintra
