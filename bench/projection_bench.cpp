// The sample household from entry to results: the base plan over 99 years, the steps of its
// computation, and a switch of the profile.
#include <benchmark/benchmark.h>

#include "analysis/estate/estate_analysis.h"
#include "consolidation/consolidation.h"
#include "engine/projection.h"
#include "engine/recalc.h"
#include "entry/derivation.h"
#include "entry/household_text.h"
#include "platform/text.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

struct SampleHousehold : TestStation {
    Plan Household{*this};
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
        sample.Results.Forget();
        sample.Results.Recalculate();
        sample.Planner.Status.clear();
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

// Interest on shares that are sold at a gain in every year: the choice to have the gain taxed in
// full is worth nothing with few other deductions, and always pays with many.
void MarginInterest(benchmark::State& state) {
    SampleHousehold sample(99);
    const std::string sets = "135|Broker\n|135|Interest in 2017|8000\n110|Shares\n|110|Gain or "
                             "Loss(-) in 2017|30000\n130|Home\n|130|Tax in 2017|" +
                             std::to_string(state.range(0)) + "\n";
    EnterHousehold(sample.Household, Replace(sets, "|", "\t"));
    for (auto _ : state) {
        sample.Results.Forget();
        sample.Results.Recalculate();
        sample.Planner.Status.clear();
    }
}
BENCHMARK(MarginInterest)->Arg(1)->Arg(6000)->Arg(30000)->Unit(benchmark::kMillisecond);

// Both orders of death in one year.
void Estates(benchmark::State& state) {
    SampleHousehold sample(50);
    const ProjectedDeath death{2040, true, static_cast<WillType>(state.range(0))};
    for (auto _ : state) {
        benchmark::DoNotOptimize(AnalyzeEstates(sample.Household, sample.Results.Results(), death));
    }
}
BENCHMARK(Estates)->DenseRange(0, 3)->Unit(benchmark::kMicrosecond);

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

// A household with as many sets of all kinds, which has to sell and invest all the time.
void SetsOfHousehold(benchmark::State& state) {
    const std::string kinds[] = {
        "26|Savings\n|26|Balance at Start of Plan|25000\n|26|Rate of Return for 2017|2\n",
        "163|Food\n|163|Expenses in 2017|4000\n|163|Expenses in 2018|%2.1\n",
        "36|Fund\n|36|Shares Held at Start of Plan|500\n|36|Price at Start of Plan|60\n"
        "|280|Growth of Price in 2017|4\n|292|How the Amounts Are Given|5\n|292|Amount in 2017|2\n",
        "76|Salary\n|76|Wages in 2017|9000\n|76|Wages in 2018|%3\n|76|Wages in 2060|0\n",
        "40|Cottage\n|40|Value at Start of Plan|250000\n|273|Income or Loss(-) in 2017|-2000\n",
        "53|IRA\n|53|Balance at Start of Plan|30000\n|53|Growth Rate|5\n",
        "45|Home\n|45|Value at Start of Plan|90000\n|64|Amount of the Loan|50000\n"
        "|64|Term: Whole Years|30\n|64|Interest Rate|4\n|64|Year of First Payment|2012\n",
        "71|Insurance\n|71|Death Benefit in 2017|90000\n|167|Premium in 2017|400\n"};
    std::string sets =
        "plan|2017|99\n13|Tax\n|13|Filing Status for 2017|J\n"
        "180|Cash on Hand\n|180|Cash to Keep in 2017|12000\n";
    for (int i = 0; i < state.range(0); ++i) sets += kinds[static_cast<std::size_t>(i) % 8];

    TestStation station;
    Plan household(station);
    EnterHousehold(household, Replace(sets, "|", "\t"));
    Computation results(household);
    for (auto _ : state) {
        results.Forget();
        results.Recalculate();
        station.Planner.Status.clear();
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(SetsOfHousehold)
    ->Arg(50)
    ->Arg(200)
    ->Arg(800)
    ->Complexity(benchmark::oN)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zintra
