// A set line as its entries give it, whatever a consolidation has made of the values that the plan
// holds: care that hasn't begun costs nothing yet, and what it will cost grows all the same.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/plan.h"
#include "entry/entry_series.h"

namespace zintra {

class EnteredLine {
  public:
    // In the current profile. Entries that refer to others have the values that the plan holds.
    EnteredLine(Plan& plan, int setLine);

    int SetLine;
    int SetType;
    int Dsi;
    int Line;
    std::vector<double> Values;  // by row

    // Whether the row's value follows from others of the plan.
    bool Refers(int row) const {
        const auto at = static_cast<std::size_t>(row);
        return kinds_[at] != kNoExpression && series_.Referring()[at];
    }
    int KindOf(std::size_t row) const { return kinds_[row]; }  // of its field
    // The present value of the row's entry.
    EntryValue Compute(int row) const;
    void ReadReferences();  // gives all that refer to others their present values
    // The amount from which the row behind goes on: that of the entry which lasts beyond the row,
    // whatever this holds for its own year.
    double LastingValue(int row) const;

  private:
    static constexpr signed char kNoExpression = -1;

    EnteredLine(Plan& plan, int setLine, const EntryTexts& texts);
    EntryPlace Place(int row) const;

    Plan& plan_;
    EntrySeries series_;
    std::array<signed char, EntrySeries::RowCount> kinds_;
    EntrySeries::Rows ended_;
};

}  // namespace zintra
