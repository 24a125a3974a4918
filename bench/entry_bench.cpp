// Entering, deriving and re-evaluating in a plan of 200 sets and 99 years.
#include <benchmark/benchmark.h>

#include "core/tables/window_layouts.h"
#include "entry/derivation.h"
#include "entry/evaluation.h"
#include "entry/reevaluation.h"
#include "start_computation.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

struct LargePlan : TestStation {
    Plan Household{*this};

    LargePlan() {
        MakeSampleHousehold(Household);
        Household.ResizePlanYears(99);
        for (int i = 0; i < 160; ++i) {
            LoadedSet set(Household);
            set.Open(Line::Food + i % 3, 0);
            EnterItemText(set, 0, 1, i % 8 == 0 ? "?76*0.01" : "1000");
            EnterItemText(set, 0, 2, i % 8 == 0 ? "?76*0.01+%2" : "%2");
            set.StoreItems(true);
        }
        DerivePlanInputs(Household);
    }
};

void DerivingPlanInputs(benchmark::State& state) {
    LargePlan plan;
    for (auto _ : state) DerivePlanInputs(plan.Household);
}
BENCHMARK(DerivingPlanInputs)->Unit(benchmark::kMicrosecond);

// "%3" at the first year, computed for all 99.
void EnteringAYearlyText(benchmark::State& state) {
    LargePlan plan;
    LoadedSet set(plan.Household);
    set.Open(Line::ClientWages, 0);
    EnterItemText(set, 0, 1, "50000");
    for (auto _ : state) benchmark::DoNotOptimize(EnterItemText(set, 0, 2, "%3"));
}
BENCHMARK(EnteringAYearlyText)->Unit(benchmark::kMicrosecond);

// As a projection does it: 21 referring items, their texts taken apart once.
void ReevaluatingEntries(benchmark::State& state) {
    LargePlan plan;
    ReferringEntries entries(plan.Household);
    for (auto _ : state) benchmark::DoNotOptimize(entries.Reevaluate());
}
BENCHMARK(ReevaluatingEntries)->Unit(benchmark::kMicrosecond);

void ReevaluatingOneYear(benchmark::State& state) {
    LargePlan plan;
    ReferringEntries entries(plan.Household);
    for (auto _ : state) benchmark::DoNotOptimize(entries.Reevaluate(50, 50));
}
BENCHMARK(ReevaluatingOneYear)->Unit(benchmark::kMicrosecond);

void FindingReferringEntries(benchmark::State& state) {
    LargePlan plan;
    for (auto _ : state) benchmark::DoNotOptimize(ReferringEntries(plan.Household));
}
BENCHMARK(FindingReferringEntries)->Unit(benchmark::kMicrosecond);

void EnteringTheSampleHousehold(benchmark::State& state) {
    TestStation station;
    Plan plan(station);
    for (auto _ : state) MakeSampleHousehold(plan);
}
BENCHMARK(EnteringTheSampleHousehold)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zintra
