// The federal tax of one year and pass: a joint return with wages, interest and gains.
#include <benchmark/benchmark.h>

#include "core/tables/jurisdictions.h"
#include "tax/federal_tax.h"
#include "tax/state_tax.h"
#include "tests/tax/household.h"

namespace zintra {
namespace {

struct JointReturn : Household {
    TaxRun Run{Data};
    YearValues Year;

    explicit JointReturn(int year) {
        Year.Year = year;
        Year.Status = FilingStatus::Joint;
        SetFederalAmounts(Run, year, Year.Status, 0, 4);
        Year[Line::EarnedIncome] = 190000;
        Year[Line::TaxableInterestAndDividends] = 12000;
        Year[Line::QualifiedDividends] = 7000;
        Year[Line::LongTermGain] = 30000;
        Year[Line::Rate25Gain] = 5000;
        Year[Line::NetCapitalGain] = 35000;
        Year[Line::AdjustedGrossIncome] = 262000;
        Year[Line::StandardDeduction] = 12000;
        Year[Line::GrossDeductions] = 41000;
        Year[Line::AllowedDeductions] = 41000;
        Year[Line::CharityDeducted] = 6000;
        Year[Line::HomeMortgageInterest] = 15000;
        Year[Line::PersonalExemptions] = 16200;
        Year[Line::TaxableIncome] = 204800;
    }
};

void FederalTaxOfOnePass(benchmark::State& state) {
    JointReturn household(static_cast<int>(state.range(0)));
    FederalYear federal = PrepareFederalYear(household.Year, household.Run);
    for (auto _ : state) {
        ComputeFederalTax(household.Year, federal, household.Run);
        benchmark::DoNotOptimize(household.Year.Lines.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(FederalTaxOfOnePass)->Arg(1990)->Arg(2012)->Arg(2017)->Arg(2040);

// The same household with children, a student and shares in passive businesses.
void FederalTaxWithDataSets(benchmark::State& state) {
    JointReturn household(2017);
    household.AddChild(1, 2005);
    household.AddChild(2, 2009);
    household.AddStudent(3, 8000, 1);
    for (int business = 4; business < 8; ++business) {
        household.Add(Line::NetInvestmentIncomeNoncash, Line::Business, business, 3000);
        household.SetActivity(business, 4);
        household.Add(Line::BusinessCredit, Line::Business, business, 200);
    }
    FederalYear federal = PrepareFederalYear(household.Year, household.Run);
    for (auto _ : state) {
        ComputeFederalTax(household.Year, federal, household.Run);
        benchmark::DoNotOptimize(household.Year.Lines.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(FederalTaxWithDataSets);

// The state tax of the same household; the argument is the state tax code.
void StateTaxOfOnePass(benchmark::State& state) {
    JointReturn household(2017);
    household.Year[Line::StateTaxCode] = static_cast<double>(state.range(0));
    const FederalYear federal;
    const StateYear home = PrepareStateYear(household.Year, household.Run);
    for (auto _ : state) {
        ComputeStateTax(household.Year, home, federal, household.Run);
        benchmark::DoNotOptimize(household.Year.Lines.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(StateTaxOfOnePass)->Apply([](auto* row) {
    row->Arg(0)->Arg(13);  // none, and New York with the city
    for (const Jurisdiction& state : Jurisdictions()) row->Arg(state.LastCode);
});

void PreparingAYear(benchmark::State& state) {
    JointReturn household(2017);
    for (auto _ : state) {
        benchmark::DoNotOptimize(PrepareFederalYear(household.Year, household.Run));
    }
}
BENCHMARK(PreparingAYear);

}  // namespace
}  // namespace zintra
