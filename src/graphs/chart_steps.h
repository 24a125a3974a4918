// The steps that the formats of charts are made of: "view 76 26; legend off; labels all above".
// steps.tsv of the data sources says what each does.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "platform/chart/chart.h"

namespace zintra {

// A setting of the chart's own section by its key, as a chart takes it: 20 hundredths are "0.2".
using ChartSettingOf = std::function<std::string(std::string_view key)>;

struct ChartStepWords {
    std::map<std::string, SeriesType> Drawings;  // "2D line"
    std::map<std::string, std::string> Shared;   // steps that others use by name
};

// Changes the chart in the order of the steps. A step for a series, a point or an axis that the
// chart lacks does nothing; one that can't be read raises RuntimeError.
void ApplySteps(Chart& chart, std::string_view steps, const ChartStepWords& words,
                const ChartSettingOf& setting);

}  // namespace zintra
