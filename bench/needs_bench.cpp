// The capital needs analysis over 99 years, of a household that falls short and needs all answers.
#include <benchmark/benchmark.h>

#include "analysis/needs/capital_needs.h"
#include "engine/recalc.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

void AnalyzeLongPlan(benchmark::State& state) {
    TestStation station;
    Plan plan(station);
    MakeSampleHousehold(plan);
    plan.ResizePlanYears(99);
    Computation(plan).Recalculate();
    constexpr int kReserve = 10;
    plan.SetLineValue(Line::MiscPlanningInfo, kReserve, 5e7);
    const NeedsRules rules(station.Disk.ReadProgramFile("KT41.QVN"),
                           station.Disk.ReadProgramFile("KT43.QVN"));
    for (auto _ : state) benchmark::DoNotOptimize(AnalyzeCapitalNeeds(plan, rules, 99));
}
BENCHMARK(AnalyzeLongPlan)->Unit(benchmark::kMillisecond);

// What a report waits for: every recommended amount, proved by running the plan with the money in
// it.
void ProvedAdvice(benchmark::State& state) {
    TestStation station;
    Plan plan(station);
    MakeSampleHousehold(plan);
    Computation computation(plan);
    computation.SelectAlternative(static_cast<int>(state.range(0)));
    constexpr int kReserve = 10;
    plan.SetLineValue(Line::MiscPlanningInfo, kReserve, 5e6);
    ComputationResults& results = computation.Results();
    for (auto _ : state) {
        results.Table(ResultTable::AdvisedNeeds, 0) = {};
        benchmark::DoNotOptimize(AdviceOf(plan, results));
    }
}
BENCHMARK(ProvedAdvice)
    ->DenseRange(Profile::Retirement, Profile::SpouseDisability)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zintra
