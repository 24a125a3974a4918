#include "graphs/report_chart.h"

#include <gmock/gmock.h>

#include <cmath>

#include "graphs/graph_types.h"
#include "platform/error.h"
#include "tests/support/program_file.h"

namespace zintra {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr int kStackedAreas = 1;   // places among the formats of their type
constexpr int kStackedShares = 6;  // of bars

GraphData Graph(const std::string& type, const std::string& rows) {
    return ReadGraphData("\"qvgraph\",\"v1.0\"\r\n\"GraphType\",\"" + type +
                             "\"\r\n\"GRAPHTITLE\",\"Savings\"\r\n\"LEFTTITLE\",\"Dollars\"\r\n"
                             "\"DATA\",3\r\n\"\",\"A\",\"B\"\r\n" +
                             rows,
                         "G.TMP");
}

Chart Draw(const GraphData& data, std::optional<GraphAssignment> assignment = std::nullopt) {
    static const ChartFormats formats(ProgramFile("Graphs/formats.tsv"),
                                      ProgramFile("Graphs/drawings.tsv"));
    static const ChartSettings settings("", ProgramFile("QVG50D.INI"));
    return MakeReportChart(data, assignment ? &*assignment : nullptr, formats, settings);
}

TEST(ReportChart, ScalesAmountsByTheLargest) {
    const auto title = [](const char* rows) {
        return Draw(Graph("BAR_2D", rows)).Axes[Chart::Y].Title;
    };
    EXPECT_EQ(title("\"2025\",999,-5"), "Dollars");
    EXPECT_EQ(title("\"2025\",0,-1000"), "Thousands of Dollars");
    EXPECT_EQ(title("\"2025\",999999,0"), "Thousands of Dollars");
    const GraphData stack = Graph("STACKED_BAR", "\"2025\",600000,500000\r\n");
    EXPECT_EQ(Draw(stack).Axes[Chart::Y].Title, "Thousands of Dollars");
    const Chart chart =
        Draw(Graph("BAR_2D", "\"2025\",1000000,-2500000\r\n\"2026\",,7\r\n\r\n \r\n"));
    EXPECT_EQ(chart.Data.Rows.size(), 2U);
    EXPECT_EQ(chart.Axes[Chart::Y].Title, "Millions of Dollars");
    EXPECT_THAT(chart.Data.Values.front(), ElementsAre(1, -2.5));
    EXPECT_TRUE(std::isnan(chart.Data.At(1, 0)));
    EXPECT_THAT(chart.Series[1].Texts, ElementsAre("-$2,500,000", "$7"));
    const GraphData slices = ReadGraphData(
        "\"QVGRAPH\",\"V1.0\"\r\n\"GRAPHTYPE\",\"BAR_2D\"\r\n\"DATA\",2\r\n\"\",\"Dollars\"\r\n"
        "\"Cash\",8000\r\n\"None\",0\r\n",
        "G.TMP");
    EXPECT_EQ(Draw(slices).Axes[Chart::Y].Title, "Thousands of Dollars");
    EXPECT_THAT(Draw(slices).Series[0].Texts, ElementsAre("$8,000", ""));
}

TEST(ReportChart, MakesASliceOfEachAmount) {
    const Chart chart = Draw(Graph("PIE_2D", "\"Cash\",950.6,1\r\n\"None\",0,1\r\n\"Home\",7,1"));
    EXPECT_THAT(chart.Data.Columns, ElementsAre("$951 Cash", "$7 Home"));
    EXPECT_THAT(chart.Data.Values, ElementsAre(ElementsAre(950.6, 7)));
    EXPECT_EQ(chart.Series.front().Labels, LabelPlace::Outside);
    EXPECT_FALSE(chart.Legend.Visible);
}

TEST(ReportChart, SaysWhatItsTypeLeavesOut) {
    const GraphData loss = Graph("PIE_2D", "\"2025\",5,1\r\n\"2026\",-3,1");
    EXPECT_THAT(AmountsLeftOut(Draw(loss), loss), HasSubstr("below 0"));
    const GraphAssignment bars{"001", "", 3, false, 0, 0};
    EXPECT_EQ(AmountsLeftOut(Draw(loss, bars), loss), "");
    const GraphAssignment surface{"001", "", 108, false, 14, 2};
    EXPECT_EQ(AmountsLeftOut(Draw(loss, surface), loss), "");
    const GraphData year = Graph("LINE", "\"2025\",5,1");
    const GraphAssignment radar{"001", "", StyleOfFormat(9, 0), false, 9, 0};
    for (const GraphAssignment& type : {surface, radar}) {
        EXPECT_THAT(AmountsLeftOut(Draw(year, type), year), HasSubstr("more than one year"));
    }

    const GraphData years = Graph("LINE", "\"2025\",5,1\r\n\"2026\",0,2");
    const GraphAssignment pie{"001", "", 1, false, 6, 0};
    EXPECT_THAT(AmountsLeftOut(Draw(years, pie), years), HasSubstr("alone"));
    const GraphAssignment logarithmic{"001", "", StyleOfFormat(2, 8), false, 2, 8};
    EXPECT_THAT(AmountsLeftOut(Draw(years, logarithmic), years), HasSubstr("0 or less"));
    const GraphAssignment points{"001", "", StyleOfFormat(7, 0), false, 7, 0};
    EXPECT_THAT(AmountsLeftOut(Draw(years, points), years), HasSubstr("joins \"A\" and \"B\""));
    const GraphAssignment gantt{"001", "", StyleOfFormat(13, 0), false, 13, 0};
    EXPECT_THAT(AmountsLeftOut(Draw(years, gantt), years), HasSubstr("amounts for dates"));
    const GraphAssignment stack{"001", "", StyleOfFormat(3, kStackedAreas),
                                false, 3,  kStackedAreas};
    EXPECT_EQ(AmountsLeftOut(Draw(years, stack), years), "");
    const GraphData changing = Graph("LINE", "\"2025\",5,1\r\n\"2026\",5,-2");
    EXPECT_THAT(AmountsLeftOut(Draw(changing, stack), changing), HasSubstr("stacked bars"));
    const GraphData costs = Graph("LINE", "\"2025\",5,-1\r\n\"2026\",5,-2");
    EXPECT_EQ(AmountsLeftOut(Draw(costs, stack), costs), "") << "they hang below the axis";
    for (const char* type : {"PIE_2D", "BAR_2D", "LINE"}) {
        const GraphData none = Graph(type, "\"2025\",0,0\r\n\"2026\",0,0");
        EXPECT_EQ(AmountsLeftOut(Draw(none), none), NothingToShow) << type;
    }
}

// Of formats that measure something else than amounts by years.
TEST(ReportChart, TitlesItsAxesByWhatTheyMeasure) {
    const GraphData years = Graph("LINE", "\"2025\",5000,1\r\n\"2026\",4000,2");
    struct Case {
        int Type;
        int Format;
        const char* Amounts;
        const char* Names;
    };
    for (const Case& c : {Case{0, 0, "Thousands of Dollars", ""},
                          {0, kStackedShares, "Percent", ""},
                          {7, 0, "Thousands of Dollars", "A (Thousands of Dollars)"},
                          {13, 0, "", ""}}) {
        const Chart chart = Draw(years, GraphAssignment{"001", "", StyleOfFormat(c.Type, c.Format),
                                                        false, c.Type, c.Format});
        EXPECT_EQ(chart.Axes[Chart::Y].Title, c.Amounts) << c.Type << ", " << c.Format;
        EXPECT_EQ(chart.Axes[Chart::X].Title, c.Names) << c.Type << ", " << c.Format;
    }
}

TEST(ReportChart, FollowsTheAssignment) {
    const GraphData line = Graph("LINE", "\"2025\",1,2");
    const auto type = [&](int style, bool own, int format) {
        return Draw(line, GraphAssignment{"001", "Savings", style, own, 0, format}).Type;
    };
    EXPECT_EQ(type(3, false, 0), ChartType::Bar2D);
    EXPECT_EQ(type(3, true, 0), ChartType::Line2D);
    EXPECT_EQ(type(65, true, 7), ChartType::Line2D);  // a pie's format is none for lines
    EXPECT_EQ(type(35, true, 5), ChartType::Line2D);
    EXPECT_EQ(type(65, false, 7), ChartType::Pie3D);
    EXPECT_EQ(type(114, false, 1), ChartType::Combination3D);
    EXPECT_EQ(type(0, false, 0), ChartType::Line2D);

    // What is chosen beside "Use Default" doesn't count, even for the same kind of chart.
    const GraphAssignment clustered{"001", "Savings", 19, true, 0, 11};
    const Chart stacked = Draw(Graph("STACKED_BAR", "\"2025\",1,2"), clustered);
    EXPECT_EQ(stacked.Type, ChartType::Bar2D);
    EXPECT_EQ(stacked.StackFrom, 1);
    const std::string own = std::to_string(StyleOfFormat(0, 11));
    EXPECT_EQ(Draw(Graph(own, "\"2025\",1,2")).Type, ChartType::ClusteredBar3D);
}

TEST(ReportChart, TellsBlackLinesApart) {
    for (const ChartType type : {ChartType::Radar, ChartType::XY, ChartType::Step2D}) {
        Chart chart;
        chart.Type = type;
        chart.Series.resize(2);
        DrawInBlackAndWhite(chart, ChartPalette(2));
        EXPECT_NE(chart.Series[0].LineStyle, chart.Series[1].LineStyle);
    }
}

TEST(ReportChart, TakesNoSettingBeyondWhatCanBeDrawn) {
    const ChartFormats formats(ProgramFile("Graphs/formats.tsv"),
                               ProgramFile("Graphs/drawings.tsv"));
    const ChartSettings damaged(
        "[Bar Charts]\r\nSides=9999999\r\nTopRatio=-800\r\n[Area Charts]\r\nSmooth=12\r\n",
        ProgramFile("QVG50D.INI"));
    const auto draw = [&](const char* type) {
        return MakeReportChart(Graph(type, "\"2025\",1,2"), nullptr, formats, damaged);
    };
    EXPECT_LE(draw("BAR_3D").Series.front().BarSides, 360);
    EXPECT_EQ(draw("BAR_3D").Series.front().BarTop, 0);
    EXPECT_EQ(draw("AREA").Series.back().SmoothPoints, 12);
}

TEST(ReportChart, DrawsPolarLinesAsThickAsThePlannerSets) {
    const ChartFormats formats(ProgramFile("Graphs/formats.tsv"),
                               ProgramFile("Graphs/drawings.tsv"));
    const ChartSettings thick("[Polar Charts]\r\nLineThickness=9\r\n", ProgramFile("QVG50D.INI"));
    for (int style = 76; style <= 79; ++style) {
        const GraphAssignment polar{"001", "", style, false, 8, style - 76};
        const GraphData data = Graph("LINE", "\"2025\",1,2");
        EXPECT_EQ(MakeReportChart(data, &polar, formats, thick).Series.front().LineWidth, 9)
            << style;
    }
}

TEST(ReportChart, HasALegendWhereThePlannerWantsOne) {
    const ChartFormats formats(ProgramFile("Graphs/formats.tsv"),
                               ProgramFile("Graphs/drawings.tsv"));
    const GraphData data = Graph("LINE", "\"2025\",1,2");
    for (std::size_t type = 0; type < GraphTypes().size(); ++type) {
        const std::string section(GraphTypes()[type].Settings);
        const int place = static_cast<int>(type);
        const GraphAssignment first{"001", "", StyleOfFormat(place, 0), false, place, 0};
        for (const bool wanted : {true, false}) {
            const std::string own =
                "[" + section + "]\r\nLegend=" + (wanted ? "True" : "False") + "\r\n";
            const Chart chart = MakeReportChart(data, &first, formats,
                                                ChartSettings(own, ProgramFile("QVG50D.INI")));
            EXPECT_EQ(chart.Legend.Visible, wanted) << GraphTypes()[type].Name;
        }
        const Chart shipped =
            MakeReportChart(data, &first, formats, ChartSettings("", ProgramFile("QVG50D.INI")));
        EXPECT_TRUE(shipped.Legend.Visible || IsPie(shipped.Type)) << "its slices have labels";
    }
}

// Each switch of a font changes that font, and nothing else of it.
TEST(ReportChart, TakesFontsAndShadingFromTheSettings) {
    const ChartFormats formats(ProgramFile("Graphs/formats.tsv"),
                               ProgramFile("Graphs/drawings.tsv"));
    const auto draw = [&](const std::string& own) {
        return MakeReportChart(Graph("BAR_3D", "\"2025\",1,2"), nullptr, formats,
                               ChartSettings("[Bar Charts]\r\n" + own, ProgramFile("QVG50D.INI")));
    };
    const auto styles = [&](const char* key) {
        const ChartFont font = draw("TFontBold=0\r\n" + std::string(key) + "=-1\r\n").Title.Font;
        return std::vector{font.Bold, font.Italic, font.Underline, font.Strikeout};
    };
    EXPECT_THAT(styles("TFontItalic"), ElementsAre(false, true, false, false));
    EXPECT_THAT(styles("TFontUnderline"), ElementsAre(false, false, true, false));
    EXPECT_THAT(styles("TFontStrikethru"), ElementsAre(false, false, false, true));
    EXPECT_TRUE(draw("3DShading=True\r\n").View.Shades);
    EXPECT_FALSE(draw("3DShading=False\r\n").View.Shades);
}

TEST(ReportChart, RefusesWhatIsNoGraph) {
    const auto problem = [](const std::string& content) -> std::string {
        try {
            Draw(ReadGraphData(content, "G.TMP"));
        } catch (const RuntimeError& error) {
            return error.what();
        }
        return "";
    };
    const std::string head = "\"QVGRAPH\",\"V1.0\"\r\n";
    EXPECT_THAT(problem(""), HasSubstr("G.TMP, is not the correct type"));
    EXPECT_THAT(problem("\"QVGRAPH\",\"V2\"\r\n"), HasSubstr("is not the correct version"));
    for (const char* rest :
         {"", "\"COLOUR\",\"RED\"\r\n", "\"DATA\",-4\r\n", "\"DATA\",3\r\n\"\",\"A\"",
          "\"DATA\",2\r\n\"\",\"A\"\r\n\"2025\",\"many\"\r\n",
          "\"DATA\",3\r\n\"\",\"A\",\"B\"\r\n\"2025\",1\r\n"}) {
        EXPECT_THAT(problem(head + rest), HasSubstr("Has Incorrect Contents")) << rest;
    }
    EXPECT_EQ(problem(head + "\"GRAPHTYPE\",\"01\"\r\n\"DATA\",1\r\n\"\""), "Unknown Chart Type");
}

}  // namespace
}  // namespace zintra
