/*
 * Turns a drawing of shapes and labels into the bytes of a Windows metafile, held in a string. The
 * shapes come before the labels, so texts lie on top, and both append records to one growing
 * string. Pens, brushes and fonts go through one small table, which leaves out a change to what is
 * already in use. Patterned and graded fills are broken up into plain polygons. The heading stands
 * first in the result but is made last, because it holds the total length and the longest record.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "platform/bytes.h"
#include "platform/chart/canvas.h"
#include "platform/chart/metafile.h"
#include "platform/chart/metafile_records.h"

namespace zintra {
namespace {

using namespace metafile;

// Points become whole units of a twentieth: 12.34 gives 246.8 and so 247. Coordinates have 16
// bits, so larger numbers are held at the limit instead of wrapping round: 2000 points would be
// 40000 and become 32767.
std::int16_t Units(double points) {
    return static_cast<std::int16_t>(std::clamp(std::lround(points * kUnits), -32768L, 32767L));
}

// Red stands in the lowest byte there.
std::int32_t ColorNumber(ChartColor color) {
    // Swaps the outer bytes and keeps the middle one: 0x336699 becomes 0x996633. What stands above
    // the lowest 24 bits is dropped.
    return static_cast<std::int32_t>((color & 0xFF) << 16 | (color & 0xFF00) |
                                     (color >> 16 & 0xFF));
}

// Keeps references to what it is given, so these must outlive it. Records and objects in use are
// not reset, so one Writer serves for one call of Write.
class Writer {
  public:
    Writer(const ChartDrawing& drawing, const ChartLooks& looks, const ShapeDots& dotsOf)
        : drawing_(drawing), looks_(looks), dotsOf_(dotsOf) {}

    std::string Write() {
        Numbers(SetWindowOrigin, {0, 0});
        // Parameters stand in reverse order in the format, height before width and y before x.
        Numbers(SetWindowExtent, {Units(drawing_.Height), Units(drawing_.Width)});
        Numbers(SetBackgroundMode, {1});  // texts without a ground of their own
        // Fills by alternation: a spot is inside when a ray from it crosses the outline an odd
        // number of times. PutPattern pairs its cuts by the same rule, so ground and dots agree
        // where an outline crosses itself.
        Numbers(SetFillMode, {1});
        for (const ChartShape& shape : drawing_.Shapes) PutShape(shape);
        for (const ChartLabel& label : drawing_.Labels) PutLabel(label);
        Numbers(End, {});
        return Heading() + records_;
    }

  private:
    // Records: their length in words, their number, then what they hold.

    void Record(Function function, const std::string& content) {
        ByteWriter record;
        // Three words hold the length itself and the function. Content of 5 bytes takes 3 more, so
        // the length is 6 and a zero byte fills the last word. Records thus stay even in size,
        // which Heading needs when it halves their sum.
        const auto words = static_cast<std::int32_t>(3 + (content.size() + 1) / 2);
        record.Int32(words);
        record.Int16(static_cast<std::int16_t>(function));
        records_ += record.Content() + content + std::string(content.size() % 2, '\0');
        longest_ = std::max(longest_, words);
    }
    void Numbers(Function function, const std::vector<std::int16_t>& numbers) {
        ByteWriter content;
        for (const std::int16_t number : numbers) content.Int16(number);
        Record(function, content.Content());
    }

    std::string Heading() const {
        ByteWriter place;
        place.Int32(kPlaceable);
        // A handle of 0, then left, top, right and bottom, then the units in an inch: 72 points of
        // 20 units make 1440.
        for (const std::int16_t number :
             {std::int16_t{0}, std::int16_t{0}, std::int16_t{0}, Units(drawing_.Width),
              Units(drawing_.Height), static_cast<std::int16_t>(kUnits * 72)}) {
            place.Int16(number);
        }
        place.Int32(0);
        // The check is the exclusive or of the ten words before it, 4 + 12 + 4 bytes; a number
        // added above would change that count.
        std::int16_t check = 0;
        ByteReader words(place.Content());
        for (int i = 0; i < 10; ++i) check = static_cast<std::int16_t>(check ^ words.Int16());
        place.Int16(check);

        constexpr std::int32_t kHeaderWords = 9;
        place.Int16(1);
        place.Int16(kHeaderWords);
        place.Int16(0x0300);
        // Counts words from this second heading on, without the placeable one before it.
        place.Int32(kHeaderWords + static_cast<std::int32_t>(records_.size() / 2));
        place.Int16(kObjects);
        place.Int32(longest_);
        place.Int16(0);
        return place.Content();
    }

    // Pens, brushes and fonts stand in places of their own; a new one replaces the old.

    void Use(std::int16_t kind, Function create, const std::string& content) {
        // The same bytes as those in use write nothing. Otherwise, say pen and brush hold places 0
        // and 1: a new pen gets 2 and frees 0, and the next new brush gets 0 and frees 1. Readers
        // count places in the same way, so taken_ has to change in step with the records.
        Object& object = objects_[static_cast<std::size_t>(kind)];
        if (object.Content == content) return;
        // A new object gets the lowest free place, so that the old one has to keep its own until
        // the new one is in use.
        std::int16_t place = 0;
        while (taken_[static_cast<std::size_t>(place)]) ++place;
        taken_[static_cast<std::size_t>(place)] = true;
        Record(create, content);
        Numbers(SelectObject, {place});
        if (object.Place >= 0) {
            Numbers(DeleteObject, {object.Place});
            taken_[static_cast<std::size_t>(object.Place)] = false;
        }
        object = {place, content};
    }

    void UsePen(const ChartPen& pen) {
        // The format takes 5 for a pen that draws nothing and 0 for a solid one. Visible pens are
        // at least one unit wide: 0.02 points round to 0 units and still become 1.
        const bool none = pen.Style == 0 || pen.Width <= 0;
        ByteWriter content;
        content.Int16(none ? 5 : 0);
        content.Int16(none ? 0 : std::max<std::int16_t>(Units(pen.Width), 1));
        content.Int16(0);
        content.Int32(ColorNumber(pen.Color));
        Use(0, CreatePen, content.Content());
    }

    void UseBrush(const ChartFill& fill) {
        ByteWriter content;
        // A brush of 1 is hollow and 0 is solid. Kinds other than None come out solid here, which
        // is why PutShape clears a fill that isn't solid before it asks for a brush.
        content.Int16(fill.Is == ChartFill::Kind::None ? 1 : 0);
        content.Int32(ColorNumber(fill.First));
        content.Int16(0);
        Use(1, CreateBrush, content.Content());
    }

    static std::string Bitmap(const DotPicture& picture) {
        constexpr std::int32_t kHeaderSize = 40;
        // Rows take a multiple of 4 bytes: 5 dots are 15 bytes and get 1 more, 4 dots are 12 and
        // need none. The outer remainder turns a 4 into 0.
        const int padding = (4 - picture.Width * 3 % 4) % 4;
        ByteWriter bytes;
        bytes.Int32(kHeaderSize);
        bytes.Int32(picture.Width);
        bytes.Int32(picture.Height);
        bytes.Int16(1);
        bytes.Int16(24);
        bytes.Int32(0);
        bytes.Int32((picture.Width * 3 + padding) * picture.Height);
        for (int i = 0; i < 4; ++i) bytes.Int32(0);
        std::string result = bytes.Content();
        for (int y = picture.Height - 1; y >= 0; --y) {  // from the lowest row upwards
            for (int x = 0; x < picture.Width; ++x) {
                const std::uint32_t dot = picture.Dots[static_cast<std::size_t>(y) *
                                                           static_cast<std::size_t>(picture.Width) +
                                                       static_cast<std::size_t>(x)];
                for (const int shift : {0, 8, 16}) result += static_cast<char>(dot >> shift & 0xFF);
            }
            result.append(static_cast<std::size_t>(padding), '\0');
        }
        return result;
    }

    // Shapes

    static std::string Points(const std::vector<ChartSpot>& outline) {
        ByteWriter content;
        content.Int16(static_cast<std::int16_t>(outline.size()));
        for (const ChartSpot& spot : outline) {
            content.Int16(Units(spot.X));
            content.Int16(Units(spot.Y));
        }
        return content.Content();
    }

    struct Bounds {
        double Left = 1e9;
        double Top = 1e9;
        double Right = -1e9;
        double Bottom = -1e9;
    };
    static Bounds BoundsOf(const ChartShape& shape) {
        Bounds bounds;
        for (const ChartSpot& spot : shape.Outline) {
            bounds.Left = std::min(bounds.Left, spot.X);
            bounds.Top = std::min(bounds.Top, spot.Y);
            bounds.Right = std::max(bounds.Right, spot.X);
            bounds.Bottom = std::max(bounds.Bottom, spot.Y);
        }
        return bounds;
    }

    static std::vector<ChartSpot> Corners(const Bounds& bounds) {
        return {{bounds.Left, bounds.Top},
                {bounds.Right, bounds.Top},
                {bounds.Right, bounds.Bottom},
                {bounds.Left, bounds.Bottom}};
    }

    // Fills that aren't solid are painted first, without an edge, and the outline then goes over
    // them as a hollow polygon. A pattern or hatch without an entry in the looks gets the outline
    // alone. Fewer than two spots draw nothing; PutLine counts on that when it takes the first
    // spot.
    void PutShape(const ChartShape& shape) {
        if (shape.Outline.size() < 2) return;
        if (!shape.Closed) return PutLine(shape.Outline, shape.Edge);
        if (shape.Fill.Is == ChartFill::Kind::Picture) PutPicture(shape);
        if (shape.Fill.Is == ChartFill::Kind::Gradient) PutGradient(shape);
        if (const ChartLooks::Dots* dots = DotsOf(shape.Fill)) PutPattern(shape, *dots);
        ChartFill fill = shape.Fill;
        if (fill.Is != ChartFill::Kind::Solid) fill = {};
        // A line in the same colour closes the gap to the neighbouring part.
        const ChartPen joint{.Width = 0.6, .Color = fill.First};
        const ChartPen pen = shape.Joined ? joint : shape.Edge;
        if (fill.Is == ChartFill::Kind::None && pen.Style == 0) return;
        UsePen(pen);
        UseBrush(fill);
        Record(Polygon, Points(shape.Outline));
    }

    const ChartLooks::Dots* DotsOf(const ChartFill& fill) const {
        // A negative number becomes a huge one here, so the comparison with the size turns it away
        // too.
        const auto number = static_cast<std::size_t>(fill.Number);
        if (fill.Is == ChartFill::Kind::Pattern && number < looks_.Patterns.size()) {
            return &looks_.Patterns[number];
        }
        if (fill.Is == ChartFill::Kind::Hatch && number < looks_.Hatches.size()) {
            return &looks_.Hatches[number];
        }
        return nullptr;
    }

    // Many programs show the patterns of metafiles as an even grey, so the dots are shapes: each
    // row of them is cut where it crosses the outline.
    void PutPattern(const ChartShape& shape, const ChartLooks::Dots& dots) {
        UsePen(NoChartPen);
        UseBrush(ChartFill::Solid(shape.Fill.Second));
        Record(Polygon, Points(shape.Outline));
        UseBrush(ChartFill::Solid(shape.Fill.First));
        const Bounds bounds = BoundsOf(shape);
        constexpr double kSize = ChartLooks::DotSize;
        Rings rings;
        // Rows are counted from the drawing's 0, not from the shape's top, so patterns of
        // neighbouring shapes line up. Rounding skips a row whose middle lies above the top: a top
        // at 2.4 dots starts with row 2, one at 2.6 with row 3.
        for (auto row = std::lround(bounds.Top / kSize); row * kSize < bounds.Bottom; ++row) {
            const double top = static_cast<double>(row) * kSize;
            const std::vector<double> cuts = CutsAt(shape.Outline, top + kSize / 2);
            for (std::size_t i = 0; i + 1 < cuts.size(); i += 2) {
                AddDots(dots[static_cast<std::size_t>(row & 7)], cuts[i], cuts[i + 1], top, rings);
            }
        }
        PutRings(rings);
    }

    static std::vector<double> CutsAt(const std::vector<ChartSpot>& outline, double y) {
        std::vector<double> cuts;
        for (std::size_t i = 0; i < outline.size(); ++i) {
            const ChartSpot& a = outline[i];
            const ChartSpot& b = outline[(i + 1) % outline.size()];
            // An edge counts when one end is below the height and the other isn't. So a corner
            // right at the height isn't counted twice where the outline passes through it, level
            // edges drop out and the divisor isn't 0. A closed outline gives an even number of
            // cuts. From (0, 0) to (10, 20), height 5 cuts at 2.5.
            if ((a.Y > y) != (b.Y > y)) cuts.push_back(a.X + (b.X - a.X) * (y - a.Y) / (b.Y - a.Y));
        }
        std::sort(cuts.begin(), cuts.end());
        return cuts;
    }

    using Rings = std::vector<Bounds>;
    // Neighbouring set dots become one rectangle, trimmed to the cuts. The highest bit is the
    // leftmost of eight dots. A row of 0xC0 sets dots 0, 1, 8 and 9; between 0.5 and 9.2 dots it
    // gives rectangles from 0.5 to 2 and from 8 to 9.2.
    static void AddDots(std::uint8_t row, double left, double right, double top, Rings& rings) {
        constexpr double kSize = ChartLooks::DotSize;
        const auto isSet = [&](long dot) { return (row >> (7 - (dot & 7)) & 1) != 0; };
        const auto end = static_cast<long>(std::ceil(right / kSize));
        for (auto dot = static_cast<long>(std::floor(left / kSize)); dot < end; ++dot) {
            if (!isSet(dot)) continue;
            const long first = dot;
            while (dot + 1 < end && isSet(dot + 1)) ++dot;
            rings.push_back({std::max(left, static_cast<double>(first) * kSize), top,
                             std::min(right, static_cast<double>(dot + 1) * kSize), top + kSize});
        }
    }

    // Draws with the pen and brush that the caller has put in use. The record wants the corner
    // counts of all polygons before the first corner, hence two loops. 9000 rectangles make
    // records of 4000, 4000 and 1000.
    void PutRings(const Rings& rings) {
        constexpr std::size_t kMost = 4000;  // in one record
        for (std::size_t first = 0; first < rings.size(); first += kMost) {
            const std::size_t end = std::min(first + kMost, rings.size());
            ByteWriter content;
            content.Int16(static_cast<long>(end - first));
            for (std::size_t i = first; i < end; ++i) content.Int16(4);
            for (std::size_t i = first; i < end; ++i) {
                for (const ChartSpot& corner : Corners(rings[i])) {
                    content.Int16(Units(corner.X));
                    content.Int16(Units(corner.Y));
                }
            }
            Record(PolyPolygon, content.Content());
        }
    }

    // Pens of metafiles can't be both wide and dashed, so dashes are lines of their own.
    void PutLine(const std::vector<ChartSpot>& path, const ChartPen& pen) {
        if (pen.Style == 0) return;
        UsePen(pen);
        const auto style = static_cast<std::size_t>(pen.Style);
        const bool dashed = style < looks_.Lines.size() && looks_.Lines[style].size() > 1 &&
                            looks_.Lines[style][1] > 0;
        if (!dashed) {
            Record(Polyline, Points(path));
            return;
        }
        // Lengths are multiples of the pen's width and take turns as dash and gap. Width 2 with
        // lengths 3 and 1 gives dashes of 6 and gaps of 2. On two edges of 10 the second dash
        // starts at 8, runs 2 to the corner and 4 beyond it, since left and dash carry over to the
        // next edge.
        const std::vector<double>& lengths = looks_.Lines[style];
        const double unit = std::max(pen.Width, 0.1);
        std::vector<ChartSpot> dash{path.front()};
        std::size_t part = 0;
        double left = lengths[0] * unit;
        for (std::size_t i = 0; i + 1 < path.size(); ++i) {
            ChartSpot from = path[i];
            double length = std::hypot(path[i + 1].X - from.X, path[i + 1].Y - from.Y);
            while (length > left) {
                const double share = left / length;
                from = {from.X + (path[i + 1].X - from.X) * share,
                        from.Y + (path[i + 1].Y - from.Y) * share};
                length -= left;
                dash.push_back(from);
                if (part % 2 == 0) Record(Polyline, Points(dash));
                dash = {from};
                // The lower limit keeps the loop moving when a length is 0. With an odd number of
                // lengths the second round swaps dashes and gaps, because part goes on counting.
                left = std::max(lengths[++part % lengths.size()] * unit, 0.1);
            }
            left -= length;
            dash.push_back(path[i + 1]);
        }
        if (part % 2 == 0 && dash.size() > 1) Record(Polyline, Points(dash));
    }

    void PutPicture(const ChartShape& shape) {
        const DotPicture picture = dotsOf_(shape);
        if (picture.Dots.empty()) return;
        const Bounds bounds = BoundsOf(shape);
        ByteWriter content;
        content.Int32(0x00CC0020);  // copies the dots as they are
        content.Int16(0);
        // Height before width and y before x again, first for the dots, then for the area they are
        // stretched over.
        content.Int16(static_cast<std::int16_t>(picture.Height));
        content.Int16(static_cast<std::int16_t>(picture.Width));
        content.Int16(0);
        content.Int16(0);
        content.Int16(Units(bounds.Bottom - bounds.Top));
        content.Int16(Units(bounds.Right - bounds.Left));
        content.Int16(Units(bounds.Top));
        content.Int16(Units(bounds.Left));
        Record(StretchBitmap, content.Content() + Bitmap(picture));
    }

    // Gradients are bands, rectangles or ovals of one colour each.
    void PutGradient(const ChartShape& shape) {
        constexpr int kSteps = 64;
        const Bounds all = BoundsOf(shape);
        const double width = all.Right - all.Left;
        const double height = all.Bottom - all.Top;
        const ChartFill& fill = shape.Fill;
        UsePen(NoChartPen);
        // Each step paints all that remains, not a band of its own, so there are no gaps and later
        // steps have to lie on top. Inwards, step 32 has half the width and height, and the colour
        // share runs from 1 at the border down to 1/64 in the middle.
        for (int i = 0; i < kSteps; ++i) {
            const double share = static_cast<double>(i) / kSteps;
            Bounds part = all;
            bool inwards = false;
            if (fill.Gradient == GradientKind::Downwards) {
                part.Top += height * share;
            } else if (fill.Gradient == GradientKind::ToTheRight) {
                part.Left += width * share;
            } else {
                inwards = true;
                part = {all.Left + width / 2 * share, all.Top + height / 2 * share,
                        all.Right - width / 2 * share, all.Bottom - height / 2 * share};
            }
            UseBrush(
                ChartFill::Solid(Blended(fill.First, fill.Second, inwards ? 1 - share : share)));
            // The first step of ovals is a rectangle, or the corners outside the oval would stay
            // empty.
            const bool oval = fill.Gradient == GradientKind::Ovals && i > 0;
            Record(Polygon, Points(oval ? Oval(part) : Corners(part)));
        }
    }
    static std::vector<ChartSpot> Oval(const Bounds& bounds) {
        std::vector<ChartSpot> outline;
        for (int i = 0; i < 48; ++i) {
            const double angle = i * std::numbers::pi / 24;
            outline.push_back(
                {(bounds.Left + bounds.Right + (bounds.Right - bounds.Left) * std::cos(angle)) / 2,
                 (bounds.Top + bounds.Bottom + (bounds.Bottom - bounds.Top) * std::sin(angle)) /
                     2});
        }
        return outline;
    }

    // Texts

    void PutLabel(const ChartLabel& label) {
        if (label.Text.empty()) return;
        const ChartFont& font = label.Font;
        ByteWriter content;
        // A negative height stands for the size of the letters, without the extra room of a line.
        // Angles are in tenths of a degree.
        content.Int16(static_cast<std::int16_t>(-Units(font.Size)));
        content.Int16(0);
        content.Int16(label.Upwards ? 900 : 0);
        content.Int16(label.Upwards ? 900 : 0);
        content.Int16(font.Bold ? 700 : 400);
        std::string bytes = content.Content();
        for (const bool is : {font.Italic, font.Underline, font.Strikeout})
            bytes += is ? '\1' : '\0';
        bytes.append(5, '\0');  // Windows-1252 and no wishes about quality
        constexpr std::size_t kLongestName = 31;
        bytes += font.Name.substr(0, kLongestName) + '\0';
        Use(2, CreateFont, bytes);

        const std::int16_t baseline = 24;
        const std::int16_t side = label.Stands == ChartLabel::Side::FromSpot  ? 0
                                  : label.Stands == ChartLabel::Side::Centred ? 6
                                                                              : 2;
        Numbers(SetTextAlign, {static_cast<std::int16_t>(baseline + side)});
        ByteWriter color;
        color.Int32(ColorNumber(font.Color));
        Record(SetTextColor, color.Content());

        // At marks the middle of the text's height, but the record places the baseline. At size 10
        // this moves it 3.6 points down, or to the right when the text runs upwards.
        const double down = font.Size * kHalfCapital;
        ByteWriter text;
        text.Int16(Units(label.At.Y + (label.Upwards ? 0 : down)));
        text.Int16(Units(label.At.X + (label.Upwards ? down : 0)));
        text.Int16(static_cast<std::int16_t>(label.Text.size()));
        text.Int16(0);
        Record(TextOut, text.Content() + label.Text);
    }

    // At most three objects are in use, and a fourth place is needed while one is replaced, so Use
    // finds a free one. The heading announces the same number.
    static constexpr std::int16_t kObjects = 8;
    struct Object {
        std::int16_t Place = -1;
        std::string Content;
    };

    const ChartDrawing& drawing_;
    const ChartLooks& looks_;
    const ShapeDots& dotsOf_;
    std::string records_;
    std::int32_t longest_ = 0;
    std::array<Object, 3> objects_;  // pen, brush, font
    std::array<bool, kObjects> taken_{};
};

}  // namespace

std::string WriteMetafile(const ChartDrawing& drawing, const ChartLooks& looks,
                          const ShapeDots& dotsOf) {
    return Writer(drawing, looks, dotsOf).Write();
}

}  // namespace zintra
