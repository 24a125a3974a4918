/*
 * Checks how a sheet is divided into pages and how it is printed to a PDF file. The layout tests
 * share a filled sheet of 8 rows and 4 columns and vary breaks, headings and paper size. Paper
 * widths are multiples of the measured column width, so the results don't hang on a fixed width.
 * The last test runs the whole path from printer setup to the finished file, failures included.
 */
#include "platform/ui/sheet_print.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "tests/support/test_station.h"

namespace zintra {
namespace {

using testing::ElementsAre;

// Keeps only the page list; a test that needs the scale builds SheetPages itself.
std::vector<SheetPage> PagesOf(const Sheet& sheet, double width, double height) {
    return SheetPages(sheet, SheetSizes(sheet), {width, height}).Pages;
}

class SheetPrintTest : public testing::Test {
  protected:
    SheetPrintTest() {  // 8 rows of 20 points
        for (int row = 1; row <= 8; ++row) {
            Cells.SetRowHeight(row, 20);
            for (int column = 1; column <= 4; ++column) Cells.SetNumber(row, column, 1);
        }
        ColumnWidth = SheetSizes(Cells).Column(1);
    }
    Sheet Cells;
    double ColumnWidth = 0;
};

TEST_F(SheetPrintTest, KeepsRowsAndColumnsWhole) {
    Cells.Print.HeadingRows = 1;
    Cells.Print.HeadingColumns = 1;
    // Three columns fit in 3.1 widths, so column 4 moves to a second page behind heading column 1.
    // Five rows take 100 of 110 points, and rows 6 to 8 follow under heading row 1. Pages go
    // across before down.
    const std::vector<SheetPage> pages = PagesOf(Cells, 3.1 * ColumnWidth, 110);
    ASSERT_EQ(pages.size(), 4U);
    EXPECT_THAT(pages[0].Rows, ElementsAre(1, 2, 3, 4, 5));
    EXPECT_THAT(pages[0].Columns, ElementsAre(1, 2, 3));
    EXPECT_THAT(pages[1].Rows, ElementsAre(1, 2, 3, 4, 5));
    EXPECT_THAT(pages[1].Columns, ElementsAre(1, 4));
    EXPECT_THAT(pages[2].Rows, ElementsAre(1, 6, 7, 8));
    // Four columns on 3.6 widths need a scale of 0.9, which is preferred to a page for one column.
    // At 3.1 widths it would be 0.775, and the columns were split.
    EXPECT_EQ(PagesOf(Cells, 3.6 * ColumnWidth, 1000).size(), 1U) << "the last one needs little";
}

TEST_F(SheetPrintTest, BeginsPagesAtBreaks) {
    Cells.AddRowPageBreak(4);
    Cells.ClearContents({3, 1, 3, 4});
    Cells.ClearContents({8, 1, 8, 4});
    Cells.SetRangePattern({8, 1, 8, 4}, {Pattern::Solid, 0xFFFFFF, AutomaticColor});
    // Rows 4 to 7 fill the 80 points exactly, so row 8 would need a third page. It is empty and
    // its white pattern doesn't count. Row 3 is empty too, but stays on a page that exists anyway.
    const std::vector<SheetPage> pages = PagesOf(Cells, 1000, 80);
    ASSERT_EQ(pages.size(), 2U) << "an empty row needs no page of its own";
    EXPECT_THAT(pages[0].Rows, ElementsAre(1, 2, 3));
    EXPECT_THAT(pages[1].Rows, ElementsAre(4, 5, 6, 7));
}

TEST_F(SheetPrintTest, KeepsPagesWholeWhenThePaperIsTurned) {
    Cells.AddRowPageBreak(5);  // pages of 80 points
    // 80 points on 55 need a scale of about 0.69, which is accepted. On 40 it would be 0.5, so
    // each half is split into two pages instead.
    const std::vector<SheetPage> pages = PagesOf(Cells, 1000, 55);
    ASSERT_EQ(pages.size(), 2U);
    EXPECT_THAT(pages[1].Rows, ElementsAre(5, 6, 7, 8));
    EXPECT_EQ(PagesOf(Cells, 1000, 40).size(), 4U) << "but not too small to read";
}

TEST_F(SheetPrintTest, ShrinksToThePagesAskedFor) {
    Cells.Print.FitPagesWide = 1;
    // Four columns on the width of two give 0.5: a fit that is asked for may shrink further than
    // the automatic one above.
    const SheetPages print(Cells, SheetSizes(Cells), {2 * ColumnWidth, 1000});
    EXPECT_EQ(print.Pages.size(), 1U);
    EXPECT_NEAR(print.Scale, 0.5, 0.011);
}

TEST_F(SheetPrintTest, PrintsIntoAFile) {
    const TestFolder folder;
    const auto print = [&](const std::filesystem::path& file) {
        QPrinter printer(QPrinter::HighResolution);
        printer.setOutputFormat(QPrinter::PdfFormat);
        printer.setOutputFileName(QString::fromStdString(file.string()));
        SetUpPrinter(Cells, printer);
        return PrintSheet(Cells, printer);
    };
    ASSERT_TRUE(print(folder.Name() / "sheet.pdf"));
    std::string head(5, ' ');
    std::ifstream(folder.Name() / "sheet.pdf").read(head.data(), 5);
    EXPECT_EQ(head, "%PDF-");
    EXPECT_FALSE(print(folder.Name() / "missing" / "sheet.pdf"));

    // Over an older file: /dev/full takes nothing, as a full disk.
    const auto older = folder.Name() / "older.pdf";
    std::ofstream(older) << "older";
    // Output for older.pdf goes to this name first, so the link makes the writing fail while the
    // older file is untouched.
    std::filesystem::create_symlink("/dev/full", folder.Name() / "older.pdf.new.pdf");
    EXPECT_FALSE(print(older));
    EXPECT_EQ(std::filesystem::file_size(older), 5U) << "what is there stays";
    EXPECT_FALSE(print("/dev/full"));
    // Succeeds only if the failed attempt took the link away with it.
    EXPECT_TRUE(print(older)) << "with room again";
    EXPECT_GT(std::filesystem::file_size(older), 500U);
    // Just sheet.pdf and older.pdf: no attempt leaves a partial file behind.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Name()), {}), 2);
}

}  // namespace
}  // namespace zintra
