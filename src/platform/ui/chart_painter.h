// Draws charts on anything that can be painted on: windows, pictures, printers, PDF files.
#pragma once

#include <QBrush>
#include <QImage>
#include <QPainter>
#include <QPen>
#include <map>
#include <string>
#include <utility>

#include "platform/chart/chart_drawing.h"
#include "platform/files.h"

namespace zintra {

// How wide texts are on a device.
ChartTextWidth TextWidthOn(QPaintDevice& device, double zoom = 1);

class ChartPainter {
  public:
    // With the looks and pictures of the program folder.
    explicit ChartPainter(Files& disk)
        : ChartPainter(ReadChartLooks(disk.ReadProgramFile("Graphs/looks.tsv")),
                       disk.ProgramDirectory) {}
    // Pictures without a folder of their own lie in the program folder.
    ChartPainter(ChartLooks looks, Path programFolder)
        : looks_(std::move(looks)), programFolder_(std::move(programFolder)) {}

    // Drafts are quick, for a window whose size is being changed: without smooth edges.
    enum class Quality { Final, Draft };

    // The area is in the painter's units. Texts and lines keep their size in points, whatever its
    // size is; a zoom of 2 makes them twice as large.
    void Paint(QPainter& painter, const Chart& chart, const QRectF& area, double zoom = 1,
               Quality quality = Quality::Final);

    // A picture of so many points, drawn with so many dots for each inch.
    QImage Picture(const Chart& chart, double width, double height, int dotsPerInch = 96);

    // The same as a Windows metafile.
    std::string Metafile(const Chart& chart, double width, double height);

    // Whether a file can be shown as a picture: for those that a planner chooses.
    bool CanShow(const std::string& picture) { return !SizeOf(picture).isEmpty(); }

    const ChartLooks& Looks() const { return looks_; }

  private:
    // Prepares for a device; drawings are placed at the area's corner.
    void Start(QPainter& painter, const QRectF& area, double zoom, Quality quality);
    void Paint(QPainter& painter, const ChartDrawing& drawing);
    void PaintShape(QPainter& painter, const ChartShape& shape);
    void PaintLabel(QPainter& painter, const ChartLabel& label);
    void Fill(QPainter& painter, const ChartShape& shape, const QPolygonF& outline);
    void FillWithPicture(QPainter& painter, const ChartShape& shape, const QRectF& bounds);
    QPen PenOf(const ChartPen& pen) const;
    QBrush PatternOf(const ChartFill& fill) const;
    Path FileOf(const std::string& picture) const;
    const QImage& PictureFile(const std::string& name, const QSize& size);
    QSizeF SizeOf(const std::string& name);  // in dots at full size; empty when it can't be read
    QPointF Place(const ChartSpot& spot) const {
        return {origin_.x() + spot.X * scale_, origin_.y() + spot.Y * scale_};
    }

    const ChartLooks looks_;
    const Path programFolder_;
    std::map<std::string, QSizeF> sizes_;
    std::map<std::pair<std::string, std::pair<int, int>>, QImage> pictures_;
    double scale_ = 1;  // painter's units for each point
    QPointF origin_;
    double fontZoom_ = 1;
    bool smooth_ = true;
    bool dots_ = true;  // the device shows dots, not outlines
};

}  // namespace zintra
