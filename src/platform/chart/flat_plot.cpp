// Charts on two axes: names along one, values along the other.
#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/chart/plots.h"
#include "platform/chart/plotted_series.h"
#include "platform/chart/row_names.h"
#include "platform/chart/value_scale.h"

namespace zintra {
namespace {

constexpr double kToLabel = 5;  // points between an axis and its labels

class FlatPlot {
  public:
    FlatPlot(ChartCanvas& canvas, const ChartRect& room)
        : canvas_(canvas), chart_(canvas.Source), all_(PlottedSeriesOf(chart_)), room_(room) {
        rows_ = std::max<std::size_t>(chart_.Data.Values.size(), 1);
        gantt_ = chart_.Type == ChartType::Gantt2D;
        level_ = gantt_ || chart_.Type == ChartType::HorizontalBar2D;
        fromEdges_ =
            rows_ > 1 && std::all_of(all_.begin(), all_.end(), [](const auto& series) {
                return series.Figure == SeriesFigure::Area || series.Figure == SeriesFigure::Line;
            });
        fromEdges_ = fromEdges_ && std::any_of(all_.begin(), all_.end(), [](const auto& series) {
                         return series.Figure == SeriesFigure::Area;
                     });
    }

    void Draw() {
        LayOut();
        DrawPlotGround(canvas_, plot_);
        DrawGrid();
        const auto ofKind = [this](SeriesFigure figure, auto draw) {
            for (const PlottedSeries& series : all_) {
                if (series.Figure == figure) (this->*draw)(series);
            }
        };
        DrawAreas();
        ofKind(SeriesFigure::FilledStep, &FlatPlot::DrawArea);
        DrawBars();
        ofKind(SeriesFigure::HighLow, &FlatPlot::DrawPrices);
        DrawBaseLine();
        for (const PlottedSeries& series : all_) DrawGuides(series);
        ofKind(SeriesFigure::StepLine, &FlatPlot::DrawLine);
        ofKind(SeriesFigure::Line, &FlatPlot::DrawLine);
        for (const PlottedSeries& series : all_) DrawStatistics(series);
        DrawMarks();
        DrawLabels();
        DrawEndNames();
        DrawAxisLabels();
    }

  private:
    const ChartAxis& Axis(Chart::AxisName name) const { return chart_.Axes[name]; }

    // Layout

    bool OnSecond(const PlottedSeries& series) const {
        return canvas_.Series(series.Number).OnSecondAxis;
    }
    bool HasSecond() const {
        return std::any_of(all_.begin(), all_.end(), [&](const auto& s) { return OnSecond(s); });
    }

    // How the values of a series are written above its points: level, upwards where bars are
    // narrow, only some of them, or none where nobody could read them.
    struct ValueTexts {
        bool Shown = false;
        bool Upwards = false;
        int Step = 1;
        double Height = 0;
    };
    ValueTexts TextsOf(const PlottedSeries& series) const {
        const ChartSeries& look = canvas_.Series(series.Number);
        if (look.Labels == LabelPlace::None) return {};
        double widest = 0;
        for (std::size_t row = 0; row < series.Spans.size(); ++row) {
            widest = std::max(widest, canvas_.Width(look.LabelFont, LabelOf(series, row)));
        }
        const double line = ChartCanvas::LineHeight(look.LabelFont);
        if (level_) {
            const int step = NameStep(line, plot_.Height / static_cast<double>(rows_));
            return {.Shown = true, .Step = step, .Height = widest + 6};
        }
        const double slot = plot_.Width / static_cast<double>(rows_);
        ValueTexts texts{.Shown = true, .Step = NameStep(widest + 4, slot), .Height = line + 2};
        const auto lanes = static_cast<double>(BarLanes().size());
        if (series.Figure != SeriesFigure::Bar || widest <= 1.2 * slot / lanes) return texts;
        if (line <= slot / lanes + 1) {
            return {.Shown = true, .Upwards = true, .Height = widest + 5};
        }
        texts.Shown = lanes < 2;
        return texts;
    }

    // Values above the highest bar and below the lowest one need a part of the axis.
    void LeaveRoomForTexts(ValueLimits& limits, bool second, double length, bool fromZero) const {
        double height = 0;
        for (const PlottedSeries& series : all_) {
            const ValueTexts texts = TextsOf(series);
            if (OnSecond(series) == second && texts.Shown) height = std::max(height, texts.Height);
        }
        const double lowest = fromZero ? std::fmin(limits.Lowest, 0) : limits.Lowest;
        const double highest = fromZero ? std::fmax(limits.Highest, 0) : limits.Highest;
        const double room = (highest - lowest) * height / std::fmax(length - 2 * height, 1);
        if (!fromZero || limits.Highest > 0) limits.Include(limits.Highest + room);
        if (!fromZero || limits.Lowest < 0) limits.Include(limits.Lowest - room);
    }

    ValueScale ScaleOf(bool second, double length) const {
        ValueLimits limits;
        bool needsZero = false;
        for (const PlottedSeries& series : all_) {
            if (OnSecond(series) != second) continue;
            needsZero |= series.Figure != SeriesFigure::HighLow &&
                         series.Figure != SeriesFigure::Line &&
                         series.Figure != SeriesFigure::StepLine;
            for (const ValueSpan& span : series.Spans) {
                if (series.Figure == SeriesFigure::HighLow || gantt_ || series.Stacked) {
                    limits.Include(span.From);
                }
                limits.Include(span.To);
            }
        }
        // Lines that vary little are shown large; the others keep their zero.
        const double range = limits.Highest - limits.Lowest;
        const bool steady =
            range < 0.35 * std::fmax(std::abs(limits.Highest), std::abs(limits.Lowest));
        const bool prices = std::any_of(all_.begin(), all_.end(), [&](const auto& series) {
            return series.Figure == SeriesFigure::HighLow && OnSecond(series) == second;
        });
        const ChartAxis& axis = Axis(second ? Chart::Y2 : Chart::Y);
        const bool fromZero = !gantt_ && (needsZero || (!steady && !prices));
        if (!gantt_ && axis.Kind == ChartAxis::Scale::Linear) {
            LeaveRoomForTexts(limits, second, length, fromZero);
        }
        const double label = level_ ? canvas_.Width(axis.Font, gantt_ ? "00/00" : "000,000") * 1.4
                                    : ChartCanvas::LineHeight(axis.Font) * 1.9;
        return ValueScale(axis,
                          {.Lowest = limits.Lowest,
                           .Highest = limits.Highest,
                           .FromZero = fromZero,
                           .Dates = gantt_,
                           .MostDivisions = std::clamp(static_cast<int>(length / label), 1, 10)});
    }

    double WidestLabel(const ValueScale& scale, const ChartFont& font) const {
        double widest = 0;
        for (const double tick : scale.Ticks()) {
            widest = std::max(widest, canvas_.Width(font, scale.Label(tick)));
        }
        return widest;
    }

    double EndNamesWidth() const {
        double widest = 0;
        for (const PlottedSeries& series : all_) {
            const std::optional<ChartFont>& font = canvas_.Series(series.Number).NameAtEnd;
            if (font) widest = std::max(widest, canvas_.Width(*font, NameOf(series)) + 14);
        }
        return widest;
    }

    std::string NameOf(const PlottedSeries& series) const {
        return NameOfSeries(chart_, series.Columns);
    }

    double TitleHeight(Chart::AxisName axis) const {
        return Axis(axis).Visible && !Axis(axis).Title.empty()
                   ? ChartCanvas::LineHeight(Axis(axis).Font) + 2
                   : 0;
    }

    void LayOut() {
        plot_ = room_;
        level_ ? LayOutLevel() : LayOutUpright();
    }

    void LayOutUpright() {
        const ChartAxis& x = Axis(Chart::X);
        const ChartAxis& y = Axis(Chart::Y);
        const double line = ChartCanvas::LineHeight(x.Font);
        plot_.Y += ChartCanvas::LineHeight(y.Font) / 2;
        plot_.Height -= ChartCanvas::LineHeight(y.Font) / 2;
        const double guess = plot_.Height - line - TitleHeight(Chart::X);
        double left = TitleHeight(Chart::Y);
        double right = EndNamesWidth();
        if (fromEdges_ && x.Visible &&
            !chart_.Data.Rows.empty()) {  // the last name is centred there
            right =
                std::max(right, std::min(canvas_.Width(x.Font, chart_.Data.Rows.back()) / 2, 40.0));
        }
        if (y.Visible) left += WidestLabel(ScaleOf(false, guess), y.Font) + kToLabel;
        const bool second = HasSecond();
        if (second || Axis(Chart::Y2).Visible) {
            right += WidestLabel(ScaleOf(second, guess), Axis(Chart::Y2).Font) + kToLabel +
                     TitleHeight(Chart::Y2);
        }
        plot_.X += left;
        plot_.Width = std::max(plot_.Width - left - right, 10.0);
        double below = TitleHeight(Chart::X);
        if (x.Visible) {
            const double slot = plot_.Width / static_cast<double>(fromEdges_ ? rows_ - 1 : rows_);
            names_ =
                FitRowNames(canvas_, x.Font, chart_.Data.Rows, slot, room_.Height / 4, x.Standing);
            below += names_.Height + kToLabel;
            if (!chart_.Data.Groups.empty()) below += ChartCanvas::LineHeight(GroupFont()) + 2;
        }
        plot_.Height = std::max(plot_.Height - below, 10.0);
        first_ = ScaleOf(false, plot_.Height);
        if (second) second_ = ScaleOf(true, plot_.Height);
    }

    void LayOutLevel() {
        const ChartAxis& x = Axis(Chart::X);
        const ChartAxis& y = Axis(Chart::Y);
        const double line = ChartCanvas::LineHeight(x.Font);
        double left = TitleHeight(Chart::X);
        if (x.Visible) {
            nameWidth_ = std::min(canvas_.WidestOf(x.Font, chart_.Data.Rows), room_.Width * 0.3);
            left += nameWidth_ + kToLabel;
        }
        double below = TitleHeight(Chart::Y);
        if (y.Visible) below += ChartCanvas::LineHeight(y.Font) + kToLabel;
        plot_.X += left;
        plot_.Width = std::max(plot_.Width - left - 14, 10.0);  // half a label of the last tick
        plot_.Height = std::max(plot_.Height - below, 10.0);
        nameStep_ = NameStep(line, plot_.Height / static_cast<double>(rows_));
        plot_.Width -= DateRoom();
        first_ = ScaleOf(false, plot_.Width);
    }

    // Dates beside the last bars of a Gantt chart.
    double DateRoom() const {
        double widest = 0;
        for (const PlottedSeries& series : all_) {
            const ChartSeries& look = canvas_.Series(series.Number);
            if (!gantt_ || look.Labels == LabelPlace::None || look.Labels == LabelPlace::Base)
                continue;
            widest = std::max(widest, canvas_.Width(look.LabelFont, "September"));
        }
        return std::min(widest, plot_.Width / 4);
    }

    // Places

    const ValueScale& ScaleFor(const PlottedSeries& series) const {
        return OnSecond(series) && second_ ? *second_ : *first_;
    }
    double RowShare(double row) const {
        const auto count = static_cast<double>(rows_);
        return fromEdges_ ? row / (count - 1) : (row + 0.5) / count;
    }
    ChartSpot Place(double rowShare, double valueShare) const {
        if (level_) {
            return {plot_.X + valueShare * plot_.Width, plot_.Y + rowShare * plot_.Height};
        }
        return {plot_.X + rowShare * plot_.Width, plot_.Bottom() - valueShare * plot_.Height};
    }
    ChartSpot PlaceOf(const PlottedSeries& series, double row, double value) const {
        return Place(RowShare(row), ScaleFor(series).Share(value));
    }
    // Where a bar or an area begins: its zero may lie outside the axis.
    static double StartShare(const ValueScale& scale, double value) {
        return scale.Share(std::clamp(value, scale.Lowest(), scale.Highest()));
    }

    // Grid and axes

    void DrawGrid() {
        const auto lines = [&](const std::vector<double>& ticks, const ChartPen& pen) {
            if (pen.Style == 0) return;
            for (const double tick : ticks) {
                const double share = first_->Share(tick);
                canvas_.Line(ChartPart::Grid, {Place(0, share), Place(1, share)}, pen);
            }
        };
        lines(first_->FineTicks(), Axis(Chart::Y).FineGrid);
        lines(first_->Ticks(), canvas_.GridPenOf(Chart::Y));
        const auto across = [&](double first, const ChartPen& pen) {
            for (double row = first; row <= static_cast<double>(rows_) && pen.Style != 0; ++row) {
                const double share = fromEdges_ ? RowShare(row) : row / static_cast<double>(rows_);
                if (share > 1 + 1e-9) break;
                canvas_.Line(ChartPart::Grid, {Place(share, 0), Place(share, 1)}, pen);
            }
        };
        across(0.5, Axis(Chart::X).FineGrid);
        across(0, canvas_.GridPenOf(Chart::X));
    }

    void DrawBaseLine() {
        const ChartPen& pen = Axis(Chart::X).Line;
        const double base = gantt_ ? 0 : first_->Share(first_->Base());
        if (pen.Style != 0) {
            canvas_.Line(ChartPart::Axis, {Place(0, base), Place(1, base)}, pen);
        }
        for (const auto axis : {Chart::Y, Chart::Y2}) {
            const double side = axis == Chart::Y ? 0 : 1;
            const ChartPen& line = Axis(axis).Line;
            if (line.Style == 0 || !Axis(axis).Visible) continue;
            canvas_.Line(ChartPart::Axis, {Place(side, 0), Place(side, 1)}, line);
        }
    }

    void DrawAxisLabels() {
        level_ ? DrawLevelNames() : DrawNames();
        DrawValueLabels(*first_, Axis(Chart::Y), false);
        if (second_ || Axis(Chart::Y2).Visible) {
            DrawValueLabels(second_ ? *second_ : *first_, Axis(Chart::Y2), true);
        }
        DrawTitles();
    }

    void DrawNames() {
        const ChartAxis& axis = Axis(Chart::X);
        if (!axis.Visible) return;
        const double top = plot_.Bottom() + kToLabel;
        for (std::size_t row = 0; row < chart_.Data.Rows.size() && row < rows_; ++row) {
            names_.Draw(canvas_, axis.Font, row, Place(RowShare(static_cast<double>(row)), 0).X,
                        top);
        }
        DrawGroups(top + names_.Height + 2);
    }

    const ChartFont& GroupFont() const {
        return chart_.GroupFont ? *chart_.GroupFont : Axis(Chart::X).Font;
    }

    void DrawGroups(double top) {
        const std::vector<std::string>& groups = chart_.Data.Groups;
        const double width =
            plot_.Width / static_cast<double>(std::max<std::size_t>(groups.size(), 1));
        const double bottom = top + ChartCanvas::LineHeight(GroupFont());
        for (std::size_t i = 0; i < groups.size(); ++i) {
            const double left = plot_.X + width * static_cast<double>(i);
            canvas_.Text(ChartPart::Axis, groups[i], GroupFont(),
                         {left + width / 2, (top + bottom) / 2});
            if (i == 0) continue;
            canvas_.Line(ChartPart::Axis, {{left, plot_.Bottom()}, {left, bottom}},
                         Axis(Chart::X).Line);
        }
    }

    void DrawLevelNames() {
        const ChartAxis& axis = Axis(Chart::X);
        if (!axis.Visible) return;
        const double line = ChartCanvas::LineHeight(axis.Font);
        const double slot = plot_.Height / static_cast<double>(rows_);
        for (std::size_t row = 0; row < chart_.Data.Rows.size() && row < rows_; ++row) {
            if (row % static_cast<std::size_t>(nameStep_) != 0) continue;
            std::vector<std::string> lines =
                canvas_.Wrapped(axis.Font, chart_.Data.Rows[row], nameWidth_);
            if (static_cast<double>(lines.size()) * line > slot) lines = {chart_.Data.Rows[row]};
            const ChartSpot at = Place(RowShare(static_cast<double>(row)), 0);
            double y = at.Y - line * (static_cast<double>(lines.size()) - 1) / 2;
            for (const std::string& text : lines) {
                canvas_
                    .Text(ChartPart::Axis, canvas_.Shortened(axis.Font, text, nameWidth_ + 1),
                          axis.Font, {at.X - kToLabel, y}, ChartLabel::Side::ToSpot)
                    .Row = static_cast<int>(row);
                y += line;
            }
        }
    }

    void DrawValueLabels(const ValueScale& scale, const ChartAxis& axis, bool atRight) {
        if (!axis.Visible && !(atRight && second_)) return;
        double free = -1e9;
        for (const double tick : scale.Ticks()) {
            const std::string text = scale.Label(tick);
            const ChartSpot at = Place(atRight ? 1 : 0, scale.Share(tick));
            if (!level_) {
                canvas_.Text(ChartPart::Axis, text, axis.Font,
                             {at.X + (atRight ? kToLabel : -kToLabel), at.Y},
                             atRight ? ChartLabel::Side::FromSpot : ChartLabel::Side::ToSpot);
                continue;
            }
            if (atRight) return;  // a level chart has one value axis
            const double half = canvas_.Width(axis.Font, text) / 2;
            if (at.X - half < free) continue;
            free = at.X + half + 4;
            canvas_.Text(
                ChartPart::Axis, text, axis.Font,
                {at.X, plot_.Bottom() + kToLabel + ChartCanvas::LineHeight(axis.Font) / 2});
        }
    }

    void DrawTitles() {
        const auto below = [&](Chart::AxisName name) {
            if (TitleHeight(name) == 0) return;
            const ChartFont& font = Axis(name).Font;
            canvas_.Text(ChartPart::Axis, canvas_.Shortened(font, Axis(name).Title, plot_.Width),
                         font,
                         {plot_.Middle().X, room_.Bottom() - ChartCanvas::LineHeight(font) / 2});
        };
        const auto beside = [&](Chart::AxisName name, double x) {
            if (TitleHeight(name) == 0) return;
            const ChartFont& font = Axis(name).Font;
            canvas_
                .Text(ChartPart::Axis, canvas_.Shortened(font, Axis(name).Title, plot_.Height),
                      font, {x, plot_.Middle().Y})
                .Upwards = true;
        };
        const double half = ChartCanvas::LineHeight(Axis(Chart::Y).Font) / 2;
        below(level_ ? Chart::Y : Chart::X);
        beside(level_ ? Chart::X : Chart::Y, room_.X + half);
        if (!level_) beside(Chart::Y2, room_.Right() - half);
    }

    // Series

    // The largest first, so that it doesn't hide the others; their upper edges show once more.
    void DrawAreas() {
        std::vector<std::pair<double, const PlottedSeries*>> areas;
        for (const PlottedSeries& series : all_) {
            if (series.Figure != SeriesFigure::Area) continue;
            double sum = 0;
            for (const ValueSpan& span : series.Spans) sum += span.IsGap() ? 0 : std::abs(span.To);
            areas.emplace_back(series.Stacked ? 0 : -sum, &series);
        }
        std::stable_sort(areas.begin(), areas.end(),
                         [](const auto& a, const auto& b) { return a.first < b.first; });
        for (const auto& [size, series] : areas) DrawArea(*series);
        if (areas.size() < 2 || areas.back().second->Stacked) return;
        for (const auto& [size, series] : areas) {
            for (const Curve& curve : CurvesOf(*series, canvas_.Series(series->Number))) {
                canvas_.Line(
                    ChartPart::Guide, PathOf(*series, curve),
                    {.Width = 1.25, .Color = Shaded(canvas_.ColorOf({series->Number}), 0.7)},
                    {series->Number, -1});
            }
        }
    }

    std::vector<ChartSpot> PathOf(const PlottedSeries& series, const Curve& curve) const {
        std::vector<ChartSpot> path;
        for (const CurvePoint& point : curve) {
            path.push_back(PlaceOf(series, point.Row, point.Span.To));
        }
        return path;
    }

    void DrawArea(const PlottedSeries& series) {
        const ValueScale& scale = ScaleFor(series);
        for (const Curve& curve : CurvesOf(series, canvas_.Series(series.Number))) {
            std::vector<ChartSpot> outline = PathOf(series, curve);
            for (auto point = curve.rbegin(); point != curve.rend(); ++point) {
                outline.push_back(Place(RowShare(point->Row), StartShare(scale, point->Span.From)));
            }
            canvas_.ValueShape(std::move(outline), {series.Number, -1});
        }
    }

    // Bars of one row stand side by side, those of one lane on each other.
    std::vector<int> BarLanes() const {
        std::vector<int> lanes;
        for (const PlottedSeries& series : all_) {
            if (series.Figure != SeriesFigure::Bar) continue;
            if (lanes.empty() || lanes.back() != series.Lane) lanes.push_back(series.Lane);
        }
        return lanes;
    }

    struct BarShares {
        double Start;
        double Size;
    };
    BarShares SharesOf(const PlottedSeries& series, std::size_t row) const {
        const std::vector<int> lanes = BarLanes();
        const auto place = std::find(lanes.begin(), lanes.end(), series.Lane) - lanes.begin();
        const double size =
            1 / (static_cast<double>(lanes.size()) + chart_.GapAlong) / static_cast<double>(rows_);
        const double start = static_cast<double>(row) / static_cast<double>(rows_);
        return {start + (static_cast<double>(place) + chart_.GapAlong / 2) * size, size};
    }

    void DrawBars() {
        for (const PlottedSeries& series : all_) {
            if (series.Figure != SeriesFigure::Bar) continue;
            const ValueScale& scale = ScaleFor(series);
            for (std::size_t row = 0; row < series.Spans.size(); ++row) {
                if (series.Spans[row].IsGap()) continue;
                const BarShares bar = SharesOf(series, row);
                const double from = StartShare(scale, series.Spans[row].From);
                const double to = scale.Share(series.Spans[row].To);
                const ChartSpot foot = Place(bar.Start, from);
                const ChartSpot end = Place(bar.Start + bar.Size, to);
                ChartShape& shape = canvas_.ValueShape(
                    {foot, level_ ? ChartSpot{end.X, foot.Y} : ChartSpot{foot.X, end.Y}, end,
                     level_ ? ChartSpot{foot.X, end.Y} : ChartSpot{end.X, foot.Y}},
                    {series.Number, static_cast<int>(row)});
                shape.Tile = level_ ? std::abs(end.Y - foot.Y) : std::abs(end.X - foot.X);
                if (shape.Tile < 3) shape.Edge = NoChartPen;  // it would be all that is seen
            }
        }
    }

    void DrawLine(const PlottedSeries& series) {
        const ChartSeries& look = canvas_.Series(series.Number);
        if (!look.ShowLine) return;
        for (const Curve& curve : CurvesOf(series, look)) {
            std::vector<ChartSpot> path = PathOf(series, curve);
            // A value between two gaps would leave nothing to see.
            if (path.size() == 1) path = {{path[0].X - 2, path[0].Y}, {path[0].X + 2, path[0].Y}};
            canvas_.Line(ChartPart::Value, std::move(path), canvas_.LinePenOf(series.Number),
                         {series.Number, -1});
        }
    }

    // Prices of a day: a line from the lowest to the highest, ticks or a box for the others.
    void DrawPrices(const PlottedSeries& series) {
        const double half = std::min(plot_.Width / static_cast<double>(rows_) * 0.3, 8.0);
        for (std::size_t row = 0; row < series.Spans.size(); ++row) {
            if (series.Spans[row].IsGap()) continue;
            const ValueRef value{series.Number, static_cast<int>(row)};
            const auto price = [&](std::size_t column) {
                return column < series.Columns.Count
                           ? chart_.Data.At(row, series.Columns.First + column)
                           : ChartGap;
            };
            const auto spot = [&](double amount) {
                return PlaceOf(series, static_cast<double>(row), amount);
            };
            const bool fourPrices = series.Columns.Count == 4;
            const double open = fourPrices ? price(0) : ChartGap;
            const double close = price(fourPrices ? 3 : 2);
            const ChartSeries& look = canvas_.Series(series.Number);
            const ChartColor color = !fourPrices    ? canvas_.ColorOf(value)
                                     : close < open ? look.Loss
                                                    : look.Gain;
            const bool bars = series.Drawing == SeriesType::OpenHighLowCloseBars;
            const ChartPen pen{.Width = series.Drawing == SeriesType::HighLow ? 5.0
                                        : bars                                ? 1.25
                                                                              : 2.0,
                               .Color = color};
            canvas_.Line(ChartPart::Value,
                         {spot(series.Spans[row].From), spot(series.Spans[row].To)}, pen, value);
            const auto tick = [&](double amount, double left, double right) {
                if (std::isnan(amount)) return;
                const ChartSpot at = spot(amount);
                canvas_.Line(ChartPart::Value, {{at.X - left, at.Y}, {at.X + right, at.Y}}, pen,
                             value);
            };
            if (bars && !std::isnan(open + close)) {
                const ChartSpot from = spot(open);
                const ChartSpot to = spot(close);
                ChartShape& box = canvas_.ValueShape({{from.X - half, from.Y},
                                                      {from.X - half, to.Y},
                                                      {to.X + half, to.Y},
                                                      {to.X + half, from.Y}},
                                                     value);
                box.Fill = ChartFill::Solid(color);
                box.Edge = {.Width = 0.75, .Color = Shaded(color, 0.6)};
                continue;
            }
            tick(open, half, 0);
            tick(close, series.Drawing == SeriesType::HighLowClose ? half : 0, half);
        }
    }

    void DrawGuides(const PlottedSeries& series) {
        const std::optional<ChartPen>& pen = canvas_.Series(series.Number).Guides;
        if (!pen) return;
        const double base = first_->Share(first_->Base());
        for (std::size_t row = 0; row < series.Spans.size(); ++row) {
            if (series.Spans[row].IsGap()) continue;
            const auto place = static_cast<double>(row);
            canvas_.Line(
                ChartPart::Guide,
                {PlaceOf(series, place, series.Spans[row].To), Place(RowShare(place), base)}, *pen,
                {series.Number, static_cast<int>(row)});
        }
    }

    void DrawStatistics(const PlottedSeries& series) {
        const std::optional<ChartPen>& pen = canvas_.Series(series.Number).Statistics;
        if (!pen) return;
        double count = 0;
        double sum = 0;
        double squares = 0;
        double rows = 0;
        double rowSquares = 0;
        double products = 0;
        ValueLimits limits;
        for (std::size_t row = 0; row < series.Spans.size(); ++row) {
            if (series.Spans[row].IsGap()) continue;
            const double value = series.Spans[row].To;
            const auto place = static_cast<double>(row);
            limits.Include(value);
            ++count;
            sum += value;
            squares += value * value;
            rows += place;
            rowSquares += place * place;
            products += place * value;
        }
        if (count < 2) return;
        const double mean = sum / count;
        const double deviation = std::sqrt(std::fmax(squares / count - mean * mean, 0));
        const double slope = (products - rows * mean) / (rowSquares - rows * rows / count);
        const auto line = [&](double first, double last, int style) {
            ChartPen styled = *pen;
            styled.Style = style;
            canvas_.Line(
                ChartPart::Guide,
                {Place(0, ScaleFor(series).Share(first)), Place(1, ScaleFor(series).Share(last))},
                styled, {series.Number, -1});
        };
        const auto level = [&](double value, int style) { line(value, value, style); };
        level(limits.Lowest, 1);
        level(limits.Highest, 1);
        level(mean, 2);
        level(mean - deviation, 3);
        level(mean + deviation, 3);
        const double start = mean - slope * rows / count;
        const double half = fromEdges_ ? 0 : 0.5;
        line(start - slope * half, start + slope * (static_cast<double>(rows_) - 1 + half), 4);
    }

    void DrawMarks() {
        for (const PlottedSeries& series : all_) {
            const bool line =
                series.Figure == SeriesFigure::Line || series.Figure == SeriesFigure::StepLine;
            if (!canvas_.Series(series.Number).ShowMarks || !line) continue;
            for (std::size_t row = 0; row < series.Spans.size(); ++row) {
                if (series.Spans[row].IsGap()) continue;
                canvas_.Mark({series.Number, static_cast<int>(row)},
                             PlaceOf(series, static_cast<double>(row), series.Spans[row].To));
            }
        }
    }

    std::string LabelOf(const PlottedSeries& series, std::size_t row) const {
        const ValueRef value{series.Number, static_cast<int>(row)};
        if (!gantt_) {
            return canvas_.LabelText(value, chart_.Data.At(row, series.Columns.First));
        }
        const std::string& format = canvas_.Series(series.Number).LabelDateFormat;
        ChartAxis axis;
        axis.DateFormat = format.empty() ? Axis(Chart::Y).DateFormat : format;
        return ValueScale(axis, {.Dates = true}).Label(series.Spans[row].From);
    }

    // A line's neighbours say where a label finds room.
    static ChartCanvas::PointPlaces::Run RunThrough(const PlottedSeries& series, std::size_t row) {
        using Run = ChartCanvas::PointPlaces::Run;
        const double here = series.Spans[row].To;
        const auto valueAt = [&](std::size_t other) {  // level beyond the ends and at gaps
            return other < series.Spans.size() && !series.Spans[other].IsGap()
                       ? series.Spans[other].To
                       : here;
        };
        const double before = valueAt(row - 1) - here;
        const double after = valueAt(row + 1) - here;
        if (before <= 0 && after <= 0) return Run::Peak;
        if (before >= 0 && after >= 0) return Run::Valley;
        return before < 0 ? Run::Rise : Run::Fall;
    }

    void DrawLabels() {
        // Up to the picture's edges, but not among the names below the plot.
        const double below = level_ ? room_.Bottom() : plot_.Bottom() + 1;
        canvas_.KeepLabelsIn({0, room_.Y, canvas_.Drawing().Width, below - room_.Y});
        for (const PlottedSeries& series : all_) {
            const ValueScale& scale = ScaleFor(series);
            const ValueTexts texts = TextsOf(series);
            for (std::size_t row = 0; row < series.Spans.size(); ++row) {
                const ValueSpan& span = series.Spans[row];
                const bool captioned =
                    canvas_.Series(series.Number).Points.count(static_cast<int>(row)) > 0;
                const bool shown = texts.Shown && row % static_cast<std::size_t>(texts.Step) == 0;
                if (span.IsGap() || (!shown && !captioned)) continue;
                double across = RowShare(static_cast<double>(row));
                if (series.Figure == SeriesFigure::Bar) {
                    const BarShares bar = SharesOf(series, row);
                    across = bar.Start + bar.Size / 2;
                }
                const double from = StartShare(scale, span.From);
                const double to = scale.Share(span.To);
                ChartCanvas::PointPlaces places{.Top = Place(across, to),
                                                .Middle = Place(across, (from + to) / 2),
                                                .Foot = Place(across, from),
                                                .Level = level_};
                places.Standing = texts.Upwards;
                if (span.To < 0) places.Line = ChartCanvas::PointPlaces::Run::Valley;
                if (series.Figure == SeriesFigure::Line) places.Line = RunThrough(series, row);
                canvas_.PointLabels({series.Number, static_cast<int>(row)}, places,
                                    LabelOf(series, row));
            }
        }
    }

    // Names beside the last values, moved apart where two lines end close together.
    void DrawEndNames() {
        std::vector<const PlottedSeries*> named;
        std::vector<double> places;
        double height = 0;
        for (const PlottedSeries& series : all_) {
            const std::optional<ChartFont>& font = canvas_.Series(series.Number).NameAtEnd;
            const auto last = std::find_if(series.Spans.rbegin(), series.Spans.rend(),
                                           [](const ValueSpan& span) { return !span.IsGap(); });
            if (!font || last == series.Spans.rend()) continue;
            named.push_back(&series);
            places.push_back(Place(1, ScaleFor(series).Share(last->To)).Y);
            height = std::max(height, ChartCanvas::LineHeight(*font) + 2);
        }
        Spread(places, height + 2, plot_.Y, plot_.Bottom());
        for (std::size_t i = 0; i < named.size(); ++i) {
            const ChartFont& font = *canvas_.Series(named[i]->Number).NameAtEnd;
            const double width = canvas_.Width(font, NameOf(*named[i])) + 8;
            const double left = plot_.Right() + 4;
            ChartArea box{.Fill = ChartFill::Solid(0xE1E1E1), .Frame = 1, .FrameColor = 0};
            canvas_.Area(box, {left, places[i] - height / 2, width, height});
            canvas_.Text(ChartPart::Label, NameOf(*named[i]), font, {left + width / 2, places[i]})
                .Series = named[i]->Number;
        }
    }

    ChartCanvas& canvas_;
    const Chart& chart_;
    const std::vector<PlottedSeries> all_;
    const ChartRect room_;
    ChartRect plot_;  // between the axes
    std::size_t rows_ = 1;
    bool level_ = false;
    bool gantt_ = false;
    bool fromEdges_ = false;  // areas reach from the first value to the last
    std::optional<ValueScale> first_;
    std::optional<ValueScale> second_;
    RowNames names_;
    double nameWidth_ = 0;
    int nameStep_ = 1;
};

}  // namespace

void DrawFlatPlot(ChartCanvas& canvas, const ChartRect& room) {
    FlatPlot(canvas, room).Draw();
}

}  // namespace zintra
