#include "reports/report_paper.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "reports/text_width.h"

namespace zintra {

namespace {

// Letter paper; all measures are in points.
constexpr double kPointsPerInch = 72;
constexpr double kShortSide = 8.5 * kPointsPerInch;
constexpr double kLongSide = 11 * kPointsPerInch;

constexpr double kCellPadding = 7;
constexpr double kSmallestCaptions = 100;
constexpr double kSmallestFigures = 56;  // "-1,234,567" and some air
constexpr double kWidestStretch = 1.25;
// Smaller print is hard to read: the report goes on on the next sheet of paper then.
constexpr double kSmallestScale = 0.68;
constexpr int kLeastScalePercent = 10;  // that files and printers know

class PaperFitter {
  public:
    PaperFitter(Sheet& sheet, const ReportText& report, const PrinterDefinition& printer)
        : sheet_(sheet),
          report_(report),
          lastRow_(static_cast<int>(report.Rows.size())),
          lastColumn_(std::max(sheet.LastColumn(), 2)) {
        PrintSetup& print = sheet.Print;
        print.Landscape = printer.Orientation == 0;
        print.TopMargin = printer.TopMargin;
        print.BottomMargin = printer.BottomMargin;
        print.LeftMargin = printer.LeftMargin;
        print.RightMargin = printer.RightMargin;
        const double across = print.Landscape ? kLongSide : kShortSide;
        const double down = print.Landscape ? kShortSide : kLongSide;
        // Some programs make columns a little wider than others.
        constexpr double kSurePart = 0.94;
        paperWidth_ =
            kSurePart * (across - kPointsPerInch * (print.LeftMargin + print.RightMargin));
        paperHeight_ = down - kPointsPerInch * (print.TopMargin + print.BottomMargin);
    }

    void Fit() {
        Measure();
        ChooseWidths();
        PlaceTitles();
        if (isWide_) PlaceFootnotes();
        BreakLongTexts();
        BreakPages();
    }

  private:
    double WidthOf(int row, int column) const {
        return TextWidth(sheet_.Shown(row, column).Text, sheet_.FontOf(row, column)) + kCellPadding;
    }
    bool HasFigures(int row) const {
        for (int column = 2; column <= lastColumn_; ++column) {
            if (sheet_.KindOf(row, column) != CellKind::Empty) return true;
        }
        return false;
    }
    bool IsHeading(int row) const {
        return std::ranges::any_of(report_.Pages, [&](const ReportPage& page) {
            return row >= page.FirstRow && row < page.FirstRow + page.HeadingLineCount;
        });
    }

    void Measure() {
        for (int row = 1; row <= lastRow_; ++row) {
            const double caption = WidthOf(row, 1);
            if (IsHeading(row)) {
                MeasureHeading(row);
                continue;
            }
            if (!HasFigures(row)) {
                longTexts_ = std::max(longTexts_, caption);
                continue;
            }
            captions_ = std::max(captions_, caption);
            for (int column = 2; column <= lastColumn_; ++column) {
                figures_ = std::max(figures_, WidthOf(row, column));
            }
        }
    }

    void MeasureHeading(int row) {
        double whole = 0;  // the title and the date
        for (int column = 1; column <= lastColumn_; ++column) {
            if (sheet_.KindOf(row, column) == CellKind::Empty) continue;
            const double width = WidthOf(row, column);
            headings_ = std::max(headings_, width);
            whole += width;
        }
        longTexts_ = std::max(longTexts_, whole);
    }

    void ChooseWidths() {
        captions_ = std::min(captions_, paperWidth_ / 2);
        const int columns = lastColumn_ - 1;
        const double room = (paperWidth_ - captions_) / columns;
        figures_ = std::clamp(room, figures_, figures_ * kWidestStretch);
        const double rest = std::min(longTexts_, paperWidth_) - captions_ - columns * figures_;
        captions_ += std::max(rest, 0.0);
        isWide_ = (captions_ + columns * figures_) * kSmallestScale > paperWidth_;
        // The first column is printed on every page, and with it what it has of the heading.
        if (isWide_) captions_ = std::max(captions_, std::min(headings_, paperWidth_ / 2));
        sheet_.SetRangeColWidth({1, 1, 1, 1}, ColumnWidthOf(captions_));
        sheet_.SetRangeColWidth({1, 2, 1, lastColumn_}, ColumnWidthOf(figures_));
        width_ = PointsOf(sheet_.ColumnWidth(1)) + columns * PointsOf(sheet_.ColumnWidth(2));
    }

    // The title stands to the left, where it has the width of the page; the date goes to the right.
    void PlaceTitles() {
        const int onPaper = 1 + static_cast<int>((paperWidth_ - captions_) / figures_);
        const int dateColumn = isWide_ ? onPaper : lastColumn_;
        for (const RowFormatTag& tag : report_.ReportRowFormats) {
            if (tag.Tag != "font1" || tag.Column == 1 || !IsHeading(tag.Row)) continue;
            const std::string date = sheet_.Text(tag.Row, 1);
            const std::string title = sheet_.Text(tag.Row, tag.Column);
            const CellFormat ofDate = sheet_.FormatOf(tag.Row, 1);
            sheet_.SetFormat({tag.Row, 1, tag.Row, 1}, sheet_.FormatOf(tag.Row, tag.Column));
            sheet_.SetFormat({tag.Row, 2, tag.Row, lastColumn_}, ofDate);
            sheet_.SetText(tag.Row, tag.Column, "");
            sheet_.SetText(tag.Row, 1, title);
            sheet_.SetText(tag.Row, dateColumn, date);
            sheet_.AlignRangeRight({tag.Row, dateColumn, tag.Row, dateColumn});
        }
    }

    // Beside the column that is printed on every page they are printed once.
    void PlaceFootnotes() {
        for (const ReportPage& page : report_.Pages) {
            for (int row = page.FootnoteRow; row > 0 && row <= lastRow_; ++row) {
                const std::string text = sheet_.Text(row, 1);
                if (text.empty()) break;
                sheet_.SetFormat({row, 2, row, 2}, sheet_.FormatOf(row, 1));
                sheet_.SetText(row, 2, text);
                sheet_.SetText(row, 1, "");
            }
        }
    }

    void BreakLongTexts() {
        for (int row = 1; row <= lastRow_; ++row) {
            if (IsHeading(row)) continue;
            const bool alone = !HasFigures(row);
            const double room = alone ? std::min(width_, paperWidth_) : captions_;
            const double width = WidthOf(row, 1);
            if (width <= room + 1) continue;
            // Lines end with whole words, so they aren't full.
            constexpr double kUsedPart = 0.92;
            const double height = sheet_.RowHeight(row);
            if (alone) sheet_.MergeRange({row, 1, row, lastColumn_});
            sheet_.AlignRange({row, 1, row, 1}, Horizontal::Left, true, Vertical::Top);
            sheet_.SetRowHeight(row, height * std::ceil(width / (room * kUsedPart)));
        }
    }

    void BreakPages() {
        sheet_.ClearRowPageBreaks();
        double tallest = 0;
        double height = 0;
        for (int row = 1; row <= lastRow_; ++row) {
            const bool begins = std::ranges::any_of(
                report_.Pages, [&](const ReportPage& page) { return page.FirstRow == row; });
            if (begins) {
                sheet_.AddRowPageBreak(row);
                height = 0;
            }
            height += sheet_.RowHeight(row);
            if (!report_.Rows[static_cast<std::size_t>(row - 1)].empty()) {
                tallest = std::max(tallest, height);
            }
        }
        // One heading can be repeated by the printer. Several need their pages whole.
        const bool isTall = report_.Pages.size() == 1 && tallest * kSmallestScale > paperHeight_;
        double scale = 1;
        if (!isWide_) scale = std::min(scale, paperWidth_ / width_);
        if (!isTall) scale = std::min(scale, paperHeight_ / tallest);
        sheet_.Print.Scale = std::max(static_cast<int>(scale * 100), kLeastScalePercent);
        sheet_.Print.HeadingColumns = isWide_ ? 1 : 0;
        sheet_.Print.HeadingRows = isTall ? LastHeadingRow() : 0;
        sheet_.View = {false, false, 0, isWide_ ? 1 : 0};
    }

    // The columns are named right below the page heading.
    int LastHeadingRow() const {
        int last = report_.Pages.front().HeadingLineCount;
        for (const RowFormatTag& tag : report_.ReportRowFormats) {
            if (tag.Row == last + 1) ++last;
        }
        return last;
    }

    Sheet& sheet_;
    const ReportText& report_;
    const int lastRow_;
    const int lastColumn_;
    double paperWidth_ = 0;
    double paperHeight_ = 0;
    double captions_ = kSmallestCaptions;  // widths of the columns
    double figures_ = kSmallestFigures;
    double longTexts_ = 0;  // texts that have a row for themselves
    double headings_ = 0;   // texts of the page heading
    double width_ = 0;      // of the sheet
    bool isWide_ = false;   // goes over several sheets of paper, side by side
};

}  // namespace

void FitReportSheet(Sheet& sheet, const ReportText& report, const PrinterDefinition& printer) {
    PaperFitter(sheet, report, printer).Fit();
}

}  // namespace zintra
