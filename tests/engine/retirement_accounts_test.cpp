// Individual accounts through a projection: they follow their consolidation until the year's income
// limits what is paid in, or cash management draws on them.
#include "engine/retirement_accounts.h"

#include <gmock/gmock.h>

#include "engine/plan_reformat.h"
#include "engine/recalc.h"
#include "entry/evaluation.h"
#include "tests/consolidation/household_with_plans.h"
#include "tests/engine/computed_plan.h"
#include "tests/engine/projected_accounts.h"

namespace zintra {
namespace {

using testing::ElementsAre;

// Builds the opening text of a plan. A line that starts with a number opens a set, and a line that
// starts with a bar adds an entry to the set still open. The text ends with a newline, so callers
// append further sets or entries directly.
std::string Persons(int client, int spouse, const std::string& filing = "J", int firstYear = 2020) {
    return "13|Tax\n|13|Filing Status for " + std::to_string(firstYear) + "|" + filing +
           "\n|24|Client's Date of Birth|" + std::to_string(client) +
           "\n|24|Spouse's Date of Birth|" + std::to_string(spouse) + "\n";
}

// Opens an IRA set with its codes first and its terms after them. Terms are separated by newlines,
// not ended by one. The set stays open at the end, so a caller can add entries such as "|256|Basis
// at Start of Plan|2500" behind it.
std::string Account(const std::string& terms, int kind = 12, int owner = 8) {
    std::string text = "53|IRA\n|300|Owner (Code)|" + std::to_string(owner) +
                       "\n|300|Kind of Account (Code)|" + std::to_string(kind) + "\n";
    // Each term gets the prefix of the set: "Growth Rate|10" becomes "|53|Growth Rate|10".
    for (const std::string& term : Split(terms, '\n')) text += "|53|" + term + "\n";
    return text;
}

// A company plan that receives 1% from the employer. Something has to be paid in, because the
// contribution tests derive from such payments whether a person has a plan at work.
std::string PlanAtWork(int owner, int kind = 13) {
    return "55|401(k)\n|55|Company Contribution %|1\n|300|Owner (Code)|" + std::to_string(owner) +
           "\n|300|Kind of Plan or Dollar Limit|" + std::to_string(kind) + "\n";
}

// A consolidated plan whose accounts are addressed by their order of entry, counted from 1. The
// projection counts its accounts from 0, so set 3 here is account 2 in TakeCash.
struct Accounts : ConsolidatedPlan {
    using ConsolidatedPlan::ConsolidatedPlan;

    // Turns the position of a set among those of its type into its DSI, the number by which
    // rollovers and FindSetLine refer to it.
    int Dsi(int setType, int set = 1) const { return Household.SetLine(SetLine(setType, set)).Dsi; }
    // One account can have set lines under several lines, such as balance and basis. They share
    // its DSI, so line and DSI together find the right one.
    double Value(int line, int dsi, int year) const {
        return Household.GetSetLineValue(Household.FindSetLine(line, dsi), year);
    }
    double Balance(int account, int year) const {
        return Value(Line::IraBalance, Dsi(Line::Ira, account), year);
    }
    // Rolls the whole account over on the given day. The two numbers are of different kinds:
    // "from" is the account's position among the IRAs, "receiver" is a DSI and may belong to a
    // company plan.
    void RollOver(int from, int receiver, const std::string& day) {
        LoadedSet account = Opened(Line::Ira, from);
        for (const auto& [row, text] :
             {std::pair{0, day}, {7, std::to_string(receiver)}, {8, std::string("100")}}) {
            ASSERT_TRUE(EnterItemText(account, 2, row, text).Accepted) << text;
        }
        // Consolidated once, after day, receiver and percentage are all entered, so the rollover
        // is worked out from complete terms.
        ConsolidateEditedSet(account, "IRA");
    }
};

// --- Books --------------------------------------------------------------------------------------

// Every set line of the plan.
std::vector<std::vector<double>> AllValues(const Plan& plan) {
    std::vector<std::vector<double>> values;
    // Set lines are counted from 1 here, and the count is an exclusive bound.
    for (int s = 1; s < plan.SetLineCount(); ++s) {
        const std::span<const double> years = plan.SetLineValues(s);
        // The span merely looks into the plan's own storage. Without this copy the figures from
        // before a projection would change along with it, and the comparison would hold trivially.
        values.emplace_back(years.begin(), years.end());
    }
    return values;
}

// The year's lines, those of the plan and the set lines behind them.
void ExpectTotals(ProjectionRun& run) {
    Plan& plan = run.Household;
    const int year = run.Index();
    // Compares each total with the sum of its set lines, starting behind the personal dates. The
    // four lines listed below are left out as well.
    for (int line = Line::PersonalDates + 1; line < InputLineCount; ++line) {
        constexpr int kWithFields[] = {Line::ClientLumpSum, Line::SpouseLumpSum,
                                       Line::PlanTransfers, Line::MiscPlanningInfo};
        if (std::ranges::find(kWithFields, line) != std::end(kWithFields)) continue;
        double sum = 0;
        // The partner type's second member names the set lines that carry this line's amounts.
        for (const int setLine : plan.SetLinesOf(GetPartnerSetType(line).Second)) {
            sum += plan.GetSetLineValue(setLine, year);
        }
        // The total is kept twice, in the plan and in the run's values of the year, and a payment
        // or withdrawal has to reach both. The comparison is exact, so not even a rounding
        // difference may remain between a total and its parts.
        EXPECT_EQ(plan.GetLineValue(line, year), sum) << "line " << line << ", year " << year;
        EXPECT_EQ(run.Year[line], sum) << "line " << line << ", year " << year;
    }
}

// Runs a check over generated households. The parameter is handed to each household and also sets
// the range of seeds, so each instance of the suite works on households of its own.
class GeneratedAccounts : public testing::TestWithParam<int> {
  protected:
    // Calls check(plans) for households with every kind of account, in each profile.
    template <typename Check>
    void ForEachHousehold(Check check) {
        constexpr unsigned kHouseholds = 30;
        constexpr int kAccounts = 3;  // of four plans
        TestStation station;
        // Parameter 7 uses the seeds 7000 to 7029. With 30 households to a block of 1000, the
        // ranges of two parameters can't overlap.
        const auto firstSeed = static_cast<unsigned>(1000 * GetParam());
        for (unsigned seed = firstSeed; seed < firstSeed + kHouseholds; ++seed) {
            // Each seed builds a new household on the common station. The same household then goes
            // through the profiles one after the other.
            HouseholdWithPlans household(station, seed, GetParam(), kAccounts);
            for (int profile = 0; profile < Profile::Count; ++profile) {
                SCOPED_TRACE("seed " + std::to_string(seed) + ", profile " +
                             std::to_string(profile));
                if (profile != Profile::CommonData) household.SwitchTo(profile);
                check(household);
                // Stops at the first profile that fails. The trace then names the seed and profile
                // to look at, without the failures of later households behind it.
                if (HasFailure()) return;
            }
        }
    }
    static constexpr int kYears = HouseholdWithPlans::kYears;
};

TEST_P(GeneratedAccounts, AgreeWithTheirConsolidation) {
    ForEachHousehold([](HouseholdWithPlans& household) {
        // Roth accounts find out what the accounts after them have left.
        ConsolidationRun(household.Data).ReconsolidateAllSets();
        // The snapshot has to follow the reconsolidation and precede ProjectedAccounts, which
        // works on the same plan and writes its figures there.
        const auto consolidated = AllValues(household.Data);
        ProjectedAccounts projected(household.Data);
        for (int year = 1; year <= kYears; ++year) {
            projected.StartYear(year);
            // An income of 0 lies below the ranges in which contributions are cut, so the
            // projection has no reason to depart from the consolidated amounts.
            projected.PayIn(0);
        }
        // Compares whole tables within EXPECT_TRUE, so a failure reports the seed and profile but
        // doesn't print the figures.
        EXPECT_TRUE(AllValues(household.Data) == consolidated);
    });
}

TEST_P(GeneratedAccounts, KeepTheirBooksWhateverIsPaidInAndDrawn) {
    // Seeded once for all households of a parameter. The amounts drawn for a later household
    // therefore depend on how many were drawn before it, and a single household can't be replayed
    // by its seed alone.
    std::mt19937 random(static_cast<unsigned>(GetParam()));
    ForEachHousehold([&](HouseholdWithPlans& household) {
        ProjectedAccounts projected(household.Data);
        const auto count = static_cast<unsigned>(projected.Accounts.Count());
        for (int year = 1; year <= kYears; ++year) {
            projected.StartYear(year);
            // Several passes over the same year, each with another income. A later pass has to
            // replace what the earlier one paid in; if it added to it, the totals would drift from
            // their set lines.
            for (int run = 0; run < 3; ++run) {
                projected.PayIn(random() % 200000);
                // About one pass in four goes on to draw cash, so payments also follow withdrawals
                // and other payments within a year.
                if (random() % 4 != 0) continue;
                // The amount can be far more than the account holds. The remainder by count
                // requires at least one account in the household.
                projected.TakeCash(static_cast<int>(random() % count), random() % 50000);
            }
            // Checked at the end of each year, while the run still stands in it, since
            // ExpectTotals takes the year from the run.
            ExpectTotals(projected.Run);
        }
        // The books of the whole household are compared once all years are through, when rollovers
        // and withdrawals of earlier years have had their effect on later ones.
        household.ExpectBalancedBooks();
    });
}

// The parameter's value becomes the test's name, so a failing instance shows the code that it ran
// with.
INSTANTIATE_TEST_SUITE_P(WithdrawalCode, GeneratedAccounts,
                         testing::Values(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 21, 22, 23),
                         testing::PrintToStringParamName());

// --- Cash management ----------------------------------------------------------------------------

TEST(CashFromAccounts, LeavesWithItsShareOfTheBasis) {
    // 10,000 growing by 10% are 11,000 at the end of the first year. The basis doesn't grow and
    // stays at 2,500, so 2,500 / 11,000 of a withdrawal is free of tax.
    Accounts plan(Persons(1960, 1960) + Account("Balance at Start of Plan|10000\nGrowth Rate|10") +
                  "|256|Basis at Start of Plan|2500\n");
    ProjectedAccounts projected(plan.Household);
    RetirementAccounts& accounts = projected.Accounts;
    projected.StartYear(1);
    EXPECT_EQ(accounts.FindAccount(plan.SetLine(Line::Ira)), 0);
    EXPECT_EQ(accounts.MostToWithdraw(0), 11000);
    EXPECT_EQ(accounts.TaxFreeShare(0), 2500.0 / 11000);

    // The steps are requests within one year, and each replaces the one before. 4,400 carry 4,400
    // * 2,500 / 11,000 = 1,000 of basis, which leaves 3,400 taxable. 20,000 are cut to the 11,000
    // there are. A request of 0 restores balance and basis in full, and 4,400 then give the first
    // result again.
    const struct {
        double Wanted, Taken, Taxable, Untaxed, Balance, Basis;
    } steps[] = {{4400, 4400, 3400, 1000, 6600, 1500},
                 {20000, 11000, 8500, 2500, 0, 0},
                 {0, 0, 0, 0, 11000, 2500},
                 {4400, 4400, 3400, 1000, 6600, 1500}};
    for (const auto& step : steps) {
        projected.TakeCash(0, step.Wanted);
        EXPECT_EQ(accounts.CashWithdrawal(0), step.Taken);
        // The most that can be withdrawn includes what has already been taken this year. It stays
        // at 11,000 after each step, because the next request starts from the untouched account.
        EXPECT_EQ(accounts.MostToWithdraw(0), 11000);
        const YearValues& year = projected.Run.Year;
        EXPECT_EQ(year[Line::ClientPensionIncome], step.Taxable);
        EXPECT_EQ(year[Line::UntaxedRetirementWithdrawals], step.Untaxed);
        EXPECT_EQ(year[Line::IraBalance], step.Balance);
        EXPECT_EQ(year[Line::Basis], step.Basis);
    }
    // A withdrawal belongs to its year and starts at 0 in the next. The balance carries over: the
    // last step left 6,600, which grow by 10% to 7,260.
    projected.StartYear(2);
    EXPECT_EQ(accounts.CashWithdrawal(0), 0);
    EXPECT_EQ(accounts.MostToWithdraw(0), 7260);
}

// The divisors of 75 and 76 are 22.9 and 22.0, that of 99 is 6.7.
TEST(CashFromAccounts, LowersTheMinimumDistributionsAfterIt) {
    // The first balance is chosen for the divisor of 75: 22,900 / 22.9 is a distribution of
    // exactly 1,000.
    const std::string terms =
        "Balance at Start of Plan|22900\nWithdrawal Code|7\n"
        "First Withdrawal Year|2020";
    Accounts plan(Persons(1945, 1960) + Account(terms));
    ProjectedAccounts projected(plan.Household);
    projected.StartYear(1);
    projected.TakeCash(0, 10000);
    projected.StartYear(2);
    // The 10,000 come on top of the 1,000, so 11,900 remain. The next distribution is 11,900 /
    // 22.0 = 541 when rounded. Without the cash withdrawal it would have been 21,900 / 22.0, or
    // 995.
    EXPECT_THAT(plan.Years(Line::ClientPensionIncome, 1, 2), ElementsAre(11000, 541));
    EXPECT_THAT(plan.Years(Line::IraBalance, 1, 2), ElementsAre(11900, 11359));

    // At 99 the distribution would be 22,900 / 6.7, about 3,418, but a growth of -90% leaves 2,290
    // in the account. The distribution is cut to that and the balance ends at 0, not below it.
    Accounts shrinking(Persons(1921, 1960) + Account(terms + "\nGrowth Rate|-90"));
    ProjectedAccounts last(shrinking.Household);
    last.StartYear(1);
    EXPECT_EQ(shrinking.Household.GetLineValue(Line::ClientPensionIncome, 1), 2290);
    EXPECT_EQ(shrinking.Balance(1, 1), 0);
}

// --- Contributions ------------------------------------------------------------------------------

TEST(ContributionsInProjection, FollowTheIncomeOfTheYear) {
    // All of the earnings are offered, 90,000 a person, so the legal limits and the income decide
    // what is paid in, not the terms of the account.
    const std::string all = "Contribution % of Earnings|100\nFirst Contribution Year|2017";
    // Income is what the year is said to bring. 67,000 lies halfway between 62,000 and 72,000,
    // which leaves half of 5,500 deductible, or 2,750. Kind 2 takes the other half as
    // nondeductible money and kind 1 leaves it out. In the case of the further amount both spouses
    // are 57: the client takes half of the extra 1,000 and pays 6,000, the spouse pays 6,500.
    const struct {
        const char* What;
        int Born;
        const char* Filing;
        std::string Accounts;
        double Income;
        double Deductible, Other;
    } cases[] = {
        {"one limit for all accounts of a person", 1980, "J", Account(all, 0) + Account(all, 0),
         50000, 5500, 0},
        {"the share of the further amount counts for one account", 1960, "J",
         Account(all, 10) + "|300|Catch-Up Contribution %|50\n" + Account(all, 10, 1), 50000,
         6000 + 6500, 0},
        // Notice 2016-62: 62,000 to 72,000 for a single person with a plan at work,
        // 186,000 to 196,000 for a couple's Roth accounts.
        {"half of it can't be deducted", 1980, "S", Account(all, 2), 67000, 2750, 2750},
        {"and stays out of an account that takes deductible money", 1980, "S", Account(all, 1),
         67000, 2750, 0},
        {"half a Roth contribution", 1980, "J", Account(all, 6), 191000, 0, 2750},
        {"none at a high income", 1980, "J", Account(all, 6), 196000, 0, 0},
        // The usual kind: who has a plan at work follows from what is paid into plans.
        {"nobody has a plan at work", 1980, "S", Account(all), 150000, 5500, 0},
        {"the owner has one", 1980, "S", Account(all) + PlanAtWork(8), 67000, 2750, 2750},
        {"the spouse of another return", 1980, "S", Account(all) + PlanAtWork(1), 150000, 5500, 0},
        {"only the spouse, up to 186,000", 1980, "J", Account(all) + PlanAtWork(1), 186000, 5500,
         0},
        {"only the spouse, halfway to 196,000", 1980, "J", Account(all) + PlanAtWork(1), 191000,
         2750, 2750},
        {"a 457 plan is none", 1980, "S", Account(all) + PlanAtWork(8, 15), 150000, 5500, 0},
        {"a pension to come", 1980, "S", Account(all, 22), 150000, 0, 5500}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.What);
        // Both spouses earn the same and are born in the same year, so the cases differ by filing
        // status, accounts and income. The wages stay at 90,000 whatever income a case names.
        Accounts plan(Persons(c.Born, c.Born, c.Filing, 2017) +
                          "76|Salary\n|76|Wages in 2017|90000\n" +
                          "83|Salary\n|83|Wages in 2017|90000\n" + c.Accounts,
                      2017);
        ProjectedAccounts projected(plan.Household);
        projected.StartYear(1);
        projected.PayIn(c.Income);
        const YearValues& year = projected.Run.Year;
        // Both persons are added up because some cases give the spouse an account as well.
        EXPECT_EQ(
            year[Line::ClientRetirementContributions] + year[Line::SpouseRetirementContributions],
            c.Deductible);
        EXPECT_EQ(year[Line::EmployeeContributions], c.Other);
        // The accounts start empty and have no growth, so the balance has to be the sum of the two
        // kinds of contributions.
        EXPECT_EQ(year[Line::IraBalance], c.Deductible + c.Other);
        EXPECT_EQ(projected.Accounts.MostToWithdraw(0), 0) << "what was just paid in stays";
    }
}

TEST(ContributionsInProjection, EndWithTheOwnersDeath) {
    constexpr int kSpousal = 3;  // lives on the client's earnings
    // The wages are the client's and the account is the spouse's. The cap of 1,000 lies far below
    // the earnings, so the amount is the same in each year in which it is paid at all.
    Accounts plan(Persons(1980, 1980) + "76|Salary\n|76|Wages in 2020|90000\n" +
                  Account("Contribution % of Earnings|100\nLargest Contribution a Year|1000\n"
                          "First Contribution Year|2020",
                          kSpousal, 1));
    plan.SwitchTo(Profile::SpouseDeath, {11, 11, 3, 3});
    // The owner of the account is the one who dies in this profile. The client's wages alone must
    // not keep the contributions going in the third and fourth year.
    EXPECT_THAT(plan.Years(Line::SpouseRetirementContributions, 1, 4),
                ElementsAre(1000, 1000, 0, 0));
}

// Internal Revenue Code, section 219(d)(1): from the year on in which the owner is 70 and a half.
TEST(ContributionsInProjection, GoIntoRothAccountsAloneOnceDistributionsAreRequired) {
    // Born on 6/30/1950, the owner is 70 and a half on 12/30/2020, so 2020 is closed already. A
    // day later it is 1/1/2021, and 2020 still counts. A birth year without a day is treated like
    // the earlier date. Kind 6 isn't affected and receives 5,500 in all four years.
    const struct {
        int Kind;
        const char* Birth;
        double In2020, In2021;
    } cases[] = {{0, "6/30/1950", 0, 0},
                 {0, "7/1/1950", 5500, 0},
                 {0, "1950", 0, 0},
                 {6, "1950", 5500, 5500}};
    for (const auto& c : cases) {
        // Persons has already entered the year of birth. The second entry for the same row has to
        // replace it, or the two dates within 1950 couldn't be told apart.
        Accounts plan(Persons(1950, 1980, "J", 2018) + "|24|Client's Date of Birth|" + c.Birth +
                          "\n76|Salary\n|76|Wages in 2018|90000\n" +
                          Account("Contribution % of Earnings|100\nFirst Contribution Year|2018\n"
                                  "Last Contribution Year|2022",
                                  c.Kind),
                      2018);
        // Roth contributions aren't deductible and stand under the employee's contributions, so
        // the line to read depends on the kind.
        EXPECT_THAT(plan.Years(c.Kind == 6 ? Line::EmployeeContributions
                                           : Line::ClientRetirementContributions,
                               1, 4),
                    ElementsAre(5500, 5500, c.In2020, c.In2021))
            << c.Birth;
    }
}

TEST(ContributionsInProjection, LetASpouseWithoutEarningsHaveARothAccount) {
    Accounts plan(Persons(1980, 1980) + "76|Salary\n|76|Wages in 2020|90000\n" +
                  Account("Contribution % of Earnings|5\nFirst Contribution Year|2020", 6, 1));
    // 5% of the client's 90,000 are 4,500. That is below the limit of 5,500, so the figure shows
    // whose earnings the percentage was applied to.
    EXPECT_EQ(plan.Household.GetLineValue(Line::EmployeeContributions, 1), 4500);
}

// --- Contributions ------------------------------------------------------------------------------

// Section 219(c): on a joint return the pay of both counts for each. What the planner ends with the
// pay stays ended.
TEST(Contributions, LiveOnThePayOfBothSpouses) {
    // The spouse reaches the retirement age of 50 in 2020. One case below rests on that year.
    const std::string couple =
        "13|Tax\n|13|Filing Status for 2017|J\n|24|Client's Date of Birth|7/1/1970\n"
        "|24|Spouse's Date of Birth|7/1/1970\n|24|Spouse Retirement Age|50\n"
        "76|Pay\n|76|Wages in 2017|90000\n";
    const std::string little = "83|Pay\n|83|Wages in 2017|1000\n";
    const std::string account =
        "53|Hers\n|53|First Contribution Year|2017\n|53|Largest Contribution a Year|5500\n"
        "|300|Owner (Code)|1\n";
    const std::string all = "|53|Contribution % of Earnings|100\n";
    const std::string ira = account + all + "|300|Kind of Account (Code)|12\n";
    const std::string roth = account + all + "|300|Kind of Account (Code)|16\n";
    // Year 5 is 2021, so five full contributions of 5,500 make 27,500. With separate returns her
    // own 1,000 a year count, which makes 5,000, and half of her pay makes 2,500. Wages that the
    // planner sets to 0 from 2019 leave two contributions, and retirement in 2020 leaves three.
    // Pay that begins in 2020 hasn't ended anything, so all five are made.
    const struct {
        std::string Sets;
        int Profile;
        double Balance;  // at the end of 2021
    } cases[] = {
        {couple + little + ira, Profile::CommonData, 27500},
        {couple + ira, Profile::CommonData, 27500},
        {couple + roth, Profile::CommonData, 27500},
        {Replace(couple, "|J", "|M") + little + ira, Profile::CommonData, 5000},
        {couple + little + account + "|53|Contribution % of Earnings|50\n", Profile::CommonData,
         2500},
        {couple + little + "|83|Wages in 2019|0\n" + ira, Profile::CommonData, 11000},
        {couple + little + roth, Profile::Retirement, 16500},  // she retires in 2020
        {couple + ira, Profile::ClientDeath, 5500},
        {couple + "83|Later\n|83|Wages in 2020|1000\n" + ira, Profile::CommonData, 27500},
    };
    for (const auto& [sets, profile, balance] : cases) {
        ComputedPlan plan(sets);
        if (profile != Profile::CommonData) plan.Results.SelectAlternative(profile);
        EXPECT_EQ(plan.At(Line::IraBalance, 5), balance) << sets << profile;
    }
    // Moving the start of the plan to 2020 drops the years in which her pay ended. What is paid in
    // afterwards must still follow from that ending.
    const std::string ended = couple + little + "|83|Wages in 2019|0\n";
    for (const std::string& sets :
         {ended + ira, ended + "|83|Wages in 2022|1000\n" + ira,
          ended + account + all + "|300|Kind of Account (Code)|13\n"}) {  // lives on his pay
        ComputedPlan plan(sets);
        // Read before the plan is reformatted, since that changes the same household. Year 8 of a
        // plan from 2017 and year 5 of one from 2020 are both 2024.
        const double balance = plan.At(Line::IraBalance, 8);
        ReformatPlan(plan.Household, plan.Results, 2020, 7);
        plan.Results.Recalculate();
        EXPECT_EQ(plan.At(Line::IraBalance, 5), balance) << sets;
    }
}

TEST(Contributions, KeepToTheLimitAndEndWithADeath) {
    const std::string client =
        "13|Tax\n|13|Filing Status for 2017|J\n|24|Client's Date of Birth|7/1/1970\n"
        "|24|Year of Client's Death|2019\n";
    const std::string late =
        "77|Business\n|77|Income in 2017|300000\n76|Pay\n|76|Wages in 2017|100000\n";
    // 25% of 300,000 would be 75,000, so the yearly limit of 54,000 decides, with the after-tax
    // part included in it.
    const std::string keogh =
        "54|Keogh\n|54|First Contribution Year|2017\n|54|Contribution % of Earnings|25\n"
        "|300|Owner (Code)|8\n|300|After-Tax Contribution %|10\n";
    ComputedPlan plan(client + late + keogh +
                      "55|401(k)\n|55|Employee Contribution %|5\n|300|Owner (Code)|8\n");
    EXPECT_EQ(plan.At(Line::KeoghBalance, 1), 54000);
    plan.Results.SelectAlternative(Profile::ClientDeath);
    // Taken from 2018, the last full year before the death in 2019. Nothing may be added to it
    // later.
    const double company = plan.At(Line::CompanyPlanBalance, 2);
    // Enters pay for 2021, after the client's death, in both sets from which the plans take their
    // contributions.
    for (const int type : {Line::ClientWages, Line::ClientBusinessIncome}) {
        LoadedSet pay(plan.Household);
        pay.Open(type, plan.Household.SetDirectory(type).FirstDsi);
        EnterItemText(pay, 0, 5, "50000");
        ConsolidateEditedSet(pay, "Paid late");
    }
    plan.Results.Recalculate();
    // Makes sure that the late wages really stand in the plan. Without them the two checks below
    // would hold for lack of earnings and prove nothing.
    EXPECT_GT(plan.At(Line::ClientWages, 5), 0);
    EXPECT_EQ(plan.At(Line::CompanyPlanBalance, 9), company);
    // Two contributions of 54,000, for 2017 and 2018, and none for the pay entered after the
    // death.
    EXPECT_EQ(plan.At(Line::KeoghBalance, 9), 108000);
}

// --- Rollovers ----------------------------------------------------------------------------------

// Cash of 400 is missing from all that follows, within the day on which the money moves on.
TEST(RolloversInProjection, PassOnWhatCashManagementHasLeft) {
    const std::string thousand = "Balance at Start of Plan|1000";
    Accounts plan(Persons(1960, 1960) +
                  "55|Savings\n|55|Balance at Start of Plan|1000\n|300|Owner (Code)|8\n" +
                  Account(thousand) + Account(thousand) + Account(thousand));
    const int company = plan.Dsi(Line::CompanyRetirementPlan);
    const std::string day = "7/1/2022";
    // The money runs from the third IRA through the second and first to the company plan, all on
    // one day and against the order of entry. An account has to receive before it passes on, or
    // part of the money would be left behind on the way.
    plan.RollOver(3, plan.Dsi(Line::Ira, 2), day);
    plan.RollOver(2, plan.Dsi(Line::Ira, 1), day);
    plan.RollOver(1, company, day);
    // The consolidation alone, before any cash is drawn: 1,000 of the plan's own and 3,000 from
    // the three IRAs.
    EXPECT_EQ(plan.Household.GetLineValue(Line::CompanyRetirementPlan, 3), 4000);

    ProjectedAccounts projected(plan.Household);
    projected.StartYear(1);
    // Account 2 is the third IRA, the start of the chain, so the missing 400 have to show at each
    // station.
    projected.TakeCash(2, 400);
    for (int year = 2; year <= 4; ++year) {
        projected.StartYear(year);
        // Year 3 is 2022, the year of the rollovers. Before it the IRAs hold 3,000 less 400; from
        // then on they are empty and the company plan holds 3,600.
        const double moved = year < 3 ? 0 : 2600;
        EXPECT_EQ(projected.Run.Year[Line::CompanyRetirementPlan], 1000 + moved);
        EXPECT_EQ(projected.Run.Year[Line::IraBalance], 2600 - moved);
    }
}

TEST(RolloversInProjection, AreTaxedByWhatIsConverted) {
    const std::string thousand = "Balance at Start of Plan|1000";
    Accounts plan(Persons(1960, 1960) + Account(thousand) + Account(thousand, 16));
    plan.RollOver(1, plan.Dsi(Line::Ira, 2), "1/1/2021");
    ProjectedAccounts projected(plan.Household);
    projected.StartYear(1);
    projected.TakeCash(0, 400);
    projected.StartYear(2);
    // 400 of the 1,000 were drawn in the year before, so 600 are converted and taxed. The
    // consolidated amount of 1,000 would be too much.
    EXPECT_EQ(projected.Run.Year[Line::OtherIncomeNoncash], 600);
    // The 1,000 with which the receiving account starts and the 600 that have just been taxed.
    EXPECT_EQ(projected.Run.Year[Line::Basis], 1600);
}

// Until 2009 the law wanted it for moderate incomes alone. The planner decides, and whatever he
// enters afterwards leaves the conversion as it is.
TEST(RolloversInProjection, IntoRothAccountsStandAtAnyIncome) {
    for (const char* filing : {"S", "M"}) {
        // The receiving account is named by its DSI, 3, which follows from the order of the sets
        // in this text: tax, salary, Roth account, IRA. The account opened as 4 below depends on
        // it too, so a set added in front would change both.
        ComputedPlan plan("13|Tax\n|13|Filing Status for 2006|" + std::string(filing) +
                              "\n76|Salary\n|76|Wages in 2006|250000\n" +
                              Account("Growth Rate|0", 16) +
                              Account("Balance at Start of Plan|100000") +
                              "|193|Date of the Payout|6/1/2008\n|193|% Rolled Over|100\n"
                              "|193|Receiving Account (DSI)|3\n",
                          2006);
        // Year 3 is 2008. The whole 100,000 count as income although the wages of 250,000 are
        // high, for either filing status.
        EXPECT_EQ(plan.At(Line::OtherIncomeNoncash, 3), 100000);
        LoadedSet account(plan.Household);
        account.Open(Line::Ira, 4);
        ASSERT_TRUE(EnterItemText(account, 0, PersonalTerm::Growth, "1").Accepted);
        ConsolidateEditedSet(account, "IRA");
        // With 1% growth more than 100,000 have to be converted. The edit reworks the rollover and
        // must not cancel it.
        EXPECT_GT(plan.At(Line::OtherIncomeNoncash, 3), 100000);
        EXPECT_TRUE(plan.Planner.Shown.empty());
    }
}

// 100,000 of 400,000 are converted in 2019; a tenth of the account has been taxed before. The tax
// falls due in that year, and the money stays the household's.
TEST(RolloversInProjection, IntoRothAccountsAreTaxedOnce) {
    const std::string household =
        Couple + "25|Cash\n|25|Cash at Start of Plan|200000\n76|Salary\n|76|Wages in 2017|90000\n" +
        Account(
            "Balance at Start of Plan|0\nWithdrawal Code|1\nAmount for the Code|10000\n"
            "First Contribution Year|2017\nFirst Withdrawal Year|2023",
            16) +
        Account("Balance at Start of Plan|400000\nFirst Withdrawal Year|2030") +
        "|256|Basis at Start of Plan|40000\n";
    // The two plans differ by the rollover alone, so each difference between them is its effect.
    ComputedPlan before(household);
    // A negative entry for the part rolled over is an amount: -100000 moves 100,000 of the
    // 400,000.
    ComputedPlan plan(household +
                      "|193|Date of the Payout|6/1/2019\n|193|% Rolled Over|-100000\n"
                      "|193|Receiving Account (DSI)|4\n");
    const auto more = [&](int line, int year) {
        return plan.At(line, year) - before.At(line, year);
    };
    for (int year = 1; year <= 10; ++year) {
        SCOPED_TRACE(plan.Household.CalendarYear(year));
        const bool converts = year == 3;
        // A tenth of the account is basis, 40,000 of 400,000, so 90,000 of the 100,000 are
        // taxable. The check compares both ways: 2019 must show the income, and no other year may.
        EXPECT_NEAR(more(Line::AdjustedGrossIncome, year), converts ? 90000 : 0, 100);
        EXPECT_EQ(more(Line::FederalIncomeTax, year) > 15000, converts);
        // The conversion moves money between two IRAs and leaves their sum alone. From 2023, year
        // 7, the Roth account pays out 10,000 a year, which it can't do in the other plan, where
        // it is empty. By year 8 the difference is therefore -20,000.
        EXPECT_EQ(more(Line::IraBalance, year), year < 7 ? 0 : -10000 * (year - 6));
        EXPECT_EQ(more(Line::UntaxedRetirementWithdrawals, year), year < 7 ? 0 : 10000);
    }
}

// The planner sees so before the next projection.
TEST(RetirementAccounts, ShareTheirLimitAsSoonAsTheyAreEntered) {
    const std::string terms = "Contribution % of Earnings|100\nFirst Contribution Year|2017";
    // No projection is run here, so the figures come from consolidation alone. The first account
    // takes its 3,000 and the Roth account gets what is left of 5,500, which is 2,500.
    Accounts plan(Persons(1980, 1980, "S", 2017) + "76|Salary\n|76|Wages in 2017|67000\n" +
                      Account(terms + "\nLargest Contribution a Year|3000", 0) + Account(terms, 6),
                  2017);
    EXPECT_THAT(plan.Years(Line::ClientRetirementContributions, 1, 2), ElementsAre(3000, 3000));
    EXPECT_THAT(plan.Years(Line::EmployeeContributions, 1, 2), ElementsAre(2500, 2500));
}

// --- The whole projection -----------------------------------------------------------------------

// Consolidating the accounts again changes nothing.
TEST(RetirementAccounts, StandInTheResultsAsTheyAreConsolidated) {
    const std::string all = "Contribution % of Earnings|100\nFirst Contribution Year|2017";
    // In the first case 300,000 grow to 312,000, pay out 10,949 and are joined by 5% of 60,000 in
    // the Roth account: 304,051. In the last case the Roth account is entered first but waits for
    // the others. They take 3,000 and 2,000, which leaves it 500 of the 5,500.
    const struct {
        const char* What;
        std::string Household;
        double Pension, Deductible, Income;
        std::vector<double> Balances;
    } cases[] = {
        {"minimum distributions from 70 on and a Roth account",
         Persons(1947, 1975, "J", 2017) + "83|Salary\n|83|Wages in 2017|60000\n" +
             Account("Balance at Start of Plan|300000\nGrowth Rate|4\nWithdrawal Code|7\n"
                     "First Withdrawal Year|2017") +
             Account("Contribution % of Earnings|5\nFirst Contribution Year|2017", 16, 1),
         10949,  // 300,000 / 27.4
         0,
         70949,
         {300000, 304051}},
        {"half a deduction for a single person with a plan at work",
         Persons(1980, 1980, "S", 2017) + "76|Salary\n|76|Wages in 2017|67000\n" + Account(all, 1),
         0,
         2750,
         64250,
         {0, 2750}},
        {"accounts that share a limit",
         Persons(1980, 1980, "S", 2017) + "76|Salary\n|76|Wages in 2017|67000\n" + Account(all, 6) +
             Account(all + "\nLargest Contribution a Year|3000", 0) +
             Account(all + "\nLargest Contribution a Year|2000", 0),
         0,
         5000,
         62000,
         {0, 5500}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.What);
        Accounts plan(c.Household, 2017);
        Computation computation(plan.Household);
        computation.Recalculate();
        EXPECT_TRUE(computation.Results().Complete);
        EXPECT_EQ(plan.Household.GetLineValue(Line::ClientPensionIncome, 1), c.Pension);
        EXPECT_EQ(plan.Household.GetLineValue(Line::ClientRetirementContributions, 1),
                  c.Deductible);
        EXPECT_EQ(plan.Household.GetLineValue(Line::AdjustedGrossIncome, 1), c.Income);
        EXPECT_EQ(plan.Years(Line::IraBalance, 0, 1), c.Balances);

        // Copied before the sets are consolidated again, because that writes over the same
        // balances. Eleven values are compared, from the start of the plan through year 10.
        const std::vector<double> projected = plan.Years(Line::IraBalance, 0, 10);
        ConsolidationRun(plan.Household).ReconsolidateAllSets();
        EXPECT_EQ(plan.Years(Line::IraBalance, 0, 10), projected);
    }
}

}  // namespace
}  // namespace zintra
