// Charts of invented households: what the gallery and the previews beside the settings draw.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/chart/chart.h"

namespace zintra {

struct ChartSample {
    std::string Name;
    std::string Title;
    ChartData Data;
};

// A table of samples, parted by blank lines: the name and the title, the columns, then the rows.
std::vector<ChartSample> ReadChartSamples(std::string_view table);

// A single sample as the program folder holds it: items in quotes, a record for each cell.
ChartSample ReadSampleFile(std::string_view content);
std::string WriteSampleFile(const ChartSample& sample);

}  // namespace zintra
