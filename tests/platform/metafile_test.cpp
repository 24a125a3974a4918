/*
 * Writes a small drawing as a metafile and reads it back, then feeds the reader damaged copies of
 * the same bytes. Both tests get their input from one builder, so a shape or label added there
 * changes the expected counts as well as the range of damage tried.
 */
#include "platform/chart/metafile.h"

#include <gtest/gtest.h>

#include "platform/error.h"

namespace zintra {
namespace {

std::string Written() {
    ChartDrawing drawing{.Width = 600, .Height = 375};
    ChartShape& bar = drawing.Shapes.emplace_back();
    bar.Outline = {{10, 20}, {50, 20}, {50, 300.5}, {10, 300.5}};
    bar.Fill = ChartFill::Solid(0x1F4E8C);
    // The outer bytes of this colour differ, so swapping red and blue on the way would show as
    // 0x0080FF.
    bar.Edge = {.Width = 0.5, .Color = 0xFF8000};
    ChartShape& line = drawing.Shapes.emplace_back();
    line.Outline = {{0, 0}, {100, 100}};
    line.Closed = false;
    line.Edge = {.Width = 2, .Color = 0x00FF00};
    drawing.Labels.push_back({.Text = "\x80 1,250",  // with a euro sign
                              .Font = {.Size = 12, .Bold = true, .Color = 0x2B3138},
                              .At = {300, 40},
                              .Stands = ChartLabel::Side::ToSpot});
    return WriteMetafile(drawing, {}, [](const ChartShape&) { return DotPicture{}; });
}

TEST(Metafile, HoldsADrawing) {
    const ChartDrawing read = ReadMetafile(Written());
    EXPECT_EQ(read.Width, 600);
    EXPECT_EQ(read.Height, 375);
    ASSERT_EQ(read.Shapes.size(), 2U);
    // Positions may shift slightly through the file's own units, hence a tolerance instead of
    // equality.
    EXPECT_NEAR(read.Shapes[0].Outline[2].Y, 300.5, 0.05);
    EXPECT_EQ(read.Shapes[0].Fill.First, 0x1F4E8CU);
    EXPECT_EQ(read.Shapes[0].Edge.Color, 0xFF8000U);
    EXPECT_FALSE(read.Shapes[1].Closed);
    ASSERT_EQ(read.Labels.size(), 1U);
    EXPECT_EQ(read.Labels[0].Text, "\x80 1,250");
    EXPECT_EQ(read.Labels[0].Font.Size, 12);
    EXPECT_TRUE(read.Labels[0].Font.Bold);
    EXPECT_NEAR(read.Labels[0].At.Y, 40, 0.1);
    EXPECT_EQ(read.Labels[0].Stands, ChartLabel::Side::ToSpot);
}

// Planners choose such files, so whatever they hold is either drawn or refused.
TEST(Metafile, SurvivesDamage) {
    const std::string whole = Written();
    // Only a RuntimeError counts as a refusal; another exception leaves the lambda and fails the
    // test.
    const auto read = [](const std::string& content) {
        try {
            ReadMetafile(content);
        } catch (const RuntimeError&) {
        }
    };
    // Tries each proper beginning of the file, from no bytes up to all but the last.
    for (std::size_t length = 0; length < whole.size(); ++length) read(whole.substr(0, length));
    for (std::size_t i = 0; i < whole.size(); ++i) {
        for (const char byte : {'\x00', '\x7F', '\xFF'}) {
            std::string damaged = whole;
            damaged[i] = byte;
            read(damaged);
        }
    }
    EXPECT_THROW(ReadMetafile("GIF89a, which is something else"), RuntimeError);
}

}  // namespace
}  // namespace zintra
