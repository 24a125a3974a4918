/*
 * Gives the series of a chart their first look and shares the columns of its data out among them.
 * Fitting makes one series for each column, yet some types take several columns for a series, so
 * the list can be longer than what `ColumnsOfSeries` finds. How many columns go to a series
 * depends first on the chart's type, then on the drawing that `DrawingOf` settles. Black and white
 * only changes series that are there already, so it belongs after the fitting.
 */
#include "platform/chart/chart.h"

#include <algorithm>

namespace zintra {
namespace {

// XY and polar charts answer `Line3D` although they are flat. Code that must know the difference
// also asks `IsSolid`, as `ShowsAsLine` in chart_drawing.cpp does.
SeriesType UsualDrawing(ChartType type) {
    switch (type) {
        case ChartType::Line3D:
        case ChartType::XY:
        case ChartType::Polar:
            return SeriesType::Line3D;
        case ChartType::Line2D:
            return SeriesType::Line2D;
        case ChartType::Area3D:
            return SeriesType::Area3D;
        case ChartType::Area2D:
            return SeriesType::Area2D;
        case ChartType::Step3D:
            return SeriesType::Step3D;
        case ChartType::Step2D:
            return SeriesType::Step2D;
        case ChartType::Radar:
            return SeriesType::RadarLine;
        case ChartType::HighLow:
            return SeriesType::HighLow;
        case ChartType::Bar2D:
        case ChartType::HorizontalBar2D:
        case ChartType::Combination2D:
        case ChartType::Gantt2D:
            return SeriesType::Bar2D;
        default:
            return SeriesType::Bar3D;
    }
}

// The chart's type goes first: a bubble chart takes three columns even where a series has a
// drawing of its own. The result is at least 1, which keeps the loop in `ColumnsOfSeries` moving.
std::size_t ColumnsTaken(const Chart& chart, std::size_t series) {
    switch (chart.Type) {
        case ChartType::XY:
        case ChartType::Polar:
        case ChartType::Gantt2D:
        case ChartType::Gantt3D:
            return 2;
        case ChartType::Bubble:
            return 3;
        default:
            break;
    }
    switch (DrawingOf(chart, series)) {
        case SeriesType::HighLow:
            return 2;
        case SeriesType::HighLowClose:
        case SeriesType::HighLowCloseRight:
            return 3;
        case SeriesType::OpenHighLowClose:
        case SeriesType::OpenHighLowCloseBars:
            return 4;
        default:
            return 1;
    }
}

}  // namespace

Chart::Chart() {
    Axes[Y2].Visible = false;
    Axes[Y].Line = NoChartPen;
    Axes[Y2].Line = NoChartPen;
}

void FitSeriesToData(Chart& chart, const ChartPalette& palette) {
    // Series that exist already keep their other settings; those behind the last column are
    // dropped.
    chart.Series.resize(chart.Data.Columns.size());
    if (palette.empty()) return;
    for (std::size_t i = 0; i < chart.Series.size(); ++i) {
        // The palette begins again at its end: with 8 entries the ninth series (i = 8) has the
        // colour of the first. An empty one has returned above, as the remainder would divide by
        // zero.
        const ChartPaletteEntry& entry = palette[i % palette.size()];
        chart.Series[i].Color = entry.Color;
        chart.Series[i].OwnMark = entry.Mark;
    }
}

// Call it once for a chart, since line widths are multiplied in place. With an empty palette only
// the flag is set.
void DrawInBlackAndWhite(Chart& chart, const ChartPalette& palette) {
    chart.BlackAndWhite = true;
    const bool lines = chart.Type == ChartType::Line2D || chart.Type == ChartType::Line3D;
    for (std::size_t i = 0; i < chart.Series.size() && !palette.empty(); ++i) {
        ChartSeries& series = chart.Series[i];
        series.Color = 0;
        series.Gain = 0xA0A0A0;
        series.Loss = 0;
        series.ShowMarks = lines;
        // Other lines, such as steps, have no marks to tell them apart. The first keeps its own
        // style; behind the last one they begin again, thicker.
        constexpr int kLineStyles = 8;
        const int place = static_cast<int>(i) % kLineStyles;
        if (!lines && !IsSolid(chart.Type)) {
            // The second series gets style 2 and the eighth style 8. The tenth (i = 9) has place
            // 1, so style 2 again, at twice its width.
            if (place > 0) series.LineStyle = place + 1;
            series.LineWidth *= 1 + static_cast<int>(i) / kLineStyles;
        }
        series.Fill = ChartFill{.Is = ChartFill::Kind::Pattern,
                                .Number = palette[i % palette.size()].Pattern,
                                .First = 0,
                                .Second = 0xFFFFFF};
    }
}

bool IsSolid(ChartType type) {
    switch (type) {
        case ChartType::Bar3D:
        case ChartType::Line3D:
        case ChartType::Area3D:
        case ChartType::Step3D:
        case ChartType::Combination3D:
        case ChartType::HorizontalBar3D:
        case ChartType::ClusteredBar3D:
        case ChartType::Pie3D:
        case ChartType::Doughnut:
        case ChartType::Gantt3D:
        case ChartType::Surface:
            return true;
        default:
            return false;
    }
}

bool IsPie(ChartType type) {
    return type == ChartType::Pie2D || type == ChartType::Pie3D || type == ChartType::Doughnut;
}

// A series number beyond the list is allowed and gets the chart's usual drawing.
SeriesType DrawingOf(const Chart& chart, std::size_t series) {
    if (series < chart.Series.size() && chart.Series[series].Type != SeriesType::AsChart) {
        return chart.Series[series].Type;
    }
    return UsualDrawing(chart.Type);
}

std::string NameOfSeries(const Chart& chart, const SeriesColumns& columns) {
    std::string name = chart.Data.Columns[columns.First];
    if (chart.Type != ChartType::HighLow) return name;
    for (std::size_t i = 1; i < columns.Count; ++i) {
        const std::string& next = chart.Data.Columns[columns.First + i];
        if (!next.empty()) name += ", " + next;
    }
    return name;
}

std::vector<SeriesColumns> ColumnsOfSeries(const Chart& chart) {
    std::vector<SeriesColumns> found;
    const std::size_t columns = chart.Data.Columns.size();
    for (std::size_t first = 0; first < columns;) {
        // The series being measured is the next one to be found, hence `found.size()`. The last
        // may get fewer columns than its type wants: 7 columns of a bubble chart give {0, 3}, {3,
        // 3} and {6, 1}.
        const std::size_t count = std::min(ColumnsTaken(chart, found.size()), columns - first);
        found.push_back({first, count});
        first += count;
    }
    return found;
}

}  // namespace zintra
