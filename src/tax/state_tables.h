// Yearly tables of one state's income tax, from its file in the program folder.
//
// A table has a name and a row for each year in which the law changed; a row holds until the next
// one. It is either a rate schedule or a list of amounts, whose meaning the state's rules know.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "tax/brackets.h"

namespace zintra {

class StateTables {
  public:
    static constexpr std::string_view EndMark = "end";

    // Raises BadFileContent or PastEndOfFile when something is wrong or missing in the content.
    StateTables(std::string file, std::string_view content);

    // Raise BadFileContent, with the file and the year, when nothing holds in the year, or fewer
    // amounts than the caller reads.
    std::span<const BracketRecord> Schedule(std::string_view table, int year) const;
    std::span<const double> Amounts(std::string_view table, int year, std::size_t least = 1) const;

  private:
    struct Row {
        int FromYear = 0;
        std::vector<double> Amounts;
        std::vector<BracketRecord> Schedule;  // instead of the amounts
    };
    struct Table {
        std::string Name;
        std::vector<Row> Rows;  // by year
    };
    const Row* Find(std::string_view table, int year) const;
    [[noreturn]] void Refuse(std::string_view table, int year) const;
    void Add(const std::string& table, Row row);

    std::string file_;
    std::vector<Table> tables_;
};

}  // namespace zintra
