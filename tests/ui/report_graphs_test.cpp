// The graphs of whole plans, as they are drawn.
#include <gtest/gtest.h>

#include <QDir>
#include <QFile>

#include "engine/recalc.h"
#include "entry/household_text.h"
#include "platform/ui/chart_painter.h"
#include "reports/report_run.h"
#include "tests/support/folders.h"
#include "tests/support/test_station.h"
#include "tests/ui/chart_collisions.h"

namespace zintra {
namespace {

// A household of the given years, with sets added to the sample's.
std::string Household(int years, const std::string& sets) {
    QFile file(QString(ZINQV_DATA_FOLDER) + "/sample/household.tsv");
    EXPECT_TRUE(file.open(QIODevice::ReadOnly));
    QByteArray text = file.readAll();
    text.replace("plan\t2017\t50", "plan\t2017\t" + QByteArray::number(years));
    return text.toStdString() + "\n" + sets;
}

struct DrawnPlan {
    const char* Name;
    int Years;
    const char* Sets;
};

class ReportGraphs : public testing::TestWithParam<DrawnPlan>, protected TestStation {};

TEST_P(ReportGraphs, KeepTextsApart) {
    const QString folder = qEnvironmentVariable("ZINQV_SCREENSHOTS");
    Plan plan(*this);
    EnterHousehold(plan, Household(GetParam().Years, GetParam().Sets));
    Computation results(plan);
    results.Recalculate();
    ChartPainter painter(ReadChartLooks(Disk.ReadProgramFile("Graphs/looks.tsv")),
                         ZINQV_PROGRAM_FOLDER);
    QImage screen(10, 10, QImage::Format_RGB32);
    const ChartTextWidth width = TextWidthOn(screen);
    for (int number = 1; number <= 21; ++number) {
        const auto report = ProduceReport(plan, results.Results(), {ReportKind::Graphic, number});
        ASSERT_TRUE(report) << number;
        const Chart& chart = std::get<Chart>(*report);
        for (const double size : {450.0, 600.0, 800.0}) {
            const ChartDrawing drawing =
                DrawChart(chart, painter.Looks(), size, size * 0.625, width);
            EXPECT_EQ(Collisions(drawing, width), "") << number << ", " << size;
        }
        if (folder.isEmpty()) continue;
        painter.Picture(chart, 600, 375)
            .save(QDir(folder).filePath(QString("%1-%2.png").arg(GetParam().Name).arg(number)));
    }
}

INSTANTIATE_TEST_SUITE_P(
    Plans, ReportGraphs,
    testing::Values(DrawnPlan{"sample", 50, ""},
                    DrawnPlan{"long-and-rich", 80,
                              "26\tFamily Account\n\t26\tBalance at Start of Plan\t987654321\n"}),
    [](const auto& plan) {
        std::string name = plan.param.Name;
        std::erase(name, '-');
        return name;
    });

}  // namespace
}  // namespace zintra
