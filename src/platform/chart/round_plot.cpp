// Charts around a middle: values by angle (polar), or by name in a spider's web (radar).
#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "platform/chart/plots.h"
#include "platform/chart/plotted_series.h"
#include "platform/chart/row_names.h"
#include "platform/chart/value_scale.h"

namespace zintra {
namespace {

constexpr double kToLabel = 6;

// Row is kept because marks and labels refer to their value by it. The angle is the bare one from
// the data; At adds the start and the direction of the chart.
struct Point {
    double Amount;
    double Angle;  // degrees from the start of the scale
    int Row;
};
struct Spoke {
    double Angle;
    std::string Name;
    int Row;
};

// Lays out everything while it is built and draws it in Draw. Amounts go through scale_ to a share
// of the radius, and At turns share and angle into a spot, so rings, lines, marks and names all
// agree.
class RoundPlot {
  public:
    RoundPlot(ChartCanvas& canvas, const ChartRect& room)
        : canvas_(canvas), chart_(canvas.Source), radar_(chart_.Type == ChartType::Radar) {
        // The order counts: spokes are taken from the first series, and Place needs their names
        // for the radius and the amounts for the scale.
        for (const SeriesColumns& columns : ColumnsOfSeries(chart_)) ReadSeries(columns);
        FindSpokes();
        Place(room);
    }

    // Grid first, then filled areas, then lines and marks over them. The scale comes last, because
    // its numbers give way to value lines that must be drawn by then.
    void Draw() {
        DrawGrid();
        DrawAreas();
        for (int i = 0; i < static_cast<int>(series_.size()); ++i) {
            if (!IsFilled(i)) DrawSeries(i, false);
        }
        for (int i = 0; i < static_cast<int>(series_.size()); ++i) DrawPoints(i);
        DrawNames();
        DrawScale();
    }

  private:
    // Without angles of its own a series has its rows at equal distances.
    void ReadSeries(const SeriesColumns& columns) {
        // Series are added in order, so the index in series_ is the number of the series. Gaps are
        // kept as points, since a line has to break there.
        std::vector<Point>& points = series_.emplace_back();
        const std::size_t rows = chart_.Data.Values.size();
        for (std::size_t row = 0; row < rows; ++row) {
            // A second column holds angles in a polar chart only. Otherwise 4 rows stand at 0, 90,
            // 180 and 270 degrees.
            const bool ownAngles = !radar_ && columns.Count > 1;
            const double angle = ownAngles
                                     ? chart_.Data.At(row, columns.First + 1)
                                     : 360.0 * static_cast<double>(row) / static_cast<double>(rows);
            points.push_back({chart_.Data.At(row, columns.First), angle, static_cast<int>(row)});
        }
    }

    // Names stand at the angles of the first series, so at least one series must have been read.
    // With many rows only those that fall on the step get a spoke.
    void FindSpokes() {
        const std::vector<std::string>& names = chart_.Data.Rows;
        const int step = NameStep(static_cast<double>(names.size()), 24);
        for (const Point& point : series_.front()) {
            const auto row = static_cast<std::size_t>(point.Row);
            if (point.Row % step != 0 || row >= names.size() || !std::isfinite(point.Angle))
                continue;
            // Less than 4 degrees apart counts as the same spoke, across the full turn too: 359
            // and 2 differ by 3. The first name found there stays.
            const bool again = std::any_of(spokes_.begin(), spokes_.end(), [&](const Spoke& other) {
                return std::abs(std::remainder(other.Angle - point.Angle, 360)) < 4;
            });
            if (!again) spokes_.push_back({point.Angle, names[row], point.Row});
        }
    }

    void Place(const ChartRect& room) {
        room_ = room;
        const ChartAxis& names = chart_.Axes[Chart::X];
        double widest = 0;
        for (const Spoke& spoke : spokes_) {
            widest = std::max(widest, canvas_.Width(names.Font, spoke.Name));
        }
        const double line = ChartCanvas::LineHeight(names.Font);
        // One long name may take a quarter of the width at most, or it would shrink the circle to
        // nothing.
        const double across = names.Visible ? std::min(widest, room.Width / 4) + kToLabel : 2;
        const double upwards = names.Visible ? line + kToLabel : 2;
        middle_ = room.Middle();
        radius_ = std::max(std::min(room.Width / 2 - across, room.Height / 2 - upwards), 10.0);

        // One scale serves all series, so the limits run over every one of them; gaps don't count.
        ValueLimits limits;
        for (const auto& points : series_) {
            for (const Point& point : points) limits.Include(point.Amount);
        }
        const int most = std::clamp(
            static_cast<int>(radius_ / ChartCanvas::LineHeight(chart_.Axes[Chart::Y].Font) / 1.6),
            1, 6);
        scale_.emplace(
            chart_.Axes[Chart::Y],
            ScaleNeeds{.Lowest = limits.Lowest, .Highest = limits.Highest, .MostDivisions = most});
    }

    // Share 0 is the middle and 1 the rim. As y grows downwards, angles run clockwise unless the
    // chart turns left, and 0 degrees without a start angle points to the right.
    ChartSpot At(double share, double angle) const {
        const double turned = chart_.StartAngle + (chart_.TurnLeft ? -angle : angle);
        const double radians = turned * std::numbers::pi / 180;
        return {middle_.X + share * radius_ * std::cos(radians),
                middle_.Y + share * radius_ * std::sin(radians)};
    }

    void DrawRing(double share, const ChartPen& pen) {
        if (pen.Style == 0 || share <= 0) return;
        std::vector<ChartSpot> outline;
        // In a radar chart the ring is a web with its corners at the rows, which have the same
        // angles in each series. Otherwise 120 corners, 3 degrees apart, pass for a circle.
        if (radar_) {
            for (const Point& point : series_.front()) outline.push_back(At(share, point.Angle));
        } else {
            for (int angle = 0; angle < 360; angle += 3) outline.push_back(At(share, angle));
        }
        canvas_.Shape(ChartPart::Grid, std::move(outline)).Edge = pen;
    }

    void DrawGrid() {
        const ChartPen rings = canvas_.GridPenOf(Chart::Y);
        // Fine rings come first, so that the main ones lie over them.
        for (const double tick : scale_->FineTicks()) {
            DrawRing(scale_->Share(tick), chart_.Axes[Chart::Y].FineGrid);
        }
        for (const double tick : scale_->Ticks()) DrawRing(scale_->Share(tick), rings);
        const ChartPen pen = canvas_.GridPenOf(Chart::X);
        for (const Spoke& spoke : spokes_) {
            if (pen.Style != 0) canvas_.Line(ChartPart::Grid, {middle_, At(1, spoke.Angle)}, pen);
        }
    }

    bool IsFilled(int series) const {
        return DrawingOf(chart_, static_cast<std::size_t>(series)) == SeriesType::RadarArea;
    }

    // The largest first, so that it doesn't hide the others; their edges show once more.
    void DrawAreas() {
        // Sums are stored negated, so that sorting upwards puts the largest first: 30 and 50
        // become -50 and -30. Equal sums keep the order of the series.
        std::vector<std::pair<double, int>> areas;
        for (int i = 0; i < static_cast<int>(series_.size()); ++i) {
            double sum = 0;
            for (const Point& point : series_[static_cast<std::size_t>(i)]) {
                if (std::isfinite(point.Amount)) sum += point.Amount;
            }
            if (IsFilled(i)) areas.emplace_back(-sum, i);
        }
        std::stable_sort(areas.begin(), areas.end());
        for (const auto& [size, series] : areas) DrawSeries(series, true);
        // In a round of its own after all the fills, or a later area would cover the edges of an
        // earlier one.
        for (const auto& [size, series] : areas) DrawSeries(series, false);
    }

    // Lines of a polar chart bend with the circle between two values; a radar chart's are straight.
    void DrawSeries(int number, bool filled) {
        const std::vector<Point>& points = series_[static_cast<std::size_t>(number)];
        // Only a radar line without a gap is closed back to its first value. With a gap it falls
        // into open pieces.
        const bool whole = radar_ && std::none_of(points.begin(), points.end(), [](const Point& p) {
                               return std::isnan(p.Amount);
                           });
        std::vector<ChartSpot> path;
        // Ends the run collected so far, as a filled shape or as a line if the series shows one.
        // The path is emptied even when nothing is drawn, so that the next run starts afresh.
        const auto finish = [&] {
            if (path.empty()) return;
            if (filled) {
                canvas_.ValueShape(path, {number, -1});
            } else if (canvas_.Series(number).ShowLine) {
                canvas_.Line(ChartPart::Value, path, canvas_.LinePenOf(number), {number, -1})
                    .Closed = whole;
            }
            path.clear();
        };
        const Point* before = nullptr;
        for (const Point& point : points) {
            // The sum is finite only if both parts are. Forgetting the point before keeps the line
            // from leaping over the gap.
            if (!std::isfinite(point.Amount + point.Angle)) {
                finish();
                before = nullptr;
                continue;
            }
            // Amount and angle move on together in 8 steps: from 10 at 0 degrees to 20 at 90, the
            // fourth lies at 15 and 45 degrees. The first point of a run has nothing to come from
            // and is set once.
            const int steps = before && !radar_ ? 8 : 1;
            for (int i = 1; i <= steps; ++i) {
                const double part = static_cast<double>(i) / steps;
                const Point& from = before ? *before : point;
                path.push_back(At(scale_->Share(from.Amount + (point.Amount - from.Amount) * part),
                                  from.Angle + (point.Angle - from.Angle) * part));
            }
            before = &point;
        }
        finish();
    }

    // Skips the same points as the lines do. There is no bar here with a top and a foot, so all
    // three places for the label are the one spot.
    void DrawPoints(int number) {
        for (const Point& point : series_[static_cast<std::size_t>(number)]) {
            if (!std::isfinite(point.Amount + point.Angle)) continue;
            const ValueRef value{number, point.Row};
            const ChartSpot at = At(scale_->Share(point.Amount), point.Angle);
            if (canvas_.Series(number).ShowMarks) canvas_.Mark(value, at);
            canvas_.PointLabels(value, {.Top = at, .Middle = at, .Foot = at},
                                canvas_.LabelText(value, point.Amount));
        }
    }

    // Along the first spoke, just beside it. Numbers that a line would cross are left out.
    void DrawScale() {
        const ChartAxis& axis = chart_.Axes[Chart::Y];
        if (!axis.Visible) return;
        for (const double tick : scale_->Ticks()) {
            // Angle 0 is where the scale starts, whatever direction the chart gives it.
            const ChartSpot at = At(scale_->Share(tick), 0);
            const ChartLabel label{.Part = ChartPart::Axis,
                                   .Text = scale_->Label(tick),
                                   .Font = axis.Font,
                                   .At = {at.X - 3, at.Y},
                                   .Stands = ChartLabel::Side::ToSpot};
            if (!IsCrossed(canvas_.Bounds(label))) canvas_.TextIfFree(label);
        }
    }

    // Only unfilled value shapes count, as numbers may stand on an area. Each spot of the outline
    // is taken as a square as wide as the pen: with a width of 2, one at (50, 40) covers 49 to 51
    // and 39 to 41.
    bool IsCrossed(const ChartRect& box) const {
        for (const ChartShape& shape : canvas_.Drawing().Shapes) {
            if (shape.Part != ChartPart::Value || shape.Fill.Is != ChartFill::Kind::None) continue;
            const double near = shape.Edge.Width / 2;
            for (const ChartSpot& spot : shape.Outline) {
                if (box.Meets({spot.X - near, spot.Y - near, 2 * near, 2 * near})) return true;
            }
        }
        return false;
    }

    void DrawNames() {
        const ChartAxis& axis = chart_.Axes[Chart::X];
        if (!axis.Visible) return;
        for (const Spoke& spoke : spokes_) {
            const ChartSpot edge = At(1, spoke.Angle);
            // The rim is one radius from the middle, so this has length 1 and gives the direction
            // alone.
            const ChartSpot away{(edge.X - middle_.X) / radius_, (edge.Y - middle_.Y) / radius_};
            const double line = ChartCanvas::LineHeight(axis.Font);
            // Names at the sides start or end at the rim; those within about 11 degrees of
            // straight up or down are centred over their spoke.
            const auto side = away.X > 0.2    ? ChartLabel::Side::FromSpot
                              : away.X < -0.2 ? ChartLabel::Side::ToSpot
                                              : ChartLabel::Side::Centred;
            ChartLabel label{
                .Part = ChartPart::Axis,
                .Row = spoke.Row,
                .Text = spoke.Name,
                .Font = axis.Font,
                .At = {edge.X + away.X * kToLabel, edge.Y + away.Y * (kToLabel / 2 + line / 2)},
                .Stands = side};
            canvas_.TextIfFree(std::move(label));
        }
    }

    ChartCanvas& canvas_;
    const Chart& chart_;
    // Declared after chart_ because its initial value is read through it, and members are set up
    // in this order.
    const bool radar_;
    std::vector<std::vector<Point>> series_;
    std::vector<Spoke> spokes_;
    ChartRect room_;
    ChartSpot middle_;
    // At least 10 once Place has run, so DrawNames can divide by it.
    double radius_ = 1;
    // Empty until Place knows the radius, on which the number of divisions depends.
    std::optional<ValueScale> scale_;
};

}  // namespace

// The ground is drawn before the plot is built, as its result is the room that the plot gets.
void DrawRoundPlot(ChartCanvas& canvas, const ChartRect& room) {
    RoundPlot(canvas, DrawGroundOfAll(canvas, room)).Draw();
}

}  // namespace zintra
