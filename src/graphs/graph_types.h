// The types and formats that planners choose from for a report graph, and the codes of the two
// together, by which graph assignments and the data of graphs name them.
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "platform/chart/chart.h"

namespace zintra {

struct GraphType {
    const char* Name;
    std::string_view Formats;   // their kind in the table of formats
    std::string_view Settings;  // their section in the settings
    int FirstStyle;             // of its formats that aren't plain ones
};
std::span<const GraphType> GraphTypes();

// Styles without steps of their own: a chart type as it is. The data of a graph name them by a
// word, and they come before all others: their codes are the places in this list, from 1.
struct PlainStyle {
    std::string_view Name;
    ChartType Chart;
    int GraphType;
    int Format;
};
std::span<const PlainStyle> PlainStyles();

inline constexpr int LastGraphStyle = 114;

// The type that a style from 1 to 114 belongs to.
int GraphTypeOfStyle(int style);
// `format` is the place in the list of the type.
int StyleOfFormat(int graphType, int format);
// The place of a style in the list of its type.
int FormatOfStyle(int style);
// The style that the data of a graph ask for: "BAR_2D", or a code. Nothing when there is none.
std::optional<int> StyleNamed(std::string_view name);

}  // namespace zintra
