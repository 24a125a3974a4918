/*
 * Draws the pictures of the tool buttons from lines and shapes, so that they stay sharp at the
 * size Qt asks for. PictureOf hands Qt an icon engine, whose paint method fits the 24-unit field
 * into the given place and lets Draw choose the shapes. The helpers work in field units and leave
 * pen and brush as they last set them, which some callers build on. What is drawn later covers
 * what was drawn earlier, so the order within a picture matters.
 */
#include "shell/tool_icons.h"

#include <QIconEngine>
#include <QPainter>
#include <QPainterPath>
#include <array>

namespace zintra {
namespace {

// Every picture is drawn on a field of 24 by 24 units.
constexpr qreal kField = 24;

const QColor kLine(0x3a, 0x4a, 0x5a);
const QColor kPaper(0xff, 0xff, 0xff);
const QColor kBlue(0x4f, 0x8a, 0xc9);
const QColor kYellow(0xf2, 0xc1, 0x4e);
const QColor kGreen(0x3f, 0x9b, 0x5f);

void Pen(QPainter& painter, const QColor& color, qreal width = 1.5) {
    painter.setPen(QPen(color, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
}

void Shape(QPainter& painter, const QPolygonF& corners, const QColor& fill) {
    Pen(painter, kLine);
    painter.setBrush(fill);
    painter.drawPolygon(corners);
}

// The outline cuts the upper right corner from (14.5, 2.5) to (19, 7), and the polyline adds the
// two inner edges of the fold with the pen that Shape leaves behind.
void Sheet(QPainter& painter) {
    Shape(painter, {{5, 2.5}, {14.5, 2.5}, {19, 7}, {19, 21.5}, {5, 21.5}}, kPaper);
    painter.drawPolyline(QPolygonF{{14.5, 2.5}, {14.5, 7}, {19, 7}});
}

void Lines(QPainter& painter, const QColor& color, std::initializer_list<QLineF> lines) {
    Pen(painter, color);
    for (const QLineF& line : lines) painter.drawLine(line);
}

void Plus(QPainter& painter, QPointF middle) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(kGreen);
    painter.drawEllipse(middle, 5.0, 5.0);
    Pen(painter, kPaper, 2);
    painter.drawLine(middle - QPointF(2.5, 0), middle + QPointF(2.5, 0));
    painter.drawLine(middle - QPointF(0, 2.5), middle + QPointF(0, 2.5));
}

// The disk has units of its own, 18 by 18, that are stretched to the place. For the small one of
// SaveReport the scale is 10 / 18, so its outlines get thinner too. Saving and restoring keep this
// scale from what the caller draws next.
void Disk(QPainter& painter, const QRectF& place) {
    painter.save();
    painter.translate(place.topLeft());
    painter.scale(place.width() / 18, place.height() / 18);
    Shape(painter, {{0, 0}, {15, 0}, {18, 3}, {18, 18}, {0, 18}}, kBlue);
    painter.setBrush(kPaper);
    painter.drawRect(QRectF(4, 0, 9, 6));
    painter.drawRect(QRectF(3.5, 10, 11, 8));
    painter.restore();
}

// The columns differ in height but share their foot at 18.5: 14 + 4.5, 11.5 + 7 and 9.5 + 9.
void Columns(QPainter& painter) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(kGreen);
    painter.drawRect(QRectF(8, 14, 2, 4.5));
    painter.setBrush(kYellow);
    painter.drawRect(QRectF(11, 11.5, 2, 7));
    painter.setBrush(kBlue);
    painter.drawRect(QRectF(14, 9.5, 2, 9));
}

void Slices(QPainter& painter, const std::array<QColor, 3>& colors) {
    // Qt counts angles in sixteenths of a degree, counter-clockwise from three o'clock. The first
    // slice therefore begins at the top, at 1440, and three steps of 1920 make the full 5760.
    constexpr int kThird = 120 * 16;
    Pen(painter, kLine);
    int start = 90 * 16;
    for (const QColor& color : colors) {
        painter.setBrush(color);
        painter.drawPie(QRectF(3, 3, 18, 18), start, kThird);
        start += kThird;
    }
}

// Expects a painter already scaled to the field. It may leave it moved, as Graph does, and with
// another pen and brush; Picture::paint restores them.
void Draw(QPainter& painter, ToolIcon icon) {
    switch (icon) {
        case ToolIcon::None:
            break;
        case ToolIcon::New:
            Sheet(painter);
            Plus(painter, {17.5, 17.5});
            break;
        case ToolIcon::Open:
            Shape(painter, {{2.5, 20}, {2.5, 4.5}, {9, 4.5}, {11, 7}, {19, 7}, {19, 20}}, kYellow);
            Shape(painter, {{2.5, 20}, {6, 11}, {22, 11}, {19, 20}}, kYellow.lighter(125));
            break;
        case ToolIcon::Save:
            Disk(painter, QRectF(3, 3, 18, 18));
            break;
        case ToolIcon::DataEntry:
            Sheet(painter);
            Lines(painter, kBlue, {{8, 10, 13, 10}, {8, 13.5, 12, 13.5}, {8, 17, 10, 17}});
            Shape(painter, {{11.5, 20}, {12, 17}, {19, 10}, {21.5, 12.5}, {14.5, 19.5}}, kYellow);
            break;
        case ToolIcon::Reports:
            Sheet(painter);
            Columns(painter);
            break;
        case ToolIcon::Print:
            Shape(painter, {{6.5, 9}, {6.5, 2.5}, {17.5, 2.5}, {17.5, 9}}, kPaper);
            Shape(painter, {{2.5, 9}, {21.5, 9}, {21.5, 18}, {2.5, 18}}, kBlue);
            Shape(painter, {{6.5, 14}, {17.5, 14}, {17.5, 21.5}, {6.5, 21.5}}, kPaper);
            break;
        case ToolIcon::SaveReport:
            Sheet(painter);
            Lines(painter, kBlue, {{8, 7, 11, 7}, {8, 10, 15, 10}});
            Disk(painter, QRectF(11.5, 12.5, 10, 10));
            break;
        case ToolIcon::AppendReport:
            Sheet(painter);
            Lines(painter, kBlue, {{8, 7, 11, 7}, {8, 10, 15, 10}, {8, 13.5, 11, 13.5}});
            Plus(painter, {17.5, 17.5});
            break;
        case ToolIcon::Zoom:
            // The handle comes first. Its inner end lies about 7.07 from the middle of the lens,
            // just at the rim of radius 7, so the lens covers the inner part of the round cap.
            Pen(painter, kLine, 3);
            painter.drawLine(QPointF(15, 15), QPointF(20.5, 20.5));
            Pen(painter, kLine);
            painter.setBrush(kPaper);
            painter.drawEllipse(QPointF(10, 10), 7, 7);
            Lines(painter, kBlue, {{7, 10, 13, 10}, {10, 7, 10, 13}});
            break;
        case ToolIcon::Graph:
            Pen(painter, kLine);
            painter.setBrush(kPaper);
            painter.drawRect(QRectF(2.5, 3.5, 19, 17));
            painter.translate(1, 0);
            Columns(painter);
            break;
        case ToolIcon::DataGrid:
            Pen(painter, kLine);
            painter.setBrush(kPaper);
            painter.drawRect(QRectF(2.5, 3.5, 19, 17));
            // The band has no outline and keeps clear of the frame: its left edge is at 3.5, while
            // the frame line reaches to 3.25.
            painter.fillRect(QRectF(3.5, 4.5, 17, 3.5), kYellow);
            Lines(painter, kLine,
                  {{2.5, 8.5, 21.5, 8.5},
                   {2.5, 14.5, 21.5, 14.5},
                   {9, 3.5, 9, 20.5},
                   {15.5, 3.5, 15.5, 20.5}});
            break;
        case ToolIcon::Cut:
            Lines(painter, kLine, {{7, 3, 15, 15}, {17, 3, 9, 15}});
            Pen(painter, kBlue, 2);
            painter.setBrush(Qt::NoBrush);
            painter.drawEllipse(QPointF(7.5, 18), 3, 3);
            painter.drawEllipse(QPointF(16.5, 18), 3, 3);
            break;
        case ToolIcon::Copy:
            Shape(painter, {{3, 3}, {14, 3}, {14, 17}, {3, 17}}, kPaper);
            Shape(painter, {{9, 8}, {20.5, 8}, {20.5, 21.5}, {9, 21.5}}, kPaper);
            Lines(painter, kBlue, {{12, 12, 17.5, 12}, {12, 15, 17.5, 15}, {12, 18, 15.5, 18}});
            break;
        case ToolIcon::Paste:
            Shape(painter, {{3.5, 4.5}, {17, 4.5}, {17, 20}, {3.5, 20}}, kYellow);
            Shape(painter, {{7.5, 2.5}, {13, 2.5}, {13, 6.5}, {7.5, 6.5}}, kBlue);
            Shape(painter, {{9, 10}, {20.5, 10}, {20.5, 21.5}, {9, 21.5}}, kPaper);
            Lines(painter, kBlue, {{12, 14, 17.5, 14}, {12, 17.5, 16, 17.5}});
            break;
        case ToolIcon::BlackAndWhite:
            Slices(painter, {Qt::black, Qt::white, Qt::gray});
            break;
        case ToolIcon::Colour:
            Slices(painter, {kBlue, kYellow, kGreen});
            break;
        case ToolIcon::Help: {
            Pen(painter, kLine);
            painter.setBrush(kBlue);
            painter.drawEllipse(QPointF(12, 12), 9.5, 9.5);
            QPainterPath hook({8.8, 9.5});
            hook.cubicTo({8.8, 5}, {15.2, 5}, {15.2, 9.2});
            hook.cubicTo({15.2, 11.8}, {12, 11.5}, {12, 14.5});
            Pen(painter, kPaper, 2.2);
            painter.setBrush(Qt::NoBrush);
            painter.drawPath(hook);
            // A point drawn with a round pen is a dot as wide as the pen, here 2.2 units.
            painter.drawPoint(QPointF(12, 18));
            break;
        }
    }
}

class Picture : public QIconEngine {
  public:
    explicit Picture(ToolIcon icon) : icon_(icon) {}

    // Fits the square field into the middle of the place. For 32 by 20 pixels the side is 20, the
    // picture starts 6 from the left, and the scale is 20 / 24.
    void paint(QPainter* painter, const QRect& place, QIcon::Mode mode,
               QIcon::State state) override {
        // The painter belongs to the caller, who gets it back without the scale, opacity, pen and
        // brush set here.
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        // The button of the view that is shown is disabled too, but not out of use.
        if (mode == QIcon::Disabled && state == QIcon::Off) painter->setOpacity(0.35);
        const qreal side = std::min(place.width(), place.height());
        painter->translate(QRectF(place).center() - QPointF(side / 2, side / 2));
        painter->scale(side / kField, side / kField);
        Draw(*painter, icon_);
        painter->restore();
    }
    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        QPixmap pixels(size);
        // A new pixmap holds undefined pixels, which would show around the shapes.
        pixels.fill(Qt::transparent);
        QPainter painter(&pixels);
        paint(&painter, QRect(QPoint(0, 0), size), mode, state);
        return pixels;
    }
    QIconEngine* clone() const override { return new Picture(icon_); }

  private:
    ToolIcon icon_;
};

}  // namespace

// The QIcon takes ownership of the engine. For None it is a null icon, without any engine.
QIcon PictureOf(ToolIcon icon) {
    return icon == ToolIcon::None ? QIcon() : QIcon(new Picture(icon));
}

}  // namespace zintra
