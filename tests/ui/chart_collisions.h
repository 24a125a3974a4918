// Texts of a drawn chart that a reader couldn't tell apart.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/chart/chart_drawing.h"

namespace zintra {

// For drawings without a screen.
inline double SameWidthForAll(const ChartFont& font, std::string_view text) {
    return 0.5 * font.Size * static_cast<double>(text.size());
}

// Where a label stands, as the drawing describes it.
inline ChartRect PlaceOf(const ChartLabel& label, const ChartTextWidth& width) {
    const double length = width(label.Font, label.Text);
    const double height = label.Font.Size * 0.75;  // letters without the room around them
    const double before = label.Stands == ChartLabel::Side::FromSpot  ? 0
                          : label.Stands == ChartLabel::Side::Centred ? length / 2
                                                                      : length;
    if (label.Upwards) {
        return {label.At.X - height / 2, label.At.Y - length + before, height, length};
    }
    return {label.At.X - before, label.At.Y - height / 2, length, height};
}

// Texts that leave the picture or cover each other, and shapes that leave it.
inline std::string Collisions(const ChartDrawing& drawing, const ChartTextWidth& width) {
    std::string found;
    for (const ChartShape& shape : drawing.Shapes) {
        for (const ChartSpot& spot : shape.Outline) {
            if (spot.X > -1 && spot.Y > -1 && spot.X < drawing.Width + 1 &&
                spot.Y < drawing.Height + 1) {
                continue;
            }
            found += "A shape of series " + std::to_string(shape.Series) + " leaves the picture. ";
            break;
        }
    }
    std::vector<std::pair<ChartRect, std::string>> places;
    for (const ChartLabel& label : drawing.Labels) {
        const ChartRect place = PlaceOf(label, width);
        if (place.X < 0 || place.Y < 0 || place.Right() > drawing.Width ||
            place.Bottom() > drawing.Height) {
            found += "\"" + label.Text + "\" leaves the picture. ";
        }
        for (const auto& [other, text] : places) {
            if (place.Meets(other)) found += "\"" + label.Text + "\" covers \"" + text + "\". ";
        }
        places.emplace_back(place, label.Text);
    }
    return found;
}

}  // namespace zintra
