// What a reader checks with a calculator: that rows add up to their totals, and that a total is the
// same number in every report.
#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "analysis/ownership/asset_holdings.h"
#include "core/asset_format.h"
#include "entry/input_form.h"
#include "reports/ownership_reports.h"
#include "tests/engine/computed_plan.h"
#include "tests/engine/generated_household.h"
#include "tests/reports/printed_report.h"
#include "tests/support/sample_household.h"

namespace zintra {
namespace {

constexpr int kIncomeStatement = 1;
constexpr int kBalanceSheet = 2;
constexpr int kCashFlowStatement = 3;
constexpr int kSupportingSchedule = 4;
constexpr int kFinancialSummary = 5;

class ReportCheck {
  public:
    ReportCheck(Plan& plan, Computation& computation) : plan_(plan), computation_(computation) {}

    std::string Complaints() {
        CheckStatedTotals();
        for (const ReportDetailLevel detail :
             {ReportDetailLevel::Detailed, ReportDetailLevel::MidSized,
              ReportDetailLevel::Summary}) {
            CheckSums(kIncomeStatement, detail, {"Adjusted Gross Income", "Total Taxes On Income"});
            std::vector<std::string> balances = {"Total Liquid Assets", "Total Other Assets"};
            // A summary says nothing of single debts.
            if (detail != ReportDetailLevel::Summary) balances.emplace_back("Total Liabilities");
            CheckSums(kBalanceSheet, detail, balances);
            CheckSums(kCashFlowStatement, detail, {"Total Cash Inflow", "Total Cash Outflow"});
            for (const int report : {kIncomeStatement, kBalanceSheet, kCashFlowStatement,
                                     kSupportingSchedule, kFinancialSummary}) {
                CheckGroups(report, detail);
            }
        }
        CheckIncomeInPercent();
        return complaints_;
    }

    // What a data set has in a group is told apart by its captions, given that each set has a name
    // of its own.
    std::string EqualCaptions() {
        std::string found;
        for (int report = kIncomeStatement; report <= kSupportingSchedule; ++report) {
            std::set<std::string> group;
            for (const PrintedRow& row : Rows(report, ReportDetailLevel::Detailed)) {
                if (row.Values.empty()) group.clear();
                if (row.Values.empty() || row.Caption == "Total") continue;
                if (!group.insert(row.Caption).second) {
                    found += std::to_string(report) + ": " + row.Caption + "\n";
                }
            }
        }
        return found;
    }

  private:
    std::vector<PrintedRow> Rows(int report, ReportDetailLevel detail) {
        return PrintedRows(plan_, computation_.Results(),
                           {ReportKind::FinancialProfile, report, detail});
    }

    // Each total is the same computed amount, wherever it is printed.
    void CheckStatedTotals() {
        constexpr ReportDetailLevel summary = ReportDetailLevel::Summary;
        const std::vector<int> incomeTax{Line::FederalIncomeTax, -Line::SelfEmploymentTax};
        const struct {
            const char* Caption;
            std::vector<int> Lines;  // with a minus sign: less that line
            std::vector<int> Reports;
            ReportDetailLevel Detail = ReportDetailLevel::Detailed;
        } totals[] = {
            {"Adjusted Gross Income", {Line::AdjustedGrossIncome}, {1, 5}},
            {"Taxable Income", {Line::TaxableIncome}, {1, 5}},
            {"Federal Income Tax", incomeTax, {1, 5}},
            {"Social Security Tax", {Line::PayrollTax, Line::SelfEmploymentTax}, {1}},
            {"Net Worth", {Line::NetWorth}, {2, 5}},
            {"Total Assets", {Line::TotalAssets}, {2, 5}},
            {"Total Cash Available", {Line::TotalCashAvailable}, {3, 5}},
            {"Ending Cash Balance", {Line::EndingCashBalance}, {3, 5}},
            {"Cash On Hand", {Line::EndingCashBalance}, {2}},
            {"Adjusted Gross Income", {Line::AdjustedGrossIncome}, {1, 5}, summary},
            {"Federal Income Tax", incomeTax, {1, 4, 5}, summary},
            {"Net Worth", {Line::NetWorth}, {2, 5}, summary},
            {"Ending Cash Balance", {Line::EndingCashBalance}, {3, 5}, summary},
        };
        for (const auto& [caption, lines, reports, detail] : totals) {
            for (const int report : reports) {
                const auto rows = Rows(report, detail);
                const auto found = std::ranges::find_if(rows, [&](const PrintedRow& row) {
                    return row.Caption == caption && !row.Values.empty();
                });
                for (int year = 1; year <= Years(); ++year) {
                    const auto column = static_cast<std::size_t>(year - 1);
                    const double printed = found == rows.end() ? 0 : found->Values.at(column);
                    double amount = 0;
                    for (const int line : lines) {
                        amount += (line < 0 ? -1 : 1) * plan_.GetLineValue(std::abs(line), year);
                    }
                    Compare(report, caption, year, printed, amount, 0.51);
                }
            }
        }
    }

    // The rows above a total, sums of groups aside, add up to it.
    void CheckSums(int report, ReportDetailLevel detail, const std::vector<std::string>& totals) {
        std::vector<std::string> between = {"Total", "Total Assets", "Total Cash Available",
                                            "Beginning Cash", "Net Worth"};
        // A summary has one row for all of them.
        if (detail != ReportDetailLevel::Summary) between.emplace_back("Living Expenses");
        // Balances are rounded line by line before they are added up.
        const int linesOfRow = detail == ReportDetailLevel::Summary ? 5 : 1;
        std::vector<double> sums(static_cast<std::size_t>(Years()));
        int added = 0;
        for (const PrintedRow& row : Rows(report, detail)) {
            if (row.Values.empty() || std::ranges::count(between, row.Caption) > 0) continue;
            if (row.Caption == "Taxable Income") {  // what stands above it takes off and adds
                std::ranges::fill(sums, 0.0);
                added = 0;
                continue;
            }
            const bool total = std::ranges::count(totals, row.Caption) > 0;
            for (std::size_t i = 0; i < sums.size(); ++i) {
                if (!total) {
                    sums[i] += row.Values.at(i);
                } else {
                    Compare(report, row.Caption, static_cast<int>(i) + 1, sums[i], row.Values[i],
                            1 + 0.5 * added * linesOfRow);
                }
            }
            added = total ? 0 : added + 1;
            if (total) std::ranges::fill(sums, 0.0);
        }
    }

    // The rows of a group come to its own total.
    void CheckGroups(int report, ReportDetailLevel detail) {
        constexpr int kLinesOfRow = 5;
        std::vector<double> sums(static_cast<std::size_t>(Years()));
        int added = 0;
        std::string group;
        for (const PrintedRow& row : Rows(report, detail)) {
            const bool total = row.Caption == "Total" && added > 0;
            for (std::size_t i = 0; i < row.Values.size(); ++i) {
                if (!total) {
                    sums[i] += row.Values[i];
                } else {
                    Compare(report, group + ", Total", static_cast<int>(i) + 1, sums[i],
                            row.Values[i], 1 + 0.5 * added * kLinesOfRow);
                }
            }
            ++added;
            if (!row.Values.empty() && !total) continue;
            if (!row.Caption.empty()) group = row.Caption;
            std::ranges::fill(sums, 0.0);
            added = 0;
        }
    }

    // The page that shows the income of one year with its shares, each year in another level.
    void CheckIncomeInPercent() {
        const std::string chosen = plan_.PlanStrings[PlanString::ReportYear];
        for (int year = 1; year <= Years(); ++year) {
            const auto detail = static_cast<ReportDetailLevel>(year % 3);
            plan_.PlanStrings[PlanString::ReportYear] = std::to_string(plan_.CalendarYear(year));
            const auto report =
                ReportTextOf(plan_, computation_.Results(),
                             {ReportKind::Ownership, OwnershipReport::Income, detail});
            double sum = 0;
            int added = 0;
            for (const std::string& row : report.value().Rows) {
                const std::vector<std::string> cells = Split(row, TabChar);
                if (cells.size() <= AssetColumns - 1) continue;
                if (cells[0] == "Adj Gross Income") {
                    Compare(kIncomeStatement, "income in percent", year, sum,
                            PrintedValue(cells[1]), 2 + added);
                    break;
                }
                sum += PrintedValue(cells[1]);
                ++added;
            }
        }
        plan_.PlanStrings[PlanString::ReportYear] = chosen;
    }

    void Compare(int report, const std::string& caption, int year, double printed, double expected,
                 double tolerance) {
        constexpr double kWidest = 5e7;  // a row of such a sum may be printed in thousands
        if (std::abs(expected) > kWidest) tolerance *= 1000;
        if (std::abs(printed - expected) <= tolerance) return;
        complaints_ += "report " + std::to_string(report) + ", " + caption + " in " +
                       std::to_string(plan_.CalendarYear(year)) + ": " + std::to_string(printed) +
                       ", not " + std::to_string(expected) + "\n";
    }

    int Years() const { return plan_.ComputedYears(); }

    Plan& plan_;
    Computation& computation_;
    std::string complaints_;
};

TEST(ReportTotals, AgreeForTheSampleHousehold) {
    TestStation home;
    Plan plan(home);
    MakeSampleHousehold(plan);
    Computation computation(plan);
    for (const int profile : {Profile::CommonData, Profile::ClientDeath}) {
        computation.SelectAlternative(profile);
        EXPECT_EQ(ReportCheck(plan, computation).Complaints(), "") << "profile " << profile;
    }
}

TEST(ReportTotals, AgreeInEveryScenario) {
    for (const char* household :
         {"every-kind", "business-owner", "wealthy-couple", "widow-with-grandchild"}) {
        TestStation home;
        Plan plan(home);
        EnterHousehold(plan, ReadTestFile(std::string("households/") + household + ".tsv"));
        Computation computation(plan);
        for (int profile = Profile::CommonData; profile < Profile::Count; ++profile) {
            if (!computation.SelectAlternative(profile)) continue;
            ReportCheck check(plan, computation);
            EXPECT_EQ(check.Complaints(), "") << household << ", profile " << profile;
            EXPECT_EQ(check.EqualCaptions(), "") << household << ", profile " << profile;
        }
    }
}

TEST(ReportTotals, AgreeForHouseholdsOfAllKinds) {
    for (std::uint64_t seed = 1; seed <= 40; ++seed) {
        const GeneratedHousehold household = HouseholdGenerator(seed).Make();
        ComputedPlan plan(household.Sets, household.FirstYear, household.Years);
        EXPECT_EQ(ReportCheck(plan.Household, plan.Results).Complaints(), "") << "seed " << seed;
    }
}

// Totals are computed amounts: a row that is gone from a report shows when one entry is all there
// is on it.
TEST(ReportTotals, CountEachKindOfCash) {
    const TestStation home;
    for (int line = 0; line < InputLineCount; ++line) {
        const SetType& type = home.Tables.SetTypes[static_cast<std::size_t>(line)];
        if (!type.IsCashReceived() && !type.IsCashPaid()) continue;
        if (type.ConsolidationClass() == ConsolidationClass::LumpSum)
            continue;  // begins with a year
        ComputedPlan plan(Couple + "76|Job\n|76|Wages in 2017|300000\n", 2017, 2);
        InputForm form(plan.Household, line);
        form.TypeText("54321");
        ASSERT_TRUE(form.Enter() && form.Close());
        plan.Results.Recalculate();
        EXPECT_EQ(plan.At(line, 1), 54321);
        EXPECT_EQ(ReportCheck(plan.Household, plan.Results).Complaints(), "") << "line " << line;
    }
}

TEST(ReportTotals, CountPreferencesOfTheMinimumTaxOnce) {
    ComputedPlan plan(Couple +
                          "76|Job\n|76|Wages in 2017|300000\n222|Exclusions\n"
                          "|222|Amount in 2017|50000\n220|Preferences\n|220|Amount in 2017|7000\n",
                      2017, 2);
    const auto rows = PrintedRows(plan.Household, plan.Results.Results(),
                                  {ReportKind::FinancialProfile, kSupportingSchedule});
    const auto shown = [&](const char* caption) {
        const auto row = std::ranges::find(rows, caption, &PrintedRow::Caption);
        return row == rows.end() ? 0 : row->Values.front();
    };
    EXPECT_EQ(shown("Exclusions") + shown("Preferences"), 57000);
    EXPECT_NEAR(shown("Income To Start From") + 57000 - shown("Exemption"), shown("Income Taxed"),
                2);
}

// Who files no return still has the taxes that the planner enters.
TEST(ReportTotals, AgreeWithoutATaxReturn) {
    ComputedPlan plan(
        "13|Tax Filing Status\n|13|Filing Status for 2017|N\n|24|Client's Date of Birth|1950\n"
        "82|Lump Sum\n|82|Year of the Distribution|2018\n|82|Taxable Amount|90000\n"
        "208|Other Federal Tax\n|208|Tax in 2017|700\n",
        2017, 4);
    EXPECT_EQ(plan.At(Line::FederalIncomeTax, 2), 700);
    EXPECT_EQ(ReportCheck(plan.Household, plan.Results).Complaints(), "");
}

}  // namespace
}  // namespace zintra
