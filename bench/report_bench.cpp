// Each financial report of the sample household, with all of its fifty years: its text alone, and
// with the workbook that a window shows.
#include <benchmark/benchmark.h>

#include "engine/recalc.h"
#include "reports/report_book.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

void ReportTextOfASample(benchmark::State& state) {
    TestStation home;
    Plan plan(home.Home);
    MakeSampleHousehold(plan);
    Computation computation(plan);
    computation.Recalculate();
    for (auto _ : state) {
        benchmark::DoNotOptimize(
            ProduceReport(plan, computation.Results(),
                          {ReportKind::FinancialProfile, static_cast<int>(state.range(0))}));
    }
}
BENCHMARK(ReportTextOfASample)->DenseRange(1, 7)->Unit(benchmark::kMillisecond);

void ReportBookOfASample(benchmark::State& state) {
    TestStation home;
    Plan plan(home.Home);
    MakeSampleHousehold(plan);
    Computation computation(plan);
    computation.Recalculate();
    for (auto _ : state) {
        benchmark::DoNotOptimize(
            LoadReportBook(plan, computation.Results(),
                           {ReportKind::FinancialProfile, static_cast<int>(state.range(0))}));
    }
}
BENCHMARK(ReportBookOfASample)->DenseRange(1, 7)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zintra
