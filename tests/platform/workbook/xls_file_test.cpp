#include "platform/workbook/xls_file.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <fstream>
#include <iterator>

#include "platform/error.h"
#include "platform/workbook/compound_file.h"
#include "tests/support/mutator.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// A report with something of everything.
Workbook ReportBook() {
    Workbook book;
    Sheet& sheet = book.Sheets.front();
    sheet.Name = "Cash Flow";
    sheet.SetDefaultFont("Arial", 10);
    sheet.LoadTabbedText(
        "Cash Flow Statement\r\n\t2017\t2018\r\nWages\t50,000\t-1,250.5\r\nShare\t0.28\t0.3055\r\n"
        "Ren\xE9 \x80\x9C\t12\t42808");
    sheet.MergeRange({1, 1, 1, 3});
    sheet.SetRangeFont({1, 1, 1, 3}, {"Times New Roman", 14, true, true, true, false, 0x800000});
    sheet.AlignRangeCenter({1, 1, 1, 3});
    sheet.AlignRangeRight({2, 2, 5, 3});
    sheet.SetRangeNumberFormat({3, 2, 3, 3}, "* #,##0;* -#,##0");
    sheet.SetRangeNumberFormat({4, 2, 4, 3}, "#.0%");
    sheet.SetRangeNumberFormat({5, 3, 5, 3}, "mm/dd/yy");
    sheet.SetRangePattern({2, 1, 2, 4}, {Pattern::Solid, 0xE0CCB9, AutomaticColor});
    sheet.SetRangeLeftBorder({4, 2, 4, 2}, {LineStyle::Thin, 0x0000FF});
    sheet.SetRangeRightBorder({4, 2, 4, 2}, {LineStyle::Medium, 0x00FF00});
    sheet.SetRangeTopBorder({4, 2, 4, 2}, {LineStyle::Double, 0x123456});
    sheet.SetRangeBottomBorder({4, 2, 4, 2}, {LineStyle::Dashed, 0xFF0000});
    sheet.SetRangeColWidth({1, 1, 1, 1}, 6000);
    sheet.SetRangeColWidth({1, 4, 1, 4}, 0);
    sheet.SetRowHeight(3, 30);
    sheet.HideRow(7);
    sheet.AddRowPageBreak(4);
    sheet.Print = {true, 0.5, 0.6, 0.7, 0.8, "&RPage &P", "&CPrepared for you", true, 2, 1, 1, 0};
    sheet.View = {false, false, 2, 1, true};
    sheet.Selection = {3, 2, 4, 3};
    Sheet second;
    second.Name = "Cash Flow";  // taken
    second.SetText(1, 1, "Second");
    second.View.Headings = false;
    book.Sheets.push_back(second);
    book.ActiveSheet = 1;
    return book;
}

// What may differ in a file without anybody seeing it: signs that need no backslash, the ground
// behind a solid fill.
CellFormat Visible(CellFormat format) {
    format.Font = {};
    std::erase(format.NumberFormat, '\\');
    if (format.Fill.Pattern == Pattern::Solid) format.Fill.Background = AutomaticColor;
    return format;
}

void ExpectSameCells(const Sheet& read, const Sheet& written) {
    const CellRange used = written.UsedRange();
    EXPECT_EQ(read.UsedRange(), used);
    for (int row = 1; row <= used.Row2; ++row) {
        for (int column = 1; column <= used.Column2; ++column) {
            SCOPED_TRACE(AddressOf({row, column, row, column}));
            EXPECT_EQ(read.KindOf(row, column), written.KindOf(row, column));
            EXPECT_EQ(read.Text(row, column), written.Text(row, column));
            EXPECT_EQ(read.Shown(row, column).Text, written.Shown(row, column).Text);
            EXPECT_EQ(read.FontOf(row, column), written.FontOf(row, column));
            const CellFormat is = Visible(read.FormatOf(row, column));
            const CellFormat should = Visible(written.FormatOf(row, column));
            EXPECT_EQ(is.NumberFormat, should.NumberFormat);
            EXPECT_EQ(is.Align, should.Align);
            EXPECT_EQ(is.Fill, should.Fill);
            EXPECT_EQ(is, should) << "borders, vertical alignment or line breaks";
        }
    }
}

PrintSetup Rounded(PrintSetup print) {
    for (double* margin :
         {&print.TopMargin, &print.BottomMargin, &print.LeftMargin, &print.RightMargin}) {
        *margin = std::round(*margin * 100) / 100;
    }
    return print;
}

void ExpectSameSheet(const Sheet& read, const Sheet& written) {
    ExpectSameCells(read, written);
    EXPECT_EQ(Rounded(read.Print), written.Print);
    EXPECT_EQ(read.View, written.View);
    EXPECT_EQ(read.Selection, written.Selection);
    EXPECT_EQ(read.MergedRanges(), written.MergedRanges());
    EXPECT_EQ(read.RowPageBreaks(), written.RowPageBreaks());
    for (int column = 1; column <= 5; ++column) {
        EXPECT_NEAR(read.ColumnWidth(column), written.ColumnWidth(column), 1) << column;
    }
    for (int row = 1; row <= 8; ++row) {
        EXPECT_EQ(read.RowHeight(row), written.RowHeight(row)) << row;
    }
}

std::string ContentOf(const Path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(XlsFileTest, ReadsWhatItWrote) {
    const Workbook written = ReportBook();
    const Workbook read = ReadXls(WriteXls(written));
    ASSERT_EQ(read.Sheets.size(), 2u);
    ExpectSameSheet(read.Sheets[0], written.Sheets[0]);
    EXPECT_EQ(read.Sheets[1].Name, "Cash Flow (2)");
    EXPECT_EQ(read.Sheets[1].Text(1, 1), "Second");
    EXPECT_EQ(read.ActiveSheet, 1);
    EXPECT_THAT(read.LeftOut, IsEmpty());
}

// Long texts go on in further records, and a large file needs a longer table of its sectors.
TEST(XlsFileTest, ReadsLargeBooks) {
    Workbook book;
    Sheet& sheet = book.Sheets.front();
    const std::string longest(32767, 'a');
    const std::string wide = std::string(20000, '\x80') + "end";
    sheet.SetText(1, 1, longest);
    sheet.SetText(2, 1, wide);
    for (int row = 3; row <= 5000; ++row) {
        sheet.SetText(row, 1,
                      std::to_string(row) + std::string(row % 40, row % 7 == 0 ? '\x80' : 'z'));
    }
    for (int row = 1; row <= 45000; ++row) {
        for (int column = 2; column <= 10; ++column) sheet.SetNumber(row, column, row * column);
    }
    const std::string file = WriteXls(book);
    EXPECT_GT(file.size(), 7'200'000u);
    const Workbook read = ReadXls(file);
    EXPECT_EQ(read.Active().Text(1, 1), longest);
    EXPECT_EQ(read.Active().Text(2, 1), wide);
    for (int row = 3; row <= 5000; ++row) {
        ASSERT_EQ(read.Active().Text(row, 1), sheet.Text(row, 1)) << row;
    }
    EXPECT_EQ(read.Active().Number(45000, 10), 450000);

    sheet.SetText(3, 1, longest + "a");
    EXPECT_THROW(WriteXls(book), RuntimeError);
    book.Sheets.clear();
    EXPECT_THROW(WriteXls(book), RuntimeError);
}

std::string Replaced(std::string file, std::string_view find, std::string_view with) {
    const std::size_t at = file.find(find);
    EXPECT_NE(at, std::string::npos);
    return file.replace(at, find.size(), with);
}

TEST(XlsFileTest, SaysWhyAFileIsRefused) {
    using namespace std::string_literals;
    const std::string file = WriteXls(ReportBook());
    struct Case {
        std::string File;
        const char* Says;
    };
    const Case cases[] = {
        {"", "not an .xls workbook"},
        {"Name,Amount\r\n", "not an .xls workbook"},
        {"PK\x03\x04 and so on", "newer kind"},
        {file.substr(0, 600), "damaged"},
        {file.substr(0, file.size() / 2), "damaged"},
        {Replaced(file, "W\0o\0r\0k\0b\0o\0o\0k\0"s, "B\0o\0o\0k\0\0\0\0\0\0\0\0\0"s),
         "before 1997"},
        {Replaced(file, "W\0o\0r\0k\0b\0o\0o\0k\0"s, "W\0o\0r\0d\0D\0o\0c\0\0\0"s),
         "not an .xls workbook"},
        {Replaced(file, "\x42\0\x02\0"s, "\x2F\0\x02\0"s), "protected by a password"},
    };
    for (const Case& c : cases) {
        try {
            ReadXls(c.File);
            ADD_FAILURE() << "read, though it " << c.Says;
        } catch (const RuntimeError& error) {
            EXPECT_THAT(error.what(), HasSubstr(c.Says));
            EXPECT_EQ(error.Number(), ErrorNumber::BadFileContent);
        }
    }
}

// Damaged in whatever way, a file is refused or gives a book that can be shown and written.
void ReadDamaged(const std::string& file, int count) {
    constexpr std::size_t kHead = 4000;  // the container's header and the tables of the book
    for (int seed = 0; seed < count; ++seed) {
        SCOPED_TRACE(seed);
        Workbook book;
        try {
            book = ReadXls(Mutator(static_cast<std::uint64_t>(seed)).Damage(file, kHead));
        } catch (const RuntimeError& error) {
            EXPECT_EQ(error.Number(), ErrorNumber::BadFileContent) << error.what();
            continue;
        }
        for (const Sheet& sheet : book.Sheets) sheet.TabbedText({1, 1, 20, 10});
        EXPECT_EQ(ReadXls(WriteXls(book)).Sheets.size(), book.Sheets.size());
    }
}

TEST(XlsFileTest, SurvivesDamagedFiles) {
    ReadDamaged(WriteXls(ReportBook()), 3000);
}

TEST(XlsFileTest, ReplacesFilesAsAWhole) {
    TestStation station;
    const Path path = station.Disk.WorkDirectory / "Report.xls";
    SaveWorkbook(station.Disk, path, ReportBook());
    station.Disk.BeforeStep = [](FileStep step, const Path&) {
        if (step == FileStep::Rename) throw RuntimeError(ErrorNumber::DiskFull, "Disk full");
    };
    EXPECT_THROW(SaveWorkbook(station.Disk, path, Workbook()), RuntimeError);
    station.Disk.BeforeStep = nullptr;
    EXPECT_EQ(ReadXls(station.Disk.Read(path)).Sheets.size(), 2u);
    EXPECT_THAT(station.Planner.Shown, IsEmpty());
}

// As we print them: all years of some rows, then the next rows.
TEST(XlsFileTest, AsksOtherProgramsToPrintAcrossBeforeDown) {
    const std::string stream = CompoundFile(WriteXls(ReportBook())).Stream("Workbook").value();
    const auto number = [&](std::size_t at) {
        return static_cast<unsigned char>(stream[at]) | static_cast<unsigned char>(stream[at + 1])
                                                            << 8;
    };
    constexpr int kPageSetup = 0xA1;
    constexpr std::size_t kFlags = 10;
    int sheets = 0;
    for (std::size_t at = 0; at + 4 <= stream.size();
         at += 4 + static_cast<std::size_t>(number(at + 2))) {
        if (number(at) != kPageSetup) continue;
        ++sheets;
        EXPECT_EQ(number(at + 4 + kFlags) & 1, 1);
    }
    EXPECT_EQ(sheets, 2);
}

// A sheet as another program would have it: every value and format is told apart from the others,
// so that a mix-up shows.
constexpr std::string_view kForeignSheet = R"(<?xml version="1.0" encoding="UTF-8"?>
<office:document office:version="1.2" office:mimetype="application/vnd.oasis.opendocument.spreadsheet"
 xmlns:office="urn:oasis:names:tc:opendocument:xmlns:office:1.0"
 xmlns:style="urn:oasis:names:tc:opendocument:xmlns:style:1.0"
 xmlns:text="urn:oasis:names:tc:opendocument:xmlns:text:1.0"
 xmlns:table="urn:oasis:names:tc:opendocument:xmlns:table:1.0"
 xmlns:number="urn:oasis:names:tc:opendocument:xmlns:datastyle:1.0"
 xmlns:of="urn:oasis:names:tc:opendocument:xmlns:of:1.2"
 xmlns:fo="urn:oasis:names:tc:opendocument:xmlns:xsl-fo-compatible:1.0">
<office:automatic-styles>
 <style:style style:name="wide" style:family="table-column">
  <style:table-column-properties style:column-width="2in"/></style:style>
 <style:style style:name="high" style:family="table-row">
  <style:table-row-properties style:row-height="40pt" style:use-optimal-row-height="false"/>
 </style:style>
 <number:percentage-style style:name="N1">
  <number:number number:decimal-places="1" number:min-decimal-places="1" number:min-integer-digits="1"/>
  <number:text>%</number:text></number:percentage-style>
 <style:style style:name="share" style:family="table-cell" style:data-style-name="N1">
  <style:table-cell-properties fo:background-color="#ffcc00" fo:border-left="0.75pt solid #ff0000"
   fo:border-right="0.75pt solid #0000ff" style:vertical-align="top"/>
  <style:paragraph-properties fo:text-align="center"/>
  <style:text-properties fo:font-family="Courier New" fo:font-size="13pt" fo:font-weight="bold"
   fo:color="#008000"/></style:style>
 <style:style style:name="note" style:family="table-cell">
  <style:table-cell-properties fo:wrap-option="wrap" fo:border-top="0.75pt solid #ff0000"/>
  <style:text-properties fo:font-style="italic"/></style:style>
</office:automatic-styles>
<office:body><office:spreadsheet><table:table table:name="Data"
 table:print-ranges="Data.A1:Data.B2" table:protected="true">
 <table:table-column table:style-name="wide"/>
 <table:table-row table:style-name="high">
  <table:table-cell table:style-name="share" office:value-type="percentage" office:value="0.125"/>
  <table:table-cell office:value-type="string"><text:p>René € Δ</text:p></table:table-cell>
  <table:table-cell office:value-type="float" office:value="-1234.5678"/>
 </table:table-row>
 <table:table-row>
  <table:table-cell table:style-name="note" office:value-type="string"><text:p>note</text:p></table:table-cell>
  <table:table-cell table:number-columns-spanned="2" table:number-rows-spanned="1"
   table:formula="of:=[.C1]*2" office:value-type="float" office:value="-2469.1356"/>
  <table:covered-table-cell/>
  <table:table-cell table:formula="of:=[.B1]&amp;&quot;!&quot;" office:value-type="string"/>
 </table:table-row>
</table:table></office:spreadsheet></office:body></office:document>)";

// One start of LibreOffice for the whole suite: it takes seconds. It opens both books and writes
// them again in its own way; what we read then is what it understood.
TEST(XlsFileTest, AgreesWithLibreOffice) {
    const TestFolder folder;
    const Workbook report = ReportBook();
    std::ofstream(folder.Name() / "ours.xls", std::ios::binary) << WriteXls(report);
    std::ofstream(folder.Name() / "foreign.fods", std::ios::binary) << kForeignSheet;
    const std::string here = folder.Name().string();
    const std::string command = "cd " + here + " && HOME=" + here +
                                " timeout 250 soffice -env:UserInstallation=file://" + here +
                                "/profile --headless --convert-to 'xls:MS Excel 97' --outdir out "
                                "ours.xls foreign.fods >log 2>&1";
    ASSERT_EQ(std::system("command -v soffice >/dev/null"), 0)
        << "LibreOffice is missing: install libreoffice-calc-nogui, as ./dev test does";
    ASSERT_EQ(std::system(command.c_str()), 0) << ContentOf(folder.Name() / "log");

    {
        SCOPED_TRACE("written by LibreOffice");
        const Workbook book = ReadXls(ContentOf(folder.Name() / "out/foreign.xls"));
        const Sheet& sheet = book.Sheets.at(0);
        EXPECT_EQ(sheet.Name, "Data");
        EXPECT_EQ(sheet.Shown(1, 1).Text, "12.5%");
        const CellFormat& share = sheet.FormatOf(1, 1);
        EXPECT_EQ(share.Font, (CellFont{"Courier New", 13, true, false, false, false, 0x008000}));
        EXPECT_EQ(share.Fill.Pattern, Pattern::Solid);
        EXPECT_EQ(share.Fill.Foreground, 0x00CCFF);
        EXPECT_EQ(share.Align, Horizontal::Center);
        EXPECT_EQ(share.VerticalAlign, Vertical::Top);
        EXPECT_EQ(share.Left, (CellBorder{LineStyle::Thin, 0x0000FF}));
        EXPECT_EQ(share.Right, (CellBorder{LineStyle::Thin, 0xFF0000}));
        EXPECT_EQ(share.Top, CellBorder{});
        EXPECT_EQ(sheet.Text(1, 2), "Ren\xE9 \x80 ?");
        EXPECT_EQ(sheet.Number(1, 3), -1234.5678);
        EXPECT_EQ(sheet.Text(2, 1), "note");
        EXPECT_EQ(sheet.FormatOf(2, 1).Top, (CellBorder{LineStyle::Thin, 0x0000FF}));
        EXPECT_TRUE(sheet.FormatOf(2, 1).WordWrap);
        EXPECT_TRUE(sheet.FormatOf(2, 1).Font.Italic);
        EXPECT_EQ(sheet.Number(2, 2), -2469.1356);
        EXPECT_EQ(sheet.Text(2, 4), "Ren\xE9 \x80 ?!");
        EXPECT_THAT(sheet.MergedRanges(), ElementsAre(CellRange{2, 2, 2, 3}));
        EXPECT_EQ(sheet.RowHeight(1), 40);
        EXPECT_GT(sheet.ColumnWidth(1), 20 * 256);  // as many characters as 2 inches hold
        EXPECT_THAT(book.LeftOut,
                    testing::UnorderedElementsAre("letters of foreign scripts",
                                                  "formulas (their results are kept)",
                                                  "areas to print", "a lock against changes"));
    }
    ReadDamaged(ContentOf(folder.Name() / "out/foreign.xls"), 1000);
    {
        SCOPED_TRACE("written by us, opened by LibreOffice");
        const Workbook book = ReadXls(ContentOf(folder.Name() / "out/ours.xls"));
        ASSERT_EQ(book.Sheets.size(), 2u);
        ExpectSameSheet(book.Sheets[0], report.Sheets[0]);
        EXPECT_EQ(book.Sheets[1].Name, "Cash Flow (2)");
        EXPECT_EQ(book.ActiveSheet, 1);
        EXPECT_THAT(book.LeftOut, IsEmpty());
    }
}

}  // namespace
}  // namespace zintra
