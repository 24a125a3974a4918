#include <benchmark/benchmark.h>

#include "core/loaded_set.h"
#include "core/plan.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

// Accounts with all their items and results, as a plan of that many sets holds them.
void AddAccounts(Plan& plan, int count) {
    LoadedSet set(plan);
    for (int dsi = 1; dsi <= count; ++dsi) {
        set.Open(Line::BankAccounts + dsi % 7, dsi);
        set.ItemValues.Fill(dsi);
        set.ConsolidatedValues.Fill(dsi);
        set.StoreItems(true);
        set.StoreResults(true);
    }
}

void ReadSummedLines(benchmark::State& state) {
    TestStation station;
    Plan plan(station);
    AddAccounts(plan, 50);
    constexpr int kReads = 1'000'000;
    for (auto _ : state) {
        double total = 0;
        for (int read = 0; read < kReads; ++read) {
            total += plan.GetLineValue(1 + read % (InputLineCount - 1), read % 100);
        }
        benchmark::DoNotOptimize(total);
    }
    state.SetItemsProcessed(state.iterations() * kReads);
}
BENCHMARK(ReadSummedLines)->Unit(benchmark::kMillisecond);

// The lines of each set in turn, as a consolidation of all sets looks them up.
void FindSetLines(benchmark::State& state) {
    TestStation station;
    Plan plan(station);
    const int sets = static_cast<int>(state.range(0));
    AddAccounts(plan, sets);
    constexpr int kLines[] = {
        Line::BankAccounts,    Line::SalesAndWithdrawals,       Line::Characteristics,
        Line::EarningsEntered, Line::CashManagementWithdrawals, Line::Food};
    for (auto _ : state) {
        for (int dsi = 1; dsi <= sets; ++dsi) {
            for (const int line : kLines) benchmark::DoNotOptimize(plan.FindSetLine(line, dsi));
        }
    }
    state.SetItemsProcessed(state.iterations() * sets * static_cast<int>(std::size(kLines)));
}
BENCHMARK(FindSetLines)->Arg(50)->Arg(3'200);

void OpenAndStoreSet(benchmark::State& state) {
    TestStation station;
    Plan plan(station);
    AddAccounts(plan, 50);
    LoadedSet set(plan);
    int dsi = 1;
    for (auto _ : state) {
        set.Open(Line::BankAccounts + dsi % 7, dsi);
        set.StoreResults(set.StoreItems(true));
        dsi = dsi % 50 + 1;
    }
}
BENCHMARK(OpenAndStoreSet)->Unit(benchmark::kMicrosecond);

void SwitchProfile(benchmark::State& state) {
    TestStation station;
    Plan plan(station);
    AddAccounts(plan, static_cast<int>(state.range(0)));
    plan.CopyCommonData(Profile::Retirement);  // the first time takes the memory for the copies
    for (auto _ : state) plan.CopyCommonData(Profile::Retirement);
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(SwitchProfile)->Arg(50)->Arg(3'200)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zintra
