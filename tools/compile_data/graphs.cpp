// What charts look like: their settings, the formats to choose from, sample charts and pictures.
#include "core/station/graph_assignment.h"
#include "graphs/chart_formats.h"
#include "graphs/chart_samples.h"
#include "platform/chart/chart_looks.h"
#include "platform/error.h"
#include "platform/ini_file.h"
#include "platform/number.h"
#include "platform/text.h"
#include "reports/scripts/report_script.h"
#include "tools/compile_data/source_table.h"

namespace zintra::data {
namespace {

using Row = SourceTable::Row;

void CheckSetting(const Row& row) {
    const std::string kind = row.Text("kind");
    const std::string value = row.Text("value");
    if (kind == "yes-no" && value != "True" && value != "False") {
        row.Refuse("\"" + value + "\" is neither True nor False");
    }
    if (kind == "colour" && (value.size() != 8 || !value.starts_with("&H"))) {
        row.Refuse("\"" + value + "\" is no colour");
    }
    if (kind == "number" || kind == "whole" || kind == "hundredths") {
        row.Whole("value", row.Whole("lowest", -1000, 1000), row.Whole("highest", -1000, 1000));
    }
}

// Sections with keys of their own come first, then what all of them share.
IniFile Settings(const SourceTable& settings, const SourceTable& palette) {
    IniFile file;
    std::vector<std::string> charts;
    for (const Row& row : settings.Rows()) {
        CheckSetting(row);
        const std::string section = row.Text("section");
        const bool shared = section == "all charts" || section == "charts with labels";
        if (!shared) {
            file.Set(section, row.Text("key"), row.Text("value"));
            if (section != "Font" && (charts.empty() || charts.back() != section)) {
                charts.push_back(section);
            }
            continue;
        }
        for (const std::string& chart : charts) {
            const bool unlabelled = chart == "Surface Charts" || chart == "Polar Charts";
            if (section == "all charts" || !unlabelled) {
                file.Set(chart, row.Text("key"), row.Text("value"));
            }
        }
    }
    for (const Row& row : palette.Rows()) {
        const std::string number = std::to_string(row.Whole("series", 1, 16));
        file.Set("Colors", "Color" + number, row.Text("colour"));
        file.Set("Patterns", "Pattern" + number, std::to_string(row.Whole("pattern", 0, 17)));
        file.Set("Markers", "Marker" + number, std::to_string(row.Whole("mark", 0, 16)));
    }
    return file;
}

// Draws nothing, but runs every step of every format on its sample.
void CheckFormats(const ChartFormats& formats, const std::vector<ChartSample>& samples) {
    const ChartSettingOf anySetting = [](std::string_view) { return std::string("1"); };
    for (const ChartFormat& format : formats.All()) {
        const auto sample = std::find_if(
            samples.begin(), samples.end(),
            [&](const ChartSample& candidate) { return candidate.Name == format.Sample; });
        if (sample == samples.end()) {
            throw SourceError("graphs/formats.tsv: there is no sample \"" + format.Sample + "\"");
        }
        formats.SampleChart(*sample, format, {});
        Chart graph;
        graph.Data = sample->Data;
        FitSeriesToData(graph, {});
        formats.Apply(graph, format, anySetting);
    }
}

// The samples whose names begin so, as they stand in the table.
std::string Previews(const std::string& table) {
    std::string found;
    std::size_t start = table.find("\npreview ");
    while (start != std::string::npos) {
        const std::size_t end = std::min(table.find("\n\n", start), table.size());
        found += table.substr(start + 1, end - start - 1) + "\n\n";
        start = table.find("\npreview ", end);
    }
    return found;
}

std::string CheckedScript(const std::filesystem::path& file) {
    const std::string name = file.filename().string();
    std::string text = ReadFile(file);
    const ReportScript script(name, text);
    if (!script.Mistakes().empty()) {
        throw SourceError("graphs/scripts: " + DescribeMistakes(script.Mistakes()));
    }
    return text;
}

// What the report graphs show. The graphs of the report tree that a planner can exchange begin as
// copies of their charts.
void CompileScripts(const Folders& folders) {
    const std::filesystem::path scripts = folders.Sources / "graphs" / "scripts";
    const auto copyAll = [](const std::filesystem::path& from, const std::filesystem::path& to,
                            const char* extension) {
        for (const auto& script : std::filesystem::directory_iterator(from)) {
            if (script.path().extension() != extension) continue;
            WriteFile(to / script.path().filename(), CheckedScript(script.path()));
        }
    };
    copyAll(scripts / "charts", folders.Program / "Graphs", ".chx");
    copyAll(scripts, folders.Program, ".rsp");
    const SourceTable graphs(scripts / "graphs.tsv");
    for (const Row& row : graphs.Rows()) {
        if (row.Whole("id", 1, 999) > static_cast<int>(TreeGraphCount)) break;
        const std::filesystem::path chart = scripts / "charts" / (row.Text("name") + ".chx");
        if (!std::filesystem::exists(chart)) row.Refuse("there is no such chart");
        WriteFile(folders.Program / ("QVWING" + row.Text("id") + ".rsp"), ReadFile(chart));
    }
}

}  // namespace

void CompileGraphs(const Folders& folders) {
    const std::filesystem::path graphs = folders.Sources / "graphs";
    const std::filesystem::path target = folders.Program / "Graphs";
    std::filesystem::create_directories(target / "SampleGData");
    std::filesystem::create_directories(target / "Images");
    const std::string settings =
        Settings(SourceTable(graphs / "settings.tsv"), SourceTable(graphs / "palette.tsv"))
            .Content();
    WriteFile(folders.Program / "qvg50.ini", settings);
    WriteFile(folders.Program / "QVG50D.INI", settings);

    const std::string formats = ReadFile(graphs / "formats.tsv");
    const std::string drawings = ReadFile(graphs / "drawings.tsv");
    const std::string looks = ReadFile(graphs / "looks.tsv");
    const std::string sampleTable = ReadFile(graphs / "samples.tsv");
    const std::vector<ChartSample> samples = ReadChartSamples(sampleTable);
    try {
        ReadChartLooks(looks);
        CheckFormats(ChartFormats(formats, drawings), samples);
    } catch (const RuntimeError& error) {
        throw SourceError("graphs: " + std::string(error.what()));
    }
    WriteFile(target / "formats.tsv", formats);
    WriteFile(target / "drawings.tsv", drawings);
    WriteFile(target / "looks.tsv", looks);
    WriteFile(target / "previews.tsv", Previews(sampleTable));
    for (const ChartSample& sample : samples) {
        if (sample.Name.starts_with("preview ")) continue;
        WriteFile(target / "SampleGData" / (sample.Name + ".smp"), WriteSampleFile(sample));
    }
    for (const auto& picture : std::filesystem::directory_iterator(graphs / "pictures")) {
        WriteFile(target / "Images" / picture.path().filename(), ReadFile(picture.path()));
    }
    CompileScripts(folders);
}

}  // namespace zintra::data
