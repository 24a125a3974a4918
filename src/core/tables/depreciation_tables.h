// The percentages of cost that the tax law publishes for depreciation, from the shipped file
// KT701.QVN.
#pragma once

#include <string_view>
#include <vector>

#include "platform/table.h"

namespace zintra {

// How the cost of an asset is deducted over the years.
struct RecoveryRule {
    double Period = 0;  // in years
    double Rate = 1;    // multiple of the straight line rate
    int Table = 0;      // of the published percentages; 0 when there is none
};

class DepreciationTables {
  public:
    static constexpr int TableCount = 100;  // numbered from 1

    // Raises BadFileContent when a table points outside the file.
    explicit DepreciationTables(std::string_view content);

    // Percent of the cost deducted in each year of service. Empty when nothing is published for
    // the rule and the part of its first year that the asset is in service.
    std::span<const double> Percentages(const RecoveryRule& rule, double firstYearShare) const;

  private:
    struct Schedule {
        double Period;
        double FirstYearShare;
        double Rate;
        std::vector<double> Percentages;
    };
    Table<std::vector<Schedule>> tables_{1, TableCount};
};

}  // namespace zintra
