// One function for each family of charts: draws the plot with its axes and labels into the room
// that title, legend and footnote leave.
#pragma once

#include "platform/chart/canvas.h"

namespace zintra {

void DrawFlatPlot(ChartCanvas& canvas, const ChartRect& room);  // bars, lines, areas, prices, Gantt
void DrawXYPlot(ChartCanvas& canvas, const ChartRect& room);    // XY, bubbles
void DrawRoundPlot(ChartCanvas& canvas, const ChartRect& room);    // polar, radar
void DrawPiePlot(ChartCanvas& canvas, const ChartRect& room);      // pies and rings, flat and solid
void DrawSolidPlot(ChartCanvas& canvas, const ChartRect& room);    // 3D bars, lines, areas, steps
void DrawSurfacePlot(ChartCanvas& canvas, const ChartRect& room);  // surface
void DrawContourPlot(ChartCanvas& canvas, const ChartRect& room);

// The ground and frame behind the plot, and the title when it is a strip above it.
void DrawPlotGround(ChartCanvas& canvas, const ChartRect& plot);
// The same for a plot that fills all its room; gives what is left within the frame.
ChartRect DrawGroundOfAll(ChartCanvas& canvas, const ChartRect& room);

// Heights of a surface that share a colour.
struct SurfaceBand {
    double Lowest;
    double Highest;
    ChartColor Color;
};
std::vector<SurfaceBand> SurfaceBands(const Chart& chart);

}  // namespace zintra
