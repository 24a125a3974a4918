// Names along an axis: on one line, wrapped, standing, or only some of them, so that none covers
// another.
#pragma once

#include <string>
#include <vector>

#include "platform/chart/canvas.h"

namespace zintra {

inline constexpr double NameMargin = 2;  // between a name and the edge of the picture

struct RowNames {
    std::vector<std::vector<std::string>> Lines;  // of each name; empty where it is left out
    bool Upwards = false;
    double Height = 0;

    void Draw(ChartCanvas& canvas, const ChartFont& font, std::size_t row, double middle,
              double top) const;
};

// Each name has so much room along the axis, all of them together so much across it.
RowNames FitRowNames(const ChartCanvas& canvas, const ChartFont& font,
                     const std::vector<std::string>& names, double slot, double most,
                     bool standing);

// Years and other short names follow a rule: a reader can fill in those that are left out.
bool CountsUp(const std::vector<std::string>& names);

// Which of many names to show: every one, every second, fifth, tenth ...
int NameStep(double needed, double slot);

// Moves places apart that are nearer than the distance, and keeps them within both ends.
void Spread(std::vector<double>& places, double distance, double lowest, double highest);

}  // namespace zintra
