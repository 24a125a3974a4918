// The charts beside the settings: samples that show what a setting does, drawn as a planner's own
// chart would be.
#pragma once

#include <string>
#include <vector>

#include "graphs/chart_formats.h"
#include "graphs/chart_samples.h"
#include "graphs/chart_settings.h"
#include "platform/files.h"

namespace zintra {

class ChartPreviews {
  public:
    // Raises RuntimeError when the program's tables can't be read.
    explicit ChartPreviews(Files& disk);

    // `number` is that of the preview among the formats. A chart that is drawn in another format
    // of the same kind shows what this one can't, such as pictures in bars.
    Chart Draw(int number, std::string_view section, const ChartSettings& settings,
               const ChartFormat* format = nullptr) const;
    const ChartFormats& Formats() const { return formats_; }

  private:
    ChartFormats formats_;
    std::vector<ChartSample> samples_;
};

// What the palette looks like: sixteen series with a bar each, in colours or in patterns, or
// sixteen marks along a diagonal. The series that is being changed stands out; it counts from 1.
enum class PaletteView { Colors, Patterns, Markers };
Chart DrawPalette(const ChartPalette& palette, PaletteView view, int chosen);

}  // namespace zintra
