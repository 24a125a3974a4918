// Stands in for the state and local income taxes until they are computed: there are none.
#pragma once

#include "tax/federal_tax.h"
#include "tax/itemized_deductions.h"

namespace zintra {

struct StateYear {
    bool NeedsPasses = false;
};

inline StateYear PrepareStateYear(const YearValues&, TaxRun&) {
    return {};
}
inline void ComputeStateTax(YearValues& year, const StateYear&, const FederalYear&, TaxRun& run,
                            int = 0) {
    DeductExpenses(year, run);
}

}  // namespace zintra
