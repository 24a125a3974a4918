#include <gmock/gmock.h>

#include "entry/evaluation.h"
#include "tests/consolidation/consolidated_plan.h"

namespace zintra {
namespace {

using testing::ElementsAre;

// Amounts of the first three years, worked out by hand: deposits D and withdrawals G earn
// half a year's rate r, the balance brought forward B a whole one. Earnings and withdrawals are
// rounded to whole amounts.
struct AccountCase {
    const char* Name;
    const char* Set;
    std::array<double, 3> Balance;  // line 302 and those after it, by set type
    std::array<double, 3> Paid;     // taxable interest received
    std::array<double, 3> Kept;     // taxable interest left in the account
    std::array<double, 3> Withdrawn;
};

const AccountCase kAccountCases[] = {
    {"Interest stays in a bank account",
     "26|Savings\n"
     "|26|Balance at Start of Plan|1000\n|26|Rate of Return for 2020|10\n",
     {1100, 1210, 1331},
     {},
     {100, 110, 121},
     {}},
    // (1000 - 400) / 2 x 4 % + 10000 x 4 % = 412; then 11012: 12 + 440.48
    {"Flows earn half a year",
     "26|Savings\n"
     "|26|Balance at Start of Plan|10000\n|26|Rate of Return for 2020|4\n"
     "|157|Deposits in 2020|1000\n|288|Withdrawal in 2020|400\n",
     {11012, 12064, 13159},
     {},
     {412, 452, 495},
     {400, 400, 400}},
    // 28: a fund pays its earnings out unless the planner keeps them in it
    {"A fund pays its earnings out",
     "28|Money Fund\n"
     "|28|Balance at Start of Plan|1000\n|28|Rate of Return for 2020|10\n",
     {1000, 1000, 1000},
     {100, 100, 100},
     {},
     {}},
    {"Education savings grow untaxed",
     "27|College\n"
     "|27|Balance at Start of Plan|1000\n|27|Rate of Return for 2020|10\n",
     {1100, 1210, 1331},
     {},
     {},
     {}},
    {"A 529 plan can hold shares, and lose",
     "27|College\n"
     "|27|Balance at Start of Plan|1000\n|27|Rate of Return for 2020|-20\n"
     "|27|Rate of Return for 2021|10\n",
     {800, 880, 968},
     {},
     {},
     {}},
    // (1.1 x 1000) / 1.05 = 1047.62 empties the account; the half year's earnings go with it
    {"A withdrawal takes no more than there is",
     "26|Savings\n"
     "|26|Balance at Start of Plan|1000\n|26|Rate of Return for 2020|10\n"
     "|288|Withdrawal in 2020|5000\n",
     {0, 0, 0},
     {},
     {48, 0, 0},
     {1048, 0, 0}},
    {"Entered earnings replace the computed ones",
     "26|Savings\n"
     "|26|Balance at Start of Plan|1000\n|26|Rate of Return for 2020|10\n"
     "|266|Earnings in 2020|$33.5\n",
     {1033.5, 1136.5, 1250.5},
     {},
     {33.5, 103, 114},
     {}},
    {"An entered loss ends at zero",
     "26|Savings\n"
     "|26|Balance at Start of Plan|1000\n"
     "|266|Earnings in 2020|$-1500\n|157|Deposits in 2021|$200\n",
     {0, 200, 200},
     {},
     {-1500, 0, 0},
     {}},
    {"A rate of minus one hundred loses the balance",
     "26|Savings\n"
     "|26|Balance at Start of Plan|1000\n|26|Rate of Return for 2021|$-100\n"
     "|157|Deposits in 2021|$300\n",
     {1000, 300, 300},
     {},
     {},
     {}}};

TEST(Accounts, AreCarriedForward) {
    for (const AccountCase& expected : kAccountCases) {
        SCOPED_TRACE(expected.Name);
        ConsolidatedPlan plan(expected.Set);
        const int setType = plan.Household.SetLine(1).SetType;
        const auto is = [](const std::array<double, 3>& years) {
            return ElementsAre(years[0], years[1], years[2]);
        };
        EXPECT_THAT(plan.Years(setType + 276, 1, 3), is(expected.Balance));
        EXPECT_THAT(plan.Years(Line::TaxableInterestCash, 1, 3), is(expected.Paid));
        EXPECT_THAT(plan.Years(Line::TaxableInterestNoncash, 1, 3), is(expected.Kept));
        EXPECT_THAT(plan.Years(Line::AccountWithdrawals, 1, 3), is(expected.Withdrawn));
        EXPECT_TRUE(plan.Planner.Shown.empty());
    }
}

TEST(Accounts, MunicipalBondsReportTheirInterestAsTheStateTaxesIt) {
    const std::string bond =
        "32|Bonds\n|32|Value at Start of Plan|1000\n|32|Rate of Return for 2020|5\n";
    ConsolidatedPlan untaxed(bond);
    EXPECT_EQ(untaxed.Household.GetLineValue(Line::TaxFreeInterestCash, 1), 50);
    ConsolidatedPlan taxed(bond +
                           "|300|Taxed by the State (1=Yes)|1\n|300|Earnings Kept (Code)|1\n");
    EXPECT_EQ(taxed.Household.GetLineValue(Line::FederalTaxFreeInterestNoncash, 1), 50);
}

TEST(Accounts, DeathPaysOffARunningLoan) {
    ConsolidatedPlan plan(
        "66|Credit Line\n"
        "|66|Balance at Start of Plan|8000\n|66|Interest Rate for 2020|10\n"
        "|155|Received in 2022|$500\n|300|Owner (Code)|8\n");
    EXPECT_THAT(plan.Years(Line::PersonalLoanBalance, 1, 4), ElementsAre(8000, 8000, 8500, 8500));

    plan.SwitchTo(Profile::ClientDeath, {3, 3, 11, 11});
    EXPECT_THAT(plan.Years(Line::PersonalLoanBalance, 1, 4), ElementsAre(8000, 8000, 0, 0));
    EXPECT_THAT(plan.Years(Line::LoanPrincipalPaid, 1, 4), ElementsAre(0, 0, 8500, 0));
    EXPECT_THAT(plan.Years(Line::PersonalInterestExpense, 1, 4), ElementsAre(800, 800, 400, 0));

    plan.SwitchTo(Profile::SpouseDeath, {11, 11, 3, 3});
    EXPECT_EQ(plan.Household.GetLineValue(Line::PersonalLoanBalance, 10), 8500);
}

// Cash management asks for money after taxes: what a withdrawal in the middle of the year loses
// in paid earnings is taken in addition. 500 / (1 - 10 % / 2) = 526.3
TEST(Accounts, CashManagementWithdraws) {
    ConsolidatedPlan plan(
        "28|Money Fund\n|28|Balance at Start of Plan|1000\n|28|Rate of Return for 2020|10\n");
    LoadedSet fund = plan.Opened(Line::MoneyMarketFunds);
    ConsolidationRun run(plan.Household);
    SetWork work = PrepareWork(run, fund);
    work.CashYear = 2;
    work.CashNeeded = 500;
    ConsolidateAmountSet(work);
    EXPECT_NEAR(work.Result(19, 2), 526.3158, 1e-4);
    EXPECT_EQ(work.Result(5, 2), 526);
    EXPECT_EQ(work.Result(0, 2), 474);
    EXPECT_EQ(work.Result(1, 2), 74);

    work.CashNeeded = 5000;  // no more than is left
    ConsolidateAmountSet(work);
    EXPECT_EQ(work.Result(19, 2), 1000);
    EXPECT_EQ(work.Result(0, 2), 0);
}

}  // namespace
}  // namespace zintra
