#include "reports/ui/report_window.h"

#include <gmock/gmock.h>

#include <QLabel>
#include <QTest>

#include "core/plan_document.h"
#include "engine/recalc.h"
#include "platform/ui/lists.h"
#include "platform/ui/sheet_print.h"
#include "platform/ui/sheet_view.h"
#include "platform/workbook/xls_file.h"
#include "shell/main_window.h"
#include "tests/support/test_station.h"
#include "tests/ui/chosen_files.h"
#include "tests/ui/modal.h"
#include "tests/ui/screenshot.h"

namespace zintra {
namespace {

// By its C++ type: the program's windows have no names in Qt's tables.
template <typename Widget>
Widget* Find(QWidget& owner) {
    for (QWidget* child : owner.findChildren<QWidget*>()) {
        if (auto* found = dynamic_cast<Widget*>(child)) return found;
    }
    return nullptr;
}

class ReportWindowTest : public testing::Test {
  protected:
    void SetUp() override {
        Station_.Disk.Copy(Station_.Disk.ProgramDirectory / "Plans" / "Sample.zin",
                           Station_.Folder.Name() / "Berg.zin");
        Window.resize(1366, 700);
        Window.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&Window));
        ASSERT_TRUE(Window.Plans.Open(Station_.Folder.Name() / "Berg.zin"));
        Window.Action(Command::ViewReports)->trigger();
        Reports = Find<ReportWindow>(Window);
        ASSERT_NE(Reports, nullptr);
        Tree = Find<Outline>(*Reports);
        View = Find<SheetViewer>(*Reports);
    }

    void Click(const char* report) {
        const auto found = Tree->findItems(report, Qt::MatchExactly | Qt::MatchRecursive);
        ASSERT_FALSE(found.empty()) << report;
        Tree->scrollToItem(found.front());
        QTest::mouseClick(Tree->viewport(), Qt::LeftButton, {},
                          Tree->visualItemRect(found.front()).center());
    }

    TestStation Station_;
    PlanDocument Document{Station_.Home};
    Computation Results{Document.Open()};
    ChosenFiles Dialogs;
    Workplace Work{Station_.Home, Document, Results, Dialogs};
    MessageWindows Status;
    MainWindow Window{Work, Status};
    ReportWindow* Reports = nullptr;
    Outline* Tree = nullptr;
    SheetViewer* View = nullptr;
};

TEST_F(ReportWindowTest, ShowsEachReportAtOnce) {
    for (const char* report :
         {"Income Statement", "Balance Sheet", "Cash Flow Statement", "Supporting Schedule",
          "Financial Summary", "Current Balance Sheet", "Data Input"}) {
        Click(report);
        ASSERT_NE(Reports->Report(), nullptr) << report;
        Screenshot(Window, report);
        const QString folder = qEnvironmentVariable("ZINQV_SCREENSHOTS");
        if (folder.isEmpty()) continue;
        QPrinter printer(QPrinter::HighResolution);
        printer.setOutputFormat(QPrinter::PdfFormat);
        printer.setOutputFileName(QDir(folder).filePath(QString(report) + ".pdf"));
        SetUpPrinter(Reports->Report()->Active(), printer);
        EXPECT_TRUE(PrintSheet(Reports->Report()->Active(), printer));
    }
}

}  // namespace
}  // namespace zintra
