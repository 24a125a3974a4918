#include "reports/ui/report_files.h"

#include <gmock/gmock.h>

#include <QComboBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QTest>

#include "engine/plan_parameters.h"
#include "platform/workbook/xls_file.h"
#include "tests/ui/desk.h"
#include "tests/ui/modal.h"

namespace zintra {
namespace {

using testing::SizeIs;

class ReportFilesTest : public testing::Test, protected Desk {
  protected:
    ReportFilesTest() {
        Report.Active().SetText(1, 1, "Net worth");
        Report.Active().SetNumber(2, 2, 1250);
    }
    // As the planner does it: the file he chooses and what he answers.
    bool Save(const char* name, std::deque<Answer> answers = {}) {
        return Choose(name, std::move(answers)), SaveReport(Work, Report);
    }
    bool Append(const char* name, std::deque<Answer> answers = {}) {
        return Choose(name, std::move(answers)), AppendReport(Work, Report);
    }
    Path FileOf(const char* name) const { return Folder.Name() / name; }
    Workbook Book(const char* name) { return ReadXls(Disk.Read(FileOf(name))); }
    Sheet Saved(const char* name) { return Book(name).Active(); }

    Workbook Report;

  private:
    void Choose(const char* name, std::deque<Answer> answers) {
        Dialogs.Next = {FileOf(name)};
        Planner.Answers = std::move(answers);
        Planner.Shown.clear();
    }
};

TEST_F(ReportFilesTest, AppendsRowsToAWorkbook) {
    EXPECT_FALSE(Append("Smith"));  // there is no such file, and he doesn't want one
    EXPECT_TRUE(Append("Smith", {Answer::Ok}));
    Report.Active().SetNumber(2, 2, 1300);
    EXPECT_TRUE(Append("Smith.xls"));
    const Workbook saved = Book("Smith.xls");
    ASSERT_THAT(saved.Sheets, SizeIs(1));
    EXPECT_EQ(saved.Sheets[0].TabbedText({1, 1, 5, 2}),
              "Net worth\t\r\n\t1250\r\nNet worth\t\r\n\t1300\r\n\t\r\n");
}

// Files to which reports were appended as sheets have several.
TEST_F(ReportFilesTest, KeepsTheLookOfBothReports) {
    Workbook book;
    Sheet& notes = book.Active();
    notes.Name = "Notes";
    notes.SetDefaultFont("Arial", 8);
    notes.SetText(1, 1, "Call in May");
    notes.SetRangeColWidth({1, 1, 1, 1}, 9000);
    notes.Print.HeadingRows = 1;
    book.Sheets.emplace_back().SetText(1, 1, "Taxes");
    SaveWorkbook(Disk, FileOf("Berg.xls"), book);
    Sheet& report = Report.Active();
    report.SetRangeColWidth({1, 1, 1, 2}, 5000);
    report.SetText(3, 1, "Next page");
    report.AddRowPageBreak(3);
    report.SetText(4, 1, "A long text");
    report.MergeRange({4, 1, 4, 2});
    report.Print.Scale = 80;
    ASSERT_TRUE(Append("Berg.xls"));

    const Workbook saved = Book("Berg.xls");
    ASSERT_THAT(saved.Sheets, SizeIs(2));
    EXPECT_EQ(saved.Sheets[1].Text(1, 1), "Taxes");
    const Sheet& front = saved.Sheets[0];
    EXPECT_EQ(front.Text(1, 1), "Call in May");
    EXPECT_EQ(front.FontOf(1, 1).Size, 8);
    EXPECT_EQ(front.ColumnWidth(1), 9000);
    EXPECT_EQ(front.Text(2, 1), "Net worth");
    EXPECT_EQ(front.FontOf(2, 1).Size, 10);
    EXPECT_EQ(front.ColumnWidth(2), 5000);
    EXPECT_THAT(front.RowPageBreaks(), testing::ElementsAre(2, 4));
    EXPECT_THAT(front.MergedRanges(), testing::ElementsAre(CellRange{5, 1, 5, 2}));
    EXPECT_EQ(front.Print.HeadingRows, 0) << "no heading of the other report";
    EXPECT_EQ(front.Print.Scale, 80);
    EXPECT_FALSE(Save("Berg.xls", {Answer::Ok, Answer::Cancel}));
    EXPECT_TRUE(Planner.Said("holds several sheets: Notes, Sheet1."));
}

TEST_F(ReportFilesTest, AsksBeforeItDropsWhatItCannotWriteBack) {
    Save("Berg.xls");
    std::string locked = Disk.Read(FileOf("Berg.xls"));
    constexpr std::string_view kOtherSetting("\x82\0\2\0\1\0", 6);
    locked.replace(locked.find(kOtherSetting), 1, "\x12");
    Disk.Replace(FileOf("Berg.xls"), locked);
    EXPECT_FALSE(Append("Berg.xls"));
    EXPECT_TRUE(Planner.Said("a lock against changes"));
    EXPECT_EQ(Disk.Read(FileOf("Berg.xls")), locked);
    EXPECT_TRUE(Append("Berg.xls", {Answer::Ok}));
    EXPECT_THAT(Book("Berg.xls").Sheets, SizeIs(1));
}

TEST_F(ReportFilesTest, TellsWhyAFileCannotBeWritten) {
    Save("Report.xls");
    const std::string before = Disk.Read(FileOf("Report.xls"));
    for (const char* reason : {"There is no room on the disk", "The file is read only"}) {
        Disk.BeforeStep = [reason](FileStep step, const Path&) {
            if (step == FileStep::Write) throw RuntimeError(ErrorNumber::PermissionDenied, reason);
        };
        for (const bool append : {true, false}) {
            EXPECT_FALSE(append ? Append("Report.xls") : Save("Report.xls", {Answer::Ok}));
            EXPECT_TRUE(Planner.Said(reason));
            EXPECT_EQ(Disk.Read(FileOf("Report.xls")), before);
        }
    }
    Disk.BeforeStep = nullptr;
    for (const char* mark : {".~lock.Report.xls#", "~$Report.xls"}) {
        Disk.Replace(FileOf(mark), "");
        EXPECT_FALSE(Append("Report.xls"));
        EXPECT_TRUE(Planner.Said("is open in another program"));
        EXPECT_TRUE(Append("Report.xls", {Answer::Ok}));
        std::filesystem::remove(FileOf(mark));
    }
}

TEST_F(ReportFilesTest, ReplacesAFileOnlyWhenAsked) {
    Disk.Replace(FileOf("Letter.rpt"), "Dear client");
    EXPECT_FALSE(Save("Letter.rpt", {Answer::Cancel}));
    EXPECT_EQ(Disk.Read(FileOf("Letter.rpt")), "Dear client");
    EXPECT_TRUE(Append("Letter.rpt"));
    EXPECT_EQ(Disk.Read(FileOf("Letter.rpt")), "Dear client\r\nNet worth\t\r\n\t1250\r\n");
    EXPECT_TRUE(Save("Letter.rpt", {Answer::Ok}));
    EXPECT_EQ(Disk.Read(FileOf("Letter.rpt")), "Net worth\t\r\n\t1250\r\n");

    Document.Open().ReportOptions[7] = "W";  // text alone, which opens under no workbook's name
    EXPECT_FALSE(Save("Text.xls"));
    EXPECT_TRUE(Planner.Said("saved as text (.rpt)"));
    EXPECT_TRUE(Save("Text"));
    EXPECT_EQ(Disk.Read(FileOf("Text.rpt")), "Net worth\t\r\n\t1250\r\n");

    Document.Open().ReportOptions[7] = "Y";  // a printer begins a new page there
    Report.Active().AddRowPageBreak(2);
    EXPECT_TRUE(Save("Printer.rpt"));
    EXPECT_EQ(Disk.Read(FileOf("Printer.rpt")), "Net worth\t\r\n\f\t1250\r\n");
}

// One client's figures mustn't land in the file of another.
TEST_F(ReportFilesTest, OffersANameWithTheClientsInIt) {
    Report.Active().Name = "Balance Sheet";
    Append("Any.xls", {Answer::Cancel});
    EXPECT_EQ(Dialogs.Offered.filename(), "Balance Sheet.xls");
    StoreParameters(Document.Open(), Results, {{Line::CommonLastName, 0, "Stone"}});
    Append("Any.xls", {Answer::Cancel});
    EXPECT_EQ(Dialogs.Offered.filename(), "Stone - Balance Sheet.xls");
    ASSERT_TRUE(Document.SavePlanFile(FileOf("Berg.zin")));
    Append("Any.xls", {Answer::Cancel});
    EXPECT_EQ(Dialogs.Offered.filename(), "Berg - Balance Sheet.xls");
}

TEST_F(ReportFilesTest, GivesAFileTheKindThatIsChosen) {
    CommonDialogs windows;
    Workplace work{*this, Document, Results, windows};
    for (const char* kind : {"rpt", "xls"}) {
        InNextWindow([&](QWidget& window) {
            auto& dialog = dynamic_cast<QFileDialog&>(window);
            for (const QString& filter : dialog.nameFilters()) {
                if (filter.contains(kind)) dialog.selectNameFilter(filter);
            }
            dialog.setDirectory(QString::fromStdString(Folder.Name().string()));
            dialog.findChild<QLineEdit*>()->setText("Smith 3.14");
            QTest::keyClick(dialog.findChild<QLineEdit*>(), Qt::Key_Return);
        });
        EXPECT_TRUE(SaveReport(work, Report));
        EXPECT_TRUE(Disk.FileExists(FileOf("Smith 3.14") += std::string(".") + kind)) << kind;
    }
}

// The program itself says "saved as Smith".
TEST_F(ReportFilesTest, FindsAFileByItsNameWhereEachKindHasItsEnding) {
    Disk.Replace(FileOf("Smith.zin"), "");
    Disk.Replace(FileOf("Smith.BAK"), "");
    Disk.Replace(FileOf("Notes"), "");
    const auto open = [&](const char* name, const char* filter, int kind = 0) {
        InNextWindow([&](QWidget& window) {
            auto& dialog = dynamic_cast<QFileDialog&>(window);
            auto* kinds = dialog.findChild<QComboBox*>("fileTypeCombo");
            while (kinds->currentIndex() < kind) QTest::keyClick(kinds, Qt::Key_Down);
            auto* edit = window.findChild<QLineEdit*>();
            edit->setText(name);
            QTest::keyClick(edit, Qt::Key_Return);
        });
        return CommonDialogs().AskOpenFile("Open...", Folder.Name(), filter);
    };
    EXPECT_EQ(open("Smith", "Plans (*.zin)|*.zin"), FileOf("Smith.zin"));
    const char* const kinds = "Plans (*.zin)|*.zin|Backups (*.BAK)|*.BAK";
    EXPECT_EQ(open("Smith", kinds), FileOf("Smith.zin"));
    EXPECT_EQ(open("Smith", kinds, 1), FileOf("Smith.BAK"));
    EXPECT_EQ(open("Notes", "Plans (*.zin)|*.zin|All Files (*.*)|*.*"), FileOf("Notes"));
}

TEST_F(ReportFilesTest, KeepsTheOfferedEndingAmongAllFiles) {
    CommonDialogs windows;
    Workplace work{*this, Document, Results, windows};
    InNextWindow([&](QWidget& window) {
        auto& dialog = dynamic_cast<QFileDialog&>(window);
        dialog.selectNameFilter(dialog.nameFilters().back());
        EXPECT_TRUE(dialog.findChild<QLineEdit*>()->text().endsWith(".xls"));
        dialog.reject();
    });
    EXPECT_FALSE(SaveReport(work, Report));
}

// Text under such a name would open nowhere.
TEST_F(ReportFilesTest, AsksForAnotherNameWhereItCannotWriteTheKind) {
    Dialogs.Next = {FileOf("Smith.pdf"), FileOf("Smith.XLSX"), FileOf("Smith.zin"),
                    FileOf("Smith.txt")};
    EXPECT_TRUE(SaveReport(Work, Report));
    EXPECT_THAT(Planner.Shown, SizeIs(3));
    EXPECT_TRUE(Planner.Said("as a workbook (.xls)"));
    EXPECT_FALSE(Disk.FileExists(FileOf("Smith.pdf")));
    EXPECT_TRUE(Disk.FileExists(FileOf("Smith.txt")));
}

TEST_F(ReportFilesTest, LeavesTheFileWhenItCannotAppend) {
    Save("Report.xls");
    const std::string whole = Disk.Read(FileOf("Report.xls"));
    const std::string half = whole.substr(0, whole.size() / 2);
    const std::string newerKind("PK\3\4\x14\0\6\0", 8);
    for (const std::string& content : {half, newerKind}) {
        Disk.Replace(FileOf("Report.xls"), content);
        EXPECT_FALSE(Append("Report.xls"));
        EXPECT_THAT(Planner.Shown, SizeIs(1));
        EXPECT_EQ(Disk.Read(FileOf("Report.xls")), content);
    }
    EXPECT_TRUE(Planner.Said("(.xlsx)"));
}

}  // namespace
}  // namespace zintra
