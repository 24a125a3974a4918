// Charts on two axes: names along one, values along the other.
#include <algorithm>
#include <cmath>
#include <optional>

#include "platform/chart/flat_frame.h"
#include "platform/chart/plots.h"

namespace zintra {
namespace {

// What the lines across a series are drawn from; DrawStatistics turns it into points.
struct Statistics {
    double Lowest;
    double Highest;
    double Mean;
    // The root of the mean square distance from the mean, divided by the count of values and not
    // by one less.
    double Deviation;
    double Start;  // of the trend, at the first row
    double Slope;  // from row to row
};

// Goes through the values twice, since distances can be summed only once the means are known.
// Values 2, 4 and 9 in the first three rows have a mean of 5 and a slope of 7 / 2 = 3.5, so the
// trend starts at 1.5.
std::optional<Statistics> StatisticsOf(const PlottedSeries& series) {
    ValueLimits limits;
    double count = 0;
    double sum = 0;
    double rows = 0;
    // Gaps are left out, but the other values keep their row numbers, so a gap still counts as
    // distance for the trend.
    const auto forEachValue = [&](auto use) {
        for (std::size_t row = 0; row < series.Spans.size(); ++row) {
            if (!series.Spans[row].IsGap()) use(static_cast<double>(row), series.Spans[row].To);
        }
    };
    forEachValue([&](double row, double value) {
        limits.Include(value);
        ++count;
        sum += value;
        rows += row;
    });
    // Two values lie in different rows, so the sum of squares that the slope is divided by can't
    // be 0.
    if (count < 2) return std::nullopt;
    const double mean = sum / count;
    const double middle = rows / count;
    double squares = 0;
    double rowSquares = 0;
    double products = 0;
    forEachValue([&](double row, double value) {
        squares += (value - mean) * (value - mean);
        rowSquares += (row - middle) * (row - middle);
        products += (row - middle) * (value - mean);
    });
    const double slope = products / rowSquares;
    return Statistics{limits.Lowest,         limits.Highest, mean, std::sqrt(squares / count),
                      mean - slope * middle, slope};
}

// Draws one flat chart. The frame knows where rows and values lie, the canvas how things look, and
// this class decides which shapes a series needs and in which order they come.
class FlatPlot {
  public:
    FlatPlot(ChartCanvas& canvas, const ChartRect& room)
        : canvas_(canvas),
          chart_(canvas.Source),
          all_(PlottedSeriesOf(chart_)),
          frame_(canvas, room, all_) {}

    // Shapes cover those drawn before them, so areas come first, then bars and prices, then lines
    // and marks. Labels have to follow the bars, because their places are found by looking at the
    // bars already drawn.
    void Draw() {
        DrawPlotGround(canvas_, frame_.Plot());
        frame_.DrawGrid();
        DrawAreas();
        DrawBars();
        ForEach(SeriesFigure::HighLow, &FlatPlot::DrawPrices);
        frame_.DrawBaseLine();
        for (const PlottedSeries& series : all_) DrawGuides(series);
        ForEach(SeriesFigure::StepLine, &FlatPlot::DrawLine);
        ForEach(SeriesFigure::Line, &FlatPlot::DrawLine);
        for (const PlottedSeries& series : all_) DrawStatistics(series);
        DrawMarks();
        DrawLabels();
        DrawEndNames();
        frame_.DrawAxisLabels();
    }

  private:
    void ForEach(SeriesFigure figure, void (FlatPlot::*draw)(const PlottedSeries&)) {
        for (const PlottedSeries& series : all_) {
            if (series.Figure == figure) (this->*draw)(series);
        }
    }

    // Filled steps too: the largest first, so that it doesn't hide the others; their upper edges
    // show once more.
    void DrawAreas() {
        // Sorted by the negative sum of the amounts: sums of 30 and 50 become -30 and -50, and the
        // larger area is drawn first. Stacked series get 0, so they come after those with a sum.
        std::vector<std::pair<double, const PlottedSeries*>> areas;
        for (const PlottedSeries& series : all_) {
            if (series.Figure != SeriesFigure::Area && series.Figure != SeriesFigure::FilledStep) {
                continue;
            }
            double sum = 0;
            for (const ValueSpan& span : series.Spans) sum += span.IsGap() ? 0 : std::abs(span.To);
            areas.emplace_back(series.Stacked ? 0 : -sum, &series);
        }
        // Stable, because stacked series all have the same key and must keep their order.
        std::stable_sort(areas.begin(), areas.end(),
                         [](const auto& a, const auto& b) { return a.first < b.first; });
        for (const auto& [size, series] : areas) DrawArea(*series);
        // One area hides nothing, and stacked ones lie on each other without hiding their edges.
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
            path.push_back(frame_.PlaceOf(series, point.Row, point.Span.To));
        }
        return path;
    }

    // Goes forwards along the upper ends and back along the starts, so that the outline doesn't
    // cross itself. Each curve of the series becomes a shape of its own.
    void DrawArea(const PlottedSeries& series) {
        const ValueScale& scale = frame_.ScaleFor(series);
        for (const Curve& curve : CurvesOf(series, canvas_.Series(series.Number))) {
            std::vector<ChartSpot> outline = PathOf(series, curve);
            for (auto point = curve.rbegin(); point != curve.rend(); ++point) {
                outline.push_back(frame_.Place(frame_.RowShare(point->Row),
                                               FlatFrame::StartShare(scale, point->Span.From)));
            }
            canvas_.ValueShape(std::move(outline), {series.Number, -1});
        }
    }

    // In shares of the axis along the names, so that it holds for both directions.
    struct BarShares {
        double Start;
        double Size;
    };
    // The gap is measured in bars, with half of it on either side of the row. Two lanes, a gap of
    // 1 and four rows make a bar 1 / 3 / 4 = 0.083 wide; in the second row, which begins at 0.25,
    // the bars start at 0.292 and 0.375 and end at 0.458.
    BarShares SharesOf(const PlottedSeries& series, std::size_t row) const {
        const std::vector<int> lanes = frame_.LanesAbreast(series.Figure);
        const auto place = std::find(lanes.begin(), lanes.end(), series.Lane) - lanes.begin();
        const double size = 1 / (static_cast<double>(lanes.size()) + chart_.GapAlong) /
                            static_cast<double>(frame_.Rows());
        const double start = static_cast<double>(row) / static_cast<double>(frame_.Rows());
        return {start + (static_cast<double>(place) + chart_.GapAlong / 2) * size, size};
    }

    void DrawBars() {
        for (const PlottedSeries& series : all_) {
            for (std::size_t row = 0; row < series.Spans.size(); ++row) {
                if (series.Figure == SeriesFigure::Bar && !series.Spans[row].IsGap()) {
                    DrawBar(series, row);
                }
            }
        }
    }

    // Serves the bars from the lowest to the highest price as well, for which SharesOf counts the
    // lanes of price series.
    void DrawBar(const PlottedSeries& series, std::size_t row) {
        // Nothing of a stack would still leave a line in its colour on top.
        if (series.Stacked && series.Spans[row].From == series.Spans[row].To) return;
        const ValueScale& scale = frame_.ScaleFor(series);
        const BarShares bar = SharesOf(series, row);
        // Only the start is held within the axis; the end is placed where its value lies.
        const double from = FlatFrame::StartShare(scale, series.Spans[row].From);
        const double to = scale.Share(series.Spans[row].To);
        const double side = bar.Start + bar.Size;
        const ChartSpot foot = frame_.Place(bar.Start, from);
        const ChartSpot end = frame_.Place(side, to);
        ChartShape& shape =
            canvas_.ValueShape({foot, frame_.Place(bar.Start, to), end, frame_.Place(side, from)},
                               {series.Number, static_cast<int>(row)});
        // The bar's thickness, measured across the direction in which its values run.
        shape.Tile = std::abs(frame_.IsLevel() ? end.Y - foot.Y : end.X - foot.X);
        if (shape.Tile < 3) shape.Edge = NoChartPen;  // it would be all that is seen
    }

    void DrawLine(const PlottedSeries& series) {
        const ChartSeries& look = canvas_.Series(series.Number);
        if (!look.ShowLine) return;
        for (const Curve& curve : CurvesOf(series, look)) {
            std::vector<ChartSpot> path = PathOf(series, curve);
            if (path.size() == 1) {  // without neighbours it would leave next to nothing to see
                const ValueRef value{series.Number, static_cast<int>(curve.front().Row)};
                // If the series shows marks, DrawMarks will put one here later; a second would lie
                // under it.
                if (!look.ShowMarks) canvas_.Mark(value, path.front());
                // A dash of 4 points around the only value.
                path = {{path[0].X - 2, path[0].Y}, {path[0].X + 2, path[0].Y}};
            }
            canvas_.Line(ChartPart::Value, std::move(path), canvas_.LinePenOf(series.Number),
                         {series.Number, -1});
        }
    }

    // Prices of a day: a bar or a line from the lowest to the highest, ticks or a box for the
    // others. A single price is a tick to both sides.
    void DrawPrices(const PlottedSeries& series) {
        for (std::size_t row = 0; row < series.Spans.size(); ++row) {
            const ValueSpan& span = series.Spans[row];
            if (span.IsGap()) continue;
            const DayPrices day = PricesOf(series, row);
            const ChartPen pen = PenOf(series, row, day);
            // Without a range there is no line or bar to draw, so the price gets its tick on both
            // sides.
            if (span.From == span.To) {
                DrawTick(series, row, span.To, {1, 1}, pen);
            } else if (series.Drawing == SeriesType::HighLow) {
                DrawBar(series, row);
            } else {
                DrawPriceLine(series, row, pen);
            }
            // The box already shows the opening and the close, so no ticks follow. Without an
            // opening price the day falls back to ticks.
            if (series.Drawing == SeriesType::OpenHighLowCloseBars && !std::isnan(day.Open)) {
                DrawPriceBox(series, row, day, pen.Color);
                continue;
            }
            // Opening to the left, close to the right. DrawTick passes over a price that is
            // missing, so no test is needed here.
            DrawTick(series, row, day.Open, {1, 0}, pen);
            // This kind has no opening tick at the left, so its close reaches to both sides.
            const double left = series.Drawing == SeriesType::HighLowClose ? 1 : 0;
            DrawTick(series, row, day.Close, {left, 1}, pen);
        }
    }

    struct DayPrices {  // beside the highest and the lowest
        double Open = ChartGap;
        double Close = ChartGap;
    };
    // Four columns begin with the opening and end with the close. With fewer there is no opening,
    // and the third column is the close; if that is absent too, both stay gaps.
    DayPrices PricesOf(const PlottedSeries& series, std::size_t row) const {
        const SeriesColumns& columns = series.Columns;
        const auto price = [&](std::size_t column) {
            return column < columns.Count ? chart_.Data.At(row, columns.First + column) : ChartGap;
        };
        if (columns.Count < 4) return {.Close = price(2)};
        return {.Open = price(0), .Close = price(3)};
    }

    // Days with an opening price have the colour of gains or losses.
    ChartPen PenOf(const PlottedSeries& series, std::size_t row, const DayPrices& day) const {
        const ChartSeries& look = canvas_.Series(series.Number);
        ChartPen pen{.Style = look.LineStyle,
                     .Width = 2,
                     .Color = canvas_.ColorOf({series.Number, static_cast<int>(row)})};
        if (series.Drawing == SeriesType::OpenHighLowCloseBars) pen.Width = 1.25;
        // A close equal to the opening counts as a gain.
        if (!std::isnan(day.Open)) pen.Color = day.Close < day.Open ? look.Loss : look.Gain;
        return pen;
    }

    // A little less than half the width of a lane, so that neighbours don't touch, and at most 8
    // points: a lane of 20 would give 9.6 and gets 8. The size is the same in all rows, so the
    // first stands for them.
    double HalfDay(const PlottedSeries& series) const {
        return std::min(SharesOf(series, 0).Size * frame_.Plot().Width * 0.48, 8.0);
    }
    // The middle of the lane, not of the row, so that several price series stand side by side.
    ChartSpot PlaceOfPrice(const PlottedSeries& series, std::size_t row, double price) const {
        const BarShares day = SharesOf(series, row);
        return frame_.Place(day.Start + day.Size / 2, frame_.ScaleFor(series).Share(price));
    }

    void DrawPriceLine(const PlottedSeries& series, std::size_t row, const ChartPen& pen) {
        const ValueSpan& span = series.Spans[row];
        canvas_.Line(ChartPart::Value,
                     {PlaceOfPrice(series, row, span.From), PlaceOfPrice(series, row, span.To)},
                     pen, {series.Number, static_cast<int>(row)});
    }

    struct TickSides {  // 1 for a tick to this side
        double Left;
        double Right;
    };
    void DrawTick(const PlottedSeries& series, std::size_t row, double price, TickSides sides,
                  const ChartPen& pen) {
        if (std::isnan(price)) return;
        const ChartSpot at = PlaceOfPrice(series, row, price);
        const double half = HalfDay(series);
        canvas_.Line(ChartPart::Value,
                     {{at.X - sides.Left * half, at.Y}, {at.X + sides.Right * half, at.Y}}, pen,
                     {series.Number, static_cast<int>(row)});
    }

    void DrawPriceBox(const PlottedSeries& series, std::size_t row, const DayPrices& day,
                      ChartColor color) {
        // The sum is NaN as soon as one of the two is, so one test covers both.
        if (std::isnan(day.Open + day.Close)) return;
        const ChartSpot from = PlaceOfPrice(series, row, day.Open);
        const ChartSpot to = PlaceOfPrice(series, row, day.Close);
        const double left = from.X - HalfDay(series);
        const double right = from.X + HalfDay(series);
        // Comes after the line of the day and covers its middle part. The corners work in either
        // direction, whether the price rose or fell.
        ChartShape& box =
            canvas_.ValueShape({{left, from.Y}, {left, to.Y}, {right, to.Y}, {right, from.Y}},
                               {series.Number, static_cast<int>(row)});
        // Replaces the look of the series by the colour for gains or losses that PenOf chose.
        box.Fill = ChartFill::Solid(color);
        box.Edge = {.Width = 0.75, .Color = Shaded(color, 0.6)};
    }

    // Joins each value to the base of its scale. The lines come before those of the series, which
    // therefore lie over them.
    void DrawGuides(const PlottedSeries& series) {
        const std::optional<ChartPen>& pen = canvas_.Series(series.Number).Guides;
        if (!pen) return;
        const ValueScale& scale = frame_.ScaleFor(series);
        const double base = scale.Share(scale.Base());
        for (std::size_t row = 0; row < series.Spans.size(); ++row) {
            if (series.Spans[row].IsGap()) continue;
            const auto place = static_cast<double>(row);
            canvas_.Line(ChartPart::Guide,
                         {frame_.PlaceOf(series, place, series.Spans[row].To),
                          frame_.Place(frame_.RowShare(place), base)},
                         *pen, {series.Number, static_cast<int>(row)});
        }
    }

    // Each line runs across the whole plot on the scale of its series. A series with fewer than
    // two values gets none.
    void DrawStatistics(const PlottedSeries& series) {
        const std::optional<ChartPen>& pen = canvas_.Series(series.Number).Statistics;
        const std::optional<Statistics> found = StatisticsOf(series);
        if (!pen || !found) return;
        const ValueScale& scale = frame_.ScaleFor(series);
        const auto line = [&](double first, double last, int style) {
            ChartPen styled = *pen;
            styled.Style = style;
            canvas_.Line(ChartPart::Guide,
                         {frame_.Place(0, scale.Share(first)), frame_.Place(1, scale.Share(last))},
                         styled, {series.Number, -1});
        };
        const auto level = [&](double value, int style) { line(value, value, style); };
        level(found->Lowest, 1);
        level(found->Highest, 1);
        level(found->Mean, 2);
        level(found->Mean - found->Deviation, 3);
        level(found->Mean + found->Deviation, 3);
        // The trend is carried on to the plot's edges. With five rows in slots these lie half a
        // row outside, at -0.5 and 4.5: a start of 10 and a slope of 2 give a line from 9 to 19.
        // From edge to edge it would run from 10 to 18.
        const double half =
            frame_.ReachesEdges() ? 0 : 0.5;  // the plot begins before the first row
        const double last = static_cast<double>(frame_.Rows()) - 1 + half;
        line(found->Start - found->Slope * half, found->Start + found->Slope * last, 4);
    }

    // Only lines and step lines have marks here; those of a single value without marks come from
    // DrawLine.
    void DrawMarks() {
        for (const PlottedSeries& series : all_) {
            const bool line =
                series.Figure == SeriesFigure::Line || series.Figure == SeriesFigure::StepLine;
            if (!canvas_.Series(series.Number).ShowMarks || !line) continue;
            for (std::size_t row = 0; row < series.Spans.size(); ++row) {
                if (series.Spans[row].IsGap()) continue;
                canvas_.Mark(
                    {series.Number, static_cast<int>(row)},
                    frame_.PlaceOf(series, static_cast<double>(row), series.Spans[row].To));
            }
        }
    }

    // A line's neighbours say where a label finds room.
    static ChartCanvas::PointPlaces::Run RunThrough(const PlottedSeries& series, std::size_t row) {
        using Run = ChartCanvas::PointPlaces::Run;
        const double here = series.Spans[row].To;
        // For the first row, row - 1 wraps round to the largest number, which the comparison with
        // the size rejects like any row beyond the end.
        const auto valueAt = [&](std::size_t other) {  // level beyond the ends and at gaps
            return other < series.Spans.size() && !series.Spans[other].IsGap()
                       ? series.Spans[other].To
                       : here;
        };
        const double before = valueAt(row - 1) - here;
        const double after = valueAt(row + 1) - here;
        // Equal neighbours count as a peak, since this test comes first. Values 3, 5, 4 make a
        // peak at 5; with 3, 5, 7 the neighbours lie on different sides and it is a rise.
        if (before <= 0 && after <= 0) return Run::Peak;
        if (before >= 0 && after >= 0) return Run::Valley;
        // Here one neighbour is lower and the other higher, so the one before decides.
        return before < 0 ? Run::Rise : Run::Fall;
    }

    // Where an upright text of a bar begins. Those of a year stand side by side around its middle.
    // Each begins at its own bar, or, where bars are much narrower than texts, all of them beyond
    // the bars that they pass: they then read as a list in the order of the bars.
    ChartSpot UprightTextSpot(const PlottedSeries& series, std::size_t row, ChartSpot end) const {
        const std::vector<int> lanes = frame_.LanesAbreast(SeriesFigure::Bar);
        const auto place = std::ranges::find(lanes, series.Lane) - lanes.begin();
        // The small addition keeps neighbouring texts from touching exactly.
        const double line = ChartCanvas::LineHeight(canvas_.Series(series.Number).LabelFont) + 0.01;
        const double bar = SharesOf(series, row).Size * frame_.Plot().Width;
        // The distance from text to text: that of the bars if it is enough for a line, else a
        // line.
        const double apart = std::max(bar, line);
        const double half = apart * static_cast<double>(lanes.size()) / 2;
        const double first = frame_.Plot().X + half;
        // Keeps the whole group of texts within the plot. If the plot is narrower than the group,
        // the upper limit would fall below the lower one, which clamp doesn't allow; it is raised
        // to match.
        const double middle =
            std::clamp(frame_.Place(frame_.RowShare(static_cast<double>(row)), 0).X, first,
                       std::max(frame_.Plot().Right() - half, first));
        end.X = middle - half + (static_cast<double>(place) + 0.5) * apart;
        // Three bars of 5 points with texts 12 apart drift by 7 * 2 = 14 points from first to
        // last, more than a bar, so they become a list. With bars of 11 it is 2 points, and each
        // text stays at its own bar.
        const bool asList = (apart - bar) * static_cast<double>(lanes.size() - 1) > bar;
        const double passed = asList ? half : line / 2;
        // A list asks for the bars under the whole group, which gives its texts a common
        // beginning. Otherwise only those under this one line count.
        end.Y = BeyondBars(series.Spans[row].To < 0, end.Y, (asList ? middle : end.X) - passed,
                           2 * passed);
        return end;
    }

    // The place itself, or the end of a bar between left and right that reaches farther.
    double BeyondBars(bool below, double place, double left, double width) const {
        // Reads the shapes on the canvas, so the bars of all series must have been drawn. Closed
        // shapes of values that belong to a row count; areas have no row and are passed over.
        for (const ChartShape& shape : canvas_.Drawing().Shapes) {
            if (shape.Part != ChartPart::Value || !shape.Closed || shape.Row < 0) continue;
            const auto [first, last] = std::ranges::minmax(shape.Outline, {}, &ChartSpot::X);
            // Shapes that merely touch the strip don't count.
            if (last.X <= left || first.X >= left + width) continue;
            const auto [top, bottom] = std::ranges::minmax(shape.Outline, {}, &ChartSpot::Y);
            // Y grows downwards, so farther means a larger Y below the bars and a smaller one
            // above them.
            place = below ? std::max(place, bottom.Y) : std::min(place, top.Y);
        }
        return place;
    }

    // A text that is wider than its bar's place is written beyond the bars that it passes.
    ChartSpot LevelTextSpot(const PlottedSeries& series, std::size_t row, ChartSpot end) const {
        const double width =
            canvas_.Width(canvas_.Series(series.Number).LabelFont, frame_.LabelOf(series, row));
        // Only the strip that is searched stops at the plot's left edge; the spot itself stays in
        // the bar's middle.
        const double left = std::max(end.X - width / 2, frame_.Plot().X);
        return {end.X, BeyondBars(series.Spans[row].To < 0, end.Y, left, width)};
    }

    // Gathers the top, middle and foot of a value, among which the canvas finds the place for its
    // label.
    ChartCanvas::PointPlaces TextPlaces(const PlottedSeries& series, std::size_t row,
                                        const FlatFrame::ValueTexts& texts) const {
        const ValueScale& scale = frame_.ScaleFor(series);
        const ValueSpan& span = series.Spans[row];
        const bool isBar = series.Figure == SeriesFigure::Bar;
        double across = frame_.RowShare(static_cast<double>(row));
        // Bars and prices stand in lanes, so their own middle counts and not that of the row.
        if (isBar || series.Figure == SeriesFigure::HighLow) {
            const BarShares bar = SharesOf(series, row);
            across = bar.Start + bar.Size / 2;
        }
        const double from = FlatFrame::StartShare(scale, span.From);
        const double to = scale.Share(span.To);
        ChartCanvas::PointPlaces places{.Top = frame_.Place(across, to),
                                        .Middle = frame_.Place(across, (from + to) / 2),
                                        .Foot = frame_.Place(across, from),
                                        .Level = frame_.IsLevel()};
        places.Standing = texts.Upwards;
        if (texts.Upwards) {
            places.Top = UprightTextSpot(series, row, places.Top);
        } else if (isBar && texts.Step > 1 && !frame_.IsLevel()) {
            places.Top = LevelTextSpot(series, row, places.Top);
        }
        // Negative values end at the bottom, so their labels are treated like those in a valley.
        // For lines the next step replaces this by the course of the line itself.
        if (span.To < 0) places.Line = ChartCanvas::PointPlaces::Run::Valley;
        if (series.Figure == SeriesFigure::Line) places.Line = RunThrough(series, row);
        return places;
    }

    void DrawLabels() {
        // Up to the picture's edges, but not among the names and values beside the plot.
        const double below = frame_.IsLevel() ? frame_.Room().Bottom() : frame_.Plot().Bottom() + 1;
        // Upright charts keep labels right of the value axis but let them run to the picture's
        // right edge. Level ones may use the full width.
        const double left = frame_.IsLevel() ? 0 : frame_.Plot().X;
        canvas_.KeepLabelsIn(
            {left, frame_.Room().Y, canvas_.Drawing().Width - left, below - frame_.Room().Y});
        for (const PlottedSeries& series : all_) {
            const FlatFrame::ValueTexts texts = frame_.TextsOf(series);
            for (std::size_t row = 0; row < series.Spans.size(); ++row) {
                // A point with settings of its own goes to the canvas even if the series shows no
                // texts or the step leaves out its row.
                const bool captioned =
                    canvas_.Series(series.Number).Points.count(static_cast<int>(row)) > 0;
                const bool shown = texts.Shown && row % static_cast<std::size_t>(texts.Step) == 0;
                if (series.Spans[row].IsGap() || (!shown && !captioned)) continue;
                canvas_.PointLabels({series.Number, static_cast<int>(row)},
                                    TextPlaces(series, row, texts), frame_.LabelOf(series, row));
            }
        }
    }

    // Names beside the last values, moved apart where two lines end close together.
    void DrawEndNames() {
        // Holds the series in the same order as the places, so that both can be read with one
        // index.
        std::vector<const PlottedSeries*> named;
        std::vector<double> places;
        double height = 0;
        for (const PlottedSeries& series : all_) {
            const std::optional<ChartFont>& font = canvas_.Series(series.Number).NameAtEnd;
            // Searches from the end, so a line that stops early is named at the height of its last
            // value. A series of nothing but gaps gets no name.
            const auto last = std::find_if(series.Spans.rbegin(), series.Spans.rend(),
                                           [](const ValueSpan& span) { return !span.IsGap(); });
            if (!font || last == series.Spans.rend()) continue;
            named.push_back(&series);
            places.push_back(frame_.Place(1, frame_.ScaleFor(series).Share(last->To)).Y);
            height = std::max(height, ChartCanvas::LineHeight(*font) + 2);
        }
        // All boxes are as high as the tallest needs, so one distance does for all: their height
        // and 2 points between them.
        Spread(places, height + 2, frame_.Plot().Y, frame_.Plot().Bottom());
        for (std::size_t i = 0; i < named.size(); ++i) {
            const ChartFont& font = *canvas_.Series(named[i]->Number).NameAtEnd;
            const double width = canvas_.Width(font, frame_.NameOf(*named[i])) + 8;
            // This distance and the 8 points of the box have to stay within what the frame's
            // EndNamesWidth reserves.
            const double left = frame_.Plot().Right() + 4;
            ChartArea box{.Fill = ChartFill::Solid(0xE1E1E1), .Frame = 1, .FrameColor = 0};
            canvas_.Area(box, {left, places[i] - height / 2, width, height});
            canvas_
                .Text(ChartPart::Label, frame_.NameOf(*named[i]), font,
                      {left + width / 2, places[i]})
                .Series = named[i]->Number;
        }
    }

    ChartCanvas& canvas_;
    const Chart& chart_;
    // Must stand before the frame, which keeps a reference to it: members are set up in this order
    // and destroyed in the reverse one.
    const std::vector<PlottedSeries> all_;
    FlatFrame frame_;
};

}  // namespace

void DrawFlatPlot(ChartCanvas& canvas, const ChartRect& room) {
    FlatPlot(canvas, room).Draw();
}

}  // namespace zintra
