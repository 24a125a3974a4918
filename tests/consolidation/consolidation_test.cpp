// The run over the sets of a plan: what is stored, when, and what an error leaves behind.
#include "consolidation/consolidation.h"

#include <gmock/gmock.h>

#include "consolidation/set_values.h"
#include "entry/evaluation.h"
#include "tests/consolidation/consolidated_plan.h"

namespace zintra {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;

// Tests only the Reconsolidate bit, so other flags on the same set line don't disturb the result.
bool IsFlagged(const Plan& plan, int setLine) {
    return (plan.SetLineFlags(setLine) & SetLineFlag::Reconsolidate) != 0;
}

// A plan file can hold an owner that no form takes.
struct LoanWithImpossibleOwner : ConsolidatedPlan {
    // The base constructor enters and consolidates both loans while their owner code is still 8,
    // so each has good results before the first one is damaged. SetOwner must therefore come
    // before SwitchTo, whose run over the sets then meets the bad code. The event years put the
    // end of the client's earnings and the death in year 3, and the spouse's in year 11, after the
    // ten years of the plan.
    LoanWithImpossibleOwner()
        : ConsolidatedPlan(
              "66|Credit Line\n|66|Balance at Start of Plan|8000\n|300|Owner (Code)|8\n"
              "66|Store Card\n|66|Balance at Start of Plan|500\n|300|Owner (Code)|8\n") {
        SetOwner(40000);
        Log.WriteDatedLogEntry("begun");
        SwitchTo(Profile::ClientDeath, {3, 3, 11, 11});
    }
    // Writes straight into the stored characteristics line of the first loan, past the checks of
    // entry. The second loan keeps its valid owner and serves as the control.
    void SetOwner(double code) {
        const int dsi = Household.SetLine(SetLine(Line::PersonalLoans)).Dsi;
        Household.SetSetLineValue(Household.FindCharacteristicsSetLine(dsi), 0, code);
    }
};

// One run meets a set that fails and then one that doesn't. The failing set must keep its old
// figures and its flag, and the other must still be consolidated.
TEST(Consolidation, AnErrorInOneSetKeepsItsResultsAndTheRunGoesOn) {
    LoanWithImpossibleOwner plan;
    // An assertion rather than an expectation, because the next line takes the first box by its
    // index.
    ASSERT_EQ(plan.Planner.Shown.size(), 1U);
    const RecordedMessages::Box& box = plan.Planner.Shown[0];
    EXPECT_EQ(box.Title, "Runtime Error");
    EXPECT_THAT(box.Text, HasSubstr("in Set  66 (Personal Loans: Credit Line).\r\n"
                                    "Runtime error #  6\r\n"));
    EXPECT_THAT(plan.Disk.Read(plan.Log.FilePath()), HasSubstr("Critical Error: " + box.Text));

    const int failed = plan.SetLine(Line::PersonalLoans, 1);
    const int done = plan.SetLine(Line::PersonalLoans, 2);
    EXPECT_TRUE(IsFlagged(plan.Household, failed));
    EXPECT_FALSE(IsFlagged(plan.Household, done));
    // The line adds up both loans. In years 1 and 2 that is 8000 + 500; from year 3 the second
    // loan has ended with the client's death, while the first still shows the 8000 from before the
    // failed run.
    EXPECT_THAT(plan.Years(Line::PersonalLoanBalance, 1, 4), ElementsAre(8500, 8500, 8000, 8000));

    plan.SetOwner(8);
    // The first set still carries its flag from the failed run. With a valid owner the run now
    // clears it, and the 8000 also ends in year 3, which leaves 0.
    ConsolidationRun(plan.Household).ReconsolidateSets();
    // The box counted here is still the one from the constructor, so the repeated run reported
    // nothing.
    EXPECT_EQ(plan.Planner.Shown.size(), 1U);
    EXPECT_FALSE(IsFlagged(plan.Household, failed));
    EXPECT_THAT(plan.Years(Line::PersonalLoanBalance, 1, 4), ElementsAre(8500, 8500, 0, 0));
}

TEST(Consolidation, AnErrorLosesNoEntry) {
    LoanWithImpossibleOwner plan;
    // Drops the box from the constructor, so that the count below covers only the consolidation of
    // the edited set.
    plan.Planner.Shown.clear();
    LoadedSet loan = plan.Opened(Line::PersonalLoans);
    ASSERT_TRUE(EnterItemText(loan, 0, 0, "9000").Accepted);
    ConsolidateEditedSet(loan, "Credit Line");
    EXPECT_EQ(plan.Planner.Shown.size(), 1U);
    // Both forms of the entry must outlast the error: the text that the planner typed and the
    // number read from it.
    EXPECT_EQ(GetEntryText(loan.ItemTexts[0], 0), "9000");
    EXPECT_EQ(loan.ItemValues(0, 0), 9000);
    EXPECT_TRUE(IsFlagged(plan.Household, loan.MainSetLine()));
}

// The year and month of service get their defaults before the recovery period is found impossible.
TEST(Consolidation, AnErrorLeavesTheItemsAsTheyWereEntered) {
    ConsolidatedPlan plan(
        "41|Shop\n|268|Cost of the Asset|1000\n|268|Depreciation Method (Code)|5\n"
        "|268|Election (Code)|1\n|268|Recovery Period in Years|500\n");
    EXPECT_TRUE(plan.Planner.Said("The recovery period of an asset can't be 500 years"));
    constexpr int kServiceYear = 5;
    const int asset = plan.Household.SetDirectory(Line::DepreciableAsset).First;
    EXPECT_EQ(plan.Household.GetSetLineValue(asset, 0), 1000);
    // Had the failing routine's working values been written back, the defaulted year of service
    // would stand here instead of 0.
    EXPECT_EQ(plan.Household.GetSetLineValue(asset, kServiceYear), 0);
}

TEST(Consolidation, ANewSetGetsItsNumberAndAnEmptyOneGoes) {
    ConsolidatedPlan plan("76|Salary\n|76|Wages in 2020|50000\n");
    // Read before the set is opened, so that the test can tell which number the new set should get
    // and that the counter moves on by just one.
    const int next = plan.Household.NextDsi;
    LoadedSet account(plan.Household);
    account.Open(Line::BankAccounts, 0);
    ASSERT_TRUE(EnterItemText(account, 0, 0, "1000").Accepted);
    ConsolidateEditedSet(account, "Savings");
    EXPECT_EQ(account.Dsi, next);
    EXPECT_EQ(plan.Household.NextDsi, next + 1);
    EXPECT_EQ(plan.Household.GetSetLineText(account.MainSetLine(), Line::BankAccounts, -3),
              "Savings");
    // This is the only account and no interest was entered, so the total stays at 1000 from the
    // start of the plan, year 0, through year 10.
    EXPECT_THAT(plan.Years(Line::BankAccountBalance, 0, 10), Each(1000));

    // The balance was the only entry, so clearing it leaves the set empty. Consolidating it must
    // then remove the main line, the result line and the characteristics, and take the 1000 out of
    // the totals.
    ASSERT_TRUE(EnterItemText(account, 0, 0, "").Accepted);
    ConsolidateEditedSet(account, "");
    for (const int line : {Line::BankAccounts, Line::BankAccountBalance, Line::Characteristics}) {
        EXPECT_EQ(plan.Household.FindSetLine(line, next), 0) << line;
    }
    EXPECT_THAT(plan.Years(Line::BankAccountBalance, 0, 10), Each(0));
}

TEST(Consolidation, IdentificationTextsAreOneSet) {
    ConsolidatedPlan plan("");
    LoadedSet texts(plan.Household);
    texts.Open(Line::PlanningFirm, 0);
    ASSERT_TRUE(EnterItemText(texts, 7, 0, "Sample Planning").Accepted);
    ConsolidateEditedSet(texts, "");
    const int firm = plan.Household.SetDirectory(Line::PlanningFirm).First;
    // The set was opened by the line of the planning firm, yet it is stored under the type of the
    // case title heading.
    EXPECT_EQ(plan.Household.SetLine(firm).SetType, Line::CaseTitleHeading);
}

TEST(Consolidation, BringsWhatFollowsFromTheTaxSetUpToDate) {
    ConsolidatedPlan plan("13|Tax\n|13|Filing Status for 2020|S\n");
    LoadedSet tax = plan.Opened(Line::TaxFilingStatus);
    ASSERT_TRUE(EnterItemText(tax, 0, 1, "J").Accepted);
    ASSERT_TRUE(EnterItemText(tax, 11, 2, "58").Accepted);
    ConsolidateEditedSet(tax, "Tax");
    EXPECT_EQ(plan.Household.FilingStatusText, "JOINT");
    EXPECT_EQ(plan.Household.GetLineValue(Line::PersonalDates, PersonalDate::RetirementAge), 58);
}

TEST(Consolidation, EarnedIncomeCallsForTheRetirementPlans) {
    ConsolidatedPlan plan("76|Salary\n|76|Wages in 2020|50000\n");
    int owner = 0;
    const int ira = plan.Household.CreateSetLine(Line::Ira, 90, Line::Ira, owner, 257, "IRA");
    // Set to 0 again so that both sets are created with the same owner argument, whatever the
    // first call left in it.
    owner = 0;
    const int annuity =
        plan.Household.CreateSetLine(Line::Annuities, 91, Line::Annuities, owner, 257, "Annuity");
    LoadedSet wages = plan.Opened(Line::ClientWages);
    // Consolidates this one set directly instead of running over the flagged ones, so the flag it
    // puts on the IRA is still there to be seen.
    ConsolidationRun(plan.Household).ConsolidateSet(wages, "Salary");
    EXPECT_TRUE(IsFlagged(plan.Household, ira));
    EXPECT_FALSE(IsFlagged(plan.Household, annuity));
}

// 1,000 each; half of the first goes to the second in 2021, half of that one back in 2023.
TEST(Consolidation, PlansThatRollOverIntoEachOtherSettle) {
    ConsolidatedPlan plan(
        "53|First\n|53|Balance at Start of Plan|1000\n|300|Kind of Account (Code)|12\n"
        "53|Second\n|53|Balance at Start of Plan|1000\n|300|Kind of Account (Code)|12\n");
    const int first = plan.SetLine(Line::Ira, 1);
    const int second = plan.SetLine(Line::Ira, 2);
    // The assertions inside need a lambda that returns nothing, and a failed one leaves only the
    // lambda. Each call consolidates at once, so the second call closes the circle between two
    // sets that already have results.
    const auto rollHalf = [&](int set, int receiver, const char* date) {
        LoadedSet ira = plan.Opened(Line::Ira, set);
        const std::string dsi = std::to_string(plan.Household.SetLine(receiver).Dsi);
        ASSERT_TRUE(EnterItemText(ira, 2, 7, dsi).Accepted);
        ASSERT_TRUE(EnterItemText(ira, 2, 8, "50").Accepted);
        ASSERT_TRUE(EnterItemText(ira, 2, 0, date).Accepted);
        ConsolidateEditedSet(ira, "IRA");
    };
    rollHalf(1, second, "7/1/2021");
    rollHalf(2, first, "7/1/2023");

    const auto balance = [&](int setLine, int year) {
        const int line =
            plan.Household.FindSetLine(Line::IraBalance, plan.Household.SetLine(setLine).Dsi);
        return plan.Household.GetSetLineValue(line, year);
    };
    // Year 1 is 2020. In year 2 the first plan gives up 500 of its 1000 and the second rises to
    // 1500; in year 4 half of that, 750, goes back, which makes 1250 and 750.
    for (const auto& [year, ofFirst, ofSecond] :
         {std::array{1, 1000, 1000}, std::array{2, 500, 1500}, std::array{4, 1250, 750}}) {
        EXPECT_EQ(balance(first, year), ofFirst) << year;
        EXPECT_EQ(balance(second, year), ofSecond) << year;
    }
    // A flag left on either plan would mean that the two keep calling for each other and never
    // settle.
    EXPECT_FALSE(IsFlagged(plan.Household, first));
    EXPECT_FALSE(IsFlagged(plan.Household, second));
    EXPECT_TRUE(plan.Planner.Shown.empty());
}

// --- Readings that the routines share ---------------------------------------------------------

// Section 121: 250,000 of the gain on a home are free of tax, 500,000 on a joint return.
TEST(SetValues, GainOnAHomeAboveTheExclusion) {
    // The reductions up to 2021 are 15000 + 5000, so a gain of 600000 counts as 580000: 80000
    // above the joint exclusion and 330000 above the single one. With a gain of 200000 the
    // remaining 180000 is below 250000 and nothing is taxable. The years 2019 and 2031 lie outside
    // the plan of 2020 to 2029, so those sales give 0.
    struct {
        const char* Status;
        double SaleYear;
        double Gain;
        double Taxable;
    } const sales[] = {{"J", 2021, 600000, 80000},
                       {"S", 2021, 600000, 330000},
                       {"S", 2021, 200000, 0},
                       {"S", 2019, 600000, 0},
                       {"S", 2031, 600000, 0}};
    for (const auto& sale : sales) {
        SCOPED_TRACE(sale.Gain);
        ConsolidatedPlan plan(std::string("13|Tax\n|13|Filing Status for 2020|") + sale.Status +
                              "\n");
        LoadedSet home(plan.Household);
        home.Open(Line::Residence, 0);
        ConsolidationRun run(plan.Household);
        // The work area is filled by hand and the one computation is called on it, so no other
        // step of the home's routine can affect the result.
        SetWork work = PrepareWork(run, home);
        work.Characteristic(CharacteristicsField::SaleYear) = sale.SaleYear;
        work.Item(6, 2) = sale.Gain;
        work.Item(11, 0) = 15000;  // what reduces it, up to the year of the sale
        work.Item(11, 2) = 5000;
        // Belongs to 2022, the year after the sale; if it were counted, the first case would give
        // 73000 instead of 80000.
        work.Item(11, 3) = 7000;
        ComputeSaleGainExclusion(work);
        EXPECT_EQ(work.Item(10, 2), sale.Taxable);
    }
}

}  // namespace
}  // namespace zintra
