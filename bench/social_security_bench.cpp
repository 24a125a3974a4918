// The benefits of a couple with a child over a plan of 99 years.
#include <benchmark/benchmark.h>

#include "engine/social_security.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

void SocialSecurityOfACouple(benchmark::State& state) {
    TestStation station;
    Plan plan(station);
    MakeSampleHousehold(plan);
    plan.ResizePlanYears(99);
    std::array<YearlyAmounts, PersonCount> earned;
    earned.fill(YearlyAmounts(static_cast<std::size_t>(plan.LastYearIndex() + 1), 90000));
    for (auto _ : state) {
        benchmark::DoNotOptimize(ComputeSocialSecurity(plan, true, earned).Household.back());
    }
}
BENCHMARK(SocialSecurityOfACouple)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zintra
