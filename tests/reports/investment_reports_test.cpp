// The investment analysis of a small household, beside figures that were worked out by hand.
#include <gmock/gmock.h>

#include <cmath>

#include "core/report_options.h"
#include "engine/recalc.h"
#include "entry/household_text.h"
#include "tests/engine/computed_plan.h"
#include "tests/reports/printed_report.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

// What the household's file says, worked out by the formulas of loans and depreciation; the rates
// are the internal ones of the yearly cash after tax. Income is taxed at 25 %, the gains of 2020 at
// (54,000 x 15 % + 15,667 x 25 %) / 69,667.
TEST(InvestmentReports, AgreeWithTheEntries) {
    TestStation home;
    Plan plan(home);
    EnterHousehold(plan, ReadTestFile("households/investments.tsv"));
    Computation computation(plan);
    computation.Recalculate();
    const auto years = plan.ReportOptions.begin() + ReportOption::FirstYear;
    std::fill(years, plan.ReportOptions.end(), "");
    for (int year = 0; year < 5; ++year) years[year] = std::to_string(2017 + year);
    struct Holding {
        const char* Name;
        int Report;
        double PaidIn, Received, Tax, AtEnd, FirstReturn, YearlyReturn;
    };
    for (const Holding& held :
         {Holding{"Cottage", 1, 134680, 290000, -13740, 0, 0.1168, 0.10886},
          Holding{"Print Shop Inc", 1, 4000, 30000, -11250, 110408, 0.0586, 0.04871},
          Holding{"Harbor Shares", 3, 4200, 12500, -1065, 22000, 0.0720, 0.08140},
          Holding{"Bond Fund", 3, 20000, 2000, -500, 20000, 0, 0.03050}}) {
        const auto rows =
            PrintedRows(plan, computation.Results(), {ReportKind::DataSetAnalysis, held.Report});
        const auto set = std::ranges::find(rows, held.Name, &PrintedRow::Caption);
        const auto figure = [&](const char* caption) {
            const auto row = std::find_if(set, rows.end(), [&](const PrintedRow& candidate) {
                return candidate.Caption == caption;
            });
            return row == rows.end() || row->Values.empty() ? NAN : row->Values.front();
        };
        EXPECT_NEAR(figure("All Cash Paid In"), held.PaidIn, 1) << held.Name;
        EXPECT_NEAR(figure("All Cash Received"), held.Received, 1) << held.Name;
        EXPECT_NEAR(figure("Tax Effect"), held.Tax, 1) << held.Name;
        EXPECT_NEAR(figure("Value At End"), held.AtEnd, 1) << held.Name;
        EXPECT_NEAR(figure("Return In First Year"), held.FirstReturn, 0.0001) << held.Name;
        EXPECT_NEAR(figure("Yearly Rate Of Return"), held.YearlyReturn, 0.00002) << held.Name;
    }
}

// The account is empty after 2018; the plan has 20 years.
TEST(InvestmentReports, EndWithTheLastHolding) {
    ComputedPlan plan(
        "26|Savings\n|26|Balance at Start of Plan|9000\n|288|Withdrawal in 2018|9000\n", 2017, 20);
    const auto report =
        ReportTextOf(plan.Household, plan.Results.Results(), {ReportKind::DataSetAnalysis, 3});
    const std::string text = ReadableText(report.value());
    EXPECT_THAT(text, testing::HasSubstr("Total Returned"));
    EXPECT_THAT(text, testing::Not(testing::HasSubstr("2022")));
    EXPECT_THAT(text, testing::HasSubstr("Actual results will differ"));
}

}  // namespace
}  // namespace zintra
