#include "reports/graphic_report.h"

#include <algorithm>

#include "core/names.h"
#include "core/station/graph_assignment.h"
#include "core/station/station.h"
#include "graphs/chart_scripts.h"
#include "graphs/chart_settings_file.h"
#include "graphs/graph_types.h"
#include "graphs/report_chart.h"
#include "platform/file_names.h"
#include "platform/text.h"
#include "reports/page_heading.h"
#include "reports/scripts/script_files.h"
#include "reports/scripts/script_run.h"

namespace zintra {
namespace {

std::string IdOfGraph(int number) {
    const std::string digits = std::to_string(number);
    return std::string(3 - std::min<std::size_t>(digits.size(), 3), '0') + digits;
}

const GraphAssignment* Find(const std::vector<GraphAssignment>& graphs, const std::string& id) {
    const auto found = std::ranges::find(graphs, id, &GraphAssignment::Id);
    return found == graphs.end() ? nullptr : &*found;
}

// The planner's chart, the shipped one of that name, and the one that the graph came with.
std::vector<ScriptFile> ScriptsOf(const Files& disk, const std::string& id,
                                  const std::string& chart) {
    std::vector<ScriptFile> scripts;
    for (const Path& file : FindCharts(disk, chart)) {
        if (auto text = disk.TryRead(file)) {
            scripts.push_back({chart + std::string(ChartExtension), std::move(*text)});
        }
    }
    const std::string usual = "QVWING" + id + ".rsp";
    if (auto text = disk.TryRead(disk.Locate(disk.ProgramDirectory / usual))) {
        scripts.push_back({usual, std::move(*text)});
    }
    return scripts;
}

GraphData DataOf(ReportRun& report, const ScriptFile& script) {
    ReportRun run(report.Household, report.Results, report.Request);
    const ScriptResult result = RunScript(run, ReportScript(script.Name, script.Text));
    if (!result.Mistakes.empty()) {
        throw RuntimeError(ErrorNumber::BadFileContent, "The chart's script has mistakes:" + CrLf +
                                                            DescribeMistakes(result.Mistakes));
    }
    if (!result.Cancelled.empty()) throw RuntimeError(ErrorNumber::InvalidCall, result.Cancelled);
    return ReadGraphData(result.Data, script.Name);
}

void TellOfReplacement(Station& station, const std::string& problem) {
    station.Planner().ShowErrorMessage(problem + CrLf +
                                       "The chart that came with the program is shown instead.");
}

GraphData CollectData(ReportRun& run, const std::vector<ScriptFile>& scripts) {
    if (scripts.empty()) {
        throw RuntimeError(ErrorNumber::FileNotFound, "The script of this graph is missing.");
    }
    for (std::size_t i = 0; i + 1 < scripts.size(); ++i) {
        try {
            return DataOf(run, scripts[i]);
        } catch (const RuntimeError& error) {
            if (error.Number() != ErrorNumber::BadFileContent) throw;
            TellOfReplacement(run.Household.Station(), error.what());
        }
    }
    return DataOf(run, scripts.back());
}

// "011" of "99998G011a.TMP"
std::string IdInName(const Path& file) {
    const std::string name = file.stem().string();
    if (name.size() < 5 || UpperCase(name[name.size() - 5]) != 'G') return "";
    return name.substr(name.size() - 4, 3);
}

}  // namespace

Chart DrawGraph(Station& station, const std::string& id, const GraphData& data,
                std::optional<bool> inColour) {
    const std::vector<GraphAssignment> graphs =
        station.Copies.Read(GraphAssignmentFile, ReadGraphAssignments);
    Files& disk = station.Disk;
    const ChartFormats formats(disk);
    ChartSettings settings = ReadChartSettings(disk);
    for (const GraphType& type : GraphTypes()) {
        if (!inColour || !settings.Has(type.Settings, "DisplayColor")) continue;
        settings.SetOn(type.Settings, "DisplayColor", *inColour);
    }
    return MakeReportChart(data, Find(graphs, id), formats, settings);
}

ReportGraph ReadGraphFile(Station& station, const Path& file) {
    const std::string name = ShownFromUtf8(file.filename().string());
    if (!station.Disk.FileExists(file)) {
        throw RuntimeError(ErrorNumber::FileNotFound, "File --> " + name + " does not exist.");
    }
    constexpr long kLargest = 4 << 20;
    const std::optional<std::string> content = station.Disk.TryRead(file, kLargest);
    if (!content) {
        throw RuntimeError(ErrorNumber::PermissionDenied, "File --> " + name + " can't be read.");
    }
    return ReadGraph(station, file, *content);
}

ReportGraph ReadGraph(Station& station, const Path& file, std::string_view content) {
    const std::string name = ShownFromUtf8(file.filename().string());
    ReportGraph graph{IdInName(file), ReadGraphData(content, name), {}};
    if (graph.Data.Type.empty() || graph.Data.Values.Rows.empty()) {
        throw RuntimeError(ErrorNumber::BadFileContent, name + " Contains No Valid Data To Graph.");
    }
    graph.Drawn = DrawGraph(station, graph.Id, graph.Data);
    return graph;
}

ReportContent MakeGraphicReport(ReportRun& run) {
    Station& station = run.Household.Station();
    Files& disk = station.Disk;
    const std::vector<GraphAssignment> graphs =
        station.Copies.Read(GraphAssignmentFile, ReadGraphAssignments);
    const std::string id = IdOfGraph(run.Request.Number);
    const GraphAssignment* assignment = Find(graphs, id);
    // Only the graphs that a planner can exchange are named after charts, others have titles.
    const bool hasChart =
        assignment != nullptr && run.Request.Number <= static_cast<int>(TreeGraphCount);
    const std::string chart = hasChart ? assignment->ChartName : "";
    if (hasChart && FindCharts(disk, chart).empty()) {
        TellOfReplacement(station, "The chart \"" + chart + "\" is missing.");
    }
    GraphData data = CollectData(run, ScriptsOf(disk, id, chart));
    Chart drawn = DrawGraph(station, id, data);
    const GraphHeading heading{TitleCased(run, FirmText(run.Household, Line::PlanningFirm)),
                               RptClientNames(run), RptPlanningDate(run)};
    return ReportGraph{id, std::move(data), std::move(drawn), heading};
}

}  // namespace zintra
