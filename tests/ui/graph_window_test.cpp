#include <gmock/gmock.h>

#include <QApplication>
#include <QImage>
#include <QTest>

#include "platform/ui/chart_view.h"
#include "platform/ui/lists.h"
#include "reports/ui/report_window.h"
#include "tests/support/sample_household.h"
#include "tests/ui/desk.h"
#include "tests/ui/modal.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

// Views have no meta object of their own, by which a window could find them.
const ChartView* ChartIn(const QWidget& window) {
    for (const QWidget* child : window.findChildren<QWidget*>()) {
        const auto* view = dynamic_cast<const ChartView*>(child);
        if (view != nullptr && view->isVisible()) return view;
    }
    return nullptr;
}

class GraphWindow : public testing::Test, protected Desk {
  protected:
    GraphWindow() {
        MakeSampleHousehold(Household);
        Results.Recalculate();
        Window.resize(1100, 700);
        Window.Refresh();
        Window.show();
    }

    // The graphic reports of the tree, in its order.
    std::vector<QTreeWidgetItem*> Graphs() {
        auto* tree = Window.findChild<QTreeWidget*>();
        QTreeWidgetItem* heading =
            tree->findItems("Graphic Reports", Qt::MatchExactly | Qt::MatchRecursive).value(0);
        std::vector<QTreeWidgetItem*> graphs;
        for (int i = 0; i < heading->childCount(); ++i) graphs.push_back(heading->child(i));
        return graphs;
    }
    void Click(QTreeWidgetItem* graph) {
        auto* tree = Window.findChild<QTreeWidget*>();
        tree->scrollToItem(graph);
        QTest::mouseClick(tree->viewport(), Qt::LeftButton, {},
                          tree->visualItemRect(graph).center());
    }
    const Chart* Shown() {
        const ChartView* view = ChartIn(Window);
        return view != nullptr ? &view->Shown() : nullptr;
    }

    ReportWindow Window{Work};
};

TEST_F(GraphWindow, ShowsEveryGraphOfTheTree) {
    int number = 0;
    for (QTreeWidgetItem* graph : Graphs()) {
        Click(graph);
        ASSERT_NE(Shown(), nullptr) << graph->text(0).toStdString();
        Screenshot(Window, ("graph-" + std::to_string(++number)).c_str());
    }
    EXPECT_EQ(number, 21);
}

TEST_F(GraphWindow, PrintsSavesAndEnlargesTheChart) {
    Click(Graphs().front());
    bool previewed = false;
    InNextWindow([&](QWidget& preview) {
        previewed = true;
        Screenshot(preview, "graph-print");
        preview.close();
    });
    Window.Perform(ReportAction::Print);
    EXPECT_TRUE(previewed);

    const Path folder = Folder.Name() / "a.b";
    std::filesystem::create_directories(folder);
    Dialogs.Next = {folder / "Worth", folder / "Worth.pdf", folder / "Worth.png",
                    folder / "Worth.jpg", folder / "Worth.xyz"};
    for (int i = 0; i < 5; ++i) Window.Perform(ReportAction::Save);
    EXPECT_THAT(Disk.Read(folder / "Worth.wmf"), testing::StartsWith("\xD7\xCD\xC6\x9A"));
    EXPECT_THAT(Disk.Read(folder / "Worth.pdf"), testing::StartsWith("%PDF"));
    for (const char* name : {"Worth.png", "Worth.jpg"}) {
        EXPECT_EQ(QImage(QString::fromStdString((folder / name).string())).size(),
                  QSize(1920, 1280));
    }
    EXPECT_FALSE(Disk.FileExists(folder / "Worth.xyz"));
    EXPECT_TRUE(Planner.Said("Unrecognized Picture Format"));

    Window.Perform(ReportAction::Zoom);
    QWidget* large = nullptr;
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (window != &Window && window->isVisible()) large = window;
    }
    ASSERT_NE(large, nullptr);
    EXPECT_NE(ChartIn(*large), nullptr);
    Click(Graphs().back());  // the large one closes with its report
    EXPECT_FALSE(large->isVisible());
}

}  // namespace
}  // namespace zintra
