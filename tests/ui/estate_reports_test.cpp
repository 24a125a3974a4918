// The estate reports as a client sees them: with ZINQV_SCREENSHOTS each one is left there as a
// picture, as it is printed and as a workbook.
#include "reports/estate_reports.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QPrinter>
#include <QScrollBar>
#include <fstream>

#include "engine/recalc.h"
#include "entry/household_text.h"
#include "platform/ui/sheet_print.h"
#include "platform/ui/sheet_view.h"
#include "platform/workbook/xls_file.h"
#include "reports/report_book.h"
#include "reports/sheet/text_width.h"
#include "tests/reports/printed_report.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

void LeavePictures(const Workbook& book, const std::string& name) {
    const QString folder = qEnvironmentVariable("ZINQV_SCREENSHOTS");
    if (folder.isEmpty()) return;
    const std::string path = QDir(folder).filePath(QString::fromStdString(name)).toStdString();
    std::ofstream(path + ".xls", std::ios::binary) << WriteXls(book);
    QPrinter printer(QPrinter::HighResolution);
    printer.setOutputFormat(QPrinter::PdfFormat);
    printer.setPageSize(QPageSize(QPageSize::Letter));
    printer.setOutputFileName(QString::fromStdString(path + ".pdf"));
    SetUpPrinter(book.Active(), printer);
    EXPECT_TRUE(PrintSheet(book.Active(), printer));
}

// Amounts that have too little room, which a sheet would show as ####.
std::string CutOffAmounts(const Sheet& sheet) {
    std::string found;
    for (int row = 1; row <= sheet.LastRow(); ++row) {
        for (int column = 1; column <= sheet.LastColumn(); ++column) {
            if (sheet.KindOf(row, column) != CellKind::Number) continue;
            const std::string text = sheet.Shown(row, column).Text;
            if (TextWidth(text, sheet.FontOf(row, column)) > PointsOf(sheet.ColumnWidth(column))) {
                found += text + " ";
            }
        }
    }
    return found;
}

TEST(EstateReports, GiveEveryAmountItsRoom) {
    for (const bool isSample : {true, false}) {
        TestStation home;
        Plan plan(home);
        if (isSample) {
            MakeSampleHousehold(plan);
        } else {
            EnterHousehold(plan, ReadTestFile("households/estate.tsv"));
        }
        Computation computation(plan);
        computation.Recalculate();
        for (int number = EstateReport::TaxStatement; number <= EstateReport::SpouseFirst;
             ++number) {
            const auto book =
                LoadReportBook(plan, computation.Results(), {ReportKind::Estate, number});
            ASSERT_TRUE(book) << number;
            EXPECT_EQ(CutOffAmounts(book->Active()), "") << number;
            LeavePictures(*book,
                          (isSample ? "estate-sample-" : "estate-large-") + std::to_string(number));
        }
    }
}

}  // namespace
}  // namespace zintra
