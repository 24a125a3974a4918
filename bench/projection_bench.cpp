// The sample household from entry to results: the base plan over 99 years, the steps of its
// computation, and a switch of the profile.
#include <benchmark/benchmark.h>

#include "consolidation/consolidation.h"
#include "engine/projection.h"
#include "engine/recalc.h"
#include "entry/derivation.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

struct SampleHousehold : TestStation {
    Plan Household{Home};
    Computation Results{Household};

    explicit SampleHousehold(int years) {
        MakeSampleHousehold(Household);
        Household.ResizePlanYears(years);
        Results.Recalculate();
    }
};

void BasePlan(benchmark::State& state) {
    SampleHousehold sample(99);
    for (auto _ : state) {
        sample.Results.RecalcNeeded = true;
        sample.Results.Recalculate();
    }
}
BENCHMARK(BasePlan)->Unit(benchmark::kMillisecond);

void YearsOfBasePlan(benchmark::State& state) {
    SampleHousehold sample(99);
    ComputationResults results;
    const SocialSecurityResults benefits =
        ComputeSocialSecurity(sample.Household, true, {YearlyAmounts(100), YearlyAmounts(100)});
    for (auto _ : state) {
        Projection(sample.Household, benefits, results).RunProjection(99);
    }
}
BENCHMARK(YearsOfBasePlan)->Unit(benchmark::kMillisecond);

void Consolidation(benchmark::State& state) {
    SampleHousehold sample(99);
    for (auto _ : state) {
        DerivePlanInputs(sample.Household);
        ConsolidationRun(sample.Household).ReconsolidateAllSets();
    }
}
BENCHMARK(Consolidation)->Unit(benchmark::kMillisecond);

void SwitchToProfile(benchmark::State& state) {
    SampleHousehold sample(50);
    for (auto _ : state) sample.Results.SelectAlternative(static_cast<int>(state.range(0)));
    state.SetLabel(std::to_string(state.range(0)));
}
BENCHMARK(SwitchToProfile)->DenseRange(0, 5)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zintra
