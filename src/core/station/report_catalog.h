// The tree of all reports that the report window offers.
#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <vector>

#include "core/station/graph_assignment.h"

namespace zintra {

struct ReportCatalogEntry {
    std::string Name;
    int Kind = 0;    // as in ReportKind
    int Number = 0;  // within the kind
    int Level = 0;   // 1 to 3
    bool Leaf = false;
};

class ReportCatalog {
  public:
    // The planner chooses the last graphs of the tree; they are named after their charts.
    static constexpr int FirstAssignedGraphEntry = 35;

    static constexpr std::size_t EntryCount = 61;

    explicit ReportCatalog(const std::vector<GraphAssignment>& graphs);

    // After the planner has chosen other charts.
    void NameAssignedGraphs(const std::vector<GraphAssignment>& graphs);

    const std::array<ReportCatalogEntry, EntryCount>& Entries() const { return entries_; }

  private:
    std::array<ReportCatalogEntry, EntryCount> entries_;
};

}  // namespace zintra
