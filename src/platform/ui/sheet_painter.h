// Draws a sheet as it is formatted, on the screen and on paper alike.
#pragma once

#include <QFont>
#include <QFontMetricsF>
#include <QPainter>
#include <optional>
#include <vector>

#include "platform/workbook/sheet.h"

namespace zintra {

// Sizes in points at full size.
struct SheetSizes {
    // At least so many rows and columns are there to see.
    explicit SheetSizes(const Sheet& sheet, int rows = 0, int columns = 0);
    double Column(int column) const { return Columns.at(static_cast<std::size_t>(column)); }
    double Row(int row) const { return Rows.at(static_cast<std::size_t>(row)); }

    CellRange Used;               // what there is to see
    std::vector<double> Columns;  // from column 1 to the last used one; 0 is a hidden one
    std::vector<double> Rows;
};

class SheetPainter {
  public:
    // The sheet has to stay as it is while the painter is used. A zoom of 1 shows it at full size.
    SheetPainter(const Sheet& sheet, const SheetSizes& sizes, double zoom, QPaintDevice& device);

    int ColumnWidth(int column) const { return Dots(sizes_.Column(column)); }  // in dots
    int RowHeight(int row) const { return Dots(sizes_.Row(row)); }

    // These rows and columns, side by side from the upper left corner of the area. Rows and columns
    // between them may be left out: a title beside them runs on over the ones that are shown.
    void Paint(QPainter& painter, const std::vector<int>& rows, const std::vector<int>& columns,
               const QRect& area, bool gridLines);

  private:
    struct Look {
        QFont Font;
        QFontMetricsF Metrics;
        QColor Text;
        QColor Fill;  // invalid without one
    };
    struct Band {  // a row or column that is shown
        int Number;
        int Start;
        int Size;
    };
    using Bands = std::vector<Band>;

    int Dots(double points) const { return qRound(points * dotsPerPoint_); }
    const Look& LookOf(int format);
    Bands Place(const std::vector<int>& numbers, int start, bool rows) const;
    const CellRange* MergedAt(int row, int column) const;
    bool IsFree(int row, int column) const;

    void PaintFills(QPainter& painter, const Bands& rows, const Bands& columns, bool gridLines);
    void PaintBorders(QPainter& painter, const Bands& rows, const Bands& columns);
    void PaintTexts(QPainter& painter, const Bands& rows, const Bands& columns, int rightEdge);
    void PaintMerged(QPainter& painter, const Bands& rows, const Bands& columns);
    void PaintBorder(QPainter& painter, const CellBorder& border, QPoint from, QPoint to) const;
    void PaintText(QPainter& painter, int row, int column, const QRect& cell, int leftEdge,
                   int rightEdge);

    const Sheet& sheet_;
    const SheetSizes& sizes_;
    const double zoom_;
    QPaintDevice& device_;
    const double dotsPerPoint_;
    std::vector<std::optional<Look>> looks_;  // by number of the cell's format
};

}  // namespace zintra
