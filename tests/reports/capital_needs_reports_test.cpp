#include <gmock/gmock.h>

#include <algorithm>
#include <regex>

#include "tests/engine/computed_plan.h"
#include "tests/engine/generated_household.h"
#include "tests/reports/expected_text.h"
#include "tests/reports/printed_report.h"

namespace zintra {
namespace {

std::string AllReports(Plan& plan, Computation& computation) {
    std::string text;
    for (int number = 11; number <= 14; ++number) {
        const auto report =
            ReportTextOf(plan, computation.Results(), {ReportKind::CapitalNeeds, number});
        if (report) text += ReadableText(*report) + "\n";
    }
    return text;
}

// A couple that falls short: each profile has another recommendation.
TEST(CapitalNeedsReports, TellWhatClosesTheGap) {
    ComputedPlan plan(
        "2|Names\n|2|Common Last Name|Baker\n|3|Client Name|Anna\n|4|Spouse Name|Tom\n" + Couple +
            "239|Misc Planning Info\n|239|Discount Rate|4\n|239|Emergency Reserve|10000\n"
            "76|Job\n|76|Wages in 2017|90000\n|76|Wages in 2026|0\n"
            "83|Job\n|83|Wages in 2017|30000\n|83|Wages in 2028|0\n"
            "26|Savings\n|26|Rate of Return for 2017|3\n|26|Balance at Start of Plan|50000\n"
            "180|Cash\n|180|Cash to Keep in 2017|5000\n163|Food\n|163|Expenses in 2017|52000\n",
        2017, 30);
    std::string text;
    for (const int profile :
         {Profile::CommonData, Profile::ClientDeath, Profile::ClientDisability}) {
        ASSERT_TRUE(plan.Results.SelectAlternative(profile));
        text += AllReports(plan.Household, plan.Results);
    }
    EXPECT_EQ(DifferingLines("capital-needs.txt", text), "");
}

std::string PageOf(ComputedPlan& plan, int report) {
    plan.Household.ReportOptions[3] = "No";      // no page breaks
    plan.Planner.Answers.assign(2, Answer::Ok);  // about plans that are too short
    const auto text =
        ReportTextOf(plan.Household, plan.Results.Results(), {ReportKind::CapitalNeeds, report});
    return text ? ReadableText(*text) : "";
}

// Also where the roundings of what they are made of add up to a dollar more or less.
TEST(CapitalNeedsReports, GiveTheSameShortfallOnAllPages) {
    int compared = 0;
    for (std::uint64_t seed = 1; seed <= 60; ++seed) {
        const GeneratedHousehold household = HouseholdGenerator(seed).Make();
        ComputedPlan plan(household.Sets, household.FirstYear, household.Years);
        plan.Results.SelectAlternative(static_cast<int>(seed) % Profile::Count);
        const std::string independence = PageOf(plan, 11);
        std::smatch lack;
        if (!std::regex_search(independence, lack, std::regex("in (\\d+) you lack ([\\d,]+)")))
            continue;
        const std::string needs = PageOf(plan, 12);
        // The other page ends with the year that decides, which can be an earlier one.
        if (needs.find(" to " + lack.str(1) + ", the year that decides") == needs.npos) continue;
        ++compared;
        EXPECT_THAT(needs, testing::ContainsRegex("Capital still needed +" + lack.str(2) + " "))
            << seed;
    }
    EXPECT_GT(compared, 10);
}

// What is saved for retirement comes too late for college.
TEST(CapitalNeedsReports, TellFromWhenAmountsCloseTheGap) {
    ComputedPlan plan(Couple +
                          "76|Job\n|76|Wages in 2017|90000\n|76|Wages in 2026|0\n"
                          "163|Food\n|163|Expenses in 2017|30000\n"
                          "162|College\n|162|Expenses in 2018|90000\n|162|Expenses in 2020|0\n",
                      2017, 20);
    for (const int report : {11, 13, 14}) {
        EXPECT_THAT(PageOf(plan, report), testing::HasSubstr("for a while: in 2019 you lack "));
    }
}

// Disability insurance replaces pay alone.
TEST(CapitalNeedsReports, DontAdviseTheRetiredToInsureTheirPay) {
    ComputedPlan plan(
        "13|Tax Filing Status\n|13|Filing Status for 2017|S\n|24|Client's Date of Birth|1949\n"
        "163|Food\n|163|Expenses in 2017|30000\n");
    plan.Results.SelectAlternative(Profile::ClientDisability);
    EXPECT_THAT(PageOf(plan, 13), testing::HasSubstr("OR ADD TO YOUR INCOME"));
    for (const int report : {13, 14}) {
        EXPECT_THAT(PageOf(plan, report), testing::Not(testing::ContainsRegex("I(nsure|NSURE)")));
    }
}

// The client stops working six years before he retires.
TEST(CapitalNeedsReports, CompareWithTheLastWagesThatThereAre) {
    ComputedPlan plan(Couple +
                      "76|Job\n|76|Wages in 2017|60000\n|76|Wages in 2020|80000\n"
                      "|76|Wages in 2021|0\n");
    EXPECT_THAT(PageOf(plan, 11), testing::ContainsRegex("50.0% of last wages +40,000"));
}

// The common data pay wages as they are entered, and capital that lasts by them may mislead.
TEST(CapitalNeedsReports, NameWagesBeyondRetirement) {
    ComputedPlan plan(Couple +
                          "76|Job\n|76|Wages in 2017|90000\n"
                          "83|Job\n|83|Wages in 2017|30000\n|83|Wages in 2028|0\n",
                      2017, 30);
    const std::string counted = "This counts on Client's wages until 2046, beyond retirement.";
    for (const int report : {11, 13, 14}) {
        const std::string page = PageOf(plan, report);
        EXPECT_THAT(page, testing::HasSubstr(counted));
        EXPECT_THAT(page, testing::Not(testing::HasSubstr("Spouse's wages until")));
    }
    ASSERT_TRUE(plan.Results.SelectAlternative(Profile::Retirement));
    EXPECT_THAT(PageOf(plan, 11), testing::Not(testing::HasSubstr("This counts on")));
}

TEST(CapitalNeedsReports, TellWhoIsRetired) {
    ComputedPlan plan(
        "13|Tax Filing Status\n|13|Filing Status for 2017|J\n"
        "|24|Client's Date of Birth|1940\n|24|Spouse's Date of Birth|1960\n"
        "|24|Client Retirement Age|66\n|24|Spouse Retirement Age|65\n",
        2017, 10);
    const std::string page = PageOf(plan, 11);
    EXPECT_THAT(page, testing::ContainsRegex("Retirement age +is retired +65"));
    EXPECT_THAT(page, testing::ContainsRegex("Retirement year +- +2025"));
}

// Benefits that the planner has entered replace the estimate from full retirement age on. Who has
// them from the first year may have had them before.
TEST(CapitalNeedsReports, TellWhenEnteredBenefitsBegin) {
    ComputedPlan plan(
        Couple +
            "106|His\n|106|Benefits in 2017|0\n|106|Benefits in 2024|42000\n|300|Owner (Code)|8\n"
            "106|Hers\n|106|Benefits in 2017|9000\n|300|Owner (Code)|1\n",
        2017, 20);
    EXPECT_THAT(PageOf(plan, 11),
                testing::ContainsRegex("Social Security begins at age +64.0 +67.0"));
}

TEST(CapitalNeedsReports, AskOnceWhenThePlanIsTooShort) {
    ComputedPlan plan(Couple, 2017, 10);
    const auto print = [&] {
        return ReportTextOf(plan.Household, plan.Results.Results(), {ReportKind::CapitalNeeds, 11});
    };
    EXPECT_TRUE(print()) << "the base plan is as long as it is";
    ASSERT_TRUE(plan.Results.SelectAlternative(Profile::Retirement));
    plan.Planner.Shown.clear();
    plan.Planner.Answers = {Answer::Cancel, Answer::Ok};
    EXPECT_THROW(print(), RuntimeError);
    EXPECT_TRUE(print());
    EXPECT_TRUE(print());
    EXPECT_EQ(plan.Planner.Shown.size(), 2U);
    EXPECT_TRUE(plan.Planner.Said("This plan is structured to span 10 years."));
}

// --- Sums ----------------------------------------------------------------------------------------

// Below a rule stands the sum of the rows from the last heading on.
class SumCheck {
  public:
    std::string Complaints(const ReportText& report) {
        complaints_.clear();
        for (const RowFormatTag& tag : report.ReportRowFormats) {
            if (tag.Tag == RowTag::RuleBelow) Check(report, tag.Row);
        }
        return complaints_;
    }
    int Sums() const { return sums_; }

  private:
    static bool IsHeading(const ReportText& report, int row) {
        return std::ranges::any_of(report.ReportRowFormats, [&](const RowFormatTag& tag) {
            return tag.Row == row && tag.Tag == RowTag::ColumnHeading;
        });
    }
    static std::vector<std::string> Cells(const ReportText& report, int row) {
        return Split(report.Rows.at(static_cast<std::size_t>(row - 1)), TabChar);
    }

    void Check(const ReportText& report, int lastPart) {
        const std::vector<std::string> total = Cells(report, lastPart + 1);
        std::vector<double> sums(total.size());
        for (int row = lastPart; row > 0 && !IsHeading(report, row); --row) {
            const std::vector<std::string> part = Cells(report, row);
            for (std::size_t i = 1; i < std::min(part.size(), sums.size()); ++i) {
                sums[i] += PrintedValue(part[i]);
            }
        }
        for (std::size_t i = 1; i < total.size(); ++i) {
            if (total[i].empty()) continue;
            ++sums_;
            if (PrintedValue(total[i]) == sums[i]) continue;
            complaints_ += total[0] + ", column " + std::to_string(i) + ": " + total[i] +
                           " isn't " + std::to_string(sums[i]) + "\n";
        }
    }

    std::string complaints_;
    int sums_ = 0;
};

TEST(CapitalNeedsReports, PrintTheSumsOfThePrintedFigures) {
    constexpr int kCriticalPeriod = 12;
    constexpr int kRecommendation = 14;
    SumCheck check;
    for (std::uint64_t seed = 1; seed <= 24; ++seed) {
        const GeneratedHousehold household = HouseholdGenerator(seed).Make();
        ComputedPlan plan(household.Sets, household.FirstYear, household.Years);
        plan.Household.ReportOptions[3] = "No";  // no page breaks
        plan.Results.SelectAlternative(static_cast<int>(seed) % Profile::Count);
        plan.Planner.Answers.assign(2, Answer::Ok);  // about plans that are too short
        for (const int report : {kCriticalPeriod, kRecommendation}) {
            const auto text = ReportTextOf(plan.Household, plan.Results.Results(),
                                           {ReportKind::CapitalNeeds, report});
            ASSERT_TRUE(text);
            EXPECT_EQ(check.Complaints(*text), "") << "seed " << seed << ", report " << report;
        }
    }
    EXPECT_GT(check.Sums(), 300);
}

}  // namespace
}  // namespace zintra
