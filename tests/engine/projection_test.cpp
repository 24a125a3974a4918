#include <gtest/gtest.h>

#include "engine/recalc.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

TEST(Projection, ComputesEveryYearOfTheSampleHousehold) {
    TestStation station;
    Plan plan(station.Home);
    MakeSampleHousehold(plan);
    Computation computation(plan);
    computation.Recalculate();
    EXPECT_GT(plan.GetLineValue(Line::AdjustedGrossIncome, 1), 150000);
    EXPECT_GT(plan.GetLineValue(Line::AdjustedGrossIncome, plan.PlanYears()), 0);
    EXPECT_TRUE(station.Planner.Shown.empty());
}

}  // namespace
}  // namespace zintra
