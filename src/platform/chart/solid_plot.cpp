// Bars, lines, areas and steps in three dimensions: each series in a row of its own, one behind the
// other. What is drawn later covers what is behind it, so bodies are drawn by their place in the
// grid, those that are farthest from the viewer first; lines and areas are cut at every value.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "platform/chart/plots.h"
#include "platform/chart/solid_box.h"

namespace zintra {
namespace {

struct Body {
    InsideBox Middle;
    std::vector<SpaceFace> Faces;
    ValueRef Value;
};

class SolidPlot {
  public:
    SolidPlot(ChartCanvas& canvas, const ChartRect& room)
        : canvas_(canvas),
          chart_(canvas.Source),
          all_(PlottedSeriesOf(chart_)),
          box_(canvas, room, all_) {}

    void Draw() {
        box_.DrawWalls();
        std::vector<int> lanes(static_cast<std::size_t>(box_.Lanes()));
        std::iota(lanes.begin(), lanes.end(), 0);
        const double eye = box_.Eye().Deep;
        std::stable_sort(lanes.begin(), lanes.end(), [&](int a, int b) {
            return std::abs(box_.LaneMiddle(a) - eye) > std::abs(box_.LaneMiddle(b) - eye);
        });
        for (const int lane : lanes) DrawLane(lane);
        box_.DrawAxisLabels();
        DrawPointLabels();
    }

  private:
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
                    AddCurves(series, bodies, false);
            }
        }
        const InsideBox eye = box_.Eye();
        std::stable_sort(bodies.begin(), bodies.end(), [&](const Body& a, const Body& b) {
            const double first = std::abs(a.Middle.Along - eye.Along);
            const double second = std::abs(b.Middle.Along - eye.Along);
            if (std::abs(first - second) > 1e-9) return first > second;
            return std::abs(a.Middle.Up - eye.Up) > std::abs(b.Middle.Up - eye.Up);
        });
        for (const Body& body : bodies) {
            DrawBody(canvas_, box_.Camera(), body.Faces, body.Value);
            if (canvas_.Series(body.Value.Series).ShowMarks && body.Value.Row >= 0) {
                const PlottedSeries& series = all_[static_cast<std::size_t>(body.Value.Series)];
                canvas_.Mark(body.Value, TopOf(series, static_cast<std::size_t>(body.Value.Row)));
            }
        }
    }

    void AddBars(const PlottedSeries& series, std::vector<Body>& bodies) const {
        const ChartSeries& look = canvas_.Series(series.Number);
        const double half = 0.5 / static_cast<double>(box_.Rows()) / (1 + chart_.GapAlong);
        for (std::size_t row = 0; row < series.Spans.size(); ++row) {
            const ValueSpan& span = series.Spans[row];
            if (span.IsGap()) continue;
            const double from = box_.ValueShare(span.From);
            const double to = box_.ValueShare(span.To);
            const InsideBox middle{box_.RowShare(static_cast<double>(row)), (from + to) / 2,
                                   box_.LaneMiddle(series.Lane)};
            std::vector<SpaceSpot> base;
            std::vector<SpaceSpot> top;
            const int sides = look.BarSides < 3 ? 4 : look.BarSides;
            for (int i = 0; i < sides; ++i) {
                // A box fills its place; other bars stand within the circle around its middle.
                const double angle = (i + 0.5) * 2 * std::numbers::pi / sides;
                const double size = sides == 4 ? std::numbers::sqrt2 : 1;
                const double along = half * size * std::cos(angle);
                const double deep = box_.LaneHalf() * size * std::sin(angle);
                base.push_back(box_.At({middle.Along + along, from, middle.Deep + deep}));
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
        const double before = piece.First.To - piece.First.From;
        const double after = piece.Last.To - piece.Last.From;
        if (before * after >= 0) {
            pieces.push_back(piece);
            return;
        }
        const double part = before / (before - after);
        const double value = piece.First.To + (piece.Last.To - piece.First.To) * part;
        const double place = piece.Start + (piece.End - piece.Start) * part;
        pieces.push_back({piece.Start, place, piece.First, {value, value}, piece.Opens, false});
        pieces.push_back({place, piece.End, {value, value}, piece.Last, false, piece.Closes});
    }

    // Dashes of a 3D line: only so much of each piece is drawn, in shares of the box's width.
    std::vector<Piece> Dashed(const std::vector<Piece>& pieces, int style, double width) const {
        if (style <= 1 || static_cast<std::size_t>(style) >= canvas_.Looks.Lines.size())
            return pieces;
        const std::vector<double>& lengths = canvas_.Looks.Lines[static_cast<std::size_t>(style)];
        if (lengths.size() < 2) return pieces;
        const double unit =
            width / box_.Camera().PointsPerUnit() / box_.Width() * static_cast<double>(box_.Rows());
        std::vector<Piece> dashes;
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
                if (part % 2 == 0) dashes.push_back({start, end, at(start), at(end), true, true});
                left -= end - start;
                start = end;
                if (left <= 1e-9) left = lengths[++part % lengths.size()] * unit;
            }
        }
        return dashes;
    }

    void AddCurves(const PlottedSeries& series, std::vector<Body>& bodies, bool ribbon) const {
        const ChartSeries& look = canvas_.Series(series.Number);
        if (ribbon && !look.ShowLine) return;
        for (const Curve& curve : CurvesOf(series, look)) {
            std::vector<Piece> pieces;
            for (std::size_t i = 0; i + 1 < curve.size(); ++i) {
                const Piece piece{curve[i].Row,      curve[i + 1].Row, curve[i].Span,
                                  curve[i + 1].Span, i == 0,           i + 2 == curve.size()};
                if (piece.End - piece.Start < 1e-9) continue;  // the upright part of a step
                ribbon ? pieces.push_back(piece) : AddPiece(pieces, piece);
            }
            const bool steps = series.Figure == SeriesFigure::FilledStep ||
                               series.Figure == SeriesFigure::StepLine;
            if (ribbon) pieces = Dashed(pieces, look.LineStyle, look.LineWidth);
            for (Piece& piece : pieces) {
                if (steps) piece.Opens = piece.Closes = true;
                AddPieceBody(series, piece, ribbon, bodies);
            }
        }
    }

    void AddPieceBody(const PlottedSeries& series, const Piece& piece, bool ribbon,
                      std::vector<Body>& bodies) const {
        // A line is a band lying flat, as thick as its width, but never thicker than a plate.
        const double thick = std::min(canvas_.Series(series.Number).LineWidth, 3.0) /
                             box_.Camera().PointsPerUnit() / 2;
        const auto span = [&](const ValueSpan& values) {
            const double to = box_.ValueShare(values.To);
            return ribbon ? ValueSpan{to - thick, to + thick}
                          : ValueSpan{box_.ValueShare(values.From), to};
        };
        const ValueSpan first = span(piece.First);
        const ValueSpan last = span(piece.Last);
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
        const unsigned ends = (piece.Closes ? 0b0010U : 0U) | (piece.Opens ? 0b1000U : 0U);
        Body body{{(start + end) / 2, (first.From + first.To + last.From + last.To) / 4, middle},
                  {{front, 0b0101U | ends},
                   {back, 0b0101U | ends},
                   {{front[3], front[2], back[2], back[3]}, 0b0101U | ends},
                   {{front[0], front[1], back[1], back[0]}, 0b0101U | ends}},
                  {series.Number, -1}};
        if (piece.Opens) body.Faces.push_back({{front[0], front[3], back[3], back[0]}});
        if (piece.Closes) body.Faces.push_back({{front[1], front[2], back[2], back[1]}});
        bodies.push_back(std::move(body));
    }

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
        ChartAxis dates;
        dates.DateFormat = canvas_.Series(series.Number).LabelDateFormat;
        if (dates.DateFormat.empty()) dates.DateFormat = chart_.Axes[Chart::Y].DateFormat;
        return ValueScale(dates, {.Dates = true}).Label(series.Spans[row].From);
    }

    void DrawPointLabels() {
        for (const PlottedSeries& series : all_) {
            for (std::size_t row = 0; row < series.Spans.size(); ++row) {
                if (series.Spans[row].IsGap()) continue;
                const ChartSpot top = TopOf(series, row);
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
    SolidBox box_;
};

}  // namespace

void DrawSolidPlot(ChartCanvas& canvas, const ChartRect& room) {
    DrawPlotGround(canvas, room);
    SolidPlot(canvas, room).Draw();
}

}  // namespace zintra
