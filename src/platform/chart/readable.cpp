/*
 * Compares the colours of labels with what has been drawn beneath them and changes those that
 * would be hard to read. MakeReadable samples the ground at three spots along each text, where the
 * topmost shape decides, and either keeps the colour, swaps it or puts a box behind the text. It
 * judges the shapes that are there when it is called, so the plot has to be drawn before.
 */
#include "platform/chart/readable.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace zintra {
namespace {

constexpr double kLeastContrast = 2.1;
constexpr double kContrastOnDark = 3;  // dark letters on a dark ground are lost sooner
constexpr double kGoodContrast = 3;    // asked of a colour that replaces another
constexpr ChartColor kDark = 0x20262D;
constexpr ChartColor kLight = 0xFFFFFF;

// How bright the eye finds a colour, from 0 to 1.
double Brightness(ChartColor color) {
    // Red, green and blue are taken from the high byte down, made linear and weighted. The weights
    // add up to 1, so black gives 0 and white 1.
    double sum = 0;
    const std::array<double, 3> weights{0.2126, 0.7152, 0.0722};
    for (std::size_t i = 0; i < weights.size(); ++i) {
        const double part = ((color >> (16 - 8 * i)) & 0xFF) / 255.0;
        sum += weights[i] * (part <= 0.04 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4));
    }
    return sum;
}

bool IsClear(ChartColor text, ChartColor ground) {
    return Contrast(text, ground) >= (Brightness(ground) < 0.2 ? kContrastOnDark : kLeastContrast);
}

// How far a gradient has come at the spot, from its first colour to the second.
double GradientShare(const ChartShape& shape, const ChartSpot& spot) {
    // Measured within the box around the outline, which must have at least one spot. The tiny
    // least size keeps a shape without width or height from dividing by zero.
    const auto [left, right] = std::ranges::minmax(shape.Outline, {}, &ChartSpot::X);
    const auto [top, bottom] = std::ranges::minmax(shape.Outline, {}, &ChartSpot::Y);
    const double x = (spot.X - left.X) / std::max(right.X - left.X, 1e-9);
    const double y = (spot.Y - top.Y) / std::max(bottom.Y - top.Y, 1e-9);
    switch (shape.Fill.Gradient) {
        case GradientKind::Downwards:
            return y;
        case GradientKind::ToTheRight:
            return x;
        case GradientKind::Rectangles:
            // 0 in the middle and 1 at the edge; a spot at x 0.75 and y 0.5 has come half of the
            // way.
            return 2 * std::max(std::abs(x - 0.5), std::abs(y - 0.5));
        case GradientKind::Ovals:
            // From the middle to a corner it is about 0.707, so the second colour is all but
            // reached there.
            return std::min(std::hypot(x - 0.5, y - 0.5) / 0.71, 1.0);
    }
    return 0;
}

// Even is false where one colour cannot speak for the ground. Where no shape lies, the ground is
// white and even.
struct Ground {
    ChartColor Color = kLight;
    bool Even = true;
};

// What is seen at the spot: the last shape drawn there.
Ground GroundAt(const std::vector<ChartShape>& shapes, const ChartSpot& spot) {
    for (auto shape = shapes.rbegin(); shape != shapes.rend(); ++shape) {
        if (!Contains(*shape, spot)) continue;
        const ChartFill& fill = shape->Fill;
        if (fill.Is == ChartFill::Kind::Gradient)
            return {Blended(fill.First, fill.Second, GradientShare(*shape, spot)), true};
        return {fill.First, fill.Is == ChartFill::Kind::Solid};
    }
    return {};
}

}  // namespace

// The added 0.05 keeps black from dividing by zero and sets the top of the range: 1.05 / 0.05 =
// 21. The order of the colours makes no difference.
double Contrast(ChartColor a, ChartColor b) {
    const double first = Brightness(a) + 0.05;
    const double second = Brightness(b) + 0.05;
    return std::max(first, second) / std::min(first, second);
}

ChartColor LineColorOn(ChartColor ground, ChartColor line) {
    constexpr double kLost = 1.15;  // as light as the ground; tints alone hardly tell thin lines
    return Contrast(ground, line) < kLost ? Shaded(line, 0.6) : line;
}

void MakeReadable(ChartCanvas& canvas) {
    std::vector<ChartShape>& shapes = canvas.Drawing().Shapes;
    std::vector<ChartRect> boxes;
    for (ChartLabel& label : canvas.Drawing().Labels) {
        if (label.Part == ChartPart::Title || label.Part == ChartPart::Legend) continue;
        const ChartRect place = canvas.Bounds(label);
        bool even = true;
        bool clear = true;
        double darkest = 21;  // contrasts of both colours at their worst spot
        double lightest = 21;
        // Near both ends and in the middle, along the direction in which the text runs, so that a
        // label half on a bar and half beside it is noticed.
        for (const double share : {0.03, 0.5, 0.97}) {
            const Ground ground = GroundAt(
                shapes, label.Upwards ? ChartSpot{place.Middle().X, place.Y + place.Height * share}
                                      : ChartSpot{place.X + place.Width * share, place.Middle().Y});
            even &= ground.Even;
            clear &= IsClear(label.Font.Color, ground.Color);
            darkest = std::min(darkest, Contrast(kDark, ground.Color));
            lightest = std::min(lightest, Contrast(kLight, ground.Color));
        }
        if (even && clear) continue;
        // On a ground that is white at one end and black at the other, each of the two colours
        // fails somewhere, so a box is needed there as well.
        if (!even || std::max(darkest, lightest) < kGoodContrast) {
            boxes.push_back(place);
            // The box is white, so a pale text has to turn dark on it.
            if (Contrast(label.Font.Color, kLight) < kLeastContrast) label.Font.Color = kDark;
        } else {
            label.Font.Color = darkest > lightest ? kDark : kLight;
        }
    }
    // Boxes wait until all labels have been judged by the drawing itself. They are 2 wider than
    // the text on either side.
    for (const ChartRect& box : boxes) {
        canvas.Area({.Fill = ChartFill::Solid(kLight)},
                    {box.X - 2, box.Y, box.Width + 4, box.Height});
    }
}

}  // namespace zintra
