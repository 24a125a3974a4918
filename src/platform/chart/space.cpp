/*
 * Turns places in the space of a solid chart into points on the picture, and draws bodies from
 * those of their faces that the viewer can see. The camera's constructor sets the directions and
 * the eye; Fit then sets scale and origin, and has to run before Project gives places within the
 * room. BodyBetween makes the faces of a bar, and DrawBody tests each against the eye, projects
 * its corners and shades it with LightOn. Bodies are not sorted here, so callers must draw the
 * farthest first.
 */
#include "platform/chart/space.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/chart/canvas.h"

namespace zintra {
namespace {

constexpr double kObliqueDepth = 0.35;  // how long the depth is drawn

SpaceSpot operator-(const SpaceSpot& a, const SpaceSpot& b) {
    return {a.X - b.X, a.Y - b.Y, a.Z - b.Z};
}
double Dot(const SpaceSpot& a, const SpaceSpot& b) {
    return a.X * b.X + a.Y * b.Y + a.Z * b.Z;
}
SpaceSpot Cross(const SpaceSpot& a, const SpaceSpot& b) {
    return {a.Y * b.Z - a.Z * b.Y, a.Z * b.X - a.X * b.Z, a.X * b.Y - a.Y * b.X};
}
double Length(const SpaceSpot& a) {
    return std::sqrt(Dot(a, a));
}
double Radians(double degrees) {
    return degrees * std::numbers::pi / 180;
}

// The plain average of the corners, in which repeated ones count again. It needs at least one
// corner, as it divides by their number.
SpaceSpot MiddleOf(const std::vector<SpaceSpot>& corners) {
    SpaceSpot sum;
    for (const SpaceSpot& corner : corners) {
        sum = {sum.X + corner.X, sum.Y + corner.Y, sum.Z + corner.Z};
    }
    const auto count = static_cast<double>(corners.size());
    return {sum.X / count, sum.Y / count, sum.Z / count};
}

// Works for sides with repeated corners too: the sum over all corners is twice the area.
SpaceSpot NormalOf(const std::vector<SpaceSpot>& corners) {
    SpaceSpot sum;
    for (std::size_t i = 1; i + 1 < corners.size(); ++i) {
        const SpaceSpot part = Cross(corners[i] - corners[0], corners[i + 1] - corners[0]);
        sum = {sum.X + part.X, sum.Y + part.Y, sum.Z + part.Z};
    }
    return sum;
}

}  // namespace

ChartCamera::ChartCamera(const SolidView& view, double width, double depth)
    : view_(view), width_(width), depth_(depth) {
    const double turn = Radians(view.Rotation);
    const double rise = Radians(std::clamp(view.Elevation, 0.0, 90.0));
    if (view.Oblique) {
        right_ = {1, 0, 0};
        up_ = {0, 1, 0};
        towards_ = {0, 0, 1};
        // The shift on the picture for each unit of depth. A rotation of 60 and an elevation of 30
        // degrees give 0.35 * 0.5 = 0.175 both ways, so a place one unit back moves that far right
        // and up.
        aside_ = {kObliqueDepth * std::cos(turn), kObliqueDepth * std::sin(rise)};
        const double far = 1e4 * (width + depth + 1);
        // Moving along this line leaves a place where it is on the oblique picture. An eye far out
        // on it sees nearly the same faces that the slanted drawing shows.
        eye_ = {aside_.X * far, aside_.Y * far, far};
        return;
    }
    towards_ = {std::cos(turn) * std::cos(rise), std::sin(rise), std::sin(turn) * std::cos(rise)};
    right_ = {std::sin(turn), 0, -std::cos(turn)};
    up_ = Cross(towards_, right_);
    // Half the diagonal of the box, whose height is 1. No corner is farther from the middle, and
    // the distance is at least 1.6 times as much, so the eye stays outside the box.
    const double radius = std::sqrt(width * width + depth * depth + 1) / 2;
    distance_ = radius * (1.6 + 1.8 * std::clamp(view.Eye[2], 0.0, 10.0));
    aside_ = {(view.Eye[0] - 0.5) * radius, (view.Eye[1] - 0.5) * radius};
    const auto along = [&](double SpaceSpot::*axis) {
        return right_.*axis * aside_.X + up_.*axis * aside_.Y + towards_.*axis * distance_;
    };
    eye_ = {width / 2 + along(&SpaceSpot::X), 0.5 + along(&SpaceSpot::Y),
            -depth / 2 + along(&SpaceSpot::Z)};
}

ChartSpot ChartCamera::Flattened(const SpaceSpot& spot) const {
    if (view_.Oblique) return {spot.X - spot.Z * aside_.X, -(spot.Y - spot.Z * aside_.Y)};
    const SpaceSpot from = spot - SpaceSpot{width_ / 2, 0.5, -depth_ / 2};
    // Scales by distance: with the eye 4 units away, a place 2 units nearer than the middle is
    // drawn 4 / 2 = 2 times as large. The lower limit keeps places at or behind the eye from
    // dividing by 0 or turning over.
    const double nearer = distance_ / std::max(distance_ - Dot(from, towards_), distance_ / 100);
    return {aside_.X + (Dot(from, right_) - aside_.X) * nearer,
            -(aside_.Y + (Dot(from, up_) - aside_.Y) * nearer)};
}

ChartSpot ChartCamera::Project(const SpaceSpot& spot) const {
    const ChartSpot flat = Flattened(spot);
    return {origin_.X + flat.X * scale_, origin_.Y + flat.Y * scale_};
}

// Measures the eight corners of the box unscaled. Straight edges stay straight on the picture, so
// nothing inside reaches beyond them. A box of 2 by 1 in a room of 400 by 300 gets the smaller of
// 200 and 300.
void ChartCamera::Fit(const ChartRect& room) {
    double left = 1e300;
    double right = -1e300;
    double top = 1e300;
    double bottom = -1e300;
    for (const double x : {0.0, width_}) {
        for (const double y : {0.0, 1.0}) {
            for (const double z : {0.0, -depth_}) {
                const ChartSpot corner = Flattened({x, y, z});
                left = std::min(left, corner.X);
                right = std::max(right, corner.X);
                top = std::min(top, corner.Y);
                bottom = std::max(bottom, corner.Y);
            }
        }
    }
    scale_ = std::min(room.Width / (right - left), room.Height / (bottom - top));
    // Keeps the scale positive when the room has shrunk to nothing; the box may then be larger
    // than the room.
    scale_ = std::max(scale_, 1.0);
    origin_ = {room.Middle().X - scale_ * (left + right) / 2,
               room.Middle().Y - scale_ * (top + bottom) / 2};
}

double ChartCamera::LightOn(const SpaceSpot& normal) const {
    const double length = Length(normal);
    if (length == 0 || !view_.Shades) return 1;
    if (view_.Light) {
        // The light's third number is its height, its second how far it stands behind the chart.
        const SpaceSpot light{(*view_.Light)[0], (*view_.Light)[2], -(*view_.Light)[1]};
        const double falls =
            std::max(Dot(normal, light) / length / std::max(Length(light), 1e-9), 0.0);
        // From 1.05 in full light down to 0.65 without any, if Ambient is 0. With Ambient at 1 the
        // darkest is 0.85.
        return 1.05 - (1 - std::clamp(view_.Ambient, 0.0, 1.0) * 0.5) * 0.4 * (1 - falls);
    }
    // Even light: what faces the viewer has its colour, the right is darker, the top lighter.
    const double across = Dot(normal, right_) / length;
    const double upwards = normal.Y / length;
    const double near = Dot(normal, towards_) / length;
    // A face turned straight to the viewer gets 0.8 + 0.2 = 1. A top seen from 30 degrees gets 0.8
    // + 0.1 + 0.22 = 1.12, and a right side seen edge on 0.6.
    return std::clamp(0.8 + 0.2 * near + 0.22 * upwards - 0.2 * across, 0.5, 1.12);
}

// Expects a convex body: its visible faces then never cover one another, and their order does not
// matter.
void DrawBody(ChartCanvas& canvas, const ChartCamera& camera, const std::vector<SpaceFace>& faces,
              ValueRef value) {
    std::vector<SpaceSpot> all;
    for (const SpaceFace& face : faces) {
        all.insert(all.end(), face.Corners.begin(), face.Corners.end());
    }
    const SpaceSpot middle = MiddleOf(all);
    const ChartFill fill = canvas.FillOf(value);
    const bool plain = fill.Is == ChartFill::Kind::Solid;
    const ChartPen edge = canvas.Source.View.Edges || !plain ? canvas.EdgeOf(value) : NoChartPen;
    for (const SpaceFace& face : faces) {
        SpaceSpot normal = NormalOf(face.Corners);
        if (Length(normal) < 1e-12) continue;
        const SpaceSpot at = MiddleOf(face.Corners);
        // The corners may run either way round. The middle of the body lies behind each face, so a
        // normal that points towards it is turned outwards, as the test against the eye and the
        // shading need.
        if (Dot(normal, at - middle) < 0) normal = {-normal.X, -normal.Y, -normal.Z};
        if (Dot(normal, camera.Eye() - at) <= 0) continue;
        std::vector<ChartSpot> outline;
        for (const SpaceSpot& corner : face.Corners) outline.push_back(camera.Project(corner));
        const bool outlined = edge.Style != 0 && face.Edges == SpaceFace::AllEdges;
        std::vector<std::vector<ChartSpot>> lines;
        // If just some edges are wanted, they are drawn as lines of their own after the face, so
        // that its fill does not cover them. They are gathered here because the outline is moved
        // away below.
        for (std::size_t i = 0; i < outline.size() && edge.Style != 0 && !outlined; ++i) {
            if ((face.Edges >> i & 1) != 0) {
                lines.push_back({outline[i], outline[(i + 1) % outline.size()]});
            }
        }
        ChartShape& shape = canvas.Shape(ChartPart::Side, std::move(outline), value);
        shape.Fill = Shaded(fill, camera.LightOn(normal));
        shape.Joined = !outlined;
        if (outlined) shape.Edge = edge;
        for (std::vector<ChartSpot>& line : lines) {
            canvas.Line(ChartPart::Side, std::move(line), edge, value);
        }
    }
}

// Joins corner i of the base to corner i of the top, so both need the same number of corners in
// the same order. The bits 0b0101 keep the edges along base and top and leave out the two that run
// between them.
std::vector<SpaceFace> BodyBetween(const std::vector<SpaceSpot>& base,
                                   const std::vector<SpaceSpot>& top) {
    std::vector<SpaceFace> faces{{base}, {top}};
    const bool round = base.size() > 8;  // only the ends of a cylinder have edges
    for (std::size_t i = 0; i < base.size(); ++i) {
        const std::size_t next = (i + 1) % base.size();
        faces.push_back(
            {{base[i], base[next], top[next], top[i]}, round ? 0b0101U : SpaceFace::AllEdges});
    }
    return faces;
}

}  // namespace zintra
