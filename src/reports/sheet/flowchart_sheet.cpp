#include "reports/sheet/flowchart_sheet.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "reports/sheet/text_width.h"

namespace zintra {

namespace {

constexpr CellBorder kLine{LineStyle::Thin, 0};
constexpr int kLastColumn = 7;

std::vector<CellRange> BoxesOf(const ReportText& report) {
    std::vector<CellRange> boxes;
    for (const RowFormatTag& tag : report.ReportRowFormats) {
        if (tag.Tag != RowTag::Box) continue;
        const int column = tag.Column / 10;
        boxes.push_back({tag.Row, column, tag.Row + tag.Column % 10, column + 1});
    }
    return boxes;
}

int FirstRowOf(const ReportText& report) {
    const ReportPage& page = report.Pages.front();
    return page.FirstRow + page.HeadingLineCount;
}

class FlowchartStyler {
  public:
    FlowchartStyler(Sheet& sheet, const ReportText& report)
        : sheet_(sheet), report_(report), boxes_(BoxesOf(report)) {}

    void Style() {
        StyleCells();
        for (const CellRange& box : boxes_) {
            sheet_.SetRangeOutline(box, kLine);
            ConnectToNext(box);
        }
        for (const RowFormatTag& tag : report_.ReportRowFormats) {
            const CellRange cell{tag.Row, tag.Column, tag.Row, tag.Column};
            if (tag.Tag == RowTag::Underlined) sheet_.SetRangeBottomBorder(cell, kLine);
            if (tag.Tag == RowTag::Arrow) LeadTo(tag);
            if (tag.Tag != RowTag::Share) continue;
            sheet_.AlignRangeLeft(cell);
            sheet_.SetRangeNumberFormat(cell, "\" \"0.0%");
        }
    }

  private:
    void StyleCells() {
        const int last = static_cast<int>(report_.Rows.size());
        for (int row = FirstRowOf(report_); row <= last; ++row) {
            for (int column = 2; column <= kLastColumn; ++column) {
                const CellRange cell{row, column, row, column};
                const CellKind kind = sheet_.KindOf(row, column);
                if (kind == CellKind::Text) sheet_.AlignRangeLeft(cell);
                if (kind == CellKind::Number) sheet_.SetRangeNumberFormat(cell, "$#,##0");
            }
        }
    }

    // Down the middle to the next box below, except behind a text.
    void ConnectToNext(const CellRange& box) {
        const auto next = std::ranges::find_if(boxes_, [&](const CellRange& other) {
            return other.Column1 == box.Column1 && other.Row1 > box.Row2;
        });
        if (next == boxes_.end()) return;
        const int column = box.Column1;
        for (int row = box.Row2 + 1; row < next->Row1; ++row) {
            if (sheet_.KindOf(row, column) == CellKind::Text &&
                sheet_.Text(row, column).size() > 1) {
                continue;
            }
            sheet_.SetRangeRightBorder({row, column, row, column}, kLine);
        }
    }

    // Heads in columns 4 and 5 point to the boxes beside them, with the tip between two rows; one
    // in column 6 points down to the box below.
    void LeadTo(const RowFormatTag& arrow) {
        const int row = arrow.Row;
        if (arrow.Column == 6) {
            sheet_.AlignRangeRight({row, 6, row, 6});
            return;
        }
        if (arrow.Column == 5) sheet_.AlignRangeRight({row, 5, row + 1, 5});
        sheet_.SetRangeTopBorder({row + 1, 4, row + 1, 5}, kLine);
        const auto above = std::ranges::find_if(
            boxes_, [&](const CellRange& box) { return box.Column1 == 4 && box.Row2 == row - 2; });
        if (above != boxes_.end()) sheet_.SetRangeRightBorder({row - 1, 4, row, 4}, kLine);
    }

    Sheet& sheet_;
    const ReportText& report_;
    const std::vector<CellRange> boxes_;
};

}  // namespace

void StyleFlowchart(Sheet& sheet, const ReportText& report) {
    FlowchartStyler(sheet, report).Style();
}

double FitFlowchartColumns(Sheet& sheet, const ReportText& report, double page) {
    constexpr double kMargin = 20;
    constexpr double kPadding = 9;
    constexpr double kLeast = 60;
    const int lastColumn = std::min(sheet.LastColumn(), kLastColumn);  // one death takes fewer
    std::vector<double> widths(static_cast<std::size_t>(lastColumn) + 1, kLeast);
    widths[1] = kMargin;
    const auto width = [&](int row, int column) {
        return TextWidth(sheet.Shown(row, column).Text, sheet.FontOf(row, column)) + kPadding;
    };
    const int last = static_cast<int>(report.Rows.size());
    const int first = FirstRowOf(report);
    const auto forCells = [&](auto action) {
        for (int row = first; row <= last; ++row) {
            for (int column = 2; column <= lastColumn; ++column) {
                if (sheet.KindOf(row, column) == CellKind::Empty) continue;
                const bool runsOn = column < lastColumn && column % 2 == 0 &&
                                    sheet.KindOf(row, column + 1) == CellKind::Empty;
                action(row, column, runsOn);
            }
        }
    };
    forCells([&](int row, int column, bool runsOn) {
        double& own = widths[static_cast<std::size_t>(column)];
        if (!runsOn) own = std::max(own, width(row, column));
    });
    // A caption without an amount beside it has both columns of its box.
    forCells([&](int row, int column, bool runsOn) {
        const auto place = static_cast<std::size_t>(column);
        if (!runsOn) return;
        widths[place + 1] = std::max(widths[place + 1], width(row, column) - widths[place]);
    });
    // The share beside the boxes of one death, below the date, stays narrow: the title needs the
    // room before it.
    const double fixed = lastColumn < kLastColumn ? widths.back() : 0;
    const double needed = std::accumulate(widths.begin() + 1, widths.end(), -fixed);
    const double stretch = std::max((page - fixed) / needed, 1.0);
    for (int column = 1; column <= lastColumn; ++column) {
        const double own = widths[static_cast<std::size_t>(column)];
        const bool stays = fixed > 0 && column == lastColumn;
        sheet.SetRangeColWidth({1, column, 1, column}, ColumnWidthOf(stays ? own : stretch * own));
    }
    return stretch * needed + fixed;
}

}  // namespace zintra
