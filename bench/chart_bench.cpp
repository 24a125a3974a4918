// Redrawing charts while their window changes its size: forty years of ten series.
#include <benchmark/benchmark.h>

#include <QFile>
#include <QGuiApplication>
#include <cmath>

#include "platform/ui/chart_painter.h"
#include "tests/support/folders.h"

namespace zintra {
namespace {

ChartPainter& Painter() {
    static int count = 1;
    static char name[] = "bench";
    static char* arguments[] = {name, nullptr};
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    static const QGuiApplication application(count, arguments);
    static ChartPainter painter = [] {
        QFile looks(QString(ZINQV_PROGRAM_FOLDER) + "/Graphs/looks.tsv");
        if (!looks.open(QIODevice::ReadOnly)) std::abort();
        return ChartPainter(ReadChartLooks(looks.readAll().toStdString()), ZINQV_PROGRAM_FOLDER);
    }();
    return painter;
}

Chart FortyYears(ChartType type) {
    Chart chart;
    chart.Type = type;
    for (int series = 0; series < 10; ++series) {
        chart.Data.Columns.push_back("Series " + std::to_string(series));
    }
    for (int year = 0; year < 40; ++year) {
        chart.Data.Rows.push_back(std::to_string(2020 + year));
        std::vector<double>& values = chart.Data.Values.emplace_back();
        for (int series = 0; series < 10; ++series) {
            values.push_back(100 + 5 * year + 40 * std::sin(0.3 * year + series));
        }
    }
    FitSeriesToData(chart, {{0x1F4E8C, 14, 4}, {0xE8A23A, 16, 5}, {0x5A1E34, 11, 7}});
    return chart;
}

void Redraw(benchmark::State& state, ChartType type, ChartPainter::Quality quality) {
    ChartPainter& painter = Painter();
    const Chart chart = FortyYears(type);
    QImage window(800, 500, QImage::Format_RGB32);
    for (auto _ : state) {
        QPainter paint(&window);
        painter.Paint(paint, chart, window.rect(), 1, quality);
    }
}

constexpr auto kFinal = ChartPainter::Quality::Final;
constexpr auto kDraft = ChartPainter::Quality::Draft;
BENCHMARK_CAPTURE(Redraw, Bars, ChartType::Bar2D, kFinal)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Redraw, Lines, ChartType::Line2D, kFinal)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Redraw, SolidBars, ChartType::Bar3D, kFinal)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Redraw, SolidBarsDraft, ChartType::Bar3D, kDraft)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Redraw, SolidAreasDraft, ChartType::Area3D, kDraft)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Redraw, SurfaceDraft, ChartType::Surface, kDraft)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zintra
