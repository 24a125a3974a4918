#include "reports/ui/report_files.h"

#include <gmock/gmock.h>

#include <QFileDialog>
#include <QLineEdit>
#include <QTest>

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
    Sheet Saved(const char* name) const { return LoadWorkbook(Disk, FileOf(name)).Active(); }

    Workbook Report;

  private:
    void Choose(const char* name, std::deque<Answer> answers) {
        Dialogs.Next = {FileOf(name)};
        Planner.Answers = std::move(answers);
        Planner.Shown.clear();
    }
};

TEST_F(ReportFilesTest, AppendsBelowTheRowsOfAWorkbook) {
    EXPECT_FALSE(Append("Smith"));  // there is no such file, and he doesn't want one
    EXPECT_TRUE(Append("Smith", {Answer::Ok}));
    EXPECT_TRUE(Append("Smith.xls"));
    const Sheet sheet = Saved("Smith.xls");
    EXPECT_EQ(sheet.LastRow(), 4);
    EXPECT_EQ(sheet.Number(2, 2), 1250);
    EXPECT_EQ(sheet.Text(3, 1), "Net worth");
    EXPECT_EQ(sheet.Number(4, 2), 1250);
}

TEST_F(ReportFilesTest, KeepsTheOtherSheetsAndTheLookOfBoth) {
    Workbook book;
    book.Sheets.resize(2);
    book.Sheets[0].Name = "Notes";
    book.Sheets[0].SetText(1, 1, "Call in May");
    book.Sheets[1].Name = "Reports";
    book.Sheets[1].SetText(3, 1, "Balance Sheet");
    book.Sheets[1].SetNumber(3, 2, 2017);
    book.Sheets[1].SetRangeColWidth({1, 1, 1, 1}, 9000);
    book.Sheets[1].SetRangeColWidth({1, 2, 1, 2}, 4800);
    book.ActiveSheet = 1;
    SaveWorkbook(Disk, FileOf("Berg.xls"), book);
    Report.Active().SetRangeColWidth({1, 1, 1, 1}, 8000);
    Report.Active().SetRangeColWidth({1, 2, 1, 2}, 5000);
    Report.Active().AddRowPageBreak(2);
    EXPECT_FALSE(Save("Berg.xls", {Answer::Ok, Answer::Cancel}));
    EXPECT_TRUE(Planner.Said("holds several sheets: Notes, Reports."));
    ASSERT_TRUE(Append("Berg.xls"));

    const Workbook saved = LoadWorkbook(Disk, FileOf("Berg.xls"));
    ASSERT_EQ(saved.Sheets.size(), 2U);
    EXPECT_EQ(saved.Sheets[0].Text(1, 1), "Call in May");
    const Sheet& sheet = saved.Sheets[1];
    EXPECT_EQ(sheet.Text(3, 1), "Balance Sheet");
    EXPECT_EQ(sheet.Text(4, 1), "Net worth");
    EXPECT_EQ(sheet.ColumnWidth(1), 9000);
    EXPECT_EQ(sheet.ColumnWidth(2), 5000);
    EXPECT_THAT(sheet.RowPageBreaks(), testing::ElementsAre(4, 5));
}

// One report has wide captions, the other many years: one below the other, both would be spread
// over a page that is too wide.
TEST_F(ReportFilesTest, GivesAReportWithOtherColumnsASheetOfItsOwn) {
    Report.Active().Name = "Statement";
    Report.Active().SetRangeColWidth({1, 1, 1, 1}, 20000);
    Report.Active().SetRangeColWidth({1, 2, 1, 2}, 4000);
    Save("Both.xls");
    const Workbook statement = Report;
    Sheet& years = Report.Active();
    years.Name = "Years";
    for (int column = 1; column <= 6; ++column) years.SetNumber(1, column, 2017 + column);
    years.SetRangeColWidth({1, 1, 1, 6}, 4000);
    ASSERT_TRUE(Append("Both.xls"));
    Report = statement;
    ASSERT_TRUE(Append("Both.xls"));

    const Workbook saved = LoadWorkbook(Disk, FileOf("Both.xls"));
    ASSERT_THAT(saved.Sheets, SizeIs(2));
    EXPECT_EQ(saved.Active().Name, "Statement");
    EXPECT_EQ(saved.Active().LastRow(), 4) << "the same columns go below";
    EXPECT_EQ(saved.Active().ColumnWidth(2), 4000);
    EXPECT_EQ(saved.Sheets[1].Name, "Years");
    EXPECT_EQ(saved.Sheets[1].ColumnWidth(1), 4000);
}

TEST_F(ReportFilesTest, KeepsAmountsReadableInABookOfSmallPrint) {
    Workbook book;
    book.Active().SetDefaultFont("Arial", 8);
    book.Active().SetText(1, 1, "Notes");
    book.Active().SetNumber(1, 2, 2017);
    book.Active().SetRangeColWidth({1, 2, 1, 2}, 4000);
    SaveWorkbook(Disk, FileOf("Small.xls"), book);
    Report.Active().SetRangeColWidth({1, 2, 1, 2}, 4000);
    ASSERT_TRUE(Append("Small.xls"));
    EXPECT_EQ(Saved("Small.xls").ColumnWidth(2), 5000) << "digits that are a fifth narrower";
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

    Document.Open().ReportOptions[7] = "W";
    EXPECT_TRUE(Save("Text.xls"));
    EXPECT_EQ(Disk.Read(FileOf("Text.xls")), "Net worth\t\r\n\t1250\r\n");

    Document.Open().ReportOptions[7] = "Y";  // a printer begins a new page there
    Report.Active().AddRowPageBreak(2);
    EXPECT_TRUE(Save("Printer.rpt"));
    EXPECT_EQ(Disk.Read(FileOf("Printer.rpt")), "Net worth\t\r\n\f\t1250\r\n");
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
