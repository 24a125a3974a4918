#include "graphs/chart_formats.h"

#include <algorithm>
#include <map>

#include "graphs/chart_settings.h"
#include "platform/error.h"
#include "platform/number.h"
#include "platform/text_items.h"

namespace zintra {
namespace {

constexpr const char* kStartOfSample = "Start of a sample";

}  // namespace

ChartFormats::ChartFormats(Files& disk)
    : ChartFormats(disk.ReadProgramFile("Graphs/formats.tsv"),
                   disk.ReadProgramFile("Graphs/drawings.tsv")) {}

ChartFormats::ChartFormats(std::string_view formats, std::string_view drawings) {
    std::map<std::string, ChartType> types;
    for (const auto& row : TableRows(drawings)) {
        if (row.size() < 3) continue;
        const int number = RoundToInt(LeadingNumber(row[1]));
        if (row[0] == "chart") types[row[2]] = static_cast<ChartType>(number);
        if (row[0] == "series") words_.Drawings[row[2]] = static_cast<SeriesType>(number);
    }
    for (std::vector<std::string>& row : TableRows(formats)) {
        row.resize(7);
        if (row[6] == "=") row[6] = row[5];
        if (row[0] == "Shared") {
            words_.Shared[row[2]] = row[5];
        } else if (row[1] == "all") {
            common_.push_back({row[0], row[5], row[6]});
        } else {
            const auto type = types.find(row[4]);
            if (type == types.end()) {
                throw RuntimeError(
                    ErrorNumber::BadFileContent,
                    "The formats of charts name an unknown chart: \"" + row[4] + "\".");
            }
            all_.push_back({row[0], RoundToInt(LeadingNumber(row[1])), row[2], row[3], type->second,
                            row[5], row[6]});
        }
    }
}

const ChartFormat* ChartFormats::Find(std::string_view kind, int number) const {
    const auto found = std::find_if(all_.begin(), all_.end(), [&](const ChartFormat& format) {
        return format.Kind == kind && format.Number == number;
    });
    return found == all_.end() ? nullptr : &*found;
}

const ChartFormats::Common* ChartFormats::CommonOf(std::string_view kind) const {
    const auto found = std::find_if(common_.begin(), common_.end(),
                                    [&](const Common& common) { return common.Kind == kind; });
    return found == common_.end() ? nullptr : &*found;
}

void ChartFormats::Apply(Chart& graph, const ChartFormat& format,
                         const ChartSettingOf& setting) const {
    graph.Type = format.Type;
    if (const Common* common = CommonOf(format.Kind)) {
        ApplySteps(graph, common->GraphSteps, words_, setting);
    }
    ApplySteps(graph, format.GraphSteps, words_, setting);
}

Chart ChartFormats::SampleChart(const ChartSample& sample, const ChartFormat& format,
                                const ChartPalette& palette) const {
    const ChartSettingOf none = [](std::string_view) { return std::string(); };
    Chart chart;
    chart.Type = format.Type;
    chart.Data = sample.Data;
    chart.Title.Text = sample.Title;
    FitSeriesToData(chart, palette);
    for (const Common* common : {CommonOf(kStartOfSample), CommonOf(format.Kind)}) {
        if (common) ApplySteps(chart, common->SampleSteps, words_, none);
    }
    ApplySteps(chart, format.SampleSteps, words_, none);
    return chart;
}

ChartPalette ReadChartPalette(const IniFile& settings) {
    constexpr int kEntries = 16;
    ChartPalette palette;
    for (int i = 1; i <= kEntries; ++i) {
        const std::string number = std::to_string(i);
        ChartPaletteEntry entry;
        entry.Color = ReadChartColor(settings.Text("Colors", "Color" + number));
        entry.Pattern = settings.Number("Patterns", "Pattern" + number, entry.Pattern);
        entry.Mark = settings.Number("Markers", "Marker" + number, entry.Mark);
        palette.push_back(entry);
    }
    return palette;
}

}  // namespace zintra
