// Every format of every chart, drawn from its sample and as a planner's own graph. Sheets of them
// for a person to look at appear where ZINQV_SCREENSHOTS says.
#include <gtest/gtest.h>

#include <QDir>
#include <QFontMetricsF>
#include <QPainter>

#include "graphs/chart_formats.h"
#include "graphs/chart_samples.h"
#include "platform/ui/chart_painter.h"
#include "platform/ui/screen.h"
#include "tests/support/folders.h"
#include "tests/support/program_file.h"
#include "tests/ui/chart_collisions.h"

namespace zintra {
namespace {

// Loads the program's own chart files once and builds charts from them for the tests below.
// Members are set up in the order they stand in, so Settings has to come before Palette, which is
// read from it.
struct Gallery {
    ChartFormats Formats{ProgramFile("Graphs/formats.tsv"), ProgramFile("Graphs/drawings.tsv")};
    ChartLooks Looks = ReadChartLooks(ProgramFile("Graphs/looks.tsv"));
    IniFile Settings{ProgramFile("qvg50.ini")};
    ChartPalette Palette = ReadChartPalette(Settings);
    std::vector<ChartSample> Previews = ReadChartSamples(ProgramFile("Graphs/previews.tsv"));

    // A preview of the same name goes first; only without one is a sample file read from the disk.
    ChartSample SampleOf(const ChartFormat& format) const {
        for (const ChartSample& preview : Previews) {
            if (preview.Name == format.Sample) return preview;
        }
        return ReadSampleFile(ProgramFile("Graphs/SampleGData/" + format.Sample + ".smp"));
    }

    // Finds the section of the settings that a format belongs to. VBar and HBar share one, and a
    // kind that isn't listed falls back to Bar Charts. For previews the number is the place in the
    // second list, from 0, so Preview 5 gives Combo Charts.
    std::string SectionOf(const ChartFormat& format) const {
        static const std::map<std::string, std::string> kSections{
            {"VBar", "Bar"},    {"HBar", "Bar"},      {"Line", "Line"},   {"Area", "Area"},
            {"Step", "Step"},   {"Combo", "Combo"},   {"Pie", "Pie"},     {"Doughnut", "Doughnut"},
            {"Polar", "Polar"}, {"Bubble", "Bubble"}, {"Gantt", "Gantt"}, {"Surface", "Surface"},
            {"Multi", "Multi"}};
        static const std::vector<std::string> kPreviews{"Pie",      "Bar",   "Line",    "Area",
                                                        "Bubble",   "Combo", "Gantt",   "Multi",
                                                        "Doughnut", "Step",  "Surface", "Polar"};
        if (format.Kind == "Preview") {
            return kPreviews.at(static_cast<std::size_t>(format.Number)) + " Charts";
        }
        const auto found = kSections.find(format.Kind);
        return (found == kSections.end() ? "Bar" : found->second) + " Charts";
    }

    // Builds the same format in two ways: as the sample shows it, or from bare data with the
    // planner's settings applied. The second way keeps an order: the data come first, then the
    // series that fit them, then the format.
    Chart ChartOf(const ChartFormat& format, bool asSample) const {
        const ChartSample sample = SampleOf(format);
        if (asSample) return Formats.SampleChart(sample, format, Palette);
        Chart chart;
        chart.Type = format.Type;
        chart.Data = sample.Data;
        chart.Title.Text = sample.Title;
        FitSeriesToData(chart, Palette);
        const ChartSettingOf setting = [&](std::string_view key) {
            const std::string section = SectionOf(format);
            const std::string value = Settings.Text(section, key);
            for (const char* shares : {"TopRatio", "TopRadius", "Thickness", "InteriorRatio",
                                       "Chart", "Ratio", "Label"}) {
                // The file holds these as percentages while the chart takes shares of one: 50
                // becomes "0.500000".
                if (key == shares) return std::to_string(Settings.Number(section, key) / 100.0);
            }
            return value;
        };
        Formats.Apply(chart, format, setting);
        return chart;
    }
};

TEST(ChartFormats, KeepTextsApart) {
    const Gallery gallery;
    // Nothing is drawn on this image; it only gives TextWidthOn a surface to measure letters for.
    QImage screen(10, 10, QImage::Format_RGB32);
    const ChartTextWidth width = TextWidthOn(screen);
    for (const ChartFormat& format : gallery.Formats.All()) {
        for (const bool asSample : {true, false}) {
            const Chart chart = gallery.ChartOf(format, asSample);
            // The height follows the width, giving 360 by 225, 600 by 375 and 760 by 475. Small
            // pictures matter most, since texts have the least room there.
            for (const double size : {360.0, 600.0, 760.0}) {
                const ChartDrawing drawing =
                    DrawChart(chart, gallery.Looks, size, size * 0.625, width);
                // Comparing with an empty text, rather than asking whether it is empty, makes a
                // failure list each collision.
                EXPECT_EQ(Collisions(drawing, width), "")
                    << format.Kind << " " << format.Name << (asSample ? ", sample, " : ", graph, ")
                    << size;
            }
        }
    }
}

// The parameter chooses between charts drawn as samples (true) and as a planner's graph (false).
class ChartPictures : public testing::TestWithParam<bool> {};

TEST_P(ChartPictures, Sheets) {
    const QString folder = qEnvironmentVariable("ZINQV_SCREENSHOTS");
    if (folder.isEmpty()) GTEST_SKIP();
    const Gallery gallery;
    ChartPainter painter(gallery.Looks, ZINQV_PROGRAM_FOLDER);
    std::map<std::string, std::vector<const ChartFormat*>> kinds;
    // The map holds pointers, not copies, so the gallery has to outlive it.
    for (const ChartFormat& format : gallery.Formats.All()) kinds[format.Kind].push_back(&format);
    for (const auto& [kind, formats] : kinds) {
        const int columns = formats.size() > 9 ? 4 : 3;
        const int count = static_cast<int>(formats.size());
        // Rounds up, so a last row that is partly filled still gets its space: 10 formats in 4
        // columns need 3 rows.
        const int rows = (count + columns - 1) / columns;
        QImage sheet(columns * 810, rows * 530, QImage::Format_RGB32);
        sheet.fill(Qt::white);
        QPainter paint(&sheet);
        for (int i = 0; i < count; ++i) {
            const ChartFormat& format = *formats[static_cast<std::size_t>(i)];
            // Cells measure 810 by 530, and the offset leaves a strip above each picture for its
            // caption. With 4 columns, i = 5 is the second cell of the second row, at 815, 555.
            const QPoint at(i % columns * 810 + 5, i / columns * 530 + 25);
            paint.drawText(at + QPoint(0, -5),
                           Shown(kind + " " + std::to_string(format.Number) + " " + format.Name));
            paint.drawImage(at, painter.Picture(gallery.ChartOf(format, GetParam()), 600, 375));
        }
        // The painter has to let go of the sheet before it is saved.
        paint.end();
        sheet.save(QDir(folder).filePath(
            QString("chart-%1-%2.png")
                .arg(GetParam() ? "sample" : "graph", QString::fromStdString(kind))));
    }
}

// The same solid charts from all sides: what is near covers what is far.
TEST(ChartAngles, Sheet) {
    const QString folder = qEnvironmentVariable("ZINQV_SCREENSHOTS");
    if (folder.isEmpty()) GTEST_SKIP();
    const Gallery gallery;
    ChartPainter painter(gallery.Looks, ZINQV_PROGRAM_FOLDER);
    // Kind and number of each format, one row apiece. Each pair must exist, because the result of
    // Find is used at once.
    const std::vector<std::pair<const char*, int>> formats{
        {"VBar", 11},   {"Area", 4},     {"Line", 13}, {"Step", 2},
        {"Preview", 5}, {"Preview", 10}, {"HBar", 8}};
    // Rotation and elevation in degrees, one column for each pair.
    const std::vector<std::pair<double, double>> views{{10, 5},  {50, 25},  {90, 10},  {130, 45},
                                                       {170, 0}, {215, 20}, {270, 30}, {320, 60}};
    QImage sheet(static_cast<int>(views.size()) * 410, static_cast<int>(formats.size()) * 290,
                 QImage::Format_RGB32);
    sheet.fill(Qt::white);
    QPainter paint(&sheet);
    for (std::size_t row = 0; row < formats.size(); ++row) {
        const ChartFormat* format = gallery.Formats.Find(formats[row].first, formats[row].second);
        for (std::size_t column = 0; column < views.size(); ++column) {
            Chart chart = gallery.ChartOf(*format, false);
            // Set after ChartOf, so that these angles replace those from the format and the
            // settings.
            chart.View.Rotation = views[column].first;
            chart.View.Elevation = views[column].second;
            // The title tells the view on the sheet, such as "50, 25".
            chart.Title.Text = std::to_string(static_cast<int>(views[column].first)) + ", " +
                               std::to_string(static_cast<int>(views[column].second));
            paint.drawImage(QPoint(static_cast<int>(column) * 410, static_cast<int>(row) * 290),
                            painter.Picture(chart, 300, 210));
        }
    }
    paint.end();
    sheet.save(QDir(folder).filePath("chart-angles.png"));
}

INSTANTIATE_TEST_SUITE_P(All, ChartPictures, testing::Bool());

}  // namespace
}  // namespace zintra
