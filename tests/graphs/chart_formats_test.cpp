/*
 * Applies written chart steps, whole formats and sample files to small charts and checks the
 * result. The step cases send their text through Apply, which answers each placeholder with a
 * fixed setting and knows one drawing name, then look at the changed chart or at the error. The
 * format case applies each shipped format to a fresh chart, and the sample case turns a
 * ChartSample into text and back.
 */
#include "graphs/chart_formats.h"

#include <gmock/gmock.h>

#include <cmath>

#include "graphs/chart_samples.h"
#include "platform/error.h"
#include "tests/support/program_file.h"

namespace zintra {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// FitSeriesToData runs last because the series follow from the columns. The cases index Series[0]
// to Series[2] and rely on there being three.
Chart ThreeSeries() {
    Chart chart;
    chart.Data.Columns = {"A", "B", "C"};
    chart.Data.Rows = {"2025", "2026"};
    chart.Data.Values = {{1, 2, 3}, {4, 5, 6}};
    FitSeriesToData(chart, {});
    return chart;
}

// Elevation is answered with 35 and every other key with a path that holds a space, so a setting
// put into a step must stay one argument. "2D line" is the one drawing name that a type step can
// find here.
void Apply(Chart& chart, std::string_view steps) {
    const ChartSettingOf setting = [](std::string_view key) {
        return key == "Elevation" ? std::string("35") : std::string("Pictures\\My House.png");
    };
    ApplySteps(chart, steps, {.Drawings = {{"2D line", SeriesType::Line2D}}, .Shared = {}},
               setting);
}

TEST(ChartSteps, ReachTheSeriesThatTheyName) {
    Chart chart = ThreeSeries();
    // Steps run in order, so "pull 2 0.3" replaces what "pull all 0.1" set before. "2.." means
    // from the second series to the last, "1.2" the second point of the first series, which has
    // key 1. A ninth series doesn't exist, and naming it is no error.
    Apply(chart,
          "pull all 0.1; pull 2 0.3; bars 2.. 32 0.5; colour 1.2 FF0000; type 3 2D line; pull 9 1");
    const auto pulls = [&] {
        return std::vector{chart.Series[0].Pull, chart.Series[1].Pull, chart.Series[2].Pull};
    };
    EXPECT_THAT(pulls(), ElementsAre(0.1, 0.3, 0.1));
    EXPECT_EQ(chart.Series[0].BarSides, 4);
    EXPECT_EQ(chart.Series[2].BarSides, 32);
    EXPECT_EQ(chart.Series[0].Points.at(1).Color, 0xFF0000U);
    EXPECT_EQ(chart.Series[2].Type, SeriesType::Line2D);
}

TEST(ChartSteps, TakeSettingsWhateverTheyHold) {
    Chart chart = ThreeSeries();
    // The semicolon inside the quotes belongs to the text and must not end the step.
    Apply(chart, "view 90 {Elevation}; picture 1 {Picture0} 3; footnote 8 \"Net; of taxes\"");
    EXPECT_EQ(chart.View.Elevation, 35);
    EXPECT_EQ(chart.Series[0].Fill->Picture, "Pictures\\My House.png");
    EXPECT_EQ(chart.Footnote.Text, "Net; of taxes");
}

TEST(ChartSteps, SayWhatTheyCantRead) {
    // One mistake each: an unknown word, too few or too many numbers, a color, series or place
    // that is none, an unknown drawing, a missing argument.
    for (const char* steps : {"veiw 1 2", "view 1", "view 1 2 3", "colour 1 blue", "pull x 1",
                              "labels all beside", "type 1 4D line", "use nothing"}) {
        Chart chart = ThreeSeries();
        try {
            Apply(chart, steps);
            // Reached only if Apply accepted the bad steps.
            ADD_FAILURE() << steps;
        } catch (const RuntimeError& error) {
            EXPECT_EQ(error.Number(), ErrorNumber::BadFileContent);
            EXPECT_THAT(error.what(), HasSubstr("can't be read"));
        }
    }
}

TEST(ChartSteps, TurnRowsIntoSeriesOverTwoYears) {
    Chart chart;
    chart.Data.Columns = {"Pay", "Savings", "", ""};
    chart.Data.Rows = {"Spring", "Fall"};
    chart.Data.Values = {{1, 2, 3, 4}, {5, 6, 7, 8}};
    FitSeriesToData(chart, {});
    // Each old column becomes a row: the first column, 1 and 5, is now row 0. Four columns in two
    // rows turn into four rows of two, and the row names repeat.
    Apply(chart, "two years \"1993\" \"1994\"");
    EXPECT_THAT(chart.Data.Columns, ElementsAre("Pay", "Savings"));
    EXPECT_THAT(chart.Data.Rows, ElementsAre("Spring", "Fall", "Spring", "Fall"));
    EXPECT_THAT(chart.Data.Values, ElementsAre(ElementsAre(1, 5), ElementsAre(2, 6),
                                               ElementsAre(3, 7), ElementsAre(4, 8)));
    EXPECT_EQ(chart.Series.size(), 2U);
}

// A planner's own figures are all shown, whatever format is chosen.
TEST(ChartFormats, KeepAllFiguresOfAGraph) {
    const ChartFormats formats(ProgramFile("Graphs/formats.tsv"),
                               ProgramFile("Graphs/drawings.tsv"));
    const ChartSettingOf setting = [](std::string_view) { return std::string("1"); };
    // Without this, an empty list of formats would pass the loop below.
    EXPECT_GT(formats.All().size(), 100U);
    for (const ChartFormat& format : formats.All()) {
        Chart chart = ThreeSeries();
        formats.Apply(chart, format, setting);
        EXPECT_EQ(chart.Type, format.Type);
        // A fixed range could cut off amounts that lie beyond it.
        for (const ChartAxis& axis : chart.Axes) EXPECT_FALSE(axis.Range) << format.Name;
        EXPECT_EQ(chart.Data.Values, ThreeSeries().Data.Values) << format.Name;
    }
}

TEST(ChartSamples, ComeBackFromTheirFiles) {
    // The comma and the quotes in the title, the blank column name and the gap are what a
    // comma-separated file can easily lose.
    ChartSample sample{"bar", "Pay, \"Net\"", {}};
    sample.Data.Columns = {"First", ""};
    sample.Data.Rows = {"2025", "2026"};
    sample.Data.Values = {{1.5, ChartGap}, {-3, 0}};
    const ChartSample read = ReadSampleFile(WriteSampleFile(sample));
    EXPECT_EQ(read.Title, sample.Title);
    EXPECT_EQ(read.Data.Columns, sample.Data.Columns);
    EXPECT_EQ(read.Data.Rows, sample.Data.Rows);
    EXPECT_EQ(read.Data.Values[0][0], 1.5);
    // A gap is NaN, which equals nothing, so this row can't be compared as a whole.
    EXPECT_TRUE(std::isnan(read.Data.Values[0][1]));
    EXPECT_THAT(read.Data.Values[1], ElementsAre(-3, 0));

    EXPECT_THROW(ReadSampleFile("\"x\"\r\n\"Title\",\"T\"\r\n\"Rows\",30000\r\n\"Columns\",2\r\n"),
                 RuntimeError);
    EXPECT_THROW(ReadSampleFile("\"x\",\"Title\",\"T\",\"Rows\",2,\"Columns\",2,9,9,\"1\""),
                 RuntimeError);
    const std::string whole = WriteSampleFile(sample);
    // Half a file has to be refused, not read as a smaller sample.
    EXPECT_THROW(ReadSampleFile(whole.substr(0, whole.size() / 2)), RuntimeError);
}

}  // namespace
}  // namespace zintra
