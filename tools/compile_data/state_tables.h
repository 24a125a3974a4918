// Writes the tables of one state's income tax in the form that StateTables reads.
#pragma once

#include <span>
#include <string>

#include "platform/text_items.h"
#include "tax/brackets.h"

namespace zintra::data {

// The years of a table follow each other.
class StateTableWriter {
  public:
    void Schedule(const std::string& table, int fromYear, std::span<const RateStep> steps);
    void Amounts(const std::string& table, int fromYear, std::span<const double> amounts);
    std::string Content();  // ends the file

  private:
    void Begin(const std::string& table, const char* kind, int fromYear, std::size_t count);

    ItemWriter rows_;
};

}  // namespace zintra::data
