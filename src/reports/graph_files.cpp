#include "reports/graph_files.h"

#include "core/station/station.h"
#include "platform/text.h"
#include "reports/graphic_report.h"

namespace zintra {
namespace {

// The last letter stands for the plan as it is, without a revised case.
std::string NameOfGraphFile(const Station& station, const std::string& id) {
    return station.StationPrefix + "G" + id + "a.TMP";
}

}  // namespace

std::vector<ReportGraph> MakeAllGraphs(Plan& plan, ComputationResults& results) {
    std::vector<ReportGraph> graphs;
    for (int number = 1; number <= GraphicReportCount; ++number) {
        ReportRun run(plan, results, {ReportKind::Graphic, number});
        try {
            auto graph = std::get<ReportGraph>(MakeGraphicReport(run));
            const ChartData& drawn = graph.Drawn.Data;
            if (!drawn.Rows.empty() && !drawn.Columns.empty()) graphs.push_back(std::move(graph));
        } catch (const RuntimeError& error) {
            plan.Station().Planner().ShowErrorMessage("Graph " + std::to_string(number) +
                                                      " is left out." + CrLf + error.what());
        }
    }
    return graphs;
}

Path GraphListFile(const Station& station) {
    return station.Disk.WorkDirectory / (station.StationPrefix + "TCF.TMP");
}

void DeleteGraphFiles(Station& station) {
    for (const char* old : {"G????.TMP", "G????.WMF", "TCF.TMP"}) {
        station.Disk.DeleteMatching(station.Disk.WorkDirectory, station.StationPrefix + old);
    }
}

void WriteGraphFiles(Station& station, const std::vector<ReportGraph>& graphs) {
    std::string list;
    for (const ReportGraph& graph : graphs) {
        const std::string name = NameOfGraphFile(station, graph.Id);
        station.Disk.ReplaceUnflushed(station.Disk.WorkDirectory / name,
                                      WriteGraphData(graph.Data));
        list += name + CrLf;
    }
    if (!list.empty()) station.Disk.ReplaceUnflushed(GraphListFile(station), list);
}

std::vector<Path> ReadGraphList(const Files& disk, const Path& list) {
    const std::optional<std::string> content = disk.TryRead(list);
    if (!content) {
        throw RuntimeError(ErrorNumber::FileNotFound,
                           "The File '" + ShownFromUtf8(list.string()) + "' does not exist.");
    }
    std::vector<Path> files;
    for (const std::string& line : Split(Replace(*content, "\r", ""), '\n')) {
        const std::string name(Trim(line.substr(0, line.find(','))));
        if (!name.empty()) files.push_back(list.parent_path() / name);
    }
    if (files.empty()) {
        throw RuntimeError(ErrorNumber::BadFileContent, "There are no data files to process.");
    }
    return files;
}

}  // namespace zintra
