#include "graphs/graph_figures.h"

#include <gmock/gmock.h>

#include <cmath>

namespace zintra {
namespace {

using testing::ElementsAre;

GraphData Pie() {
    GraphData graph;
    graph.BottomTitle = "Start of 2017 = $500";
    graph.Type = "PIE_2D";
    graph.Values = {{"Amount"}, {"House", "Cash"}, {{400}, {100}}, {}};
    return graph;
}

GraphData Years() {
    GraphData graph;
    graph.BottomTitle = "Year";
    graph.Type = "BAR_2D";
    graph.Values = {{"Income", "Taxes"}, {"2017", "2018"}, {{90'000, 12'345.5}, {ChartGap, 0}}, {}};
    return graph;
}

TEST(GraphFigures, ComeBackAsTheyWere) {
    const Sheet sheet = FiguresOf(Years());
    EXPECT_EQ(sheet.TabbedText({1, 1, 3, 3}),
              "Year\tIncome\tTaxes\r\n2017\t90,000.00\t12,345.50\r\n2018\t\t0.00\r\n");
    const GraphData back = WithFigures(Years(), sheet);
    EXPECT_EQ(back.BottomTitle, "Year");
    EXPECT_THAT(back.Values.Columns, ElementsAre("Income", "Taxes"));
    EXPECT_THAT(back.Values.Rows, ElementsAre("2017", "2018"));
    EXPECT_EQ(back.Values.At(0, 1), 12'345.5);
    EXPECT_TRUE(std::isnan(back.Values.At(1, 0)));
    EXPECT_EQ(back.Values.At(1, 1), 0);
}

TEST(GraphFigures, AreTakenFromOtherProgramsToo) {
    Sheet sheet = FiguresOf(Years());
    sheet.LoadTabbedText("$1,200\t(300)\n\tnone\n\t\n2020\t-5\n", 2, 2);
    // Row 2: amounts as they are written elsewhere; row 4 is empty; "2020" slid into the figures.
    const GraphData graph = WithFigures(Years(), sheet);
    EXPECT_EQ(graph.Values.At(0, 0), 1200);
    EXPECT_EQ(graph.Values.At(0, 1), -300);
    EXPECT_TRUE(std::isnan(graph.Values.At(1, 1)));
    EXPECT_EQ(TextAmongFigures(sheet), "none");
    EXPECT_EQ(graph.Values.Rows.size(), 3U);
    EXPECT_EQ(graph.Values.At(2, 0), 2020);
}

TEST(GraphFigures, AddUpASlicedTotalAnew) {
    Sheet sheet = FiguresOf(Pie());
    sheet.SetEntry(3, 2, "1,100");
    EXPECT_EQ(WithFigures(Pie(), sheet).BottomTitle, "Start of 2017 = $1,500");
    sheet.ClearContents({1, 1, 3, 2});
    EXPECT_TRUE(WithFigures(Pie(), sheet).Values.Rows.empty());
}

}  // namespace
}  // namespace zintra
