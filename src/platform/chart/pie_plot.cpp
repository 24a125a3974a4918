// Pies and rings, flat or solid. A pie for each row, a slice for each series.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/chart/plots.h"
#include "platform/chart/plotted_series.h"
#include "platform/chart/row_names.h"
#include "platform/chart/space.h"

namespace zintra {
namespace {

constexpr double kFront = 90;  // where the viewer stands; angles run clockwise from three o'clock

double Cosine(double angle) {
    return std::cos(angle * std::numbers::pi / 180);
}
double Sine(double angle) {
    return std::sin(angle * std::numbers::pi / 180);
}

struct Slice {
    ValueRef Value;
    double Amount;
    double Start;
    double End;
    double Middle() const { return (Start + End) / 2; }
};

class Pie {
  public:
    // MeasureRim calls At, which needs the slices, flattened_ and height_, so it comes last. An
    // elevation of 90 looks straight down: circles stay round and walls vanish. At 30 circles are
    // half as high as wide. The limit of 5 keeps a solid pie from shrinking to a line.
    Pie(ChartCanvas& canvas, std::size_t row) : canvas_(canvas), chart_(canvas.Source), row_(row) {
        solid_ = chart_.Type != ChartType::Pie2D;
        ring_ = chart_.Type == ChartType::Doughnut;
        const double elevation = std::clamp(chart_.View.Elevation, 5.0, 90.0);
        flattened_ = solid_ ? Sine(elevation) : 1;
        height_ = solid_ ? chart_.Pie.Height * Cosine(elevation) : 0;
        FindSlices();
        MeasureRim();
    }

    double Total() const { return total_; }
    double RadiusIn(const ChartRect& cell) {
        Place(cell, 1);
        return radius_;
    }

    // The cell holds the pie with its labels; the share makes it smaller than it could be.
    void Draw(const ChartRect& cell, double share) {
        if (slices_.empty()) return;
        // Sets the radius and the middle that the later steps read. DrawName has to follow
        // DrawLabels, which notes how far down the labels reach.
        Place(cell, share);
        if (solid_) DrawWalls();
        for (const Slice& slice : slices_) DrawTop(slice);
        DrawLabels(cell);
        DrawName(cell);
    }

  private:
    void FindSlices() {
        for (std::size_t i = 0; i < chart_.Data.Columns.size(); ++i) {
            const double amount = chart_.Data.At(row_, i);
            // Written so that a value that isn't a number is left out as well.
            if (!(amount > 0)) continue;  // nothing, or an amount that no slice can show
            total_ += amount;
            slices_.push_back({{static_cast<int>(i), static_cast<int>(row_)}, amount, 0, 0});
        }
        if (chart_.Pie.Sorted) {
            std::stable_sort(slices_.begin(), slices_.end(),
                             [](const Slice& a, const Slice& b) { return a.Amount > b.Amount; });
        }
        // Angles go on past 360: with a start of 270, amounts of 1 and 3 run from 270 to 360 and
        // from 360 to 630. Without slices the total is 0, but then nothing is divided by it.
        double angle = chart_.StartAngle;
        for (Slice& slice : slices_) {
            slice.Start = angle;
            angle += 360 * slice.Amount / total_;
            slice.End = angle;
        }
    }

    void MeasureRim() {
        // Measured once with a radius of 1 around (0, 0), pulls and walls included, so that
        // PlaceAt and ReachBeside need only scale and shift the result for a radius they are
        // given.
        radius_ = 1;
        middle_ = {0, 0};
        ValueLimits across;
        ValueLimits down;
        for (const Slice& slice : slices_) {
            for (const double at : Angles(slice)) {
                rim_.push_back({At(slice, at, Top()), At(slice, at, Ground())});
                for (const ChartSpot& spot : {rim_.back().Upper, rim_.back().Lower}) {
                    across.Include(spot.X);
                    down.Include(spot.Y);
                }
            }
        }
        reach_ = {across.Lowest, down.Lowest, across.Highest - across.Lowest,
                  down.Highest - down.Lowest};
    }

    double PullOf(const Slice& slice) const {
        return std::clamp(canvas_.Series(slice.Value.Series).Pull, 0.0, 2.0);
    }
    bool IsLabelled(const Slice& slice) const {
        return canvas_.Series(slice.Value.Series).Labels != LabelPlace::None;
    }
    std::string TextOf(const Slice& slice) const {
        return canvas_.LabelText(slice.Value, slice.Amount);
    }

    // In so many lines of about the same width, or fewer.
    std::vector<std::string> Parted(const ChartFont& font, const std::string& text,
                                    int lines) const {
        // Tries each space as the first break and parts the rest into one line less. A parting has
        // to be narrower than the best so far, so a text without spaces stays whole. "North and
        // South" in two lines is tried as "North" over "and South", then as "North and" over
        // "South".
        std::vector<std::string> best{text};
        for (std::size_t gap = text.find(' '); lines > 1 && gap != std::string::npos;
             gap = text.find(' ', gap + 1)) {
            std::vector<std::string> parted = Parted(font, text.substr(gap + 1), lines - 1);
            parted.insert(parted.begin(), text.substr(0, gap));
            if (canvas_.WidestOf(font, parted) < canvas_.WidestOf(font, best)) {
                best = std::move(parted);
            }
        }
        return best;
    }

    // Points into slices_, which must therefore stay unchanged while texts exist. Y remains 0 in
    // texts_; TextsBeside fills it in its own copies.
    struct SideText {
        const Slice* Of;
        std::vector<std::string> Lines;
        double Width;
        double Y = 0;
    };
    // The texts beside the pie, in at most so many lines each.
    void MakeTexts(int lines) {
        texts_.clear();
        textHeight_ = 0;
        for (const Slice& slice : slices_) {
            const ChartSeries& series = canvas_.Series(slice.Value.Series);
            if (!IsLabelled(slice) || series.Labels == LabelPlace::Centre) continue;
            std::vector<std::string> parted = Parted(series.LabelFont, TextOf(slice), lines);
            textHeight_ = std::max(textHeight_, static_cast<double>(parted.size()) *
                                                    ChartCanvas::LineHeight(series.LabelFont));
            const double width = canvas_.WidestOf(series.LabelFont, parted);
            texts_.push_back({&slice, std::move(parted), width});
        }
    }

    // As large as the texts beside it allow; these take another line where that makes it clearly
    // larger.
    void Place(const ChartRect& cell, double share) {
        constexpr double kClearly = 1.12;
        constexpr int kMostLines = 3;
        // More lines make texts narrower but higher, so each number is tried and has to beat the
        // best by 12 percent: after 100 for one line, 110 for two is passed over and 113 for three
        // is taken. Trials overwrite the texts and the radius, which is why both are set again at
        // the end.
        MakeTexts(1);
        double radius = LargestRadius(cell);
        int lines = 1;
        for (int more = 2; more <= kMostLines && !texts_.empty(); ++more) {
            MakeTexts(more);
            const double found = LargestRadius(cell);
            if (found < radius * kClearly) continue;
            radius = found;
            lines = more;
        }
        MakeTexts(lines);
        PlaceAt(cell, radius * share);
        // Names of smaller pies stand as low as those of the largest one.
        foot_ = cell.Y + (cell.Height - NameHeight()) / 2 + radius * reach_.Height / 2;
    }

    void PlaceAt(const ChartRect& cell, double radius) {
        radius_ = radius;
        // Centres the measured bounds, not the ground, in the room above the name. With a radius
        // of 50 and bounds whose middle is at 0.1, the pie's own middle stands 5 to the left.
        middle_ = {cell.Middle().X - radius * reach_.Middle().X,
                   cell.Y + (cell.Height - NameHeight()) / 2 - radius * reach_.Middle().Y};
    }

    double LargestRadius(const ChartRect& cell) {
        const double above = texts_.empty() ? 4 : textHeight_ / 2 + 6;
        const double width = (cell.Width - 8) / reach_.Width;
        const double height = (cell.Height - NameHeight() - 2 * above) / reach_.Height;
        // Size alone gives the upper limit. If the texts don't fit beside it, eight halvings look
        // for the largest radius where they do: between 28 and 100 that leaves 72 / 256, about
        // 0.3. HaveRoom reads radius_ and middle_, so each guess is placed first, and the last one
        // placed needn't be the one returned.
        double most = std::max(std::min(width, height), 8.0);
        PlaceAt(cell, most);
        if (HaveRoom(cell)) return most;
        // Texts that would leave a smaller pie than this are cut off.
        double least = std::min(most, std::max(cell.Width * 0.14, 8.0));
        for (int round = 0; round < 8; ++round) {
            const double radius = (least + most) / 2;
            PlaceAt(cell, radius);
            (HaveRoom(cell) ? least : most) = radius;
        }
        return least;
    }

    // Measures with the same texts, leaders and room as DrawSide, so that what fits here is not
    // shortened there.
    bool HaveRoom(const ChartRect& cell) const {
        for (const double side : {-1.0, 1.0}) {
            const std::vector<SideText> texts = TextsBeside(side, cell);
            const bool fit = std::ranges::all_of(texts, [&](const SideText& text) {
                return text.Width <= RoomBeside(EndOfLeader(text, side), side, cell);
            });
            if (!fit) return false;
        }
        return true;
    }

    double NameHeight() const {
        const bool named = chart_.Axes[Chart::X].Visible && row_ < chart_.Data.Rows.size() &&
                           !chart_.Data.Rows[row_].empty();
        return named ? ChartCanvas::LineHeight(chart_.Axes[Chart::X].Font) + 4 : 0;
    }

    // A ring of few sides is drawn with corners; the radius then varies with the angle.
    int Sides() const { return ring_ && chart_.Pie.Sides >= 3 ? chart_.Pie.Sides : 0; }
    double Roundness(double angle) const {
        const int sides = Sides();
        if (sides == 0 || sides > 40) return 1;
        const double part = 360.0 / sides;
        // The distance from the middle of the nearest side, at most half a side. With 4 sides it
        // is 45 at a corner, where the result is 1, and 0 in the middle of a side, where it is
        // 0.71. Angles and DrawRound use the same limit of 40 sides.
        const double inPart = angle - chart_.StartAngle - part / 2 -
                              part * std::round((angle - chart_.StartAngle - part / 2) / part);
        return Cosine(part / 2) / Cosine(inPart);
    }

    struct Level {
        double Radius;  // share of the pie's
        double Height;  // 0 on the ground, 1 on top
    };
    ChartSpot At(const Slice& slice, double angle, const Level& level) const {
        // The pull moves the slice along its middle angle. The tilt flattens the plane but not the
        // height, which is taken off because y grows downwards. With radius 100, flattened_ 0.5,
        // height_ 0.2, no pull and a top as wide as the ground, the top's rim at 90 degrees is 50
        // - 20 = 30 below the middle.
        const double pull = PullOf(slice) * radius_;
        const double radius = level.Radius * radius_ * Roundness(angle);
        return {middle_.X + pull * Cosine(slice.Middle()) + radius * Cosine(angle),
                middle_.Y + (pull * Sine(slice.Middle()) + radius * Sine(angle)) * flattened_ -
                    level.Height * height_ * radius_};
    }

    Level Ground() const { return {1, 0}; }
    Level Top() const { return {solid_ ? chart_.Pie.Top : 1, 1}; }
    double HoleShare() const { return ring_ ? std::clamp(chart_.Pie.Hole, 0.0, 0.95) : 0; }

    std::vector<double> Angles(const Slice& slice) const {
        std::vector<double> angles{slice.Start};
        const int sides = Sides();
        const double step = sides > 0 && sides <= 40 ? 360.0 / sides : 2;
        const double first = chart_.StartAngle;
        // Steps are counted from the pie's start angle, not the slice's, so that corners fall
        // where Roundness has them. With steps of 2 from 0, a slice from 3 to 8 gives 3, 4, 6 and
        // 8. The small margins keep a start or end that lies on a step from coming twice.
        for (double i = std::floor((slice.Start - first) / step + 1e-6) + 1;
             first + i * step < slice.End - 1e-6; ++i) {
            angles.push_back(first + i * step);
        }
        angles.push_back(slice.End);
        return angles;
    }

    // Walls

    // Without edges thin light lines part the slices; patterns need dark ones.
    ChartPen Edge(const Slice& slice) const {
        if (!solid_ || chart_.View.Edges) return canvas_.EdgeOf(slice.Value);
        const bool plain = canvas_.FillOf(slice.Value).Is == ChartFill::Kind::Solid;
        return {.Width = 0.75, .Color = plain ? 0xFFFFFFU : 0U};
    }

    void DrawWall(const Slice& slice, std::vector<ChartSpot> outline, double light) {
        ChartShape& wall = canvas_.Shape(ChartPart::Side, std::move(outline), slice.Value);
        wall.Fill = Shaded(canvas_.FillOf(slice.Value), chart_.View.Shades ? light : 1);
        wall.Edge = Edge(slice);
        if (wall.Fill.Is == ChartFill::Kind::Solid) wall.Edge.Width = 0.4;
    }

    // Far slices first. Nothing is higher than the tops, so these come after all walls.
    void DrawWalls() {
        std::vector<const Slice*> order;
        for (const Slice& slice : slices_) order.push_back(&slice);
        const auto fromFront = [](const Slice* slice) {
            // Distance from the front, at most 180 however far the angles have run: a middle of
            // 450 gives 0, one of 270 gives 180 and is drawn first.
            return std::abs(std::remainder(slice->Middle() - kFront, 360));
        };
        std::stable_sort(order.begin(), order.end(), [&](const Slice* a, const Slice* b) {
            return fromFront(a) > fromFront(b);
        });
        // The walls of the hole lie behind the rest, so they come before cuts and outer walls.
        if (ring_) {
            for (const Slice* slice : order) DrawRound(*slice, HoleShare(), true);
        }
        const bool open = std::any_of(slices_.begin(), slices_.end(),
                                      [&](const Slice& slice) { return PullOf(slice) > 0; });
        for (const Slice* slice : order) {
            // Cuts show when a slice is pulled out; otherwise neighbours cover them. A start cut
            // faces the viewer on the left half, an end cut on the right: a slice from 135 to 200
            // shows its start and hides its end.
            if (open && Cosine(slice->Start) < 0) DrawCut(*slice, slice->Start);
            if (open && Cosine(slice->End) > 0) DrawCut(*slice, slice->End);
        }
        for (const Slice* slice : order) DrawRound(*slice, 1, false);
    }

    void DrawCut(const Slice& slice, double angle) {
        const double hole = HoleShare();
        const Level top = Top();
        // Out along the ground, up, and back along the top. Without a hole the inner corners lie
        // on the axis. The hole narrows with the top, hence the product.
        DrawWall(slice,
                 {At(slice, angle, {hole, 0}), At(slice, angle, Ground()), At(slice, angle, top),
                  At(slice, angle, {hole * top.Radius, 1})},
                 0.58);
    }

    // A part of a wall as the one light falls on it.
    void DrawStrip(const Slice& slice, std::vector<ChartSpot> outline, double angle, bool inner) {
        // The wall around the hole faces the axis, so its direction is turned round.
        const double side = inner ? -1 : 1;
        const ChartCamera camera(chart_.View, 1, 1);
        const double light = camera.LightOn({side * Cosine(angle), 0, side * Sine(angle)});
        ChartShape& strip = canvas_.Shape(ChartPart::Side, std::move(outline), slice.Value);
        strip.Fill = Shaded(canvas_.FillOf(slice.Value), light);
        strip.Joined = true;
    }

    // The outer wall, or the one around the hole: the parts that face the viewer.
    void DrawRound(const Slice& slice, double radius, bool inner) {
        // Pieces that face the viewer are collected until one is hidden; finish then makes one
        // wall of the run, along the ground and back along the top. A slice that spans the back
        // can so give two outer walls. With corners each side ends its own run, to get a light of
        // its own.
        const std::vector<double> angles = Angles(slice);
        const bool corners = Sides() > 0 && Sides() <= 40;
        const bool lit = chart_.View.Light.has_value();
        std::vector<ChartSpot> lower;
        std::vector<ChartSpot> upper;
        const auto finish = [&](double angle) {
            if (lower.size() > 1) {
                lower.insert(lower.end(), upper.rbegin(), upper.rend());
                // Sides to the left are lighter: 0.78 at 180 degrees, 0.66 at the front and 0.54
                // at 0.
                DrawWall(slice, lower, corners ? 0.66 + 0.12 * Cosine(angle + 180) : 0.72);
                // Relies on DrawWall having added the last shape. That wall is there for its edge
                // alone; a fill would cover the strips.
                if (lit) canvas_.Drawing().Shapes.back().Fill = {};  // the strips are below
            }
            lower.clear();
            upper.clear();
        };
        for (std::size_t i = 0; i + 1 < angles.size(); ++i) {
            const ChartSpot a = At(slice, angles[i], {radius, 0});
            const ChartSpot b = At(slice, angles[i + 1], {radius, 0});
            const ChartSpot c = At(slice, angles[i], {radius * Top().Radius, 1});
            const ChartSpot d = At(slice, angles[i + 1], {radius * Top().Radius, 1});
            // Cross product of the piece's diagonals. Its sign tells which way round the corners
            // run on the screen: positive when the outside is seen, negative when the inside is.
            // So the outer wall shows in front and that of the hole at the back. Near 0 the piece
            // is edge-on or has no height.
            const double turn = (d.X - a.X) * (c.Y - b.Y) - (d.Y - a.Y) * (c.X - b.X);
            if ((turn > 0) == inner || std::abs(turn) < 1e-9) {
                finish(angles[i]);
                continue;
            }
            if (lower.empty()) {
                lower.push_back(a);
                upper.push_back(c);
            }
            lower.push_back(b);
            upper.push_back(d);
            if (lit) DrawStrip(slice, {a, b, d, c}, (angles[i] + angles[i + 1]) / 2, inner);
            if (corners) finish((angles[i] + angles[i + 1]) / 2);
        }
        finish(slice.Middle());
    }

    void DrawTop(const Slice& slice) {
        const Level top = Top();
        std::vector<ChartSpot> outline;
        const std::vector<double> angles = Angles(slice);
        for (const double angle : angles) outline.push_back(At(slice, angle, top));
        if (HoleShare() > 0) {
            for (auto angle = angles.rbegin(); angle != angles.rend(); ++angle) {
                outline.push_back(At(slice, *angle, {HoleShare() * top.Radius, 1}));
            }
        } else if (slices_.size() > 1) {
            // The tip of the slice, moved along with its pull. A lone slice gets none, or its edge
            // would run from the rim to the middle and back.
            outline.push_back(At(slice, slice.Middle(), {0, 1}));
        }
        canvas_.ValueShape(std::move(outline), slice.Value).Edge = Edge(slice);
    }

    // Labels

    void DrawLabels(const ChartRect& cell) {
        for (const Slice& slice : slices_) {
            if (canvas_.Series(slice.Value.Series).Labels != LabelPlace::Centre) continue;
            // A bit beyond half-way between hole and rim: 0.55 without a hole, 0.825 with one of
            // half the radius.
            const ChartSpot at = At(slice, slice.Middle(), {(1 + HoleShare()) * 0.55, 1});
            canvas_.PointLabels(slice.Value, {.Top = at, .Middle = at, .Foot = at}, TextOf(slice));
        }
        DrawSide(-1, cell);
        DrawSide(1, cell);
    }

    // How far the slices reach to this side (-1 or 1) beside a text at this height.
    double ReachBeside(double y, double side) const {
        // Brings the band of the text to the scale of rim_, measured with radius 1. Spots whose
        // wall lies wholly above or below the band don't count, so a text near the top or foot of
        // the pie may stand closer to it.
        const double upper = (y - textHeight_ / 2 - middle_.Y) / radius_;
        const double lower = (y + textHeight_ / 2 - middle_.Y) / radius_;
        double reach = 0;
        for (const RimSpot& spot : rim_) {
            if (spot.Upper.Y > lower || spot.Lower.Y < upper) continue;
            reach = std::max({reach, side * spot.Upper.X, side * spot.Lower.X});
        }
        return reach * radius_;
    }

    // Each at the height of its slice, but apart. Where not all have room, the smallest slices go
    // without.
    std::vector<SideText> TextsBeside(double side, const ChartRect& cell) const {
        std::vector<SideText> texts;
        for (const SideText& text : texts_) {
            if ((Cosine(text.Of->Middle()) < 0) == (side < 0)) texts.push_back(text);
        }
        const double bottom = cell.Bottom() - NameHeight();
        // The last text needs no gap, hence the 1 added: with texts of 11 in a height of 100,
        // eight take 96 and stay, while nine take 108 against 101 and lose the smallest. One text
        // stays however low the cell is.
        while (texts.size() > 1 &&
               static_cast<double>(texts.size()) * (textHeight_ + 1) > bottom - cell.Y + 1) {
            texts.erase(std::ranges::min_element(
                texts, {}, [](const SideText& text) { return text.Of->Amount; }));
        }
        std::vector<double> heights;
        for (const SideText& text : texts) {
            const Level rim = Rim(*text.Of);
            heights.push_back(At(*text.Of, text.Of->Middle(), {rim.Radius * 1.12, rim.Height}).Y);
        }
        // Distances are between middles, so the limits lie half a text inside the room. Heights go
        // back to the texts by index, so both lists must keep the same order.
        Spread(heights, textHeight_ + 1, cell.Y + textHeight_ / 2, bottom - textHeight_ / 2);
        for (std::size_t i = 0; i < texts.size(); ++i) texts[i].Y = heights[i];
        return texts;
    }

    static constexpr double kLeaderEnd = 8;  // the level part of a leader
    double EndOfLeader(const SideText& text, double side) const {
        const ChartSpot rim = At(*text.Of, text.Of->Middle(), Rim(*text.Of));
        // Clears both the slices beside the text and the rim where its leader starts. With a reach
        // of 90 and the rim at 100, the slanted part ends 106 from the middle and the level one
        // 114. It reads text.Y, so TextsBeside has to come first.
        const double away = std::max(ReachBeside(text.Y, side), std::abs(rim.X - middle_.X)) + 6;
        return middle_.X + side * (away + kLeaderEnd);
    }
    static double RoomBeside(double leaderEnd, double side, const ChartRect& cell) {
        // The 3 is the gap that DrawSide leaves between leader and text.
        return (side > 0 ? cell.Right() - leaderEnd : leaderEnd - cell.X) - 3;
    }

    void DrawSide(double side, const ChartRect& cell) {
        for (const SideText& text : TextsBeside(side, cell)) {
            const ValueRef value = text.Of->Value;
            const ChartSeries& series = canvas_.Series(value.Series);
            const ChartSpot rim = At(*text.Of, text.Of->Middle(), Rim(*text.Of));
            const double end = EndOfLeader(text, side);
            labelsFoot_ = std::max(labelsFoot_, text.Y + textHeight_ / 2);
            canvas_.Line(ChartPart::Guide, {rim, {end - side * kLeaderEnd, text.Y}, {end, text.Y}},
                         {.Width = 0.5}, value);
            const double line = ChartCanvas::LineHeight(series.LabelFont);
            // Centres the lines on text.Y: three lines of 12 stand at -12, 0 and 12 around it.
            double y = text.Y - line * static_cast<double>(text.Lines.size() - 1) / 2;
            for (const std::string& part : text.Lines) {
                ChartLabel label{
                    .Part = ChartPart::Label,
                    .Series = value.Series,
                    .Row = value.Row,
                    .Text = canvas_.Shortened(series.LabelFont, part, RoomBeside(end, side, cell)),
                    .Font = series.LabelFont,
                    .At = {end + side * 3, y},
                    .Stands = side > 0 ? ChartLabel::Side::FromSpot : ChartLabel::Side::ToSpot};
                if (series.LabelBox) {
                    const ChartRect box = canvas_.Bounds(label);
                    canvas_.Area({.Fill = ChartFill::Solid(*series.LabelBox)},
                                 {box.X - 2, box.Y, box.Width + 4, box.Height});
                }
                canvas_.Drawing().Labels.push_back(std::move(label));
                y += line;
            }
        }
    }

    // Leaders begin at the top's rim; of slices in front in the middle of the wall. The smaller the
    // top is, the farther down is the rim that can be seen from above.
    Level Rim(const Slice& slice) const {
        const double top = Top().Radius;
        const double height = Sine(slice.Middle()) > 0 ? 0.5 : std::min(top, 1.0);
        // A straight line from the ground's radius to the top's: with a top of 0.6 a slice in
        // front gets height 0.5 and radius 0.8, one behind height 0.6 and radius 0.76.
        return {1 + (top - 1) * height, height};
    }

    void DrawName(const ChartRect& cell) {
        if (NameHeight() == 0) return;
        const ChartFont& font = chart_.Axes[Chart::X].Font;
        std::string name = chart_.Data.Rows[row_];
        std::size_t before = 0;
        for (const ChartGroup& group : chart_.Data.Groups) {
            // With groups of 3 and 2 rows, row 3 is the first of the second group.
            if (row_ >= before && row_ < before + group.Rows) name += ' ' + group.Name;
            before += group.Rows;
        }
        const double line = ChartCanvas::LineHeight(font);
        const double below = texts_.empty() ? 0 : line;
        // Apart from a label below the pie, or both would read as one text.
        const double top = std::max(foot_ + 6 + below, labelsFoot_ + line);
        // The cell's lower border wins over both distances when room is short.
        const double y = std::min(top + line / 2, cell.Bottom() - line / 2);
        canvas_
            .Text(ChartPart::Axis, canvas_.Shortened(font, name, cell.Width), font,
                  {cell.Middle().X, y})
            .Row = static_cast<int>(row_);
    }

    ChartCanvas& canvas_;
    const Chart& chart_;
    const std::size_t row_;
    bool solid_ = false;
    bool ring_ = false;
    double flattened_ = 1;  // height of a circle as a share of its width
    double height_ = 0;     // of the walls, as a share of the radius
    std::vector<Slice> slices_;
    double total_ = 0;
    struct RimSpot {
        ChartSpot Upper;
        ChartSpot Lower;
    };
    std::vector<RimSpot> rim_;  // around the middle, for a radius of 1
    ChartRect reach_;           // of the rim
    std::vector<SideText> texts_;
    double textHeight_ = 0;  // of the highest one
    // Changes with each radius tried, together with middle_; At and ReachBeside read both.
    double radius_ = 1;
    ChartSpot middle_;  // of the ground
    double foot_ = 0;
    double labelsFoot_ = 0;  // of those beside the pie
};

}  // namespace

void DrawPiePlot(ChartCanvas& canvas, const ChartRect& all) {
    const ChartRect room = DrawGroundOfAll(canvas, all);
    std::vector<Pie> pies;
    double largest = 0;
    for (std::size_t row = 0; row < canvas.Source.Data.Values.size(); ++row) {
        Pie pie(canvas, row);
        if (pie.Total() <= 0) continue;
        largest = std::max(largest, pie.Total());
        pies.push_back(std::move(pie));
    }
    if (pies.empty()) return;
    // In as many columns as make them largest.
    const double count = static_cast<double>(pies.size());
    double across = 1;
    double radius = 0;
    // The first pie stands for them all. Another column has to bring 2 percent more, so near ties
    // keep fewer columns. Three flat pies without texts in a room of 600 by 200 get three columns,
    // with cells of 200 by 200 instead of 600 by 67.
    for (double columns = 1; columns <= count; ++columns) {
        const double found = pies.front().RadiusIn(
            {0, 0, room.Width / columns, room.Height / std::ceil(count / columns)});
        if (found > radius * 1.02) across = columns;
        radius = std::max(radius, found);
    }
    const double down = std::ceil(count / across);
    for (std::size_t i = 0; i < pies.size(); ++i) {
        const double row = std::floor(static_cast<double>(i) / across);
        const double inRow = std::min(across, count - row * across);  // the last may have fewer
        // A short last row is centred: with five pies in three columns the last two stand at
        // columns 0.5 and 1.5.
        const double column = static_cast<double>(i) - row * across + (across - inRow) / 2;
        const ChartRect cell{room.X + column * room.Width / across,
                             room.Y + row * room.Height / down, room.Width / across,
                             room.Height / down};
        // The root makes areas rather than radii follow the totals: a quarter of the largest total
        // gives half the radius.
        const double share = canvas.Source.Pie.Weighted ? std::sqrt(pies[i].Total() / largest) : 1;
        pies[i].Draw(cell, share);
    }
}

}  // namespace zintra
