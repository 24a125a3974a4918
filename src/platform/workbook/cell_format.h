// How a cell looks, and which cells are meant. Small values: compare and copy them freely.
#pragma once

#include <cstdint>
#include <string>

namespace zintra {

// Rows and columns count from 1; both ends belong to the range.
struct CellRange {
    int Row1 = 1;
    int Column1 = 1;
    int Row2 = 1;
    int Column2 = 1;
    bool operator==(const CellRange&) const = default;
};

// A Windows colour number 0x00BBGGRR (red in the low byte).
using CellColor = std::int32_t;
inline constexpr CellColor AutomaticColor = -1;  // the window's own text or ground

// A name that is empty and a size of 0 stand for the sheet's default font.
struct CellFont {
    std::string Name;
    double Size = 0;  // points
    bool Bold = false;
    bool Italic = false;
    bool Underline = false;
    bool Strikeout = false;
    CellColor Color = AutomaticColor;
    bool operator==(const CellFont&) const = default;
};

// CenterAcross centres a text over its cell and the empty cells to the right that have the same
// alignment. General puts texts to the left and numbers to the right.
enum class Horizontal : std::uint8_t {
    General = 1,
    Left,
    Center,
    Right,
    Fill,
    Justify,
    CenterAcross
};
enum class Vertical : std::uint8_t { Top = 1, Center, Bottom };

// In the order of the numbers that .xls files hold, as are the patterns below.
enum class LineStyle : std::uint8_t {
    None,
    Thin,
    Medium,
    Dashed,
    Dotted,
    Thick,
    Double,
    Hair,
    MediumDashed,
    DashDot,
    MediumDashDot,
    DashDotDot,
    MediumDashDotDot,
    SlantedDashDot
};
struct CellBorder {
    LineStyle Style = LineStyle::None;
    CellColor Color = 0;
    bool operator==(const CellBorder&) const = default;
};

// The pattern's dots or lines have the foreground colour; a solid one shows nothing else.
namespace Pattern {
inline constexpr std::uint8_t None = 0;
inline constexpr std::uint8_t Solid = 1;
inline constexpr std::uint8_t LightGray = 4;  // a quarter of the dots
inline constexpr std::uint8_t Last = 18;
}  // namespace Pattern
struct CellFill {
    std::uint8_t Pattern = Pattern::None;
    CellColor Foreground = AutomaticColor;
    CellColor Background = AutomaticColor;
    bool operator==(const CellFill&) const = default;
};

struct CellFormat {
    std::string NumberFormat = "General";
    CellFont Font;
    Horizontal Align = Horizontal::General;
    Vertical VerticalAlign = Vertical::Bottom;
    bool WordWrap = false;
    CellBorder Left, Right, Top, Bottom;
    CellFill Fill;
    bool operator==(const CellFormat&) const = default;
};

}  // namespace zintra
