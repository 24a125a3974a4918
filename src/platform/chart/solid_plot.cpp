// Bars, lines, areas and steps in three dimensions: each series in a row of its own, one behind the
// other. What is drawn later covers what is behind it, so bodies are drawn by their place in the
// grid, those that are farthest from the viewer first; lines and areas are cut at every value.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "platform/chart/plots.h"
#include "platform/chart/row_names.h"
#include "platform/chart/solid_box.h"

namespace zintra {
namespace {

// One solid piece waiting to be drawn. Middle serves the sorting in DrawLane, the faces go to
// DrawBody as they are, and Value says whose colours to use; the pieces of a curve carry row -1,
// as they belong to no single value.
struct Body {
    InsideBox Middle;
    std::vector<SpaceFace> Faces;
    ValueRef Value;
};

// What stands in front hides what is behind it: the smallest series stands nearest to the viewer.
std::vector<PlottedSeries> SeriesInLanes(const Chart& chart) {
    std::vector<PlottedSeries> all = PlottedSeriesOf(chart);
    const bool hiding = std::all_of(all.begin(), all.end(), [](const PlottedSeries& series) {
        return !series.Stacked &&
               (series.Figure == SeriesFigure::Area || series.Figure == SeriesFigure::FilledStep ||
                series.Figure == SeriesFigure::Bar);
    });
    // Lanes are dealt out anew only if no series is stacked and all are areas, filled steps or
    // bars. One line among them, or a Gantt chart, leaves the lanes as PlottedSeriesOf set them.
    if (!hiding || chart.Type == ChartType::Gantt3D) return all;
    std::vector<std::pair<double, PlottedSeries*>> sizes;
    for (PlottedSeries& series : all) {
        double sum = 0;
        // The size of a series is the sum of its absolute end values, with gaps as 0: the values
        // 3, gap and -5 give 8.
        for (const ValueSpan& span : series.Spans) sum += span.IsGap() ? 0 : std::abs(span.To);
        // Up to 180 degrees the viewer looks from the side where Deep is 0, and the smallest sum
        // gets lane 0. Beyond that he looks from the other side, so the sums are negated and lane
        // 0 goes to the largest.
        sizes.emplace_back(chart.View.Rotation <= 180 ? sum : -sum, &series);
    }
    std::stable_sort(sizes.begin(), sizes.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    // The lane is changed through the pointers while the vector keeps its order, because DrawLane
    // later looks series up by their number. Equal sums keep their order too, as the sort is
    // stable.
    for (std::size_t lane = 0; lane < sizes.size(); ++lane) {
        sizes[lane].second->Lane = static_cast<int>(lane);
    }
    return all;
}

class SolidPlot {
  public:
    SolidPlot(ChartCanvas& canvas, const ChartRect& room)
        : canvas_(canvas),
          chart_(canvas.Source),
          all_(SeriesInLanes(chart_)),
          box_(canvas, room, all_) {}

    // Paints from back to front: walls, then the lanes, then the labels over everything. The point
    // labels have to come after the last lane, since IsHidden needs the finished shapes and the
    // counts in drawn_.
    void Draw() {
        box_.DrawWalls();
        std::vector<int> lanes(static_cast<std::size_t>(box_.Lanes()));
        std::iota(lanes.begin(), lanes.end(), 0);
        const double eye = box_.Eye().Deep;
        // Distance from the eye decides, not the lane's number, so this holds even if the eye is
        // between two lanes. With the eye at depth 0.5 and lanes at 0.1, 0.5 and 0.9 the outer two
        // are drawn first and the middle one last.
        std::stable_sort(lanes.begin(), lanes.end(), [&](int a, int b) {
            return std::abs(box_.LaneMiddle(a) - eye) > std::abs(box_.LaneMiddle(b) - eye);
        });
        drawn_.resize(lanes.size());
        for (const int lane : lanes) {
            DrawLane(lane);
            // The count is also the index of the first shape that any later, nearer lane adds;
            // IsHidden starts its search there.
            drawn_[static_cast<std::size_t>(lane)] = canvas_.Drawing().Shapes.size();
        }
        box_.DrawAxisLabels();
        DrawPointLabels();
    }

  private:
    // Collects the bodies of every series in the lane, as stacked ones may share it, and draws
    // them farthest first. The flat sides that AddCurves puts aside in sides_ follow at the end.
    void DrawLane(int lane) {
        std::vector<Body> bodies;
        for (const PlottedSeries& series : all_) {
            if (series.Lane != lane) continue;
            switch (series.Figure) {
                case SeriesFigure::Bar:
                case SeriesFigure::HighLow:
                    AddBars(series, bodies);
                    break;
                case SeriesFigure::Line:
                    AddCurves(series, bodies, true);
                    break;
                default:
                    // Areas and both kinds of steps come here and are filled from the start to the
                    // end of each span; a Line alone becomes a band.
                    AddCurves(series, bodies, false);
            }
        }
        const InsideBox eye = box_.Eye();
        // The distance along the names counts first. Bars stacked on one another have the same
        // place there, so the distance in height decides between them, and the one level with the
        // eye is drawn last.
        std::stable_sort(bodies.begin(), bodies.end(), [&](const Body& a, const Body& b) {
            const double first = std::abs(a.Middle.Along - eye.Along);
            const double second = std::abs(b.Middle.Along - eye.Along);
            if (std::abs(first - second) > 1e-9) return first > second;
            return std::abs(a.Middle.Up - eye.Up) > std::abs(b.Middle.Up - eye.Up);
        });
        for (const Body& body : bodies) {
            DrawBody(canvas_, box_.Camera(), body.Faces, body.Value);
            // A mark is drawn right after its own body, so nearer bodies can still cover it.
            // Pieces of curves have row -1 and get none here. The lookup needs each series in all_
            // to stand at the index equal to its number.
            if (canvas_.Series(body.Value.Series).ShowMarks && body.Value.Row >= 0) {
                const PlottedSeries& series = all_[static_cast<std::size_t>(body.Value.Series)];
                canvas_.Mark(body.Value, TopOf(series, static_cast<std::size_t>(body.Value.Row)));
            }
        }
        DrawSides();
    }

    // Half the size of a bar along the names and into the depth. With room between the rows a bar
    // is no deeper than one and a half times its width, and a column is round.
    struct Footprint {
        double Along;
        double Deep;
    };
    // Gives shares of the box, but compares width and depth in units of space, since the box is
    // rarely as wide as it is deep. The names run along the width, or along the height of 1 if the
    // chart is level.
    Footprint FootprintOf(int sides) const {
        // A row has 1 / Rows of the length, and the gap is measured in bar widths. With 5 rows and
        // a gap of 1 the half is 0.5 / 5 / 2 = 0.05, so a bar takes 0.1 of its slot of 0.2.
        const double along = 0.5 / static_cast<double>(box_.Rows()) / (1 + chart_.GapAlong);
        if (chart_.GapAcross <= 0) return {along, box_.LaneHalf()};
        const double length = box_.IsLevel() ? 1 : box_.Width();
        const double width = along * length;
        const double depth = box_.LaneHalf() * box_.Depth();
        if (sides == 4) return {along, std::min(depth, 1.5 * width) / box_.Depth()};
        // The smaller half becomes the radius in both directions and is then turned back into
        // shares of each. A half width of 0.1 and a half depth of 0.25 give a radius of 0.1, where
        // a box would be 0.15 deep.
        const double radius = std::min(depth, width);
        return {radius / length, radius / box_.Depth()};
    }

    // Builds each bar as two polygons, one at the start and one at the end of its span, and lets
    // BodyBetween join them. Fewer than three sides cannot enclose anything, so such a bar becomes
    // a box. Gaps add no body.
    void AddBars(const PlottedSeries& series, std::vector<Body>& bodies) const {
        const ChartSeries& look = canvas_.Series(series.Number);
        const int sides = look.BarSides < 3 ? 4 : look.BarSides;
        const Footprint half = FootprintOf(sides);
        for (std::size_t row = 0; row < series.Spans.size(); ++row) {
            const ValueSpan& span = series.Spans[row];
            if (span.IsGap()) continue;
            const double from = box_.ValueShare(span.From);
            const double to = box_.ValueShare(span.To);
            const InsideBox middle{box_.RowShare(static_cast<double>(row)), (from + to) / 2,
                                   box_.LaneMiddle(series.Lane)};
            std::vector<SpaceSpot> base;
            std::vector<SpaceSpot> top;
            for (int i = 0; i < sides; ++i) {
                // A box fills its place; other bars stand within the circle around its middle.
                const double angle = (i + 0.5) * 2 * std::numbers::pi / sides;
                // The corners of a box lie at 45, 135, 225 and 315 degrees, where sine and cosine
                // are 0.707 in size. Times the root of 2 that is exactly 1, so the box reaches the
                // full footprint.
                const double size = sides == 4 ? std::numbers::sqrt2 : 1;
                const double along = half.Along * size * std::cos(angle);
                const double deep = half.Deep * size * std::sin(angle);
                base.push_back(box_.At({middle.Along + along, from, middle.Deep + deep}));
                // BarTop shrinks the end of the bar about its middle: 1 keeps it straight and 0
                // makes it a point. Base and top must list their corners in the same order,
                // because BodyBetween joins them by index.
                top.push_back(box_.At(
                    {middle.Along + along * look.BarTop, to, middle.Deep + deep * look.BarTop}));
            }
            bodies.push_back(
                {middle, BodyBetween(base, top), {series.Number, static_cast<int>(row)}});
        }
    }

    struct Piece {  // of a curve, between two of its places
        double Start;
        double End;
        ValueSpan First;
        ValueSpan Last;
        bool Opens = false;  // its sides at the ends are seen
        bool Closes = false;
    };

    // Where an area changes its sign it is cut, as each piece has to be a convex body.
    static void AddPiece(std::vector<Piece>& pieces, const Piece& piece) {
        // The signed heights at both ends. A product of 0 means that the piece at most touches its
        // base line, which needs no cut.
        const double before = piece.First.To - piece.First.From;
        const double after = piece.Last.To - piece.Last.From;
        if (before * after >= 0) {
            pieces.push_back(piece);
            return;
        }
        // Both edges are straight, so they meet where the height has shrunk to 0. Heights of 2 and
        // -6 give 2 / 8 = 0.25, a quarter of the way along. The signs differ here, so the divisor
        // cannot be 0. The ends made by the cut stay closed off from neither side, as the body
        // goes on there.
        const double part = before / (before - after);
        const double value = piece.First.To + (piece.Last.To - piece.First.To) * part;
        const double place = piece.Start + (piece.End - piece.Start) * part;
        pieces.push_back({piece.Start, place, piece.First, {value, value}, piece.Opens, false});
        pieces.push_back({place, piece.End, {value, value}, piece.Last, false, piece.Closes});
    }

    // Dashes of a 3D line: only so much of each piece is drawn, in shares of the box's width.
    std::vector<Piece> Dashed(const std::vector<Piece>& pieces, int style, double width) const {
        // Styles up to 1, styles outside the table and patterns with fewer than two lengths are
        // drawn as a whole line.
        if (style <= 1 || static_cast<std::size_t>(style) >= canvas_.Looks.Lines.size())
            return pieces;
        const std::vector<double>& lengths = canvas_.Looks.Lines[static_cast<std::size_t>(style)];
        if (lengths.size() < 2) return pieces;
        // Turns the line's width from points into rows, the measure that Start and End use. A
        // width of 2 at 100 points per unit, in a box 2 wide with 10 rows, is 2 / 100 / 2 * 10 =
        // 0.1 of a row.
        const double unit =
            width / box_.Camera().PointsPerUnit() / box_.Width() * static_cast<double>(box_.Rows());
        std::vector<Piece> dashes;
        // The part of the pattern and what is left of it live outside the loop over the pieces.
        // Otherwise the pattern would start afresh at each cut of the curve, and short pieces
        // would never reach a gap.
        std::size_t part = 0;
        double left = lengths[0] * unit;
        for (const Piece& piece : pieces) {
            double start = piece.Start;
            while (start < piece.End - 1e-9) {
                const double end = std::min(piece.End, start + left);
                const auto at = [&](double place) {
                    const double share = (place - piece.Start) / (piece.End - piece.Start);
                    const double value = piece.First.To + (piece.Last.To - piece.First.To) * share;
                    return ValueSpan{value, value};
                };
                // Even parts are dashes and odd ones gaps. A dash has both end faces, as nothing
                // adjoins it. Where a piece ends within a dash, the dash goes on in the next piece
                // as a second body.
                if (part % 2 == 0) dashes.push_back({start, end, at(start), at(end), true, true});
                left -= end - start;
                start = end;
                if (left <= 1e-9) left = lengths[++part % lengths.size()] * unit;
            }
        }
        return dashes;
    }

    // Cuts each curve of the series into pieces, adds a body for each and then one flat side for
    // the whole. The same final list of pieces serves both, so cuts and dashes agree between them.
    void AddCurves(const PlottedSeries& series, std::vector<Body>& bodies, bool ribbon) {
        const ChartSeries& look = canvas_.Series(series.Number);
        if (ribbon && !look.ShowLine) return;
        constexpr double kFinest = 4;  // points on the picture between two places of a curve
        // The points on the picture that one row takes. A slot of 40 points lets CurvesOf use 40 /
        // 4 = 10 as its fineness.
        const double slot =
            box_.Width() * box_.Camera().PointsPerUnit() / static_cast<double>(box_.Rows());
        for (const Curve& curve : CurvesOf(series, look, static_cast<int>(slot / kFinest))) {
            std::vector<Piece> pieces;
            for (std::size_t i = 0; i + 1 < curve.size(); ++i) {
                const Piece piece{curve[i].Row,      curve[i + 1].Row, curve[i].Span,
                                  curve[i + 1].Span, i == 0,           i + 2 == curve.size()};
                if (piece.End - piece.Start < 1e-9) continue;  // the upright part of a step
                // A band has the same thickness everywhere and cannot change its sign, so AddPiece
                // is for filled pieces alone.
                ribbon ? pieces.push_back(piece) : AddPiece(pieces, piece);
            }
            const bool steps = series.Figure == SeriesFigure::FilledStep ||
                               series.Figure == SeriesFigure::StepLine;
            if (ribbon) pieces = Dashed(pieces, look.LineStyle, look.LineWidth);
            for (Piece& piece : pieces) {
                // Neighbouring steps differ in height, and their upright parts were skipped above.
                // The end faces of the pieces fill in those uprights.
                if (steps) piece.Opens = piece.Closes = true;
                AddPieceBody(series, piece, ribbon, bodies);
            }
            AddSides(series, pieces, ribbon);
        }
    }

    // Where the line of a piece runs, and how far down it reaches. A 3D line is a band lying flat,
    // as thick as its width, but never thicker than a plate.
    ValueSpan SharesOf(const PlottedSeries& series, const ValueSpan& values, bool ribbon) const {
        const double to = box_.ValueShare(values.To);
        if (!ribbon) return {box_.ValueShare(values.From), to};
        // Half the thickness, from points to units. The box is 1 unit high, so units are shares of
        // its height as well. A line width of 5 counts as 3, and at 200 points per unit the band
        // reaches 0.0075 above and below its value.
        const double thick = std::min(canvas_.Series(series.Number).LineWidth, 3.0) /
                             box_.Camera().PointsPerUnit() / 2;
        return {to - thick, to + thick};
    }

    // The whole side that faces the viewer is flat and covers all else in its row: it comes last.
    void AddSides(const PlottedSeries& series, const std::vector<Piece>& pieces, bool ribbon) {
        const double eye = box_.Eye().Deep;
        const double middle = box_.LaneMiddle(series.Lane);
        // With the eye within the depth of the lane itself, neither of its long sides faces the
        // viewer, so there is none to draw.
        if (std::abs(eye - middle) <= box_.LaneHalf()) return;
        const double deep = middle + (eye < middle ? -box_.LaneHalf() : box_.LaneHalf());
        std::vector<ChartSpot> upper;
        std::vector<ChartSpot> lower;
        const auto finish = [&] {
            // The upper edge runs forwards and the lower one is added backwards, which closes the
            // outline without crossing from one end to the other. Clearing both afterwards makes
            // them ready for the next stretch.
            upper.insert(upper.end(), lower.rbegin(), lower.rend());
            if (!upper.empty()) sides_.push_back({std::move(upper), {series.Number, -1}});
            upper.clear();
            lower.clear();
        };
        for (std::size_t i = 0; i < pieces.size(); ++i) {
            // A gap between two dashes ends the outline; without this the side would bridge it.
            // Pieces that touch stay in one outline, and a jump between two steps becomes an
            // upright line in it.
            if (i > 0 && pieces[i].Start > pieces[i - 1].End + 1e-9) finish();
            const double start = box_.RowShare(pieces[i].Start);
            const double end = box_.RowShare(pieces[i].End);
            const ValueSpan first = SharesOf(series, pieces[i].First, ribbon);
            const ValueSpan last = SharesOf(series, pieces[i].Last, ribbon);
            upper.push_back(box_.OnPicture({start, first.To, deep}));
            upper.push_back(box_.OnPicture({end, last.To, deep}));
            lower.push_back(box_.OnPicture({start, first.From, deep}));
            lower.push_back(box_.OnPicture({end, last.From, deep}));
        }
        finish();
    }

    void DrawSides() {
        // The front of the box has Z = 0 and the depth runs towards negative Z, so a side that
        // faces forwards has a normal of +1.
        const double towards = box_.Eye().Deep < 0.5 ? 1 : -1;
        for (Side& side : sides_) {
            ChartShape& shape = canvas_.ValueShape(std::move(side.Outline), side.Value);
            // IsHidden looks for this part to find what covers a label.
            shape.Part = ChartPart::Side;
            shape.Fill = Shaded(shape.Fill, box_.Camera().LightOn({0, 0, towards}));
            const bool plain = shape.Fill.Is == ChartFill::Kind::Solid;
            if (plain && !chart_.View.Edges) shape.Edge = NoChartPen;
        }
        // Each lane starts with an empty list; sides left over would be drawn again with the next
        // lane, on top of it.
        sides_.clear();
    }

    // Makes the top and the bottom of a piece, and its ends where they are open. The long side
    // towards the viewer comes from AddSides, and the one behind is never seen.
    void AddPieceBody(const PlottedSeries& series, const Piece& piece, bool ribbon,
                      std::vector<Body>& bodies) const {
        const ValueSpan first = SharesOf(series, piece.First, ribbon);
        const ValueSpan last = SharesOf(series, piece.Last, ribbon);
        const double start = box_.RowShare(piece.Start);
        const double end = box_.RowShare(piece.End);
        const double middle = box_.LaneMiddle(series.Lane);
        const auto corner = [&](double along, double up, bool front) {
            return box_.At({along, up, middle + (front ? -box_.LaneHalf() : box_.LaneHalf())});
        };
        const auto side = [&](bool front) {
            return std::vector<SpaceSpot>{
                corner(start, first.From, front), corner(end, last.From, front),
                corner(end, last.To, front), corner(start, first.To, front)};
        };
        const std::vector<SpaceSpot> front = side(true);
        const std::vector<SpaceSpot> back = side(false);
        // The near edges belong to the side that is drawn last.
        const unsigned far = box_.Eye().Deep < middle ? 0b0100U : 0b0001U;
        const unsigned edges = far | (piece.Closes ? 0b0010U : 0U) | (piece.Opens ? 0b1000U : 0U);
        Body body{{(start + end) / 2, (first.From + first.To + last.From + last.To) / 4, middle},
                  {{{front[3], front[2], back[2], back[3]}, edges},
                   {{front[0], front[1], back[1], back[0]}, edges}},
                  {series.Number, -1}};
        if (piece.Opens) body.Faces.push_back({{front[0], front[3], back[3], back[0]}});
        if (piece.Closes) body.Faces.push_back({{front[1], front[2], back[2], back[1]}});
        bodies.push_back(std::move(body));
    }

    // The higher end of the span in the box: for a bar below its base line that is where it
    // starts, not its value.
    ChartSpot TopOf(const PlottedSeries& series, std::size_t row) const {
        const ValueSpan& span = series.Spans[row];
        return box_.OnPicture({box_.RowShare(static_cast<double>(row)),
                               std::max(box_.ValueShare(span.From), box_.ValueShare(span.To)),
                               box_.LaneMiddle(series.Lane)});
    }

    std::string TextOf(const PlottedSeries& series, std::size_t row) const {
        const ValueRef value{series.Number, static_cast<int>(row)};
        if (!box_.HasDates())
            return canvas_.LabelText(value, chart_.Data.At(row, series.Columns.First));
        // In a Gantt chart the label is the date on which the span starts. The series' own date
        // format goes first, then that of the Y axis.
        ChartAxis dates;
        dates.DateFormat = canvas_.Series(series.Number).LabelDateFormat;
        if (dates.DateFormat.empty()) dates.DateFormat = chart_.Axes[Chart::Y].DateFormat;
        return ValueScale(dates, {.Dates = true}).Label(series.Spans[row].From);
    }

    // Beyond all corners of the end: above an upright bar, to the right of a level one.
    ChartSpot LabelSpot(const PlottedSeries& series, std::size_t row) const {
        const ValueSpan& span = series.Spans[row];
        const double up = std::max(box_.ValueShare(span.From), box_.ValueShare(span.To));
        const bool bar = series.Figure == SeriesFigure::Bar;
        const Footprint half =
            bar ? FootprintOf(std::max(canvas_.Series(series.Number).BarSides, 3))
                : Footprint{0, box_.LaneHalf()};
        const double size = bar ? canvas_.Series(series.Number).BarTop : 1;
        const double along = box_.RowShare(static_cast<double>(row));
        ChartSpot spot = TopOf(series, row);
        // Tries the four corners of the bar's end, since perspective decides which of them sticks
        // out the farthest. Y grows downwards on the picture, so the smallest Y is the highest.
        for (const double aside : {-half.Along * size, half.Along * size}) {
            for (const double deep : {-half.Deep * size, half.Deep * size}) {
                const ChartSpot corner =
                    box_.OnPicture({along + aside, up, box_.LaneMiddle(series.Lane) + deep});
                if (box_.IsLevel()) spot.X = std::max(spot.X, corner.X);
                if (!box_.IsLevel()) spot.Y = std::min(spot.Y, corner.Y);
            }
        }
        return spot;
    }

    // Whether a series in front of this one covers the spot.
    bool IsHidden(const PlottedSeries& series, const ChartSpot& spot) const {
        const std::vector<ChartShape>& shapes = canvas_.Drawing().Shapes;
        // Lanes are drawn from far to near, so whatever follows this index is nearer than the
        // series. Its own bodies come before the index and cannot hide its labels.
        const std::size_t first = drawn_[static_cast<std::size_t>(series.Lane)];
        return std::any_of(shapes.begin() + static_cast<std::ptrdiff_t>(first), shapes.end(),
                           [&](const ChartShape& shape) {
                               return shape.Part == ChartPart::Side && Contains(shape, spot);
                           });
    }

    void DrawPointLabels() {
        for (const PlottedSeries& series : all_) {
            const ChartSeries& look = canvas_.Series(series.Number);
            if (look.Labels == LabelPlace::None) continue;
            double widest = 0;
            for (std::size_t row = 0; row < series.Spans.size(); ++row) {
                widest = std::max(widest, canvas_.Width(look.LabelFont, TextOf(series, row)));
            }
            const double size = box_.IsLevel() ? 1 : box_.Width();
            const double slot =
                size * box_.Camera().PointsPerUnit() / static_cast<double>(box_.Rows());
            // One step for the whole series, from its widest text or, on a level chart, from the
            // height of a line. The loop below relies on a step of at least 1 to come to its end.
            const auto step = static_cast<std::size_t>(NameStep(
                box_.IsLevel() ? ChartCanvas::LineHeight(look.LabelFont) : widest + 4, slot));
            for (std::size_t row = 0; row < series.Spans.size(); row += step) {
                // The test uses the value's own place, not that of the label, so a label goes when
                // the thing it names is covered, even if the text would still be in view.
                if (series.Spans[row].IsGap() || IsHidden(series, TopOf(series, row))) continue;
                const ChartSpot top = LabelSpot(series, row);
                const ChartSpot foot = box_.OnPicture({box_.RowShare(static_cast<double>(row)),
                                                       box_.ValueShare(series.Spans[row].From),
                                                       box_.LaneMiddle(series.Lane)});
                canvas_.PointLabels({series.Number, static_cast<int>(row)},
                                    {.Top = top,
                                     .Middle = {(top.X + foot.X) / 2, (top.Y + foot.Y) / 2},
                                     .Foot = foot,
                                     .Level = box_.IsLevel()},
                                    TextOf(series, row));
            }
        }
    }

    ChartCanvas& canvas_;
    const Chart& chart_;
    const std::vector<PlottedSeries> all_;
    // Has to stay below all_: members are built in the order in which they are declared, and the
    // box keeps a reference to that list.
    SolidBox box_;
    struct Side {
        std::vector<ChartSpot> Outline;
        ValueRef Value;
    };
    std::vector<Side> sides_;         // of the row that is being drawn
    std::vector<std::size_t> drawn_;  // by lane: how many shapes there were when it was done
};

// Values beside the longest bar or above the highest one need room of their own.
ChartRect WithoutLabels(const ChartCanvas& canvas, ChartRect room) {
    const Chart& chart = canvas.Source;
    const bool gantt = chart.Type == ChartType::Gantt3D;
    double width = 0;
    double height = 0;
    for (std::size_t i = 0; i < chart.Series.size(); ++i) {
        const ChartSeries& series = chart.Series[i];
        if (series.Labels == LabelPlace::None) continue;
        height = std::max(height, ChartCanvas::LineHeight(series.LabelFont));
        for (std::size_t row = 0; row < chart.Data.Values.size(); ++row) {
            const ValueRef value{static_cast<int>(i), static_cast<int>(row)};
            const std::string text =
                gantt ? "September" : canvas.LabelText(value, chart.Data.At(row, i));
            width = std::max(width, canvas.Width(series.LabelFont, text) + 6);
        }
    }
    if (gantt || chart.Type == ChartType::HorizontalBar3D) {
        // Level charts give up room on the right, but at most a quarter: of 400 points no more
        // than 100, however long the texts are.
        room.Width -= std::min(width, room.Width / 4);
    } else {
        // Y moves down by as much as the height shrinks, so the bottom stays in place. Y must
        // change first, because the limit is taken from the height that the next line reduces.
        room.Y += std::min(height, room.Height / 4);
        room.Height -= std::min(height, room.Height / 4);
    }
    return room;
}

}  // namespace

// The ground is drawn first and leaves the room inside it; the labels' share comes off that, and
// the box is fitted into what remains.
void DrawSolidPlot(ChartCanvas& canvas, const ChartRect& room) {
    const ChartRect inside = DrawGroundOfAll(canvas, room);
    SolidPlot(canvas, WithoutLabels(canvas, inside)).Draw();
}

}  // namespace zintra
