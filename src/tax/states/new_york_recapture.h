// New York's tax benefit recapture: households with high incomes lose the benefit of the lower
// rates. Tax computation worksheets of Form IT-201.
#pragma once

#include <span>

#include "core/tables/year_tables.h"
#include "tax/year_values.h"

namespace zintra {

// What is added to the tax by the schedule, by the table new-york-recapture.
double TaxBenefitRecapture(std::span<const BracketRecord> schedule, double taxableIncome,
                           double adjustedGrossIncome, FilingStatus status, const LawTable& law);

}  // namespace zintra
