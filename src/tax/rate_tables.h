// Graduated tax schedules: the rate files, and the brackets of one filing status and year.
//
// A tax type is the number of a schedule in the rate files. A projection run keeps one
// RateTables; each schedule is read once, and its brackets are prepared once for each year and
// status, so that a pass of a year only looks them up.
#pragma once

#include <memory>
#include <span>

#include "core/plan.h"
#include "tax/year_values.h"

namespace zintra {

namespace TaxType {
inline constexpr int IncomeTax = 1;
inline constexpr int TenYearAveraging = 2;
inline constexpr int MinimumTaxRates = 4;
inline constexpr int MinimumTaxExemption = 6;
inline constexpr int EarnedIncomeCredit = 21;
inline constexpr int SouthCarolina = 161;
inline constexpr int Delaware = 171;
inline constexpr int Nebraska = 271;
inline constexpr int NebraskaAdditional = 272;
inline constexpr int RhodeIsland = 291;
inline constexpr int NewJersey = 341;
}  // namespace TaxType

// Bracket 0 of a federal schedule is the income that is free of tax (0 from 1987 on), bracket 1
// its first rate. "Tax" of the minimum tax exemption and of the earned income credit means the
// exemption or credit that an income gets.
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

class RateTables {
  public:
    explicit RateTables(Plan& plan);
    ~RateTables();

    // The schedule of a tax type for a filing status and year; no tax for status None. Valid as
    // long as this object. The plan may name rate files of its own for the income tax and the
    // minimum tax.
    std::span<const BracketRecord> Brackets(int taxType, FilingStatus status, int year);
    // The same by the column of the table, for schedules that don't go by filing status.
    std::span<const BracketRecord> Brackets(int taxType, int column, int year);

  private:
    struct Cache;
    std::unique_ptr<Cache> cache_;
};

// Whether the schedules of the years up to 2000 serve this year.
constexpr bool Pre2001RateTable(int year) {
    return year <= 2000;
}

}  // namespace zintra
