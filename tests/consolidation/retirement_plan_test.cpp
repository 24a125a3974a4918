// Individual accounts: what goes in, what has to come out, and what moves between them.
#include "consolidation/retirement_plan.h"

#include <gmock/gmock.h>

#include "core/characteristics.h"
#include "entry/evaluation.h"
#include "platform/number.h"
#include "tests/consolidation/consolidated_plan.h"

namespace zintra {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Builds the tax set with the filing status and both birth years as entry text, one entry per
// line. A line that starts with a number opens a set, and one that starts with a bar fills a row
// of the set above it. The label names 2020, so the text suits plans that start in that year. The
// final newline lets callers append an account directly.
std::string Persons(int client, int spouse, const std::string& filing = "J") {
    return "13|Tax\n|13|Filing Status for 2020|" + filing + "\n|24|Client's Date of Birth|" +
           std::to_string(client) + "\n|24|Spouse's Date of Birth|" + std::to_string(spouse) + "\n";
}

// Turns a title and terms of the form "label|value", separated by newlines, into the entry text of
// one account owned by code 8. The text ends in a newline, so further rows such as "|193|..." for
// a payout can be appended and still belong to this account.
std::string Account(const std::string& title, const std::string& terms, int kind = 12) {
    std::string text = "53|" + title + "\n|300|Owner (Code)|8\n|300|Kind of Account (Code)|" +
                       std::to_string(kind) + "\n";
    // The terms carry no prefix of their own; each gets the "|53|" that places it in the main item
    // of the account.
    for (const std::string& term : Split(terms, '\n')) text += "|53|" + term + "\n";
    return text;
}

// Adds access to single accounts. Sets are addressed by their place, counted from 1, and
// translated to a DSI where the household wants one.
struct Accounts : ConsolidatedPlan {
    using ConsolidatedPlan::ConsolidatedPlan;

    // Index 0 is the balance at the start of the plan and index n the one at the end of plan year
    // n, so with a plan from 2020 on, [3] is the end of 2022.
    std::vector<double> Balances(int set) {
        return Values(Line::IraBalance, Household.SetLine(SetLine(Line::Ira, set)).Dsi);
    }
    // Copies the opening value and ten plan years, so the line must hold at least 11 values. Plans
    // of ten years or more satisfy that.
    std::vector<double> Values(int line, int dsi) {
        const auto values = Household.SetLineValues(Household.FindSetLine(line, dsi));
        return {values.begin(), values.begin() + 11};
    }
    // Types texts into rows of one item and consolidates the set once afterwards, so rows that
    // belong together, such as the day, receiver and share of a payout, take effect together. A
    // refused entry ends this method before the consolidation, but the calling test goes on,
    // because ASSERT_TRUE leaves just the current function.
    void Enter(int set, int item, std::vector<std::pair<int, std::string>> entries) {
        LoadedSet account = Opened(Line::Ira, set);
        for (const auto& [row, text] : entries) {
            const EntryResult result = EnterItemText(account, item, row, text);
            ASSERT_TRUE(result.Accepted) << result.Problem;
        }
        ConsolidateEditedSet(account, GetEntryText(account.ItemTexts[0], EntryTexts::First));
    }
};

// --- Required minimum distributions -----------------------------------------------------------

// Publication 590, Uniform Lifetime Table and Single Life Expectancy, in force from 2003 to 2021.
constexpr int kFirstAge = 70;
// Index 0 belongs to age 70 and the last of the 46 entries to age 115. The table below is laid out
// in the same way, so one index serves both.
constexpr double kUniform[] = {
    27.4, 26.5, 25.6, 24.7, 23.8, 22.9, 22.0, 21.2, 20.3, 19.5, 18.7, 17.9, 17.1, 16.3, 15.5, 14.8,
    14.1, 13.4, 12.7, 12.0, 11.4, 10.8, 10.2, 9.6,  9.1,  8.6,  8.1,  7.6,  7.1,  6.7,  6.3,  5.9,
    5.5,  5.2,  4.9,  4.5,  4.2,  3.9,  3.7,  3.4,  3.1,  2.9,  2.6,  2.4,  2.1,  1.9};
// From age 111 on the divisor is 1.0, which means that the whole balance is paid out and nothing
// is left for the years after.
constexpr double kSingleLife[] = {
    17.0, 16.3, 15.5, 14.8, 14.1, 13.4, 12.7, 12.1, 11.4, 10.8, 10.2, 9.7, 9.1, 8.6, 8.1, 7.6,
    7.1,  6.7,  6.3,  5.9,  5.5,  5.2,  4.9,  4.6,  4.3,  4.1,  3.8,  3.6, 3.4, 3.1, 2.9, 2.7,
    2.5,  2.3,  2.1,  1.9,  1.7,  1.5,  1.4,  1.2,  1.1,  1.0,  1.0,  1.0, 1.0, 1.0};

TEST(MinimumDistributions, FollowThePublishedTablesFromEveryAgeOn) {
    // Codes 7 and 11 go by the age of the client, code 12 by that of the spouse. In each case the
    // person who counts is 70 in the first plan year, so plan year n uses the divisor at index n -
    // 1.
    const struct {
        int Code;
        std::span<const double> Divisors;
        int Client, Spouse;  // ages in the first plan year; the client owns the account
    } cases[] = {{7, kUniform, 70, 40}, {11, kSingleLife, 70, 40}, {12, kSingleLife, 40, 70}};
    // Equals the length of the tables: age 70 in year 1, age 115 in year 46. A longer plan would
    // read past the end of the divisors.
    constexpr int kYears = 46;
    for (const auto& c : cases) {
        TestStation station;
        Plan plan(station);
        // The first withdrawal year is set by age. 70 starts at once, while 115 gives 2020 + 45 =
        // 2065, the last plan year, so that a single payment is expected.
        for (const int firstAge : {70, 71, 86, 90, 115}) {
            SCOPED_TRACE("code " + std::to_string(c.Code) + " from age " +
                         std::to_string(firstAge));
            const std::string terms = "Balance at Start of Plan|9000000\nFirst Withdrawal Year|" +
                                      std::to_string(2020 + firstAge - kFirstAge) +
                                      "\nWithdrawal Code|" + std::to_string(c.Code);
            EnterHousehold(
                plan, Replace("plan|2020|" + std::to_string(kYears) + "\n" +
                                  Persons(2020 - c.Client, 2020 - c.Spouse) + Account("IRA", terms),
                              "|", "\t"));
            ConsolidationRun(plan).ReconsolidateSets();
            for (int year = 1; year <= kYears; ++year) {
                const auto age = static_cast<std::size_t>(year - 1);
                // The expected amount is worked out from the plan's own balance at the end of the
                // year before, so a wrong payment in one year doesn't make all later years fail as
                // well.
                const double before = plan.GetLineValue(Line::IraBalance, year - 1);
                const bool begun = kFirstAge + year - 1 >= firstAge;
                // Rounds half up to whole dollars. In the first year at age 70, 9,000,000 / 27.4 =
                // 328,467.15 gives 328,467; years before the first withdrawal year expect 0.
                const double required = begun ? std::floor(before / c.Divisors[age] + 0.5) : 0;
                EXPECT_EQ(plan.GetLineValue(Line::ClientPensionIncome, year), required) << year;
            }
        }
    }
}

// Internal Revenue Code, section 401(a)(9)(C): from the year of turning 70 1/2 on. That is the last
// one for contributions, too (section 219(d)(1)): none are made in it.
TEST(MinimumDistributions, BeginInTheYearOfTurning70AndAHalf) {
    // One day of birth apart: 6/30/1951 reaches 70 1/2 on 12/30/2021, 7/1/1951 on 1/1/2022. The
    // first is paid 1,000,000 / 27.4 = 36,496 in 2021 and then 963,504 / 26.5 = 36,359. The second
    // starts a year later, when already 71, with 1,000,000 / 26.5 = 37,736.
    const struct {
        const char* Born;
        std::vector<double> Received;
        double LastContribution;
    } cases[] = {{"6/30/1951", {0, 36496, 36359}, 0}, {"7/1/1951", {0, 0, 37736}, 1000}};
    for (const auto& c : cases) {
        // Whole dates are needed here, so Persons() with its bare years won't do. Retirement at 80
        // falls in 2031, well after the years that are read.
        const std::string household =
            std::string("13|Tax\n|24|Client's Date of Birth|") + c.Born +
            "\n|24|Client Retirement Age|80\n76|Salary\n|76|Wages in 2020|50000\n";
        // Withdrawals are allowed from 2020 on, so the zeros before the first payment come from
        // the age and not from the first withdrawal year.
        Accounts saved(household + Account("IRA",
                                           "Balance at Start of Plan|1000000\nWithdrawal Code|8\n"
                                           "First Withdrawal Year|2020"));
        EXPECT_THAT(saved.Years(Line::ClientPensionIncome, 1, 3),
                    testing::ElementsAreArray(c.Received))
            << c.Born;
        // Contributions start in 2021, so the balance at the end of plan year 2 is what was paid
        // in during that one year: nothing if the owner turns 70 1/2 in it, otherwise the 1,000 of
        // the limit.
        Accounts paid(household + Account("IRA",
                                          "Contribution % of Earnings|100\n"
                                          "Largest Contribution a Year|1000\n"
                                          "First Contribution Year|2021"));
        EXPECT_EQ(paid.Household.GetLineValue(Line::IraBalance, 2), c.LastContribution) << c.Born;
    }
}

// --- Withdrawals ------------------------------------------------------------------------------

TEST(Withdrawals, ByCode) {
    // Each account starts with 1,000 in 2020. Amounts are rounded yearly and the last payment
    // takes the rest: over three years 1000 / 3 = 333, 667 / 2 = 334, then 333. With 10 % growth,
    // 1,100 - 402 = 698, 768 - 402 = 366, which grows to 403. Code 8 turns to the tables at 70:
    // 800 / 27.4 = 29. Code 21 pays for 2017 to 2021 although the owner is 59 in 2021; begun in
    // 2015, it stops in 2022, the year of turning 59.
    const struct {
        const char* What;
        const char* Terms;
        int Born;
        std::vector<double> Received;
    } cases[] = {
        {"a fixed amount while there is one",
         "Withdrawal Code|1\nAmount for the Code|400\nFirst Withdrawal Year|2021",
         1960,
         {0, 400, 400, 200, 0}},
        {"spread over years",
         "Withdrawal Code|2\nAmount for the Code|3\nFirst Withdrawal Year|2020",
         1960,
         {333, 334, 333, 0, 0}},
        {"level payments use up the balance with its growth",
         "Growth Rate|10\nWithdrawal Code|2\nAmount for the Code|3\nFirst Withdrawal Year|2020",
         1960,
         {402, 402, 403, 0, 0}},
        {"spread over a life expectancy",
         "Withdrawal Code|3\nAmount for the Code|4\nFirst Withdrawal Year|2020",
         1960,
         {250, 250, 250, 250, 0}},
        {"left to cash management",
         "Withdrawal Code|5\nFirst Withdrawal Year|2020",
         1940,
         {0, 0, 0, 0, 0}},
        {"a fixed amount up to 69, then the minimum",
         "Withdrawal Code|8\nAmount for the Code|100\nFirst Withdrawal Year|2020",
         1952,
         {100, 100, 29, 29, 29}},
        {"equal payments end after five years at 59",
         "Withdrawal Code|21\nAmount for the Code|10\nFirst Withdrawal Year|2017",
         1962,
         {10, 10, 0, 0, 0}},
        {"and go on up to 59",
         "Withdrawal Code|21\nAmount for the Code|10\nFirst Withdrawal Year|2015",
         1963,
         {10, 10, 0, 0, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.What);
        Accounts plan(Persons(c.Born, 1990) +
                      Account("IRA", std::string("Balance at Start of Plan|1000\n") + c.Terms));
        EXPECT_EQ(plan.Years(Line::ClientPensionIncome, 1, 5), c.Received);
        // Valid terms must not raise a notice, not even when the balance runs out before the plan
        // ends.
        EXPECT_THAT(plan.Planner.Shown, IsEmpty());
    }
}

// A withdrawal is split in proportion to the basis. Of the traditional account 2,500 / 10,000 is
// basis, so each 1,000 holds 250 free of tax and the basis falls by that amount every year.
TEST(Withdrawals, PartThatWasTaxedBeforeIsFreeOfTax) {
    const std::string terms =
        "Balance at Start of Plan|10000\nWithdrawal Code|1\nAmount for the Code|1000\n"
        "First Withdrawal Year|2020";
    Accounts traditional(Persons(1960, 1960) + Account("IRA", terms) +
                         "|256|Basis at Start of Plan|2500\n");
    EXPECT_THAT(traditional.Years(Line::UntaxedRetirementWithdrawals, 1, 10), Each(250));
    EXPECT_THAT(traditional.Years(Line::ClientPensionIncome, 1, 10), Each(750));
    EXPECT_THAT(traditional.Years(Line::Basis, 0, 3), ElementsAre(2500, 2250, 2000, 1750));

    // A Roth account opened in 2018 by a person of 50 matures in 2023.
    Accounts roth(Persons(1970, 1960) +
                  Account("Roth",
                          terms + "\nGrowth Rate|10\nFirst Contribution Year|2018\n"
                                  "Last Contribution Year|2018",
                          16));
    // No basis was entered, and the whole opening balance of 10,000 counts as such. It grows to
    // 11,000 before the payment, so 10,000 / 11,000 of 1,000 = 909 is untaxed, then 9,091 / 11,000
    // gives 826 and 8,265 / 11,000 gives 751. In 2023 the account has matured, and the growth
    // comes out untaxed too.
    EXPECT_THAT(roth.Years(Line::ClientPensionIncome, 1, 4), ElementsAre(91, 174, 249, 0));
    EXPECT_THAT(roth.Years(Line::UntaxedRetirementWithdrawals, 1, 4),
                ElementsAre(909, 826, 751, 1000));
}

// The owner is 67 in 2022, so code 7 can't pay in 2022, 2023 or 2024. A single notice that names
// the first of these years has to do for all three.
TEST(Withdrawals, MinimumBefore70IsReportedOnce) {
    Accounts plan(Persons(1955, 1960));
    EnterHousehold(plan.Household,
                   Replace("plan|2020|10\n" + Persons(1955, 1960) +
                               Account("Early",
                                       "Balance at Start of Plan|1000\n"
                                       "First Withdrawal Year|2022\nWithdrawal Code|7"),
                           "|", "\t"));
    // The run collects its notices, and they reach the planner through ShowNotices(), so the test
    // has to call it before it looks at what was shown.
    ConsolidationRun run(plan.Household);
    run.ReconsolidateAllSets();
    run.ShowNotices();
    ASSERT_EQ(plan.Planner.Shown.size(), 1U);
    EXPECT_EQ(plan.Planner.Shown[0].Title, "Quorvel Input Warning");
    EXPECT_THAT(plan.Planner.Shown[0].Text,
                HasSubstr("Early\r\nParticipant is under age 70 in 2022. MRD is not available.  "
                          "Use distribution code 8, 9 or 10."));
    // Plan years 3 to 5 pay nothing. In 2025 the owner is 70 and gets 1,000 / 27.4 = 36.496,
    // rounded to 36.
    EXPECT_THAT(plan.Years(Line::ClientPensionIncome, 3, 7), ElementsAre(0, 0, 0, 36, 36));
}

// --- Contributions ----------------------------------------------------------------------------

TEST(IraConsolidation, FollowEarningsAndTheLimitsOfTheYear) {
    // Expected values are for 2017 and 2018. Deductible contributions and the others go to
    // different household lines, so each case also states what must stay 0 in the other line. The
    // owner born in 1968 turns 50 in 2018, which lifts the limit from 5,500 to 6,500 in the second
    // year.
    const struct {
        const char* What;
        const char* Terms;
        int Kind;
        int Born;
        double Wages, SpousesWages;
        std::vector<double> Deductible, Other;
    } cases[] = {
        {"a share of the earnings",
         "Contribution % of Earnings|10",
         0,
         1980,
         30000,
         0,
         {3000, 3000},
         {0, 0}},
        {"no more than was earned",
         "Contribution % of Earnings|100",
         0,
         1980,
         1200,
         0,
         {1200, 1200},
         {0, 0}},
        {"the limit of the year",
         "Contribution % of Earnings|100",
         0,
         1960,
         90000,
         0,
         {5500, 5500},
         {0, 0}},
        {"1,000 more from the year in which the owner turns 50",
         "Contribution % of Earnings|100",
         10,
         1968,
         90000,
         0,
         {5500, 6500},
         {0, 0}},
        {"an amount of the planner's choice",
         "Contribution % of Earnings|100\nLargest Contribution a Year|800",
         12,
         1960,
         90000,
         0,
         {800, 800},
         {0, 0}},
        {"a spouse without earnings",
         "Contribution % of Earnings|100",
         3,
         1980,
         0,
         90000,
         {5500, 5500},
         {0, 0}},
        {"the earnings of both, with a spouse who has a plan",
         "Contribution % of Earnings|100",
         17,
         1980,
         60000,
         2000,
         {5500, 5500},
         {0, 0}},
        {"a Roth account needs earnings too",
         "Contribution % of Earnings|100",
         6,
         1980,
         2000,
         0,
         {0, 0},
         {2000, 2000}},
        {"an education account doesn't",
         "Contribution % of Earnings|100",
         9,
         1980,
         0,
         0,
         {0, 0},
         {2000, 2000}},
        {"from the first year on",
         "Contribution % of Earnings|10\nFirst Contribution Year|2018",
         0,
         1980,
         30000,
         0,
         {0, 3000},
         {0, 0}},
        {"up to the last one",
         "Contribution % of Earnings|10\nLast Contribution Year|2017",
         0,
         1980,
         30000,
         0,
         {3000, 0},
         {0, 0}},
        {"and before the withdrawals",
         "Contribution % of Earnings|10\nFirst Withdrawal Year|2018",
         0,
         1980,
         30000,
         0,
         {3000, 0},
         {0, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.What);
        TestStation station;
        Plan plan(station);
        const std::string terms = c.Terms;
        // Contributions start in 2017 unless the terms already contain the word "First". That also
        // matches "First Withdrawal Year", so the case about withdrawals runs without a first
        // contribution year and must still contribute in 2017.
        const std::string opened = terms.find("First") == std::string::npos
                                       ? terms + "\nFirst Contribution Year|2017"
                                       : terms;
        // The plan starts in 2017 and the labels contain that year, so the household is written
        // out here instead of taken from Persons(), whose label says 2020.
        EnterHousehold(
            plan, Replace("plan|2017|10\n13|Tax\n|13|Filing Status for 2017|J\n"
                          "|24|Client's Date of Birth|" +
                              std::to_string(c.Born) + "\n76|Salary\n|76|Wages in 2017|" +
                              DecimalText(c.Wages) + "\n83|Salary\n|83|Wages in 2017|" +
                              DecimalText(c.SpousesWages) + "\n" + Account("IRA", opened, c.Kind),
                          "|", "\t"));
        ConsolidationRun(plan).ReconsolidateSets();
        const auto years = [&](int line) {
            return std::vector{plan.GetLineValue(line, 1), plan.GetLineValue(line, 2)};
        };
        EXPECT_EQ(years(Line::ClientRetirementContributions), c.Deductible);
        EXPECT_EQ(years(Line::EmployeeContributions), c.Other);
    }
}

// 5 % of 65,000 is 3,250. A payout of 60 % leaves the account open and contributions go on, while
// one of 100 % closes it, and then the year of the payout itself gets no contribution either.
TEST(IraConsolidation, ContributionsEndWithTheAccount) {
    const auto paidIn = [](const std::string& share) {
        Accounts plan(
            Persons(1980, 1980, "S") + "76|Salary\n|76|Wages in 2020|65000\n" +
            Account("IRA", "Contribution % of Earnings|5\nFirst Contribution Year|2020", 0) +
            "|193|Date of the Payout|6/1/2021\n|193|% Paid Out as Lump Sum|" + share + "\n");
        return plan.Years(Line::ClientRetirementContributions, 1, 3);
    };
    EXPECT_THAT(paidIn("60"), ElementsAre(3250, 3250, 3250));
    EXPECT_THAT(paidIn("100"), ElementsAre(3250, 0, 0));
}

// Covered by a plan at work, single, 65,000 in the last projection: 70 % of the limit of 2017 can
// be deducted.
TEST(IraConsolidation, DeductiblePartFollowsTheIncomeOfTheLastProjection) {
    const std::string terms = "Contribution % of Earnings|100\nFirst Contribution Year|2020";
    // Both kinds deduct the same part. They differ in the rest: kind 2 still pays in the other
    // 5,500 - 3,850 = 1,650 without a deduction, kind 1 leaves it out.
    for (const int kind : {1, 2}) {
        Accounts plan(Persons(1980, 1980, "S") + "76|Salary\n|76|Wages in 2020|65000\n" +
                      Account("IRA", terms, kind));
        const double before = plan.Household.GetLineValue(Line::ClientRetirementContributions, 1);
        EXPECT_EQ(before, 5500) << "without a projection all can be deducted";
        // Stands in for a projection, whose income already has the 5,500 deducted: 59,500. The
        // consolidation must add the deduction back to reach 65,000; from there (72,000 - 65,000)
        // / 10,000 = 70 % of 5,500 is 3,850. The old contribution has to be read before the next
        // run replaces it.
        plan.Household.SetLineValue(Line::AdjustedGrossIncome, 1, 65000 - before);
        ConsolidationRun(plan.Household).ReconsolidateAllSets();
        const double deductible =
            plan.Household.GetLineValue(Line::ClientRetirementContributions, 1);
        EXPECT_EQ(deductible, 3850);
        EXPECT_EQ(plan.Household.GetLineValue(Line::EmployeeContributions, 1),
                  kind == 2 ? 5500 - deductible : 0);
    }
}

// --- Rollovers --------------------------------------------------------------------------------

// Enters the payouts once all accounts are there; receivers are named by their place.
struct Payout {
    // A place counted from 1, as in Accounts, and not a DSI.
    int From;
    int To;  // 0: a new account
    // Points to text owned by the caller, which has to live until EnterPayouts() returns.
    const char* Day;
    const char* Share;
};
// Enters and consolidates the payouts one after the other in the order of the list, so that order
// is part of what a test checks. Every payout goes into the same rows of its source, so a second
// one from the same account would overwrite the first.
void EnterPayouts(Accounts& plan, const std::vector<Payout>& payouts) {
    for (const Payout& payout : payouts) {
        const int receiver =
            payout.To == 0 ? 0 : plan.Household.SetLine(plan.SetLine(Line::Ira, payout.To)).Dsi;
        // Row 0 takes the day, row 7 the DSI of the receiver and row 8 the share rolled over. Row
        // 1, the share paid out as a lump sum, is left as it is.
        plan.Enter(payout.From, 2,
                   {{0, payout.Day}, {7, std::to_string(receiver)}, {8, payout.Share}});
    }
}

// The accounts are titled "IRA 1", "IRA 2" and so on, which is how notices name them. Without a
// growth rate the balances change through payouts alone, so sums can be checked exactly.
std::string Savings(int count, const std::string& terms = "Balance at Start of Plan|1000") {
    std::string text = Persons(1980, 1980);
    for (int i = 1; i <= count; ++i) text += Account("IRA " + std::to_string(i), terms);
    return text;
}

// Money goes from hand to hand through eight accounts, all of it on one day or a year apart.
TEST(Rollovers, DontDependOnTheOrderOfTheSets) {
    constexpr int kCount = 8;
    for (const bool sameDay : {true, false}) {
        for (const bool backwards : {false, true}) {
            SCOPED_TRACE(std::string(sameDay ? "same day" : "years apart") +
                         (backwards ? ", last set first" : ""));
            Accounts plan(Savings(kCount));
            // Maps a step of the chain to the place of an account. Backwards, the money starts in
            // the eighth set and ends in the first, so each receiver comes before its source.
            const auto place = [&](int i) { return backwards ? kCount + 1 - i : i; };
            // All days are stored before the first payout takes a pointer to one of them. Adding a
            // string later could move the others and leave those pointers dangling.
            std::vector<std::string> days;
            for (int i = 1; i < kCount; ++i) {
                days.push_back("7/1/" + std::to_string(sameDay ? 2024 : 2020 + i));
            }
            std::vector<Payout> payouts;
            for (int i = 1; i < kCount; ++i) {
                payouts.push_back(
                    {place(i), place(i + 1), days[static_cast<std::size_t>(i - 1)].c_str(), "100"});
            }
            EnterPayouts(plan, payouts);
            // The last payout is in 2027 at the latest, so the end of 2028 shows the final state.
            // The receiver holds all 8,000, and the household total below proves that no copy
            // stayed behind in another account.
            EXPECT_EQ(plan.Balances(place(kCount))[9], 1000 * kCount);
            EXPECT_EQ(plan.Household.GetLineValue(Line::IraBalance, 9), 1000 * kCount);
            EXPECT_THAT(plan.Planner.Shown, IsEmpty());
        }
    }
}

// What comes back on the same day stays until the next payout.
TEST(Rollovers, ThatGoInACircleEndAndKeepTheMoney) {
    // Each account passes on what it held before that day: 1,000, half of 1,000, and 1,000. The
    // first therefore ends with 1,000, the second with 500 + 1,000 = 1,500 and the third with 500.
    // The list has to start sorted by From, or the loop below would skip some of the six orders of
    // entry.
    std::vector<Payout> payouts{
        {1, 2, "7/1/2022", "100"}, {2, 3, "7/1/2022", "50"}, {3, 1, "7/1/2022", "100"}};
    do {
        Accounts plan(Savings(3));
        EnterPayouts(plan, payouts);
        // The total covers every year, so money that is lost or counted twice while it goes round
        // would show.
        EXPECT_THAT(plan.Years(Line::IraBalance, 0, 10), Each(3000));
        EXPECT_EQ(plan.Balances(1)[3], 1000);
        EXPECT_EQ(plan.Balances(2)[3], 1500);
        EXPECT_EQ(plan.Balances(3)[3], 500);
    } while (std::ranges::next_permutation(payouts, {}, &Payout::From).found);
}

// Edits touch just the source, yet the receiver must follow: 1,000 + 60 % of 1,000 = 1,600, then
// 1,000 + 60 % of 2,000 = 2,200. Clearing the day cancels the payout even though the receiver and
// the share stay entered.
TEST(Rollovers, FollowLaterChanges) {
    Accounts plan(Savings(2));
    EnterPayouts(plan, {{1, 2, "1/1/2022", "60"}});
    EXPECT_EQ(plan.Balances(2)[3], 1600);
    plan.Enter(1, 0, {{0, "2000"}});
    EXPECT_EQ(plan.Balances(2)[3], 2200);
    plan.Enter(1, 2, {{0, ""}});
    EXPECT_EQ(plan.Balances(1)[3], 2000);
    EXPECT_EQ(plan.Balances(2)[3], 1000);
}

// The new account takes over the owner and the growth rate. 1,000 has grown to 1,210 when it moves
// on the first day of 2022, and it earns the full year in its new place: 1,331. The old account
// was of kind 12, the new one is of kind 16.
TEST(Rollovers, OpenAnAccountWhereNoneIsNamed) {
    Accounts plan(Savings(1, "Balance at Start of Plan|1000\nGrowth Rate|10"));
    EnterPayouts(plan, {{1, 0, "1/1/2022", "100"}});
    EXPECT_EQ(plan.Household.SetDirectory(Line::Ira).Count, 2);
    LoadedSet opened = plan.Opened(Line::Ira, 2);
    EXPECT_EQ(GetEntryText(opened.ItemTexts[0], EntryTexts::First), "Rollover");
    EXPECT_EQ(opened.Characteristic(CharacteristicsField::Owner), 8);
    EXPECT_EQ(opened.Characteristic(CharacteristicsField::Kind), 16) << "it is converted";
    EXPECT_THAT(plan.Balances(2),
                ElementsAre(0, 0, 0, 1331, 1464, 1610, 1771, 1948, 2143, 2357, 2593));

    // A further run must find the account opened before and not add another one for the same
    // payout.
    ConsolidationRun(plan.Household).ReconsolidateAllSets();
    EXPECT_EQ(plan.Household.SetDirectory(Line::Ira).Count, 2);
}

// The owner turns 70 1/2 in 2023. Older plans hold accounts that no first year or code was entered
// for.
TEST(Rollovers, OpenAnAccountThatPaysTheRequiredMinimum) {
    const std::string owner = Persons(1953, 1953, "S");
    const std::string payout = "|193|Date of the Payout|6/1/2021\n|193|% Rolled Over|100\n";
    const std::string terms = "Balance at Start of Plan|274000";
    // 274,000 / 27.4 = 10,000 is due in 2023, plan year 4. The account opened for a 401(k) pays
    // it, but those opened for an IRA or a Roth IRA don't. With neither code nor first year
    // entered, the title "Rollover" decides: the same terms under "Savings" pay nothing. A code or
    // a later first year that was entered takes precedence.
    const struct {
        std::string Sets;
        double Paid;
    } cases[] = {
        {"55|401(k)\n|300|Owner (Code)|8\n|55|" + terms + "\n" + payout, 10000},
        {Account("IRA", terms) + payout, 0},
        {Account("Roth IRA", terms, AccountKind::Roth) + payout, 0},
        {Account("Rollover", terms), 10000},
        {Account("Rollover", terms + "\nWithdrawal Code|5"), 0},
        {Account("Rollover", terms + "\nFirst Withdrawal Year|2025"), 0},
        {Account("Savings", terms), 0},
    };
    for (const auto& [sets, paid] : cases) {
        Accounts plan(owner + sets);
        EXPECT_EQ(plan.Years(Line::ClientPensionIncome, 3, 4), (std::vector<double>{0, paid}))
            << sets;
        // The required payment must be the same in the profile for the death of the spouse.
        plan.SwitchTo(Profile::SpouseDeath, {11, 11, 2, 2});
        EXPECT_EQ(plan.Years(Line::ClientPensionIncome, 4, 4).front(), paid) << sets;
    }
}

// The odd balance and rate produce fractions by the day of the payout. Paying out 100 % must leave
// exactly 0, not a remainder from rounding, hence the comparison without a tolerance.
TEST(Rollovers, LeaveNoCentsBehind) {
    Accounts plan(
        "55|401(k)\n|55|Balance at Start of Plan|500001\n|55|Growth Rate|7.77\n"
        "|193|Date of the Payout|3/4/2022\n|193|% Rolled Over|100\n");
    EXPECT_EQ(plan.Years(Line::CompanyPlanBalance, 3, 4), (std::vector<double>{0, 0}));
}

TEST(Rollovers, IntoRothAccountsAreTaxed) {
    // The IRA holds 1,000 with a basis of 200, so 800 is taxable, and the cases differ in when:
    // 400 in each of the two years after 2010, 200 a year for four years from 1998 on, or all of
    // it in the year of the conversion.
    const struct {
        int FirstYear, Kind;
        std::vector<double> Income;                 // from the third plan year on
    } cases[] = {{2008, 16, {0, 400, 400, 0}},      // 2010: in the two years after it
                 {2008, 26, {800, 0, 0, 0}},        // or at once
                 {1996, 16, {200, 200, 200, 200}},  // 1998
                 {2020, 6, {800, 0, 0, 0}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(std::to_string(c.FirstYear) + ", kind " + std::to_string(c.Kind));
        Accounts plan("");
        const std::string roth =
            Account("Roth",
                    "First Contribution Year|" + std::to_string(c.FirstYear) +
                        "\nLast Contribution Year|" + std::to_string(c.FirstYear),
                    c.Kind);
        // The first year differs from case to case, so the plan is entered here with its own
        // start. The IRA comes first and the Roth account second, as the payout below expects.
        EnterHousehold(plan.Household, Replace("plan|" + std::to_string(c.FirstYear) + "|10\n" +
                                                   Account("IRA", "Balance at Start of Plan|1000") +
                                                   "|256|Basis at Start of Plan|200\n" + roth,
                                               "|", "\t"));
        const std::string day = "1/1/" + std::to_string(c.FirstYear + 2);
        EnterPayouts(plan, {{1, 2, day.c_str(), "100"}});
        // The payout falls in the third plan year, so the list starts with the year of the
        // conversion.
        EXPECT_EQ(plan.Years(Line::OtherIncomeNoncash, 3, 6), c.Income);
        EXPECT_EQ(plan.Balances(2)[3], 1000);
        EXPECT_EQ(
            plan.Values(Line::Basis, plan.Household.SetLine(plan.SetLine(Line::Ira, 2)).Dsi)[3],
            1000);
    }
}

// Money of an employer's Roth plan has been taxed, wherever it comes from.
TEST(Rollovers, IntoARoth401kAreTaxed) {
    // The receiver is given directly by its DSI, so the Roth plan must remain the first set. The
    // plan has no basis entered, so all 500,000 is income of 2022 and becomes basis of the
    // receiver, while the total of the company plans stays the same.
    Accounts plan(
        "55|Roth 401(k)\n|300|Kind of Plan or Dollar Limit|23\n|300|Owner (Code)|8\n"
        "55|401(k)\n|300|Kind of Plan or Dollar Limit|13\n|300|Owner (Code)|8\n"
        "|55|Balance at Start of Plan|500000\n|193|Date of the Payout|3/1/2022\n"
        "|193|% Rolled Over|100\n|193|Receiving Account (DSI)|1\n");
    EXPECT_EQ(plan.Years(Line::OtherIncomeNoncash, 2, 4), (std::vector<double>{0, 500000, 0}));
    EXPECT_EQ(plan.Years(Line::CompanyPlanBalance, 3, 3).front(), 500000);
    EXPECT_EQ(plan.Years(Line::Basis, 3, 3).front(), 500000);
}

// The owner is 72 in 2022. Sections 402(c)(4)(B) and 408(d)(3)(E): what the law wants to be paid
// out can't be rolled over, however the day and the growth fall.
TEST(Rollovers, LeaveTheRequiredDistributionOfTheYear) {
    for (const char* growth : {"0", "5", "-20"}) {
        for (const char* day : {"1/1/2022", "7/1/2022", "12/31/2022"}) {
            SCOPED_TRACE(std::string(growth) + " % on " + day);
            const std::string terms =
                "Balance at Start of Plan|500000\nFirst Withdrawal "
                "Year|2021\nWithdrawal Code|8\nGrowth Rate|";
            // The receiver doesn't grow, so the growth rate under test acts on the source alone.
            Accounts plan(Persons(1950, 1950) + Account("IRA", terms + growth) +
                          Account("New IRA", "Growth Rate|0"));
            // Read before the payout is entered, as the amount to compare with. It is the balance
            // at the end of 2021 divided by 25.6, the divisor for age 72.
            const double required = plan.Years(Line::ClientPensionIncome, 3, 3).front();
            EXPECT_NEAR(required, plan.Balances(1)[2] / 25.6, 0.5);
            EnterPayouts(plan, {{1, 2, day, "100"}});
            EXPECT_NEAR(plan.Years(Line::ClientPensionIncome, 3, 3).front(), required, 1);
            // The source ends empty although the required amount wasn't rolled over: it was paid
            // to the owner as income.
            EXPECT_EQ(plan.Balances(1)[3], 0);
            // A loose lower bound that holds for all three rates. At -20 % about 305,000 is left
            // after 2021, and a full further year of loss and the required payment still leave
            // some 232,000.
            EXPECT_GT(plan.Balances(2)[3], 200000);
        }
    }
    // A lump sum counts as paid out.
    Accounts plan(Persons(1950, 1950) +
                  Account("IRA",
                          "Balance at Start of Plan|100000\nFirst Withdrawal Year|2022\n"
                          "Withdrawal Code|7") +
                  Account("New IRA", "Growth Rate|0"));
    // Only the share is entered here; the day comes with the payout on the next line, which leaves
    // this row alone. The required 100,000 / 25.6 = 3,906 is covered by the lump sum of 20,000, so
    // income is 20,000 and not more, and the full 80 % can be rolled over.
    plan.Enter(1, 2, {{1, "20"}});
    EnterPayouts(plan, {{1, 2, "7/1/2022", "80"}});
    EXPECT_EQ(plan.Balances(2)[3], 80000);
    EXPECT_EQ(plan.Years(Line::ClientPensionIncome, 3, 3).front(), 20000);
}

// --- Wrong entries ----------------------------------------------------------------------------

TEST(RetirementPlans, WrongEntriesAreReportedAndHarmNoOtherSet) {
    Accounts plan(Savings(3, "Balance at Start of Plan|1000\nGrowth Rate|5"));
    // The third account takes part in no payout and serves as the reference. It has the same terms
    // as the first, so it also shows what that one must hold once its payout is ignored.
    const std::vector<double> untouched = plan.Balances(3);

    LoadedSet account = plan.Opened(Line::Ira, 1);
    // These two are refused on entry and never consolidated. The wrong values further down are
    // accepted on entry and reported by the consolidation.
    EXPECT_FALSE(EnterItemText(account, 2, 7, "99").Accepted);  // there is no such set
    EXPECT_FALSE(EnterItemText(account, 0, 7, "13").Accepted);  // nor such a withdrawal code

    // Expects exactly one notice, headed by the title of the account, and clears it so that the
    // next call counts from zero. The account itself must still be calculated: 1,000 with 5 %
    // growth is 1,050 and then 1,102.5, rounded to 1,103.
    const auto expectNotice = [&](const std::string& text) {
        ASSERT_EQ(plan.Planner.Shown.size(), 1U) << text;
        EXPECT_THAT(plan.Planner.Shown[0].Text, HasSubstr("IRA 1\r\n"));
        EXPECT_THAT(plan.Planner.Shown[0].Text, HasSubstr(text));
        plan.Planner.Shown.clear();
        EXPECT_EQ(plan.Balances(1)[2], 1103);
        EXPECT_EQ(plan.Balances(3), untouched);
    };
    plan.Enter(1, 13, {{7, "45"}});
    expectNotice("There is no kind of account 45.");
    // Restores the valid kind first, as otherwise the next check would find more than the one
    // notice it allows for.
    plan.Enter(1, 13, {{7, "12"}});
    plan.Enter(1, 0, {{4, "1950"}});
    expectNotice("The year 1950 lies before the owner's birth in 1980.");
    plan.Enter(1, 0, {{4, ""}});

    EnterPayouts(plan, {{1, 2, "1/1/2023", "100"}});
    // The payout of the first account now names a receiver that no longer exists. Notices shown up
    // to this point are dropped, so the count below covers the consolidation that follows.
    plan.Household.DeleteSet(plan.Household.SetLine(plan.SetLine(Line::Ira, 2)).Dsi);
    plan.Planner.Shown.clear();
    // Opened after the deletion and consolidated without a new entry, because the rows of the
    // payout are still filled in and just their receiver is gone.
    LoadedSet source = plan.Opened(Line::Ira, 1);
    ConsolidateEditedSet(source, "IRA 1");
    ASSERT_EQ(plan.Planner.Shown.size(), 1U);
    EXPECT_THAT(plan.Planner.Shown[0].Text,
                HasSubstr("IRA 1\r\nRollover sets could not be found--rollover info ignored"));
    EXPECT_EQ(plan.Balances(1), untouched);
}

// --- Lump sums --------------------------------------------------------------------------------

// Form 4972: months before 1974 count as capital gain.
TEST(LumpSums, YearsBefore1974AreCapitalGain) {
    // January 1972 to December 2021 makes 600 months, 24 of them before 1974, so 24 / 600 = 4 % of
    // 60,000 = 2,400 is capital gain. The second pension states its part of 2,000 itself, and that
    // amount is used. The third falls in 2035 and must not show up in the years read here.
    ConsolidatedPlan plan(
        "82|Old Pension\n|82|Year of the Distribution|2021\n|82|Month of the Distribution|12\n"
        "|82|Taxable Amount|60000\n|82|Year Participation Began|1972\n"
        "82|Other Pension\n|82|Year of the Distribution|2022\n|82|Taxable Amount|5000\n"
        "|82|Capital Gain Part|2000\n"
        "82|After the Plan\n|82|Year of the Distribution|2035\n|82|Taxable Amount|7000\n");
    EXPECT_THAT(plan.Years(Line::LumpSumCapitalGain, 1, 4), ElementsAre(0, 2400, 2000, 0));
    EXPECT_THAT(plan.Years(Line::LumpSumOrdinaryIncome, 1, 4), ElementsAre(0, 57600, 3000, 0));
    // The two parts add up to the whole distribution: 2,400 + 57,600 = 60,000 and 2,000 + 3,000 =
    // 5,000.
    EXPECT_THAT(plan.Years(Line::ClientLumpSum, 1, 4), ElementsAre(0, 60000, 5000, 0));
}

}  // namespace
}  // namespace zintra
