// Charts whose both axes measure: points, lines through them, and bubbles.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "platform/chart/plots.h"
#include "platform/chart/plotted_series.h"
#include "platform/chart/value_scale.h"

namespace zintra {
namespace {

// Gap between the plot and the labels of its axes. LayOut keeps it free and DrawAxes uses it, so
// both must agree.
constexpr double kToLabel = 5;

struct Point {
    ValueRef Value;
    double X;
    double Y;
    // The third column without its sign, or 1 if the series has none.
    double Size;
};

class XYPlot {
  public:
    XYPlot(ChartCanvas& canvas, const ChartRect& room)
        : canvas_(canvas), chart_(canvas.Source), room_(room), plot_(room) {
        bubbles_ = chart_.Type == ChartType::Bubble;
        ReadPoints();
    }

    void Draw() {
        if (points_.empty()) return;
        // Place needs the scales that are made here, so nothing can be drawn before it.
        LayOut();
        DrawPlotGround(canvas_, plot_);
        DrawGrid();
        bubbles_ ? DrawBubbles() : DrawLines();
        DrawLabels();
        DrawAxes();
    }

  private:
    const ChartAxis& Axis(Chart::AxisName name) const { return chart_.Axes[name]; }

    // A series without a column of its own for x stands by the numbers of its rows.
    void ReadPoints() {
        int series = 0;
        for (const SeriesColumns& columns : ColumnsOfSeries(chart_)) {
            for (std::size_t row = 0; row < chart_.Data.Values.size(); ++row) {
                const auto at = [&](std::size_t column) {
                    return chart_.Data.At(row, columns.First + column);
                };
                const bool alone = columns.Count == 1;
                // A single column is y, and x counts from 1. With two columns the first is x; a
                // third gives the size.
                const Point point{{series, static_cast<int>(row)},
                                  alone ? static_cast<double>(row) + 1 : at(0),
                                  alone ? at(0) : at(1),
                                  columns.Count > 2 ? std::abs(at(2)) : 1};
                // One missing number drops the whole point, so the points kept may have gaps in
                // their rows.
                if (std::isfinite(point.X + point.Y + point.Size)) points_.push_back(point);
            }
            // Counts series without any usable point too, or later ones would get the wrong look.
            ++series;
        }
    }

    ValueScale ScaleOf(Chart::AxisName axis, double length) const {
        ValueLimits limits;
        for (const Point& point : points_) {
            if (axis == Chart::X || SharesScale()) limits.Include(point.X);
            if (axis == Chart::Y || SharesScale()) limits.Include(point.Y);
        }
        const double range = limits.Highest - limits.Lowest;
        if (bubbles_) {  // bubbles at the ends stay within the plot
            const double size = std::min(chart_.BubbleSize, 0.8);
            // Makes the margin half the bubble size as a share of the widened axis. A range of 80
            // with size 0.2 gets 10 at each end, a tenth of the resulting 100, just like the
            // largest radius in RadiusOf. The limit of 0.8 above keeps the divisor away from zero.
            const double room = range * size / 2 / (1 - size);
            limits.Include(limits.Lowest - room);
            limits.Include(limits.Highest + room);
        }
        const double label = axis == Chart::Y ? ChartCanvas::LineHeight(Axis(axis).Font) * 1.9
                                              : canvas_.Width(Axis(axis).Font, "000,000") * 1.4;
        // The axis begins at zero only if the values are positive and spread widely: 20 to 100
        // does, 60 to 100 doesn't.
        return ValueScale(Axis(axis),
                          {.Lowest = limits.Lowest,
                           .Highest = limits.Highest,
                           .FromZero = limits.Lowest > 0 && limits.Lowest < 0.5 * limits.Highest,
                           .MostDivisions = std::clamp(static_cast<int>(length / label), 1, 10)});
    }
    // Only where both axes measure much the same: dollars by years would end up in a corner.
    bool SharesScale() const {
        if (!chart_.SharedScale) return false;
        double widest = 0;
        double highest = 0;
        for (const Point& point : points_) {
            widest = std::max(widest, std::abs(point.X));
            highest = std::max(highest, std::abs(point.Y));
        }
        // Neither axis may reach twice as far as the other. Up to 50 and 80 share a scale; 2020
        // and 80 don't.
        return widest < 2 * highest && highest < 2 * widest;
    }

    void LayOut() {
        const ChartFont& font = Axis(Chart::Y).Font;
        const double line = ChartCanvas::LineHeight(font);
        const double title = line + 2;
        double left = Axis(Chart::Y).Title.empty() ? 0 : title;
        double below = Axis(Chart::X).Title.empty() ? 0 : title;
        if (Axis(Chart::X).Visible) below += line + kToLabel;
        if (Axis(Chart::Y).Visible) {
            double widest = 0;
            // A trial scale, only to learn how wide the labels are. The width of the plot depends
            // on them, so the scales that are kept come after plot_ is known.
            const ValueScale scale = ScaleOf(Chart::Y, room_.Height - below - line);
            for (const double tick : scale.Ticks()) {
                widest = std::max(widest, canvas_.Width(font, scale.Label(tick)));
            }
            left += widest + kToLabel;
        }
        plot_ = {room_.X + left, room_.Y + line / 2, std::max(room_.Width - left - 16, 10.0),
                 std::max(room_.Height - below - line / 2, 10.0)};
        x_ = ScaleOf(Chart::X, plot_.Width);
        y_ = ScaleOf(Chart::Y, plot_.Height);
    }

    ChartSpot Place(double x, double y) const {
        // Spots count downwards, so y is taken off the bottom.
        return {plot_.X + x_->Share(x) * plot_.Width, plot_.Bottom() - y_->Share(y) * plot_.Height};
    }

    void DrawGrid() {
        const auto across = [&](const std::vector<double>& ticks, const ChartPen& pen) {
            for (const double tick : ticks) {
                if (pen.Style == 0) return;
                canvas_.Line(ChartPart::Grid,
                             {Place(x_->Lowest(), tick), Place(x_->Highest(), tick)}, pen);
            }
        };
        const auto upwards = [&](const std::vector<double>& ticks, const ChartPen& pen) {
            for (const double tick : ticks) {
                if (pen.Style == 0) return;
                canvas_.Line(ChartPart::Grid,
                             {Place(tick, y_->Lowest()), Place(tick, y_->Highest())}, pen);
            }
        };
        // Fine lines first, so that the main ones lie over them.
        across(y_->FineTicks(), Axis(Chart::Y).FineGrid);
        upwards(x_->FineTicks(), Axis(Chart::X).FineGrid);
        across(y_->Ticks(), canvas_.GridPenOf(Chart::Y));
        upwards(x_->Ticks(), canvas_.GridPenOf(Chart::X));
        if (Axis(Chart::X).Line.Style != 0) {
            // The line stands at zero if the y axis includes it, otherwise at the end nearest to
            // zero.
            canvas_.Line(ChartPart::Axis,
                         {Place(x_->Lowest(), y_->Base()), Place(x_->Highest(), y_->Base())},
                         Axis(Chart::X).Line);
        }
    }

    void DrawLines() {
        // Relies on ReadPoints having put the points of a series side by side. Each round takes
        // one such run, and the line joins points across rows that were dropped.
        for (std::size_t first = 0; first < points_.size();) {
            const int series = points_[first].Value.Series;
            std::vector<ChartSpot> path;
            std::size_t next = first;
            for (; next < points_.size() && points_[next].Value.Series == series; ++next) {
                path.push_back(Place(points_[next].X, points_[next].Y));
            }
            const ChartSeries& look = canvas_.Series(series);
            if (look.ShowLine) {
                canvas_.Line(ChartPart::Value, path, canvas_.LinePenOf(series), {series, -1});
            }
            // Marks also appear when the line is off, or the series would not be seen at all.
            for (std::size_t i = first; i < next && (look.ShowMarks || !look.ShowLine); ++i) {
                canvas_.Mark(points_[i].Value, path[i - first], 4);
            }
            first = next;
        }
    }

    double RadiusOf(const Point& point) const {
        double largest = 0;
        for (const Point& other : points_) largest = std::max(largest, other.Size);
        const double most = std::min(plot_.Width, plot_.Height) * chart_.BubbleSize / 2;
        // A quarter of the largest size gets half its radius. The largest is sought among all
        // series, so their bubbles can be compared.
        return largest > 0 ? most * std::sqrt(point.Size / largest) : 0;  // the area says how much
    }

    // The largest first, so that small ones stay in sight.
    void DrawBubbles() {
        // This breaks up the runs of series that DrawLines needs, but a bubble chart never gets
        // there.
        std::stable_sort(points_.begin(), points_.end(),
                         [](const Point& a, const Point& b) { return a.Size > b.Size; });
        for (const Point& point : points_) {
            const ChartSpot middle = Place(point.X, point.Y);
            const double radius = RadiusOf(point);
            std::vector<ChartSpot> outline;
            // Seventy-two corners, one every 5 degrees, stand for the circle.
            for (int i = 0; i < 72; ++i) {
                const double angle = i * std::numbers::pi / 36;
                outline.push_back(
                    {middle.X + radius * std::cos(angle), middle.Y + radius * std::sin(angle)});
            }
            canvas_.ValueShape(std::move(outline), point.Value);
        }
    }

    void DrawLabels() {
        for (const Point& point : points_) {
            const ChartSpot middle = Place(point.X, point.Y);
            // Lifts the top spot to the rim of the bubble. The label then tells the size; for
            // other points it tells y.
            const double radius = bubbles_ ? RadiusOf(point) : 0;
            canvas_.PointLabels(
                point.Value,
                {.Top = {middle.X, middle.Y - radius}, .Middle = middle, .Foot = middle},
                canvas_.LabelText(point.Value, bubbles_ ? point.Size : point.Y));
        }
    }

    void DrawAxes() {
        const ChartAxis& x = Axis(Chart::X);
        const ChartAxis& y = Axis(Chart::Y);
        const double line = ChartCanvas::LineHeight(y.Font);
        for (const double tick : x_->Ticks()) {
            if (!x.Visible) break;
            canvas_.Text(ChartPart::Axis, x_->Label(tick), x.Font,
                         {Place(tick, 0).X, plot_.Bottom() + kToLabel + line / 2});
        }
        for (const double tick : y_->Ticks()) {
            if (!y.Visible) break;
            canvas_.Text(ChartPart::Axis, y_->Label(tick), y.Font,
                         {plot_.X - kToLabel, Place(0, tick).Y}, ChartLabel::Side::ToSpot);
        }
        if (!x.Title.empty()) {
            canvas_.Text(ChartPart::Axis, x.Title, x.Font,
                         {plot_.Middle().X, room_.Bottom() - line / 2});
        }
        if (!y.Title.empty()) {
            canvas_.Text(ChartPart::Axis, y.Title, y.Font, {room_.X + line / 2, plot_.Middle().Y})
                .Upwards = true;
        }
    }

    ChartCanvas& canvas_;
    const Chart& chart_;
    const ChartRect room_;
    ChartRect plot_;
    bool bubbles_ = false;
    std::vector<Point> points_;
    // Empty until LayOut, since a scale can't be made before the points and the room are known.
    std::optional<ValueScale> x_;
    std::optional<ValueScale> y_;
};

}  // namespace

void DrawXYPlot(ChartCanvas& canvas, const ChartRect& room) {
    XYPlot(canvas, room).Draw();
}

}  // namespace zintra
