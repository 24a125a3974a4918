// The whole federal return of a projection year: the steps of Form 1040 in their order.
//
// Federal and state tax feed each other, so the projection computes them in passes:
//
//     StartFederalYear(run, year);                                  // once a year
//     FederalYear federal = StartFederalReturn(year, run, inputs);  // in every run of the year
//     ComputeStateTax(year, state, federal, run, pass);             // in every pass (state_tax.h)
//     FinishFederalReturn(year, federal, run);
//
// and hands federal.Next on to the next year when the year is settled.
#pragma once

#include <array>

#include "tax/federal_tax.h"

namespace zintra {

struct FederalReturnInputs {
    AgiInputs Income;
    double InvestmentGains = 0;  // gains that count as investment income for the minimum tax
    std::array<bool, PersonCount> Alive{true, true};
};

// From the household's income to the adjusted gross income and the earned income credit.
FederalYear StartFederalReturn(YearValues& year, TaxRun& run, const FederalReturnInputs& inputs);

// From the deductions to the total tax and its payments. The state and local taxes deducted stand
// on lines 641 to 643.
void FinishFederalReturn(YearValues& year, FederalYear& federal, TaxRun& run);

}  // namespace zintra
