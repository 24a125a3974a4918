/*
 * Works out a box in space for a chart with depth, fits it into its room on the picture, and draws
 * its walls, grid lines and axis labels. The constructor settles the proportions and the camera,
 * then Fit changes the size until the labels have room, which also sets the value scale. Labels
 * are collected in axisLabels_ while fitting, because their bounds decide the size, and
 * DrawAxisLabels hands over the last set. In level charts the values run along the width and the
 * rows down the height; At and Eye hide that swap, while the wall and label code asks level_.
 */
#include "platform/chart/solid_box.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/chart/row_names.h"

namespace zintra {
namespace {

constexpr ChartColor kBackWall = 0xF7F9FC;
constexpr ChartColor kSideWall = 0xEDF0F5;
constexpr ChartColor kWallEdge = 0xC9D0D8;

}  // namespace

// The order of the members matters: BoxWidth reads room_, gantt_ and level_, BoxDepth also reads
// width_, rows_ and lanes_, and the camera takes both results. Members are set in the order of
// their declaration, so the class must declare them in this order. Rows and lanes count at least
// 1, which keeps the divisions by them valid for a chart without data.
SolidBox::SolidBox(ChartCanvas& canvas, const ChartRect& room,
                   const std::vector<PlottedSeries>& all)
    : canvas_(canvas),
      chart_(canvas.Source),
      room_(room),
      all_(all),
      surface_(chart_.Type == ChartType::Surface),
      lanes_(std::max(LanesOf(all_), 1)),
      rows_(std::max<std::size_t>(chart_.Data.Values.size(), 1)),
      gantt_(chart_.Type == ChartType::Gantt3D),
      level_(gantt_ || chart_.Type == ChartType::HorizontalBar3D),
      width_(BoxWidth()),
      depth_(BoxDepth()),
      camera_(chart_.View, width_, depth_) {
    Fit();
}

// Turns shares of the box into a spot in space. The height is 1 unit and depth runs towards
// negative Z. In a level chart the rows start at the top, hence 1 - Along.
SpaceSpot SolidBox::At(const InsideBox& place) const {
    if (level_) return {place.Up * width_, 1 - place.Along, -place.Deep * depth_};
    return {place.Along * width_, place.Up, -place.Deep * depth_};
}

// The reverse of At, applied to the viewer: a change to one needs the same change in the other.
InsideBox SolidBox::Eye() const {
    const SpaceSpot& eye = camera_.Eye();
    const double deep = -eye.Z / depth_;
    if (level_) return {1 - eye.Y, eye.X / width_, deep};
    return {eye.X / width_, eye.Y, deep};
}

double SolidBox::RowShare(double row) const {
    const auto count = static_cast<double>(rows_);
    return surface_ ? row / std::max(count - 1, 1.0) : (row + 0.5) / count;
}
double SolidBox::LaneMiddle(int lane) const {
    if (surface_) return static_cast<double>(lane) / std::max(lanes_ - 1, 1);
    // A single row of bars in a deep box stands at the front, above its names, unless the viewer
    // looks along it.
    const bool bars = all_.size() == 1 && all_.front().Figure == SeriesFigure::Bar &&
                      (chart_.View.Oblique ||
                       std::abs(std::sin(chart_.View.Rotation * std::numbers::pi / 180)) > 0.5);
    // The share of the depth that a cell as deep as it is wide takes up. With a width of 2, four
    // rows and a depth of 1 it is 0.5, so the bars are centred 0.25 behind the front, whichever
    // end of the depth that is for the viewer.
    const double needed = (level_ ? 1 : width_) / static_cast<double>(rows_) / depth_;
    if (bars && needed < 1) return FarBack() > 0.5 ? needed / 2 : 1 - needed / 2;
    return (lane + 0.5) / lanes_;
}
// Half the thickness of a figure, as a share of the depth. GapAcross is measured in thicknesses:
// two lanes with a gap of 1 give 0.125, so a figure fills 0.25 of its lane of 0.5.
double SolidBox::LaneHalf() const {
    return 0.5 / lanes_ / (1 + chart_.GapAcross);
}
double SolidBox::ValueShare(double value) const {
    // Values beyond the scale end at the floor or the top of the box. The scale exists once Fit
    // has run its first round.
    return std::clamp(scale_->Share(value), 0.0, 1.0);
}

// Labels stand outside of the walls, however thick these are.
double SolidBox::ToLabel() const {
    return 5 + chart_.View.Wall;
}

void SolidBox::DrawAxisLabels() {
    for (const ChartLabel& label : axisLabels_) canvas_.Drawing().Labels.push_back(label);
}

double SolidBox::BoxWidth() const {
    // Relative to the height of 1: a room of 600 by 300 gives 2, and 2.2 after the factor below.
    // The limits keep extreme rooms from making a sliver of the box.
    const double room = std::clamp(room_.Width / room_.Height, 0.5, 4.0);
    // Level bars are read along the width: they get all there is, unless the planner says
    // otherwise.
    return (level_ && !gantt_) || chart_.View.Width <= 0 ? room * 1.1 : chart_.View.Width;
}
double SolidBox::BoxDepth() const {
    // Without a depth from the chart, a lane gets as deep as a row is wide, so the cells have a
    // square base: a width of 2 with four rows and one lane gives 0.5. The limits apply to many
    // lanes or very many rows.
    const double cell = (level_ ? 1.0 : width_) / static_cast<double>(rows_);
    const double needed = std::clamp(cell * lanes_, 0.12 * width_, width_);
    return (level_ && !gantt_) || chart_.View.Depth <= 0 ? needed : chart_.View.Depth;
}

ValueScale SolidBox::MakeScale(double length) const {
    ValueLimits limits;
    for (const PlottedSeries& series : all_) {
        for (const ValueSpan& span : series.Spans) {
            // The start of a span counts where it carries meaning, as in a Gantt bar or a stacked
            // part. For other series the end alone sets the limits.
            if (gantt_ || series.Stacked) limits.Include(span.From);
            limits.Include(span.To);
        }
    }
    const ChartFont& font = Axis(Chart::Y).Font;
    const double label =
        level_ ? canvas_.Width(font, "000,000") * 1.3 : ChartCanvas::LineHeight(font) * 1.7;
    return ValueScale(Axis(Chart::Y),
                      {.Lowest = limits.Lowest,
                       .Highest = limits.Highest,
                       .FromZero = !gantt_ && !surface_,
                       .Dates = gantt_,
                       .MostDivisions = std::clamp(static_cast<int>(length / label), 2, 10)});
}

// Labels have a fixed size, so the box shrinks until they find room beside it.
void SolidBox::Fit() {
    const double margin = 4 + chart_.View.Wall;
    ChartRect place{room_.X + margin, room_.Y + margin, std::max(room_.Width - 2 * margin, 10.0),
                    std::max(room_.Height - 2 * margin, 10.0)};
    // Size and labels depend on each other: a smaller box has fewer ticks and other label places,
    // which change the room needed. So the steps repeat, but four rounds at most, as they need not
    // settle.
    for (int round = 0; round < 4; ++round) {
        camera_.Fit(place);
        // Needs the camera fitted just before, since the length is measured on the picture, and
        // must come before the labels, which read the ticks.
        scale_ = MakeScale(level_ ? width_ * camera_.PointsPerUnit() : UprightLength(false, 0, 1));
        MakeAxisLabels();
        double left = 0;
        double right = 0;
        double above = 0;
        double below = 0;
        for (const ChartLabel& label : axisLabels_) {
            const ChartRect box = canvas_.Bounds(label);
            // The excess is measured against the whole room, not the shrunken place, so it is what
            // this round still lacks and adds to the earlier shifts.
            left = std::max(left, room_.X - box.X);
            right = std::max(right, box.Right() - room_.Right());
            above = std::max(above, room_.Y - box.Y);
            below = std::max(below, box.Bottom() - room_.Bottom());
        }
        if (left + right + above + below < 0.5) return;
        // The box keeps at least 30 percent of the room each way, even if long labels then still
        // stick out.
        place = {place.X + left, place.Y + above,
                 std::max(place.Width - left - right, room_.Width * 0.3),
                 std::max(place.Height - above - below, room_.Height * 0.3)};
    }
}

// Walls stand behind, as seen by the viewer; 0 and 1 are the ends of the width and the depth.
double SolidBox::FarSide() const {
    // The result is exactly 0 or 1, so that 1 minus it is the near end; the callers rely on this.
    // A viewer right of the middle sees the left wall, at 0.
    return camera_.Eye().X > width_ / 2 ? 0 : 1;
}
double SolidBox::FarBack() const {
    // The front lies at Z 0 and the back at -depth_, so a viewer in front of the middle gets the
    // wall at 1.
    return camera_.Eye().Z > -depth_ / 2 ? 1 : 0;
}

void SolidBox::DrawWalls() {
    const double side = FarSide();
    const double back = FarBack();
    // The thickness is given in points and divided by the scale of the camera, so walls look
    // equally thick at any box size. This needs the camera as Fit has left it.
    const double thick = chart_.View.Wall / camera_.PointsPerUnit();
    const ChartPen edge =
        chart_.View.WallEdges ? ChartPen{.Width = 0.75, .Color = kWallEdge} : NoChartPen;
    const auto wall = [&](std::vector<SpaceSpot> corners, SpaceSpot outwards, ChartColor color) {
        // The sides go to the canvas before the face they belong to, and the grid lines follow
        // after all walls.
        if (thick > 0) DrawThickness(corners, outwards, color);
        ChartShape& shape = canvas_.Shape(ChartPart::Ground, Projected(corners));
        shape.Fill = ChartFill::Solid(color);
        shape.Edge = edge;
    };
    // Thickness grows away from the inside of the box. A back wall at depth 1 lies at negative Z
    // and so grows to even lower Z; the side wall and the floor follow the same rule in X and Y.
    wall({InBox(0, 0, back), InBox(1, 0, back), InBox(1, 1, back), InBox(0, 1, back)},
         {0, 0, back > 0.5 ? -thick : thick}, kBackWall);
    wall({InBox(side, 0, 0), InBox(side, 0, 1), InBox(side, 1, 1), InBox(side, 1, 0)},
         {side > 0.5 ? thick : -thick, 0, 0}, kSideWall);
    if (chart_.View.Floor) {
        wall({InBox(0, 0, 0), InBox(1, 0, 0), InBox(1, 0, 1), InBox(0, 0, 1)}, {0, -thick, 0},
             chart_.View.FloorColor);
    }
    DrawWallLines();
}

std::vector<ChartSpot> SolidBox::Projected(const std::vector<SpaceSpot>& corners) const {
    std::vector<ChartSpot> flat;
    for (const SpaceSpot& corner : corners) flat.push_back(camera_.Project(corner));
    return flat;
}

void SolidBox::DrawThickness(const std::vector<SpaceSpot>& corners, SpaceSpot outwards,
                             ChartColor color) {
    // One four-cornered side for each edge of the wall; the remainder joins the last corner to the
    // first.
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const SpaceSpot& a = corners[i];
        const SpaceSpot& b = corners[(i + 1) % corners.size()];
        const auto behind = [&](const SpaceSpot& spot) {
            return SpaceSpot{spot.X + outwards.X, spot.Y + outwards.Y, spot.Z + outwards.Z};
        };
        // The corners go round the side in turn. With the last two exchanged, its outline would
        // cross itself.
        ChartShape& side =
            canvas_.Shape(ChartPart::Ground, Projected({a, b, behind(b), behind(a)}));
        side.Fill = ChartFill::Solid(Shaded(color, 0.88));
        side.Edge = {.Width = 0.5, .Color = kWallEdge};
    }
}

void SolidBox::DrawWallLines() {
    const double side = FarSide();
    const double back = FarBack();
    const double front = 1 - back;
    // A path has three points and bends where two walls meet, so that a value or row can be
    // followed from one wall, or the floor, to the next.
    const auto line = [&](std::vector<SpaceSpot> path, const ChartPen& pen) {
        if (pen.Style != 0) canvas_.Line(ChartPart::Grid, Projected(path), pen);
    };
    const auto values = [&](const std::vector<double>& ticks, const ChartPen& pen) {
        for (const double tick : ticks) {
            const double share = scale_->Share(tick);
            if (level_) {
                line({InBox(share, 0, front), InBox(share, 0, back), InBox(share, 1, back)}, pen);
            } else {
                line({InBox(side, share, front), InBox(side, share, back),
                      InBox(1 - side, share, back)},
                     pen);
            }
        }
    };
    // Fine lines come first, so that the main ones are added after them where both fall on the
    // same value.
    values(scale_->FineTicks(), Axis(Chart::Y).FineGrid);
    values(scale_->Ticks(), canvas_.GridPenOf(Chart::Y));
    constexpr std::size_t kMostLines = 16;  // more would cover the ground
    const std::size_t step = rows_ / kMostLines + 1;
    // Goes one step past the last row and cuts back to it, so the far end gets a line whatever the
    // step. Forty rows give a step of 3 and lines at 0, 3 ... 39 and 40. These are the borders of
    // the cells, not the middles that RowShare gives.
    for (std::size_t row = 0; row < rows_ + step; row += step) {
        const double share = static_cast<double>(std::min(row, rows_)) / static_cast<double>(rows_);
        const ChartPen pen = canvas_.GridPenOf(Chart::X);
        if (level_) {
            line(
                {InBox(side, share, front), InBox(side, share, back), InBox(1 - side, share, back)},
                pen);
        } else {
            line({InBox(share, 0, front), InBox(share, 0, back), InBox(share, 1, back)}, pen);
        }
    }
    // One line more than there are lanes, because both ends of the depth count as borders.
    for (int lane = 0; lane <= lanes_; ++lane) {
        const double share = static_cast<double>(lane) / lanes_;
        line({InBox(1 - side, 0, share), InBox(side, 0, share), InBox(side, 1, share)},
             canvas_.GridPenOf(Chart::Z));
    }
}

// Labels of the axes: names along an edge of the floor, or values at the outer upright edges.

void SolidBox::MakeAxisLabels() {
    // Fit calls this once a round, so the labels of the round before must go. The order below
    // matters: group names look for room among the row names, titles go outside what is there, and
    // lane names come last and give way to all of them.
    axisLabels_.clear();
    const double front = 1 - FarBack();
    const double near = 1 - FarSide();
    if (level_) {
        UprightNames(Axis(Chart::X), chart_.Data.Rows);
        if (Axis(Chart::Y).Visible) {
            std::vector<std::string> texts;
            std::vector<SpaceSpot> places;
            for (const double tick : scale_->Ticks()) {
                texts.push_back(scale_->Label(tick));
                places.push_back(InBox(scale_->Share(tick), 0, front));
            }
            AlongEdge(Axis(Chart::Y), texts, places);
        }
    } else {
        UprightValues(Axis(Chart::Y), false);
        UprightValues(Axis(Chart::Y2), true);
        std::vector<SpaceSpot> places;
        for (std::size_t row = 0; row < rows_; ++row) {
            places.push_back(InBox(RowShare(static_cast<double>(row)), 0, front));
        }
        if (Axis(Chart::X).Visible) AlongEdge(Axis(Chart::X), chart_.Data.Rows, places);
        if (Axis(Chart::X).Visible) MakeGroups(front);
    }
    MakeTitles(front);
    // Lane names would repeat the legend, and a single lane needs none.
    if (!Axis(Chart::Z).Visible || chart_.Legend.Visible || lanes_ < 2) return;
    std::vector<std::string> names(static_cast<std::size_t>(lanes_));
    std::vector<SpaceSpot> places;
    for (int lane = 0; lane < lanes_; ++lane) places.push_back(InBox(near, 0, LaneMiddle(lane)));
    for (const PlottedSeries& series : all_) {
        // Series can share a lane; the first one with a name gives it to the lane.
        std::string& name = names[static_cast<std::size_t>(series.Lane)];
        if (name.empty()) name = chart_.Data.Columns[series.Columns.First];
    }
    AlongEdge(Axis(Chart::Z), names, places);
}

// Compares the four upright edges at half their height as they appear on the picture, because
// turning the box changes which one is outermost. Of edges at the same place the first found
// stays.
SolidBox::UprightEdge SolidBox::OuterEdge(bool atRight) const {
    UprightEdge found{0, 0, 0};
    bool first = true;
    for (const double x : {0.0, 1.0}) {
        for (const double deep : {0.0, 1.0}) {
            const double place = camera_.Project(InBox(x, 0.5, deep)).X;
            if (first || (atRight ? place > found.Place : place < found.Place)) {
                found = {x, deep, place};
            }
            first = false;
        }
    }
    return found;
}

// On the picture. Seen from above there is little of it, or nothing.
double SolidBox::UprightLength(bool atRight, double from, double to) const {
    const UprightEdge edge = OuterEdge(atRight);
    return std::abs(camera_.Project(InBox(edge.X, to, edge.Deep)).Y -
                    camera_.Project(InBox(edge.X, from, edge.Deep)).Y);
}

// Which labels of an upright edge in so many parts to show; 0 where no two would lie apart.
int SolidBox::UprightStep(const ChartAxis& axis, std::size_t parts, bool atRight) const {
    const double line = ChartCanvas::LineHeight(axis.Font);
    // The zero must be caught by the callers, as a loop with that step would never end.
    if (!axis.Visible || UprightLength(atRight, 0, 1) < line) return 0;
    const double part = 1 / static_cast<double>(std::max<std::size_t>(parts, 1));
    // Perspective makes parts of one edge differ in length, so the shorter of the lowest and
    // highest part decides. Lines of 12 points on parts of 5 give a step of 5.
    return NameStep(line, std::min(UprightLength(atRight, 0, part),
                                   UprightLength(atRight, 1 - part, 1)));  // the far end
}

// Height is a share of the box, 0 at the floor. Text at the left edge ends at its spot and text at
// the right edge starts there, so both grow away from the box. Values pass -1 as they belong to no
// row.
void SolidBox::UprightLabel(const ChartAxis& axis, const std::string& text, double height,
                            bool atRight, int row) {
    const UprightEdge edge = OuterEdge(atRight);
    const ChartSpot at = camera_.Project(InBox(edge.X, height, edge.Deep));
    axisLabels_.push_back(
        {.Part = ChartPart::Axis,
         .Row = row,
         .Text = text,
         .Font = axis.Font,
         .At = {at.X + (atRight ? ToLabel() : -ToLabel()), at.Y},
         .Stands = atRight ? ChartLabel::Side::FromSpot : ChartLabel::Side::ToSpot});
}

void SolidBox::UprightValues(const ChartAxis& axis, bool atRight) {
    const std::vector<double>& ticks = scale_->Ticks();
    // The ticks bound one part fewer than there are ticks.
    const auto step = static_cast<std::size_t>(UprightStep(axis, ticks.size() - 1, atRight));
    for (std::size_t i = 0; i < ticks.size() && step > 0; i += step) {
        UprightLabel(axis, scale_->Label(ticks[i]), scale_->Share(ticks[i]), atRight, -1);
    }
}

void SolidBox::UprightNames(const ChartAxis& axis, const std::vector<std::string>& names) {
    const auto step = static_cast<std::size_t>(UprightStep(axis, rows_, false));
    for (std::size_t row = 0; row < names.size() && step > 0; row += step) {
        // The first name stands at the top, matching At: with four rows its height is 0.875. Names
        // are cut to 30 percent of the room, which leaves the box its share of the width.
        UprightLabel(axis, canvas_.Shortened(axis.Font, names[row], room_.Width * 0.3),
                     1 - RowShare(static_cast<double>(row)), false, static_cast<int>(row));
    }
}

// Beside an edge of the floor, on the side away from the box. Names that would cover each other
// are left out at equal distances.
void SolidBox::AlongEdge(const ChartAxis& axis, const std::vector<std::string>& names,
                         const std::vector<SpaceSpot>& places) {
    const std::size_t count = std::min(names.size(), places.size());
    if (count == 0) return;
    const ChartSpot first = camera_.Project(places[0]);
    const ChartSpot last = camera_.Project(places[count - 1]);
    const ChartSpot middle = camera_.Project(InBox(0.5, 0, 0.5));
    const double length = std::hypot(last.X - first.X, last.Y - first.Y);
    // The direction at right angles to the edge on the picture, one point long. An edge seen
    // end-on has no direction of its own, so its names go straight down, where Y grows.
    ChartSpot away = length < 1
                         ? ChartSpot{0, 1}
                         : ChartSpot{-(last.Y - first.Y) / length, (last.X - first.X) / length};
    // Negative if the direction points from the edge towards the middle of the floor; then it is
    // turned round.
    const double outwards =
        ((first.X + last.X) / 2 - middle.X) * away.X + ((first.Y + last.Y) / 2 - middle.Y) * away.Y;
    if (outwards < 0) away = {-away.X, -away.Y};
    // Zero for an edge that lies flat on the picture, 1 for one that runs straight up. Below 0.35,
    // about 20 degrees, names are centred under their spots; beyond that they start or end there.
    const double steep = std::abs(away.X);
    const auto side = steep < 0.35 ? ChartLabel::Side::Centred
                      : away.X > 0 ? ChartLabel::Side::FromSpot
                                   : ChartLabel::Side::ToSpot;
    double spread = 1e9;  // the far end of an edge is the narrower one
    // Checks the first and the last pair of neighbours. A single name has none and keeps the huge
    // spread, which yields a step of 1.
    for (const std::size_t i : {std::size_t{1}, count - 1}) {
        if (count < 2) break;
        const ChartSpot a = camera_.Project(places[i - 1]);
        const ChartSpot b = camera_.Project(places[i]);
        spread = std::min(spread, std::hypot(b.X - a.X, b.Y - a.Y));
    }
    const double across = std::abs(away.Y) * spread;  // between two names, sideways
    const double down = steep * spread;
    const auto stepOf = [&](const ChartFont& font) {
        // Names are apart if they clear each other sideways or in height, so the smaller step is
        // enough. On a flat edge down is 0 and its step the largest possible, so the width
        // decides: 56 points at 30 apart give 2.
        return std::min(NameStep(canvas_.WidestOf(font, names) + 6, across),
                        NameStep(ChartCanvas::LineHeight(font), down));
    };
    // Names that no reader could guess get smaller before any is left out.
    constexpr double kSmallest = 8;
    // Names that end in digits keep their size, since left-out ones can be guessed. Others shrink
    // by a point at a time until all fit or the smallest size is reached.
    ChartFont font = axis.Font;
    while (stepOf(font) > 1 && font.Size > kSmallest && !CountsUp(names)) font.Size -= 1;
    const int step = stepOf(font);
    const double line = ChartCanvas::LineHeight(font);
    for (std::size_t i = 0; i < count; i += static_cast<std::size_t>(step)) {
        const ChartSpot edge = camera_.Project(places[i]);
        ChartLabel label{
            .Part = ChartPart::Axis,
            .Row = static_cast<int>(i),
            .Text = names[i],
            .Font = font,
            .At = {edge.X + away.X * ToLabel(),
                   edge.Y + away.Y * ToLabel() + (std::abs(away.Y) > 0.2 ? line / 2 : 0)},
            .Stands = side};
        // Near a corner the names of another edge may stand already.
        if (HasRoomFor(label)) axisLabels_.push_back(std::move(label));
    }
}

// Whoever comes first keeps the place, so the order in which labels are made decides which are
// dropped. The label itself must not be in the list yet, or it would meet itself.
bool SolidBox::HasRoomFor(const ChartLabel& label) const {
    return std::none_of(axisLabels_.begin(), axisLabels_.end(), [&](const ChartLabel& other) {
        return canvas_.Bounds(other).Meets(canvas_.Bounds(label));
    });
}

void SolidBox::MakeGroups(double front) {
    const ChartFont& font = chart_.GroupFont ? *chart_.GroupFont : Axis(Chart::X).Font;
    double before = 0;
    for (const ChartGroup& group : chart_.Data.Groups) {
        const auto rows = static_cast<double>(group.Rows);
        const auto placeOf = [&](double row) {
            return camera_.Project(InBox(row / static_cast<double>(rows_), 0, front));
        };
        // Groups take up the rows one after another: after a group of three, a group of two in
        // five rows is centred at (3 + 1) / 5 = 0.8.
        const ChartSpot at = placeOf(before + rows / 2);
        // The width of the group on the picture, to which its name is cut so that it stays over
        // its own rows.
        const double width = std::abs(placeOf(before + rows).X - placeOf(before).X);
        before += rows;
        ChartLabel label{
            .Part = ChartPart::Axis,
            .Text = canvas_.Shortened(font, group.Name, width),
            .Font = font,
            .At = {at.X, at.Y + ToLabel() + 1.5 * ChartCanvas::LineHeight(Axis(Chart::X).Font) +
                             ChartCanvas::LineHeight(font) / 2}};
        // Along a slanting edge the names of its rows reach further down.
        constexpr int kMostLines = 4;
        // Moves down a line at a time, at most four times. A name that still meets another label
        // is then left out.
        for (int i = 0; i < kMostLines && !HasRoomFor(label); ++i) {
            label.At.Y += ChartCanvas::LineHeight(font);
        }
        if (HasRoomFor(label)) axisLabels_.push_back(std::move(label));
    }
}

// Titles stand outside all labels made so far.
void SolidBox::MakeTitles(double front) {
    double left = 1e9;
    double bottom = -1e9;
    for (const ChartLabel& label : axisLabels_) {
        left = std::min(left, canvas_.Bounds(label).X);
        bottom = std::max(bottom, canvas_.Bounds(label).Bottom());
    }
    // In a level chart the values lie below and the rows beside, so the axes trade places.
    const ChartAxis& below = Axis(level_ ? Chart::Y : Chart::X);
    const ChartAxis& beside = Axis(level_ ? Chart::X : Chart::Y);
    const ChartSpot foot = camera_.Project(InBox(0.5, 0, front));
    const UprightEdge edge = OuterEdge(false);
    const ChartSpot side = camera_.Project(InBox(edge.X, 0.5, edge.Deep));
    if (below.Visible && !below.Title.empty()) {
        // Without labels, bottom is still far negative and the foot of the box decides. Titles
        // join the same list, so Fit makes room for them too.
        axisLabels_.push_back(
            {.Part = ChartPart::Axis,
             .Text = canvas_.Shortened(below.Font, below.Title, room_.Width),
             .Font = below.Font,
             .At = {foot.X, std::max(bottom, foot.Y) + ChartCanvas::LineHeight(below.Font) / 2}});
    }
    if (beside.Visible && !beside.Title.empty()) {
        const std::string title = canvas_.Shortened(beside.Font, beside.Title, room_.Height);
        const double half = canvas_.Width(beside.Font, title) / 2;
        // Keeps the whole title within the room: with a room from 0 to 100 and a title of 80, the
        // middle lies between 40 and 60. The inner max keeps the upper limit from falling below
        // the lower one, which std::clamp does not allow.
        const double middle =
            std::clamp(side.Y, room_.Y + half, std::max(room_.Bottom() - half, room_.Y + half));
        axisLabels_.push_back(
            {.Part = ChartPart::Axis,
             .Text = title,
             .Font = beside.Font,
             .At = {std::min(left, side.X) - ChartCanvas::LineHeight(beside.Font) / 2, middle},
             .Upwards = true});
    }
}

}  // namespace zintra
