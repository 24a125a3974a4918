#include "reports/report_sheet.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <string>

#include "platform/text.h"
#include "reports/text_width.h"

namespace zintra {

namespace {

// --- What the tags of a row ask for -------------------------------------------------------------

namespace Font {  // of the printer's fonts
constexpr int Keep = -1;
constexpr int Standard = 0;
constexpr int Title = 1;
constexpr int Client = 2;
constexpr int Heading = 3;
}  // namespace Font

enum class Part { Cell, Figures, Row };  // figures: from the second column on
enum class Look { Plain, ColumnHeading, Total, Rule };

struct TagStyle {
    std::string_view Tag;
    Part Where;
    int Font = Font::Keep;
    Horizontal Align = Horizontal::General;  // General keeps what is
    std::string_view NumberFormat = {};      // so does none
    Look Extra = Look::Plain;
};

// The profile reports.
constexpr std::array kStatementTags{
    TagStyle{"font1", Part::Cell, Font::Title, Horizontal::Left},
    TagStyle{"font2", Part::Cell, Font::Client, Horizontal::Left},
    TagStyle{"font3", Part::Cell, Font::Heading, Horizontal::Left},
    TagStyle{"statu", Part::Row, Font::Keep, Horizontal::General, "", Look::ColumnHeading},
    TagStyle{"curre", Part::Row, Font::Keep, Horizontal::General, "0", Look::ColumnHeading},
    TagStyle{"ageee", Part::Row, Font::Keep, Horizontal::General, "", Look::ColumnHeading},
    TagStyle{"Brack", Part::Figures, Font::Keep, Horizontal::Right, "0.0%"},
    TagStyle{"%", Part::Cell, Font::Keep, Horizontal::Right, "0.00%"},
    TagStyle{"Singl", Part::Figures, Font::Keep, Horizontal::Right, "", Look::Rule},
    TagStyle{"HLTot", Part::Row, Font::Keep, Horizontal::General, "", Look::Total},
};

}  // namespace

void LoadReportIntoSheet(Sheet& sheet, const ReportText& report) {
    int row = 0;
    for (const std::string& text : report.Rows) {
        ++row;
        const std::size_t tab = std::min(text.find(TabChar), text.size());
        sheet.SetText(row, 1, std::string_view(text).substr(0, tab));  // "2017" may be a name
        if (tab < text.size()) {
            sheet.LoadTabbedText(std::string_view(text).substr(tab + 1), row, 2);
        }
    }
}

namespace {

class SheetStyler {
  public:
    SheetStyler(Sheet& sheet, const ReportText& report, const ReportColours& colours,
                const PrinterDefinition& printer)
        : sheet_(sheet),
          report_(report),
          colours_(colours),
          printer_(printer),
          lastRow_(static_cast<int>(report.Rows.size())),
          lastColumn_(std::max(sheet.LastColumn(), 2)) {}

    void Style() {
        StyleBody();
        for (const ReportPage& page : report_.Pages) StylePageHeading(page);
        for (const RowFormatTag& tag : report_.ReportRowFormats) StyleTag(tag);
        FitColumns();
    }

  private:
    CellFont FontOf(int number, CellColor color = 0) const {
        const PrinterFont& font = printer_.Fonts.at(static_cast<std::size_t>(number));
        return {font.Name,
                static_cast<double>(font.Size),
                font.Bold != 0,
                font.Italic != 0,
                font.Underline != 0,
                false,
                color};
    }

    void Fill(const CellRange& range, CellColor color) {
        if (color == AutomaticColor) return;
        sheet_.SetRangePattern(range, {Pattern::Solid, color, AutomaticColor});
    }

    void StyleBody() {
        const PrinterFont& standard = printer_.Fonts[Font::Standard];
        sheet_.SetDefaultFont(standard.Name, standard.Size);
        CellFormat format;
        format.Font = FontOf(Font::Standard);
        if (colours_.Body != AutomaticColor) {
            const bool plain = colours_.Body == colours_.BodyGround;
            format.Fill = {plain ? Pattern::Solid : Pattern::LightGray, colours_.Body,
                           colours_.BodyGround};
        }
        format.Align = Horizontal::Left;
        sheet_.SetFormat({1, 1, lastRow_, 1}, format);
        format.Align = Horizontal::Right;
        format.NumberFormat = "#,##0";
        sheet_.SetFormat({1, 2, lastRow_, lastColumn_}, format);
    }

    void StylePageHeading(const ReportPage& page) {
        if (page.HeadingLineCount == 0) return;
        const CellRange range{page.FirstRow, 1, page.FirstRow + page.HeadingLineCount - 1,
                              lastColumn_};
        Fill(range, colours_.Heading);
        sheet_.SetRangeFont(range, FontOf(Font::Standard, colours_.HeadingText));
    }

    void StyleTag(const RowFormatTag& tag) {
        const auto style = std::ranges::find(kStatementTags, tag.Tag, &TagStyle::Tag);
        if (style == kStatementTags.end()) return;
        const int first = style->Where == Part::Cell  ? tag.Column
                          : style->Where == Part::Row ? 1
                                                      : 2;
        const int last = style->Where == Part::Cell ? tag.Column : lastColumn_;
        const CellRange range{tag.Row, first, tag.Row, last};
        if (style->Font != Font::Keep) {
            const bool heading = style->Font != Font::Heading;
            sheet_.SetRangeFont(range, FontOf(style->Font, heading ? colours_.HeadingText : 0));
        }
        if (style->Align != Horizontal::General) sheet_.AlignRange(range, style->Align);
        if (!style->NumberFormat.empty()) sheet_.SetRangeNumberFormat(range, style->NumberFormat);
        StyleLook(range, style->Extra);
    }

    void StyleLook(const CellRange& range, Look look) {
        if (look == Look::Rule) sheet_.SetRangeBottomBorder(range, {LineStyle::Thin, 0});
        if (look == Look::ColumnHeading) {
            CellFont font = FontOf(Font::Standard, colours_.ColumnHeadingText);
            font.Bold = true;
            sheet_.SetRangeFont(range, font);
            Fill(range, colours_.ColumnHeading);
        }
        if (look == Look::Total) {
            CellFont font = FontOf(Font::Standard, colours_.TotalText);
            font.Bold = colours_.TotalBold;
            font.Italic = colours_.TotalItalic;
            sheet_.SetRangeFont(range, font);
            Fill(range, colours_.Total);
        }
    }

    void FitColumns() {
        sheet_.SetRangeColWidth({1, 1, 1, 1}, 7000);
        sheet_.SetRangeColWidth({1, 2, 1, lastColumn_}, 3000);
    }

    Sheet& sheet_;
    const ReportText& report_;
    const ReportColours& colours_;
    const PrinterDefinition& printer_;
    const int lastRow_;
    const int lastColumn_;
};

}  // namespace

void FormatReportSheet(Sheet& sheet, const ReportText& report, const ReportColours& colours,
                       const PrinterDefinition& printer) {
    SheetStyler(sheet, report, colours, printer).Style();
}

void SetSheetPrintOptions(Sheet& sheet, const ReportText& report,
                          const PrinterDefinition& printer) {
    PrintSetup& print = sheet.Print;
    print.Landscape = printer.Orientation == 0;
    print.TopMargin = printer.TopMargin;
    print.BottomMargin = printer.BottomMargin;
    print.LeftMargin = printer.LeftMargin;
    print.RightMargin = printer.RightMargin;
    sheet.View = {false, false, 0, 0};
    sheet.ClearRowPageBreaks();
    for (const ReportPage& page : report.Pages) sheet.AddRowPageBreak(page.FirstRow);
}

}  // namespace zintra
