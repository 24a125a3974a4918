#include "engine/plan_parameters.h"

#include <gtest/gtest.h>

#include "tests/support/test_station.h"

namespace zintra {
namespace {

struct PlanParametersTest : testing::Test {
    void Store(const std::vector<ParameterEntry>& entries) {
        EXPECT_EQ(StoreParameters(Household, Results, entries).Problem, "");
    }

    TestStation Work;
    Plan Household{Work};
    Computation Results{Household};
};

// The plan lasts as long as the last of both lives, also for a couple that marries later.
TEST_F(PlanParametersTest, LengthFollowsTheCouple) {
    Store({{Line::TaxFilingStatus, 1, "S"},
           {Line::PersonalDates, 0, "1950"},
           {Line::PersonalDates, 1, "1955"},
           {Line::PersonalDates, 4, "85"},
           {Line::PersonalDates, 5, "95"}});
    EXPECT_EQ(Household.PlanYears(), 1950 + 85 - 2017 + 1);
    Store({{Line::TaxFilingStatus, 3, "J"}});
    EXPECT_EQ(Household.PlanYears(), 1955 + 95 - 2017 + 1);
}

TEST_F(PlanParametersTest, CashManagementLeavesWhatThePlannerEntered) {
    Store({{Line::TaxFilingStatus, 1, "J"}});
    AddCashManagement(Household, "3.5");
    EXPECT_EQ(ReadParameter(Household, Line::ExcessCashFund, 1), "3.5");
    EXPECT_EQ(ReadParameter(Household, Line::Characteristics, 0), "2");
    EXPECT_EQ(Household.GetLineValue(Line::CashOnHand, 5), 1000);

    Store({{Line::Characteristics, 0, "1"}});
    AddCashManagement(Household, "8");
    EXPECT_EQ(ReadParameter(Household, Line::ExcessCashFund, 1), "3.5");
    EXPECT_EQ(ReadParameter(Household, Line::Characteristics, 0), "1");
    EXPECT_EQ(Household.SetDirectory(Line::ExcessCashFund).Count, 1);
}

}  // namespace
}  // namespace zintra
