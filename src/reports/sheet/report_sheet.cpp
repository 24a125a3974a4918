/*
 * Puts the rows of a report into a sheet and then gives the cells their look in layers, the later
 * ones written over the earlier. Each row of text goes to the sheet row of the same number,
 * counted from 1. The styling asks the sheet which cells hold numbers or nothing, so the sheet
 * must be loaded before it is formatted. What a tag means is looked up by the report's style code,
 * and the style found is applied to the cells that it names.
 */
#include "reports/sheet/report_sheet.h"

#include <algorithm>
#include <string>

#include "platform/text.h"
#include "reports/sheet/flowchart_sheet.h"
#include "reports/sheet/tag_styles.h"
#include "reports/sheet/text_width.h"

namespace zintra {

namespace {

// "#,##0.00" for "12.50": the sheet shows a figure with the decimals that the report gives it.
std::string FormatWithDecimals(std::size_t decimals) {
    return "#,##0." + std::string(decimals, '0');
}

// Amounts of as many digits have a separator, unless a script prints them without a format.
bool IsYear(const std::string& cell) {
    constexpr std::size_t kDigits = 4;
    const std::string_view digits = TrimRight(Trim(cell));
    // All have four digits by the time they are compared, so the order as text is the order as
    // numbers: "1987" is a year, "2300" is not, and "1,987" fails on its length.
    return digits.size() == kDigits && digits.find_first_not_of("0123456789") == digits.npos &&
           digits >= "1800" && digits < "2300";
}

class SheetStyler {
  public:
    SheetStyler(Sheet& sheet, const ReportText& report, const ReportColours& colours,
                const PrinterDefinition& printer)
        : sheet_(sheet),
          report_(report),
          colours_(colours),
          printer_(printer),
          lastRow_(static_cast<int>(report.Rows.size())),
          lastColumn_(report.ColumnCount()) {}

    // The order matters. The body sets whole formats, so it comes first; the decimals change only
    // the number format, which a tag may replace again, as for a percentage. Pages come before
    // tags, since a tag that changes a font keeps the colour that the page heading has set.
    void Style() {
        StyleBody();
        StyleDecimals();
        for (const ReportPage& page : report_.Pages) StylePage(page);
        for (const RowFormatTag& tag : report_.ReportRowFormats) {
            StyleTag(tag);
            if (tag.Tag == RowTag::Title) StyleScenario(tag.Row + 1);
            if (tag.Tag == RowTag::Frame) StyleFrame(tag);
        }
        if (report_.StyleCode == FlowchartStyle) StyleFlowchart(sheet_, report_);
    }

  private:
    CellFont FontOf(int number, CellColor color = 0) const {
        const PrinterFont& font = printer_.Fonts.at(static_cast<std::size_t>(number));
        CellFont styled{font.Name, static_cast<double>(font.Size)};
        styled.Bold = font.Bold != 0;
        styled.Italic = font.Italic != 0;
        styled.Underline = font.Underline != 0;
        styled.Color = color;
        return styled;
    }

    bool IsEmpty(int row) const { return report_.Rows[static_cast<std::size_t>(row - 1)].empty(); }

    void Fill(const CellRange& range, CellColor color) {
        if (color == AutomaticColor) return;
        sheet_.SetRangePattern(range, {Pattern::Solid, color, AutomaticColor});
    }

    // Without colours a rule parts the column headings, one or several rows, from the figures.
    void Underline(const CellRange& range) {
        // Clearing the border above leaves one rule under headings of several rows: with headings
        // in rows 4 and 5, row 5 takes away the rule of row 4 and draws its own. This needs the
        // tags to come from top to bottom.
        const CellRange above{range.Row1 - 1, range.Column1, range.Row1 - 1, range.Column2};
        sheet_.SetRangeBottomBorder(above, {});
        sheet_.SetRangeBottomBorder(range, {LineStyle::Thin, 0});
    }

    void StyleBody() {
        const CellFont standard = FontOf(ReportFont::Standard);
        sheet_.SetDefaultFont(standard.Name, SizeOfColumnDigits);
        CellFormat format;
        format.Font = standard;
        if (colours_.Body != AutomaticColor) {
            const bool plain = colours_.Body == colours_.BodyGround;
            format.Fill = {plain ? Pattern::Solid : Pattern::LightGray, colours_.Body,
                           colours_.BodyGround};
        }
        // One format serves twice: column 1 gets it without a number format, and the columns of
        // figures add their own alignment and separators to the same font and fill.
        format.Align = Horizontal::Left;
        sheet_.SetFormat({1, 1, lastRow_, 1}, format);
        format.Align = Horizontal::Right;
        format.NumberFormat = "#,##0";
        sheet_.SetFormat({1, 2, lastRow_, lastColumn_}, format);
    }

    void StyleDecimals() {
        for (int row = 1; row <= lastRow_; ++row) {
            const std::string& text = report_.Rows[static_cast<std::size_t>(row - 1)];
            if (text.find(TabChar) == std::string::npos) continue;
            int column = 0;
            for (const std::string& cell : Split(text, TabChar)) {
                ++column;
                if (sheet_.KindOf(row, column) != CellKind::Number) continue;
                const std::size_t point = cell.find('.');
                const CellRange range{row, column, row, column};
                if (point != std::string::npos) {
                    // In "12.50" the point is at 2 and the size is 5, so 5 - 2 - 1 gives two
                    // decimals.
                    sheet_.SetRangeNumberFormat(range, FormatWithDecimals(cell.size() - point - 1));
                } else if (IsYear(cell)) {
                    sheet_.SetRangeNumberFormat(range, "0");
                }
            }
        }
    }

    void StylePage(const ReportPage& page) {
        if (page.HeadingLineCount > 0) {
            const CellRange heading{page.FirstRow, 1, page.FirstRow + page.HeadingLineCount - 1,
                                    lastColumn_};
            Fill(heading, colours_.Heading);
            sheet_.SetRangeFont(heading, FontOf(ReportFont::Standard, colours_.HeadingText));
            // Rows for a firm that isn't named.
            constexpr double kMargin = 3;
            // Stops at the first row with text and before the last heading row, which keeps its
            // height even if it is empty.
            for (int row = heading.Row1; row < heading.Row2 && IsEmpty(row); ++row) {
                sheet_.SetRowHeight(row, kMargin);
            }
        }
        if (page.FootnoteRow == 0) return;
        for (int row = page.FootnoteRow; sheet_.KindOf(row, 1) != CellKind::Empty; ++row) {
            sheet_.SetRangeFont({row, 1, row, 1}, FontOf(ReportFont::Footnote));
        }
    }

    // Keep, General and an empty number format each leave what earlier steps have set. The look
    // goes last, because it may replace the font or shorten the number format.
    void StyleTag(const RowFormatTag& tag) {
        const TagStyle* style = FindTagStyle(report_.StyleCode, tag);
        if (style == nullptr) return;
        CellRange range{tag.Row, 1, tag.Row, lastColumn_};
        if (style->Part == RowPart::Figures) range.Column1 = 2;
        if (style->Part == RowPart::OwnFigures) range = OwnFigures(tag.Row);
        if (style->Part == RowPart::Cell) range.Column1 = range.Column2 = tag.Column;
        if (style->Font != ReportFont::Keep) {
            // The colour of the tagged cell stands for the whole range, so a title within a page
            // heading keeps the heading's text colour.
            const CellColor color = sheet_.FormatOf(tag.Row, tag.Column).Font.Color;
            sheet_.SetRangeFont(range, FontOf(style->Font, color));
        }
        if (style->Align != Horizontal::General) sheet_.AlignRange(range, style->Align);
        if (!style->NumberFormat.empty()) sheet_.SetRangeNumberFormat(range, style->NumberFormat);
        StyleLook(range, style->Look);
    }

    // As far as the row or the sum below it has figures.
    CellRange OwnFigures(int row) const {
        // A column is passed over only if it is empty in both rows. With six columns and figures
        // in 2 to 4, the search goes from 6 down to 4. It stops at column 2 even if that is empty
        // too.
        const auto isEmpty = [&](int column) {
            return sheet_.KindOf(row, column) == CellKind::Empty &&
                   sheet_.KindOf(row + 1, column) == CellKind::Empty;
        };
        int last = lastColumn_;
        while (last > 2 && isEmpty(last)) --last;
        return {row, 2, row, last};
    }

    // What a what-if profile assumes stands below the title.
    void StyleScenario(int row) {
        if (row > lastRow_ || sheet_.KindOf(row, 1) == CellKind::Empty) return;
        const CellColor color = sheet_.FormatOf(row, 1).Font.Color;
        sheet_.SetRangeFont({row, 1, row, 1}, FontOf(ReportFont::Heading, color));
    }

    void StyleFrame(const RowFormatTag& tag) {
        // The tag's column packs three numbers: the last digit counts rows, the one before it
        // columns, and the rest is the first column. 324 in row 10 frames columns 3 to 4 of rows
        // 10 to 13. Neither count can exceed 9.
        const int column = tag.Column / 100;
        const int columns = tag.Column / 10 % 10;
        const int rows = tag.Column % 10;
        sheet_.SetRangeOutline({tag.Row, column, tag.Row + rows - 1, column + columns - 1},
                               {LineStyle::Thin, 0});
    }

    void StyleLook(const CellRange& range, RowLook look) {
        switch (look) {
            case RowLook::Plain:
                return;
            case RowLook::RuleBelow: {
                sheet_.SetRangeBottomBorder(range, {LineStyle::Thin, 0});
                constexpr double kAir = 1.5;  // keeps the sum clear of the rule
                const int sum = range.Row1 + 1;
                return sheet_.SetRowHeight(sum, sheet_.RowHeight(sum) + kAir);
            }
            case RowLook::Ungrouped:
                // Goes cell by cell, since the decimals may differ: "#,##0.00" becomes "0.00",
                // "#,##0" becomes "0", and a format that starts otherwise stays.
                return sheet_.ChangeFormat(range, [](CellFormat& cell) {
                    constexpr std::string_view kGrouping = "#,##";
                    if (cell.NumberFormat.starts_with(kGrouping)) {
                        cell.NumberFormat.erase(0, kGrouping.size());
                    }
                });
            case RowLook::ColumnHeading: {
                CellFont font = FontOf(ReportFont::Standard, colours_.ColumnHeadingText);
                font.Bold = true;
                sheet_.SetRangeFont(range, font);
                return colours_.On ? Fill(range, colours_.ColumnHeading) : Underline(range);
            }
            case RowLook::MainTotal: {
                CellFont font = FontOf(ReportFont::Standard, colours_.TotalText);
                font.Bold = colours_.TotalBold;
                font.Italic = colours_.TotalItalic;
                sheet_.SetRangeFont(range, font);
                return Fill(range, colours_.Total);
            }
        }
    }

    Sheet& sheet_;
    const ReportText& report_;
    const ReportColours& colours_;
    const PrinterDefinition& printer_;
    const int lastRow_;
    const int lastColumn_;
};

}  // namespace

void LoadReportIntoSheet(Sheet& sheet, const ReportText& report) {
    int row = 0;
    for (const std::string& text : report.Rows) {
        // Empty rows count too, because tags and pages refer to rows by number.
        ++row;
        // Without a tab, find gives npos, which min turns into the length, so the whole row is the
        // caption. In "Wages", tab, "100", tab, "200" the first tab is at 5, and the figures go to
        // columns 2 and 3.
        const std::size_t tab = std::min(text.find(TabChar), text.size());
        sheet.SetText(row, 1, std::string_view(text).substr(0, tab));  // "2017" may be a name
        if (tab < text.size()) {
            sheet.LoadTabbedText(std::string_view(text).substr(tab + 1), row, 2);
        }
    }
}

void FormatReportSheet(Sheet& sheet, const ReportText& report, const ReportColours& colours,
                       const PrinterDefinition& printer) {
    SheetStyler(sheet, report, colours, printer).Style();
}

}  // namespace zintra
