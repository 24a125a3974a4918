// Other retirement plans and deferred compensation, whose amounts are entered by year.
#include <gmock/gmock.h>

#include "entry/evaluation.h"
#include "tests/consolidation/consolidated_plan.h"

namespace zintra {
namespace {

using testing::Each;
using testing::ElementsAre;

// --- Other retirement plans -------------------------------------------------------------------

// 1,000 are paid in on 1 January and grow to 1,100; 550 are withdrawn, 110 more from a plan for
// education.
TEST(OtherPlan, PaysOutByItsKind) {
    struct Case {
        int Kind;
        double Balance;
        double Untaxed;
        double Taxable;
        double Basis;  // of education all that was paid in
    };
    const Case cases[] = {{0, 550, 300, 250, 300}, {1, 440, 0, 0, 400},    {2, 440, 660, 0, 400},
                          {3, 0, 0, 0, 0},         {11, 440, 660, 0, 400}, {281, 440, 660, 0, 400}};
    for (const Case& c : cases) {
        SCOPED_TRACE("kind " + std::to_string(c.Kind));
        ConsolidatedPlan plan(
            "56|Plan\n|56|Growth Rate for 2020|10\n|276|Contributions in 2020|$100\n"
            "|282|Contributions in 2020|$200\n|192|Contributions in 2020|$300\n"
            "|159|Contributions in 2020|$400\n|288|Withdrawal in 2020|$550\n"
            "|190|Withdrawal in 2020|$110\n|300|Kind of Plan (Code)|" +
            std::to_string(c.Kind) + "\n");
        const auto value = [&](int line) { return plan.Household.GetLineValue(line, 1); };
        EXPECT_EQ(value(Line::OtherRetirementPlanBalance), c.Balance);
        EXPECT_EQ(value(Line::UntaxedRetirementWithdrawals), c.Untaxed);
        EXPECT_EQ(value(Line::ClientPensionIncome), c.Taxable);
        EXPECT_EQ(value(Line::Basis), c.Basis);
        EXPECT_EQ(value(Line::ClientNoncashPay), 200);
        EXPECT_EQ(value(Line::ClientRetirementContributions), 300);
    }
}

TEST(OtherPlan, EndsItsContributionsWithTheEarnings) {
    ConsolidatedPlan plan("56|Plan\n|276|Contributions in 2020|1000\n|300|Owner (Code)|8\n");
    const auto balance = [&] { return plan.Years(Line::OtherRetirementPlanBalance, 1, 4); };
    EXPECT_THAT(balance(), ElementsAre(1000, 2000, 3000, 4000));
    plan.SwitchTo(Profile::ClientDisability, {3, 11, 11, 11});
    EXPECT_THAT(balance(), ElementsAre(1000, 2000, 2000, 2000));
}

TEST(OtherPlan, NamesTheSetOfAWrongKind) {
    ConsolidatedPlan plan(
        "56|Odd Kind\n|56|Balance at Start of Plan|700\n|300|Kind of Plan (Code)|12\n");
    ConsolidationRun run(plan.Household);
    run.ReconsolidateAllSets();
    run.ShowNotices();
    EXPECT_TRUE(plan.Planner.Said("Odd Kind\r\nThere is no kind of plan 12"));
    EXPECT_THAT(plan.Years(Line::OtherRetirementPlanBalance, 1, 10), Each(700));
}

// --- Deferred compensation --------------------------------------------------------------------

TEST(DeferredCompensation, IsCarriedForwardByYear) {
    ConsolidatedPlan plan(
        "57|Funded\n|57|Balance at Start of Plan|1000\n|57|Growth Rate for 2020|10\n"
        "|276|Contributions in 2020|$500\n|159|Contributions in 2020|$500\n"
        "|79|Pension in 2021|$420\n"
        "58|Owed\n|58|Growth Rate for 2020|10\n|276|Contributions in 2021|$100\n"
        "|86|Pension in 2022|$121\n");
    EXPECT_THAT(plan.Years(Line::FundedDeferredCompensationBalance, 1, 3),
                ElementsAre(2200, 2000, 2200));
    const std::vector<double> owed = plan.Years(Line::DeferredCompensationBalance, 1, 3);
    EXPECT_NEAR(owed[1], 110, 1e-9);
    EXPECT_NEAR(owed[2], 0, 1e-9);
}

TEST(DeferredCompensation, PaysItsLumpSumToTheOwner) {
    ConsolidatedPlan plan(
        "57|Funded\n|57|Balance at Start of Plan|1000\n|281|Gain in 2020|$400\n"
        "|281|Gain in 2022|$900\n|300|Owner (Code)|1\n");
    EXPECT_THAT(plan.Years(Line::FundedDeferredCompensationBalance, 1, 3),
                ElementsAre(600, 600, 0));
    EXPECT_THAT(plan.Years(Line::SpousePensionIncome, 1, 3), ElementsAre(400, 0, 600));
    ConsolidationRun(plan.Household).ReconsolidateAllSets();
    EXPECT_THAT(plan.Years(Line::SpousePensionIncome, 1, 3), ElementsAre(400, 0, 600));
}

// A list of payouts without an account is nothing to warn of.
TEST(DeferredCompensation, PaysNoMoreThanTheAccountHolds) {
    ConsolidatedPlan plan(
        "58|Pension\n|79|Pension in 2020|9000\n"
        "58|Savings\n|58|Balance at Start of Plan|1500\n|79|Pension in 2021|1000\n");
    ConsolidationRun run(plan.Household);
    run.ReconsolidateAllSets();
    run.ShowNotices();
    ASSERT_EQ(plan.Planner.Shown.size(), 1);
    EXPECT_TRUE(plan.Planner.Said("Savings\r\nIn 2022 the payouts are 500 more"));
    run.ReconsolidateAllSets();
    run.ShowNotices();
    EXPECT_EQ(plan.Planner.Shown.size(), 1) << "the next computation has nothing new to say";
    EXPECT_THAT(plan.Years(Line::DeferredCompensationBalance, 1, 4), ElementsAre(1500, 500, 0, 0));
    EXPECT_THAT(plan.Years(Line::ClientDeferredPay, 1, 5),
                ElementsAre(9000, 10000, 9500, 9000, 9000));

    // Once there is more money, all that was entered is paid.
    LoadedSet savings = plan.Opened(Line::DeferredCompensation, 2);
    ASSERT_TRUE(EnterItemText(savings, 0, 0, "3500").Accepted);
    ConsolidateEditedSet(savings, "Savings");
    EXPECT_THAT(plan.Years(Line::ClientDeferredPay, 1, 5),
                ElementsAre(9000, 10000, 10000, 10000, 9500));
}

}  // namespace
}  // namespace zintra
