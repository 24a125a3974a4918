// The planner's chart settings on the disk: ChartSettingsFile in the work folder.
#pragma once

#include <string>
#include <vector>

#include "graphs/chart_settings.h"
#include "platform/files.h"

namespace zintra {

// What the planner has set; under it what the office says for all its planners, in the file of the
// same name in the program folder; and under both the shipped settings.
ChartSettings ReadChartSettings(Files& disk);

// Writes these sections with all their keys and leaves everything else in the file as it is.
// The file is replaced once, as a whole; a failure raises RuntimeError and changes nothing.
void SaveChartSettings(Files& disk, const ChartSettings& settings,
                       const std::vector<std::string>& sections);

// What the planner should know about the file before changing it, or "".
std::string ProblemOfChartSettings(Files& disk, const ChartSettings& settings);

}  // namespace zintra
