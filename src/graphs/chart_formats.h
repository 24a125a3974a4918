// The formats that a planner can choose for a chart, as the program folder lists them: each is a
// chart type and steps that change a plain chart.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "graphs/chart_samples.h"
#include "graphs/chart_steps.h"
#include "platform/files.h"
#include "platform/ini_file.h"

namespace zintra {

struct ChartFormat {
    std::string Kind;    // "VBar"
    int Number = 0;      // within its kind
    std::string Name;    // "2D Stacked"
    std::string Sample;  // name of the data that the gallery shows
    ChartType Type = ChartType::Bar2D;
    std::string SampleSteps;
    std::string GraphSteps;
};

class ChartFormats {
  public:
    // Those of the program folder. Raises RuntimeError when they can't be read.
    explicit ChartFormats(Files& disk);
    // The tables of formats and of drawings.
    ChartFormats(std::string_view formats, std::string_view drawings);

    const std::vector<ChartFormat>& All() const { return all_; }
    const ChartFormat* Find(std::string_view kind, int number) const;  // null without one

    // The chart has its data, its series and the settings of its section already. The format sets
    // the type, then runs its steps.
    void Apply(Chart& graph, const ChartFormat& format, const ChartSettingOf& setting) const;
    // A sample of the gallery in this format.
    Chart SampleChart(const ChartSample& sample, const ChartFormat& format,
                      const ChartPalette& palette) const;

  private:
    struct Common {  // steps of all formats of a kind
        std::string Kind;
        std::string SampleSteps;
        std::string GraphSteps;
    };
    const Common* CommonOf(std::string_view kind) const;

    std::vector<ChartFormat> all_;
    std::vector<Common> common_;
    ChartStepWords words_;
};

// Colours, patterns and marks of the first sixteen series, from the chart settings.
ChartPalette ReadChartPalette(const IniFile& settings);

}  // namespace zintra
