// Graduated taxes: the tax of an amount by brackets or by a table of thresholds.
#pragma once

#include <span>
#include <vector>

namespace zintra {

// Bracket 0 of a federal schedule is the income that is free of tax (0 from 1987 on), bracket 1
// its first rate. "Tax" of the minimum tax exemption means the
// exemption that an income gets.
struct BracketRecord {
    double UpperLimit = 0;  // covers amounts below it
    double BaseTax = 0;     // tax on the amount up to LowerLimit
    double Rate = 0;        // percent above LowerLimit
    double LowerLimit = 0;
};

struct BracketTax {
    double Tax = 0;
    int Bracket = 0;
};
// The tax of an amount in the first bracket whose upper limit exceeds it, or in the last one.
BracketTax TaxFromBrackets(double amount, std::span<const BracketRecord> brackets);
// Sets the base tax of every bracket from the brackets below it.
void ComputeBracketBases(std::span<BracketRecord> brackets);

// A table of thresholds in which each row's rate holds up to the threshold of the next one. The
// last row only ends the table: an amount above its threshold isn't taxed beyond it.
struct RateStep {
    double Over = 0;
    double Rate = 0;  // percent
};
BracketTax TaxFromBracketTable(double amount, std::span<const RateStep> table);

}  // namespace zintra
