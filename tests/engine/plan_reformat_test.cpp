#include "engine/plan_reformat.h"

#include <gmock/gmock.h>

#include <map>

#include "entry/field_kinds.h"
#include "tests/engine/computed_plan.h"
#include "tests/support/sample_household.h"

namespace zintra {
namespace {

using testing::DoubleNear;

// The sample household, made to begin in another year and to have another length.
class ReformatTest : public testing::Test {
  protected:
    void SetUp() override {
        MakeSampleHousehold(Household);
        Results.Recalculate();
        Entries = EntriesByCalendarYear();
    }

    // Every yearly entry of the base plan, by line, set and calendar year.
    using EntryTable = std::map<std::tuple<int, int, int>, std::string>;
    EntryTable EntriesByCalendarYear() {
        EntryTable entries;
        for (const Alteration& a : Alterations) {
            if (a.Treatment != 1) continue;
            for (int s = Household.SetDirectory(a.Line).First; s; s = Household.SetLine(s).Next) {
                for (int year = 1; year <= Household.PlanYears(); ++year) {
                    const std::string text = Household.GetSetLineText(s, a.Line, year);
                    if (text.empty()) continue;
                    entries[{a.Line, Household.SetLine(s).Dsi, Household.CalendarYear(year)}] =
                        text;
                }
            }
        }
        return entries;
    }
    double At(int line, int calendarYear) {
        return Household.GetLineValue(line, calendarYear - Household.FirstPlanYear() + 1);
    }
    void Reformat(int firstYear, int years) {
        ReformatPlan(Household, Results, firstYear, years);
        Results.Recalculate();
    }

    TestStation Station;
    Plan Household{Station.Home};
    Computation Results{Household};
    const std::vector<Alteration> Alterations =
        ReadAlterations(Station.Disk.ReadProgramFile("ALTER.QVN"));
    EntryTable Entries;
};

// Growth that started from a year left out became an amount in the first year.
TEST_F(ReformatTest, MovedStartKeepsEntriesAndBalances) {
    const std::vector<int> lines{Line::ClientWages,        Line::Food,
                                 Line::BankAccountBalance, Line::IraBalance,
                                 Line::StockFundValue,     Line::ResidenceValue,
                                 Line::NetWorth,           Line::FederalIncomeTax,
                                 Line::EndingCashBalance};
    std::map<std::pair<int, int>, double> before;
    for (const int line : lines) {
        for (int year = 2017; year <= 2035; ++year) before[{line, year}] = At(line, year);
    }
    Reformat(2020, 47);
    EXPECT_EQ(Household.FirstPlanYear(), 2020);
    for (const int line : lines) {
        for (const int year : {2020, 2021, 2024}) {
            const double was = before[{line, year}];
            EXPECT_THAT(At(line, year), DoubleNear(was, 1 + was / 1000))
                << "line " << line << " in " << year;
        }
    }
    for (const auto& [key, text] : EntriesByCalendarYear()) {
        if (std::get<2>(key) <= 2020) continue;
        EXPECT_EQ(text, Entries[key]) << std::get<0>(key);
    }

    Reformat(2017, 50);
    EXPECT_EQ(Household.PlanYears(), 50);
    for (const auto& [key, text] : EntriesByCalendarYear()) {
        if (std::get<2>(key) <= 2020) continue;
        EXPECT_EQ(text, Entries[key]) << std::get<0>(key);
    }
    for (const int line : {Line::BankAccountBalance, Line::IraBalance, Line::StockFundValue,
                           Line::ResidenceValue, Line::CompanyPlanBalance}) {
        EXPECT_GT(At(line, 2017), 0) << line;
    }
    EXPECT_TRUE(Station.Planner.Shown.empty());
}

TEST_F(ReformatTest, AddedYearsGoOnWithTheLastEntry) {
    const double worth = At(Line::NetWorth, 2040);
    const double food = At(Line::Food, 2066);
    Reformat(2017, 30);
    EXPECT_EQ(At(Line::NetWorth, 2040), worth);
    Reformat(2017, 60);
    EXPECT_EQ(At(Line::NetWorth, 2040), worth);
    EXPECT_THAT(At(Line::Food, 2066), DoubleNear(food, 1));
    EXPECT_GT(At(Line::Food, 2076), food);
}

TEST_F(ReformatTest, ChosenReportYearsStay) {
    Household.ReportOptions[26] = "2025";
    Household.ReportOptions[27] = "2018";
    Reformat(2020, 47);
    EXPECT_EQ(Household.ReportOptions[26], "2025");
    EXPECT_EQ(Household.ReportOptions[27], "2021");  // 2018 is gone: the usual year of the place
}

TEST_F(ReformatTest, RefusesWhatNoPlanCanHave) {
    const Figures before = FiguresOf(Household);
    EXPECT_THROW(ReformatPlan(Household, Results, 2017, 101), RuntimeError);
    EXPECT_EQ(Difference(before, FiguresOf(Household)), "");
    EXPECT_THROW(ReadAlterations("13,1\r\n400,1\r\n999\r\n"), RuntimeError);
    EXPECT_THROW(ReadAlterations("13,1\r\n"), RuntimeError);
}

}  // namespace
}  // namespace zintra
