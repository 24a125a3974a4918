// New York's tax benefit recapture: households with high incomes lose the benefit of the lower
// rates. Tax computation worksheets of Form IT-201.
#pragma once

#include <span>

#include "core/brackets.h"
#include "tax/year_values.h"

namespace zintra {

// What is added to the tax by the schedule; from 1991 on.
double TaxBenefitRecapture(std::span<const BracketRecord> schedule, double taxableIncome,
                           double adjustedGrossIncome, FilingStatus status, int year);

}  // namespace zintra
