// Graduated tax schedules: the rate files, and the brackets of one filing status and year.
//
// A tax type is the number of a schedule in the rate files. A projection run keeps one
// RateTables; each schedule is read once, and its brackets are prepared once for each year and
// status, so that a pass of a year only looks them up.
#pragma once

#include <memory>
#include <span>

#include "core/plan.h"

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

class RateTables {
  public:
    explicit RateTables(Plan& plan);
    ~RateTables();

    // The brackets of a tax type for a column (1 single, 2 joint, 3 head of household, 4 married
    // separate; other tables have their own) in a year. `userFile` is the entry of line 231 that
    // may name a rate file of the plan's own, 0 for none. Valid as long as this object.
    std::span<const BracketRecord> Brackets(int taxType, int column, int year, int userFile = 0);

  private:
    struct Cache;
    std::unique_ptr<Cache> cache_;
};

// Whether the schedules of the years up to 2000 serve this year.
constexpr bool Pre2001RateTable(int year) {
    return year <= 2000;
}

}  // namespace zintra
