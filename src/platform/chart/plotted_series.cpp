/*
 * Turns a chart's data into one span per series and row, and later those spans into curves to
 * draw. PlottedSeriesOf reads the spans first, then stacks them row by row, picks the axes and
 * last of all blanks what a logarithmic axis cannot show. Each step rewrites the spans or flags
 * that the one before it left, so the order matters. CurvesOf takes a finished series, cuts it at
 * its gaps and hands each run on as steps or as a line that Smoothed may round.
 */
#include "platform/chart/plotted_series.h"

#include <algorithm>

namespace zintra {
namespace {

// A flat step series is a mere line while it stands alone but a filled figure once it is stacked,
// so whether it is stacked must be known before this is called. Types not named here are drawn as
// bars.
SeriesFigure FigureOf(SeriesType drawing, bool stacked) {
    switch (drawing) {
        case SeriesType::Line3D:
        case SeriesType::Line2D:
        case SeriesType::RadarLine:
            return SeriesFigure::Line;
        case SeriesType::Area3D:
        case SeriesType::Area2D:
        case SeriesType::RadarArea:
            return SeriesFigure::Area;
        case SeriesType::Step3D:
            return SeriesFigure::FilledStep;
        case SeriesType::Step2D:
            return stacked ? SeriesFigure::FilledStep : SeriesFigure::StepLine;
        case SeriesType::HighLow:
        case SeriesType::HighLowClose:
        case SeriesType::HighLowCloseRight:
        case SeriesType::OpenHighLowClose:
        case SeriesType::OpenHighLowCloseBars:
            return SeriesFigure::HighLow;
        default:
            return SeriesFigure::Bar;
    }
}

// The lowest and the highest of a day's prices.
ValueSpan PriceSpan(const Chart& chart, std::size_t row, const SeriesColumns& columns) {
    // Prices that aren't finite are passed over: 12, a gap and 9 give 9 to 12. Only a row without
    // a single price becomes a gap.
    ValueLimits prices;
    for (std::size_t i = 0; i < columns.Count; ++i) {
        prices.Include(chart.Data.At(row, columns.First + i));
    }
    return prices.Any ? ValueSpan{prices.Lowest, prices.Highest} : ValueSpan{};
}

// The span before any stacking. Prices go from lowest to highest, Gantt rows from their start over
// their length, all others from zero to the value.
ValueSpan SpanOf(const Chart& chart, std::size_t row, const PlottedSeries& series) {
    const SeriesColumns& columns = series.Columns;
    if (series.Figure == SeriesFigure::HighLow) return PriceSpan(chart, row, columns);
    const double value = chart.Data.At(row, columns.First);
    if (chart.Type == ChartType::Gantt2D || chart.Type == ChartType::Gantt3D) {
        // Without a second column a task lasts 1; a start of 5 with a length of 3 reaches from 5
        // to 8. The sum below is NaN as soon as either part is, which makes the row a gap.
        const double days = columns.Count > 1 ? chart.Data.At(row, columns.First + 1) : 1;
        return std::isnan(value + days) ? ValueSpan{} : ValueSpan{value, value + days};
    }
    // A NaN value leaves From at 0 but is a gap all the same, since IsGap looks at To alone.
    return {0, value};
}

// Never above zero: taken away from the height, such an area would cover the others.
bool HangsBelow(const Chart& chart, const PlottedSeries& series) {
    // Reads the data and not the spans, because Stack has already moved the spans of earlier rows.
    // 0, -3, -5 hangs below; -3, 2 doesn't, nor does a series of nothing but zeros.
    ValueLimits amounts;
    for (std::size_t row = 0; row < chart.Data.Values.size(); ++row) {
        amounts.Include(chart.Data.At(row, series.Columns.First));
    }
    return amounts.Any && amounts.Lowest < 0 && amounts.Highest <= 0;
}

// Amounts above zero stand on each other, those below hang from each other. Areas run on from row
// to row, so that those of a series that changes its sign take away from the height instead.
void Stack(const Chart& chart, std::vector<PlottedSeries>& all, std::size_t row, bool asShares) {
    // Spans still start at zero here, so To is the plain amount. Running this twice for a row
    // would stack what is stacked already.
    double total = 0;
    for (const PlottedSeries& series : all) {
        if (series.Stacked && !series.Spans[row].IsGap()) total += std::abs(series.Spans[row].To);
    }
    // Shares are taken of the sum of sizes without their signs: 30 and -20 make 50, so the unit is
    // 2 and they become 60 and -40. A row that sums to zero keeps a unit of 1 instead of dividing
    // by it.
    const double unit = asShares && total > 0 ? 100 / total : 1;
    double above = 0;
    double below = 0;
    for (PlottedSeries& series : all) {
        ValueSpan& span = series.Spans[row];
        if (!series.Stacked || span.IsGap()) continue;
        const bool runsOn =
            series.Figure == SeriesFigure::Area || series.Figure == SeriesFigure::FilledStep;
        // Bars of 5, -2 and 3 become 0 to 5, 0 to -2 and 5 to 8. An area that is above zero in
        // other rows goes from 5 down to 3 for the same -2, because its side is chosen for the
        // whole series and not for the row.
        double& end = (runsOn ? HangsBelow(chart, series) : span.To < 0) ? below : above;
        span = {end, end + span.To * unit};
        end = span.To;
    }
}

void FindAxes(const Chart& chart, std::vector<PlottedSeries>& all) {
    for (PlottedSeries& series : all) {
        // A series without settings of its own stays on the first axis.
        const auto place = static_cast<std::size_t>(series.Number);
        series.OnSecondAxis = place < chart.Series.size() && chart.Series[place].OnSecondAxis;
    }
    if (!std::ranges::all_of(all, &PlottedSeries::OnSecondAxis)) return;
    for (PlottedSeries& series : all) series.OnSecondAxis = false;
}

// On a logarithmic axis nothing stands for zero or less; without any amount above it the axis is a
// plain one.
void LeaveOutOfTens(const Chart& chart, std::vector<PlottedSeries>& all) {
    // False for a gap too, as no comparison with NaN holds. Only To is asked: a bar that starts at
    // zero and ends above it is kept with its From unchanged.
    const auto reachesUp = [](const ValueSpan& span) { return span.To > 0; };
    const bool any = std::ranges::any_of(all, [&](const PlottedSeries& series) {
        return std::ranges::any_of(series.Spans, reachesUp);
    });
    for (PlottedSeries& series : all) {
        const ChartAxis& axis = chart.Axes[series.OnSecondAxis ? Chart::Y2 : Chart::Y];
        if (!any || axis.Kind != ChartAxis::Scale::Logarithmic) continue;
        for (ValueSpan& span : series.Spans) {
            if (!reachesUp(span)) span = {};
        }
    }
}

// Slopes at the values. Next to a value that is higher or lower than both neighbours the curve
// runs level; elsewhere a slope of at most three times the gentler side keeps it in range.
std::vector<double> Slopes(const std::vector<double>& values, int kind) {
    // Slopes are rises per row. At least three values are expected, which Smoothed sees to before
    // it calls this.
    const std::size_t count = values.size();
    std::vector<double> slopes(count, 0);
    for (std::size_t i = 1; i + 1 < count; ++i) {
        const double before = values[i] - values[i - 1];
        const double after = values[i + 1] - values[i];
        // Also catches a flat side, and leaves two rises of the same sign, so that their sum below
        // cannot be zero.
        if (before * after <= 0) continue;
        const double even = (before + after) / 2;
        const double gentler = std::min(std::abs(before), std::abs(after));
        // For rises of 1 and 9, kind 2 takes the mean of 5 but cuts it to 3 times 1, which gives
        // 3. The other kinds take the harmonic mean, 1.8, which leans towards the gentler side by
        // itself.
        slopes[i] = kind == 2 ? std::copysign(std::min(std::abs(even), 3 * gentler), even)
                              : 2 * before * after / (before + after);
    }
    // Chosen so that the curve has no bend at its very ends: a first rise of 4 followed by a slope
    // of 2 gives 5.
    slopes.front() = (3 * (values[1] - values[0]) - slopes[1]) / 2;
    slopes.back() = (3 * (values[count - 1] - values[count - 2]) - slopes[count - 2]) / 2;
    return slopes;
}

// Each value gets two points, half a row to either side. Rows 2 and 3 give 1.5, 2.5, 2.5 and 3.5;
// the place that comes twice is the upright edge between the steps.
Curve StepsOf(const PlottedSeries& series, std::size_t first, std::size_t end) {
    Curve curve;
    for (std::size_t row = first; row < end; ++row) {
        const auto place = static_cast<double>(row);
        curve.push_back({place - 0.5, series.Spans[row]});
        curve.push_back({place + 0.5, series.Spans[row]});
    }
    return curve;
}

// A value without neighbours would have none. Where there are others, areas end at the first and
// the last of them.
Curve WithWidth(CurvePoint point, std::size_t rows) {
    // In a chart of 5 rows a lone value in row 0 reaches from 0 to 0.25 and one in row 4 from 3.75
    // to 4. With a single row both limits would leave no width, so there it goes from -0.25 to
    // 0.25.
    constexpr double kHalf = 0.25;
    CurvePoint end = point;
    point.Row -= rows > 1 ? std::min(kHalf, point.Row) : kHalf;
    end.Row += rows > 1 ? std::min(kHalf, static_cast<double>(rows) - 1 - end.Row) : kHalf;
    return {point, end};
}

// Both edges of the run are smoothed with the same settings. They must come out equally long,
// since the curve pairs them by index.
Curve LineOf(const PlottedSeries& series, std::size_t first, std::size_t end,
             const ChartSeries& look, int mostPoints) {
    std::vector<double> from;
    std::vector<double> to;
    for (std::size_t row = first; row < end; ++row) {
        from.push_back(series.Spans[row].From);
        to.push_back(series.Spans[row].To);
    }
    // A negative limit counts as zero, because std::clamp needs its lower bound not to exceed the
    // upper one.
    const int points =
        look.SmoothKind == 0 ? 0 : std::clamp(look.SmoothPoints, 0, std::max(mostPoints, 0));
    from = Smoothed(from, points, look.SmoothKind);
    to = Smoothed(to, points, look.SmoothKind);
    Curve curve;
    for (std::size_t i = 0; i < to.size(); ++i) {
        // With 4 points between values and a run from row 2, the first point after it lies at 2.2
        // and the fifth at row 3. A single value comes back alone and stays on its row.
        const double row = static_cast<double>(first) + static_cast<double>(i) / (points + 1);
        curve.push_back({row, {from[i], to[i]}});
    }
    const bool isBand = series.Figure == SeriesFigure::Area || series.Drawing == SeriesType::Line3D;
    return isBand && curve.size() == 1 ? WithWidth(curve.front(), series.Spans.size()) : curve;
}

}  // namespace

std::vector<PlottedSeries> PlottedSeriesOf(const Chart& chart) {
    std::vector<PlottedSeries> all;
    const std::size_t rows = chart.Data.Values.size();
    int lane = 0;
    for (const SeriesColumns& columns : ColumnsOfSeries(chart)) {
        // This reference holds only until the next emplace_back, which may move the whole vector.
        PlottedSeries& series = all.emplace_back();
        series.Number = static_cast<int>(all.size()) - 1;
        series.Columns = columns;
        series.Drawing = DrawingOf(chart, all.size() - 1);
        // StackFrom counts from 1, and 0 means no stacking. With 2, the first series stands alone
        // in lane 0 and all later ones share lane 1, because a stacked series doesn't move the
        // lane on.
        series.Stacked = chart.StackFrom > 0 && series.Number + 1 >= chart.StackFrom;
        series.Figure = FigureOf(series.Drawing, series.Stacked);
        series.Lane = lane;
        if (!series.Stacked) ++lane;
        for (std::size_t row = 0; row < rows; ++row) {
            series.Spans.push_back(SpanOf(chart, row, series));
        }
    }
    const bool asShares = chart.Axes[Chart::Y].Kind == ChartAxis::Scale::Percent;
    for (std::size_t row = 0; row < rows && chart.StackFrom > 0; ++row)
        Stack(chart, all, row, asShares);
    FindAxes(chart, all);
    LeaveOutOfTens(chart, all);
    return all;
}

// Counts from the highest lane, as stacked series share theirs. No series, no lanes.
int LanesOf(const std::vector<PlottedSeries>& all) {
    int lanes = 0;
    for (const PlottedSeries& series : all) lanes = std::max(lanes, series.Lane + 1);
    return lanes;
}

// Values in rows 0, 1 and 3 with a gap in row 2 give two curves. Steps are never smoothed.
std::vector<Curve> CurvesOf(const PlottedSeries& series, const ChartSeries& look, int mostPoints) {
    const bool steps =
        series.Figure == SeriesFigure::FilledStep || series.Figure == SeriesFigure::StepLine;
    std::vector<Curve> curves;
    const std::vector<ValueSpan>& spans = series.Spans;
    for (std::size_t first = 0; first < spans.size();) {
        std::size_t end = first;
        while (end < spans.size() && !spans[end].IsGap()) ++end;
        if (end > first) {
            curves.push_back(steps ? StepsOf(series, first, end)
                                   : LineOf(series, first, end, look, mostPoints));
        }
        // The row at end is a gap or lies past the last one, so it can be skipped. Gaps in a row
        // just move on without an empty curve.
        first = end + 1;
    }
    return curves;
}

// Gives (values - 1) * (points + 1) + 1 places, for instance 10 for 4 values with 2 points between
// them; LineOf works out its rows from that. Two values have no neighbours to take a slope from
// and are joined by a straight line.
std::vector<double> Smoothed(const std::vector<double>& values, int points, int kind) {
    if (points <= 0 || kind == 0 || values.size() < 3) {
        if (points <= 0 || values.size() < 2) return values;
        kind = 0;
    }
    const std::vector<double> slopes =
        kind == 0 ? std::vector<double>(values.size()) : Slopes(values, kind);
    std::vector<double> curve{values.front()};
    for (std::size_t i = 0; i + 1 < values.size(); ++i) {
        const double rise = values[i + 1] - values[i];
        for (int point = 1; point <= points + 1; ++point) {
            const double t = static_cast<double>(point) / (points + 1);
            if (kind == 0) {
                curve.push_back(values[i] + rise * t);
                continue;
            }
            // Zero at both ends of the stretch, so the slopes bend the curve only in between and
            // it meets each value. With level slopes, a rise of 10 has come 1.5625 after a quarter
            // of the way and 5 at half.
            const double bend = t * (1 - t);
            curve.push_back(values[i] + rise * t * t * (3 - 2 * t) +
                            bend * ((1 - t) * slopes[i] - t * slopes[i + 1]));
        }
    }
    return curve;
}

}  // namespace zintra
