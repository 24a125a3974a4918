// What the pages of the ownership and allocation report have in common, whatever the household.
// Their texts are in tests/reports/expected; see also whole_reports_test.cpp.
#include "reports/ownership_reports.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <numeric>

#include "analysis/ownership/asset_holdings.h"
#include "analysis/ownership/asset_listing.h"
#include "core/asset_format.h"
#include "core/report_options.h"
#include "engine/recalc.h"
#include "entry/household_text.h"
#include "entry/input_form.h"
#include "reports/ownership_layout.h"
#include "start_computation.h"
#include "tests/engine/computed_plan.h"
#include "tests/reports/expected_text.h"
#include "tests/reports/printed_report.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

// A plan of each owner, category and risk, with two categories of the planner's own.
class OwnershipReports : public testing::Test {
  protected:
    OwnershipReports() {
        EnterHousehold(Household, ReadTestFile("households/owners.tsv"));
        Household.PlanStrings[PlanString::OwnNames] = "Vineyards";
        Household.PlanStrings[PlanString::OwnGroups] = "5";
        Household.PlanStrings[3] = "30";  // a target for liquid equity, and one for vineyards
        Household.PlanStrings[7] = "12.5";
        Calculation.Recalculate();
    }
    std::optional<ReportText> Report(int number, ReportDetailLevel detail) {
        return ReportTextOf(Household, Calculation.Results(),
                            {ReportKind::Ownership, number, detail});
    }

    TestStation Home;
    Plan Household{Home};
    Computation Calculation{Household};
};

TEST_F(OwnershipReports, ReadAsExpected) {
    const auto report = Report(OwnershipReport::AllPages, ReportDetailLevel::Detailed);
    ASSERT_TRUE(report);
    EXPECT_EQ(DifferingLines("ownership-owners.txt", ReadableText(*report)), "");
}

TEST_F(OwnershipReports, HeadNoColumnsOfTargetsWithoutThem) {
    const auto holdings = [&] {
        return ReadableText(Report(OwnershipReport::Holdings, ReportDetailLevel::Detailed).value());
    };
    EXPECT_THAT(holdings(), testing::HasSubstr("Adjustment"));
    Household.PlanStrings[3].clear();
    Household.PlanStrings[7].clear();
    EXPECT_THAT(holdings(), testing::Not(testing::ContainsRegex("Target %|Adjustment|Needed")));
}

// A ladder of bonds is no equity.
TEST_F(OwnershipReports, SingleBondsCountAsTheirKind) {
    std::string plan = "plan\t2017\t10\n";
    for (const char* kind : {"0", "1", "2", "3"}) {
        plan += "35\tBond " + std::string(kind) +
                "\n\t35\tNumber of Bonds\t10\n\t35\tPurchase Price (% of Face)\t100\n"
                "\t35\tCoupon Rate\t4\n\t35\tMaturity Date\t6/15/2025\n"
                "\t35\tKind of Bond (Code)\t" +
                kind + "\n";
    }
    EnterHousehold(Household, plan);
    Calculation.Recalculate();
    std::vector<int> columns;
    for (const Holding& bond : HoldingsOn(Household, Line::SpecificBondValue, 1)) {
        columns.push_back(ColumnOf(Household, bond, AssetSpread::Allocation));
    }
    EXPECT_THAT(columns, testing::ElementsAre(1, 1, 2, 2));  // taxable and tax-free income
    EXPECT_EQ(Household.GetLineValue(Line::CashAndEquivalents + 3, 1), 0);
}

// Where the planner's own categories don't stand by themselves, their groups have their targets.
TEST_F(OwnershipReports, KeepAllTargetsInTheSummary) {
    for (const bool folded : {false, true}) {
        double targets = 0;
        for (const auto& category : ListAssets(Household, 0, folded).Categories) {
            targets += category.Target;
        }
        EXPECT_EQ(targets, 30 + 12.5);
    }
}

// All levels of a page have the totals of the balance sheet, and their rows add up to them.
TEST_F(OwnershipReports, ColumnsAddUpInEachLevel) {
    for (const char* year : {"", "2017", "2018"}) {
        if (year == std::string("2017")) {  // its first year changes the cash
            EnterHousehold(Household, ReadTestFile("households/every-kind.tsv"));
            Calculation.Recalculate();
        }
        Household.PlanStrings[PlanString::ReportYear] = year;
        const int index = std::max(static_cast<int>(LeadingNumber(year)) - 2016, 0);
        double assets = Household.GetLineValue(Line::TotalAssets, index);
        for (const int refund : {Line::FederalRefundDue, Line::StateTaxOverpaid,
                                 Line::LocalTaxOverpaid, Line::CreditCarryback}) {
            assets -= Household.GetLineValue(refund, index);
        }
        for (int page = OwnershipReport::Owners; page <= OwnershipReport::Risks; ++page) {
            for (const auto detail : {ReportDetailLevel::Detailed, ReportDetailLevel::MidSized,
                                      ReportDetailLevel::Summary}) {
                SCOPED_TRACE(testing::Message() << "page " << page << ", " << int(detail));
                const auto report = Report(page, detail);
                ASSERT_TRUE(report);
                std::vector<double> sums(AssetColumns);
                std::vector<double> totals;
                for (const std::string& row : report->Rows) {
                    const std::vector<std::string> cells = Split(row, TabChar);
                    if (cells.size() != AssetColumns + 1 ||
                        cells[1].find_first_of("0123456789") == std::string::npos) {
                        continue;
                    }
                    std::vector<double> values;
                    for (std::size_t i = 1; i < cells.size(); ++i) {
                        values.push_back(PrintedValue(cells[i]));
                    }
                    if (cells[0].starts_with("TOTAL")) {
                        totals = values;
                        break;
                    }
                    for (std::size_t i = 0; i < values.size(); ++i) sums[i] += values[i];
                }
                EXPECT_EQ(sums, totals);
                EXPECT_NEAR(std::accumulate(totals.begin(), totals.end(), 0.0), assets, 2);
            }
        }
    }
}

std::string Account(const std::string& name, const std::string& balance) {
    return "26|" + name + "\n|26|Balance at Start of Plan|" + balance + "\n";
}

std::string PageOf(ComputedPlan& plan, int page) {
    return ReadableText(ReportTextOf(plan.Household, plan.Results.Results(),
                                     {ReportKind::Ownership, page, ReportDetailLevel::Detailed})
                            .value());
}

// Whatever an account is called and holds.
TEST(OwnershipPages, PrintEachHoldingAsAnAmount) {
    ComputedPlan plan(Account("Net Worth Brackets", "187654321"));
    for (int page = OwnershipReport::Allocation; page <= OwnershipReport::Balance; ++page) {
        EXPECT_THAT(PageOf(plan, page),
                    testing::ContainsRegex("Net Worth Brackets +187,654,321 [^H]*\n"));
    }
    const std::string holdings = PageOf(plan, OwnershipReport::Holdings);
    EXPECT_THAT(holdings, testing::ContainsRegex("Net Worth Brackets +187,654,321\\b"));
    EXPECT_THAT(holdings, testing::ContainsRegex("TOTAL ASSETS +187,655,321 "));
}

// They are rounded once, and not holding by holding.
TEST(OwnershipPages, HaveTheCategoriesOfTheBalanceSheet) {
    std::string accounts;
    for (int i = 0; i < 70; ++i) accounts += Account("Account " + std::to_string(i), "1000.50");
    ComputedPlan plan(accounts);
    for (const bool folded : {false, true}) {
        const AssetListing listing = ListAssets(plan.Household, 1, folded);
        EXPECT_EQ(listing.TotalAssets, 71035);  // with the cash that every plan keeps
        EXPECT_EQ(listing.Categories.front().Total, 71035);
    }
}

TEST(OwnershipPages, SayWhenAllAssetsHavePassedOn) {
    ComputedPlan plan(
        "13|Status\n|13|Filing Status for 2017|S\n|24|Client's Date of Birth|11/2/1950\n"
        "51|Not For Sale\n|51|Value at Start of Plan|45000\n|51|Value at End of 2017|45000\n"
        "|300|Asset Category (Code)|20\n" +
        Account("Savings", "1000"));
    ASSERT_TRUE(plan.Results.SelectAlternative(Profile::ClientDeath));
    plan.Household.PlanStrings[PlanString::ReportYear] = "2019";
    EXPECT_THAT(PageOf(plan, OwnershipReport::Holdings), testing::Not(testing::HasSubstr("TOTAL")));
    EXPECT_TRUE(plan.Planner.Said("Total Assets equal zero."));
    EXPECT_THAT(PageOf(plan, OwnershipReport::Owners), testing::HasSubstr("TOTAL ($0)"));
    EXPECT_THAT(PageOf(plan, OwnershipReport::Balance), testing::Not(testing::HasSubstr("45,000")));
}

TEST(OwnershipPages, KeepTotalsBelowAHolding) {
    std::string accounts;
    for (int i = 0; i < 49; ++i) accounts += Account("Account " + std::to_string(i), "1000");
    ComputedPlan plan(accounts);
    for (int depth = 40; depth <= 80; ++depth) {
        plan.Household.ReportOptions[ReportOption::PageDepth] = std::to_string(depth);
        for (int page = OwnershipReport::Allocation; page <= OwnershipReport::Risks; ++page) {
            EXPECT_THAT(PageOf(plan, page),
                        testing::ContainsRegex("(Account [0-9]+|Cash On Hand) [^\n]*\nTOTAL "))
                << depth << ", " << page;
        }
    }
}

TEST(OwnershipPages, RefuseAListingWithoutNamesOfCategories) {
    const std::string codes = std::to_string(OwnershipCode::Listing) + "\n9999\n";
    EXPECT_NO_THROW(ReadOwnershipRows(codes, std::vector<std::string>(17)));
    EXPECT_THROW(ReadOwnershipRows(codes, std::vector<std::string>(16)), RuntimeError);
}

TEST_F(OwnershipReports, ShowTheYearThatThePlannerChose) {
    Household.PlanStrings[PlanString::ReportYear] = "2019";
    Household.PlanStrings[PlanString::SecondLayout] = "1";
    const auto report = Report(OwnershipReport::Groups, ReportDetailLevel::Detailed);
    ASSERT_TRUE(report);
    const std::string text = ReadableText(*report);
    EXPECT_NE(text.find("[ 2019 ]"), std::string::npos);
    EXPECT_NE(text.find("INVESTMENTS"), std::string::npos) << "the layout with headings";
}

// Layouts can do more than those that ship with the program use. This one stands in place of the
// page of the owners, in a program folder that is otherwise the built one.
class OwnLayout : public testing::Test {
  protected:
    OwnLayout() {
        for (const auto& entry : std::filesystem::directory_iterator(ZINQV_PROGRAM_FOLDER)) {
            if (entry.path().filename() == "FMT") continue;
            std::filesystem::create_symlink(entry.path(), Program.Name() / entry.path().filename());
        }
        std::filesystem::create_directory(Program.Name() / "FMT");
        Write("KT121", "First\nSecond\n");
        Write("KT1213", "A\nB\nC\nD\nE\nF\nG\nH\nI\nJ\nTitle\n");
    }
    void Write(const std::string& name, const std::string& content) const {
        std::ofstream(Program.Name() / "FMT" / (name + ".FMT")) << content;
    }

    // The rows below the heading, with the cells parted by blanks.
    std::vector<std::string> RowsOf(std::string codes, char level = 'A') {
        Write(std::string("KT121") + level, Replace(std::move(codes), " ", "\n"));
        RecordedMessages planner;
        const TestFolder work;
        Files disk(Program.Name(), work.Name(), planner);
        Station station(disk, TestDate);
        StartComputation(station);
        Plan household(station);
        EnterHousehold(household, ReadTestFile("households/owners.tsv"));
        Computation calculation(household);
        calculation.Recalculate();
        const auto report = ReportTextOf(household, calculation.Results(),
                                         {ReportKind::Ownership, OwnershipReport::Owners,
                                          static_cast<ReportDetailLevel>(level - 'A')});
        std::vector<std::string> rows;
        if (!report) return rows;
        const auto heading = std::ranges::find_if(report->Rows, [](const std::string& row) {
            return row.find("\tF\tG") != std::string::npos;
        });
        for (auto row = heading + 1; row < report->Rows.end() && !row->empty(); ++row) {
            rows.push_back(Replace(std::string(TrimRight(*row)), "\t", " "));
        }
        return rows;
    }

    const TestFolder Program;
};

TEST_F(OwnLayout, SumsUpInRegisters) {
    using testing::ElementsAre;
    // Liquid Assets (361) have no holdings of their own; 7011 holds what 7010 left out.
    EXPECT_THAT(RowsOf("7005 397 7010 302 -7005 361 9999"),
                ElementsAre("Ending Cash Balance 0 0 1,000 0 0", "Of The Usual Owner 0 1,000 0 0 0",
                            "Of A Trust 0 0 0 0 2,000", "Liquid Assets 0 1,000 1,000 0 2,000"));
    EXPECT_THAT(RowsOf("7005 397 7010 302 -7011 361 7000 361 9999"),
                ElementsAre("Ending Cash Balance 0 0 1,000 0 0", "Of The Usual Owner 0 1,000 0 0 0",
                            "Of A Trust 0 0 0 0 2,000", "Liquid Assets 0 0 1,000 0 0"));
    EXPECT_THAT(RowsOf("7005 302 1900 0 1901 99 -7005 361 9999"),
                ElementsAre("Of The Usual Owner 0 1,000 0 0 0", "Of A Trust 0 0 0 0 2,000"));
}

TEST_F(OwnLayout, SumsUpBlocksOfLines) {
    using testing::ElementsAre;
    EXPECT_THAT(RowsOf("302 1100 302 1101 1000 1200 302 1201 0 1300 302 1301 1000 1920 9999"),
                ElementsAre("Of The Usual Owner 0 1,000 0 0 0", "Of A Trust 0 0 0 0 2,000",
                            " 0 1,000 0 0 2,000", "TOTAL ($3,000) 0 1,000 0 0 2,000"));
    EXPECT_THAT(RowsOf("1300 302 1301 2 1920 9999", 'C'),
                ElementsAre("Second 0 1,000 0 0 2,000", "TOTAL ($3,000) 0 1,000 0 0 2,000"));
}

TEST_F(OwnLayout, ShowsRowsInTheirYearsAndUnderTheirConditions) {
    using testing::ElementsAre;
    const std::string trust = "Of A Trust 0 0 0 0 2,000";
    const std::string usual = "Of The Usual Owner 0 1,000 0 0 0";
    EXPECT_THAT(RowsOf("6006 5 6500 6002 2018 302 6000 6003 2016 302 6005 2015 2020 302 9999"),
                ElementsAre(usual, trust));
    // Nobody owns a municipal bond; a 0 asks for nothing.
    EXPECT_THAT(RowsOf("9000 308 9001 302 9002 9000 308 0 9001 302 9002 9999"),
                ElementsAre(usual, trust));
    EXPECT_THAT(RowsOf("9000 308 302 9001 302 9002 9999"), ElementsAre(usual, trust));
    EXPECT_THAT(RowsOf("8000 308 8001 1 8000 308 0 8001 2 302 9999"),
                ElementsAre("SECOND", usual, trust));
}

TEST_F(OwnershipReports, FinancialSummaryNamesOwnCategoriesToo) {
    const auto summary =
        ReportTextOf(Household, Calculation.Results(), {ReportKind::FinancialProfile, 5});
    EXPECT_THAT(ReadableText(summary.value()), testing::HasSubstr("\nVineyards "));
}

TEST_F(OwnershipReports, InputFormOffersCategoriesByTheirNames) {
    InputForm form(Household, Line::StocksMutualFunds);
    for (int option = 0; form.ShownOption().Line != Line::Characteristics; ++option) {
        ASSERT_LT(option, static_cast<int>(form.Options().size()));
        ASSERT_TRUE(form.SelectOption(option));
    }
    bool offered = false;
    for (int row = 0; row < static_cast<int>(form.Rows().size()); ++row) {
        form.SelectRow(row);
        offered = offered || std::ranges::count(form.Choices(), "8--Vineyards") == 1;
    }
    EXPECT_TRUE(offered);
}

TEST(PercentagesOf, AddUpToAHundred) {
    using Whole = std::array<int, AssetColumns>;
    struct Case {
        ColumnAmounts Amounts;
        Whole Percentages;
    };
    for (const auto& [amounts, percentages] :
         {Case{{50, 20, 10, 10, 10}, {50, 20, 10, 10, 10}},
          Case{{1, 1, 1, 0, 0}, {33, 33, 34, 0, 0}},
          Case{{33.6, 33.6, 10.6, 11.6, 10.6}, {34, 34, 11, 11, 10}},
          Case{{0, 0, 0, 0, 0}, {0, 0, 0, 0, 0}}}) {
        EXPECT_EQ(PercentagesOf(amounts), percentages);
    }
}

}  // namespace
}  // namespace zintra
