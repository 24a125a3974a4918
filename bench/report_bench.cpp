// The text of each financial report of the sample household, with all of its fifty years.
#include <benchmark/benchmark.h>

#include "engine/recalc.h"
#include "reports/report_run.h"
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

}  // namespace
}  // namespace zintra
