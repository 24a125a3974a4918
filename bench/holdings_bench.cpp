// Consolidating 200 holdings of shares or bonds over 99 years.
#include <benchmark/benchmark.h>

#include "consolidation/consolidation.h"
#include "entry/derivation.h"
#include "entry/household_text.h"
#include "platform/text.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

// Bought, reinvested and sold every year: a hundred lots and more.
constexpr const char* kFund =
    "36|Fund\n|36|Shares Held at Start of Plan|1000\n|36|Price at Start of Plan|10\n"
    "|280|Growth of Price in 2017|5\n|290|Shares Bought in 2017|-1000\n"
    "|292|How the Amounts Are Given|5\n|292|Amount in 2017|2\n|288|Shares Sold in 2017|-900\n";
constexpr const char* kBond =
    "35|Bonds\n|35|Number of Bonds|50\n|35|Purchase Price (% of Face)|104\n|35|Coupon Rate|5\n"
    "|35|Maturity Date|11/15/2115\n|258|Premium Method (Code)|1\n";

void Consolidate(benchmark::State& state, const char* set) {
    TestStation station;
    Plan plan(station);
    std::string sets = "plan|2017|99\n";
    for (int i = 0; i < 200; ++i) sets += set;
    EnterHousehold(plan, Replace(sets, "|", "\t"));
    for (auto _ : state) {
        DerivePlanInputs(plan);
        ConsolidationRun(plan).ReconsolidateAllSets();
    }
}
BENCHMARK_CAPTURE(Consolidate, Funds, kFund)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Consolidate, Bonds, kBond)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zintra
