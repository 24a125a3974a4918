// The income side of one run of a year, for a household with forty data sets.
#include <benchmark/benchmark.h>

#include "tax/agi.h"
#include "tax/itemized_deductions.h"
#include "tests/tax/return_fixture.h"

namespace zintra {
namespace {

void AddDataSets(ReturnFixture& home) {
    for (int dsi = 1; dsi <= 40; dsi += 4) {
        home.Set(dsi, Line::StocksMutualFunds, Line::StateTaxFreeInterestCash, 1, 100);
        home.Set(dsi, Line::StocksMutualFunds, Line::QualifiedDividendsCash, 1, 500);
        home.Set(dsi + 1, Line::HomeMortgage, Line::HomeMortgageBalance, 1, 200000);
        home.Set(dsi + 1, Line::HomeMortgage, Line::HomeMortgageInterest, 1, 8000);
        home.Set(dsi + 2, Line::AmortizedLoans, Line::PersonalInterestExpense, 1, 900);
        home.Set(dsi + 3, Line::LongTermCare, Line::LongTermCare, 1, 0);
        home.Set(dsi + 3, Line::LongTermCare, Line::MedicalPremium, 1, 2000);
        for (int set = dsi; set < dsi + 4; ++set) {
            home.Set(set, Line::BankAccounts, Line::Characteristics, 0, 8);
        }
    }
}

void IncomeAndDeductionsOfAYear(benchmark::State& state) {
    ReturnFixture home;
    home.Born(1960, 1962);
    AddDataSets(home);
    const PayrollTaxTable table(home.Station.Disk.ReadProgramFile("KTTXTB91.QVN"));
    const PassiveActivityTotals passive;
    std::array<IraContribution, 2> accounts{
        {{11, Person::Client, 6500}, {6, Person::Spouse, 5500}}};
    SetFederalAmounts(home.Run, 2017, FilingStatus::Joint, 0, 2);
    YearValues year = home.Year(2017, FilingStatus::Joint,
                                {{Line::ClientWages, 90000}, {Line::SpouseBusinessIncome, 40000}});
    for (auto _ : state) {
        ComputeAGI(year, home.Run,
                   {.PayrollTaxes = table,
                    .Passive = passive,
                    .IraLimit = 5500,
                    .IraCatchUp = 1000,
                    .IraContributions = accounts});
        DeductExpenses(year, home.Run);
        DeductTaxes(year);
        ChooseDeduction(year, home.Run);
        benchmark::DoNotOptimize(year[Line::AllowedDeductions]);
    }
}
BENCHMARK(IncomeAndDeductionsOfAYear);

}  // namespace
}  // namespace zintra
