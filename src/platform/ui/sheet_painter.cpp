/*
 * Draws chosen rows and columns of a sheet on a paint device, scaled by a zoom. SheetSizes first
 * turns the sheet's widths and heights into points, and SheetPainter turns those into whole dots
 * of its device. For each call of Paint, Place works out where the shown rows and columns lie;
 * these bands then go through passes for fills, borders, texts and merged ranges, in this order.
 * The passes share the looks, which are fonts and colours made once for each cell format, on first
 * use.
 */
#include "platform/ui/sheet_painter.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr double Padding = 1.5;  // points between a cell's edge and its text
constexpr int GridLineColor = 0xD0D0D0;

// How much of a cell a pattern's dots or lines cover. Both colours are mixed in this proportion:
// dots would make small type hard to read, and a printer draws them as it likes.
constexpr std::array<double, Pattern::Last + 1> Coverage{0,    1,    0.5, 0.75, 0.25, 0.5,  0.5,
                                                         0.5,  0.5,  0.5, 0.75, 0.25, 0.25, 0.25,
                                                         0.25, 0.25, 0.4, 0.12, 0.06};

QColor ColorOr(CellColor color, Qt::GlobalColor automatic) {
    return color == AutomaticColor ? QColor(automatic) : ColorOf(color);
}

QColor FillColor(const CellFill& fill) {
    // An invalid colour means no fill: PaintFills then leaves the ground as it is and may draw
    // grid lines. The check also keeps the index below within Coverage.
    if (fill.Pattern == Pattern::None || fill.Pattern > Pattern::Last) return {};
    const double share = Coverage[fill.Pattern];
    const QColor dots = ColorOr(fill.Foreground, Qt::black);
    const QColor ground = ColorOr(fill.Background, Qt::white);
    // With a share of 0.25, black on white gives 0 * 0.25 + 255 * 0.75 = 191.25, so 191 in each
    // channel.
    const auto mix = [&](int dot, int back) { return qRound(dot * share + back * (1 - share)); };
    return QColor(mix(dots.red(), ground.red()), mix(dots.green(), ground.green()),
                  mix(dots.blue(), ground.blue()));
}

// Widths are counted in digits of the default font, whatever the device makes of it. Like the
// programs that made these files, we take a digit of whole pixels on a usual screen: so a text
// breaks where its row has room for it.
double DigitWidth(const Sheet& sheet) {
    constexpr int kLarge = 1000;
    constexpr double kPixel = 0.75;  // points
    QFont font(Shown(sheet.DefaultFont().Name));
    font.setPixelSize(kLarge);
    // Measured at 1000 pixels, so that rounding to pixels hardly counts, then scaled to the font's
    // size. A digit 0.556 as wide as a 10 point font is high takes 5.56 points, or 7.41 pixels;
    // that becomes 7 pixels, which are 5.25 points.
    const double points =
        QFontMetricsF(font).horizontalAdvance('0') / kLarge * sheet.DefaultFont().Size;
    return std::max(std::round(points / kPixel), 1.0) * kPixel;
}

bool IsCentered(Horizontal align) {
    // For CenterAcross, PaintTexts has already widened the cell over its neighbours, so centring
    // in it is all that is left to do.
    return align == Horizontal::Center || align == Horizontal::CenterAcross;
}

bool Wraps(const CellFormat& format) {
    // Justified text wraps even where WordWrap is off. PaintText makes an exception for numbers.
    return format.WordWrap || format.Align == Horizontal::Justify;
}

}  // namespace

// Both lists start with a 0 that stands for no row or column, so that numbers counted from 1 serve
// as indexes directly.
SheetSizes::SheetSizes(const Sheet& sheet, int rows, int columns)
    : Used(sheet.UsedRange()), Columns{0}, Rows{0} {
    Used.Row2 = std::max(Used.Row2, rows);
    Used.Column2 = std::max(Used.Column2, columns);
    for (const CellRange& merged : sheet.MergedRanges()) {
        // A merged range that begins within the used cells is taken in whole: with 10 rows in use,
        // one over rows 9 to 12 makes it 12. One that begins at row 15 adds nothing.
        if (merged.Row1 > Used.Row2 || merged.Column1 > Used.Column2) continue;
        Used.Row2 = std::max(Used.Row2, merged.Row2);
        Used.Column2 = std::max(Used.Column2, merged.Column2);
    }
    const double digit = DigitWidth(sheet);
    for (int column = 1; column <= Used.Column2; ++column) {
        // The sheet counts in 256ths of a digit: 2560 is 10 digits, and at 5.25 points each the
        // column is 52.5 points wide.
        Columns.push_back(sheet.ColumnWidth(column) / 256.0 * digit);
    }
    for (int row = 1; row <= Used.Row2; ++row) Rows.push_back(sheet.RowHeight(row));
}

// Sheet, sizes and device are kept by reference and have to outlive the painter. At 96 dots per
// inch and a zoom of 1, a point is 1.33 dots. looks_ gets its full length here and never grows, so
// references from LookOf stay valid.
SheetPainter::SheetPainter(const Sheet& sheet, const SheetSizes& sizes, double zoom,
                           QPaintDevice& device)
    : sheet_(sheet),
      sizes_(sizes),
      zoom_(zoom),
      device_(device),
      dotsPerPoint_(zoom * device.logicalDpiY() / 72.0),
      looks_(sheet.Formats().size()) {}

const SheetPainter::Look& SheetPainter::LookOf(int number) {
    // Empty until the format is first drawn. A number without a format makes at() throw.
    std::optional<Look>& look = looks_.at(static_cast<std::size_t>(number));
    if (look) return *look;
    const CellFormat& format = sheet_.Formats().at(static_cast<std::size_t>(number));
    const CellFont& standard = sheet_.DefaultFont();
    QFont font(Shown(format.Font.Name.empty() ? standard.Name : format.Font.Name));
    // A size of 0 or less means the default font's size, as an empty name means its name.
    font.setPointSizeF((format.Font.Size > 0 ? format.Font.Size : standard.Size) * zoom_);
    font.setBold(format.Font.Bold);
    font.setItalic(format.Font.Italic);
    font.setUnderline(format.Font.Underline);
    font.setStrikeOut(format.Font.Strikeout);
    // Letters as wide as on paper, so that what fits there fits here.
    font.setHintingPreference(QFont::PreferVerticalHinting);
    // The metrics are taken for the device, so that text widths come in the same dots as the
    // cells.
    look = Look{font, QFontMetricsF(font, &device_), ColorOr(format.Font.Color, Qt::black),
                FillColor(format.Fill)};
    return *look;
}

SheetPainter::Bands SheetPainter::Place(const std::vector<int>& numbers, int start,
                                        bool rows) const {
    Bands bands;
    for (const int number : numbers) {
        const int size = rows ? RowHeight(number) : ColumnWidth(number);
        // Hidden ones get no band, so bands next to each other are also neighbours in the picture.
        // Sizes of 20, 0 and 30 dots from 100 on give bands at 100 and 120. Adding up rounded
        // sizes leaves no gaps between them.
        if (size > 0) bands.push_back({number, start, size});
        start += size;
    }
    return bands;
}

const CellRange* SheetPainter::MergedAt(int row, int column) const {
    // The callers only ask whether there is a range at all. It is searched for cell by cell, so
    // the time grows with the number of merged ranges.
    for (const CellRange& merged : sheet_.MergedRanges()) {
        if (row >= merged.Row1 && row <= merged.Row2 && column >= merged.Column1 &&
            column <= merged.Column2) {
            return &merged;
        }
    }
    return nullptr;
}

bool SheetPainter::IsFree(int row, int column) const {
    // A merged range stops a text that runs on even if it is empty, because PaintMerged treats it
    // as a cell of its own.
    return sheet_.KindOf(row, column) == CellKind::Empty && MergedAt(row, column) == nullptr;
}

void SheetPainter::Paint(QPainter& painter, const std::vector<int>& rows,
                         const std::vector<int>& columns, const QRect& area, bool gridLines) {
    const Bands down = Place(rows, area.top(), true);
    const Bands across = Place(columns, area.left(), false);
    painter.save();
    // Intersected with the clip that the caller may have set; restore() gives that one back, along
    // with pen and font.
    painter.setClipRect(area, Qt::IntersectClip);
    PaintFills(painter, down, across, gridLines);
    PaintBorders(painter, down, across);
    PaintTexts(painter, down, across, area.right());
    // Last, because the fill of a merged range has to cover what the earlier passes drew cell by
    // cell beneath it.
    PaintMerged(painter, down, across);
    painter.restore();
}

void SheetPainter::PaintFills(QPainter& painter, const Bands& rows, const Bands& columns,
                              bool gridLines) {
    for (const Band& row : rows) {
        for (const Band& column : columns) {
            const QRect cell(column.Start, row.Start, column.Size, row.Size);
            const QColor& fill = LookOf(sheet_.FormatNumberOf(row.Number, column.Number)).Fill;
            if (fill.isValid()) painter.fillRect(cell, fill);
            // A filled cell draws no grid lines of its own. The others draw only their lower and
            // right edge, since the upper and left ones belong to the neighbours.
            if (!gridLines || fill.isValid()) continue;
            painter.setPen(ColorOf(GridLineColor));
            painter.drawLine(cell.bottomLeft(), cell.bottomRight());
            painter.drawLine(cell.topRight(), cell.bottomRight());
        }
    }
}

void SheetPainter::PaintBorder(QPainter& painter, const CellBorder& border, QPoint from,
                               QPoint to) const {
    if (border.Style == LineStyle::None) return;
    // Half a point whatever the zoom, as Dots multiplies by the zoom that is divided out here: 1
    // dot at 96 dots per inch, 4 at 600. The other strengths are multiples of it.
    const int hair = std::max(1, Dots(0.5 / zoom_));
    QPen pen(ColorOr(border.Color, Qt::black), hair);
    // Qt's usual square cap would make each line longer by half its width at both ends.
    pen.setCapStyle(Qt::FlatCap);
    switch (border.Style) {
        case LineStyle::Medium:
        case LineStyle::MediumDashed:
        case LineStyle::MediumDashDot:
        case LineStyle::MediumDashDotDot:
        case LineStyle::SlantedDashDot:
            // Dashes are given up at this strength: the pen stays solid and its width alone tells
            // these styles apart from a thin line.
            pen.setWidth(2 * hair);
            break;
        case LineStyle::Thick:
            pen.setWidth(3 * hair);
            break;
        case LineStyle::Dashed:
            pen.setStyle(Qt::DashLine);
            break;
        case LineStyle::Dotted:
        case LineStyle::Hair:
            pen.setStyle(Qt::DotLine);
            break;
        case LineStyle::DashDot:
            pen.setStyle(Qt::DashDotLine);
            break;
        case LineStyle::DashDotDot:
            pen.setStyle(Qt::DashDotDotLine);
            break;
        default:
            break;
    }
    painter.setPen(pen);
    painter.drawLine(from, to);
    if (border.Style != LineStyle::Double) return;
    // The second line of a double one goes above a horizontal line or to the left of a vertical
    // one. Two hairs away, it leaves one hair of space between them.
    const QPoint beside = from.y() == to.y() ? QPoint(0, -2 * hair) : QPoint(-2 * hair, 0);
    painter.drawLine(from + beside, to + beside);
}

// All lines lie on the last dots of a cell, so that those of neighbours meet.
void SheetPainter::PaintBorders(QPainter& painter, const Bands& rows, const Bands& columns) {
    for (const Band& row : rows) {
        for (const Band& column : columns) {
            const CellFormat& format = sheet_.FormatOf(row.Number, column.Number);
            // One dot before the cell, which is the last dot of its neighbour: a column from 0
            // with 64 dots has its right line at 63, and the next one, from 64, has its left line
            // there too. At the edge of the picture this would be -1, so it is raised to 0 below.
            const int left = column.Start - 1;
            const int right = left + column.Size;
            const int top = row.Start - 1;
            const int bottom = top + row.Size;
            PaintBorder(painter, format.Left, {std::max(left, 0), top},
                        {std::max(left, 0), bottom});
            PaintBorder(painter, format.Right, {right, top}, {right, bottom});
            PaintBorder(painter, format.Top, {left, std::max(top, 0)}, {right, std::max(top, 0)});
            PaintBorder(painter, format.Bottom, {left, bottom}, {right, bottom});
        }
    }
}

// A text that is longer than its cell runs on over the empty cells beside it.
void SheetPainter::PaintTexts(QPainter& painter, const Bands& rows, const Bands& columns,
                              int rightEdge) {
    for (const Band& row : rows) {
        for (std::size_t i = 0; i < columns.size(); ++i) {
            const int column = columns[i].Number;
            if (sheet_.KindOf(row.Number, column) == CellKind::Empty ||
                MergedAt(row.Number, column) != nullptr) {
                continue;
            }
            const bool across =
                sheet_.FormatOf(row.Number, column).Align == Horizontal::CenterAcross;
            QRect cell(columns[i].Start, row.Start, columns[i].Size, row.Size);
            int left = cell.left();
            // Only shown columns are looked at, so a hidden one doesn't stop the text. With
            // columns of 50 dots from 0 on, a text in the second, the first and the next two free
            // and the fifth taken, it may run from 0 to 199.
            for (std::size_t j = i; j > 0 && IsFree(row.Number, columns[j - 1].Number); --j) {
                left = columns[j - 1].Start;
            }
            std::size_t next = i + 1;
            for (; next < columns.size() && IsFree(row.Number, columns[next].Number); ++next) {
                if (across && sheet_.FormatOf(row.Number, columns[next].Number).Align ==
                                  Horizontal::CenterAcross) {
                    // Free cells with the same alignment join the cell itself, so that the text is
                    // centred over all of them and not merely allowed to run over them.
                    cell.setRight(columns[next].Start + columns[next].Size - 1);
                }
            }
            const int right = next < columns.size() ? columns[next].Start - 1 : rightEdge;
            PaintText(painter, row.Number, column, cell, left, right);
        }
    }
}

void SheetPainter::PaintMerged(QPainter& painter, const Bands& rows, const Bands& columns) {
    const auto extent = [](const Bands& bands, int first, int last) {
        int start = 0;
        int size = 0;
        for (const Band& band : bands) {
            if (band.Number < first || band.Number > last) continue;
            // A size of 0 also tells that no band has been found yet, which works because Place
            // makes none without a size. Shown columns of 50 and 40 dots from 100 on, with a
            // hidden one between, give a start of 100 and a size of 90.
            if (size == 0) start = band.Start;
            size = band.Start + band.Size - start;
        }
        return std::pair(start, size);
    };
    for (const CellRange& merged : sheet_.MergedRanges()) {
        const auto [top, height] = extent(rows, merged.Row1, merged.Row2);
        const auto [left, width] = extent(columns, merged.Column1, merged.Column2);
        if (height == 0 || width == 0) continue;
        const QRect cell(left, top, width, height);
        // Look and text come from the upper left cell even when its row or column isn't among
        // those shown, so a range that is split between two calls of Paint gets its text in both.
        const Look& look = LookOf(sheet_.FormatNumberOf(merged.Row1, merged.Column1));
        if (look.Fill.isValid()) painter.fillRect(cell, look.Fill);
        PaintText(painter, merged.Row1, merged.Column1, cell, cell.left(), cell.right());
    }
}

void SheetPainter::PaintText(QPainter& painter, int row, int column, const QRect& cell,
                             int leftEdge, int rightEdge) {
    // PaintTexts has checked this already, but PaintMerged comes here with empty ranges too.
    if (sheet_.KindOf(row, column) == CellKind::Empty) return;
    const bool number = sheet_.KindOf(row, column) == CellKind::Number;
    const CellFormat& format = sheet_.FormatOf(row, column);
    const Look& look = LookOf(sheet_.FormatNumberOf(row, column));
    const FormattedText content = sheet_.Shown(row, column);
    const int padding = Dots(Padding);
    const QRect inner = cell.adjusted(padding, 0, -padding, 0);
    QString text = Shown(content.Text);
    const double width = look.Metrics.horizontalAdvance(text);

    painter.setFont(look.Font);
    // A colour that comes with the shown text goes before the one of the cell's font.
    painter.setPen(content.Color == AutomaticColor ? look.Text : ColorOf(content.Color));
    int flags = format.VerticalAlign == Vertical::Top      ? Qt::AlignTop
                : format.VerticalAlign == Vertical::Center ? Qt::AlignVCenter
                                                           : Qt::AlignBottom;
    const bool right = format.Align == Horizontal::Right ||
                       (format.Align == Horizontal::General && number) || content.FillAt >= 0;
    flags |= right ? Qt::AlignRight : IsCentered(format.Align) ? Qt::AlignHCenter : Qt::AlignLeft;
    if (Wraps(format) && !number) {
        painter.drawText(inner, flags | Qt::TextWordWrap, text);
        return;
    }
    flags |= Qt::TextSingleLine;
    // Compared with the whole cell, so a number may use up the padding before it is given up. In a
    // cell of 50 dots with 2 of padding on each side, one of 48 is still written; one of 51
    // becomes 6 signs if each takes 7 of the 46 dots inside.
    if (number && width > cell.width()) {
        // Half an amount would be a wrong one.
        const double hash = look.Metrics.horizontalAdvance('#');
        text = QString(std::max(1, static_cast<int>(inner.width() / hash)), '#');
    } else if (content.FillAt > 0) {  // what stands before the filling begins at the left edge
        painter.drawText(inner, (flags & ~Qt::AlignRight) | Qt::AlignLeft,
                         Shown(content.Text.substr(0, static_cast<std::size_t>(content.FillAt))));
        // FillAt counts in the sheet's own text, so that is cut before Shown converts it. "$12.50"
        // with FillAt 1 puts "$" at the left and "12.50" at the right.
        text = Shown(content.Text.substr(static_cast<std::size_t>(content.FillAt)));
    }
    if (width <= inner.width()) {
        painter.drawText(inner, flags, text);
        return;
    }
    // drawText cuts off what lies outside its rectangle, so the rectangle is made wide enough for
    // the text, rounded up by a dot.
    const int more = static_cast<int>(width) + 1;
    QRect place = inner;
    if (right) {
        place.setLeft(inner.right() - more);
    } else if (IsCentered(format.Align)) {
        // Half of what is missing goes to each side, and one dot more for the half lost in
        // dividing: with 40 dots inside and 100 needed, 31 are added on each side.
        place.adjust(-(more - inner.width()) / 2 - 1, 0, (more - inner.width()) / 2 + 1, 0);
    } else {
        place.setRight(inner.left() + more);
    }
    painter.save();
    // The wider rectangle may reach over filled neighbours, so the text is cut at the edges that
    // the caller found. The clip holds for this text alone.
    painter.setClipRect(QRect(QPoint(leftEdge, cell.top()), QPoint(rightEdge, cell.bottom())),
                        Qt::IntersectClip);
    painter.drawText(place, flags, text);
    painter.restore();
}

}  // namespace zintra
