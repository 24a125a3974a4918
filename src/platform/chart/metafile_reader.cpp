/*
 * Turns the bytes of a Windows metafile into a ChartDrawing by replaying its records in file
 * order. The heading comes first and may already give bounds and scale; then each record either
 * changes the drawing state (objects, chosen pen, fill and font, text settings, current spot) or
 * adds shapes and labels that copy that state. Until the last record is read, coordinates and
 * sizes stay in the file's units. One closing pass then turns them into points, because the window
 * bounds may come from records in the middle of the file.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/bytes.h"
#include "platform/chart/metafile.h"
#include "platform/chart/metafile_records.h"

namespace zintra {
namespace {

using namespace metafile;

// Good for one reading: the state builds up from record to record, and the finished drawing is
// moved out at the end.
class Reader {
  public:
    explicit Reader(std::string_view content) : file_(content) {}

    ChartDrawing Read() {
        ReadHeading();
        while (file_.Remaining() > 0) {
            // The size counts 16-bit words and includes its own two and the one of the function,
            // so 3 is the least. A record of 5 words has 2 * (5 - 3) = 4 bytes of content. A
            // smaller size would make the length negative before its cast to an unsigned type.
            const std::int32_t words = file_.Int32();
            const auto function = static_cast<std::uint16_t>(file_.Int16());
            if (words < 3) Refuse();
            if (function == End) break;
            ReadRecord(function, file_.Bytes(2 * static_cast<std::size_t>(words - 3)));
        }
        // Must come after the loop and run once, as it divides the stored coordinates in place.
        Place();
        return std::move(drawing_);
    }

  private:
    [[noreturn]] static void Refuse() {
        throw RuntimeError(ErrorNumber::BadFileContent, "The picture is no Windows metafile.");
    }

    // A placeable heading of 22 bytes may stand before the plain one of 18. Where it does, it sets
    // the bounds and the scale.
    void ReadHeading() {
        constexpr std::size_t kPlaceWords = 11;
        if (file_.Remaining() < 18) Refuse();
        if (file_.Int32() == kPlaceable) {
            file_.Int16();
            left_ = file_.Int16();
            top_ = file_.Int16();
            width_ = file_.Int16() - left_;
            height_ = file_.Int16() - top_;
            // The file gives units per inch and a point is 1/72 inch: 1440 per inch makes 20 units
            // per point. The lower limit of 1 keeps the later divisions away from zero.
            unit_ = std::max<double>(file_.Int16(), 1) / 72;
            file_.Seek(2 * kPlaceWords);
        } else {
            // The four bytes just tested belong to the plain heading here and have to be read
            // again.
            file_.Seek(0);
        }
        const int kind = file_.Int16();
        const int words = file_.Int16();
        // The plain heading states its own length as 9 words, 18 bytes; 4 are read by now and the
        // other 14 are skipped.
        if ((kind != 1 && kind != 2) || words != 9) Refuse();
        file_.Bytes(14);
    }

    // One entry of the file's object table. Is tells which of the three values counts.
    struct Object {
        enum class Kind { Free, Pen, Brush, Font, Other } Is = Kind::Free;
        ChartPen Pen;
        ChartFill Fill;
        ChartFont Font;
    };

    // The file keeps red in the lowest byte, the drawing in the highest of three: 0x332211 becomes
    // 0x112233.
    static ChartColor ColorOf(std::int32_t number) {
        const auto color = static_cast<std::uint32_t>(number);
        return (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF);
    }

    // Records name objects by their place in the table, and a new object takes the lowest free
    // place. This order must be kept, also for kinds that are not drawn, or later selections would
    // hit the wrong object. With places 0 to 2 taken and 1 deleted, the next object becomes 1.
    void Add(Object object) {
        const auto free = std::find_if(objects_.begin(), objects_.end(), [](const Object& other) {
            return other.Is == Object::Kind::Free;
        });
        if (free != objects_.end()) {
            *free = std::move(object);
        } else {
            objects_.push_back(std::move(object));
        }
    }

    // Copies the object's value, so the choice outlasts the deletion of the object. Places outside
    // the table and objects of other kinds change nothing.
    void Select(int place) {
        if (place < 0 || static_cast<std::size_t>(place) >= objects_.size()) return;
        const Object& object = objects_[static_cast<std::size_t>(place)];
        if (object.Is == Object::Kind::Pen) pen_ = object.Pen;
        if (object.Is == Object::Kind::Brush) fill_ = object.Fill;
        if (object.Is == Object::Kind::Font) font_ = object.Font;
    }

    void ReadRecord(std::uint16_t function, std::string_view content) {
        ByteReader record(content);
        switch (function) {
            case SetWindowOrigin:
                // A nonzero width means that the bounds are settled, so those of a placeable
                // heading win over window records. These hold y before x, hence top and height
                // come first.
                if (width_ == 0) ReadPair(record, top_, left_);
                break;
            case SetWindowExtent:
                if (width_ == 0) ReadPair(record, height_, width_);
                break;
            case CreatePen:
                Add(PenFrom(record));
                break;
            case CreateBrush:
                Add(BrushFrom(record));
                break;
            case CreateFont:
                Add(FontFrom(record));
                break;
            case CreatePatternBrush:
            case 0x00F7:  // palettes, regions and other brushes keep their places
            case 0x00F8:
            case 0x01F9:
            case 0x06FF:
                Add({.Is = Object::Kind::Other, .Pen = {}, .Fill = {}, .Font = {}});
                break;
            case SelectObject:
                Select(record.Int16());
                break;
            case DeleteObject: {
                const auto place = static_cast<std::size_t>(std::max<int>(record.Int16(), 0));
                if (place < objects_.size()) objects_[place].Is = Object::Kind::Free;
                break;
            }
            case SetTextColor:
                textColor_ = ColorOf(record.Int32());
                break;
            case SetTextAlign:
                textAlign_ = record.Int16();
                break;
            case MoveTo:
                at_ = PointFrom(record, true);
                break;
            case LineTo: {
                const ChartSpot to = PointFrom(record, true);
                // Each line becomes a shape of its own with two spots; moving at_ on to its end
                // lets the next line start there.
                AddShape({at_, to}, false);
                at_ = to;
                break;
            }
            case Polygon:
            case Polyline:
                AddShape(PointsFrom(record, record.Int16()), function == Polygon);
                break;
            case PolyPolygon:
                ReadRings(record);
                break;
            case Rectangle:
            case Ellipse:
                ReadBox(record, function == Ellipse);
                break;
            case TextOut:
                ReadText(record);
                break;
            default:
                break;
        }
    }

    static void ReadPair(ByteReader& record, double& first, double& second) {
        first = record.Int16();
        second = record.Int16();
    }

    Object PenFrom(ByteReader& record) const {
        const int style = record.Int16();
        const double width = record.Int16();
        record.Int16();
        Object pen{.Is = Object::Kind::Pen, .Pen = {}, .Fill = {}, .Font = {}};
        // Style 5 is the pen that draws nothing; dashed and dotted ones become plain lines.
        pen.Pen = {.Style = style == 5 ? 0 : 1, .Width = width, .Color = ColorOf(record.Int32())};
        return pen;
    }
    static Object BrushFrom(ByteReader& record) {
        const int style = record.Int16();
        const ChartColor color = ColorOf(record.Int32());
        Object brush{.Is = Object::Kind::Brush, .Pen = {}, .Fill = {}, .Font = {}};
        // Style 1 is the hollow brush, which leaves the fill at its default. Hatched brushes are
        // filled evenly with their colour.
        if (style != 1) brush.Fill = ChartFill::Solid(color);
        return brush;
    }
    static Object FontFrom(ByteReader& record) {
        Object font{.Is = Object::Kind::Font, .Pen = {}, .Fill = {}, .Font = {}};
        // Heights may be negative in the file, which only tells how they are measured; the size is
        // the amount without its sign.
        font.Font.Size = std::abs(record.Int16());
        record.Bytes(6);
        // Weights run from 400 for regular to 700 for bold, so 600 and above counts as bold.
        font.Font.Bold = record.Int16() >= 600;
        font.Font.Italic = record.Bytes(1)[0] != 0;
        font.Font.Underline = record.Bytes(1)[0] != 0;
        font.Font.Strikeout = record.Bytes(1)[0] != 0;
        record.Bytes(5);
        const std::string_view name = record.Bytes(record.Remaining());
        // The name ends at the first zero byte; without one, the whole rest is taken.
        font.Font.Name = name.substr(0, name.find('\0'));
        return font;
    }

    static ChartSpot PointFrom(ByteReader& record, bool yFirst = false) {
        const double first = record.Int16();
        const double second = record.Int16();
        return yFirst ? ChartSpot{second, first} : ChartSpot{first, second};
    }
    static std::vector<ChartSpot> PointsFrom(ByteReader& record, int count) {
        std::vector<ChartSpot> points;
        for (int i = 0; i < count; ++i) points.push_back(PointFrom(record));
        return points;
    }

    // Takes the pen as it is now, and the fill only for closed outlines. Fewer than two spots add
    // nothing, which also covers counts of zero or below.
    void AddShape(std::vector<ChartSpot> outline, bool closed) {
        if (outline.size() < 2) return;
        ChartShape& shape = drawing_.Shapes.emplace_back();
        shape.Outline = std::move(outline);
        shape.Closed = closed;
        if (closed) shape.Fill = fill_;
        shape.Edge = pen_;
    }

    // Rings within each other leave holes. As one outline they are joined by lines there and back,
    // which fill nothing; their edges are drawn apart.
    void ReadRings(ByteReader& record) {
        // The counts of all rings stand before the first spot, so they are collected first.
        const int rings = record.Int16();
        std::vector<int> counts;
        for (int i = 0; i < rings; ++i) counts.push_back(record.Int16());
        std::vector<ChartSpot> all;
        std::vector<std::vector<ChartSpot>> edges;
        for (const int count : counts) {
            std::vector<ChartSpot> ring = PointsFrom(record, count);
            if (ring.empty()) continue;
            ring.push_back(ring.front());
            all.insert(all.end(), ring.begin(), ring.end());
            // Returns to the first spot of the first ring. Rings A B C and D E F give A B C A A D
            // E F D A, so the way from A to D is also taken back.
            all.push_back(all.front());
            edges.push_back(std::move(ring));
        }
        AddShape(std::move(all), true);
        if (drawing_.Shapes.empty()) return;
        drawing_.Shapes.back().Edge = NoChartPen;
        // These rings already repeat their first spot, so they go in as open lines: the edge is
        // complete and nothing is filled twice.
        for (std::vector<ChartSpot>& edge : edges) AddShape(std::move(edge), false);
    }

    void ReadBox(ByteReader& record, bool oval) {
        // The record holds the lower right corner before the upper left, each with y first.
        const ChartSpot end = PointFrom(record, true);
        const ChartSpot start = PointFrom(record, true);
        if (!oval) {
            AddShape({start, {end.X, start.Y}, end, {start.X, end.Y}}, true);
            return;
        }
        std::vector<ChartSpot> outline;
        // An oval becomes 72 spots, 5 degrees apart. For a box from (0, 0) to (100, 40), i = 0
        // gives (100, 20) and i = 18 gives (50, 40).
        for (int i = 0; i < 72; ++i) {
            const double angle = i * std::numbers::pi / 36;
            outline.push_back({(start.X + end.X + (end.X - start.X) * std::cos(angle)) / 2,
                               (start.Y + end.Y + (end.Y - start.Y) * std::sin(angle)) / 2});
        }
        AddShape(std::move(outline), true);
    }

    void ReadText(ByteReader& record) {
        const ChartSpot at = PointFrom(record, true);
        const auto length = static_cast<std::size_t>(std::max<int>(record.Int16(), 0));
        if (record.Int16() != 0) record.Bytes(8);  // a rectangle around it
        ChartLabel& label = drawing_.Labels.emplace_back();
        label.Text = record.Bytes(length);
        label.Font = font_;
        // Font records hold no colour; it comes from the text colour in force when the text is
        // drawn.
        label.Font.Color = textColor_;
        // Horizontal and vertical alignment share one number: 30 has 6 for centred and 24 for the
        // baseline.
        const int side = textAlign_ & 6;
        label.Stands = side == 6   ? ChartLabel::Side::Centred
                       : side == 2 ? ChartLabel::Side::ToSpot
                                   : ChartLabel::Side::FromSpot;
        const bool baseline = (textAlign_ & 24) == 24;
        const double down = baseline ? -kHalfCapital : 0.55;  // otherwise the spot is at the top
        // Moves the spot by a share of the font size, as y grows downwards: text of size 200 with
        // its top at 1000 gets 1000 + 0.55 * 200 = 1110.
        label.At = {at.X, at.Y + down * font_.Size};
    }

    // From the file's own units to points from the upper left corner.
    void Place() {
        // Without bounds from the heading or a window record the drawing has no size, and the file
        // is refused.
        if (width_ == 0 || height_ == 0) Refuse();
        const auto placed = [&](ChartSpot& spot) {
            // With left_ 100 and 20 units per point, x 1540 becomes 72 points, one inch.
            spot = {(spot.X - left_) / unit_, (spot.Y - top_) / unit_};
        };
        for (ChartShape& shape : drawing_.Shapes) {
            for (ChartSpot& spot : shape.Outline) placed(spot);
            // Pens of width 0 are common and mean the thinnest line; a quarter point keeps them
            // visible.
            shape.Edge.Width = std::max(shape.Edge.Width / unit_, 0.25);
        }
        for (ChartLabel& label : drawing_.Labels) {
            placed(label.At);
            label.Font.Size /= unit_;
        }
        drawing_.Width = std::abs(width_) / unit_;
        drawing_.Height = std::abs(height_) / unit_;
    }

    ByteReader file_;
    ChartDrawing drawing_;
    double left_ = 0;
    double top_ = 0;
    double width_ = 0;
    double height_ = 0;
    double unit_ = kUnits;  // for each point
    std::vector<Object> objects_;
    // Black lines and white fills hold until the file selects others, like the defaults of a
    // Windows device context.
    ChartPen pen_{.Width = 0, .Color = 0};
    ChartFill fill_ = ChartFill::Solid(0xFFFFFF);
    ChartFont font_;
    ChartColor textColor_ = 0;
    int textAlign_ = 0;
    ChartSpot at_;
};

}  // namespace

ChartDrawing ReadMetafile(std::string_view content) {
    return Reader(content).Read();
}

}  // namespace zintra
