// Graduated tax schedules: the rate files, and the brackets of one filing status and year.
//
// A tax type is the number of a schedule in the rate files. A projection run keeps one
// RateTables; each schedule is read once, and its brackets are prepared once for each year and
// status, so that a pass of a year only looks them up.
#pragma once

#include <memory>
#include <span>
#include <string>

#include "core/plan.h"
#include "core/tables/brackets.h"
#include "tax/year_values.h"

namespace zintra {

namespace TaxType {
inline constexpr int IncomeTax = 1;
inline constexpr int TenYearAveraging = 2;
inline constexpr int MinimumTaxRates = 4;
inline constexpr int MinimumTaxExemption = 6;
}  // namespace TaxType

// Which rate files of the planner the plan uses, and when they were written: another text when one
// of them has changed.
std::string StateOfOwnRateFiles(const Plan& plan);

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

}  // namespace zintra
