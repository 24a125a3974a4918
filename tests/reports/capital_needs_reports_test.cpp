#include <gtest/gtest.h>

#include "tests/engine/computed_plan.h"
#include "tests/reports/expected_text.h"
#include "tests/reports/printed_report.h"
#include "tests/support/sample_household.h"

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

}  // namespace
}  // namespace zintra
