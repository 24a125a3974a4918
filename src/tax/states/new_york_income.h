// New York adjusted gross income, and the part of a nonresident's income that comes from New York.
#pragma once

#include "tax/state_return.h"
#include "tax/states/new_york_lines.h"

namespace zintra {

// Form IT-201 up to New York adjusted gross income.
void ComputeNewYorkIncome(StateReturn& state);

// The New York State column of Form IT-203, as the federal return counts the income.
// `lumpSumGain` is the capital gain of lump sums that has no tax of its own.
void ComputeNewYorkSourceIncome(StateReturn& state, const Residence& home, double lumpSumGain);

}  // namespace zintra
