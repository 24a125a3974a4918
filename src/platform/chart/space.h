// A box in space as a chart's viewer sees it. The box is as wide and deep as told and 1 high; its
// front lower left corner is the origin, x runs to the right, y up, z towards the viewer.
#pragma once

#include <vector>

#include "platform/chart/chart_drawing.h"

namespace zintra {

struct SpaceSpot {
    double X = 0;
    double Y = 0;
    double Z = 0;
};

class ChartCamera {
  public:
    ChartCamera(const SolidView& view, double width, double depth);

    // Makes the box as large as the room allows, in its middle.
    void Fit(const ChartRect& room);
    double PointsPerUnit() const { return scale_; }
    ChartSpot Project(const SpaceSpot& spot) const;
    const SpaceSpot& Eye() const { return eye_; }

    // How bright a side is that looks this way: 1 shows its colour as it is.
    double LightOn(const SpaceSpot& normal) const;

  private:
    ChartSpot Flattened(const SpaceSpot& spot) const;

    const SolidView view_;
    const double width_;
    const double depth_;
    SpaceSpot right_;
    SpaceSpot up_;
    SpaceSpot towards_;  // the viewer
    double distance_ = 0;
    ChartSpot aside_;  // the eye beside the line to the box's middle; where depth runs if oblique
    SpaceSpot eye_;
    double scale_ = 1;
    ChartSpot origin_;
};

// A flat side of a solid body.
struct SpaceFace {
    static constexpr unsigned AllEdges = ~0U;  // for any number of corners
    std::vector<SpaceSpot> Corners;
    unsigned Edges = AllEdges;  // a bit for each line from a corner to the next that is to be seen
};

// Draws those sides of a convex body that the viewer sees, in the look of the value.
class ChartCanvas;
struct ValueRef;
void DrawBody(ChartCanvas& canvas, const ChartCamera& camera, const std::vector<SpaceFace>& faces,
              ValueRef value);

// Sides of a body between two outlines with as many corners each.
std::vector<SpaceFace> BodyBetween(const std::vector<SpaceSpot>& base,
                                   const std::vector<SpaceSpot>& top);

}  // namespace zintra
