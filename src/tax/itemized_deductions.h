// Itemized deductions of a projection year: Schedule A with its limits.
//
// Taxes are deducted last, since the state tax of the year needs the other deductions first:
// DeductExpenses, then the state and local taxes, then DeductTaxes and ChooseDeduction.
#pragma once

#include "tax/tax_run.h"

namespace zintra {

// Medical, charity, casualty, interest and miscellaneous deductions, and their sum (line 375).
void DeductExpenses(YearValues& year, TaxRun& run);

// Property, sales, state and local taxes: adds line 483 to the deductions. The taxes of the year
// itself stand on lines 641 to 643.
void DeductTaxes(YearValues& year);

// Reduces the deductions of a high income (line 555) and takes them or the standard deduction (line
// 377): the larger of both, unless the run says which.
void ChooseDeduction(YearValues& year, const TaxRun& run);

// Last year's state and local tax refunds, and what of them counts as income this year: the
// worksheet of Form 1040. What had lowered no tax isn't taxed when it comes back.
double StateTaxRefund(const YearValues& year);
double TaxableStateTaxRefund(const YearValues& year);

struct CharityDeduction {
    CharityGroups Deducted{};
    double Total() const { return Deducted[0] + Deducted[1] + Deducted[2]; }
};
CharityDeduction LimitCharity(const CharityGroups& gifts, double income);
// What is left of gifts after a year's deduction, which takes those of the year itself first and
// then the oldest ones.
GiftCarryover GiftsLeft(const CharityGroups& ofYear, GiftCarryover earlier, CharityGroups deducted);

// Reduction by 3 % of the income above a threshold, at most 80 % of `reducible`.
double HighIncomeReduction(double reducible, double income, double threshold, double shareInForce);

}  // namespace zintra
