// The tree of all reports that the report window offers.
#pragma once

#include <array>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "core/graph_assignment.h"

namespace zintra {

class Plan;

struct ReportCatalogEntry {
    std::string Name;
    int Kind = 0;  // 0 heading, 1 financial profile, 3 capital needs, 4 estate, 5 text,
                   // 6 graphic, 7 data input, 8 ownership and allocation, 9 by the planner's script
    int Number = 0;  // within the kind
    int Level = 0;   // 1 to 3
    bool Leaf = false;
};

class ReportCatalog {
  public:
    // The planner chooses the last graphs of the tree; they are named after their charts.
    static constexpr int FirstAssignedGraphEntry = 35;

    static constexpr std::size_t EntryCount = 56;

    explicit ReportCatalog(const std::vector<GraphAssignment>& graphs);

    // After the planner has chosen other charts.
    void NameAssignedGraphs(const std::vector<GraphAssignment>& graphs);

    const std::array<ReportCatalogEntry, EntryCount>& Entries() const { return entries_; }

  private:
    std::array<ReportCatalogEntry, EntryCount> entries_;
};

// Letters and snapshot reports go to the word processor by themselves: output for it, chosen in
// the report options, is switched off for them. `kind` is "TEXT", "SNAP" or that of another report.
void ResetWordOptionForReport(Plan& plan, std::string_view kind);

}  // namespace zintra
