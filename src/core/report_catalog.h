// The tree of all reports that the report window offers.
#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <vector>

#include "core/graph_assignment.h"

namespace zintra {

struct ReportCatalogEntry {
    std::string Name;
    // 0 heading, 1 financial profile, 2 investments, 3 capital needs, 4 estate, 5 text, 6 graphic,
    // 7 data input, 8 ownership and allocation, 9 by the planner's script
    int Kind = 0;
    int Number = 0;  // within the kind
    int Level = 0;   // 1 to 3
    bool Leaf = false;
};

class ReportCatalog {
  public:
    // The planner chooses the last graphs of the tree; they are named after their charts.
    static constexpr int FirstAssignedGraphEntry = 35;

    static constexpr std::size_t EntryCount = 60;

    explicit ReportCatalog(const std::vector<GraphAssignment>& graphs);

    // After the planner has chosen other charts.
    void NameAssignedGraphs(const std::vector<GraphAssignment>& graphs);

    const std::array<ReportCatalogEntry, EntryCount>& Entries() const { return entries_; }

  private:
    std::array<ReportCatalogEntry, EntryCount> entries_;
};

}  // namespace zintra
