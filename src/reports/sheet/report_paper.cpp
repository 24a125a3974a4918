#include "reports/sheet/report_paper.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "platform/number.h"
#include "platform/text.h"
#include "platform/workbook/sheet_append.h"
#include "reports/sheet/flowchart_sheet.h"
#include "reports/sheet/tag_styles.h"
#include "reports/sheet/text_width.h"

namespace zintra {

namespace {

// All measures are in points. The pages fit on letter paper, and on A4, which is a little narrower.
constexpr double kPointsPerInch = 72;
constexpr double kShortSide = 8.27 * kPointsPerInch;
constexpr double kLongSide = 11 * kPointsPerInch;
// Other programs and printers make columns and rows a little larger than we do.
constexpr double kSureWidth = 0.94;
constexpr double kSureHeight = 0.98;

constexpr double kCellPadding = 7;
constexpr double kLeastCaptions = 100;  // widths of columns
constexpr double kLeastFigures = 56;    // "-1,234,567" and some air
constexpr double kMostStretch = 1.5;

// What would need smaller print goes on on the next sheet of paper.
constexpr double kSmallestPrint = 0.68;
constexpr double kUsualSize = 10;  // larger letters may be made smaller still
// Years side by side are as many as the planner wants on a page.
constexpr double kSmallestYears = 0.4;
constexpr double kSmallestScale = 0.1;  // that files and printers know

// On a page of paper, within its margins.
struct PaperRoom {
    explicit PaperRoom(const PrintSetup& print) {
        const auto within = [](double side, double margins) {
            return std::max(side - margins * kPointsPerInch, kPointsPerInch);
        };
        Width = kSureWidth * within(print.Landscape ? kLongSide : kShortSide,
                                    print.LeftMargin + print.RightMargin);
        Height = kSureHeight * within(print.Landscape ? kShortSide : kLongSide,
                                      print.TopMargin + print.BottomMargin);
    }
    double Width;
    double Height;
};

PrintSetup SetupFor(const PrinterDefinition& printer) {
    PrintSetup print;
    print.Landscape = printer.Orientation == 0;
    print.TopMargin = printer.TopMargin;
    print.BottomMargin = printer.BottomMargin;
    print.LeftMargin = printer.LeftMargin;
    print.RightMargin = printer.RightMargin;
    return print;
}

double LineHeight(double fontSize) {
    return fontSize * 1.2 + 1;
}

double WidthOfCell(const Sheet& sheet, int row, int column) {
    const double width = TextWidth(sheet.Shown(row, column).Text, sheet.FontOf(row, column));
    const bool isAcross = sheet.FormatOf(row, column).Align == Horizontal::CenterAcross;
    return (isAcross ? width / 2 : width) + kCellPadding;  // over two columns
}

// What a cell needs when its text may take several lines: the widest word.
double LeastWidthOfCell(const Sheet& sheet, int row, int column) {
    const bool isAcross = sheet.FormatOf(row, column).Align == Horizontal::CenterAcross;
    if (sheet.KindOf(row, column) != CellKind::Text || isAcross) {
        return WidthOfCell(sheet, row, column);
    }
    double widest = 0;
    for (const std::string& word : Split(sheet.Text(row, column), ' ')) {
        widest = std::max(widest, TextWidth(word, sheet.FontOf(row, column)));
    }
    return widest + kCellPadding;
}

double WidthOfColumns(const Sheet& sheet, int first, int last) {
    double width = 0;
    for (int column = first; column <= last; ++column) width += PointsOf(sheet.ColumnWidth(column));
    return width;
}

// How many lines a text takes, broken between its words, and within one that is longer than a line.
int LinesOfCell(const Sheet& sheet, int row, int column, double room) {
    constexpr double kSurePart = 0.98;  // the planner's font can be a little wider
    const std::string text = sheet.Shown(row, column).Text;
    const CellFont& font = sheet.FontOf(row, column);
    if (TextWidth(text, font) <= room) return 1;
    const double line = room * kSurePart;
    const double blank = TextWidth(" ", font);
    int lines = 1;
    double used = 0;
    for (const std::string& word : Split(text, ' ')) {
        const double width = TextWidth(word, font);
        if (used > 0 && used + width > line) {
            ++lines;
            used = 0;
        }
        const double further = NotNegative(std::ceil(width / line) - 1);
        lines += static_cast<int>(further);
        used += width - further * line + blank;
    }
    return lines;
}

// A text may run on over empty cells beside it, a number may not.
bool MayRunOn(const Sheet& sheet, int row, int column) {
    if (sheet.KindOf(row, column) == CellKind::Number) return false;
    const CellFormat& format = sheet.FormatOf(row, column);
    const int beside = format.Align == Horizontal::Right ? column - 1 : column + 1;
    return format.WordWrap || sheet.KindOf(row, beside) == CellKind::Empty;
}

double HeightNeeded(const Sheet& sheet, int row, int column) {
    const double line = LineHeight(sheet.FontOf(row, column).Size);
    if (!sheet.FormatOf(row, column).WordWrap) return line;
    int last = column;
    for (const CellRange& merged : sheet.MergedRanges()) {
        if (merged.Row1 == row && merged.Column1 == column) last = merged.Column2;
    }
    return line * LinesOfCell(sheet, row, column, WidthOfColumns(sheet, column, last));
}

class PaperFitter {
  public:
    PaperFitter(Sheet& sheet, const ReportText& report, const PrinterDefinition& printer)
        : sheet_(sheet),
          report_(report),
          lastRow_(static_cast<int>(report.Rows.size())),
          lastColumn_(report.ColumnCount()),
          smallestPrint_(kSmallestPrint *
                         std::min(kUsualSize / printer.Fonts[ReportFont::Standard].Size, 1.0)) {
        sheet.Print = SetupFor(printer);
        const PaperRoom room(sheet.Print);
        paperWidth_ = room.Width;
        paperHeight_ = room.Height;
    }

    void Fit() {
        scale_ = HeightScale();
        if (report_.StyleCode == FlowchartStyle) return FitFlowchart();
        MeasureTexts();
        ChooseWidths();
        PlaceTitles();
        if (isWide_) PlaceFootnotes();
        BreakLongTexts();
        SetUpPages();
    }

  private:
    void FitFlowchart() {
        width_ = FitFlowchartColumns(sheet_, report_, paperWidth_ / scale_);
        captions_ = PointsOf(sheet_.ColumnWidth(1));
        figures_ = (width_ - captions_) / (lastColumn_ - 1);
        PlaceTitles();
        BreakLongTexts();  // below the chart
        SetUpPages();
    }

    double WidthOf(int row, int column) const { return WidthOfCell(sheet_, row, column); }
    bool HasFigures(int row) const {
        for (int column = 2; column <= lastColumn_; ++column) {
            if (sheet_.KindOf(row, column) != CellKind::Empty) return true;
        }
        return false;
    }

    template <typename Action>
    void ForHeadingRows(Action action) const {
        for (const ReportPage& page : report_.Pages) {
            for (int i = 0; i < page.HeadingLineCount; ++i) action(page.FirstRow + i);
        }
    }
    template <typename Action>
    void ForBodyRows(Action action) const {
        int row = 1;
        for (const ReportPage& page : report_.Pages) {
            for (; row < page.FirstRow; ++row) action(row);
            row += page.HeadingLineCount;
        }
        for (; row <= lastRow_; ++row) action(row);
    }

    // What it takes to bring each page of the report on a page of paper. The printer repeats the
    // heading of a report that is one endless page.
    double HeightScale() {
        double tallest = 1;
        for (std::size_t i = 0; i <= report_.Pages.size(); ++i) {
            const int first = i == 0 ? 1 : report_.Pages[i - 1].FirstRow;
            const int next = i < report_.Pages.size() ? report_.Pages[i].FirstRow : lastRow_ + 1;
            double height = 0;
            for (int row = first; row < next; ++row) height += sheet_.RowHeight(row);
            tallest = std::max(tallest, height);
        }
        const double scale = std::min(paperHeight_ / tallest, 1.0);
        isTall_ = report_.Pages.size() == 1 && scale < smallestPrint_ &&
                  report_.StyleCode != FlowchartStyle;
        return isTall_ ? 1 : std::max(scale, kSmallestScale);
    }

    void MeasureTexts() {
        ForHeadingRows([&](int row) {
            double whole = 0;  // the title and the date
            for (int column = 1; column <= lastColumn_; ++column) {
                if (sheet_.KindOf(row, column) == CellKind::Empty) continue;
                const double width = WidthOf(row, column);
                headings_ = std::max(headings_, width);
                whole += width;
            }
            longTexts_ = std::max(longTexts_, whole);
        });
        ForBodyRows([&](int row) {
            double& widest = HasFigures(row) ? captions_ : longTexts_;
            widest = std::max(widest, WidthOf(row, 1));
            for (int column = 2; column <= lastColumn_; ++column) {
                if (sheet_.KindOf(row, column) == CellKind::Empty) continue;
                figures_ = std::max(figures_, WidthOf(row, column));
                leastFigures_ = std::max(leastFigures_, LeastWidthOfCell(sheet_, row, column));
            }
        });
    }

    // A long name above two columns mustn't take the room of a second sheet of paper: it gets a
    // second line.
    void ChooseWidths() {
        const double captions = captions_;
        const double figures = figures_;
        FillPaper();
        if (!isWide_ || leastFigures_ >= figures) return;
        captions_ = captions;
        figures_ = leastFigures_;
        FillPaper();
        breaksNames_ = !isWide_;
        if (breaksNames_) return;
        captions_ = captions;
        figures_ = figures;
        FillPaper();
    }

    // The figures take the room that the captions leave, without drifting apart.
    void FillPaper() {
        const double room = paperWidth_ / scale_;
        const int columns = lastColumn_ - 1;
        captions_ = std::min(captions_, room / 2);
        figures_ = std::clamp((room - captions_) / columns, figures_, figures_ * kMostStretch);
        captions_ += std::max(std::min(longTexts_, room) - captions_ - columns * figures_, 0.0);
        // The date stands in the last column: the title needs room before it.
        captions_ +=
            std::max(std::min(headings_, room) - captions_ - (columns - 1) * figures_, 0.0);
        const bool hasYears =
            std::ranges::find(report_.ReportRowFormats, RowTag::Years, &RowFormatTag::Tag) !=
            report_.ReportRowFormats.end();
        // A long page is printed as small as its height asks, whatever its width is.
        const double smallest = std::min(hasYears ? kSmallestYears : smallestPrint_, scale_);
        isWide_ = (captions_ + columns * figures_) * smallest > paperWidth_;
        // The first column is printed on every page, and with it what it has of the heading.
        if (isWide_) captions_ = std::max(captions_, std::min(headings_, room / 2));
        width_ = captions_ + columns * figures_;
        sheet_.SetRangeColWidth({1, 1, 1, 1}, ColumnWidthOf(captions_));
        sheet_.SetRangeColWidth({1, 2, 1, lastColumn_}, ColumnWidthOf(figures_));
    }

    // The last column on the first sheet of paper.
    int LastOnPaper() const {
        if (!isWide_) return lastColumn_;  // the print is made as small as it takes
        const int fitting = 1 + static_cast<int>((paperWidth_ / scale_ - captions_) / figures_);
        return std::clamp(fitting, 2, lastColumn_);
    }

    // The title stands to the left, where it has the width of the page; the date goes to the right.
    void PlaceTitles() {
        for (const RowFormatTag& tag : report_.ReportRowFormats) {
            if (tag.Tag != RowTag::Title || tag.Column == 1) continue;
            const int row = tag.Row;
            const std::string date = sheet_.Text(row, 1);
            const std::string title = sheet_.Text(row, tag.Column);
            const CellFormat ofDate = sheet_.FormatOf(row, 1);
            CellFormat ofTitle = sheet_.FormatOf(row, tag.Column);
            ofTitle.Fill = ofDate.Fill;  // it may come from behind the last column
            sheet_.SetFormat({row, 1, row, 1}, ofTitle);
            sheet_.SetFormat({row, 2, row, lastColumn_}, ofDate);
            sheet_.SetText(row, tag.Column, "");
            sheet_.SetText(row, 1, title);
            sheet_.SetText(row, LastOnPaper(), date);
            sheet_.AlignRangeRight({row, 2, row, lastColumn_});
        }
    }

    // Beside the column that is printed on every page, they are printed once.
    void PlaceFootnotes() {
        for (const ReportPage& page : report_.Pages) {
            if (page.FootnoteRow == 0) continue;
            for (int row = page.FootnoteRow; sheet_.KindOf(row, 1) != CellKind::Empty; ++row) {
                const std::string text = sheet_.Text(row, 1);
                sheet_.SetFormat({row, 2, row, 2}, sheet_.FormatOf(row, 1));
                sheet_.SetText(row, 2, text);
                sheet_.SetText(row, 1, "");
                BreakText({row, 2, row, LastOnPaper()});
            }
        }
    }

    void BreakLongTexts() {
        ForBodyRows([&](int row) {
            BreakText({row, 1, row, HasFigures(row) ? 1 : LastOnPaper()});
            for (int column = 2; breaksNames_ && column <= lastColumn_; ++column) {
                if (sheet_.KindOf(row, column) == CellKind::Text) BreakName(row, column);
            }
        });
    }

    // A text gets as many lines as it needs within these cells of a row.
    void BreakText(const CellRange& cells) {
        const double room = WidthOfColumns(sheet_, cells.Column1, cells.Column2);
        const int row = cells.Row1;
        const int lines = LinesOfCell(sheet_, row, cells.Column1, room);
        if (lines == 1) return;
        const double lineHeight = sheet_.RowHeight(row);
        const bool wide = cells.Column1 < cells.Column2;
        if (wide) sheet_.MergeRange(cells);
        sheet_.AlignRange(cells, Horizontal::Left, true, wide ? Vertical::Center : Vertical::Top);
        sheet_.SetRowHeight(row, lineHeight * lines);
    }

    // Above its column, on the side of the figures.
    void BreakName(int row, int column) {
        const double room = PointsOf(sheet_.ColumnWidth(column));
        const double width = WidthOf(row, column);
        const Horizontal align = sheet_.FormatOf(row, column).Align;
        if (width <= room + 1 || align == Horizontal::CenterAcross) return;
        sheet_.AlignRange({row, column, row, column}, align, true, Vertical::Bottom);
        const double line = LineHeight(sheet_.FontOf(row, column).Size);
        sheet_.SetRowHeight(
            row, std::max(sheet_.RowHeight(row), line * LinesOfCell(sheet_, row, column, room)));
    }

    void SetUpPages() {
        sheet_.ClearRowPageBreaks();
        for (const ReportPage& page : report_.Pages) sheet_.AddRowPageBreak(page.FirstRow);
        scale_ = std::min(scale_, HeightScale());  // long texts have made rows higher
        if (!isWide_) scale_ = std::clamp(paperWidth_ / width_, kSmallestScale, scale_);
        PrintSetup& print = sheet_.Print;
        print.Scale = static_cast<int>(scale_ * 100 + 0.01);
        print.HeadingColumns = isWide_ ? 1 : 0;
        print.HeadingRows = isTall_ ? LastHeadingRow() : 0;
        if (isTall_) BreakBetweenGroups();
        sheet_.View = {false, false, 0, 1};  // the captions stay beside the years
        sheet_.View.ColumnHeadings = ColumnHeadings();
    }

    // A sum stays on the page of what it adds up, where that has room on one.
    void BreakBetweenGroups() {
        const double room = paperHeight_ / scale_;
        double headings = 0;
        for (int row = 1; row <= sheet_.Print.HeadingRows; ++row) headings += sheet_.RowHeight(row);
        double height = headings;
        double group = 0;  // what stands below the last empty row
        int groupStart = 0;
        for (int row = sheet_.Print.HeadingRows + 1; row <= lastRow_; ++row) {
            if (report_.Rows[static_cast<std::size_t>(row - 1)].empty()) {
                groupStart = row + 1;
                group = -sheet_.RowHeight(row);
            }
            height += sheet_.RowHeight(row);
            group += sheet_.RowHeight(row);
            if (height <= room || groupStart == 0) continue;
            sheet_.AddRowPageBreak(groupStart);
            height = headings + group;
            groupStart = 0;
        }
    }

    // On each page the rows with the filing status, years and ages.
    std::vector<ColumnHeading> ColumnHeadings() const {
        std::vector<ColumnHeading> headings;
        for (std::size_t i = 0; i < report_.Pages.size(); ++i) {
            const int end =
                i + 1 < report_.Pages.size() ? report_.Pages[i + 1].FirstRow - 1 : lastRow_;
            ColumnHeading heading{0, 0, end};
            for (const RowFormatTag& tag : report_.ReportRowFormats) {
                const bool names = tag.Tag == RowTag::FilingStatus || tag.Tag == RowTag::Years ||
                                   tag.Tag == RowTag::Ages;
                if (!names || tag.Row < report_.Pages[i].FirstRow || tag.Row > end) continue;
                if (heading.First == 0) heading.First = heading.Last = tag.Row;
                if (tag.Row == heading.Last + 1) heading.Last = tag.Row;
            }
            if (heading.First != 0) headings.push_back(heading);
        }
        return headings;
    }

    // The columns are named right below the page heading.
    int LastHeadingRow() const {
        int last = report_.Pages.front().HeadingLineCount;
        for (const RowFormatTag& tag : report_.ReportRowFormats) {
            if (tag.Row == last + 1 && tag.Tag != RowTag::Heading) ++last;
        }
        return last;
    }

    Sheet& sheet_;
    const ReportText& report_;
    const int lastRow_;
    const int lastColumn_;
    const double smallestPrint_;
    double paperWidth_ = 0;
    double paperHeight_ = 0;
    double scale_ = 1;                  // of the print
    double captions_ = kLeastCaptions;  // widths of the columns
    double figures_ = kLeastFigures;
    double leastFigures_ = kLeastFigures;  // with texts of several lines
    double longTexts_ = 0;                 // the widest text that has a row for itself
    double headings_ = 0;                  // the widest text of a page heading
    double width_ = 0;                     // of the sheet
    bool isWide_ = false;                  // goes over several sheets of paper, side by side
    bool isTall_ = false;                  // or one below the other
    bool breaksNames_ = false;             // above the figures
};

}  // namespace

int LinesOnPaper(const PrinterDefinition& printer, int columns) {
    constexpr double kNearlyAsLarge = 0.8;
    const PaperRoom room(SetupFor(printer));
    const double scale =
        std::min(kNearlyAsLarge, room.Width / (kLeastCaptions + columns * kLeastFigures));
    return static_cast<int>(room.Height /
                            (scale * LineHeight(printer.Fonts[ReportFont::Standard].Size)));
}

void FitReportSheet(Sheet& sheet, const ReportText& report, const PrinterDefinition& printer) {
    PaperFitter(sheet, report, printer).Fit();
}

// Other programs print the sheet by its scale alone, so it is made for the widest columns and the
// highest page.
void AppendReportSheet(Sheet& sheet, const Sheet& report) {
    const bool isFirst = sheet.UsedRange().Row2 == 0;
    const int first = AppendRows(sheet, report);
    if (isFirst) {
        sheet.Print = report.Print;
        return;
    }
    PrintSetup& print = sheet.Print;
    print.HeadingRows = 0;  // those of the first report aren't about the others
    print.HeadingColumns = std::max(print.HeadingColumns, report.Print.HeadingColumns);
    const PaperRoom room(print);
    double scale = std::min(print.Scale, report.Print.Scale) / 100.0;
    if (print.HeadingColumns == 0) {
        scale = std::min(scale, room.Width / WidthOfColumns(sheet, 1, sheet.LastColumn()));
    }
    double height = 0;
    double tallest = 1;
    for (int row = first; row <= sheet.LastRow(); ++row) {
        if (std::ranges::binary_search(sheet.RowPageBreaks(), row)) height = 0;
        height += sheet.RowHeight(row);
        tallest = std::max(tallest, height);
    }
    const double upright = room.Height / tallest;
    if (upright >= kSmallestPrint) scale = std::min(scale, upright);
    print.Scale = static_cast<int>(std::max(scale, kSmallestScale) * 100 + 0.01);
}

void FitCells(Sheet& sheet, const CellRange& changed) {
    const int lastColumn = sheet.LastColumn();
    const double before = WidthOfColumns(sheet, 1, lastColumn);
    const int lastRow = std::min(changed.Row2, sheet.LastRow());
    const auto forCells = [&](auto action) {
        for (int row = changed.Row1; row <= lastRow; ++row) {
            for (int column = changed.Column1; column <= changed.Column2; ++column) {
                if (sheet.KindOf(row, column) != CellKind::Empty) action(row, column);
            }
        }
    };
    forCells([&](int row, int column) {
        const int needed = ColumnWidthOf(WidthOfCell(sheet, row, column));
        if (needed <= sheet.ColumnWidth(column) || MayRunOn(sheet, row, column)) return;
        sheet.SetRangeColWidth({1, column, 1, column}, needed);
    });
    forCells([&](int row, int column) {
        const double needed = HeightNeeded(sheet, row, column);
        if (sheet.HasOwnHeight(row) && needed > sheet.RowHeight(row)) {
            sheet.SetRowHeight(row, needed);
        }
    });
    const double wider = WidthOfColumns(sheet, 1, lastColumn) / std::max(before, 1.0);
    if (sheet.Print.HeadingColumns > 0 || wider <= 1) return;
    sheet.Print.Scale = std::max(static_cast<int>(sheet.Print.Scale / wider), 10);
}

}  // namespace zintra
