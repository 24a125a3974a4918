// Numbers that readers and writers of Windows metafiles share.
#pragma once

#include <cstdint>

namespace zintra::metafile {

enum Function : std::uint16_t {
    End = 0,
    SetBackgroundMode = 0x0102,
    SetFillMode = 0x0106,
    SelectObject = 0x012D,
    SetTextAlign = 0x012E,
    CreatePatternBrush = 0x0142,
    DeleteObject = 0x01F0,
    SetTextColor = 0x0209,
    SetWindowOrigin = 0x020B,
    SetWindowExtent = 0x020C,
    LineTo = 0x0213,
    MoveTo = 0x0214,
    CreatePen = 0x02FA,
    CreateFont = 0x02FB,
    CreateBrush = 0x02FC,
    Polygon = 0x0324,
    Polyline = 0x0325,
    Ellipse = 0x0418,
    Rectangle = 0x041B,
    PolyPolygon = 0x0538,
    TextOut = 0x0A32,
    StretchBitmap = 0x0F43
};

inline constexpr std::int32_t kPlaceable = static_cast<std::int32_t>(0x9AC6CDD7);
inline constexpr int kUnits = 20;             // for each point
inline constexpr double kHalfCapital = 0.36;  // of the font's size

}  // namespace zintra::metafile
