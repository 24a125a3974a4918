// The planner's own formulas for state and local income taxes that no built-in computation covers:
// an amount, a letter for the income that is taxed, and a rate in percent.
//
//     X5        5 % of the adjusted gross income
//     2000Y5    5 % of the income after deductions and 2,000
//     150Z1     150 and 1 % of the income after deductions
//     150.5U2   150 and 2 % of the income that is left when half of the federal tax is paid, too
#pragma once

#include <optional>
#include <string_view>

namespace zintra {

struct StateReturn;

struct TaxFormula {
    enum class Income { Gross, AfterDeductions, StateAfterDeductions };

    Income Base = Income::Gross;
    double AddedIncome = 0;
    double FixedTax = 0;
    double FederalTaxShare = 0;  // taken off the income
    double Rate = 0;             // as a fraction

    // The tax of the year before rounding; may be negative.
    double Tax(const StateReturn& state) const;
};

// Whether an entry is meant as a formula: any other one is the tax itself.
bool IsTaxFormula(std::string_view entry);
// Nothing when the text can't be read as a whole.
std::optional<TaxFormula> ReadTaxFormula(std::string_view entry);

}  // namespace zintra
