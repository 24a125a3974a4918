#include "graphs/ui/graphic_options.h"

#include <gmock/gmock.h>

#include <QCheckBox>
#include <QTest>

#include "core/station/station.h"
#include "platform/error.h"
#include "platform/ui/fields.h"
#include "tests/ui/desk.h"
#include "tests/ui/modal.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class GraphicOptionsTest : public testing::Test, protected Desk {
  protected:
    // The controls of a row, by the graph that it stands for.
    template <typename Control>
    static Control* Of(QWidget& window, const std::string& name) {
        for (QWidget* control : window.findChildren<QWidget*>()) {
            if (control->accessibleName().toStdString() == name) {
                return dynamic_cast<Control*>(control);
            }
        }
        return nullptr;
    }
    static void Press(QWidget& window, const char* caption) {
        ButtonOf(window, caption)->click();
        QApplication::processEvents();
    }
    static void Choose(QWidget& window, const std::string& graph, const char* type,
                       const char* format) {
        Of<ChoiceList>(window, graph + ": Chart Type")->SetText(type);
        if (*format != 0) Of<ChoiceList>(window, graph + ": Chart Format")->SetText(format);
    }
    template <typename Act>
    bool Edit(Act act) {
        InNextWindow([act](QWidget& window) { act(window); });
        return EditGraphicOptions(Work);
    }
    std::vector<std::string> Lines() {
        std::vector<std::string> lines;
        std::istringstream file(Disk.Read(Assignments));
        for (std::string line; std::getline(file, line);) lines.push_back(line);
        return lines;
    }

    const Path Assignments = Copies.PathOf(GraphAssignmentFile);
    const std::string Before = Disk.Read(Assignments);
};

TEST_F(GraphicOptionsTest, KeepsTheChosenFormatsOnOkOnly) {
    EXPECT_FALSE(Edit([](QWidget& window) {
        Screenshot(window, "graphic-options");
        EXPECT_EQ(CutOff(window), "");
        Press(window, "Cancel");
    }));
    EXPECT_TRUE(Planner.Shown.empty());
    EXPECT_FALSE(Edit([this](QWidget& window) {
        Choose(window, "Net Worth", "Pie Charts", "3D Thin");
        Planner.Answers = {Answer::No, Answer::Yes};
        QTest::keyClick(&window, Qt::Key_Escape);
        EXPECT_TRUE(window.isVisible());
        Press(window, "Cancel");
    }));
    EXPECT_EQ(Disk.Read(Assignments), Before);

    EXPECT_TRUE(Edit([](QWidget& window) {
        Choose(window, "Net Worth", "Pie Charts", "3D Thin");
        Choose(window, "Income vs Inflation", "Bar Charts - Vertical", "");
        Choose(window, "Income Taxes", "Area Charts", "2D Area");
        Of<QCheckBox>(window, "Cash Flow: Use Default")->setChecked(true);
        Press(window, "OK");
    }));
    const std::vector<std::string> lines = Lines();
    ASSERT_EQ(lines.size(), 43U);
    EXPECT_EQ(lines[0], "001,Net Worth,71,0,6,12,0\r");
    EXPECT_EQ(lines[1], "002,Income vs Inflation,10,0,0,1,0\r");
    EXPECT_EQ(lines[3], "004,Income Taxes,8,0,3,0,0\r");
    EXPECT_EQ(lines[9], "010,Cash Flow,3,1,0,0,0\r");
    EXPECT_EQ(lines.back(), "706,AMT Analysis - Planning Horizon  Line Graph,6,1,2,0,0\r");
    EXPECT_FALSE(Edit([](QWidget& window) {
        EXPECT_EQ(Of<ChoiceList>(window, "Net Worth: Chart Format")->Text(), "3D Thin");
        Press(window, "Cancel");
    }));
}

// The planner's choice stays when he picks another chart, and waits while the author's holds.
TEST_F(GraphicOptionsTest, KeepsTypeAndFormatBesideThoseOfTheChart) {
    const Path own = Folder.Name() / "Two Pies.chx";
    Disk.Replace(own, "{INTERFACE CHART}\"QVGRAPH\",\"V1.0\"{EOL}\"GRAPHTYPE\",\"PIE_3D\"{EOL}");
    Disk.Replace(Folder.Name() / "Letter.chx", "Dear {IF}");
    Disk.Replace(Folder.Name() / "a,b.chx", "\"QVGRAPH\"");
    Dialogs.Next = {Folder.Name() / "Letter.chx", Folder.Name() / "a,b.chx", own};
    Planner.Answers = {Answer::Ok, Answer::Ok};
    EXPECT_TRUE(Edit([&](QWidget& window) {
        auto* format = Of<ChoiceList>(window, "Other 1: Chart Format");
        auto* byAuthor = Of<QCheckBox>(window, "Other 1: Use Default");
        Choose(window, "Other 1", "Line Charts", "2D Thick Lines");
        byAuthor->click();
        EXPECT_NE(format->Text(), "2D Thick Lines");
        Of<QPushButton>(window, "Other 1: Choose a chart")->click();
        EXPECT_EQ(Of<TextField>(window, "Other 1: Chart")->Text(), "Two Pies");
        EXPECT_EQ(format->Text(), "3D Pie Chart");
        EXPECT_FALSE(format->isEnabled());
        byAuthor->click();
        EXPECT_EQ(Of<ChoiceList>(window, "Other 1: Chart Type")->Text(), "Line Charts");
        EXPECT_EQ(format->Text(), "2D Thick Lines");
        EXPECT_TRUE(format->isEnabled());
        byAuthor->click();
        EXPECT_FALSE(Disk.FileExists(Disk.WorkDirectory / "Graphs" / "Two Pies.chx"));
        Press(window, "OK");
    }));
    EXPECT_EQ(Lines()[11], "012,Two Pies,36,1,2,7,0\r");
    EXPECT_EQ(Disk.Read(Disk.WorkDirectory / "Graphs" / "Two Pies.chx"), Disk.Read(own));
    EXPECT_EQ(Reports.Entries()[ReportCatalog::FirstAssignedGraphEntry].Name, "Two Pies");
}

// Both would be kept under one name, and one graph would be drawn by the other's script.
TEST_F(GraphicOptionsTest, RefusesTwoPickedChartsOfOneName) {
    const std::string script = "{INTERFACE CHART}\"QVGRAPH\",\"V1.0\"{EOL}";
    for (const char* folder : {"a", "b"}) {
        Disk.CreateDirectoryPath(Folder.Name() / folder);
        Disk.Replace(Folder.Name() / folder / "Mine.chx", script + "\"" + folder + "\"");
    }
    const Path first = Folder.Name() / "a" / "Mine.chx";
    const Path second = Folder.Name() / "b" / "Mine.chx";
    Dialogs.Next = {second, first, second};
    Planner.Answers = {Answer::Cancel};
    EXPECT_TRUE(Edit([&](QWidget& window) {
        Of<QPushButton>(window, "Other 1: Choose a chart")->click();
        Of<QPushButton>(window, "Other 1: Choose a chart")->click();  // he meant another one
        EXPECT_FALSE(Planner.Said("another chart named Mine"));
        Of<QPushButton>(window, "Other 2: Choose a chart")->click();
        EXPECT_TRUE(Planner.Said("another chart named Mine"));
        EXPECT_EQ(Of<TextField>(window, "Other 2: Chart")->Text(), "Living Expenses");
        Press(window, "OK");
    }));
    EXPECT_EQ(Disk.Read(Disk.WorkDirectory / "Graphs" / "Mine.chx"), Disk.Read(first));
}

TEST_F(GraphicOptionsTest, RefusesChartsThatAreNotThere) {
    EXPECT_FALSE(Edit([&](QWidget& window) {
        auto* chart = Of<TextField>(window, "Cash Inflow: Chart");
        chart->setFocus();
        chart->SetText("Nothing");
        Of<QWidget>(window, "Cash Flow: Chart")->setFocus();
        QApplication::processEvents();
        EXPECT_TRUE(Planner.Said("cannot be found in the Quorvel\\Graphs folder"));
        EXPECT_EQ(chart->Text(), "Cash Inflow");

        Of<TextField>(window, "Income Taxes: Chart")->SetText("");
        Of<TextField>(window, "Other 1: Chart")->SetText(" ");
        Press(window, "OK");
        EXPECT_TRUE(Planner.Said("Chart name field # 4 is empty."));
        EXPECT_TRUE(Planner.Said("Chart name field # 12 is empty."));
        Planner.Answers = {Answer::Yes};  // cancel the changes
        Press(window, "Cancel");
    }));
    EXPECT_EQ(Disk.Read(Assignments), Before);
}

TEST_F(GraphicOptionsTest, StaysOpenWhenNothingCanBeWritten) {
    Disk.BeforeStep = [&](FileStep step, const Path& file) {
        if (step == FileStep::Rename && file == Assignments) {
            throw RuntimeError(ErrorNumber::PermissionDenied, "Read only");
        }
    };
    EXPECT_FALSE(Edit([&](QWidget& window) {
        Press(window, "OK");
        EXPECT_TRUE(window.isVisible());
        EXPECT_TRUE(Planner.Said("The runtime error description is: "));
        Press(window, "Cancel");
    }));
    EXPECT_EQ(Disk.Read(Assignments), Before);
}

}  // namespace
}  // namespace zintra
