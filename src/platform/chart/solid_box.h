// The box that solid charts stand in: its walls with their lines, the labels of its axes, and the
// place of every name, value and series within it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/chart/canvas.h"
#include "platform/chart/plotted_series.h"
#include "platform/chart/space.h"
#include "platform/chart/value_scale.h"

namespace zintra {

// A place within the box, each from 0 to 1: along the names, up the values, and into the depth.
struct InsideBox {
    double Along;
    double Up;
    double Deep;
};

class SolidBox {
  public:
    SolidBox(ChartCanvas& canvas, const ChartRect& room, const std::vector<PlottedSeries>& all);

    void DrawWalls();
    void DrawAxisLabels();

    bool IsLevel() const { return level_; }  // values run to the right, names downwards
    bool HasDates() const { return gantt_; }
    int Lanes() const { return lanes_; }
    std::size_t Rows() const { return rows_; }
    const ChartCamera& Camera() const { return camera_; }
    const ValueScale& Scale() const { return *scale_; }
    double Width() const { return width_; }
    double Depth() const { return depth_; }

    SpaceSpot At(const InsideBox& place) const;
    ChartSpot OnPicture(const InsideBox& place) const { return camera_.Project(At(place)); }
    InsideBox Eye() const;
    double RowShare(double row) const;
    double LaneMiddle(int lane) const;
    double LaneHalf() const;
    // Kept within the box.
    double ValueShare(double value) const;

  private:
    const ChartAxis& Axis(Chart::AxisName name) const { return chart_.Axes[name]; }
    double BoxWidth() const;
    double BoxDepth() const;
    ValueScale MakeScale(double length) const;
    void Fit();
    double ToLabel() const;

    double FarSide() const;
    double FarBack() const;
    SpaceSpot InBox(double x, double y, double deep) const {
        return {x * width_, y, -deep * depth_};
    }
    std::vector<ChartSpot> Projected(const std::vector<SpaceSpot>& corners) const;
    void DrawThickness(const std::vector<SpaceSpot>& corners, SpaceSpot outwards, ChartColor color);
    void DrawWallLines();

    struct UprightEdge {
        double X;
        double Deep;
        double Place;
    };
    UprightEdge OuterEdge(bool atRight) const;
    double UprightLength(bool atRight, double from, double to) const;
    int UprightStep(const ChartAxis& axis, std::size_t parts, bool atRight) const;
    bool HasRoomFor(const ChartLabel& label) const;
    void MakeAxisLabels();
    void UprightLabel(const ChartAxis& axis, const std::string& text, double height, bool atRight,
                      int row);
    void UprightValues(const ChartAxis& axis, bool atRight);
    void UprightNames(const ChartAxis& axis, const std::vector<std::string>& names);
    void AlongEdge(const ChartAxis& axis, const std::vector<std::string>& names,
                   const std::vector<SpaceSpot>& places);
    void MakeGroups(double front);
    void MakeTitles(double front);

    ChartCanvas& canvas_;
    const Chart& chart_;
    const ChartRect room_;
    const std::vector<PlottedSeries>& all_;
    const bool surface_;  // reaches from the first name to the last
    const int lanes_;
    const std::size_t rows_;
    const bool gantt_;
    const bool level_;
    const double width_;
    const double depth_;
    ChartCamera camera_;
    std::optional<ValueScale> scale_;
    std::vector<ChartLabel> axisLabels_;
};

}  // namespace zintra
