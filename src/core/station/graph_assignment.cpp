#include "core/station/graph_assignment.h"

#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/text_items.h"

namespace zintra {

namespace {

GraphAssignment ReadGraph(const std::string& line) {
    const std::vector<std::string> fields = Split(line, ',');
    if (fields.size() != 7) {
        throw RuntimeError(ErrorNumber::BadFileContent,
                           "The line \"" + line + "\" assigns no graph");
    }
    const auto number = [&](std::size_t field) { return RoundToInt(LeadingNumber(fields[field])); };
    return {fields[0], fields[1], number(2), number(3) != 0, number(4), number(5)};
}

}  // namespace

std::vector<GraphAssignment> ReadGraphAssignments(std::string_view content) {
    std::vector<GraphAssignment> graphs;
    for (ItemReader lines(content); !lines.AtEnd();) {
        const std::string line = lines.Line();
        if (!Trim(line).empty()) graphs.push_back(ReadGraph(line));
    }
    if (graphs.size() < TreeGraphCount) {
        throw RuntimeError(ErrorNumber::BadFileContent,
                           "Only " + std::to_string(graphs.size()) + " graphs are assigned");
    }
    return graphs;
}

std::string WriteGraphAssignments(const std::vector<GraphAssignment>& graphs) {
    ItemWriter lines;
    for (const GraphAssignment& graph : graphs) {
        std::string line = graph.Id + ',' + std::string(Trim(graph.ChartName));
        for (const int number :
             {graph.StyleCode, graph.UseDefault ? 1 : 0, graph.ChartType, graph.FormatIndex, 0}) {
            line += ',' + std::to_string(number);
        }
        lines.Line(line);
    }
    return lines.Content();
}

}  // namespace zintra
