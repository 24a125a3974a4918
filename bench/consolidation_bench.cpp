// Deriving and consolidating a household of 200 sets over 99 years, as every computation does
// first.
#include <benchmark/benchmark.h>

#include "consolidation/consolidation.h"
#include "entry/derivation.h"
#include "entry/household_text.h"
#include "platform/text.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

struct KindOfSet {
    const char* Name;
    int Count;
    const char* Entries;  // "|" for the tabs
};

constexpr KindOfSet kSets[] = {
    {"accounts", 40,
     "26|Savings\n|26|Balance at Start of Plan|25000\n|26|Rate of Return for 2017|2.5\n"
     "|157|Deposits in 2017|1200\n|288|Withdrawal in 2030|900\n|300|Owner (Code)|2\n"},
    {"loans", 20,
     "66|Credit Line\n|66|Balance at Start of Plan|8000\n|66|Interest Rate for 2017|9\n"
     "|254|Repaid in 2017|400\n"},
    {"mortgages", 10,
     "64|Mortgage\n|64|Amount of the Loan|300000\n|64|Term: Whole Years|30\n"
     "|64|Interest Rate|4\n|64|Year of First Payment|2016\n"},
    {"rental homes", 10,
     "40|Cottage\n|40|Value at Start of Plan|250000\n|40|Value at End of 2017|%2\n"
     "|67|Amount of the Loan|150000\n|67|Term: Whole Years|30\n|67|Interest Rate|4.5\n"
     "|289|Received in 2017|18000\n|273|Income or Loss(-) in 2017|18000\n"
     "|268|Cost of the Asset|200000\n|268|Depreciation Method (Code)|18\n"
     "|268|Year of Sale|2060\n|268|Net Sale Price|500000\n|275|Expenses in 2017|4000\n"},
    {"wages", 20, "76|Salary\n|76|Wages in 2017|50000\n|76|Wages in 2018|%3\n"},
    {"insurance", 20, "71|Policy\n|71|Death Benefit in 2017|250000\n|167|Premium in 2017|1200\n"},
    {"IRAs", 10,
     "53|IRA\n|53|Balance at Start of Plan|50000\n|53|Growth Rate|5\n"
     "|53|Contribution % of Earnings|100\n|53|First Contribution Year|2017\n"
     "|53|First Withdrawal Year|2045\n|53|Withdrawal Code|8\n|53|Amount for the Code|9000\n"
     "|300|Kind of Account (Code)|12\n"},
    {"401(k) plans", 10,
     "55|Savings\n|55|Balance at Start of Plan|50000\n|55|Growth Rate|5\n"
     "|55|Company Contribution %|-50\n|55|Employee Contribution %|8\n"
     "|55|Part of Own Share Deductible|100\n|55|First Withdrawal Year|2045\n"
     "|55|Withdrawal Code|7\n|300|Kind of Plan or Dollar Limit|13\n"},
    {"expenses", 60, "163|Food\n|163|Expenses in 2017|4000\n|163|Expenses in 2018|%2.1\n"}};

struct LargeHousehold : TestStation {
    Plan Household{*this};

    explicit LargeHousehold(const std::string& kind = "") {
        std::string sets = "plan|2017|99\n13|Tax\n|13|Filing Status for 2017|J\n";
        for (const KindOfSet& set : kSets) {
            if (!kind.empty() && kind != set.Name) continue;
            for (int i = 0; i < set.Count; ++i) sets += set.Entries;
        }
        EnterHousehold(Household, Replace(sets, "|", "\t"));
    }
};

void ConsolidateAll(benchmark::State& state, const std::string& kind) {
    LargeHousehold household(kind);
    for (auto _ : state) {
        DerivePlanInputs(household.Household);
        ConsolidationRun(household.Household).ReconsolidateAllSets();
    }
}

void DeriveAndConsolidate(benchmark::State& state) {
    ConsolidateAll(state, "");
}
BENCHMARK(DeriveAndConsolidate)->Unit(benchmark::kMillisecond);

void ConsolidateOneKind(benchmark::State& state) {
    const KindOfSet& set = kSets[state.range(0)];
    state.SetLabel(std::to_string(set.Count) + " " + set.Name);
    ConsolidateAll(state, set.Name);
}
BENCHMARK(ConsolidateOneKind)->DenseRange(0, std::size(kSets) - 1)->Unit(benchmark::kMicrosecond);

void Derive(benchmark::State& state) {
    LargeHousehold household;
    for (auto _ : state) DerivePlanInputs(household.Household);
}
BENCHMARK(Derive)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zintra
