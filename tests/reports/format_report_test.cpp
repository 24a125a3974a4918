// Small formats on a household of a few figures.
#include "reports/format_report.h"

#include <gmock/gmock.h>

#include "tests/engine/computed_plan.h"
#include "tests/reports/printed_report.h"

namespace zintra {
namespace {

using testing::ElementsAre;

struct PrintedFormat : ComputedPlan {
    PrintedFormat()
        : ComputedPlan(
              "13|Tax\n|13|Filing Status for 2017|S\n"
              "163|Food\n|163|Expenses in 2017|100\n|163|Expenses in 2018|200\n"
              "163|Dinners\n|163|Expenses in 2017|0\n|163|Expenses in 2018|30\n"
              "164|Clothing For The Children And Parents\n|164|Expenses in 2017|7\n",
              2017, 4) {
        Household.ReportOptions[2] = "62";  // four year columns
    }

    // The rows below the heading, and the tags on them.
    std::vector<std::string> Rows(
        const std::string& codes, int number = 2,
        const std::string& texts = "\"Title\",\"Group\",\"Sum\",\"---\"") {
        std::string content = texts;
        for (int i = 4; i < ReportFormat::HeaderCount; ++i) content += ",\"\"";
        ReportRun run(Household, Results.Results(), {});
        run.Page.Footnotes.clear();
        FormatReport(run, ReportFormat(content + "\r\n" + codes), number).Print();
        const ReportText report = run.Output.RptCloseOutput();

        std::vector<std::string> rows = report.Rows;
        for (const RowFormatTag& tag : report.ReportRowFormats) {
            rows.at(static_cast<std::size_t>(tag.Row - 1)) += " [" + tag.Tag + "]";
        }
        const auto begin = std::ranges::find_if(
            rows, [](const std::string& row) { return row.starts_with("Age:"); });
        rows.erase(rows.begin(), begin + 1);
        rows.pop_back();  // ends the page
        for (std::string& row : rows) row = Replace(row, "\t", "|");
        return rows;
    }
};

TEST(FormatReport, PrintsWhatItsCodesSay) {
    PrintedFormat format;
    EXPECT_THAT(format.Rows("163"), ElementsAre("Food|100|200|200|200", "Dinners|0|30|30|30"));
    EXPECT_THAT(format.Rows("2000,-163,9999,164"), ElementsAre("Food|-100|-230|-230|-230"))
        << "nothing follows the end";
    EXPECT_THAT(format.Rows("2000,165"), ElementsAre()) << "nothing entered, no row";
    EXPECT_THAT(format.Rows("2000,6004,2,164,6000,164"),
                ElementsAre("Group|7|7|7|7", "Clothing For The Children And Parents|7|7|7|7"));
    EXPECT_THAT(format.Rows("2000,6001,163"), ElementsAre("Food|0|100|230|230"));
    EXPECT_THAT(format.Rows("2000,6005,2018,2019,163,6003,2017,163"),
                ElementsAre("Food|0|230|230|0"))
        << "no year is left for the second row";
    EXPECT_THAT(format.Rows("2000,6006,2,164"),
                ElementsAre("Clothing For The Children And Parents|7.00|7.00|7.00|7.00"));
    EXPECT_THAT(
        format.Rows("8000,163,8001,2,8000,165,8001,3,163,164,4000,163,-164,4001,3,4"),
        ElementsAre("Group [font3]", "Food|100|200|200|200", "Dinners|0|30|30|30",
                    "Clothing For The Children And Parents|7|7|7|7 [Singl]", "Sum|93|223|223|223"));
    EXPECT_THAT(format.Rows("1400,1900,163,1901,9000,1,9001,2,9002,7005,164"),
                ElementsAre("  entered:", "Clothing For The Children And Parents|7|7|7|7"));
}

TEST(FormatReport, ShowsWhatIsZeroOnlyWhereItMatters) {
    PrintedFormat format;
    Plan& plan = format.Household;
    EXPECT_THAT(format.Rows("8000,369,431,8001,2,2000,369,431"),
                ElementsAre("Group [font3]", "Fed Income Tax|0|0|0|0"));

    // What a computation left over is no amount, and never a negative zero.
    plan.SetLineValue(Line::DividendTaxRate, 1, -1e-9);
    plan.SetLineValue(Line::Surtaxes, 1, 1e-9);
    EXPECT_THAT(format.Rows("8000,620,8001,2,2000,618,620"), ElementsAre());
    plan.SetLineValue(Line::DividendTaxRate, 2, 15);
    for (const int year : {1, 2}) plan.SetLineValue(Line::QualifiedDividends, year, 100);
    EXPECT_THAT(format.Rows("2000,618"), ElementsAre("Dividend Tax Rate|0.0000|0.1500|| [Brack]"))
        << "without dividends there is no rate";
}

TEST(FormatReport, TakesNoDataSetForARate) {
    PrintedFormat format;
    EnterHousehold(format.Household,
                   "plan\t2017\t2\n164\tBracket Shirts\n\t164\tExpenses in 2017\t900\n");
    EXPECT_THAT(format.Rows("164,2000,164"),
                ElementsAre("Bracket Shirts|900", "Bracket Shirts|900"));
}

TEST(FormatReport, MarksTheMainTotalsAlone) {
    PrintedFormat format;
    EXPECT_THAT(format.Rows("2000,396,163,396"),
                ElementsAre("Tot Cash Outflow|107|237|237|237 [HLTot]", "Food|100|230|230|230",
                            "Tot Cash Outflow|107|237|237|237"));
    EXPECT_THAT(format.Rows("2000,163,6500,396", 3),
                ElementsAre("Food|100|230|230|230", "Tot Cash Outflow|107|237|237|237 [HLTot]"));
}

TEST(FormatReport, RepeatsTheHeadingOnEachPage) {
    PrintedFormat format;
    format.Household.ReportOptions[4] = "30";
    std::string codes = "2000";
    for (int i = 0; i < 22; ++i) codes += ",163";
    EXPECT_EQ(format.Rows(codes).size(), 22U) << "a page that is a little longer";
    for (int i = 22; i < 30; ++i) codes += ",163";
    const std::vector<std::string> rows = format.Rows(codes);
    EXPECT_EQ(std::ranges::count(rows, "Food|100|230|230|230"), 30);
    EXPECT_EQ(std::ranges::count(rows, "3/14/2017|Title (cont.) [font1]"), 1);
    EXPECT_EQ(std::ranges::count(rows, "Age:|40|41|42|43 [ageee]"), 1);

    format.Household.ReportOptions[3] = "No";
    EXPECT_EQ(format.Rows(codes).size(), 30U);
}

TEST(FormatReport, RefusesWhatIsNoFormat) {
    const std::string texts(ReportFormat::HeaderCount, '\n');
    EXPECT_EQ(ReportFormat(texts + "163").NextCode(), 163);
    EXPECT_THROW(ReportFormat("Title"), RuntimeError);
    EXPECT_THROW(ReportFormat(texts + "163,99999"), RuntimeError);
}

}  // namespace
}  // namespace zintra
