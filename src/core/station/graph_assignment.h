// Which chart script and which style each report graph is drawn with: one line a graph, seven
// fields with commas between them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace zintra {

struct GraphAssignment {
    std::string Id;           // three digits; 001 to 014 are the graphs of the report tree
    std::string ChartName;    // their script in the folder Graphs, without .chx; else a title
    int StyleCode = 0;        // 1 to 114
    bool UseDefault = false;  // keep the type that the graph's own data names
    int ChartType = 0;        // 0 to 15
    int FormatIndex = 0;      // position in the list of the type's formats
    bool operator==(const GraphAssignment&) const = default;
};

inline constexpr std::size_t TreeGraphCount = 14;

// Raises RuntimeError when a line lacks fields or a graph of the report tree is missing.
std::vector<GraphAssignment> ReadGraphAssignments(std::string_view content);
std::string WriteGraphAssignments(const std::vector<GraphAssignment>& graphs);

}  // namespace zintra
