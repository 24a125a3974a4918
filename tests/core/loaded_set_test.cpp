#include "core/loaded_set.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "platform/text.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

// The types that the catalogue calls sets; all others are parts of such a set.
std::vector<int> SetTypesOfTheCatalogue() {
    std::ifstream table(std::string(ZINQV_DATA_FOLDER) + "/set-types.tsv");
    std::vector<int> types;
    for (std::string row; std::getline(table, row);) {
        const std::vector<std::string> fields = Split(row, '\t');
        if (fields.size() > 2 && fields[2] == "set") types.push_back(std::stoi(fields[0]));
    }
    return types;
}

// All that a set holds, as the plan gives it back.
struct Content {
    Content(Plan& plan, int profile, int setType, int dsi) {
        const ProfileScope scope(plan, profile);
        LoadedSet set(plan);
        set.Open(setType, dsi);
        Title = set.Notes;
        Texts = set.ItemTexts;
        CommonTexts = set.CommonItemTexts;
        Values = set.ItemValues;
        for (const SetItemRecord& slot : set.LineLayout) {
            const auto years = plan.SetLineValues(slot.SetLine);
            Results.emplace_back(years.begin(), years.end());
        }
    }
    bool operator==(const Content&) const = default;

    std::string Title;
    Table<std::string> Texts, CommonTexts;
    Grid<double> Values;
    std::vector<std::vector<double>> Results;
};

class LoadedSetTest : public ::testing::Test {
  protected:
    LoadedSetTest() { plan.ResetPlan(12); }

    void Enter(LoadedSet& set, int item, int row, const std::string& text, double value) {
        EntryTexts texts;
        UnpackEntryTexts(set.ItemTexts[item], texts);
        texts[row] = text;
        set.ItemTexts[item] = PackEntryTexts(texts);
        if (row >= 0) set.ItemValues(item, row) = value;
    }
    void Store(LoadedSet& set, bool named = false) {
        const bool any = set.StoreItems(named);
        set.DecodeLineLayout();
        set.StoreResults(any);
    }
    void WorkIn(int profile) {
        plan.CopyCommonData(profile);
        plan.CurrentProfile = plan.ActiveProfile = profile;
    }
    // An account with a deposit in the base plan.
    int AddAccount() {
        LoadedSet set(plan);
        set.Open(Line::BankAccounts, 0);
        Enter(set, 0, EntryTexts::First, "Savings", 0);
        Enter(set, 0, 1, "3", 3);
        Enter(set, kDeposits, 1, "500", 500);
        Enter(set, kDeposits, 2, "600", 600);
        Store(set, true);
        return set.Dsi;
    }

    static constexpr int kDeposits = 1;  // item of an account
    TestStation station;
    Plan plan{station};
};

// Every item with other figures; the first one names assets where results depend on it.
void FillItems(LoadedSet& set, double offset) {
    for (int item = 0; item < ItemCount; ++item) {
        const int line = set.ItemLayout[item].Line;
        if (line == 0) continue;
        EntryTexts texts;
        for (int year = 0; year <= set.Owner().LastYearIndex(); ++year) {
            double value = 1'000 * (item + 1) + year + offset;
            if (item == 0) value = year == 0 ? Line::Stocks : Line::QualifiedDividendsNoncash;
            if (line <= Line::FootNotes) value = year == 0 ? 1 : 0;
            texts[year] = "entry " + std::to_string(value + offset);
            set.ItemValues(item, year) = value;
        }
        texts[EntryTexts::Last] = "beyond the plan";
        if (item == 0) texts[EntryTexts::First] = "Title " + std::to_string(offset);
        if (line == Line::TaxFilingStatus) texts[EntryTexts::First] = "Tax Filing Status";
        set.ItemTexts[item] = PackEntryTexts(texts);
    }
    set.Notes = "Notes " + std::to_string(offset);
}

void FillResults(LoadedSet& set, double offset) {
    for (int slot = 0; slot < SlotCount; ++slot) {
        if (set.LineLayout[slot].Line == 0) continue;
        for (double& value : set.ConsolidatedValues.Row(slot)) value = 100 * (slot + 1) + offset;
    }
}

// What is stored in one profile reads back equal, and changes no other.
TEST_F(LoadedSetTest, EverySetTypeKeepsAllThatIsEnteredInEachProfile) {
    const std::vector<int> types = SetTypesOfTheCatalogue();
    ASSERT_GT(types.size(), 200U);
    std::vector<std::vector<Content>> stored(types.size());
    LoadedSet set(plan);
    for (int profile = 0; profile < Profile::Count; ++profile) {
        if (profile != Profile::CommonData) WorkIn(profile);
        for (std::size_t i = 0; i < types.size(); ++i) {
            SCOPED_TRACE("type " + std::to_string(types[i]) + " in profile " +
                         std::to_string(profile));
            const int dsi = static_cast<int>(i) + 1;
            set.Open(types[i], dsi);
            FillItems(set, 0.5 * profile);
            const Table<std::string> entered = set.ItemTexts;
            ASSERT_TRUE(set.StoreItems(true));
            set.DecodeLineLayout();
            FillResults(set, 0.5 * profile);
            ASSERT_TRUE(set.StoreResults(true));

            const Content& content = stored[i].emplace_back(plan, profile, types[i], dsi);
            EXPECT_EQ(content.Title, set.Notes);
            EXPECT_EQ(content.Values, set.ItemValues);
            for (int item = 0; item < ItemCount; ++item) {
                EntryTexts expected, read;
                UnpackEntryTexts(entered[item], expected);
                set.ReadItemTexts(item, read);
                EXPECT_EQ(read, expected) << item;
                EXPECT_EQ(content.Texts[item], set.ItemTexts[item]) << item;
                EXPECT_EQ(content.CommonTexts[item], profile == 0 ? "" : stored[i][0].Texts[item]);
            }
            for (int slot = 0; slot < SlotCount; ++slot) {
                const auto years = set.ConsolidatedValues.Row(slot);
                EXPECT_EQ(content.Results[static_cast<std::size_t>(slot)],
                          std::vector(years.begin(), years.end()))
                    << slot;
            }
        }
    }
    for (std::size_t i = 0; i < types.size(); ++i) {
        for (int profile = 0; profile < Profile::Count; ++profile) {
            const Content now(plan, profile, types[i], static_cast<int>(i) + 1);
            EXPECT_TRUE(now == stored[i][static_cast<std::size_t>(profile)])
                << "type " << types[i] << " in profile " << profile;
        }
    }
}

TEST_F(LoadedSetTest, ASetIsThereWhileItHoldsAnything) {
    LoadedSet set(plan);
    set.Open(Line::RentalHome, 0);
    Enter(set, 2, 3, "70", 70);  // nothing on the main line
    EXPECT_TRUE(set.StoreItems(false));
    EXPECT_EQ(set.Dsi, 1);
    EXPECT_EQ(plan.NextDsi, 2);
    const int main = plan.FindSetLine(Line::RentalHome, 1);
    ASSERT_NE(main, 0);
    EXPECT_EQ(plan.SetLine(set.ItemLayout[2].SetLine).Owner, main);
    EXPECT_NE(set.ItemLayout[1].SetLine, 0);  // a line that stays even while empty
    EXPECT_TRUE(set.StoreResults(true));

    set.Open(Line::RentalHome, 1);
    set.ItemTexts[2].clear();
    set.ItemValues.Fill(0);
    EXPECT_FALSE(set.StoreItems(false));
    EXPECT_FALSE(set.StoreResults(false));
    for (int line = 1; line < InputLineCount; ++line) {
        EXPECT_EQ(plan.SetDirectory(line).Count, 0) << line;
    }
}

// A reconsolidation hands over the caption, which is cut after 19 characters.
TEST_F(LoadedSetTest, ATitleOutlivesTheCaptionOfItsSet) {
    LoadedSet set(plan);
    set.Open(Line::BankAccounts, 0);
    Enter(set, 0, 1, "3", 3);
    const struct {
        std::string Given, Kept;
    } titles[] = {{"Savings at the First National Bank", "Savings at the First National Bank"},
                  {"Savings at the Firs", "Savings at the First National Bank"},
                  {"Savings", "Savings"}};
    for (const auto& [given, kept] : titles) {
        Enter(set, 0, EntryTexts::First, given, 0);
        Store(set);
        EXPECT_EQ(GetEntryText(plan.SetLineTexts(set.MainSetLine()), -3), kept);
    }
    EXPECT_EQ(plan.SetLineTexts(plan.FindSetLine(Line::BankAccountBalance, set.Dsi)),
              "\x01Savings");  // results carry the name of their set
}

TEST_F(LoadedSetTest, ResultsMoveWithTheAssetThatTheSetNames) {
    LoadedSet set(plan);
    set.Open(Line::ExcessCashFund, 0);
    set.ItemValues(0, 0) = Line::BankAccounts;
    set.ItemValues(0, 2) = Line::TaxableInterestCash;
    Store(set, true);
    const int dsi = set.Dsi;
    EXPECT_NE(plan.FindSetLine(Line::BankAccountBalance, dsi), 0);
    EXPECT_NE(plan.FindSetLine(Line::TaxableInterestCash, dsi), 0);

    set.Open(Line::ExcessCashFund, dsi);
    set.ItemValues(0, 0) = Line::StocksMutualFunds;
    set.StoreItems(true);
    set.DecodeLineLayout();
    set.ConsolidatedValues(0, 1) = 900;
    set.StoreResults(true);
    EXPECT_EQ(plan.FindSetLine(Line::BankAccountBalance, dsi), 0);
    EXPECT_EQ(plan.FindSetLine(Line::BankAccounts, dsi), 0);
    EXPECT_EQ(plan.GetLineValue(Line::StockFundValue, 1), 900);
    EXPECT_NE(plan.FindSetLine(Line::TaxableInterestCash, dsi), 0);
}

TEST_F(LoadedSetTest, TellsWhatMayBeEnteredWhere) {
    int owner = 0;
    plan.CreateSetLine(Line::Residence, 5, Line::Residence, owner, 257, "");
    plan.CreateSetLine(Line::HomeMortgage, 5, Line::Residence, owner, 257, "");
    LoadedSet set(plan);
    set.Open(Line::Residence, 5);
    EXPECT_EQ(set.ItemLayout[1].Line, Line::HomeMortgage);
    EXPECT_EQ(set.ItemLayout[1].Editable, 1);
    set.Open(Line::HomeMortgage, 5);  // the same loan, seen among the loans
    EXPECT_EQ(set.ItemLayout[0].Editable, 0);
    owner = 0;
    plan.CreateSetLine(Line::Rollover, 7, Line::Ira, owner, 257, "");
    set.Open(Line::Rollover, 7);  // a payout can be entered from anywhere
    EXPECT_EQ(set.ItemLayout[0].Editable, 1);
    set.Open(Line::TaxFilingStatus, 6);
    EXPECT_EQ(set.ItemLayout[11].Line, Line::PersonalDates);
    EXPECT_EQ(set.ItemLayout[11].Editable, 1);
    WorkIn(Profile::Retirement);
    set.Open(Line::TaxFilingStatus, 6);
    EXPECT_EQ(set.ItemLayout[11].Editable, 0);
    EXPECT_EQ(set.ItemLayout[0].Editable, 1);
}

TEST_F(LoadedSetTest, EntriesThatReferToOthersAreFlagged) {
    LoadedSet set(plan);
    set.Open(Line::BankAccounts, AddAccount());
    const int deposits = set.ItemLayout[kDeposits].SetLine;
    plan.SetSetLineFlags(deposits, SetLineFlag::Reconsolidate);
    Enter(set, kDeposits, 4, "#57:12", 1);
    Store(set, true);
    EXPECT_EQ(plan.SetLineFlags(deposits), SetLineFlag::Reconsolidate | SetLineFlag::References);
    Enter(set, kDeposits, 4, "1", 1);
    Store(set, true);
    EXPECT_EQ(plan.SetLineFlags(deposits), SetLineFlag::Reconsolidate);
}

// --- What-if profiles -------------------------------------------------------------------------

// Computations lower the values of a shared item after an event; that makes it no entry of the
// planner, and the next copy starts from the base plan again.
TEST_F(LoadedSetTest, OnlyEntriesMakeAnItemTheProfilesOwn) {
    const int dsi = AddAccount();
    WorkIn(Profile::ClientDeath);
    LoadedSet set(plan);
    set.Open(Line::BankAccounts, dsi);
    SetFirstEntryText("Savings", set.ItemTexts[0]);  // as the consolidation hands it over
    set.ItemValues(kDeposits, 2) = 0;
    Store(set, true);
    const int deposits = set.ItemLayout[kDeposits].SetLine;
    EXPECT_TRUE(IsCommonData(plan.SetLine(set.MainSetLine()).ProfileMark));
    EXPECT_TRUE(IsCommonData(plan.SetLine(deposits).ProfileMark));
    EXPECT_EQ(GetEntryText(plan.SetLineTexts(deposits), 2), "600");
    EXPECT_EQ(plan.GetLineValue(Line::AccountDeposits, 2), 0);

    // Even an entry that equals the common one: the planner says that it holds here.
    Enter(set, kDeposits, 2, "600", 600);
    Store(set, true);
    EXPECT_EQ(plan.SetLine(deposits).ProfileMark, ProfileMarks[Profile::ClientDeath]);
    EXPECT_EQ(GetEntryText(plan.SetLineTexts(deposits), 1), "");
    EntryTexts texts;
    set.ReadItemTexts(kDeposits, texts);
    EXPECT_EQ(texts[1], "500");
}

TEST_F(LoadedSetTest, AClearedEntryFallsBackOnTheCommonData) {
    const int dsi = AddAccount();
    WorkIn(Profile::Retirement);
    const auto enterOwn = [&](LoadedSet& set) {
        set.Open(Line::BankAccounts, dsi);
        Enter(set, kDeposits, 1, "1", 1);
        Enter(set, kDeposits, 2, "2", 2);
        Store(set, true);
        set.Open(Line::BankAccounts, dsi);
    };
    const auto expectCommon = [&] {
        const int deposits = plan.FindSetLine(Line::AccountDeposits, dsi);
        EXPECT_TRUE(IsCommonData(plan.SetLine(deposits).ProfileMark));
        EXPECT_EQ(plan.GetLineValue(Line::AccountDeposits, 1), 500);
        EXPECT_EQ(plan.GetLineValue(Line::AccountDeposits, 2), 600);
        EXPECT_EQ(plan.GetSetLineText(deposits, Line::AccountDeposits, 2), "600");
    };
    LoadedSet set(plan);
    enterOwn(set);
    Enter(set, kDeposits, 1, "", 1);
    Store(set, true);
    EXPECT_EQ(plan.GetLineValue(Line::AccountDeposits, 1), 500);
    EXPECT_EQ(plan.GetLineValue(Line::AccountDeposits, 2), 2);
    set.RestoreCommonItem(kDeposits);
    Store(set, true);
    expectCommon();

    enterOwn(set);
    set.ItemTexts[kDeposits].clear();  // the texts alone
    Store(set, true);
    expectCommon();
}

TEST_F(LoadedSetTest, ASetOfAWhatIfProfileIsItsOwn) {
    AddAccount();
    WorkIn(Profile::ClientDisability);
    LoadedSet set(plan);
    set.Open(Line::BankAccounts, 0);
    Enter(set, 0, 1, "4", 4);
    set.ConsolidatedValues(0, 1) = 70;
    Store(set, true);
    EXPECT_EQ(plan.GetLineValue(Line::BankAccountBalance, 1), 70);
    plan.CurrentProfile = plan.ActiveProfile = Profile::CommonData;
    plan.RemoveCommonCopies(Profile::ClientDisability);
    EXPECT_EQ(plan.SetDirectory(Line::BankAccounts).Count, 1);
    EXPECT_EQ(plan.GetLineValue(Line::BankAccountBalance, 1), 0);
    WorkIn(Profile::ClientDisability);
    EXPECT_EQ(plan.SetDirectory(Line::BankAccounts).Count, 2);
    EXPECT_EQ(plan.GetLineValue(Line::BankAccountBalance, 1), 70);
}

}  // namespace
}  // namespace zintra
