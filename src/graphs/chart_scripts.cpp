#include "graphs/chart_scripts.h"

#include "graphs/graph_types.h"
#include "platform/text.h"

namespace zintra {
namespace {

constexpr const char* kFolder = "Graphs";

Path ChartIn(const Path& folder, std::string_view name) {
    return folder / kFolder / Utf8FromText(std::string(name) + std::string(ChartExtension));
}

}  // namespace

bool IsChartName(std::string_view name) {
    return !Trim(name).empty() && name.find_first_of(".,\"/\\:*?<>|") == std::string_view::npos;
}

std::vector<Path> FindCharts(const Files& disk, std::string_view name) {
    std::vector<Path> charts;
    if (!IsChartName(name)) return charts;
    for (const Path& folder : {disk.WorkDirectory, disk.ProgramDirectory}) {
        const Path file = disk.Locate(ChartIn(folder, name));
        if (disk.FileExists(file)) charts.push_back(file);
    }
    return charts;
}

Path OwnChart(const Files& disk, std::string_view name) {
    return ChartIn(disk.WorkDirectory, name);
}

bool MakesGraph(std::string_view script) {
    return UpperCase(script).find("\"QVGRAPH\"") != std::string::npos;
}

std::optional<int> StyleOfScript(std::string_view script) {
    constexpr std::string_view kKey = "\"GRAPHTYPE\",\"";
    const std::size_t key = UpperCase(script).find(kKey);
    if (key == std::string::npos) return std::nullopt;
    const std::string_view type = script.substr(key + kKey.size());
    return StyleNamed(type.substr(0, type.find(QuoteChar)));
}

}  // namespace zintra
