/*
 * Paints charts with a QPainter and turns them into images and metafiles. DrawChart lays a chart
 * out as shapes and labels in points, with text widths from TextWidthOn; PaintShape and PaintLabel
 * then put these on the device. Start fills the state they share, such as scale_, fontZoom_ and
 * smooth_, so it has to run before a chart's shapes are painted; PictureFile instead sets the two
 * scales by hand on a painter of its own. Sizes and scaled copies of picture files are kept in
 * sizes_ and pictures_, so that repainting needn't read the files again.
 */
#include "platform/ui/chart_painter.h"

#include <QFile>
#include <QFontMetricsF>
#include <QImageReader>
#include <QPaintEngine>
#include <QPainterPath>
#include <cmath>
#include <memory>
#include <optional>
#include <vector>

#include "platform/chart/metafile.h"
#include "platform/error.h"
#include "platform/text.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

QColor Color(ChartColor color) {
    return QColor::fromRgb(static_cast<QRgb>(color | 0xFF000000U));
}

QFont FontOf(const ChartFont& font, double zoom) {
    QFont shown(Shown(font.Name));
    // Qt refuses a point size of zero or less; the floor keeps tiny zooms and a size of 0 above
    // that.
    shown.setPointSizeF(std::max(font.Size * zoom, 0.5));
    shown.setBold(font.Bold);
    shown.setItalic(font.Italic);
    shown.setUnderline(font.Underline);
    shown.setStrikeOut(font.Strikeout);
    return shown;
}

QGradient GradientOf(const ChartFill& fill) {
    QGradient gradient;
    if (fill.Gradient == GradientKind::Ovals) {
        // From the middle to a corner of the unit square is 0.707, so the second colour is reached
        // just at the corners.
        gradient = QRadialGradient(QPointF(0.5, 0.5), 0.71);
    } else {
        const bool down = fill.Gradient == GradientKind::Downwards;
        gradient = QLinearGradient(QPointF(0, 0), down ? QPointF(0, 1) : QPointF(1, 0));
    }
    // Places in the gradient run from 0 to 1 across the shape that is painted, whatever its size.
    gradient.setCoordinateMode(QGradient::ObjectMode);
    gradient.setColorAt(0, Color(fill.First));
    gradient.setColorAt(1, Color(fill.Second));
    return gradient;
}

// Rectangles within each other, the first colour in the middle.
void FillWithRectangles(QPainter& painter, const ChartFill& fill, const QRectF& bounds) {
    constexpr int kSteps = 48;
    for (int i = 0; i < kSteps; ++i) {
        const double share = static_cast<double>(i) / kSteps;
        const double x = bounds.width() / 2 * share;
        const double y = bounds.height() / 2 * share;
        const QColor first = Color(fill.First);
        const QColor second = Color(fill.Second);
        // Each rectangle covers the inner part of the one before. A share of 0 gives the second
        // colour and 24 / 48 the middle of both: 200 and 100 make 150.
        const auto mix = [&](int from, int to) { return qRound(to + (from - to) * share); };
        painter.fillRect(bounds.adjusted(x, y, -x, -y),
                         QColor(mix(first.red(), second.red()), mix(first.green(), second.green()),
                                mix(first.blue(), second.blue())));
    }
}

// Nothing for other kinds of pictures, or when the file can't be read.
std::optional<ChartDrawing> MetafileFrom(const Path& file) {
    if (UpperCase(file.extension().string()) != ".WMF") return std::nullopt;
    QFile content(QString::fromStdString(file.string()));
    if (!content.open(QIODevice::ReadOnly)) return std::nullopt;
    try {
        return ReadMetafile(content.readAll().toStdString());
    } catch (const RuntimeError&) {
        return std::nullopt;
    }
}

}  // namespace

ChartTextWidth TextWidthOn(QPaintDevice& device, double zoom) {
    // Dots for each point: 96 dots an inch at zoom 1 give 4/3, so 40 dots of text are reported as
    // 30 points.
    const double scale = device.logicalDpiY() / 72.0 * zoom;
    // Charts have few fonts and many texts.
    auto metrics = std::make_shared<std::vector<std::pair<ChartFont, QFontMetricsF>>>();
    // The device is held by reference and has to outlive the function; copies of the function
    // share the metrics.
    return [&device, zoom, scale, metrics](const ChartFont& font, std::string_view text) {
        for (const auto& [known, found] : *metrics) {
            if (known == font) return found.horizontalAdvance(Shown(text)) / scale;
        }
        metrics->emplace_back(font, QFontMetricsF(FontOf(font, zoom), &device));
        return metrics->back().second.horizontalAdvance(Shown(text)) / scale;
    };
}

void ChartPainter::Start(QPainter& painter, const QRectF& area, double zoom, Quality quality) {
    smooth_ = quality == Quality::Final;
    dots_ = painter.paintEngine()->type() == QPaintEngine::Raster;
    scale_ = painter.device()->logicalDpiY() / 72.0 * zoom;
    origin_ = area.topLeft();
    fontZoom_ = zoom;
}

void ChartPainter::Paint(QPainter& painter, const Chart& chart, const QRectF& area, double zoom,
                         Quality quality) {
    Start(painter, area, zoom, quality);
    // Dividing by scale_ gives the layout its room in points: 800 dots at 96 an inch and zoom 1
    // are 600. That is why Start comes first.
    const ChartDrawing drawing =
        DrawChart(chart, looks_, area.width() / scale_, area.height() / scale_,
                  TextWidthOn(*painter.device(), zoom));
    painter.save();
    painter.setClipRect(area, Qt::IntersectClip);
    Paint(painter, drawing);
    painter.restore();
}

void ChartPainter::Paint(QPainter& painter, const ChartDrawing& drawing) {
    painter.setRenderHint(QPainter::Antialiasing, smooth_);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    for (const ChartShape& shape : drawing.Shapes) PaintShape(painter, shape);
    for (const ChartLabel& label : drawing.Labels) PaintLabel(painter, label);
}

std::string ChartPainter::Metafile(const Chart& chart, double width, double height) {
    constexpr int kDotsPerInch = 96;
    constexpr double kDots = kDotsPerInch / 72.0;  // for each point
    // Nothing is painted on this image; it lends its resolution, 96 dots an inch, to the measuring
    // of texts.
    QImage screen(1, 1, QImage::Format_RGB32);
    screen.setDotsPerMeterX(qRound(kDotsPerInch / 0.0254));
    screen.setDotsPerMeterY(qRound(kDotsPerInch / 0.0254));
    const ChartFill& ground = chart.Graph.Fill;
    const QColor behind = ground.Is == ChartFill::Kind::Solid ? Color(ground.First) : Qt::white;
    const ShapeDots dotsOf = [&](const ChartShape& shape) {
        QPolygonF outline;
        for (const ChartSpot& spot : shape.Outline)
            outline.append({spot.X * kDots, spot.Y * kDots});
        const QRectF bounds = outline.boundingRect();
        QImage image(bounds.size().toSize().expandedTo(QSize(1, 1)), QImage::Format_RGB32);
        image.setDotsPerMeterX(screen.dotsPerMeterX());
        image.setDotsPerMeterY(screen.dotsPerMeterY());
        // Smooth edges mix with what lies behind, so the picture starts with the colour of the
        // ground; a ground that isn't one solid colour counts as white.
        image.fill(behind);
        QPainter painter(&image);
        // The negative corner as origin moves the shape to the top left of its own small picture.
        // This overwrites the shared state, which painting a whole chart sets anew.
        Start(painter, QRectF(-bounds.topLeft(), bounds.size()), 1, Quality::Final);
        ChartShape picture = shape;
        picture.Edge = NoChartPen;
        PaintShape(painter, picture);
        painter.end();
        DotPicture dots{.Width = image.width(), .Height = image.height(), .Dots = {}};
        for (int y = 0; y < image.height(); ++y) {
            for (int x = 0; x < image.width(); ++x)
                dots.Dots.push_back(image.pixel(x, y) & 0xFFFFFF);
        }
        return dots;
    };
    return WriteMetafile(DrawChart(chart, looks_, width, height, TextWidthOn(screen)), looks_,
                         dotsOf);
}

QImage ChartPainter::Picture(const Chart& chart, double width, double height, int dotsPerInch) {
    const double dots = dotsPerInch / 72.0;
    QImage picture(qRound(width * dots), qRound(height * dots), QImage::Format_RGB32);
    // Start takes its scale from the resolution of the image, so this must be set before painting:
    // 360 points at 150 dots an inch become 750 dots.
    picture.setDotsPerMeterX(qRound(dotsPerInch / 0.0254));
    picture.setDotsPerMeterY(qRound(dotsPerInch / 0.0254));
    picture.fill(Qt::white);
    QPainter painter(&picture);
    Paint(painter, chart, picture.rect());
    return picture;
}

QPen ChartPainter::PenOf(const ChartPen& pen) const {
    if (pen.Style <= 0 || pen.Width <= 0) return QPen(Qt::NoPen);
    // The finest lines are quickest.
    const double width = pen.Width * scale_;
    // Width 0 is Qt's pen of one dot at whatever scale. Below final quality it stands in for lines
    // up to 1.5 dots, such as one point at 96 dots an inch, which is 1.33.
    QPen shown(Color(pen.Color), smooth_ || width > 1.5 ? width : 0);
    shown.setCapStyle(pen.Round ? Qt::RoundCap : Qt::FlatCap);
    shown.setJoinStyle(pen.Round ? Qt::RoundJoin : Qt::BevelJoin);
    const auto style = static_cast<std::size_t>(pen.Style);
    // A dash needs a gap: a style without an entry, or whose second length isn't above 0, stays
    // solid. Qt counts the lengths in pen widths.
    if (style < looks_.Lines.size() && looks_.Lines[style].size() > 1 &&
        looks_.Lines[style][1] > 0) {
        QList<qreal> dashes;
        for (const double length : looks_.Lines[style]) dashes.append(length);
        shown.setDashPattern(dashes);
    }
    return shown;
}

QBrush ChartPainter::PatternOf(const ChartFill& fill) const {
    const auto& all = fill.Is == ChartFill::Kind::Hatch ? looks_.Hatches : looks_.Patterns;
    const auto number = static_cast<std::size_t>(fill.Number);
    if (fill.Number < 0 || number >= all.size()) return QBrush(Color(fill.First));
    QImage dots(8, 8, QImage::Format_RGB32);
    for (int y = 0; y < 8; ++y) {
        for (int x = 0; x < 8; ++x) {
            // The highest bit is the left dot: 0x80 sets just x = 0 of its row.
            const bool set = (all[number][static_cast<std::size_t>(y)] >> (7 - x) & 1) != 0;
            dots.setPixelColor(x, y, Color(set ? fill.First : fill.Second));
        }
    }
    QBrush brush(dots);
    const double size = std::max(ChartLooks::DotSize * scale_, 1.0);
    brush.setTransform(QTransform::fromScale(size, size));
    return brush;
}

void ChartPainter::PaintShape(QPainter& painter, const ChartShape& shape) {
    QPolygonF outline;
    outline.reserve(static_cast<qsizetype>(shape.Outline.size()));
    for (const ChartSpot& spot : shape.Outline) outline.append(Place(spot));
    if (shape.Closed && shape.Fill.Is != ChartFill::Kind::None) {
        Fill(painter, shape, outline);
        return;
    }
    if (shape.Edge.Style == 0) return;
    painter.setPen(PenOf(shape.Edge));
    painter.setBrush(Qt::NoBrush);
    shape.Closed ? painter.drawPolygon(outline) : painter.drawPolyline(outline);
}

void ChartPainter::Fill(QPainter& painter, const ChartShape& shape, const QPolygonF& outline) {
    const ChartFill& fill = shape.Fill;
    const QRectF bounds = outline.boundingRect();
    const bool rectangles =
        fill.Is == ChartFill::Kind::Gradient && fill.Gradient == GradientKind::Rectangles;
    QBrush brush;
    // These two kinds are painted right away under a clip, added to the one already set, and leave
    // the brush empty: the polygon drawn further down then adds just the edge. The clip has to be
    // undone before that, or it would cut off the outer half of the line.
    if (fill.Is == ChartFill::Kind::Picture || rectangles) {
        painter.save();
        QPainterPath path;
        path.addPolygon(outline);
        painter.setClipPath(path, Qt::IntersectClip);
        rectangles ? FillWithRectangles(painter, fill, bounds)
                   : FillWithPicture(painter, shape, bounds);
        painter.restore();
    } else if (fill.Is == ChartFill::Kind::Solid) {
        brush = QBrush(Color(fill.First));
    } else if (fill.Is == ChartFill::Kind::Gradient) {
        brush = QBrush(GradientOf(fill));
    } else {
        brush = PatternOf(fill);
    }
    if (brush.style() == Qt::NoBrush && shape.Edge.Style == 0) return;
    painter.setBrush(brush);
    if (!shape.Joined) {
        painter.setPen(PenOf(shape.Edge));
        painter.drawPolygon(outline);
        return;
    }
    // Smooth edges let the ground shine through where two parts meet, unless a line in the colour
    // of the part covers it.
    const double width = dots_ ? 1 : 0.6 * scale_;
    // An image without smoothing has hard edges that leave no seam, so the parts need no line
    // there.
    const bool covers = smooth_ || !dots_;
    painter.setPen(covers ? QPen(brush, width, Qt::SolidLine, Qt::FlatCap, Qt::BevelJoin)
                          : QPen(Qt::NoPen));
    painter.drawPolygon(outline);
}

Path ChartPainter::FileOf(const std::string& picture) const {
    return LocateOnDisk(programFolder_ / Path(Utf8FromText(picture)));
}

QSizeF ChartPainter::SizeOf(const std::string& name) {
    const auto known = sizes_.find(name);
    if (known != sizes_.end()) return known->second;
    const Path file = FileOf(name);
    QSizeF size;
    if (const std::optional<ChartDrawing> drawing = MetafileFrom(file)) {
        // Points become dots of 96 an inch, the unit in which FillWithPicture counts ordinary
        // images too: 72 points make 96.
        size = QSizeF(drawing->Width, drawing->Height) * 96 / 72;
    } else if (!name.empty()) {
        size = QImageReader(QString::fromStdString(file.string())).size();
    }
    // An empty size is kept as well, so a missing file is looked for once.
    return sizes_[name] = size;
}

const QImage& ChartPainter::PictureFile(const std::string& name, const QSize& size) {
    QImage& picture = pictures_[{name, {size.width(), size.height()}}];
    if (!picture.isNull()) return picture;
    const Path file = FileOf(name);
    if (const std::optional<ChartDrawing> drawing = MetafileFrom(file)) {
        picture = QImage(size, QImage::Format_ARGB32_Premultiplied);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        painter.scale(size.width() / drawing->Width, size.height() / drawing->Height);
        // A second painter, because this one is in the middle of a chart and its own scale_ and
        // fontZoom_ are still needed.
        ChartPainter other(looks_, programFolder_);
        other.scale_ = 1;
        // The QPainter already scales, so a point must be one unit here: at 96 dots an inch the
        // zoom is 0.75, and a 12-point font comes out at 12 units.
        other.fontZoom_ = 72.0 / picture.logicalDpiY();
        other.Paint(painter, *drawing);
        return picture;
    }
    QImageReader reader(QString::fromStdString(file.string()));
    reader.setScaledSize(size);
    picture = reader.read();
    // A single clear dot takes the place of an unreadable picture. A null image would be taken for
    // one not loaded yet and read again each time.
    if (picture.isNull()) {
        picture = QImage(1, 1, QImage::Format_ARGB32);
        picture.fill(Qt::transparent);
    }
    return picture;
}

void ChartPainter::FillWithPicture(QPainter& painter, const ChartShape& shape,
                                   const QRectF& bounds) {
    const std::string& name = shape.Fill.Picture;
    const QSizeF dots = SizeOf(name);
    if (bounds.isEmpty()) return;
    if (dots.isEmpty()) {  // the file is gone
        painter.fillRect(bounds, Color(shape.Fill.First));
        return;
    }
    // At full size a dot is a 96th of an inch; bars repeat their picture as wide as they are.
    QSizeF size = dots * (0.75 * scale_);
    if (shape.Tile > 0) {
        const double side = shape.Tile * scale_;
        size = dots.scaled(side, side, Qt::KeepAspectRatio);
    }
    const auto draw = [&](const QRectF& place) {
        // On a dense screen a unit is several dots: at a ratio of 2 a place of 100 by 50 asks for
        // 200 by 100. The limit of 4000 bounds the memory; drawImage stretches the picture to its
        // place anyway.
        const double detail = painter.device()->devicePixelRatioF();
        const QSize wanted =
            (place.size() * detail).toSize().expandedTo(QSize(1, 1)).boundedTo(QSize(4000, 4000));
        painter.drawImage(place, PictureFile(name, wanted));
    };
    const auto centred = [&](const QSizeF& fitted) {
        return QRectF(bounds.center() - QPointF(fitted.width() / 2, fitted.height() / 2), fitted);
    };
    bool across = true;
    bool down = true;
    switch (shape.Fill.Display) {
        case PictureDisplay::Stretched:
            draw(bounds);
            return;
        case PictureDisplay::OriginalSize:
            draw(centred(size));
            return;
        case PictureDisplay::InProportion:
            if (shape.Tile > 0) break;  // as wide as the bar, one after the other
            [[fallthrough]];
        case PictureDisplay::CentredInProportion:
            draw(centred(dots.scaled(bounds.size(), Qt::KeepAspectRatio)));
            return;
        case PictureDisplay::Row:
            down = false;
            break;
        case PictureDisplay::Column:
            across = false;
            break;
        case PictureDisplay::Tiled:
            break;
    }
    // From the foot of a bar upwards, from the left to the right.
    size = size.expandedTo(QSizeF(2, 2));
    // Goes on until a row would lie wholly above the bounds: a height of 100 with rows of 40 gives
    // three, and the clip set in Fill cuts the third.
    for (double y = bounds.bottom() - size.height(); y > bounds.top() - size.height();
         y -= size.height()) {
        for (double x = bounds.left(); x < bounds.right(); x += size.width()) {
            draw({QPointF(x, y), size});
            if (!across) break;
        }
        if (!down) break;
    }
}

void ChartPainter::PaintLabel(QPainter& painter, const ChartLabel& label) {
    const QFont font = FontOf(label.Font, fontZoom_);
    const QFontMetricsF metrics(font, painter.device());
    const QString text = Shown(label.Text);
    const double width = metrics.horizontalAdvance(text);
    const double before = label.Stands == ChartLabel::Side::FromSpot  ? 0
                          : label.Stands == ChartLabel::Side::Centred ? width / 2
                                                                      : width;
    painter.setFont(font);
    painter.setPen(Color(label.Font.Color));
    const QPointF at = Place(label.At);
    // With the baseline half the height of a capital below the spot, capitals stand centred on it.
    const double baseline = metrics.capHeight() / 2;
    if (!label.Upwards) {
        painter.drawText(at + QPointF(-before, baseline), text);
        return;
    }
    painter.save();
    // Moved first, then turned, so the text turns about its spot and the same offsets hold as for
    // level text.
    painter.translate(at);
    painter.rotate(-90);
    painter.drawText(QPointF(-before, baseline), text);
    painter.restore();
}

}  // namespace zintra
