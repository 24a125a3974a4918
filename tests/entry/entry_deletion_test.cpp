#include "entry/entry_deletion.h"

#include <gtest/gtest.h>

#include "core/names.h"
#include "core/plan_file.h"
#include "engine/recalc.h"
#include "entry/entry_defaults.h"
#include "entry/evaluation.h"
#include "entry/input_form.h"
#include "tests/support/sample_household.h"
#include "tests/support/stored_sets.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

class DeletionTest : public testing::Test {
  protected:
    DeletionTest() {
        MakeSampleHousehold(Household);
        Results.Recalculate();
    }

    // The profile gets an entry of its own.
    void WorkIn(int profile) {
        ASSERT_TRUE(Results.SelectAlternative(profile));
        LoadedSet account = Open(Line::BankAccounts);
        ASSERT_TRUE(EnterItemText(account, 0, 3, "4").Changed);
        Station.Steps.ConsolidateEditedSet(account, "Savings of " + std::to_string(profile));
        Results.Recalculate();
    }

    LoadedSet Open(int setType, int position = 0) {
        int s = Household.SetDirectory(setType).First;
        for (; position > 0; --position) s = Household.SetLine(s).Next;
        LoadedSet set(Household);
        set.Open(setType, Household.SetLine(s).Dsi);
        return set;
    }

    struct Key {
        int SetType;
        int Dsi;
    };
    // Every set, also those that are a part of another.
    std::vector<Key> Sets() const {
        std::vector<Key> sets;
        for (int type = 1; type <= Line::CapitalNeedsSettings; ++type) {
            if (type == Line::Characteristics) continue;
            for (const int s : Household.SetLinesOf(type)) {
                const bool part = type == Line::HomeMortgage || type == Line::AmortizedLoans;
                const SetLineRecord& record = Household.SetLine(s);
                if (record.SetType == type || part) sets.push_back({type, record.Dsi});
            }
        }
        return sets;
    }

    std::vector<StoredSetLine> OtherEntries(int dsi) const {
        std::vector<StoredSetLine> others = StoredSetLines(Household);
        std::erase_if(others, [&](const StoredSetLine& line) {
            return line.Dsi == dsi || PackedTitle(line.Texts) == line.Texts;  // a result
        });
        for (StoredSetLine& line : others) {
            line.Values.clear();
            EntryTexts texts;
            UnpackEntryTexts(line.Texts, texts);
            texts[EntryTexts::Typed].clear();  // kept for events, which go with the dates of birth
            line.Texts = PackEntryTexts(texts);
        }
        return others;
    }

    static std::string PackedTitle(const std::string& texts) {
        std::string title;
        SetFirstEntryText(GetEntryText(texts, EntryTexts::First), title);
        return title;
    }

    void ExpectEverySetToReturn() {
        const std::string saved = WritePlan(Household);
        for (const Key key : Sets()) {
            SCOPED_TRACE("set type " + std::to_string(key.SetType) + ", DSI " +
                         std::to_string(key.Dsi));
            UndoStore undo;
            LoadedSet set(Household);
            set.Open(key.SetType, key.Dsi);
            undo.DeleteSet(set);
            for (int profile = 0; profile < Profile::Count; ++profile) {
                EXPECT_EQ(Household.FindSetLine(profile, key.SetType, key.Dsi), 0);
            }
            EXPECT_NE(WritePlan(Household), saved);
            EXPECT_EQ(undo.RestoreSet(Household), key.Dsi);
            ASSERT_TRUE(WritePlan(Household) == saved);
            // Without dates of birth there is something to say about retirement plans.
            if (key.SetType == Line::TaxFilingStatus) Station.Planner.Shown.clear();
            EXPECT_TRUE(Station.Planner.Shown.empty()) << Station.Planner.Shown.front().Text;
        }
    }

    TestStation Station;
    Plan Household{Station};
    Computation Results{Household};
};

TEST_F(DeletionTest, EverySetReturnsAsItWas) {
    ExpectEverySetToReturn();
}

TEST_F(DeletionTest, EverySetReturnsToEveryProfile) {
    WorkIn(Profile::Retirement);
    ExpectEverySetToReturn();
    ASSERT_TRUE(Results.SelectAlternative(Profile::CommonData));
    ExpectEverySetToReturn();
}

// What was entered in the meantime counts for the set that returns, and for those that follow it.
TEST_F(DeletionTest, ASetReturnsToAPlanThatHasChanged) {
    const auto raise = [&](UndoStore& undo) {
        LoadedSet wages = Open(Line::ClientWages);
        undo.Record(wages.Dsi, wages, 0, 1);
        ASSERT_TRUE(EnterItemText(wages, 0, 1, "90000").Changed);
        Station.Steps.ConsolidateEditedSet(wages, "Daniel's Salary");
    };
    MakeSampleHousehold(Household);
    UndoStore undo;
    raise(undo);
    const std::string expected = WritePlan(Household);

    MakeSampleHousehold(Household);
    LoadedSet retirementPlan = Open(Line::CompanyRetirementPlan);
    undo.DeleteSet(retirementPlan);
    raise(undo);
    undo.RestoreSet(Household);
    EXPECT_TRUE(WritePlan(Household) == expected);
}

TEST_F(DeletionTest, ANewTitleStaysWhenAnotherSetReturns) {
    LoadedSet wages = Open(Line::ClientWages);
    UndoStore undo;
    undo.DeleteSet(wages);
    LoadedSet retirementPlan = Open(Line::CompanyRetirementPlan);
    Station.Steps.ConsolidateEditedSet(retirementPlan, "New title");
    undo.RestoreSet(Household);
    EXPECT_EQ(GetSetCaption(Household, retirementPlan.MainSetLine()), "New title");
    EXPECT_GT(Household.GetLineValue(Line::ClientWages, 1), 0);
}

TEST_F(DeletionTest, ALoanGoesWithoutTheCarThatItPaid) {
    LoadedSet loan = Open(Line::AmortizedLoans);
    const int dsi = loan.Dsi;
    const int car = Household.FindSetLine(Line::Vehicles, dsi);
    ASSERT_NE(car, 0);
    const std::string entries = Household.SetLineTexts(car);
    DeleteEntries(loan, DeletionScope::Set, 0, 0);
    EXPECT_EQ(Household.FindSetLine(Line::AmortizedLoans, dsi), 0);
    EXPECT_EQ(Household.GetLineValue(Line::AmortizedLoanBalance, 1), 0);
    ASSERT_EQ(Household.FindSetLine(Line::Vehicles, dsi), car);
    EXPECT_EQ(Household.SetLineTexts(car), entries);
    EXPECT_NE(Household.FindCharacteristicsSetLine(dsi), 0);
}

// --- Entries and items ------------------------------------------------------------------------

TEST_F(DeletionTest, AnEntryGoesWithoutThoseOfOtherYears) {
    LoadedSet account = Open(Line::BankAccounts, 1);
    const std::string deposits = account.ItemTexts[1];
    const std::string owner = account.ItemTexts[13];
    EXPECT_TRUE(DeleteEntries(account, DeletionScope::Entry, 1, 3));
    EXPECT_EQ(account.ItemValues(1, 3), 0);
    EXPECT_EQ(GetEntryText(account.ItemTexts[1], 3), "");
    EXPECT_EQ(GetEntryText(account.ItemTexts[1], 4), "1200");
    EXPECT_EQ(account.ItemValues(1, 4), 1200);
    EXPECT_FALSE(DeleteEntries(account, DeletionScope::Entry, 1, 3)) << "nothing is left there";

    EXPECT_TRUE(DeleteEntries(account, DeletionScope::Item, 1, 3));
    EXPECT_FALSE(account.HoldsItem(1));
    EXPECT_EQ(account.ItemTexts[13], owner);
    EXPECT_TRUE(DeleteEntries(account, DeletionScope::Item, 0, 1));
    EXPECT_EQ(GetEntryText(account.ItemTexts[0], EntryTexts::First), "Emergency Savings");
    EXPECT_EQ(account.ItemValues(0, 0), 0);
}

TEST_F(DeletionTest, AnEntryOfAProfileReturnsToTheBasePlan) {
    ASSERT_TRUE(Results.SelectAlternative(Profile::Retirement));
    const std::string saved = WritePlan(Household);
    for (const DeletionScope scope : {DeletionScope::Entry, DeletionScope::Item}) {
        LoadedSet account = Open(Line::BankAccounts, 1);
        EXPECT_FALSE(DeleteEntries(account, scope, 1, 3)) << "the profile has nothing of its own";
        EnterItemText(account, 1, 3, "$5000");
        EXPECT_TRUE(DeleteEntries(account, scope, 1, 3));
        EXPECT_EQ(account.ItemValues(1, 3), 1200);
        EXPECT_EQ(account.ItemTexts[1], "");
        account.StoreItems(true);
        EXPECT_TRUE(WritePlan(Household) == saved);
    }
}

TEST_F(DeletionTest, UndoTakesBackWhatFollowedFromAnEntry) {
    UndoStore undo;
    LoadedSet account(Household);
    account.Open(Line::Section529Plans, 0);
    constexpr int kNew = 99;
    const auto enter = [&](int item, int row, std::string_view text) {
        undo.Record(kNew, account, item, row);
        EnterItemText(account, item, row, text);
        FillEntryDefaults(account, {});
    };
    enter(0, 0, "1000");
    enter(1, 1, "100");
    enter(1, 5, "%5");
    EXPECT_TRUE(account.HoldsItem(13)) << "usual entries";

    EXPECT_EQ(undo.Undo(kNew, account, 1), 5);
    EXPECT_EQ(account.ItemValues(1, 5), 100);
    EXPECT_EQ(GetEntryText(account.ItemTexts[1], 7), "100");
    EXPECT_EQ(undo.Undo(kNew, account, 0), 0);
    EXPECT_FALSE(account.HoldsItem(0));
    EXPECT_FALSE(account.HoldsItem(13));
    EXPECT_EQ(account.ItemValues(1, 5), 100) << "was entered later";
    EXPECT_FALSE(undo.CanUndo(kNew, 0));
    EXPECT_TRUE(undo.CanUndo(kNew, 1));
}

TEST_F(DeletionTest, LeavesTheEntriesOfOtherSets) {
    WorkIn(Profile::Retirement);
    for (const Key key : Sets()) {
        const auto others = OtherEntries(key.Dsi);
        LoadedSet set(Household);
        set.Open(key.SetType, key.Dsi);
        UndoStore undo;
        undo.DeleteSet(set);
        const auto left = OtherEntries(key.Dsi);
        for (const StoredSetLine& line : others) {
            EXPECT_NE(std::ranges::find(left, line), left.end())
                << testing::PrintToString(line) << " after deleting set type " << key.SetType;
        }
        EXPECT_EQ(left.size(), others.size());
        undo.RestoreSet(Household);
    }
}

// The same by the buttons of the input form, for sets, items and entries.
TEST_F(DeletionTest, TheInputFormLeavesNoTraceOfWhatWasTakenBack) {
    const std::string saved = WritePlan(Household);
    for (const Key key : Sets()) {
        SCOPED_TRACE("set type " + std::to_string(key.SetType) + ", DSI " +
                     std::to_string(key.Dsi));
        for (const DeletionScope scope :
             {DeletionScope::Set, DeletionScope::Item, DeletionScope::Entry}) {
            EntryKinds kinds;
            const int kind = Household.FindCharacteristicsSetLine(key.Dsi);
            kinds.Shown.Roth = key.SetType == Line::Ira && Household.GetSetLineValue(kind, 7) == 16;
            InputForm form(Household, key.SetType, kinds);
            form.SetItem(key.Dsi);
            ASSERT_EQ(form.ShownDsi(), key.Dsi);
            if (form.IsLocked()) continue;
            const std::string title = form.Title();
            for (std::size_t row = 0; row < form.Rows().size() && form.EditText().empty(); ++row) {
                form.SelectNextRow();
            }
            ASSERT_NE(form.EditText(), "");
            form.Delete(scope);
            EXPECT_EQ(form.ShownDsi() == key.Dsi, scope != DeletionScope::Set);
            ASSERT_TRUE(form.CanUndo());
            form.Undo();
            EXPECT_EQ(form.ShownDsi(), key.Dsi);
            EXPECT_EQ(form.Title(), title);
            EXPECT_TRUE(form.Close());
            ASSERT_TRUE(WritePlan(Household) == saved) << "scope " << static_cast<int>(scope);
        }
    }
}

}  // namespace
}  // namespace zintra
