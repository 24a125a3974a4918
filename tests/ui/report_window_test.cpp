#include "reports/ui/report_window.h"

#include <gmock/gmock.h>

#include <QCheckBox>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPrintPreviewDialog>
#include <QRadioButton>
#include <QScrollBar>
#include <QTabWidget>
#include <QTest>
#include <map>

#include "core/station/markers.h"
#include "entry/input_form.h"
#include "platform/text.h"
#include "platform/ui/lists.h"
#include "platform/ui/sheet_print.h"
#include "platform/ui/sheet_view.h"
#include "platform/workbook/xls_file.h"
#include "reports/sheet/text_width.h"
#include "reports/ui/report_editor.h"
#include "reports/ui/report_printer.h"
#include "reports/ui/sheet_report_view.h"
#include "shell/main_window.h"
#include "tests/support/work_time.h"
#include "tests/ui/desk.h"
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

class ReportWindowTest : public testing::Test, protected Desk {
  protected:
    void SetUp() override {
        Disk.Copy(Disk.ProgramDirectory / "Plans" / "Sample.zin", Folder.Name() / "Berg.zin");
        Window.resize(1366, 700);
        Window.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&Window));
        ASSERT_TRUE(Window.Plans.Open(Folder.Name() / "Berg.zin"));
        Window.Action(Command::ViewReports)->trigger();
        Reports = Find<ReportWindow>(Window);
        ASSERT_NE(Reports, nullptr);
        Tree = Find<Outline>(*Reports);
        View = Find<SheetViewer>(*Find<SheetReportView>(*Reports));
    }

    void Click(const char* report) {
        const auto found = Tree->findItems(report, Qt::MatchExactly | Qt::MatchRecursive);
        ASSERT_FALSE(found.empty()) << report;
        Tree->scrollToItem(found.front());
        QTest::mouseClick(Tree->viewport(), Qt::LeftButton, {},
                          Tree->visualItemRect(found.front()).center());
    }

    // Whether the shown report says so anywhere.
    bool Says(std::string_view text) const {
        if (Reports->Report() == nullptr) return false;
        const Sheet& sheet = Reports->Report()->Active();
        return sheet.TabbedText(sheet.UsedRange()).find(text) != std::string::npos;
    }
    std::string Notice() const {
        const auto* notice = Reports->findChild<QLabel*>();
        return notice->isVisible() ? notice->text().toStdString() : "";
    }

    MessageWindows Status;
    MainWindow Window{Work, Status};
    ReportWindow* Reports = nullptr;
    Outline* Tree = nullptr;
    SheetViewer* View = nullptr;
};

void PrintToPicturesFolder(const Sheet& sheet, const char* name) {
    const QString folder = qEnvironmentVariable("ZINQV_SCREENSHOTS");
    if (folder.isEmpty()) return;
    QPrinter printer(QPrinter::HighResolution);
    printer.setOutputFormat(QPrinter::PdfFormat);
    printer.setPageSize(QPageSize(QPageSize::Letter));
    printer.setOutputFileName(QDir(folder).filePath(QString(name) + ".pdf"));
    SetUpPrinter(sheet, printer);
    EXPECT_TRUE(PrintSheet(sheet, printer));
}

TEST_F(ReportWindowTest, ShowsEachReportAtOnce) {
    EXPECT_TRUE(Says("Income Statement")) << "before the planner has chosen one";
    struct Case {
        const char* Report;
        const char* Row;
    };
    for (const auto& [report, row] : {Case{"Balance Sheet", "Net Worth"},
                                      {"Cash Flow Statement", "Ending Cash Balance"},
                                      {"Supporting Schedule", "Medical Expenses"},
                                      {"Financial Summary", "Effective Tax Rate"},
                                      {"Current Balance Sheet", "Total Assets"},
                                      {"Data Input", "Current Value"},
                                      {"List of Entries", "Common Last Name: Whitfield"},
                                      {"Financial Independence", "The money lasts"},
                                      {"Capital/Critical Period Needs", "Capital left over"},
                                      {"Amounts to Meet Shortfall", "The money lasts"},
                                      {"Recommendation Analysis", "The money lasts"},
                                      {"Estate Tax Statement", "Adjusted Gross Estate"},
                                      {"Combined Estate Analysis", "Left To Heirs"},
                                      {"Flowchart (C predeceasing S)", "Gross Assets -D"},
                                      {"Ownership Analysis", "Rachel's Roth IRA"},
                                      {"Current and Recommended Allocation", "Current Allocation"},
                                      {"Allocation by Asset Group", "PERCENT OF TOTAL"},
                                      {"Allocation by Risk", "PERCENT OF TOTAL"},
                                      {"Assets and Debts in Percent", "Net Worth"},
                                      {"Income and Taxes in Percent", "Fed Tax Bracket"},
                                      {"Holdings and Targets", "No Assets"},
                                      {"Savings and Securities Analysis", "Yearly Rate Of Return"},
                                      {"Income Statement", "Taxable Income"}}) {
        double fastest = 1000;
        for (int attempt = 0; attempt < 3; ++attempt) {  // others may keep the processor busy
            Click("Financial Independence");
            const WorkTime time;
            Click(report);
            Window.repaint();
            fastest = std::min(fastest, time.Taken());
        }
        EXPECT_LT(fastest, 200) << report;
        EXPECT_TRUE(Says(row)) << report;
        const std::string picture = Replace(report, "/", "-");
        Screenshot(Window, picture.c_str());
        PrintToPicturesFolder(Reports->Report()->Active(), picture.c_str());
    }
}

TEST_F(ReportWindowTest, SaysWhyThereIsNoReport) {
    Click("Estate Analysis Reports");
    EXPECT_TRUE(Says("Income Statement")) << "a heading of the tree changes nothing";

    Click("Property and Business Analysis");
    EXPECT_EQ(Notice(),
              "No information available for this report: the plan has no rental home, business or "
              "partnership yet.");

    Click("Estate Tax Statement");
    EXPECT_TRUE(Says("Adjusted Gross Estate"));
    Window.Action(Command::ClientDies)->trigger();
    EXPECT_EQ(Reports->Report(), nullptr);
    EXPECT_EQ(Notice(),
              "Estate Analysis reports cannot be run while in a death scenario. Choose Common Data "
              "or Retirement in the Event menu.");
    EXPECT_TRUE(Planner.Shown.empty());
    EXPECT_FALSE(Window.Action(Command::PrintReport)->isEnabled());
    Screenshot(Window, "no-report");

    Click("Balance Sheet");
    EXPECT_EQ(Notice(), "");
    EXPECT_TRUE(Window.Action(Command::PrintReport)->isEnabled());
}

TEST_F(ReportWindowTest, FollowsTheProfileAndThePlan) {
    Click("Balance Sheet");
    EXPECT_TRUE(Says("Daniel Retires"));
    Window.Action(Command::ClientDies)->trigger();
    EXPECT_TRUE(Says("Balance Sheet"));
    EXPECT_FALSE(Says("Daniel Retires"));

    Window.Action(Command::DataInput)->trigger();
    {
        InputForm form(Document.Open(), Line::BankAccounts);
        form.NewSet();
        form.SetTitle("Holiday Savings");
        form.TypeText("654321");
        ASSERT_TRUE(form.Enter());
        ASSERT_TRUE(form.Close());
    }
    Window.Action(Command::ViewReports)->trigger();
    EXPECT_TRUE(Says("Balance Sheet")) << "the report that he has chosen last";
    EXPECT_TRUE(Says("Holiday Savings\t654,321"));
}

TEST_F(ReportWindowTest, ReplacesNoFileUnasked) {
    const std::pair<const char*, const char*> reports[] = {
        {"Income Statement", "Taken.xls"}, {"Text...", "Taken.rtf"}, {"Income Taxes", "Taken.wmf"}};
    for (const auto& [report, name] : reports) {
        const Path file = Folder.Name() / name;
        for (const Answer answer : {Answer::Cancel, Answer::Ok}) {
            Disk.Replace(file, "Mine");
            Click(report);
            Dialogs.Next = {file};
            Planner.Answers = {answer};
            Window.Action(Command::SaveReport)->trigger();
            EXPECT_EQ(Disk.Read(file) == "Mine", answer == Answer::Cancel) << report;
        }
    }
}

// The report in sight is that of the settings that hold now.
TEST_F(ReportWindowTest, FollowsEachWindowOfOptions) {
    const auto shown = [&] {
        const Sheet& sheet = Reports->Report()->Active();
        return sheet.TabbedText(sheet.UsedRange());
    };
    const auto check = [](QWidget& window, const char* caption) {
        auto* box = FieldOf<QCheckBox>(window, caption);
        box->setChecked(!box->isChecked());
        ButtonOf(window, "OK")->click();
    };
    const std::pair<Command, std::function<void(QWidget&)>> options[] = {
        {Command::SystemSetup,
         [&](QWidget& window) { check(window, "Revert Income Tax Rules Only"); }},
        {Command::ReportOptions,
         [](QWidget& window) { QTest::keyClick(window.focusWidget(), Qt::Key_C); }},
        {Command::PrintSetup,
         [](QWidget& window) {
             window.findChild<QTabWidget*>()->setCurrentIndex(2);
             window.findChildren<QRadioButton*>().back()->click();
             ButtonOf(window, "OK")->click();
         }},
    };
    SetMarker(Disk, Marker::NoSlipReport, true);  // it would tell of the tax law
    Click("Income Statement");
    for (const auto& [command, change] : options) {
        const std::string before = shown();
        InNextWindow(change);
        Window.Action(command)->trigger();
        const std::string after = shown();
        EXPECT_NE(after, before) << Window.Action(command)->text().toStdString();
        Results.Forget();
        Window.Action(Command::DataInput)->trigger();
        Window.Action(Command::ViewReports)->trigger();
        EXPECT_EQ(shown(), after);
    }
}

TEST_F(ReportWindowTest, KeepsTheLookThatThePlannerGivesAReport) {
    Click("Balance Sheet");
    QTest::keyClick(&Window, 'Z', Qt::ControlModifier);
    auto* editor = Find<ReportEditor>(Window);
    ASSERT_NE(editor, nullptr);
    ASSERT_TRUE(QTest::qWaitForWindowExposed(editor));
    Screenshot(*editor, "report-editor");
    auto* sheet = Find<SheetViewer>(*editor);
    QTest::mouseClick(sheet->viewport(), Qt::LeftButton, {}, sheet->PlaceOf(1, 1).center());
    sheet->SetZoom(1.1);  // as the keys do
    EXPECT_EQ(editor->findChild<QComboBox*>()->currentText(), "110%");

    InNextWindow([](QWidget& window) {
        window.findChild<QComboBox*>()->setCurrentText("Right");
        Screenshot(window, "report-alignment");
        QTest::mouseClick(ButtonOf(window, "OK"), Qt::LeftButton);
    });
    QTest::mouseClick(ButtonOf(*editor, "Alignment"), Qt::LeftButton);
    InNextWindow([](QWidget& window) {
        Screenshot(window, "report-page-setup");
        QList<QLineEdit*> texts = window.findChildren<QLineEdit*>();
        texts.at(1)->setText("&CDraft");
        QTest::mouseClick(ButtonOf(window, "OK"), Qt::LeftButton);
    });
    QTest::mouseClick(ButtonOf(*editor, "Page Setup"), Qt::LeftButton);
    QTest::mouseClick(ButtonOf(*editor, "Close"), Qt::LeftButton);

    const auto isFormatted = [&] {
        const Sheet& shown = Reports->Report()->Active();
        return shown.FormatOf(1, 1).Align == Horizontal::Right && shown.Print.Footer == "&CDraft";
    };
    EXPECT_TRUE(isFormatted());
    Click("Income Statement");
    EXPECT_FALSE(isFormatted());
    Click("Balance Sheet");
    EXPECT_TRUE(isFormatted());
    Window.Action(Command::ClientDies)->trigger();
    EXPECT_FALSE(isFormatted()) << "new figures, made anew";
}

TEST_F(ReportWindowTest, TakesTheLookBackForGood) {
    Click("Balance Sheet");
    Horizontal printed{};
    const auto edit = [&](const char* button) {
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);  // an editor before
        Window.Action(Command::Zoom)->trigger();
        auto* editor = Find<ReportEditor>(Window);
        ButtonOf(*editor, button)->click();
        printed = editor->PagesFor(false).front().FormatOf(1, 1).Align;
        ButtonOf(*editor, "Close")->click();
        Click("Income Statement");
        Click("Balance Sheet");
        return Reports->Report()->Active().FormatOf(1, 1).Align;
    };
    const Horizontal original = Reports->Report()->Active().FormatOf(1, 1).Align;
    InNextWindow([](QWidget& window) {
        window.findChild<QComboBox*>()->setCurrentText("Right");
        ButtonOf(window, "OK")->click();
    });
    EXPECT_EQ(edit("Alignment"), Horizontal::Right);
    EXPECT_EQ(edit("Original Look"), original);
    EXPECT_EQ(printed, original);
}

// Nothing is marked, so the planner's choice is for the whole report.
TEST_F(ReportWindowTest, ChangesOnlyWhatThePlannerChooses) {
    Click("Income Statement");
    const Sheet before = Reports->Report()->Active();
    const auto rowOf = [&](std::string_view caption) {
        int row = 1;
        while (row < before.LastRow() && before.Text(row, 1) != caption) ++row;
        return row;
    };
    const int total = rowOf("Adjusted Gross Income");
    const int plain = rowOf("Emergency Savings");
    const int sum = plain + 1;  // below a rule, with a height of its own
    ASSERT_TRUE(before.HasOwnHeight(sum));

    Window.Action(Command::Zoom)->trigger();
    auto* editor = Find<ReportEditor>(Window);
    ASSERT_NE(editor, nullptr);
    Dialogs.ChangeFont = [](FontChoice& font) { font.Font.setPointSizeF(20); };
    QTest::mouseClick(ButtonOf(*editor, "Format Font"), Qt::LeftButton);
    InNextWindow([](QWidget& window) {
        window.findChild<QComboBox*>()->setCurrentText("$#,##0.00");
        QTest::mouseClick(ButtonOf(window, "OK"), Qt::LeftButton);
    });
    QTest::mouseClick(ButtonOf(*editor, "Format Number"), Qt::LeftButton);
    Screenshot(*editor, "report-large");
    QTest::mouseClick(ButtonOf(*editor, "Close"), Qt::LeftButton);

    const Sheet& after = Reports->Report()->Active();
    EXPECT_EQ(after.FontOf(plain, 1).Size, 20);
    EXPECT_EQ(after.FontOf(plain, 1).Name, "Arial") << "though the station may lack it";
    EXPECT_FALSE(after.FontOf(plain, 1).Bold);
    EXPECT_TRUE(after.FontOf(total, 2).Bold);
    EXPECT_EQ(after.FontOf(total, 2).Color, before.FontOf(total, 2).Color);
    EXPECT_EQ(after.FormatOf(total, 2).NumberFormat, "$#,##0.00");
    EXPECT_EQ(after.Shown(rowOf("Effective Tax Rate"), 2).Text,
              before.Shown(rowOf("Effective Tax Rate"), 2).Text);
    EXPECT_GE(after.RowHeight(sum), 24) << "a sum in full";
    EXPECT_GT(PointsOf(after.ColumnWidth(2)),
              TextWidth(after.Shown(total, 2).Text, after.FontOf(total, 2)));
    EXPECT_GT(PointsOf(after.ColumnWidth(1)),
              TextWidth(after.Shown(total, 1).Text, after.FontOf(total, 1)));
    EXPECT_LT(after.Print.Scale, before.Print.Scale) << "so that the years stay on one page";
}

TEST_F(ReportWindowTest, FormatsOnlyAmountsOfAWholeReport) {
    Click("Financial Independence");
    Window.Action(Command::Zoom)->trigger();
    auto* editor = Find<ReportEditor>(Window);
    ASSERT_NE(editor, nullptr);
    InNextWindow([](QWidget& window) {
        window.findChild<QComboBox*>()->setCurrentText("$#,##0");
        ButtonOf(window, "OK")->click();
    });
    ButtonOf(*editor, "Format Number")->click();
    ButtonOf(*editor, "Close")->click();
    const Sheet& sheet = Reports->Report()->Active();
    std::map<std::string, std::string> shown;
    for (int row = 1; row <= sheet.LastRow(); ++row) {
        shown.emplace(sheet.Text(row, 1), sheet.Shown(row, 2).Text);
    }
    EXPECT_EQ(shown["Retirement age"], "67");
    EXPECT_EQ(shown["Inflation"], "2.1");
    EXPECT_THAT(shown["2017"], testing::StartsWith("$"));
}

TEST_F(ReportWindowTest, LaysTheReportOutForPaperThatIsTurned) {
    Click("Cash Flow Statement");
    const Sheet upright = Reports->Report()->Active();
    Window.Action(Command::Zoom)->trigger();
    auto* editor = Find<ReportEditor>(Window);
    ASSERT_NE(editor, nullptr);
    const auto turn = [&] {
        InNextWindow([](QWidget& window) {
            window.findChild<QCheckBox*>()->toggle();
            QTest::mouseClick(ButtonOf(window, "OK"), Qt::LeftButton);
        });
        QTest::mouseClick(ButtonOf(*editor, "Page Setup"), Qt::LeftButton);
    };
    turn();
    EXPECT_GT(Find<SheetViewer>(*editor)->Selection().Column2, upright.LastColumn())
        << "more years";
    // What he has formatted stays: its pages get smaller instead.
    InNextWindow([](QWidget& window) { ButtonOf(window, "OK")->click(); });
    ButtonOf(*editor, "Alignment")->click();
    turn();
    turn();
    EXPECT_GT(Find<SheetViewer>(*editor)->Selection().Column2, upright.LastColumn());
    ButtonOf(*editor, "Original Look")->click();
    QTest::mouseClick(ButtonOf(*editor, "Close"), Qt::LeftButton);
    const Sheet& now = Reports->Report()->Active();
    EXPECT_FALSE(now.Print.Landscape);
    EXPECT_EQ(now.LastColumn(), upright.LastColumn());
    EXPECT_EQ(now.Print.Scale, upright.Print.Scale);
}

TEST_F(ReportWindowTest, RemembersThePaper) {
    QPrinter printer(QPrinter::HighResolution);
    printer.setPageSize(QPageSize(QPageSize::Letter));
    const QPageLayout before = printer.pageLayout();
    printer.setPageSize(QPageSize(QPageSize::A4));
    printer.setPageOrientation(QPageLayout::Landscape);
    RememberPaper(Work, before, printer.pageLayout());
    QPrinter next(QPrinter::HighResolution);
    ChoosePrinter(Work, next);
    EXPECT_EQ(next.pageLayout().pageSize().id(), QPageSize::A4);
    const Station restarted(Disk, TestDate);
    EXPECT_EQ(restarted.CurrentPrinter.Orientation, 0);
    Click("Balance Sheet");
    EXPECT_TRUE(Reports->Report()->Active().Print.Landscape);
}

TEST_F(ReportWindowTest, TurnsPaperForOnePrintOrReport) {
    Click("Cash Flow Statement");
    const auto turnInPreview = [](QWidget& window) {
        for (QAction* action : window.findChildren<QAction*>()) {
            if (action->text() == "Landscape") action->trigger();
        }
        window.close();
    };
    InNextWindow(turnInPreview);
    Window.Action(Command::PrintReport)->trigger();
    EXPECT_FALSE(Reports->Report()->Active().Print.Landscape);

    Window.Action(Command::Zoom)->trigger();
    auto* editor = Find<ReportEditor>(Window);
    ASSERT_NE(editor, nullptr);
    InNextWindow([](QWidget& window) {
        window.findChild<QCheckBox*>()->click();
        ButtonOf(window, "OK")->click();
    });
    ButtonOf(*editor, "Page Setup")->click();
    InNextWindow([](QWidget& window) { window.close(); });
    ButtonOf(*editor, "Printing")->click();
    ButtonOf(*editor, "Close")->click();
    EXPECT_TRUE(Reports->Report()->Active().Print.Landscape);
    Click("Balance Sheet");
    EXPECT_FALSE(Reports->Report()->Active().Print.Landscape);
    const Station restarted(Disk, TestDate);
    EXPECT_EQ(restarted.CurrentPrinter.Orientation, -1);
}

TEST_F(ReportWindowTest, RefusesMarginsWithoutRoom) {
    const double usual = Reports->Report()->Active().Print.LeftMargin;
    Window.Action(Command::Zoom)->trigger();
    auto* editor = Find<ReportEditor>(Window);
    ASSERT_NE(editor, nullptr);
    InNextWindow([&](QWidget& window) {
        for (auto* margin : window.findChildren<QDoubleSpinBox*>()) margin->setValue(5);
        InNextWindow([&](QWidget& again) {
            EXPECT_TRUE(Planner.Said("These margins leave no room"));
            ButtonOf(again, "Cancel")->click();
        });
        ButtonOf(window, "OK")->click();
    });
    ButtonOf(*editor, "Page Setup")->click();
    Planner.Shown.clear();
    InNextWindow([&](QWidget& window) {  // room enough, if the paper weren't turned
        const auto margins = window.findChildren<QDoubleSpinBox*>();
        margins.at(0)->setValue(4);
        margins.at(1)->setValue(4);
        window.findChild<QCheckBox*>()->click();
        InNextWindow([&](QWidget& again) {
            EXPECT_TRUE(Planner.Said("These margins leave no room"));
            ButtonOf(again, "Cancel")->click();
        });
        ButtonOf(window, "OK")->click();
    });
    ButtonOf(*editor, "Page Setup")->click();
    Planner.Shown.clear();
    InNextWindow([&](QWidget& window) {
        for (auto* margin : window.findChildren<QDoubleSpinBox*>()) {
            if (margin->objectName().endsWith("Margin")) margin->setValue(5);
        }
        InNextWindow([&](QWidget& again) {
            EXPECT_TRUE(Planner.Said("These margins leave no room"));
            static_cast<QDialog&>(again).reject();
        });
        static_cast<QDialog&>(window).accept();
    });
    ButtonOf(*editor, "Print Setup")->click();
    ButtonOf(*editor, "Close")->click();
    EXPECT_EQ(Reports->Report()->Active().Print.LeftMargin, usual);
}

TEST_F(ReportWindowTest, KeepsYearsInSight) {
    Click("Balance Sheet");
    const auto& headings = Reports->Report()->Active().View.ColumnHeadings;
    ASSERT_GT(headings.size(), 2U);
    EXPECT_EQ(Reports->Report()->Active().Text(headings[0].Last, 1), "Age:");
    const int below = headings[1].Last + 8;
    View->verticalScrollBar()->setValue(below - 1);
    EXPECT_EQ(View->PlaceOf(headings[1].First, 2).top(), 0);
    EXPECT_FALSE(View->PlaceOf(below, 2).isEmpty());
    EXPECT_TRUE(View->PlaceOf(headings[0].First, 2).isEmpty());
    Screenshot(Window, "scrolled-report");
}

TEST_F(ReportWindowTest, ShowsThePagesBeforeItPrints) {
    InNextWindow([](QWidget& window) {
        EXPECT_EQ(window.windowTitle().toStdString(), "Print Berg - Income Statement");
        Screenshot(window, "print-preview");
        window.close();
    });
    QTest::keyClick(&Window, 'P', Qt::ControlModifier);
    EXPECT_TRUE(Planner.Shown.empty());
    Click("Capital/Critical Period Needs");
    ASSERT_TRUE(Document.SavePlanFile(Folder.Name() / "Berg 1.2.zin"));
    InNextWindow([](QWidget& window) {
        EXPECT_EQ(dynamic_cast<QPrintPreviewDialog&>(window).printer()->docName().toStdString(),
                  "Berg 1.2 - CapitalCritical Period Needs.pdf")
            << "a PDF file is offered under this name, without what follows its last point";
        window.close();
    });
    Window.Action(Command::PrintReport)->trigger();
}

TEST_F(ReportWindowTest, SavesTheShownReport) {
    const Path file = Folder.Name() / "Berg.xls";
    Dialogs.Next = {file};
    QTest::keyClick(&Window, 'V', Qt::ControlModifier);
    ASSERT_TRUE(Disk.FileExists(file));
    Click("Balance Sheet");
    Dialogs.Next = {file};
    QTest::keyClick(&Window, 'A', Qt::ControlModifier);
    const Workbook saved = ReadXls(Disk.Read(file));
    const Sheet& reports = saved.Sheets.at(0);
    const std::string text = reports.TabbedText(reports.UsedRange());
    EXPECT_LT(text.find("Taxable Income"), text.find("Net Worth"));
    EXPECT_NE(text.find("Net Worth"), std::string::npos);
}

TEST_F(ReportWindowTest, ClosesTheEditorWithThePlan) {
    Window.Action(Command::Zoom)->trigger();
    const QPointer<ReportEditor> editor = Find<ReportEditor>(Window);
    ASSERT_TRUE(editor && editor->isVisible());
    SetMarker(Disk, Marker::NewPlanWizard, true);
    Document.ForgetChanges();
    Planner.Answers = {Answer::Yes};
    InNextWindow([](QWidget& wizard) { ButtonOf(wizard, "Cancel")->click(); });
    Window.Run(Command::NewPlan);
    EXPECT_EQ(Window.ShownView(), zintra::View::DataEntry);  // of the plan that was open
    EXPECT_FALSE(editor && editor->isVisible());
}

}  // namespace
}  // namespace zintra
