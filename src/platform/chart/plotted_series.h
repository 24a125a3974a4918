// The series of a chart that stands on value axes, ready to be placed: stacked, turned into shares
// and rounded where the chart asks for it. Flat and solid charts both draw from this.
#pragma once

#include <cmath>
#include <vector>

#include "platform/chart/chart.h"

namespace zintra {

// From where to where a value reaches: a bar from zero, a stacked one from the one below it.
struct ValueSpan {
    double From = ChartGap;
    double To = ChartGap;
    bool IsGap() const { return std::isnan(To); }
};

enum class SeriesFigure { Area, FilledStep, Bar, HighLow, StepLine, Line };  // in drawing order

struct PlottedSeries {
    int Number = 0;  // from 0
    SeriesType Drawing = SeriesType::AsChart;
    SeriesFigure Figure = SeriesFigure::Bar;
    SeriesColumns Columns{0, 1};
    int Lane = 0;  // series that stand on each other share one
    bool Stacked = false;
    bool OnSecondAxis = false;     // never all of them: the first axis would measure nothing
    std::vector<ValueSpan> Spans;  // by row; from the lowest to the highest price of a day
};

std::vector<PlottedSeries> PlottedSeriesOf(const Chart& chart);
int LanesOf(const std::vector<PlottedSeries>& all);

struct ValueLimits {
    double Lowest = 0;
    double Highest = 0;
    bool Any = false;
    void Include(double value) {
        if (!std::isfinite(value)) return;
        Lowest = Any ? std::fmin(Lowest, value) : value;
        Highest = Any ? std::fmax(Highest, value) : value;
        Any = true;
    }
};

// A place on the line through a series. Rows count from 0 and may be broken: a smoothed line has
// points between them, a step begins half a row before its value.
struct CurvePoint {
    double Row;
    ValueSpan Span;
};
using Curve = std::vector<CurvePoint>;
// One curve for each run of values without a gap. Smoothed lines get no more places between two
// values than can be seen.
std::vector<Curve> CurvesOf(const PlottedSeries& series, const ChartSeries& look,
                            int mostPoints = 100);

// So many points between two values. The curve passes through all of them and never leaves the
// range of its two neighbours, or a chart would show money that isn't there.
std::vector<double> Smoothed(const std::vector<double>& values, int points, int kind);

}  // namespace zintra
