/*
 * Translates between the code of a style and its pair of type and format. Codes 1 to 9 are places
 * in kPlain; from 10 on the codes run through the types in the order of kTypes. StyleOfFormat
 * holds the rule for this numbering, and FormatOfStyle finds the way back by trying it.
 */
#include "graphs/graph_types.h"

#include <algorithm>
#include <string>

#include "platform/text.h"

namespace zintra {
namespace {

// The first styles must ascend, as a type's codes end where the next one's begin: horizontal bars
// have 21 to 29. The places count too, since kPlain names types by them.
constexpr GraphType kTypes[] = {
    {"Bar Charts - Vertical", "VBar", "Bar Charts", 10},
    {"Bar Charts - Horizontal", "HBar", "Bar Charts", 21},
    {"Line Charts", "Line", "Line Charts", 30},
    {"Area Charts", "Area", "Area Charts", 45},
    {"Step Charts", "Step", "Step Charts", 51},
    {"Combination Charts", "Combo", "Combo Charts", 56},
    {"Pie Charts", "Pie", "Pie Charts", 61},
    {"Marker Charts", "Marker", "Line Charts", 73},
    {"Polar Charts", "Polar", "Polar Charts", 76},
    {"Radar Charts", "Radar", "Line Charts", 80},
    {"Bubble Charts", "Bubble", "Bubble Charts", 83},
    {"Doughnut Charts", "Doughnut", "Doughnut Charts", 86},
    {"Hi-Low Charts", "Hi-Low", "Combo Charts", 95},
    {"Gantt Charts", "Gantt", "Gantt Charts", 100},
    {"Contour/Surface Charts", "Surface", "Surface Charts", 106},
    {"Multi-Dimensional Charts", "Multi", "Multi Charts", 112},
};

// Stacked bars have a code of their own as a format too.
constexpr int kStackedBars = 5;
// The last two numbers are the place in kTypes and the place among the formats of that type.
// Moving a line changes the codes.
constexpr PlainStyle kPlain[] = {
    {"PIE_2D", ChartType::Pie2D, 6, 0},      {"PIE_3D", ChartType::Pie3D, 6, 7},
    {"BAR_2D", ChartType::Bar2D, 0, 0},      {"BAR_3D", ChartType::Bar3D, 0, 7},
    {"STACKED_BAR", ChartType::Bar2D, 0, 5}, {"LINE", ChartType::Line2D, 2, 0},
    {"TAPE", ChartType::Line3D, 2, 13},      {"AREA", ChartType::Area2D, 3, 0},
    {"3D_AREA", ChartType::Area3D, 3, 4},
};
constexpr int kPlainCount = static_cast<int>(std::size(kPlain));

}  // namespace

std::span<const GraphType> GraphTypes() {
    return kTypes;
}

std::span<const PlainStyle> PlainStyles() {
    return kPlain;
}

int GraphTypeOfStyle(int style) {
    if (style <= kPlainCount) return kPlain[style - 1].GraphType;
    // Finds the first type that starts later and steps back one: 25 stops at 30 and gives the
    // horizontal bars. For the last type the search ends behind the table, and the step back is
    // right there too.
    const auto* next = std::ranges::find_if(
        kTypes, [&](const GraphType& type) { return type.FirstStyle > style; });
    return static_cast<int>(std::prev(next) - std::begin(kTypes));
}

int StyleOfFormat(int graphType, int format) {
    int style = kTypes[graphType].FirstStyle + format;
    for (int plain = 1; plain <= kPlainCount; ++plain) {
        const PlainStyle& other = kPlain[plain - 1];
        // As a format, stacked bars keep a number in the run of their type: format 5 of the
        // vertical bars is 10 + 5 - 1 = 14.
        if (other.GraphType != graphType || plain == kStackedBars) continue;
        if (other.Format == format) return plain;
        // A plain format earlier in the list has a place but no number in the run. Format 8 of the
        // vertical bars is 18, less one each for formats 0 and 7, so 16.
        if (other.Format < format) --style;
    }
    return style;
}

int FormatOfStyle(int style) {
    if (style <= kPlainCount) return kPlain[style - 1].Format;
    // Ends because growing formats pass through all codes of the type's run: for 16 it tries 0 to
    // 8.
    const int type = GraphTypeOfStyle(style);
    int format = 0;
    while (StyleOfFormat(type, format) != style) ++format;
    return format;
}

std::optional<int> StyleNamed(std::string_view name) {
    const auto* plain = std::ranges::find_if(
        kPlain, [&](const PlainStyle& style) { return SameText(name, style.Name); });
    if (plain != std::end(kPlain)) return static_cast<int>(plain - std::begin(kPlain)) + 1;
    // Compares whole texts, so "14" is a code and "014" isn't.
    for (int style = 1; style <= LastGraphStyle; ++style) {
        if (name == std::to_string(style)) return style;
    }
    return std::nullopt;
}

}  // namespace zintra
