// What stands behind the numbers of patterns, marks, lines and frames, as looks.tsv draws them.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace zintra {

// A place on a drawing: in points, from the upper left corner.
struct ChartSpot {
    double X = 0;
    double Y = 0;
};

struct ChartLooks {
    // Eight rows of eight dots from the left, the highest bit first.
    using Dots = std::array<std::uint8_t, 8>;
    static constexpr double DotSize = 0.75;  // points

    struct Mark {
        enum class Kind : std::uint8_t { Lines, Open, Full, Picture };
        Kind Is = Kind::Lines;
        std::vector<std::vector<ChartSpot>> Strokes{};  // around the middle, 1 is half the size
        std::string Picture{};                          // its name
    };

    std::vector<Dots> Patterns;
    std::vector<Dots> Hatches;
    std::vector<Mark> Marks;
    std::vector<std::vector<double>> Lines;   // dash, gap, dash ... in widths of the line
    std::vector<std::vector<double>> Frames;  // line, gap, line in points, from the outside
};

// Raises RuntimeError for a drawing that can't be read.
ChartLooks ReadChartLooks(std::string_view table);

}  // namespace zintra
