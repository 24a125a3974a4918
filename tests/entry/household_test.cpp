#include <gtest/gtest.h>

#include "consolidation/consolidation.h"
#include "core/plan_document.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

TEST(SampleHousehold, EntersEverySet) {
    TestStation station;
    Plan plan(station);
    MakeSampleHousehold(plan);
    EXPECT_TRUE(station.Planner.Shown.empty());
    EXPECT_EQ(plan.FilingStatusText, "JOINT");
    EXPECT_EQ(plan.GetLineValue(Line::ClientWages, 1), 118000);
    EXPECT_DOUBLE_EQ(plan.GetLineValue(Line::ClientWages, 3), 118000 * 1.03 * 1.03);
    EXPECT_EQ(plan.GetLineValue(Line::ClientWages, 26), 0);
    EXPECT_EQ(plan.GetLineValue(Line::Charity50Cash, 1), 2360) << "2 % of the wages";
    EXPECT_EQ(plan.SetDirectory(Line::DependentChild).Count, 2);
}

TEST(SampleHousehold, KnowsTheInputsOfItsState) {
    TestStation station;
    Plan plan(station);
    EnterHousehold(plan,
                   "plan\t2017\t10\n"
                   "13\tTax\n\t19\tState Tax Code for 2017\t201\n"
                   "245\tNo County\n\t245\tAmount in 2017\t-1\n");
    EXPECT_EQ(plan.GetLineValue(Line::StateAdjustment3, 1), -1);
    EXPECT_EQ(plan.LineNames[Line::StateAdjustment3], "County Tax Rate");
}

// The plan that the build made from it is the same.
TEST(SampleHousehold, OpensAsAPlanFile) {
    TestStation station;
    Plan entered(station);
    MakeSampleHousehold(entered);
    ConsolidationRun(entered).ReconsolidateAllSets();
    PlanDocument document(station);
    ASSERT_TRUE(document.LoadPlanFile(std::string(ZINQV_PROGRAM_FOLDER) + "/Plans/Sample.zin"));
    EXPECT_EQ(document.PlanPath(), "") << "the program folder is only read";
    EXPECT_FALSE(
        station.Disk.FileExists(std::string(ZINQV_PROGRAM_FOLDER) + "/Plans/Sample.zin.lock"));
    Plan& plan = document.Open();
    ASSERT_EQ(plan.PlanYears(), entered.PlanYears());
    EXPECT_GT(plan.GetLineValue(Line::HomeMortgageBalance, 1), 0);
    EXPECT_EQ(plan.PlanStrings[7], "0.00") << "the station's asset categories";
    for (int line = 1; line < InputLineCount; ++line) {
        for (int year = 0; year <= plan.LastYearIndex(); ++year) {
            ASSERT_EQ(plan.GetLineValue(line, year), entered.GetLineValue(line, year))
                << "line " << line << ", year index " << year;
        }
    }
}

TEST(SampleHousehold, NamesTheLineOfAMistake) {
    TestStation station;
    Plan plan(station);
    struct Case {
        const char* Text;
        const char* Problem;
    };
    for (const auto& [text, problem] :
         {Case{"26\tChecking\n\t26\tBalance\t5", "line 2: line 26 has no row \"Balance\""},
          {"26\tChecking\n\t27\tBalance\t5", "line 2: the set has no item on line 27"},
          {"26\tChecking\n\t26\tBalance at Start of Plan\t5k", "Balance at Start of Plan: 5k"},
          {"457\tState Tax", "line 1: there are no sets of type 457"},
          {"\t26\tBalance at Start of Plan\t5", "line 1: neither a set nor an entry"}}) {
        try {
            EnterHousehold(plan, text);
            ADD_FAILURE() << text;
        } catch (const RuntimeError& error) {
            EXPECT_NE(std::string(error.what()).find(problem), std::string::npos) << error.what();
        }
    }
}

}  // namespace
}  // namespace zintra
