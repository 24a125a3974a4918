// Windows metafiles (.wmf): drawings that word processors take in and print sharply at any size.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/chart/chart_drawing.h"

namespace zintra {

struct DotPicture {
    int Width = 0;
    int Height = 0;
    std::vector<std::uint32_t> Dots;  // 0xRRGGBB, row by row from the top
};

// Metafiles hold no picture files: a shape that is filled with one needs its dots.
using ShapeDots = std::function<DotPicture(const ChartShape&)>;

std::string WriteMetafile(const ChartDrawing& drawing, const ChartLooks& looks,
                          const ShapeDots& dotsOf);

// Lines, filled shapes and texts of a metafile as a drawing; other records are left out. Raises
// RuntimeError for a file that is damaged or none.
ChartDrawing ReadMetafile(std::string_view content);

}  // namespace zintra
