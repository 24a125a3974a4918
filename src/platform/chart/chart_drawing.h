// Turns a chart into shapes and texts that any device can draw. Curves are drawn as corners close
// enough for paper, so that a painter only needs filled outlines, lines and texts.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/chart/chart.h"
#include "platform/chart/chart_looks.h"

namespace zintra {

struct ChartRect {
    double X = 0;
    double Y = 0;
    double Width = 0;
    double Height = 0;
    double Right() const { return X + Width; }
    double Bottom() const { return Y + Height; }
    ChartSpot Middle() const { return {X + Width / 2, Y + Height / 2}; }
    bool Holds(const ChartRect& other) const {
        return X <= other.X && other.Right() <= Right() && Y <= other.Y &&
               other.Bottom() <= Bottom();
    }
    bool Meets(const ChartRect& other) const {
        return X < other.Right() && other.X < Right() && Y < other.Bottom() && other.Y < Bottom();
    }
};

enum class ChartPart : std::uint8_t {
    Ground,  // areas, walls and frames
    Grid,
    Axis,
    Value,  // bars, slices, lines, bubbles: what stands for amounts
    Side,   // the other faces of solid ones
    Mark,
    Guide,
    Legend,
    Title,
    Label
};

// Drawn in their order. Series and rows count from 0; -1 belongs to none.
struct ChartShape {
    ChartPart Part = ChartPart::Ground;
    int Series = -1;
    int Row = -1;
    std::vector<ChartSpot> Outline;
    bool Closed = true;
    ChartFill Fill;
    ChartPen Edge = NoChartPen;
    // One of several that make up a larger face: no gap may show between them.
    bool Joined = false;
    double Tile = 0;  // width of a picture that is repeated; 0 is its own size
};

// Drawn above all shapes. The spot is in the middle of the text's height.
struct ChartLabel {
    enum class Side : std::uint8_t { FromSpot, Centred, ToSpot };
    ChartPart Part = ChartPart::Label;
    int Series = -1;
    int Row = -1;
    std::string Text{};
    ChartFont Font{};
    ChartSpot At{};
    Side Stands = Side::Centred;
    bool Upwards = false;  // turned to the left by a quarter; it then begins at the spot's bottom
};

struct ChartDrawing {
    double Width = 0;
    double Height = 0;
    ChartRect Plot{};  // what the title, the legend and the footnote leave
    std::vector<ChartShape> Shapes{};
    std::vector<ChartLabel> Labels{};
};

using ChartTextWidth = std::function<double(const ChartFont&, std::string_view)>;  // points

// Width and height of the whole picture in points.
ChartDrawing DrawChart(const Chart& chart, const ChartLooks& looks, double width, double height,
                       const ChartTextWidth& textWidth);

}  // namespace zintra
