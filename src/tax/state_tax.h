// State and local income tax of a projection year, and how it is paid.
//
// A year is prepared once, and computed in each pass, before the federal tax:
//
//     const StateYear state = PrepareStateYear(year, run);  // after StartFederalYear
//     ComputeStateTax(year, state, federal, run, pass);     // in every pass
//     FinishFederalReturn(year, federal, run);
//     run.State = run.NextState;                // once the year is settled
//
// A year is computed in one pass, number 0, unless state.NeedsPasses says that its state and
// federal tax depend on each other: then its passes count from 1, until the tax paid (lines 413 and
// 414) settles.
#pragma once

#include <optional>
#include <string_view>

#include "tax/federal_tax.h"
#include "tax/state_return.h"
#include "tax/tax_formula.h"
#include "tax/tax_run.h"

namespace zintra {

struct StateYear {
    void (*Procedure)(StateReturn& state) = nullptr;
    std::optional<TaxFormula> StateFormula;
    std::optional<TaxFormula> LocalFormula;
    bool NeedsPasses = false;
    bool DeductsAsFederal = false;  // both returns have to take the same kind of deduction
};

// Reads the year's state tax code and formulas. A code that no state has and a formula that can't
// be read count as no tax: the planner is told once, as long as the plan is open. The filing status
// None switches off all of them, and leaves only taxes that are entered as amounts.
StateYear PrepareStateYear(const YearValues& year, TaxRun& run);

// Computes the itemized deductions before taxes, the state and local tax (lines 456 to 458), what
// is paid of it within the year, and what the federal return deducts (lines 641 to 643).
void ComputeStateTax(YearValues& year, const StateYear& state, const FederalYear& federal,
                     TaxRun& run, int pass = 0);

// The part of ComputeStateTax that follows the tax. Line 18 holds the share paid within the year in
// percent, an amount paid with a minus sign, or -1 to pay what last year's tax was.
void PayStateTax(YearValues& year);

}  // namespace zintra
