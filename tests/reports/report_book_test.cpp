#include "reports/report_book.h"

#include <gmock/gmock.h>

#include "core/report_options.h"
#include "core/station/station.h"
#include "engine/plan_parameters.h"
#include "engine/recalc.h"
#include "entry/household_text.h"
#include "platform/text.h"
#include "reports/sheet/report_paper.h"
#include "reports/sheet/report_sheet.h"
#include "reports/sheet/text_width.h"
#include "tests/reports/expected_text.h"
#include "tests/reports/printed_report.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

using testing::SizeIs;

// "bold 14 on #DCE6F0 ruled 0.0%": what differs from a plain caption or figure.
std::string LookOf(const Sheet& sheet, int row, int column) {
    const CellFormat& format = sheet.FormatOf(row, column);
    std::string look;
    const auto add = [&](bool differs, const std::string& what) {
        if (differs) look += (look.empty() ? "" : " ") + what;
    };
    const auto colour = [](CellColor color) {  // red, green, blue
        char text[16];
        std::snprintf(text, sizeof text, "#%02X%02X%02X", color & 0xFF, color >> 8 & 0xFF,
                      color >> 16 & 0xFF);
        return std::string(text);
    };
    add(format.Font.Bold, "bold");
    add(format.Font.Italic, "italic");
    add(format.Font.Size != 10, DecimalText(format.Font.Size));
    add(format.Font.Color != 0, "text " + colour(format.Font.Color));
    add(format.Align != (column == 1 ? Horizontal::Left : Horizontal::Right),
        format.Align == Horizontal::Left ? "left" : "moved");
    add(format.Fill.Pattern != Pattern::None && format.Fill.Foreground != 0xFFFFFF,
        "on " + colour(format.Fill.Foreground));
    add(format.Bottom.Style != LineStyle::None, "ruled");
    add(format.NumberFormat != "#,##0" && format.NumberFormat != "General", format.NumberFormat);
    return look;
}

struct ReportBookTest : testing::Test, TestStation {
    PrinterDefinition Printer;
    ReportColours Colours{true, 0xAA, 0xBB, 0xCC, 0xDD, 0xEE, 0xFF, true, true, 0xFFFFFF, 0xFFFFFF};

    ReportBookTest() {
        Printer.Fonts[1] = {"Arial", 14, 1};
        Printer.Fonts[2] = {"Arial", 11, 1};
        Printer.Fonts[3] = {"Arial", 10, 1};
        Printer.Fonts[4] = {"Arial", 8};
    }
    Sheet Styled(const ReportText& report) const {
        Sheet sheet;
        LoadReportIntoSheet(sheet, report);
        FormatReportSheet(sheet, report, Colours, Printer);
        FitReportSheet(sheet, report, Printer);
        return sheet;
    }
};

TEST_F(ReportBookTest, EachTagHasItsEffect) {
    struct TagCase {
        const char* StyleCode;
        const char* Tag;
        int Column;
        const char* First;  // the look of the caption and of two figures
        const char* Second;
        const char* Third;
    };
    const char* const heading = "bold text #DD0000 on #CC0000";
    const char* const ages = "bold text #DD0000 on #CC0000 0";
    const char* const total = "bold italic text #FF0000 on #EE0000";
    const std::vector<TagCase> cases{
        {"1", "none", 1, "", "", ""},
        {"1", "font2", 1, "bold 11", "", ""},
        {"1", "font3", 1, "bold", "", ""},
        {"1", "statu", 2, heading, heading, heading},
        {"1", "ageee", 2, ages, ages, ages},
        {"1", "Plain", 2, "", "0", "0"},
        {"1", "Brack", 2, "", "0.0%", "0.0%"},
        {"1", "%", 3, "", "", "0.00%"},
        {"1", "Singl", 2, "", "ruled", "ruled"},
        {"1", "HLTot", 1, total, total, total},
        {"1", "Left", 2, "", "left", ""},
        {"5", "%", 2, "", "0.0%", "0.0%"},
        {"5", "0%", 2, "", "0%", "0%"},
        {"5", "%%%%", 3, "", "", "0.00%"},
        {"5", "$", 2, "", "$#,##0", "$#,##0"},
        {"5", "+", 2, "", "+#,##0;-#,##0", "+#,##0;-#,##0"},
        {"5", "$$", 2, "", "$#,##0_);[Red](-$#,##0)", ""},
        {"5", "Under", 1, "ruled", "ruled", "ruled"},
        {"5", "Under", 2, "", "ruled", "ruled"},
        {"5", "Sin41", 2, "", "ruled", "ruled"},
        {"5", "HLTot", 1, total, total, total},
    };
    for (const TagCase& c : cases) {
        ReportText report;
        report.StyleCode = c.StyleCode;
        report.Rows = {"Above\t1\t2", "Wages\t3\t4", "Below\t5\t6"};
        report.ReportRowFormats = {{2, c.Column, c.Tag}};
        const Sheet sheet = Styled(report);
        const std::string tag = std::string(c.StyleCode) + " " + c.Tag;
        EXPECT_EQ(LookOf(sheet, 2, 1), c.First) << tag;
        EXPECT_EQ(LookOf(sheet, 2, 2), c.Second) << tag;
        EXPECT_EQ(LookOf(sheet, 2, 3), c.Third) << tag;
        for (const int other : {1, 3}) {
            EXPECT_EQ(LookOf(sheet, other, 1) + LookOf(sheet, other, 2), "") << tag;
        }
    }
}

TEST_F(ReportBookTest, WithoutColoursARulePartsHeadingsFromFigures) {
    Colours = {};
    ReportText report;
    report.Rows = {"\t2017", "Age:\t42", "Wages\t1", "Net Worth\t1"};
    report.ReportRowFormats = {{1, 2, "curre"}, {2, 2, "ageee"}, {4, 1, "HLTot"}};
    const Sheet sheet = Styled(report);
    std::string looks;
    for (int row = 1; row <= 4; ++row) looks += LookOf(sheet, row, 2) + "|";
    EXPECT_EQ(looks, "bold 0|bold ruled 0||bold|");
}

TEST_F(ReportBookTest, ShowsWhatTheTextSays) {
    ReportText report;
    report.Rows = {"2017\t1,234\t-5\t12.50", "007\t1,234,567T\t43/41\t0"};
    const Sheet sheet = Styled(report);
    EXPECT_EQ(sheet.TabbedText({1, 1, 2, 4}), report.Content());
    EXPECT_EQ(sheet.KindOf(1, 1), CellKind::Text) << "a name, not an amount";
    EXPECT_EQ(sheet.KindOf(1, 4), CellKind::Number);
}

// Scripts print numbers as they like: with blanks before them, or amounts without a separator.
TEST_F(ReportBookTest, TellsYearsFromAmounts) {
    ReportText report;
    report.Rows = {"Sale\t2017\t   2017\t9470\t12735\t2,017"};
    const Sheet sheet = Styled(report);
    std::string looks;
    for (int column = 2; column <= 6; ++column) looks += LookOf(sheet, 1, column) + "|";
    EXPECT_EQ(looks, "0|0||||");
}

TEST_F(ReportBookTest, SetsFootnotesInSmallPrint) {
    ReportOutput output;
    const std::vector<std::string> footnotes{"Not a promise.", "Ask your planner."};
    for (const char* caption : {"Wages", "Taxes"}) {
        output.StartPage();
        output.RptWriteText(std::string(caption) + "\t1");
        output.RptEndPage(footnotes);
    }
    const Sheet sheet = Styled(output.RptCloseOutput());
    std::string looks;
    for (int row = 1; row <= sheet.LastRow(); ++row) looks += LookOf(sheet, row, 1) + "|";
    EXPECT_EQ(looks, "||8|8||||8|8|");
    EXPECT_EQ(sheet.RowPageBreaks(), std::vector{6});
}

// --- On paper -------------------------------------------------------------------------------

// A report with a heading, the years and so many rows, all amounts as long as they get.
ReportText LargeReport(int years, int rows) {
    ReportOutput output;
    output.StartPage();
    output.RptAddFormatTag(2, "font1");
    output.RptWriteText("3/14/2017\tBalance Sheet");
    output.RptNewLine();
    output.EndPageHeading();
    output.RptAddFormatTag(2, "curre");
    for (int year = 0; year < years; ++year) {
        output.RptWriteText("\t" + std::to_string(2017 + year));
    }
    output.RptNewLine();
    for (int row = 0; row < rows; ++row) {
        output.RptWriteText("Home On Maple Terrace");
        for (int year = 0; year < years; ++year) output.RptWriteText("\t-987,654,321");
        output.RptNewLine();
    }
    return output.RptCloseOutput();
}

void ExpectFiguresFit(const Sheet& sheet) {
    for (int row = 1; row <= sheet.LastRow(); ++row) {
        for (int column = 2; column <= sheet.LastColumn(); ++column) {
            if (sheet.FormatOf(row, column).WordWrap) continue;  // a name of several lines
            const std::string text = sheet.Shown(row, column).Text;
            EXPECT_LE(TextWidth(text, sheet.FontOf(row, column)),
                      PointsOf(sheet.ColumnWidth(column)))
                << text;
        }
    }
}

double WidthOf(const Sheet& sheet) {
    double width = 0;
    for (int column = 1; column <= sheet.LastColumn(); ++column) {
        width += PointsOf(sheet.ColumnWidth(column));
    }
    return width;
}

TEST_F(ReportBookTest, BreaksLargeReportsBetweenYearsAndRepeatsTheirHeadings) {
    struct SizeCase {
        int Years;
        int Rows;
        int HeadingColumns;
        int HeadingRows;
    };
    for (const auto& [years, rows, headingColumns, headingRows] :
         {SizeCase{1, 10, 0, 0}, SizeCase{5, 50, 0, 0}, SizeCase{30, 10, 1, 0},
          SizeCase{99, 200, 1, 2}}) {
        const Sheet sheet = Styled(LargeReport(years, rows));
        SCOPED_TRACE(std::to_string(years) + " years");
        EXPECT_EQ(sheet.Print.HeadingColumns, headingColumns);
        EXPECT_EQ(sheet.Print.HeadingRows, headingRows);
        EXPECT_EQ(sheet.Text(1, 1), "Balance Sheet");
        ExpectFiguresFit(sheet);
        const double paper = 7.5 * 72;
        EXPECT_EQ(WidthOf(sheet) * sheet.Print.Scale / 100 <= paper, headingColumns == 0);
    }
}

// A subtitle is written behind the columns of a narrow page, and shown before them.
TEST_F(ReportBookTest, MakesNoRoomForTitlesBehindTheColumns) {
    ReportText report;
    report.Rows = {"1/1/2027\tEstate", "\t\tOf Ann", "Assets\t5"};
    report.ReportRowFormats = {{1, 2, "font1"}, {2, 3, "font1"}};
    report.Pages = {{1, 2, 0}};
    const Sheet sheet = Styled(report);
    EXPECT_EQ(sheet.TabbedText({1, 1, 3, 2}), "Estate\t1/1/2027\r\nOf Ann\t\r\nAssets\t5\r\n");
    EXPECT_EQ(sheet.LastColumn(), 2);
    EXPECT_EQ(sheet.FormatOf(2, 1).Fill, sheet.FormatOf(1, 2).Fill);
}

TEST_F(ReportBookTest, KeepsLongTextsWhole) {
    ReportText report;
    const std::string note(400, 'n');
    report.Rows = {"Wages\t1\t2", "   Note: " + note, std::string(300, 'm') + "\t3\t4"};
    const Sheet sheet = Styled(report);
    EXPECT_THAT(sheet.MergedRanges(), SizeIs(1));
    for (const int row : {2, 3}) {
        const double room = row == 2 ? WidthOf(sheet) : PointsOf(sheet.ColumnWidth(1));
        const double lines = TextWidth(sheet.Text(row, 1), sheet.FontOf(row, 1)) / room;
        EXPECT_TRUE(sheet.FormatOf(row, 1).WordWrap);
        EXPECT_GT(sheet.RowHeight(row), lines * sheet.RowHeight(1)) << row;
    }
}

TEST_F(ReportBookTest, TakesTheColoursOfTheReport) {
    const Path settings = Copies.PathOf(ReportColourFile);
    const auto coloursOf = [&](const std::string& content, const char* report) {
        Disk.Replace(settings, content);
        return ReadReportColours(*this, report);
    };
    const std::string on = "[No Format]\r\nNoDouble=False\r\n";
    const std::string colours =
        on +
        "[KT111]\r\nHeaderBkgrndColor=&H0000FF\r\nLineOneBkgrndColor=256\r\n"
        "LineOneFontBold=-1\r\nBodyBkgrndColor=red\r\n[KT9999]\r\nHeaderBkgrndColor=1\r\n";
    const ReportColours own = coloursOf(colours, "KT111");
    EXPECT_TRUE(own.On);
    EXPECT_EQ(own.Heading, 255);
    EXPECT_EQ(own.Total, 256);
    EXPECT_TRUE(own.TotalBold);
    EXPECT_EQ(own.Body, AutomaticColor);
    EXPECT_EQ(own.ColumnHeading, AutomaticColor);
    EXPECT_EQ(coloursOf(colours, "").Heading, 1) << "reports without colours of their own";
    EXPECT_FALSE(coloursOf(Replace(colours, "False", "True"), "KT111").On);

    EXPECT_TRUE(coloursOf("\x1D\xFE no settings", "KT111").On)
        << "those that came with the program";
    EXPECT_TRUE(Planner.Said("is damaged"));
}

// --- The sample household -------------------------------------------------------------------

struct SampleBookTest : testing::Test, TestStation {
    SampleBookTest() {
        MakeSampleHousehold(Household);
        States.BuildStateSets(Household, -1);
        Results.SelectAlternative(Profile::CommonData);
    }
    Workbook BookOf(int number, int kind = ReportKind::FinancialProfile) {
        return LoadReportBook(Household, Results.Results(), {kind, number}).value();
    }

    Plan Household{*this};
    Computation Results{Household};
};

// Cells side by side, and below each other the looks that a row has.
std::string ReadableSheet(const Sheet& sheet) {
    std::string text;
    for (int row = 1; row <= sheet.LastRow(); ++row) {
        std::string line;
        std::string looks;
        std::string last;
        for (int column = 1; column <= sheet.LastColumn(); ++column) {
            const std::string cell = sheet.Shown(row, column).Text;
            const std::size_t width = column == 1 ? 26 : 12;
            const bool right = sheet.FormatOf(row, column).Align == Horizontal::Right;
            const std::string blank(width > cell.size() ? width - cell.size() : 0, ' ');
            line += right ? blank + cell : cell + blank;
            const std::string look = LookOf(sheet, row, column);
            if (column > 2 && look == last) continue;
            if (!look.empty()) looks += " [" + look + "]";
            last = look;
        }
        text += std::string(TrimRight(std::string(TrimRight(line)) + " " + looks)) + "\n";
    }
    return text;
}

TEST_F(SampleBookTest, IncomeStatementLooksAsExpected) {
    std::fill(Household.ReportOptions.begin() + 31, Household.ReportOptions.end(), "");
    const Workbook book = BookOf(1);
    EXPECT_EQ(book.Active().Name, "Income Statement");
    EXPECT_EQ(DifferingLines("income-statement-sheet.txt", ReadableSheet(book.Active())), "");
}

TEST_F(SampleBookTest, SheetsHoldTheFiguresOfTheReports) {
    for (int number = 1; number <= 6; ++number) {
        const ReportRequest request{ReportKind::FinancialProfile, number};
        const ReportText text = ReportTextOf(Household, Results.Results(), request).value();
        const Sheet sheet = BookOf(number).Active();
        ExpectFiguresFit(sheet);
        int figures = 0;
        for (int row = 1; row <= static_cast<int>(text.Rows.size()); ++row) {
            const auto cells = Split(text.Rows[static_cast<std::size_t>(row - 1)], TabChar);
            for (int column = 2; column <= static_cast<int>(cells.size()); ++column) {
                if (sheet.KindOf(row, column) != CellKind::Number) continue;
                const std::string& cell = cells[static_cast<std::size_t>(column - 1)];
                EXPECT_EQ(sheet.Number(row, column), PrintedValue(cell));
                const std::string shown = sheet.Shown(row, column).Text;
                if (!shown.ends_with('%')) {
                    EXPECT_EQ(shown, cell);
                }
                ++figures;
            }
        }
        EXPECT_GT(figures, 20) << number;
        EXPECT_EQ(sheet.RowPageBreaks().size() + 1, text.Pages.size());
    }
}

TEST_F(SampleBookTest, IsPrintedNearlyAsLargeAsThePlannerHasSet) {
    for (const int profile : {Profile::CommonData, Profile::Retirement, Profile::SpouseDeath}) {
        ASSERT_TRUE(Results.SelectAlternative(profile));
        for (int number = 1; number <= 6; ++number) {
            EXPECT_GE(BookOf(number).Active().Print.Scale, 80) << profile << ", " << number;
        }
    }
    EXPECT_GE(BookOf(2, ReportKind::DataInput).Active().Print.Scale, 80);
}

// It stands above two columns, and all are as wide as the widest one.
TEST_F(SampleBookTest, ALongFirstNameTakesNoSecondSheetOfPaper) {
    constexpr int kFinancialIndependence = 11;
    StoreParameters(Household, Results, {{Line::ClientName, 0, "Maria Guadalupe"}});
    Results.Recalculate();
    const Sheet sheet = BookOf(kFinancialIndependence, ReportKind::CapitalNeeds).Active();
    ExpectFiguresFit(sheet);
    EXPECT_EQ(sheet.Print.HeadingColumns, 0) << "the captions are repeated on a second sheet";
}

// The date to the right would cut it. A single person's estate takes fewer columns.
TEST_F(SampleBookTest, FlowchartsHaveRoomForTheirTitle) {
    for (const bool single : {false, true}) {
        if (single) {
            EnterHousehold(Household,
                           "plan\t2017\t10\n13\tStatus\n\t13\tFiling Status for 2017\tS\n"
                           "26\tSavings\n\t26\tBalance at Start of Plan\t90000\n");
            Results.SelectAlternative(Profile::Retirement);
        }
        const Sheet sheet = BookOf(5, ReportKind::Estate).Active();
        constexpr int kTitle = 3;
        ASSERT_THAT(sheet.Text(kTitle, 1), testing::HasSubstr("F L O W C H A R T"));
        double room = 0;
        int date = 2;
        while (date < sheet.LastColumn() && sheet.Text(kTitle, date).empty()) ++date;
        for (int column = 1; column < date; ++column) room += PointsOf(sheet.ColumnWidth(column));
        EXPECT_LT(TextWidth(sheet.Text(kTitle, 1), sheet.FontOf(kTitle, 1)), room) << single;
    }
}

TEST_F(SampleBookTest, PrintsEachTableAsLargeAsItCanBe) {
    const ReportRequest recommendation{ReportKind::CapitalNeeds, 14};
    Results.SelectAlternative(Profile::Retirement);
    const std::vector<Sheet> tables = LoadReportPages(Household, Results.Results(), recommendation);
    ASSERT_GT(tables.size(), 2U);
    EXPECT_EQ(tables.front().Print.Scale, 100) << "the widest table comes last";
    EXPECT_LT(tables.back().Print.Scale, 90);
    const Sheet whole = BookOf(14, ReportKind::CapitalNeeds).Active();
    for (PrinterFont& font : CurrentPrinter.Fonts) font.Size = 14;
    for (const Sheet& table : LoadReportPages(Household, Results.Results(), recommendation)) {
        EXPECT_EQ(table.Print.HeadingRows + table.Print.HeadingColumns, 0) << "on one page each";
    }
    std::string texts;
    for (const Sheet& table : tables) texts += table.TabbedText(table.UsedRange());
    for (int row = 1; row <= whole.LastRow(); ++row) {
        EXPECT_THAT(texts, testing::HasSubstr(whole.Shown(row, 1).Text));
    }
    EXPECT_EQ(
        LoadReportPages(Household, Results.Results(), {ReportKind::FinancialProfile, 1}).size(),
        1U);
}

TEST_F(SampleBookTest, KeepsAFlowchartOnOnePage) {
    CurrentPrinter.Orientation = 0;
    for (PrinterFont& font : CurrentPrinter.Fonts) font.Size = 14;
    const Sheet sheet = BookOf(5, ReportKind::Estate).Active();
    EXPECT_EQ(sheet.Print.HeadingRows, 0);
    double height = 0;
    for (int row = 1; row <= sheet.LastRow(); ++row) height += sheet.RowHeight(row);
    EXPECT_LT(height * sheet.Print.Scale / 100, 72 * 7.5) << "letter paper within its margins";
}

TEST_F(SampleBookTest, KeepsShownBooksUntilThePlanIsComputedAgain) {
    constexpr int kEntry = 3;
    EXPECT_FALSE(FindCachedBook(*this, kEntry));
    Household.ReportOptions[ReportOption::FirstPage] = "7";
    Workbook book = BookOf(3);
    EXPECT_EQ(book.Active().Print.FirstPage, 7);
    book.Active().SetText(1, 1, "Changed");
    KeepCachedBook(*this, kEntry, book);
    const std::optional<Workbook> found = FindCachedBook(*this, kEntry);
    ASSERT_TRUE(found);
    EXPECT_EQ(found->Active().Text(1, 1), "Changed");
    EXPECT_EQ(found->Active().Print, book.Active().Print);
    Results.Recalculate();
    EXPECT_FALSE(FindCachedBook(*this, kEntry));

    KeepCachedBook(*this, kEntry, book);
    const Path file = Disk.Matching(Disk.WorkDirectory, "*RPT03a.xls").at(0);
    Disk.Replace(file, "damaged");
    EXPECT_FALSE(FindCachedBook(*this, kEntry)) << "the report is made anew";
}

TEST_F(SampleBookTest, KeepsBooksOfTwoProgramsApart) {
    constexpr int kEntry = 3;
    KeepCachedBook(*this, kEntry, BookOf(3));
    Path others;
    {
        Files secondDisk(ZINQV_PROGRAM_FOLDER, Folder.Name(), Planner);
        Station second(secondDisk, TestDate);
        EXPECT_FALSE(FindCachedBook(second, kEntry)) << "of another client";
        KeepCachedBook(second, kEntry, BookOf(3));
        DeleteCachedBooks(second);
        others = secondDisk.RunDirectory();
    }
    EXPECT_TRUE(FindCachedBook(*this, kEntry));
    EXPECT_FALSE(Disk.DirectoryExists(others));
}

TEST_F(SampleBookTest, SaysWhenThereIsNothingToShow) {
    Household.ReportOptions[7] = "W";
    Household.CurrentProfile = Profile::ClientDisability;  // never computed, so without data sets
    const ReportRequest businesses{ReportKind::DataSetAnalysis, 2};
    EXPECT_FALSE(LoadReportBook(Household, Results.Results(), businesses));
    EXPECT_TRUE(Planner.Said("No information available for this report"));
}

}  // namespace
}  // namespace zintra
