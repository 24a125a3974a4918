#include "platform/workbook/sheet.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/error.h"
#include "platform/workbook/workbook.h"

namespace zintra {
namespace {

using testing::ElementsAre;

TEST(SheetTest, TakesAmountsForNumbersAndLeavesTheRest) {
    struct Case {
        const char* Entry;
        double Number;  // 0 for a text
    };
    const Case cases[] = {
        {"1234.5", 1234.5},
        {" 1,234,567 ", 1234567},
        {"-.25", -0.25},
        {"-12,000", -12000},
        {"1E+20", 1e20},
        {"+5", 5},
        {"0.5", 0.5},
        {"007", 0},
        {"1,23", 0},
        {"1234,567", 0},
        {"2016-17", 0},
        {"-", 0},
        {".", 0},
        {"1,2345", 0},
        {"1,234,5", 0},
        {"12,", 0},
        {"28.0%", 0},
        {"1.2.3", 0},
        {"12345678901234567890123", 0},
        {"1E+999", 0},
        {"5 years", 0},
        {"nan", 0},
    };
    for (const Case& c : cases) {
        Sheet sheet;
        sheet.SetEntry(1, 1, c.Entry);
        EXPECT_EQ(sheet.Number(1, 1), c.Number) << c.Entry;
        EXPECT_EQ(sheet.KindOf(1, 1), c.Number == 0 ? CellKind::Text : CellKind::Number) << c.Entry;
        if (c.Number == 0) {
            EXPECT_EQ(sheet.Text(1, 1), c.Entry);
        }
    }
}

TEST(SheetTest, LoadsReportText) {
    Sheet sheet;
    sheet.LoadTabbedText("Income Statement\r\n\tJohn\t2017\r\nWages\t50,000\t-3\r\n\r\nEnd");
    EXPECT_EQ(sheet.LastRow(), 5);
    EXPECT_EQ(sheet.LastColumn(), 3);
    EXPECT_EQ(sheet.Text(2, 2), "John");
    EXPECT_EQ(sheet.Number(3, 2), 50000);
    EXPECT_EQ(sheet.KindOf(2, 1), CellKind::Empty);
    sheet.SetRangeNumberFormat({3, 2, 3, 3}, "#,##0");
    EXPECT_EQ(sheet.TabbedText({2, 1, 3, 3}), "\tJohn\t2017\r\nWages\t50,000\t-3\r\n");
    sheet.LoadTabbedText("x\t\ty", 3, 1);  // an empty entry empties the cell
    EXPECT_EQ(sheet.TabbedText({3, 1, 3, 3}), "x\t\ty\r\n");
    sheet.SetText(3, 1, "two\nlines");
    EXPECT_EQ(sheet.TabbedText({3, 1, 3, 1}), "two lines\r\n");
}

TEST(SheetTest, ChangesOneAttributeAndKeepsTheOthers) {
    Sheet sheet;
    sheet.SetRangePattern({1, 1, 4, 4}, {Pattern::Solid, 0xFFFFFF, 0});
    sheet.SetRangeFont({2, 2, 3, 3}, {"", 0, true});
    sheet.AlignRangeRight({3, 1, 3, 4});
    sheet.SetDefaultFont("Times New Roman", 12);
    EXPECT_TRUE(sheet.FormatOf(3, 3).Font.Bold);
    EXPECT_EQ(sheet.FormatOf(3, 3).Align, Horizontal::Right);
    EXPECT_EQ(sheet.FormatOf(3, 3).Fill.Foreground, 0xFFFFFF);
    EXPECT_EQ(sheet.FormatOf(2, 2).Align, Horizontal::General);
    EXPECT_EQ(sheet.FontOf(2, 2).Name, "Times New Roman");
    EXPECT_EQ(sheet.FormatOf(5, 5), CellFormat{});
    // Formats alone are no content, but a page shows them.
    EXPECT_EQ(sheet.LastRow(), 0);
    EXPECT_EQ(sheet.UsedRange(), (CellRange{1, 1, 4, 4}));
}

TEST(SheetTest, DrawsTheOutlineOfARangeOnly) {
    Sheet sheet;
    sheet.SetRangeOutline({2, 2, 4, 4}, {LineStyle::Thin, 0});
    EXPECT_EQ(sheet.FormatOf(2, 2).Left.Style, LineStyle::Thin);
    EXPECT_EQ(sheet.FormatOf(2, 2).Top.Style, LineStyle::Thin);
    EXPECT_EQ(sheet.FormatOf(2, 2).Right.Style, LineStyle::None);
    EXPECT_EQ(sheet.FormatOf(3, 3), CellFormat{});
    EXPECT_EQ(sheet.FormatOf(4, 3).Bottom.Style, LineStyle::Thin);
}

TEST(SheetTest, CutsFormatsToTheSheetAndRefusesCellsOutside) {
    Sheet sheet;
    sheet.SetRangeFont({0, 1, 0, 5}, {"Arial", 9});       // the row above the first
    sheet.SetRangeFont({-3, 300, 2, 400}, {"Arial", 9});  // beyond the last column
    EXPECT_EQ(sheet.FormatOf(1, 1), CellFormat{});
    EXPECT_THROW(sheet.SetText(0, 1, "x"), RuntimeError);
    EXPECT_THROW(sheet.SetNumber(1, 257, 1), RuntimeError);
    EXPECT_EQ(sheet.Text(0, 0), "");
}

TEST(SheetTest, FitsRowsToTheirFonts) {
    Sheet sheet;
    sheet.SetText(1, 1, "Title");
    sheet.SetRangeFont({1, 1, 1, 1}, {"Arial", 20});
    EXPECT_EQ(sheet.RowHeight(2), 12.75);
    EXPECT_GT(sheet.RowHeight(1), 24);
    sheet.SetRowHeight(1, 50);
    EXPECT_EQ(sheet.RowHeight(1), 50);
    sheet.SetRowHeightAuto({1, 1, 5, 1});
    EXPECT_LT(sheet.RowHeight(1), 27);
    sheet.HideRow(1);
    EXPECT_EQ(sheet.RowHeight(1), 0);
    sheet.SetText(3, 1, std::string(100, 'x'));
    sheet.AlignRange({3, 1, 3, 1}, Horizontal::Left, true);
    EXPECT_GT(sheet.RowHeight(3), 100);
}

TEST(SheetTest, KeepsPageBreaksInOrderAndOnce) {
    Sheet sheet;
    for (const int row : {60, 30, 60, 1, 0}) sheet.AddRowPageBreak(row);
    EXPECT_THAT(sheet.RowPageBreaks(), ElementsAre(30, 60));
}

TEST(WorkbookTest, NamesRanges) {
    EXPECT_EQ(AddressOf({12, 2, 12, 6}), "B12:F12");
    EXPECT_EQ(AddressOf({5, 3, 5, 3}), "C5:C5");
    EXPECT_EQ(AddressOf({1, 27, 65536, 256}), "AA1:IV65536");
}

}  // namespace
}  // namespace zintra
