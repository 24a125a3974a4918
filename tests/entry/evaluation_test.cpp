#include "entry/evaluation.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/support/test_station.h"

namespace zintra {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// A plan of ten years from 2017 with a bank account that is being entered.
class EntryTest : public testing::Test {
  protected:
    EntryTest() {
        Household.ResetPlan(10);
        Account.Open(Line::BankAccounts, 0);
    }

    EntryResult Enter(int item, int row, std::string_view text) {
        return EnterItemText(Account, item, row, text);
    }
    std::string TextAt(int item, int row) { return GetEntryText(Account.ItemTexts[item], row); }
    std::vector<double> Values(LoadedSet& set, int item, int first, int last) {
        const auto row = set.ItemValues.Row(item);
        return {row.begin() + first, row.begin() + last + 1};
    }
    // A stored set with one entry from the first plan year on; returns its number.
    int Store(int setType, std::string_view entry, int item = 0, int row = 1) {
        LoadedSet set(Household);
        set.Open(setType, 0);
        const EntryResult result = EnterItemText(set, item, row, entry);
        EXPECT_TRUE(result.Accepted) << result.Problem;
        set.StoreItems(true);
        return set.Dsi;
    }

    static constexpr int Balance = 0;   // item: row 0 the opening balance, then the yearly rate
    static constexpr int Deposits = 1;  // item: yearly amounts

    TestStation Station;
    Plan Household{Station.Home};
    LoadedSet Account{Household};
};

TEST_F(EntryTest, ComputesExpressions) {
    const EntryContext context{Account, Deposits, 3, 3, 0};
    Enter(Deposits, 1, "200");
    Enter(Deposits, 2, "$500");
    struct Case {
        const char* Text;
        double Value;
    };
    for (const auto& [text, value] : {Case{"2+3*4", 14},
                                      {"2*3+4", 10},
                                      {"8-2-1", 5},
                                      {"8/2/2", 2},
                                      {"-(2+3)", -5},
                                      {"--5", 5},
                                      {"12.5", 12.5},
                                      {".5", 0.5},
                                      {"12.", 12},
                                      {"0.1+0.2", 0.3},
                                      {" 7 ", 7},
                                      {"5+", 5},
                                      {"5+3*", 3},
                                      {"((((((((((2))))))))))*3", 6},
                                      {"10/4-(1+1)*3", -3.5},
                                      {"%5", 525},
                                      {"%-10", 450},
                                      {">100", 600},
                                      {">-5", 495},
                                      {"<150", 350},
                                      {"<600", -100},
                                      {"@10", 550},
                                      {"%(2*5)", 550},
                                      {"%5+100", 625},
                                      {"1000000*1000000", 1e12}}) {
        const EntryValue result = EvaluateEntryExpression(text, context);
        EXPECT_EQ(result.Problem, "") << text;
        EXPECT_DOUBLE_EQ(result.Number, value) << text;
    }
    EXPECT_TRUE(EvaluateEntryExpression("", context).Empty);
}

TEST_F(EntryTest, SaysWhatItCantRead) {
    const EntryContext context{Account, Deposits, 0, 0, 0};
    struct Case {
        const char* Text;
        const char* Problem;
    };
    for (const auto& [text, problem] :
         {Case{"5/0", "Division by 0"},
          {"5/(3-3)", "Division by 0"},
          {"(2+3", "Unmatched parenthesis-B"},
          {"2+(", "Unmatched parenthesis-A"},
          {"2)+3", "Unbalanced parenthesis-C\r\nUnresolved expression:  2)+3"},
          {"5=3", "Unknown meaning"},
          {"1,000", "Unknown meaning"},
          {"5 3", "Unknown meaning"},
          {"*5", "Invalid expression-'0' inserted"},
          {"()", "Invalid expression-'0' inserted"},
          {".", "Invalid expression-'0' inserted"},
          {"abc", "Invalid character: a"},
          {"=5", "Invalid character: ="},
          {"%5x", "Expected decimal digits only: 5x"},
          {"?12a", "Expected decimal digits only: 12a"},
          {"?26:3:4", "Expected decimal digits only: 3:4"},
          {"?", "Set Type out of Range (1-640)"},
          {"?646", "Set Type out of Range (1-640)"},
          {"?400:2", "Detail set type out of range"},
          {"#26", "Can't use # on first column"},
          {"\\ 2016 26", "Invalid entry"},
          {"\\ 2027 26", "Invalid entry"},
          {"\\ 2026 33:1", "Cannot use last year of plan with set:33"},
          {"\\", "Invalid expression-'0' inserted"},
          {"5+\\ 2020 26", "Invalid character: \\"}}) {
        EXPECT_EQ(EvaluateEntryExpression(text, context).Problem, problem) << text;
    }
    const std::string deep(EntryFormula::DeepestLevel, '(');
    EXPECT_EQ(EvaluateEntryExpression(deep + "1", context).Problem, "Too many parentheses");
    const std::string huge = "1" + std::string(400, '0');
    EXPECT_EQ(EvaluateEntryExpression(huge, context).Problem, "Invalid entry");
}

}  // namespace
}  // namespace zintra
