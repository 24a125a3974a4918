// What the tax computation of one projection carries from year to year, beside the lines.
//
// A new projection, another plan or another profile starts with a new one.
#pragma once

#include "core/plan.h"
#include "core/state_inputs.h"
#include "tax/federal_amounts.h"
#include "tax/federal_carryover.h"
#include "tax/rate_tables.h"
#include "tax/state_carryover.h"

namespace zintra {

// Which deduction the returns of a year take.
enum class DeductionKind { Larger, Standard, Itemized };

struct TaxRun {
    explicit TaxRun(Plan& plan)
        : Household(plan), StateInputs(plan), Rates(plan), Carryover(plan) {}

    Plan& Household;  // its data sets, for steps that look at single sets
    const StateInputYears StateInputs;
    RateTables Rates;
    FederalYearAmounts Federal;  // of the year being computed
    FederalCarryover Carryover;  // from the year before it
    StateCarryover State;        // the same of the state's return
    StateCarryover NextState;    // what the last pass leaves for the next year
    GiftCarryover Gifts{};       // the same of gifts to charity
    GiftCarryover NextGifts{};
    // Of the pass. Anything but the larger one is for states whose return has to take the same kind
    // as the federal one.
    DeductionKind Deduction = DeductionKind::Larger;
    bool AgiWarningMuted = false;  // the planner has seen enough of it
    int AgiWarnedIn = 0;           // last year of a warning: its further runs don't repeat it
};

}  // namespace zintra
