// The years of a source: none may be left out unnoticed.
#pragma once

#include <string>
#include <string_view>

#include "tools/compile_data/source_table.h"

namespace zintra::data {

// For tables in which each year has a row.
inline void CheckYear(const SourceTable::Row& row, int year) {
    if (row.Whole("year", 1900, 2200) != year) {
        row.Refuse("year " + std::to_string(year) + " is missing");
    }
}

// So that a new year is one more row and nothing else: "later" stands for the year after the last
// published one, and prices of "before" are those of the year before it.
class PublishedYears {
  public:
    void Add(int year, const SourceTable::Row& row) {
        if (year == last_) return;
        lastButOne_ = last_;
        last_ = year;
        row_ = &row;
    }
    int Before() const { return last_ - 1; }
    // In front of it no year can stand for the next one: whoever left one out would never know.
    int Later() const {
        if (lastButOne_ > 0 && lastButOne_ != last_ - 1) {
            row_->Refuse("year " + std::to_string(last_ - 1) + " is missing");
        }
        return last_ + 1;
    }

  private:
    int lastButOne_ = 0;
    int last_ = 0;
    const SourceTable::Row* row_ = nullptr;
};

}  // namespace zintra::data
