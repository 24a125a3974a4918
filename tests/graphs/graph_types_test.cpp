#include "graphs/graph_types.h"

#include <gmock/gmock.h>

#include <set>

#include "graphs/chart_formats.h"
#include "tests/support/program_file.h"

namespace zintra {
namespace {

// Stations have these codes in their files.
TEST(GraphTypes, EveryFormatHasAStyleOfItsOwn) {
    const ChartFormats formats(ProgramFile("Graphs/formats.tsv"),
                               ProgramFile("Graphs/drawings.tsv"));
    const auto styleOf = [&](std::string_view type, std::string_view name) {
        for (int i = 0; i < static_cast<int>(GraphTypes().size()); ++i) {
            if (type != GraphTypes()[static_cast<std::size_t>(i)].Name) continue;
            for (const ChartFormat& format : formats.All()) {
                if (format.Kind == GraphTypes()[static_cast<std::size_t>(i)].Formats &&
                    format.Name == name) {
                    return StyleOfFormat(i, format.Number);
                }
            }
        }
        return 0;
    };
    struct {
        const char* Type;
        const char* Format;
        int Style;
    } const cases[] = {
        {"Bar Charts - Vertical", "2D Bar", 3},
        {"Bar Charts - Vertical", "2D Labeled", 10},
        {"Bar Charts - Vertical", "2D Stacked", 14},
        {"Bar Charts - Vertical", "3D Bar", 4},
        {"Bar Charts - Vertical", "3D +/- Floating", 20},
        {"Bar Charts - Horizontal", "2D Labeled", 22},
        {"Line Charts", "2D Guidelines", 41},
        {"Line Charts", "3D Line", 7},
        {"Line Charts", "3D Line Styles", 44},
        {"Area Charts", "3D Area", 9},
        {"Area Charts", "3D Smoothed", 50},
        {"Pie Charts", "2D Sorting", 66},
        {"Pie Charts", "3D Pie Chart", 2},
        {"Pie Charts", "3D Top Radius", 72},
        {"Multi-Dimensional Charts", "3D Multi-Dimensional Pie", 114},
    };
    for (const auto& [type, format, style] : cases) EXPECT_EQ(styleOf(type, format), style);

    std::set<int> styles;
    for (int type = 0; type < static_cast<int>(GraphTypes().size()); ++type) {
        for (const ChartFormat& format : formats.All()) {
            if (format.Kind != GraphTypes()[static_cast<std::size_t>(type)].Formats) continue;
            const int style = StyleOfFormat(type, format.Number);
            styles.insert(style);
            EXPECT_EQ(GraphTypeOfStyle(style), type) << style;
            EXPECT_EQ(FormatOfStyle(style), format.Number) << style;
        }
    }
    EXPECT_EQ(styles.size(), 113U);
    EXPECT_EQ(*styles.begin(), 1);
    EXPECT_EQ(*styles.rbegin(), LastGraphStyle);
    EXPECT_FALSE(styles.contains(5));  // stacked bars as data name them
}

}  // namespace
}  // namespace zintra
