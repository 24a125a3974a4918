// The figures of one projection year while its taxes are computed.
//
// Every step of a tax computation reads and writes the year's lines here; the projection fills
// them from the plan before the year and stores them back after it. No step keeps a value from
// another year, pass or plan: what lasts for a whole projection lies in TaxRun.
#pragma once

#include <array>
#include <span>

#include "core/filing_status.h"
#include "core/line.h"
#include "core/plan.h"
#include "core/tables/set_types.h"

namespace zintra {

struct YearValues {
    int YearIndex = 1;  // 1 is the first plan year
    int Year = 0;       // calendar year
    FilingStatus Status = FilingStatus::Single;

    std::array<double, LineCount> Lines{};
    // The lines of the year before, as its projection left them; empty before the first year.
    std::span<const double> Before;

    double& operator[](int line) { return Lines[static_cast<std::size_t>(line)]; }
    double operator[](int line) const { return Lines[static_cast<std::size_t>(line)]; }
    double Prior(int line) const {
        return Before.empty() ? 0 : Before[static_cast<std::size_t>(line)];
    }
};

}  // namespace zintra
