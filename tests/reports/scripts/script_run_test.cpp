/*
 * Runs whole report scripts and checks what they leave in a ScriptResult: chart data, report rows
 * and pages, mistakes with their places, the output file's name, or the reason for stopping. Most
 * tests use one stage that the suite shares, so the scripts they write to its disk stay there for
 * later tests, and a change to its plan has to be undone. In the rows of a report each printed
 * cell begins with a tab, while headings have none. A script with mistakes still gives a report,
 * so tests look at mistakes and rows separately.
 */
#include <gmock/gmock.h>

#include "tests/reports/expected_text.h"
#include "tests/reports/scripts/running_script.h"

namespace zintra {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ScriptRuns : public testing::Test {
  protected:
    static void SetUpTestSuite() { stage = std::make_unique<ScriptStage>(); }
    static void TearDownTestSuite() { stage.reset(); }
    inline static std::unique_ptr<ScriptStage> stage;

    // Puts a script where INCLUDE looks for it. A later call with the same name replaces the text,
    // so tests should not count on a name that another test might write.
    static void WriteLink(const std::string& name, const std::string& text) {
        stage->Desk.Disk.ReplaceUnflushed(stage->Desk.Disk.LinkDirectory / name, text);
    }
    // Shortens each mistake to line:column and its text, as in "1:6 Reserved Word". The script's
    // name is left out, so a mistake in an included script looks like one in the script itself.
    static std::vector<std::string> MistakesOf(const std::string& text) {
        std::vector<std::string> texts;
        for (const ScriptMistake& mistake : stage->Run(text).Mistakes) {
            texts.push_back(std::to_string(mistake.Place.Line) + ":" +
                            std::to_string(mistake.Place.Column) + " " + mistake.Text);
        }
        return texts;
    }
};

TEST_F(ScriptRuns, PrintsTextsAndValuesAsTheyStand) {
    // Line ends in a script print nothing, and blanks before the first text of a line are dropped,
    // even behind a comment. That is why "and" and "Rachel" meet without a space. A printed line
    // ends at {EOL}, as \r\n.
    EXPECT_EQ(stage->Data("\n  Dear {ENTERED(3)} and\n{COMMENT not this} {ENTERED(4)},{EOL}"),
              "Dear Daniel and"
              "Rachel,\r\n");
}

TEST_F(ScriptRuns, RepeatsLeavesOutAndCalls) {
    EXPECT_EQ(stage->Data("{FOR X = ARRAY(1,2,3)}{X}{NEXT}."), "123.");
    // A loop whose start lies past its end is skipped whole, and the skip has to count the nested
    // FOR to stop at the right NEXT.
    EXPECT_EQ(stage->Data("{FOR X = 3 TO 1}{FOR Y = 1 TO 2}{IF X}{Y}{ENDIF}{NEXT}{NEXT}."), ".");
    // The first ELSE belongs to the inner IF, so skipping the outer branch has to pass over it,
    // which leaves "e" and "f".
    EXPECT_EQ(stage->Data("{IF 0}a{IF 1}b{ELSE}c{ENDIF}d{ELSE}e{ENDIF}f"), "ef");
    // RETURN leaves the routine from within an open IF without upsetting what follows the call.
    // Routine names are matched without regard to capitals, so hail finds Hail.
    EXPECT_EQ(stage->Data("{ROUTINE Hail}Dear {IF WHO=\"\"}all{RETURN}{ENDIF}{WHO}{ENDROUTINE}"
                          "{SET WHO=\"Ann\"}{CALL Hail}, {SET WHO=\"\"}{CALL hail}"),
              "Dear Ann, Dear all");
    EXPECT_EQ(stage->Data("{SET EXPORTDEF=\"A, B\"}{COUNT(A)}{B}"), "1(expression type 1)");
}

TEST_F(ScriptRuns, ContinuesBehindAnIncludedScript) {
    WriteLink("Name.rsp", "{SET WHO = ENTERED(3)}\n{WHO}");
    // The extension may be left out, and a variable set in the included script keeps its value
    // behind it.
    EXPECT_EQ(stage->Data("a{INCLUDE \"Name\"}b {WHO}"), "aDanielb Daniel");
    WriteLink("Wrong.rsp", "\n{NEXT}");
    // The file is found despite its small letter, and the mistake carries the included script's
    // own name and line.
    EXPECT_EQ(stage->Data("a{INCLUDE \"wrong\"}b"),
              "Wrong.rsp, line 2, column 1: Next without For");
    // A name with a path in it is not found, although Name.rsp was written above.
    EXPECT_THAT(MistakesOf("{INCLUDE \"../Link/Name.rsp\"}"), ElementsAre("1:1 File Not Found"));
}

// Its planner has chosen owners, categories and risks of some assets, and leaves others as usual.
TEST(ScriptFunctions, PrintWhatTheySay) {
    constexpr std::array kExpressions{
        "ABS(ARRAY(-2,3))", "ACCUMULATE(ARRAY(5,7,1),ARRAY(3,-1,3))", "ANY(0,ARRAY(0,4))",
        "ANY(0,ARRAY(0,0))", "ARRAY(3,1,2)", "COUNT(1,ARRAY(1,2),\"a\")", "EVERY(-1,ARRAY(-1,-1))",
        "EVERY(-1,ARRAY(-1,0))", "LARGEST(2,ARRAY(9,4))", "MAX(3,ARRAY(2,5))", "MIN(3,ARRAY(2,5))",
        "ORDER(ARRAY(30,10,20))", "POSSESSIVE(\"they\")", "SMALLEST(2,ARRAY(9,4))",
        "SUM(2,ARRAY(9,4))", "UNIQUE(ARRAY(2,1,2))", "ARRAY(1,2,3) IN ARRAY(3,1)",
        "ARRAY(1,2,3) NOTIN ARRAY(3,1)", "ARRAY(5,6,7) MATCHING ARRAY(0,1,1)",
        // The plan
        "DEFAULTNAME(363)", "SUMMARY(363,ARRAY(0,1,2))", "SUMMARY(ARRAY(365,-302),1)", "INPUTS(30)",
        "NAME(30,INPUTS(30)(2))", "NAME(26,0)", "ENTERED(4)", "ENTERED(30,INPUTS(30)(1),0)",
        "DETAIL(306,INPUTS(30),ARRAY(0,1))", "DETAILBYINPUT(306,INPUTS(30),ARRAY(0,1))",
        "ASSETTYPE(INPUTS(26)&INPUTS(30)&INPUTS(71))", "RISKLEVEL(INPUTS(26)&INPUTS(30))",
        "OWNERGROUP(INPUTS(26)&INPUTS(30))", "CAPNEEDS(ARRAY(1,2,3),ARRAY(1,2))",
        "ESTATE(ARRAY(1,2,3),ARRAY(1,2))"};
    // Wide enough that the longer rows are not wrapped at the usual 80.
    std::string script = "{SET PAGEWIDTH=200}";
    // Makes a string of each literal, so that the + below joins texts.
    for (const std::string expression : kExpressions) {
        // Writes the expression once as plain text and once in braces, so each row shows the
        // question beside its answer.
        script += expression + "{" + expression + "}{EOL}\n";
    }
    // Subtotals of each kind of account, and all of them.
    script +=
        "{SET COLUMNWIDTHS=ARRAY(20,12)}{SET AUTOTOTAL=ARRAY(0,1)}{TABLE 2}\n"
        "{FOR KIND=ARRAY(26,30)}{FOR ACCOUNT=INPUTS(KIND)}\n"
        "{TABLEPRINT NAME(KIND,ACCOUNT),DETAIL(KIND+276,ACCOUNT,0)}{NEXT}\n"
        "{PRINTSUBTOTAL}{NEXT}{PRINTTOTAL}{ENDTABLE}";
    // In the table, adding 276 leads from an input line to the line of its details: 26 to 302 and
    // 30 to 306.
    const ScriptResult result = ScriptStage("owners").Run(script);
    // Checked apart from the text, since a script with mistakes would still print the rest.
    EXPECT_EQ(DescribeMistakes(result.Mistakes), "");
    std::string printed;
    for (const std::string& row : result.Report.Rows) printed += row + "\n";
    EXPECT_EQ(DifferingLines("script-functions.txt", printed), "");
}

// A report has pages with headings; what is printed between two ends of lines are its cells.
TEST_F(ScriptRuns, PrintsAReport) {
    const ScriptResult result = stage->Run(
        "{SET REPORTTITLE = \"Our Review\"}{SECTION \"Worth\"}\n"
        "Net worth{SUMMARY(365,1) F \"#,##0\"}{EOL}{EOL}{SET PAGEWIDTH = 20}\n"
        "as much as a house in the country{EOL}{ENDPAGE}");
    ASSERT_THAT(result.Mistakes, IsEmpty());
    // The code below takes the first page, so the test has to stop here if there is none.
    ASSERT_EQ(result.Report.Pages.size(), 1U);
    const auto& rows = result.Report.Rows;
    // Skips the page's heading lines except the last, which is the section's title "Worth".
    const auto body = rows.begin() + result.Report.Pages.front().FirstRow +
                      result.Report.Pages.front().HeadingLineCount - 1;
    const std::string worth = FormatValue(stage->Household.GetLineValue(365, 1), "#,##0");
    // The narrower width is set after the first row and so wraps the later text alone: "as much as
    // a house" takes 18 of the 20 characters, and " in" would make 21.
    EXPECT_THAT(std::vector<std::string>(body, rows.end()),
                ElementsAre("Worth", "\tNet worth\t" + worth, "", "\tas much as a house",
                            "\tin the country", ""));
    EXPECT_THAT(rows, testing::Contains(testing::HasSubstr("Our Review")));
}

TEST_F(ScriptRuns, PrintsOnPagesOfAnySize) {
    // A width of 0 falls back to the usual 80, which the script then prints.
    const ScriptResult usual = stage->Run("{SET PAGEWIDTH=0}Net worth{1}{EOL}{PAGEWIDTH}{EOL}");
    EXPECT_THAT(usual.Report.Rows, ElementsAre("\tNet worth\t1", "\t80", ""));
    const ScriptResult narrow =
        stage->Run("{SET REPORTTITLE=\"A\"}{SET PAGEDEPTH=3}{FOR I=1 TO 3}{I}{EOL}{NEXT}");
    EXPECT_EQ(narrow.Report.Pages.size(), 3U);  // a row on each, however long its heading
    // ENDPAGE finishes the row that is still open, so "one" needs no {EOL}.
    const ScriptResult ended = stage->Run("one{ENDPAGE}{SECTION \"B\"}two");
    EXPECT_THAT(ended.Report.Rows, ElementsAre("\tone", "", "B", "\ttwo", ""));
}

TEST_F(ScriptRuns, SplitsATableThatIsTooWide) {
    // The last width and the last AUTOTOTAL setting hold for the columns after them too. The fixed
    // column and two more fill the page exactly, 6+3+3 = 12, so column 4 moves to a second part
    // that repeats the fixed column.
    const ScriptResult result = stage->Run(
        "{SET PAGEWIDTH=12}{SET COLUMNWIDTHS=ARRAY(6,3)}{SET LASTFIXEDCOLUMN=1}"
        "{SET AUTOTOTAL=ARRAY(0,1)}{COLUMNTITLES 1,\"Year\"}{COLUMNTITLES 2 TO 4,\"Fee\"}\n"
        "{TABLE 4}{FOR Y=2017 TO 2018}{TABLEPRINT Y F "
        "\"0\",Y-2000,5,-1}{NEXT}{PRINTTOTAL}{ENDTABLE}");
    ASSERT_THAT(result.Mistakes, IsEmpty());
    // The first column has no total. The others add up both years: 17+18 = 35, 5+5 = 10 and -1-1 =
    // -2.
    EXPECT_THAT(result.Report.Rows,
                ElementsAre("\t  Year\tFee\tFee", "\t  ----\t---\t---",  //
                            "\t2017  \t 17\t  5", "\t2018  \t 18\t  5",  //
                            "\t      \t  -\t  -", "\t      \t 35\t 10",
                            "\t      \t  =\t  =", "\t  Year\tFee", "\t  ----\t---",  //
                            "\t2017  \t -1", "\t2018  \t -1",                        //
                            "\t      \t  -", "\t      \t -2", "\t      \t  =", ""));
}

TEST_F(ScriptRuns, MakesGraphData) {
    const ScriptResult result = stage->Run(
        "{OUTFILE NEW PREFIX + \"G000.TMP\"}{INTERFACE CHART}\n"
        "\"QVGRAPH\",\"V1.0\"{EOL}\n\"GRAPHTITLE\",\"{\"Net \"+\"Worth\"}\"{EOL}"
        "{SET NUMBERFORMAT=\"0\"}{FOR C=1 TO 2}\"{FIRSTYEAR+C-1}\",{1000000.4*C}{EOL}{NEXT}",
        "QVWING007.rsp");
    // The digits 007 of the script's name take the place of 000 in the name that the script asks
    // for.
    EXPECT_EQ(result.FileName, "99998G007a.tmp");
    EXPECT_EQ(result.Kind, ScriptResult::Output::Chart);
    // The format "0" rounds: 1000000.4 prints as 1000000, and twice that, 2000000.8, as 2000001.
    EXPECT_EQ(result.Data,
              "\"QVGRAPH\",\"V1.0\"\r\n\"GRAPHTITLE\",\"Net Worth\"\r\n"
              "\"2017\",1000000\r\n\"2018\",2000001\r\n");
    // The look that the planner has chosen for 010 stays with it.
    WriteLink("Hdr.rsp", "{OUTFILE NEW PREFIX + \"G000.TMP\"}");
    // The number comes from the script that is run, not from the included one that holds the
    // OUTFILE.
    EXPECT_EQ(stage->Run("{INCLUDE \"Hdr\"}{INTERFACE CHART}", "MYCHART010.rsp").FileName,
              "99998G010a.tmp");
}

TEST_F(ScriptRuns, NamesAssetCategoriesAsThePlannerDoes) {
    stage->Household.PlanStrings[21] = "Collections";
    EXPECT_EQ(stage->Value("DEFAULTNAME(628)"), "Asset Category 8");
    EXPECT_EQ(stage->Value("DEFAULTNAME(629)"), "Collections");
    // The stage is shared, so the name is taken out again. The checks above are EXPECTs, which let
    // the test get here even if they fail.
    stage->Household.PlanStrings[21].clear();
}

// Scripts that offices have written know nothing of the names that came later.
TEST_F(ScriptRuns, HaveVariablesOfTheirOwnByTheNameOfAnAnswer) {
    // MARRIED reads the plan's answer, -1 for true, until the script sets it; from then on it is
    // the script's own variable. A loop may take over such a name as well.
    const ScriptResult result =
        stage->Run("{MARRIED}{SET MARRIED=7}{MARRIED}{FOR SOLEOWNER = 3 TO 4}{SOLEOWNER}{NEXT}");
    EXPECT_THAT(result.Mistakes, IsEmpty());
    EXPECT_THAT(result.Report.Rows, ElementsAre("\t-1\t7\t3\t4", ""));
}

TEST_F(ScriptRuns, NamesEveryMistakeWithItsLine) {
    // Reading goes on behind a mistake, so one run lists them all. An IF that is never closed is
    // reported at its own brace, besides the NEXT that it disturbs.
    EXPECT_THAT(MistakesOf("{SET SUM=3}\n{SET 5}\n text {IF 1}\n{NEXT}\n{FEES}"),
                ElementsAre("1:6 Reserved Word", "2:6 Equal Sign Required",
                            "3:7 IF without its end", "4:1 Next without For Nests:IF",
                            "5:2 operator not expected here: nothing is called FEES"));
    EXPECT_THAT(MistakesOf("{5}\n{FEES}\n{IF \"a\"}b{ENDIF}"),
                ElementsAre("2:2 operator not expected here: nothing is called FEES",
                            "3:1 Invalid Expression Type"));
    // An expression counts when the script gets to it, so an unknown name in a branch left out is
    // no mistake.
    EXPECT_THAT(MistakesOf("{IF 0}{FEES}{ENDIF}"), IsEmpty());
    EXPECT_THAT(
        MistakesOf("{FOR I=1 TO 3}{IF \"a\"}b{ENDIF}{NEXT}\n{SET LASTCOLUMN=3}\n"
                   "{SET PAGEWIDTH=\"a\"}\n{SET CURALTERN=0}\n{CALL Fees}\n{SET A=1}\n"
                   "{TABLEPRINT 1}\n{OUTFILE NEW \"/tmp/S\"}\n{INTERFACE WORD \"No.ASC\"}"),
        ElementsAre("1:15 Invalid Expression Type", "2:1 Constant value--cannot change",
                    "3:1 Invalid type for system variable", "4:1 Value out of Range",
                    "5:1 FEES not yet defined", "7:1 TABLEPRINT without TABLE",
                    "8:1 the name of the file has to be PREFIX + \"S001.TMP\", with any number"));
}

// What stands in a mistake is missing, and all else is there.
TEST_F(ScriptRuns, PrintsTheReportAroundItsMistakes) {
    // Leaves a loop, a table and an expression open, to show that they end with the included
    // script and do not swallow what follows.
    WriteLink("Open.rsp", "{FOR X = 1 TO 3}{TABLE 1}open{SUM(}{EOL}");
    // A condition that can't be read counts as false, so its ELSE branch prints, while a loop or
    // table with a faulty head is skipped. A loop without NEXT runs once. A variable whose SET
    // failed prints 0, and a routine without its end takes the rest of the script with it.
    for (const auto& [text, rows] : std::initializer_list<std::pair<const char*, const char*>>{
             {"a{FEES}b{SUM(}{EOL}{SET A=(}{A}", "\ta\tb|\t0|"},
             {"{NEXT}a{ELSE}b{ENDTABLE}{ENDROUTINE}{ENDIF}c", "\ta\tb\tc|"},
             {"{IF (}a{ELSE}b{ENDIF}{FOR 3}c{NEXT}{TABLE}d{ENDTABLE}e", "\tb\te|"},
             {"{IF 1}a{ELSE}b{ELSE}c{ENDIF}d", "\ta\td|"},
             {"{FOR X = 1 TO 3}{X}{IF 0}a{ENDIF}", "\t1|"},
             {"{INCLUDE \"Open\"}a{EOL}{TABLE 1}{TABLEPRINT 5}{ENDTABLE}",
              "\topen|\ta|\t|\t|\t         5|"},
             {"{SET CURCOLUMNS=NOSUCHNAME}{IF CURCOLUMNS=0}lost{ELSE}kept{ENDIF}", "\tkept|"},
             {"{IF 1}a{ROUTINE R}b", "\ta|"}}) {
        const ScriptResult result = stage->Run(text);
        EXPECT_THAT(result.Mistakes, testing::Not(IsEmpty())) << text;
        std::string printed;
        for (const std::string& row : result.Report.Rows) printed += row + "|";
        // The rows end with an empty one, which adds one more bar than the expected text shows.
        EXPECT_EQ(printed, std::string(rows) + "|") << text;
    }
}

TEST_F(ScriptRuns, EndsWhenTheScriptOrThePlannerSaysSo) {
    EXPECT_EQ(stage->Run("{IF LASTALTERN<2}{CANCEL \"Only one plan.\"}{ENDIF}a").Cancelled,
              "Only one plan.");
    // The loops would make 2000^3 = 8,000,000,000 passes, so the test ends only because the run
    // asks the planner and then stops.
    EXPECT_EQ(stage->Run("{FOR I=1 TO 2000}{FOR J=1 TO 2000}{FOR K=1 TO 2000}{NEXT}{NEXT}{NEXT}")
                  .Cancelled,
              "The report script was stopped.");
    EXPECT_TRUE(stage->Desk.Planner.Said("Do you want it to go on?"));
    // A routine that calls itself without end becomes one mistake at the inner CALL, in column 12
    // behind the 11 characters of {ROUTINE A}.
    EXPECT_THAT(MistakesOf("{ROUTINE A}{CALL A}{ENDROUTINE}{CALL A}"),
                ElementsAre("1:12 equation too complex"));
}

}  // namespace
}  // namespace zintra
