/*
 * Checks how stored entries that refer to other lines, such as "?76*0.02", follow those lines when
 * their values change. Each test stores entries through the fixture, writes new values or texts
 * straight into the plan, and then runs a reevaluation. What comes back is judged in three ways:
 * the new values, the returned bool, and the Reconsolidate flag on the set line. A small
 * difference is written to the value but gives neither true nor the flag. Failing and circular
 * entries are checked by what the planner is told.
 */
#include "entry/reevaluation.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/loaded_set.h"
#include "entry/evaluation.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

class ReevaluationTest : public testing::Test {
  protected:
    ReevaluationTest() { Household.ResetPlan(10); }

    // A set with an entry for all years; returns its main set line.
    int Store(int setType, std::string_view entry, int item = 0) {
        // Goes the way of a normal entry, through evaluation and StoreItems, so a referring entry
        // needs the lines it refers to stored first if it is to start with their values. A refused
        // entry fails the test but doesn't stop it here.
        LoadedSet set(Household);
        set.Open(setType, 0);
        const EntryResult result = EnterItemText(set, item, 1, entry);
        EXPECT_TRUE(result.Accepted) << result.Problem;
        set.StoreItems(true);
        return set.MainSetLine();
    }
    // As the entry came with an old plan, which this program would have refused.
    void StoreText(int setLine, std::string_view entry) {
        // Writes the same text for years 1 to 10 past EnterItemText, so nothing is evaluated and
        // the old values stay. The References flag must therefore be set by hand.
        EntryTexts texts;
        for (int row = 1; row <= 10; ++row) texts[row] = entry;
        Household.SetSetLineTexts(setLine, PackEntryTexts(texts));
        Household.SetSetLineFlags(setLine, SetLineFlag::References);
    }
    // Clears the flag as it reads it, so a second call tells only what was flagged since the
    // first.
    bool IsFlagged(int setLine) {
        const int flags = Household.SetLineFlags(setLine);
        Household.SetSetLineFlags(setLine, flags & ~SetLineFlag::Reconsolidate);
        return (flags & SetLineFlag::Reconsolidate) != 0;
    }
    double Value(int setLine, int year = 1) { return Household.GetSetLineValue(setLine, year); }

    // Must stay above Household, which is constructed from it and is destroyed before it.
    TestStation Station;
    Plan Household{Station};
};

TEST_F(ReevaluationTest, FollowsWhatAnEntryRefersTo) {
    const int wages = Store(Line::ClientWages, "50000");
    const int charity = Store(Line::Charity50Cash, "?76*0.02");
    EXPECT_FALSE(ReevaluateAllEntries(Household));
    EXPECT_FALSE(IsFlagged(charity));

    // Only year 3 changes: 60000*0.02 gives 1200, while year 2 keeps 50000*0.02 = 1000.
    Household.SetSetLineValue(wages, 3, 60000);
    EXPECT_TRUE(ReevaluateAllEntries(Household));
    EXPECT_EQ(Value(charity, 2), 1000);
    EXPECT_EQ(Value(charity, 3), 1200);
    EXPECT_EQ(Household.GetLineValue(Line::Charity50Cash, 3), 1200);
    EXPECT_TRUE(IsFlagged(charity));

    Household.SetSetLineValue(wages, 3, 60010);  // 20 cents more: kept, but no reason to compute
    EXPECT_FALSE(ReevaluateAllEntries(Household));
    EXPECT_DOUBLE_EQ(Value(charity, 3), 1200.2);
    EXPECT_FALSE(IsFlagged(charity));
}

TEST_F(ReevaluationTest, ARateMovesWithASmallerDifference) {
    const int rate = Store(Line::MedicareTaxRate, "5");
    const int account = Store(Line::BankAccounts, "?235");
    Household.SetSetLineValue(rate, 1, 5.0004);
    EXPECT_FALSE(ReevaluateAllEntries(Household));
    EXPECT_EQ(Value(account), 5.0004);
    // From 5.0004 to 5.002 is a step of only 0.0016, yet it counts, whereas 20 cents on an amount
    // did not.
    Household.SetSetLineValue(rate, 1, 5.002);
    EXPECT_TRUE(ReevaluateAllEntries(Household));
    EXPECT_TRUE(IsFlagged(account));
}

TEST_F(ReevaluationTest, AnEntryThatCantBeReadKeepsItsValuesAndIsReported) {
    const int wages = Store(Line::ClientWages, "50000");
    const int food = Store(Line::Food, "1000000/?76");
    const int clothing = Store(Line::Clothing, "?76/10");
    // Year 4 of food becomes 1000000/0 and keeps its earlier 1000000/50000 = 20, while clothing
    // can be read and becomes 0/10 = 0.
    Household.SetSetLineValue(wages, 4, 0);
    EXPECT_TRUE(ReevaluateAllEntries(Household)) << "the others go on";
    EXPECT_EQ(Value(food, 4), 20);
    EXPECT_EQ(Value(clothing, 4), 0);
    // An ASSERT, because the next line reads the first message and would be out of bounds without
    // one.
    ASSERT_EQ(Station.Planner.Shown.size(), 1U);
    const std::string& told = Station.Planner.Shown[0].Text;
    EXPECT_THAT(told, testing::HasSubstr("Division by 0\r\nExpenses in 2020: 1000000/?76"));
    EXPECT_THAT(Station.Disk.Read(Station.Log.FilePath()), testing::HasSubstr(told));
}

TEST_F(ReevaluationTest, ACircleOfAnOldPlanIsOpened) {
    const int food = Store(Line::Food, "100");
    const int clothing = Store(Line::Clothing, "?163+1");
    const int vacations = Store(Line::Vacations, "?164+1");
    // Closes the circle only after the other two were entered: food takes from vacations,
    // vacations from clothing, clothing from food. Each adds 1, so values that kept following each
    // other would grow with every pass; the sixth pass must change nothing.
    StoreText(food, "?166+1");
    for (int pass = 0; pass < 5; ++pass) ReevaluateAllEntries(Household);
    const std::vector<double> values{Value(food), Value(clothing), Value(vacations)};
    ReevaluateAllEntries(Household);
    EXPECT_EQ(values, (std::vector<double>{Value(food), Value(clothing), Value(vacations)}));
    EXPECT_TRUE(Station.Planner.Said("The entry refers back to itself"));
}

TEST_F(ReevaluationTest, ACircleIsNamedByTheEntryThatClosesIt) {
    const int food = Store(Line::Food, "100");
    Store(Line::Clothing, "?163+1");
    EntryTexts texts;
    // Only years 4 to 6 refer to clothing, which refers back to food, so the circle first shows in
    // year 4, the 2020 of the message. Either of its two entries may be the one named.
    for (int row = 1; row <= 10; ++row) texts[row] = row < 4 ? "?76" : row < 7 ? "?164" : "%2";
    Household.SetSetLineTexts(food, PackEntryTexts(texts));
    Household.SetSetLineFlags(food, SetLineFlag::References);
    ReevaluateAllEntries(Household);
    EXPECT_TRUE(Station.Planner.Said("Expenses in 2020: ?164") ||
                Station.Planner.Said("Expenses in 2020: ?163+1"));
}

// Income that ended with a death must not come back because its entry still says something.
TEST_F(ReevaluationTest, WhatAConsolidationMadeOfAValueStays) {
    const int wages = Store(Line::ClientWages, "50000");
    const int spouse = Store(Line::SpouseWages, "?76/2");
    // Built while years 5 to 10 still hold 25000, so the zeros written next are a change from
    // outside the entry. The same object serves all three calls.
    ReferringEntries entries(Household);
    for (int year = 5; year <= 10; ++year) Household.SetSetLineValue(spouse, year, 0);
    EXPECT_FALSE(entries.Reevaluate());
    EXPECT_EQ(Value(spouse, 4), 25000);
    EXPECT_EQ(Value(spouse, 5), 0);

    // 50001/2 is 50 cents more, too little to count, so year 2 is updated and the zeros stay.
    Household.SetSetLineValue(wages, 2, 50001);
    EXPECT_FALSE(entries.Reevaluate());
    EXPECT_EQ(Value(spouse, 2), 25000.5);
    EXPECT_EQ(Value(spouse, 5), 0);

    // The set is consolidated again, with all that the entry says.
    Household.SetSetLineValue(wages, 2, 60000);
    // Year 2 now rises from 25000.5 to 30000, which counts, and that brings back 25000 in year 5
    // too, although the wages of that year never changed.
    EXPECT_TRUE(entries.Reevaluate());
    EXPECT_TRUE(IsFlagged(spouse));
    EXPECT_EQ(Value(spouse, 2), 30000);
    EXPECT_EQ(Value(spouse, 5), 25000);
}

// An old plan doesn't tell what the amount of the first year covers: what the next year holds is
// all that is left of it.
TEST_F(ReevaluationTest, AnUnknownBaseStaysInTheAmountOfTheNextYear) {
    const int rate = Store(Line::MedicareTaxRate, "5");
    const int food = Store(Line::Food, "%?235");
    EntryTexts texts;
    for (int row = 1; row <= 10; ++row) texts[row] = row == 1 ? "$90000" : "%?235";
    Household.SetSetLineTexts(food, PackEntryTexts(texts));
    // The 63000 of year 2 doesn't follow from 90000 and 5 percent, which would give 94500. Year 3
    // does follow from year 2: 63000*1.05 = 66150.
    Household.SetSetLineValue(food, 1, 90000);
    Household.SetSetLineValue(food, 2, 63000);
    ReevaluateAllEntries(Household);
    EXPECT_EQ(Value(food, 2), 63000);
    EXPECT_EQ(Value(food, 3), 66150);
    // With 10 percent year 2 still holds 63000, and only the later years move: 63000*1.1 = 69300.
    for (int year = 1; year <= 10; ++year) Household.SetSetLineValue(rate, year, 10);
    ReevaluateAllEntries(Household);
    EXPECT_EQ(Value(food, 2), 63000);
    EXPECT_EQ(Value(food, 3), 69300);

    LoadedSet set(Household);
    set.Open(Line::Food, Household.SetLine(food).Dsi);
    // Growth of 0 in year 2 shows the base beneath it: 63000 less the present 10 percent growth,
    // about 57272.73.
    EXPECT_TRUE(EnterItemText(set, 0, 2, "%0").Accepted);
    EXPECT_NEAR(set.ItemValues(0, 2), 63000 / 1.1, 0.01) << "goes on from what lay below";
}

TEST_F(ReevaluationTest, AProjectionTakesOneYearAtATime) {
    const int wages = Store(Line::ClientWages, "50000");
    const int food = Store(Line::Food, "?76/10");
    const int clothing = Store(Line::Clothing, "?76/10");
    ReferringEntries entries(Household);
    for (const int year : {2, 3}) Household.SetSetLineValue(wages, year, 80000);
    // Deleted after the entries were collected, so the reevaluation meets a set line that is gone;
    // its value must read 0 afterwards.
    Household.DeleteSetLine(clothing, Line::Clothing);  // the projection removes set lines
    // First and last year are both 3, so food in year 2 stays at 5000 although the wages of that
    // year were raised as well.
    EXPECT_TRUE(entries.Reevaluate(3, 3));
    EXPECT_EQ(Value(food, 2), 5000);
    EXPECT_EQ(Value(food, 3), 8000);
    EXPECT_EQ(Value(clothing, 3), 0);
}

}  // namespace
}  // namespace zintra
