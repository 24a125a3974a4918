// Contributions to 401(k) and other plans of an employer, entered as a planner types them.
#include <gmock/gmock.h>

#include "core/retirement_terms.h"
#include "core/station/station.h"
#include "entry/evaluation.h"
#include "platform/number.h"
#include "tax/tax_law.h"
#include "tests/consolidation/consolidated_plan.h"

namespace zintra {
namespace {

using testing::Each;
using testing::ElementsAre;

// The labels contain the first plan year, so it has to be the year that the plan is entered with.
// The line break at the end lets plans be appended.
std::string Earner(int birthYear, double wages, int firstPlanYear, double inflation = 0) {
    const std::string first = std::to_string(firstPlanYear);
    return "13|Tax\n|24|Client's Date of Birth|" + std::to_string(birthYear) +
           "\n|16|Inflation Rate for " + first + "|" + DecimalText(inflation) +
           "\n76|Salary\n|76|Wages in " + first + "|" + DecimalText(wages) + "\n";
}

// The own share is entered as deductible in full, so outside Roth plans it is found under
// Deductible. The kind is a bare number, and one like 5000 is taken as a dollar limit instead.
std::string PlanOfKind(int kind, double ownShare, double companyShare) {
    return "55|Savings\n|55|Company Contribution %|" + DecimalText(companyShare) +
           "\n|55|Employee Contribution %|" + DecimalText(ownShare) +
           "\n|55|Part of Own Share Deductible|100\n|300|Kind of Plan or Dollar Limit|" +
           std::to_string(kind) + "\n";
}

// What goes into the plans in one year. The owner's money is split into the first two amounts;
// TaxedPay is the part of the company's share that is taxed at once.
struct Contributions {
    double Deductible = 0;
    double Nondeductible = 0;
    double Company = 0;
    double TaxedPay = 0;
    // Compares without tolerance, so expected amounts have to be those after rounding.
    bool operator==(const Contributions&) const = default;
};
std::ostream& operator<<(std::ostream& out, const Contributions& paid) {
    return out << "deductible " << paid.Deductible << ", nondeductible " << paid.Nondeductible
               << ", company " << paid.Company << ", taxed pay " << paid.TaxedPay;
}

// These are sums over the plans of the household, not the amounts of one set: two plans with 4,000
// and 2,000 give 6,000.
Contributions PaidIn(ConsolidatedPlan& plan, int yearIndex) {
    const auto value = [&](int line) { return plan.Household.GetLineValue(line, yearIndex); };
    return {value(Line::ClientRetirementContributions), value(Line::EmployeeContributions),
            value(Line::EmployerContributions), value(Line::ClientNoncashPay)};
}

// --- Limits -----------------------------------------------------------------------------------

// Figures from the yearly announcements of the IRS. The owner turns 50 in the year.
TEST(CompanyPlanLimits, AreThoseOfTheLaw) {
    struct Case {
        int Year;
        int Kind;
        double Wages;
        double OwnShare;
        double CompanyShare;
        double Own;
        double Company;
    };
    // Shares and wages are set high enough that the limits decide. Kind 5 in 2005: 5 % of 200,000
    // would be 10,000 from each side, but both share 14,000, so 4,000 are left for the company.
    // Kind 1 in 2004: the own 20,500 are 10 % of the 205,000 of pay that count, and the company's
    // 30 % are cut to the rest of 41,000. Kind 1 in 2009: 24,500 are 10 % of 245,000, not of
    // 900,000.
    const Case cases[] = {
        {2001, 13, 900000, 100, 0, 10500, 0},  // 401(k): no catch-up yet
        {2002, 13, 900000, 100, 0, 12000, 0},
        {2006, 13, 900000, 100, 0, 20000, 0},
        {2011, 13, 900000, 100, 0, 22000, 0},
        {2012, 3, 900000, 100, 0, 17000, 0},
        {2015, 13, 900000, 100, 0, 24000, 0},
        {2001, 15, 900000, 100, 0, 8500, 0},  // 457
        {2005, 15, 900000, 100, 0, 18000, 0},
        {2005, 5, 200000, 5, 5, 10000, 4000},  // the company's part counts too
        {1996, 17, 100000, 100, 0, 0, 0},      // SIMPLE plans began in 1997
        {2001, 17, 100000, 100, 0, 6500, 3000},
        {2012, 17, 100000, 100, 0, 14000, 3000},
        {2017, 18, 300000, 100, 0, 15500, 5400},
        {2001, 1, 900000, 100, 0, 35000, 0},  // contributions of both
        {2004, 1, 900000, 10, 30, 20500, 20500},
        {2017, 1, 900000, 0, 30, 0, 54000},
        {2009, 1, 900000, 0, 10, 0, 24500},  // pay that counts
        {2001, 4, 100000, 0, 40, 0, 15000},  // SEP: a share of the pay
        {2017, 4, 100000, 0, 40, 0, 25000},
    };
    ConsolidatedPlan plan("");
    for (const Case& c : cases) {
        // Enter replaces the earlier entries; otherwise the sums of PaidIn would grow from case to
        // case. The year tested becomes the first plan year, index 1.
        plan.Enter(
            Earner(c.Year - 50, c.Wages, c.Year) + PlanOfKind(c.Kind, c.OwnShare, c.CompanyShare),
            c.Year);
        EXPECT_EQ(PaidIn(plan, 1), (Contributions{c.Own, 0, c.Company, 0}))
            << "kind " << c.Kind << " in " << c.Year;
    }
}

// Born 1960, so that every year has the catch-up.
TEST(CompanyPlanLimits, GrowWithTheInflationOfThePlan) {
    const auto own = [](double inflation) {
        ConsolidatedPlan plan(Earner(1960, 900000, 2017, inflation) + PlanOfKind(13, 100, 0), 2017);
        return plan.Years(Line::ClientRetirementContributions, 1, 6);
    };
    EXPECT_THAT(own(0), Each(24000));
    // The limit and the catch-up grow separately, in steps of 500. The growth does not start from
    // the rounded limit of the year before: 19,000 x 1.03 is 19,570, yet the next limit is 20,000.
    EXPECT_THAT(own(3), ElementsAre(24000, 18500 + 6000, 19000 + 6000, 20000 + 6500, 20500 + 6500,
                                    21000 + 7000));
}

TEST(CompanyPlanLimits, FallBackWhenTheActOf2001IsSwitchedOff) {
    ConsolidatedPlan plan("");
    // Set before Enter, because the results read afterwards are computed there.
    plan.Options.SetupNumbers[static_cast<int>(TaxLawSwitch::PensionRules)] = 1;
    const auto own = [&](int kind) {
        plan.Enter(Earner(1960, 900000, 2012) + PlanOfKind(kind, 100, 0), 2012);
        return plan.Years(Line::ClientRetirementContributions, 1, 2);
    };
    // 2012 still has the limits of the act. In 2013 the limit of kind 13 falls from 17,000 to
    // 14,500, and the catch-up of 5,500 is gone.
    EXPECT_THAT(own(13), ElementsAre(17000 + 5500, 14500));
    EXPECT_THAT(own(11), ElementsAre(50000, 45000));
    EXPECT_THAT(own(16), ElementsAre(17000 + 5500, 11500));
}

// --- Contributions ----------------------------------------------------------------------------

// A salary of 100,000; the owner turns 57, and 65 in 2025.
TEST(CompanyPlanContributions, FollowTheEntries) {
    struct Case {
        const char* Description;
        int Kind;
        const char* Entries;
        Contributions Paid;
    };
    // A negative company share is a match: -50 on 6,000 of own money gives 3,000. The full
    // catch-up adds 6,000. Half of it is 3,000, of which the company pays a quarter, 750, and the
    // owner 2,250, so 8,250 in all. A catch-up entry of -7000 caps the own money at 7,000. Under a
    // dollar limit of 5,000 the owner's 3,000 go first and the company's 4,000 are cut to 2,000.
    // Without an own share there is no catch-up.
    const Case cases[] = {
        {"company matches half",
         3,
         "|55|Employee Contribution %|6\n|55|Company Contribution %|-50\n",
         {6000, 0, 3000, 0}},
        {"parts taxed at once",
         3,
         "|55|Employee Contribution %|6\n|55|Part of Own Share Deductible|40\n"
         "|55|Company Contribution %|10\n|55|Company Share Taxed at Once|30\n",
         {2400, 3600, 7000, 3000}},
        {"all of the catch-up", 13, "|55|Employee Contribution %|6\n", {12000, 0, 0, 0}},
        {"half of it, a quarter by the company",
         13,
         "|55|Employee Contribution %|6\n|300|Catch-Up Contribution %|50\n"
         "|300|Catch-Up Paid by Company|25\n",
         {8250, 0, 750, 0}},
        {"none of it",
         13,
         "|55|Employee Contribution %|6\n|300|Catch-Up Contribution %|0\n",
         {6000, 0, 0, 0}},
        {"nothing to catch up", 13, "|55|Company Contribution %|5\n", {0, 0, 5000, 0}},
        {"a largest contribution",
         13,
         "|55|Employee Contribution %|6\n|300|Catch-Up Contribution %|-7000\n",
         {7000, 0, 0, 0}},
        {"a dollar limit for both",
         5000,
         "|55|Employee Contribution %|3\n|55|Company Contribution %|4\n",
         {3000, 0, 2000, 0}},
        {"no limits",
         0,
         "|55|Employee Contribution %|100\n|55|Company Contribution %|150\n",
         {100000, 0, 150000, 0}},
        {"Roth: taxed, and nothing of the company",
         23,
         "|55|Employee Contribution %|6\n|55|Company Contribution %|5\n"
         "|300|Catch-Up Paid by Company|50\n",
         {0, 12000, 0, 0}},
        {"SIMPLE: the match stops at the own part",
         7,
         "|55|Employee Contribution %|2\n",
         {2000, 0, 2000, 0}},
        {"SIMPLE: the match stops at 3 percent",
         7,
         "|55|Employee Contribution %|5\n",
         {5000, 0, 3000, 0}},
        {"SIMPLE: fixed part", 8, "", {0, 0, 2000, 0}},
        {"SIMPLE: chosen part",
         9,
         "|55|Employee Contribution %|4\n|55|Company Contribution %|-50\n",
         {4000, 0, 2000, 0}},
    };
    ConsolidatedPlan plan("");
    for (const Case& c : cases) {
        std::string entries = c.Entries;
        // Without this entry the own share would count as nondeductible. The case that enters a
        // percentage itself keeps it, and the Roth case has to stay nondeductible in spite of the
        // 100.
        if (entries.find("Deductible") == std::string::npos) {
            entries += "|55|Part of Own Share Deductible|100\n";
        }
        plan.Enter(Earner(1960, 100000, 2017) + "55|Savings\n" + entries +
                       "|300|Kind of Plan or Dollar Limit|" + std::to_string(c.Kind) + "\n",
                   2017);
        EXPECT_EQ(PaidIn(plan, 1), c.Paid) << c.Description;
    }
}

// Of 100,000 from a business 92,350 count, as for the tax on them. What the business
// matches, 3 percent, is its owner's money.
TEST(CompanyPlanContributions, OfAnOwnBusinessAreItsOwners) {
    const auto paidOn = [](const std::string& wages) {
        ConsolidatedPlan plan("");
        plan.Enter("13|Tax\n|24|Client's Date of Birth|1980\n76|Salary\n|76|Wages in 2017|" +
                       wages + "\n77|Practice\n|77|Income in 2017|100000\n" + PlanOfKind(17, 20, 0),
                   2017);
        return PaidIn(plan, 1);
    };
    // 20 % of 92,350 is 18,470, more than the limit of 12,500. The match is 3 % of 92,350, which
    // is 2,770.50, rounded to 2,771.
    EXPECT_EQ(paidOn("0"), (Contributions{12500 + 2771, 0, 0, 0}));
    // On the salary of 10,000 the match of 3 % does come from a company: 300.
    EXPECT_EQ(paidOn("10000"), (Contributions{12500 + 2771, 0, 300, 0}));
}

TEST(CompanyPlanContributions, AreMadeInTheirYears) {
    // The first withdrawal in 2024 ends the contributions after 2023, although 2025 is entered as
    // their last year.
    ConsolidatedPlan plan(Earner(1960, 100000, 2020) + PlanOfKind(3, 6, 0) +
                          "|55|First Contribution Year|2021\n|55|Last Contribution Year|2025\n"
                          "|55|First Withdrawal Year|2024\n");
    const auto own = [&] { return plan.Years(Line::ClientRetirementContributions, 1, 6); };
    EXPECT_THAT(own(), ElementsAre(0, 6000, 6000, 6000, 0, 0));

    plan.SwitchTo(Profile::ClientDisability, {3, 11, 11, 11});  // no wages from 2022 on
    EXPECT_THAT(own(), ElementsAre(0, 6000, 0, 0, 0, 0));
    // In the year of the death, 2022, nothing is paid in any more, even though that year still has
    // wages.
    plan.SwitchTo(Profile::ClientDeath, {11, 3, 11, 11});  // wages of the year of the death
    EXPECT_THAT(own(), ElementsAre(0, 6000, 0, 0, 0, 0));

    // Without a first year the contributions begin with the plan, and the last year entered is
    // included.
    plan.Enter(Earner(1960, 100000, 2020) + PlanOfKind(3, 6, 0) +
               "|55|Last Contribution Year|2022\n");
    EXPECT_THAT(own(), ElementsAre(6000, 6000, 6000, 0, 0, 0));
}

// Normal retirement in 2025: the late catch-up doubles the limit of 2022 to 2024, in place of the
// one for age.
TEST(CompanyPlanContributions, RiseBeforeRetirementInLate457Plans) {
    // 18,000 doubled is 36,000; with the 6,000 for age on top it would be 42,000. In the year of
    // retirement itself the usual 24,000 return.
    ConsolidatedPlan plan(Earner(1960, 900000, 2020) + PlanOfKind(16, 100, 0));
    EXPECT_THAT(plan.Years(Line::ClientRetirementContributions, 1, 6),
                ElementsAre(24000, 24000, 36000, 36000, 36000, 24000));
}

// Sections 402(g) and 414(v): what somebody pays into all plans together is limited, 18,000 in 2017
// and 6,000 more from age 50 on. Plans of the government have a limit of their own.
TEST(CompanyPlanContributions, OfOneOwnerShareTheirLimit) {
    const auto plan = [](int kind, double share, const char* owner = "8") {
        return PlanOfKind(kind, share, 0) + "|300|Owner (Code)|" + owner + "\n";
    };
    // 10 % of 200,000 is 20,000, so one plan can use up the 18,000. The catch-up once: 5,000 +
    // 5,000 + 6,000. Kind 3 has no catch-up, so 18,000 go there and 6,000 into kind 13. The SIMPLE
    // plan takes 12,500 and leaves 5,500. Kind 15 has 18,000 of its own, and kind 0 keeps its
    // 20,000 beside the 18,000 of the other.
    const struct {
        const char* What;
        int Born;
        std::string Plans;
        double Own;
    } cases[] = {
        {"two at the limit", 1980, plan(13, 10) + plan(13, 10), 18000},
        {"with the catch-up", 1960, plan(13, 10) + plan(13, 10), 24000},
        {"the catch-up once", 1960, plan(13, 2.5) + plan(13, 2.5), 16000},
        {"the catch-up where the plan has one", 1960, plan(3, 10) + plan(13, 1), 24000},
        {"a Roth plan first", 1980, plan(23, 5) + plan(13, 10), 18000},
        {"a SIMPLE plan", 1980, plan(7, 10) + plan(13, 10), 18000},
        {"a plan of the government", 1980, plan(13, 10) + plan(15, 10), 36000},
        {"plans without such a limit", 1980, plan(0, 10) + plan(13, 10), 38000},
    };
    ConsolidatedPlan household("");
    for (const auto& c : cases) {
        household.Enter(Earner(c.Born, 200000, 2017) + c.Plans, 2017);
        const Contributions paid = PaidIn(household, 1);
        // Roth money is nondeductible but uses up the same limit, so both parts are added.
        EXPECT_EQ(paid.Deductible + paid.Nondeductible, c.Own) << c.What;
    }

    // The later one makes room, and takes it again.
    household.Enter(Earner(1980, 200000, 2017) + plan(13, 5) + plan(13, 10), 2017);
    // Edits the first plan alone; the second has to follow although it is not opened.
    const auto enterShareOfFirst = [&](const char* share) {
        LoadedSet first = household.Opened(Line::CompanyRetirementPlan);
        ASSERT_TRUE(EnterItemText(first, 0, CompanyTerm::OwnShare, share).Accepted);
        ConsolidateEditedSet(first, "Savings");
    };
    // PaidIn would give 18,000 for both plans after each edit, so the amount is read from the row
    // that shares the Dsi of the second plan.
    const auto ofSecond = [&] {
        const int dsi =
            household.Household.SetLine(household.SetLine(Line::CompanyRetirementPlan, 2)).Dsi;
        return household.Household.GetSetLineValue(
            household.Household.FindSetLine(Line::ClientRetirementContributions, dsi), 1);
    };
    // The second plan asks for 20,000 each time and gets what the first leaves of 18,000: here
    // 10,000 are gone, then 2,000, then all of it.
    EXPECT_EQ(ofSecond(), 8000);
    enterShareOfFirst("1");
    EXPECT_EQ(ofSecond(), 16000);
    enterShareOfFirst("9");
    EXPECT_EQ(ofSecond(), 0);
}

// --- Entries ----------------------------------------------------------------------------------

TEST(CompanyPlan, NamesTheSetOfAWrongEntry) {
    ConsolidatedPlan plan(Earner(1960, 100000, 2020) + PlanOfKind(3, 6, 0) +
                          "55|Odd Kind\n|55|Employee Contribution %|4\n"
                          "|300|Kind of Plan or Dollar Limit|25\n"
                          "55|Too Early\n|55|Employee Contribution %|2\n"
                          "|55|First Contribution Year|1950\n"
                          "55|After Tax\n|55|Company Contribution %|3\n"
                          "|300|Kind of Plan or Dollar Limit|24\n");
    // Computes the sets in a run of its own, whose notices reach the planner with ShowNotices.
    ConsolidationRun run(plan.Household);
    run.ReconsolidateAllSets();
    run.ShowNotices();
    // One notice for each of the three wrong sets, and none for the plan that is right.
    ASSERT_EQ(plan.Planner.Shown.size(), 3);
    EXPECT_TRUE(plan.Planner.Said("Odd Kind\r\nThere is no kind of plan 25"));
    EXPECT_TRUE(plan.Planner.Said("Too Early\r\nThe year 1950 lies before"));
    EXPECT_TRUE(
        plan.Planner.Said("After Tax\r\nA Roth plan takes no contributions of the company"));
    // The wrong sets still pay in: 4,000 and 2,000, nondeductible because no deductible part is
    // entered. The company's 3 % for the Roth plan are dropped.
    EXPECT_EQ(PaidIn(plan, 1), (Contributions{6000, 4000 + 2000, 0, 0}));
}

}  // namespace
}  // namespace zintra
