#include "reports/page_file.h"

#include <gtest/gtest.h>

#include "core/report_options.h"
#include "tests/engine/computed_plan.h"
#include "tests/reports/printed_report.h"

namespace zintra {
namespace {

class PageFileTest : public testing::Test {
  protected:
    PageFileTest() {
        First(1, 4) = 1234567;
        First(2, 4) = -12.4;
        First(3, 4) = 0.4;
        First(101, 4) = 99;
        Second(1, 5) = 20;
        Second(2, 5) = 30;
        Figures.Names[0] = "{M0}, \"Ann\"";
    }

    std::string Text(std::string_view text) {
        return ExpandPageText(Figures, text).value_or("(left out)");
    }
    // The rows below the page headings; those are "== title".
    std::string Print(const std::string& file, int pageDepth = 0) {
        ReportRun run(Plan.Household, Plan.Results.Results(), {ReportKind::CapitalNeeds, 11});
        run.Page.PageBreaks = pageDepth > 0;
        run.Page.PageDepth = pageDepth;
        run.Page.Footnotes.clear();
        PrintPageFile(run, PageFile(file), Figures);
        const ReportText report = run.Output.RptCloseOutput();
        std::string text;
        int row = 0;
        for (const ReportPage& page : report.Pages) {
            for (; row < page.FirstRow - 1; ++row) text += report.Rows[At(row)] + "\n";
            text += "== " + Split(report.Rows[At(row + 2)], TabChar).back() + "\n";
            row += page.HeadingLineCount;
        }
        for (; row < static_cast<int>(report.Rows.size()); ++row) {
            text += report.Rows[At(row)] + "\n";
        }
        return Replace(text, std::string(1, TabChar), "|");
    }
    static std::size_t At(int row) { return static_cast<std::size_t>(row); }

    ComputedPlan Plan{"76|Job\n|76|Wages in 2017|50000\n"};
    Grid<double> First{110, 10};
    Grid<double> Second{110, 10};
    PageFigures Figures{Plan.Household, First, Second, {}, 0};
};

TEST_F(PageFileTest, FieldsNameFigures) {
    const struct {
        const char* Text;
        const char* Expanded;
    } cases[] = {
        {"have {F{V4,1},1,0,0}.", "have 1,234,567."},
        {"{F{V4,1},0,0,0} {F{V4,2},1,0,1}", "1234567 -12.4"},
        {"cell{F{V4,1},1,12,0}", "cell\t1,234,567"},
        {"{F{V4,1},1,7,0}{F5,1,3,2}", "\t1,235T\t***"},
        {"{F2005.0625,-1} {F0.8125,-1}", "Jan 2005 Tot"},
        {"{#5,2} {?76,1} {V99,1} {/1,0}", "30 50000 0 0"},
        {"{+0,1.5,2.4} {N10,1.5} {P-5,2} {*3,4} {S1,0.5} {-3}", "4 8 0 12 0.5 -3"},
        {"{T{V4,2}<less=none>more} {T0.4<less=none>more} {T12>more}", "less none more"},
        {"{T{V4,2}>more}", ""},
        {"gone{H{X{V9,1}}}", "(left out)"},
        {"stays{H{X7}}", "stays"},
        {"{&The &a&b&c& are due} {&&a&b&}", "The a, b, and c are due a and b"},
        {"for {M0}", "for {M0}, \"Ann\""},  // a name is no field
        {"open {V4,3", "open 0.4"},
    };
    for (const auto& [text, expanded] : cases) EXPECT_EQ(Text(text), expanded) << text;
}

TEST_F(PageFileTest, PagesRepeatTheirHeadings) {
    const std::string file =
        "\"P\"\n\"*H\",\"Years\"\n\"*LH\",\"Year\tAmount\"\n"
        "\"L\",\"one\"\n\"L\",\"two\"\n\"L\",\"three\"\n\"P\"\n\"*H\",\"Next\"\n\"L\","
        "\"four\"\n\"E\"\n";
    EXPECT_EQ(Print(file), "== Years\nYear|Amount\none\ntwo\nthree\n\n== Next\nfour\n");
    EXPECT_EQ(Print(file, 9),
              "== Years\nYear|Amount\none\ntwo\n\n== Years (cont.)\nYear|Amount\nthree\n\n"
              "== Next\nfour\n");
}

TEST_F(PageFileTest, TablesHaveARowForEachYearAndTheirSum) {
    const std::string table =
        "\"T\",\"1\",\"3\",\"101\"\n"
        "0,0,3,-1,0,0,\"{T{S{L},100}<{+2016,{L}}>0.8125=}\",99999\n"
        "2,5,3,1,12,0,\"0\",1\n1,-4,1,1,12,0,\"0\",1\n-1\n";
    EXPECT_EQ(
        Print("\"H\",\"T\"\n" + table + "\"L\",\"head\"\n\"TSTART\"\n\"TEND\"\n\"L\",\"end\"\n"),
        "== T\nhead\n2017|20|-1,234,567\n2018|30|12\nTotal|50|\nend\n");
    Second.Fill(0);
    First.Fill(0);
    EXPECT_EQ(
        Print("\"H\",\"T\"\n" + table + "\"L\",\"head\"\n\"TSTART\"\n\"TEND\"\n\"L\",\"end\"\n"),
        "== T\nend\n");
}

// An empty row at the top or the end of a page would only take room.
TEST_F(PageFileTest, TablesHaveAnEmptyRowBetweenGroupsOfYears) {
    for (int year = 1; year <= 5; ++year) Second(year, 5) = 10 * year;
    const std::string table =
        "\"*H\",\"T\"\n\"T\",\"1\",\"5\",\"101\"\n2,5,1,1,12,0,\"0\",1\n-1\n\"TSTART\"\n\"TEND\"\n";
    Plan.Household.ReportOptions[ReportOption::GroupLines] = "2";
    EXPECT_EQ(Print(table), "== T\n10\n20\n\n30\n40\n\n50\n");
    EXPECT_EQ(Print(table, 8), "== T\n10\n20\n\n== T (cont.)\n30\n40\n\n== T (cont.)\n50\n");
    Plan.Household.ReportOptions[ReportOption::GroupLines] = "";  // that of the setup, 5
    EXPECT_EQ(Print(table), "== T\n10\n20\n30\n40\n50\n");
}

TEST_F(PageFileTest, SkipsWhatALabelEncloses) {
    const std::string rest = "\"L\",\"in\"\n\"ENDSKIP\",\"Part A\"\n\"L\",\"out\"\n\"E\"\n";
    EXPECT_EQ(Print("\"H\",\"T\"\n\"SKIP\",\"part a\"\n" + rest), "== T\nout\n");
    EXPECT_EQ(Print("\"H\",\"T\"\n\"SKIP\",\"\"\n" + rest), "== T\nin\nout\n");
}

}  // namespace
}  // namespace zintra
