#include "reports/sheet/text_width.h"

#include <array>
#include <cmath>
#include <cstdint>

namespace zintra {

namespace {

// Of the characters from the blank on, in thousandths of the font's size. Reports are printed in
// a plain sans serif font; others are about as wide.
constexpr std::array<std::uint16_t, 95> kWidths{
    278,  278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333, 278, 278,  // to "/"
    556,  556, 556, 556, 556, 556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556,  // to "?"
    1015, 667, 667, 722, 722, 667, 611, 778, 722, 278, 500, 667, 556, 833, 722, 778,  // to "O"
    667,  778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 278, 278, 278, 469, 556,  // to "_"
    333,  556, 556, 500, 556, 556, 278, 556, 556, 222, 222, 500, 222, 833, 556, 556,  // to "o"
    556,  556, 333, 500, 278, 556, 500, 722, 500, 500, 500, 334, 260, 334, 584};
constexpr int kOtherWidth = 600;
constexpr double kBoldFactor = 1.07;

constexpr double kPointsPerDigit = 5.25;  // 7 pixels

}  // namespace

double TextWidth(std::string_view text, const CellFont& font) {
    int width = 0;
    for (const char c : text) {
        const auto place = static_cast<unsigned char>(c) - std::size_t{' '};
        width += place < kWidths.size() ? kWidths[place] : kOtherWidth;
    }
    return width * font.Size / 1000 * (font.Bold ? kBoldFactor : 1);
}

int ColumnWidthOf(double points) {
    return static_cast<int>(std::ceil(points / kPointsPerDigit * 256));
}

double PointsOf(int columnWidth) {
    return columnWidth / 256.0 * kPointsPerDigit;
}

}  // namespace zintra
