// Entries that a what-if profile has of its own, for every kind of data of the sample plan.
#include <gmock/gmock.h>

#include "consolidation/consolidation.h"
#include "core/names.h"
#include "core/plan_document.h"
#include "core/plan_file.h"
#include "core/retirement_terms.h"
#include "engine/plan_parameters.h"
#include "engine/plan_reformat.h"
#include "engine/restore_scenarios.h"
#include "entry/evaluation.h"
#include "entry/input_form.h"
#include "platform/text.h"
#include "tests/engine/computed_plan.h"

namespace zintra {
namespace {

struct SampleProfile : TestStation {
    PlanDocument Document{*this};
    Plan& Household = Document.Open();
    Computation Results{Household};

    Figures Compute() {
        Results.SelectAlternative(Profile::CommonData);
        Results.SelectAlternative(Profile::Retirement);
        return FiguresOf(Household);
    }
    // Enters once more what the base plan says, now as the profile's own.
    void Repeat(int setType, int dsi) {
        LoadedSet set(Household);
        set.Open(setType, dsi);
        for (int item = 0; item < ItemCount; ++item) {
            if (set.ItemLayout[item].Line == 0 || set.ItemLayout[item].Editable == 0) continue;
            EntryTexts texts;
            UnpackEntryTexts(set.CommonItemTexts[item], texts);
            texts[EntryTexts::First].clear();
            EnterItemTexts(set, item, texts);
        }
        ConsolidateEditedSet(set, GetSetCaption(Household, set.MainSetLine()));
    }
};

TEST(OwnEntriesTest, RepeatingTheCommonDataChangesNothing) {
    SampleProfile plan;
    ASSERT_TRUE(plan.Document.LoadPlanFile(plan.Disk.ProgramDirectory / "Plans" / "Sample.zin"));
    const Figures before = plan.Compute();
    int sets = 0;
    for (int setType = Line::BankAccounts; setType < InputLineCount; ++setType) {
        const int main = plan.Household.SetDirectory(setType).First;
        if (plan.Household.SetLine(main).SetType != setType ||
            BelongsToHousehold(setType, setType)) {
            continue;
        }
        ++sets;
        plan.Repeat(setType, plan.Household.SetLine(main).Dsi);
        EXPECT_EQ(Difference(before, plan.Compute()), "") << GetLineName(plan.Household, setType);
        EXPECT_GT(RestoreScenario(plan.Household, Profile::Retirement, Restoration::Clear, 25, 360),
                  0)
            << GetLineName(plan.Household, setType);
        EXPECT_EQ(Difference(before, plan.Compute()), "") << GetLineName(plan.Household, setType);
    }
    EXPECT_GT(sets, 25);
}

// In the years without an own entry the common one goes on, and follows the wages of the profile.
TEST(OwnEntriesTest, KeepFollowingOtherValuesOnceThePlanWasSaved) {
    ComputedPlan plan(Couple +
                      "76|Salary\n|76|Wages in 2017|90000\n"
                      "136|Charity\n|136|Gifts in 2017|?76*0.1\n");
    plan.Results.SelectAlternative(Profile::ClientDeath);
    LoadedSet gifts(plan.Household);
    gifts.Open(Line::Charity50Cash, plan.Household.SetDirectory(Line::Charity50Cash).FirstDsi);
    constexpr int kLaterYear = 5;
    EXPECT_TRUE(EnterItemText(gifts, 0, kLaterYear, "300").Accepted);
    ConsolidateEditedSet(gifts, "Charity");
    plan.Results.Recalculate();
    const Figures before = FiguresOf(plan.Household);
    EXPECT_EQ(plan.Years(Line::Charity50Cash, 1, 5), (std::vector<double>{9000, 0, 0, 0, 300}));

    Plan reopened = ReadPlan(plan, WritePlan(plan.Household));
    Computation results(reopened);
    results.SelectAlternative(Profile::ClientDeath);
    EXPECT_EQ(Difference(before, FiguresOf(reopened)), "");
}

// Born 1972, the client retires at 67 and can't work from 2018 to 2020. Back at work, he
// doesn't earn for life; what he is paid after the retirement has an entry of its own.
TEST(OwnEntriesTest, PayEndsWithTheWorkingLife) {
    constexpr int kYears = 40;
    const auto yearIndex = [](int year) { return year - 2016; };
    ComputedPlan plan(
        "13|Tax\n|13|Filing Status for 2017|S\n|24|Client's Date of Birth|1972\n"
        "|24|Client Retirement Age|67\n|24|Client Life Expectancy|80\n"
        "|24|Year of Client's Disability|2018\n76|Job\n|76|Wages in 2017|98000\n",
        2017, kYears);
    plan.Results.SelectAlternative(Profile::ClientDisability);
    LoadedSet job(plan.Household);
    const int wages = plan.Household.SetDirectory(Line::ClientWages).First;
    job.Open(Line::ClientWages, plan.Household.SetLine(wages).Dsi);
    EnterItemText(job, 0, yearIndex(2021), "105000");
    EnterItemText(job, 0, yearIndex(2040), "9000");
    ConsolidateEditedSet(job, "Job");
    plan.Results.Recalculate();

    std::vector<double> paid;
    for (const int year : {2017, 2020, 2021, 2038, 2039, 2040, 2051, 2052}) {
        paid.push_back(plan.At(Line::ClientWages, yearIndex(year)));
    }
    EXPECT_THAT(paid, testing::ElementsAre(98000, 0, 105000, 105000, 0, 9000, 9000, 0));
}

// Growth goes on from the pay of the year before, which has ended here, not from that of the base
// plan.
TEST(OwnEntriesTest, NothingGrowsFromPayThatHasEnded) {
    ComputedPlan plan(
        "13|Tax\n|13|Filing Status for 2017|S\n|24|Client's Date of Birth|1972\n"
        "|24|Year of Client's Disability|2018\n76|Job\n|76|Wages in 2017|98000\n"
        "|76|Wages in 2018|%3\n");
    plan.Results.SelectAlternative(Profile::ClientDisability);
    LoadedSet job(plan.Household);
    job.Open(Line::ClientWages, plan.Household.SetDirectory(Line::ClientWages).FirstDsi);
    EnterItemText(job, 0, 5, "%2");
    ConsolidateEditedSet(job, "Job");
    plan.Results.Recalculate();
    const std::vector<double> paid{98000, 0, 0, 0, 0, 0};
    EXPECT_EQ(plan.Years(Line::ClientWages, 1, 6), paid);
    plan.Results.SelectAlternative(Profile::CommonData);
    plan.Results.SelectAlternative(Profile::ClientDisability);
    EXPECT_EQ(plan.Years(Line::ClientWages, 1, 6), paid);
}

// Who works again draws no disability benefit any more.
TEST(OwnEntriesTest, EnteredNothingEndsTheComputedBenefits) {
    ComputedPlan plan(
        "13|Tax\n|13|Filing Status for 2017|S\n|24|Client's Date of Birth|1972\n"
        "|24|Year of Client's Disability|2018\n186|Social Security\n"
        "|186|Client: Age Work Began|22\n|186|Client: Past Earnings Level|90\n"
        "106|Benefits\n|106|Benefits in 2020|0\n|300|Owner (Code)|8\n");
    plan.Results.SelectAlternative(Profile::ClientDisability);
    EXPECT_GT(plan.At(Line::SocialSecurityBenefits, 3), 20000);
    EXPECT_EQ(plan.At(Line::SocialSecurityBenefits, 4), 0);
}

// Pay that a scenario has of its own ends with the event, also when that gets another year, and
// contributions end with it. After the death the same button serves the next spouse.
TEST(OwnEntriesTest, EndWithTheEventWhereverItMoves) {
    struct Case {
        const char* What;
        int Line;
        int Row;
        const char* Death;              // entered after the pay, or empty
        int FirstYear;                  // to which the plan is moved after it
        std::vector<double> FromStart;  // of that line
    };
    const std::string household =
        "13|Tax\n|13|Filing Status for 2017|J\n|24|Client's Date of Birth|4/27/1960\n"
        "|24|Spouse's Date of Birth|4/27/1960\n|24|Client Retirement Age|65\n"
        "|24|Client Life Expectancy|80\n|24|Year of Client's Death|2019\n"
        "76|Wages\n|76|Wages in 2017|50000\n"
        "56|Plan\n|159|Contributions in 2017|1000\n";
    for (const Case& c :
         {Case{"a later death", Line::ClientWages, 1, "2021", 2017, {7, 7, 7, 7, 0}},
          Case{"an earlier death", Line::ClientWages, 1, "2018", 2017, {7, 0, 0}},
          Case{"a moved plan", Line::ClientWages, 1, "0", 2018, {7, 0, 0}},
          Case{"twice", Line::ClientWages, 1, "0", 2019, {7, 0, 0}},
          Case{"the next spouse",
               Line::ClientWages,
               6,
               "2019",
               2017,
               {50000, 50000, 0, 0, 0, 7, 7, 7, 7, 7}},
          Case{"contributions", Line::EmployeeContributions, 1, "2019", 2017, {7, 7, 0, 0}}}) {
        ComputedPlan plan(household, 2017, 20);
        const auto enterDeath = [&](const char* year) {
            EXPECT_EQ(StoreParameters(plan.Household, plan.Results,
                                      {{Line::PersonalDates, PersonalDate::DeathYear, year}})
                          .Problem,
                      "");
        };
        if (std::string(c.Death) == "0") enterDeath("0");
        plan.Results.SelectAlternative(Profile::ClientDeath);
        const int setLine = plan.Household.SetDirectory(c.Line).First;
        const SetLineRecord record = plan.Household.SetLine(setLine);
        LoadedSet set(plan.Household);
        set.Open(record.SetType, record.Dsi);
        int item = 0;
        while (set.ItemLayout[item].Line != c.Line) ++item;
        EXPECT_TRUE(EnterItemText(set, item, c.Row, "7").Accepted);
        ConsolidateEditedSet(set, "Own");
        plan.Results.SelectAlternative(Profile::CommonData);
        enterDeath(c.Death);
        for (int year = 2018; year <= c.FirstYear; ++year) {
            ReformatPlan(plan.Household, plan.Results, year, 2037 - year);
        }
        plan.Results.SelectAlternative(Profile::ClientDeath);
        EXPECT_EQ(plan.Years(c.Line, 1, static_cast<int>(c.FromStart.size())), c.FromStart)
            << c.What;
    }
}

// The 401(k) is rolled over when its owner retires, also in the scenario of a death after that.
TEST(OwnEntriesTest, AreRolledOverWithTheRetirement) {
    ComputedPlan plan(
        "13|Tax\n|13|Filing Status for 2017|J\n|24|Client's Date of Birth|4/27/1955\n"
        "|24|Spouse's Date of Birth|4/27/1955\n|24|Client Retirement Age|65\n"
        "|24|Client Life Expectancy|80\n|24|Year of Client's Death|2018\n53|IRA\n"
        "55|401(k)\n|55|Balance at Start of Plan|50000\n|193|Date of the Payout|1/1/2020\n"
        "|193|% Rolled Over|100\n80|Pension\n|80|Pension in 2020|600\n|80|Pension in 2021|%10\n"
        "126|Health\n|126|Premium in 2021|600\n",
        2017, 19);
    const auto change = [&](int field, const char* text) {
        plan.Results.SelectAlternative(Profile::CommonData);
        StoreParameters(plan.Household, plan.Results, {{Line::PersonalDates, field, text}});
    };
    plan.Results.SelectAlternative(Profile::ClientDeath);
    LoadedSet set(plan.Household);
    set.Open(Line::CompanyRetirementPlan,
             plan.Household.SetDirectory(Line::CompanyRetirementPlan).FirstDsi);
    constexpr int kPayout = 2;
    EnterItemText(set, kPayout, PayoutField::Date, "1/1/2018");
    ConsolidateEditedSet(set, "401(k)");
    change(PersonalDate::DeathYear, "2030");
    change(PersonalDate::RetirementAge, "68");
    for (const int profile : {Profile::CommonData, Profile::ClientDeath}) {
        plan.Results.SelectAlternative(profile);
        EXPECT_EQ(plan.Years(Line::CompanyRetirementPlan + BalanceOffset, 5, 7),
                  (std::vector<double>{50000, 50000, 0}))
            << profile;
        EXPECT_EQ(plan.Years(Line::ClientPensionIncome, 4, 8),
                  (std::vector<double>{0, 0, 0, 600, 660}))
            << profile;
        EXPECT_EQ(plan.Years(Line::MedicalPremium, 4, 8), (std::vector<double>{0, 0, 0, 0, 600}))
            << profile;
    }
    change(PersonalDate::RetirementAge, "63");  // that pays no pension earlier
    EXPECT_EQ(plan.Years(Line::ClientPensionIncome, 2, 5), (std::vector<double>{0, 0, 600, 660}));
    EXPECT_EQ(plan.Years(Line::MedicalPremium, 2, 5), (std::vector<double>{0, 600, 600, 600}));
    change(PersonalDate::RetirementAge, "68");
    EXPECT_EQ(plan.Years(Line::ClientPensionIncome, 4, 8),
              (std::vector<double>{0, 0, 0, 600, 660}));
}

// Until the death the scenario is the base plan.
TEST(OwnEntriesTest, BeginWithTheEventWhereverItMoves) {
    const struct {
        const char* Death;  // in place of 2018; 0 is the second year of the plan
        int FirstYear;      // to which the plan is moved then
        std::vector<double> Costs;
        std::vector<double> Premiums;  // until 2022
    } cases[] = {
        {"2018", 2017, {9000, 9000, 7200, 7200, 7200, 7200}, {0, 0, 500, 500, 500, 0}},
        {"2019", 2017, {9000, 9000, 9000, 7200, 7200, 7200}, {0, 0, 0, 500, 500, 0}},
        {"2017", 2017, {9000, 7200, 7200, 7200, 7200, 7200}, {0, 500, 500, 500, 500, 0}},
        {"2025", 2017, {9000, 9000, 9000, 9000, 9000, 9000}, {0, 0, 0, 0, 0, 0}},
        {"0", 2018, {9000, 9000, 7200, 7200}, {0, 0, 500, 500, 0}},
        {"2018", 2020, {9000, 7200, 7200}, {0, 500, 0}},
        {"0", 2016, {0, 9000, 7200, 7200}, {0, 0, 500, 500}},
    };
    for (const auto& test : cases) {
        ComputedPlan plan(
            "13|Tax\n|13|Filing Status for 2017|J\n|24|Client's Date of Birth|4/27/1960\n"
            "|24|Spouse's Date of Birth|4/27/1960\n|24|Client Life Expectancy|80\n"
            "|24|Year of Client's Death|2018\n173|Living\n|173|Expenses in 2017|9000\n",
            2017, 20);
        const auto enter = [&](int setType, int dsi,
                               std::initializer_list<std::pair<int, const char*>> entries) {
            LoadedSet set(plan.Household);
            set.Open(setType, dsi);
            for (const auto& [year, text] : entries) EnterItemText(set, 0, year - 2016, text);
            ConsolidateEditedSet(set, "Own");
        };
        plan.Results.SelectAlternative(Profile::ClientDeath);
        enter(Line::Household, plan.Household.SetDirectory(Line::Household).FirstDsi,
              {{2019, "%-20"}, {2020, "%0"}});
        enter(Line::MedicalPremium, 0, {{2019, "500"}, {2022, "0"}});
        plan.Results.SelectAlternative(Profile::CommonData);
        StoreParameters(plan.Household, plan.Results,
                        {{Line::PersonalDates, PersonalDate::DeathYear, test.Death}});
        if (test.FirstYear != 2017) {
            ReformatPlan(plan.Household, plan.Results, test.FirstYear, 2037 - test.FirstYear);
        }
        plan.Results.SelectAlternative(Profile::ClientDeath);
        const auto years = [&](int line, const std::vector<double>& expected) {
            return plan.Years(line, 1, static_cast<int>(expected.size()));
        };
        EXPECT_EQ(years(Line::Household, test.Costs), test.Costs)
            << test.Death << " " << test.FirstYear;
        EXPECT_EQ(years(Line::MedicalPremium, test.Premiums), test.Premiums)
            << test.Death << " " << test.FirstYear;
    }
}

TEST(OwnEntriesTest, MoveWithTheEventAsAWhole) {
    const struct {
        const char* What;
        int Scenario;
        int Line;
        std::vector<std::pair<int, const char*>> Entries;
        std::vector<const char*> Events;  // one after the other, in place of 2019
        std::vector<double> FromStart;
        int Field = 0;  // of another event, whose year stands first
    } cases[] = {
        {"a change in the first year",
         Profile::ClientDeath,
         Line::Household,
         {{2019, "%-20"}, {2020, "%0"}},
         {"2017"},
         {7200, 7200, 7200}},
        {"amounts of single years",
         Profile::ClientDeath,
         Line::Household,
         {{2019, "$8000"}, {2020, "$7000"}, {2021, "5000"}},
         {"2021", "2018"},
         {9000, 8000, 7000, 5000, 5000}},
        {"a change behind one",
         Profile::ClientDeath,
         Line::Household,
         {{2019, "$8000"}, {2020, "%-20"}, {2021, "%0"}},
         {"2021"},
         {9000, 9000, 9000, 9000, 8000, 7200, 7200}},
        {"a year that was only tried out",
         Profile::ClientDeath,
         Line::Household,
         {{2020, "7000"}, {2022, "6000"}},
         {"2030", "2019"},
         {9000, 9000, 9000, 7000, 7000, 6000, 6000}},
        {"pay after a disability",
         Profile::ClientDisability,
         Line::ClientWages,
         {{2020, "700"}},
         {"2022", "2017"},
         {0, 700, 700, 700, 700, 700, 700}},
        {"pay some years after a disability",
         Profile::ClientDisability,
         Line::ClientWages,
         {{2022, "700"}},
         {"2022"},
         {2000, 2000, 2000, 2000, 2000, 0, 700}},
        {
            "pay that grows",
            Profile::ClientDisability,
            Line::ClientWages,
            {{2020, "1000"}, {2021, "%10"}},
            {"2021"},
            {2000, 2000, 2000, 2000, 0, 1210, 1331},
        },
        {
            "monthly pay that grows with prices",
            Profile::ClientDisability,
            Line::ClientWages,
            {{2020, "100*10"}, {2021, "%?16"}},
            {"2021"},
            {2000, 2000, 2000, 2000, 0, 1210, 1331},
        },
        {"rent that only the scenario has, two years after the death",
         Profile::ClientDeath,
         Line::Rent,
         {{2021, "1000"}, {2022, "%10"}},
         {"2021", "2020"},
         {0, 0, 0, 0, 0, 1100, 1210}},
        {"insurance that only the scenario has, three years after the death",
         Profile::ClientDeath,
         Line::MedicalPremium,
         {{2022, "600"}},
         {"2023"},
         {0, 0, 0, 0, 0, 0, 0, 600}},
        {"part-time pay from the retirement on",
         Profile::Retirement,
         Line::ClientWages,
         {{2026, "700"}},
         {"66", "67"},
         {2000, 2000, 2000, 2000, 2000, 2000, 2000, 2000, 2000, 2000, 700},
         PersonalDate::RetirementAge},
        {"a sale of a later year, which is cancelled",
         Profile::ClientDeath,
         Line::TaxFreeIncome,
         {{2021, "0"}},
         {"2020"},
         {0, 0, 0, 0, 0, 0}},
        {"a sale that the base plan has done by then",
         Profile::ClientDeath,
         Line::TaxFreeIncome,
         {{2020, "400"}, {2021, "0"}},
         {"2022"},
         {0, 0, 0, 0, 500, 0, 0}},
        {"half of a pension that begins later",
         Profile::ClientDeath,
         Line::ClientPensionIncome,
         {{2020, "%-50"}, {2021, "%0"}},
         {"2017"},
         {0, 0, 300, 300, 300}},
        {"half of what the plan has",
         Profile::ClientDeath,
         Line::Food,
         {{2020, "?163:*0.5"}},
         {"2017"},
         {1000, 500, 500, 500, 250, 250}},
        {"a share of costs that fall by themselves in 2021",
         Profile::ClientDeath,
         Line::Food,
         {{2020, "%-20"}, {2021, "%-50"}, {2022, "%0"}},
         {"2021", "2020"},
         {1000, 1000, 1000, 1000, 400, 400}},
        {"pay, after a year in which all work has ended",
         Profile::ClientDeath,
         Line::SpouseWages,
         {{2020, "3000"}},
         {"2035", "2019"},
         {2000, 2000, 2000, 3000, 3000}},
        {"the same, once the plan has begun a year later meanwhile",
         Profile::ClientDeath,
         Line::SpouseWages,
         {{2020, "3000"}},
         {"2035", "January", "2019"},
         {2000, 2000, 3000, 3000}},
        {"what is of a year before the event",
         Profile::ClientDeath,
         Line::Household,
         {{2018, "7000"}},
         {"2018", "2025"},
         {9000, 7000, 7000, 7000}},
        {"growth from a year that the plan has left out",
         Profile::ClientDeath,
         Line::Household,
         {{2018, "%-20"}, {2019, "%0"}},
         {"2018", "2025", "January", "2018"},
         {7200, 7200, 7200},
         PersonalDate::DeathYear},
        {"a death in the year before the retirement",
         Profile::ClientDeath,
         Line::Household,
         {{2025, "%-20"}, {2026, "%0"}},
         {"2024", "2018"},
         {9000, 9000, 7200, 7200},
         PersonalDate::DeathYear},
        {"the first death in old age, after a disability",
         Profile::ClientDisability,
         Line::Household,
         {{2031, "%-20"}, {2032, "%0"}},
         {"70", "68"},
         {9000, 9000, 9000, 9000, 9000, 9000, 9000, 9000, 9000, 9000, 9000, 9000, 7200, 7200},
         PersonalDate::LifeExpectancy},
        {"less than in a year with a gift that is made once",
         Profile::ClientDeath,
         Line::Charity50Cash,
         {{2019, "%-20"}, {2020, "%0"}},
         {"2018", "2021"},
         {100, 900, 100, 100, 100, 80, 80},
         PersonalDate::DeathYear},
    };
    for (const auto& test : cases) {
        ComputedPlan plan(
            "13|Tax\n|13|Filing Status for 2017|J\n|24|Client's Date of Birth|4/27/1960\n"
            "|24|Spouse's Date of Birth|4/27/1960\n|24|Client Life Expectancy|80\n"
            "|16|Inflation Rate for 2017|10\n"
            "173|Living\n|173|Expenses in 2017|9000\n76|Job\n|76|Wages in 2017|2000\n"
            "80|Pension\n|80|Pension in 2019|600\n83|Job\n|83|Wages in 2017|2000\n"
            "163|Food\n|163|Expenses in 2017|1000\n|163|Expenses in 2021|%-50\n"
            "|163|Expenses in 2022|%0\n136|Charity\n|136|Gifts in 2017|100\n"
            "|136|Gifts in 2018|$900\n178|Sale\n|178|Income in 2021|$500\n",
            2017, 20);
        const int field = test.Field != 0                         ? test.Field
                          : test.Scenario == Profile::ClientDeath ? PersonalDate::DeathYear
                                                                  : PersonalDate::DisabilityYear;
        const auto happensIn = [&](const char* year) {
            plan.Results.SelectAlternative(Profile::CommonData);
            if (std::string_view(year) == "January") {
                ReformatPlan(plan.Household, plan.Results, 2018, 19);
            } else {
                StoreParameters(plan.Household, plan.Results, {{Line::PersonalDates, field, year}});
            }
            plan.Household = ReadPlan(plan, WritePlan(plan.Household));
            plan.Results.Forget();
            plan.Results.SelectAlternative(test.Scenario);
        };
        happensIn(test.Field == 0 ? "2019" : test.Events.front());
        LoadedSet set(plan.Household);
        set.Open(test.Line, plan.Household.SetDirectory(test.Line).FirstDsi);
        for (const auto& [year, text] : test.Entries) EnterItemText(set, 0, year - 2016, text);
        ConsolidateEditedSet(set, "Own");
        std::ranges::for_each(test.Events, happensIn);
        EXPECT_EQ(plan.Years(test.Line, 1, static_cast<int>(test.FromStart.size())), test.FromStart)
            << test.What;
    }
}

// A plan that is rolled over when its owner dies.
TEST(OwnEntriesTest, ArePaidOutWithTheEventWhereverItMoves) {
    struct Case {
        const char* Date;
        const char* Death;  // entered after it; 0 is the second year of the plan
        int FirstYear;      // to which the plan is moved after it
        int PaidOut;
        const char* DeathBefore = "0";
    };
    for (const Case& c :
         {Case{"1/1/2018", "2021", 2017, 2021}, Case{"1/1/2018", "0", 2019, 2020},
          Case{"6/30/2020", "2021", 2017, 2020}, Case{"6/15/22", "2024", 2017, 2024, "2022"}}) {
        ComputedPlan plan(
            "13|Tax\n|13|Filing Status for 2017|J\n|24|Client's Date of Birth|4/27/1960\n"
            "|24|Spouse's Date of Birth|4/27/1960\n|24|Client Life Expectancy|80\n"
            "53|IRA\n|53|Balance at Start of Plan|0\n|300|Owner (Code)|8\n"
            "55|401(k)\n|55|Balance at Start of Plan|50000\n|300|Owner (Code)|8\n",
            2017, 20);
        const auto diesIn = [&](const char* year) {
            StoreParameters(plan.Household, plan.Results,
                            {{Line::PersonalDates, PersonalDate::DeathYear, year}});
        };
        diesIn(c.DeathBefore);
        plan.Results.SelectAlternative(Profile::ClientDeath);
        LoadedSet set(plan.Household);
        set.Open(Line::CompanyRetirementPlan,
                 plan.Household.SetDirectory(Line::CompanyRetirementPlan).FirstDsi);
        constexpr int kPayout = 2;
        EnterItemText(set, kPayout, PayoutField::Date, c.Date);
        EnterItemText(set, kPayout, PayoutField::Receivers[0] + 1, "100");
        ConsolidateEditedSet(set, "401(k)");
        plan.Results.SelectAlternative(Profile::CommonData);
        diesIn(c.Death);
        for (int year = 2018; year <= c.FirstYear; ++year) {
            ReformatPlan(plan.Household, plan.Results, year, 2037 - year);
        }
        plan.Results.SelectAlternative(Profile::ClientDeath);
        int year = 1;
        while (year < 10 && plan.At(Line::CompanyRetirementPlan + BalanceOffset, year) > 0) ++year;
        EXPECT_EQ(plan.Household.CalendarYear(year), c.PaidOut) << c.Date << " " << c.Death;
    }
}

// What care costs is entered for the first year, and paid from an age on: the client is 75 in 2020.
TEST(OwnEntriesTest, CareWaitsForItsAgeInEveryScenario) {
    struct Entry {
        int Line;
        const char* Row;
        const char* Text;
    };
    const Entry cost{Line::OtherMedical, "Expenses in 2017", "85000"};
    const Entry age{Line::Characteristics, "Age When Care Begins", "77"};
    const std::string policy =
        "73|Care\n|73|Long-Term Care Code|1\n|73|Yearly Benefit in 2017|40000\n"
        "|128|Expenses in 2017|65000\n";
    const struct {
        const char* What;
        std::string Common;
        std::vector<std::vector<Entry>> Forms;  // each opened and closed
        std::vector<double> Paid;               // from 2017 on
    } cases[] = {
        {"nothing in the base plan", "", {{cost, age}}, {0, 0, 0, 0, 0, 85000}},
        {"without an age", "", {{cost}}, {0, 0, 0, 85000, 85000}},
        {"an earlier age after a later one",
         "",
         {{cost, age}, {{age.Line, age.Row, "74"}}},
         {0, 0, 85000, 85000}},
        {"other costs", policy, {{cost}}, {0, 0, 0, 85000, 85000}},
        {"another age", policy, {{age}}, {0, 0, 0, 0, 0, 65000}},
        {"an earlier age", policy, {{{age.Line, age.Row, "74"}}}, {0, 0, 65000, 65000}},
        {"costs of a later year, until the death",
         policy,
         {{{cost.Line, "Expenses in 2018", "9"}}},
         {0, 9, 9, 9, 9, 9, 9, 9, 0, 0}},
        {"costs after the death",
         policy,
         {{{cost.Line, "Expenses in 2018", "9"}, {cost.Line, "Expenses in 2026", "7"}}},
         {0, 9, 9, 9, 9, 9, 9, 9, 0, 7}},
    };
    for (const auto& c : cases) {
        for (int profile = Profile::Retirement; profile < Profile::Count; ++profile) {
            ComputedPlan plan(
                "13|Tax\n|13|Filing Status for 2017|J\n|24|Client's Date of Birth|1945\n"
                "|24|Spouse's Date of Birth|1945\n|24|Year of Client's Death|2025\n"
                "|24|Client Life Expectancy|80\n" +
                c.Common);
            plan.Results.SelectAlternative(profile);
            for (const std::vector<Entry>& entries : c.Forms) {
                InputForm form(plan.Household, Line::LongTermCare);
                for (const Entry& entry : entries) {
                    const auto item =
                        std::ranges::find(form.Options(), entry.Line, &OptionEntry::Line);
                    form.SelectOption(static_cast<int>(item - form.Options().begin()));
                    const auto row = std::ranges::find(form.Rows(), entry.Row, &GridRow::Label);
                    form.SelectRow(static_cast<int>(row - form.Rows().begin()));
                    form.TypeText(entry.Text);
                    EXPECT_TRUE(form.Enter()) << form.Problem();
                }
                EXPECT_TRUE(form.Close());
            }
            plan.Results.Recalculate();
            EXPECT_EQ(plan.Years(Line::OtherMedical, 1, static_cast<int>(c.Paid.size())), c.Paid)
                << c.What << ", profile " << profile;
        }
    }
}

// With inflation or by a rate, from an amount of the base plan or an own one: what isn't paid yet
// grows until then, what has ended doesn't begin again. So it is after the next January.
TEST(OwnEntriesTest, GrowHoweverTheGrowthIsWritten) {
    const std::string household =
        "13|Tax\n|13|Filing Status for 2017|S\n|16|Inflation Rate for 2017|10\n"
        "|24|Client's Date of Birth|1945\n|24|Client Retirement Age|75\n"
        "|24|Client Life Expectancy|80\n";
    const std::string care =
        "73|Care\n|73|Long-Term Care Code|2\n|128|Expenses in 2017|1000\n"
        "|128|Expenses in 2018|GROWTH\n|300|Age When Care Begins|77\n";
    const std::string pay = "76|Job\n|76|Wages in 2017|1000\n|76|Wages in 2018|GROWTH\n";
    const struct {
        const char* What;
        std::string Common;
        int Line;
        std::vector<std::pair<int, std::string>> Own;  // by year index
        std::vector<double> Paid;                      // from 2018 on
    } cases[] = {
        {"care", care, Line::OtherMedical, {}, {0, 0, 0, 0, 1610.51, 1771.56}},
        {"other costs of care",
         care,
         Line::OtherMedical,
         {{1, "2000"}, {2, "GROWTH"}},
         {0, 0, 0, 0, 3221.02, 3543.12}},
        {"care that costs no more from 2019 on",
         care,
         Line::OtherMedical,
         {{3, "%0"}},
         {0, 0, 0, 0, 1100, 1100}},
        {"pay", pay, Line::ClientWages, {}, {1100, 1210, 0, 0, 0}},
        {"growth after the retirement",
         pay,
         Line::ClientWages,
         {{5, "GROWTH"}},
         {1100, 1210, 0, 0, 0}},
    };
    for (const auto& c : cases) {
        for (const std::string growth : {"%10", "%?16"}) {
            const auto written = [&](std::string text) { return Replace(text, "GROWTH", growth); };
            ComputedPlan plan(household + written(c.Common), 2017, 9);
            plan.Results.SelectAlternative(Profile::Retirement);
            const SetLineRecord record =
                plan.Household.SetLine(plan.Household.SetDirectory(c.Line).First);
            LoadedSet set(plan.Household);
            set.Open(record.SetType, record.Dsi);
            int item = 0;
            while (set.ItemLayout[item].Line != c.Line) ++item;
            for (const auto& [row, text] : c.Own) {
                EXPECT_TRUE(EnterItemText(set, item, row, written(text)).Accepted);
            }
            if (!c.Own.empty()) ConsolidateEditedSet(set, "Own");
            for (const int firstYear : {2017, 2018}) {
                ReformatPlan(plan.Household, plan.Results, firstYear, 2026 - firstYear);
                plan.Results.SelectAlternative(Profile::CommonData);
                plan.Results.SelectAlternative(Profile::Retirement);
                const std::vector<double> paid = plan.Years(
                    c.Line, 2019 - firstYear, 2018 - firstYear + static_cast<int>(c.Paid.size()));
                EXPECT_THAT(paid, testing::Pointwise(testing::DoubleNear(0.01), c.Paid))
                    << c.What << ", " << growth << ", plan from " << firstYear;
            }
        }
    }
}

// What a fund or loan of the scenario is made of stands on other lines than in the base plan, and
// on these alone.
TEST(OwnEntriesTest, ChangeTheKindOfAFund) {
    const std::string household = Couple +
                                  "76|Salary\n|76|Wages in 2017|90000\n"
                                  "163|Food\n|163|Expenses in 2017|LIVING\n"
                                  "180|Cash on Hand\n|180|Cash to Keep in 2017|1000\n";
    const struct {
        int SetType;
        const char* Living;
        const char* Entries;
        const char* Kind;  // in the scenario; 33 or 66 in the base plan
    } cases[] = {
        {Line::ExcessCashFund, "30000", "|181|Growth Rate|4\n|287|% of Excess Cash in 2017|100\n",
         "28"},
        {Line::SpecificInvestments, "30000",
         "|182|Growth Rate|4\n|182|Amount at Start of Plan|100000\n", "28"},
        {Line::ShortfallLoan, "190000", "|183|Interest Rate|5\n", "68"},
    };
    for (const auto& c : cases) {
        const std::string type = std::to_string(c.SetType);
        const bool loan = c.SetType == Line::ShortfallLoan;
        const auto entered = [&](const std::string& kind) {
            return Replace(household, "LIVING", c.Living) + type + "|Fund\n|" + type +
                   (loan ? "|Kind of Loan (Code)|" : "|Kind of Investment (Code)|") + kind + "\n" +
                   c.Entries;
        };
        ComputedPlan common(entered(c.Kind));
        common.Results.SelectAlternative(Profile::Retirement);
        ComputedPlan own(entered(loan ? "66" : "33"));
        own.Results.SelectAlternative(Profile::Retirement);
        LoadedSet fund(own.Household);
        fund.Open(c.SetType, own.Household.SetDirectory(c.SetType).FirstDsi);
        EXPECT_TRUE(EnterItemText(fund, 0, 0, c.Kind).Accepted);
        ConsolidateEditedSet(fund, "Fund");
        own.Results.Recalculate();
        EXPECT_EQ(Difference(FiguresOf(common.Household), FiguresOf(own.Household)), "") << type;
        own.Results.SelectAlternative(Profile::CommonData);
        own.Results.SelectAlternative(Profile::Retirement);
        EXPECT_EQ(Difference(FiguresOf(common.Household), FiguresOf(own.Household)), "") << type;
    }
}

}  // namespace
}  // namespace zintra
