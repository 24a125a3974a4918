#include "core/tables/window_layouts.h"

#include <gmock/gmock.h>

#include "tests/support/test_station.h"

namespace zintra {
namespace {

using testing::ElementsAre;

class WindowLabelsTest : public testing::Test {
  protected:
    void SetUpYears(int firstYear, int years) {
        plan.ResetPlan(years);
        plan.SetFirstPlanYear(firstYear);
    }
    std::vector<std::string> Labels(int line, int setType, int count) const {
        const WindowLabels labels = GetWindowLabels(plan, line, setType);
        std::vector<std::string> texts;
        for (int index = 0; index < count; ++index) texts.push_back(labels.Rows[index].Label);
        return texts;
    }

    TestStation station;
    Plan plan{station};
};

TEST_F(WindowLabelsTest, CaptionsNameTheYearsOfThePlan) {
    SetUpYears(2019, 12);
    EXPECT_THAT(Labels(Line::ClientWages, Line::ClientWages, 3),
                ElementsAre("", "Wages in 2019", "Wages in 2020"));
    EXPECT_THAT(Labels(Line::BankAccounts, Line::BankAccounts, 3),
                ElementsAre("Balance at Start of Plan", "Rate of Return for 2019",
                            "Rate of Return for 2020"));
    // Two rows stand before the price at the end of the first year.
    EXPECT_THAT(Labels(Line::Stocks, Line::Stocks, 4),
                ElementsAre("Shares Held at Start of Plan", "Price at Start of Plan",
                            "Price at End of 2019", "Price at End of 2020"));
    EXPECT_THAT(Labels(Line::TaxesDueOrRefunds, Line::TaxesDueOrRefunds, 6),
                ElementsAre("", "Fed Tax Due/Refund(-) in 2019", "State Tax Due/Refund(-) 2019",
                            "Local Tax Due/Refund(-) 2019", "Federal Tax Due in 2020",
                            "Federal Tax Due in 2021"));
    EXPECT_THAT(Labels(Line::LetterTextFiles, Line::LetterTextFiles, 2),
                ElementsAre("Letter Text File  1", "Letter Text File  2"));
}

TEST_F(WindowLabelsTest, YearlyRowsEndWithThePlan) {
    const struct {
        int Years;
        int Count;
    } cases[] = {{1, 1}, {10, 10}, {30, 30}, {100, 100}};
    for (const auto& expected : cases) {
        SetUpYears(2017, expected.Years);
        const WindowLabels labels = GetWindowLabels(plan, Line::ClientWages);
        EXPECT_EQ(labels.FirstIndex, 1);
        EXPECT_EQ(labels.Count, expected.Count);
        EXPECT_EQ(labels.Rows[expected.Count].Label,
                  "Wages in " + std::to_string(2016 + expected.Years));
        EXPECT_EQ(labels.Rows[expected.Count + 1].Label, "");
    }
    // Prices stand one row later than their years; the last one of a long plan has no row.
    SetUpYears(2017, 12);
    EXPECT_EQ(GetWindowLabels(plan, Line::Stocks).Rows[12].Label, "Price at End of 2027");
    EXPECT_EQ(GetWindowLabels(plan, Line::Stocks).Count, 13);
}

TEST_F(WindowLabelsTest, CaptionsFollowTheSetTypeAndTheFirstYear) {
    SetUpYears(2017, 10);
    const struct {
        int Line;
        int SetType;
        int Index;
        std::string Label;
    } cases[] = {
        {Line::Characteristics, Line::BankAccounts, 1, "Earnings Kept (Code)"},
        {Line::Characteristics, Line::NotesReceivable, 1, "Payoff Without Cash (1=Yes)"},
        {Line::Characteristics, Line::DependentChild, 7, "Dependent Until Age"},
        {Line::Characteristics, Line::StateAdjustment1, 1, "Bank Interest (1=Yes)"},
        {Line::InsuranceCharacteristics, Line::LifeInsurance, 2, "Beneficiary (Code)"},
        {Line::SaleOfAssets, Line::SaleOfAssets, 1, "Sold in 2017"},
        {Line::TaxFreeIncome, Line::TaxFreeIncome, 1, "Income in 2017"},
        {Line::Dividends, Line::Stocks, 1, "Amount per Share in 2017"},
        {Line::Dividends, Line::StocksMutualFunds, 0, "How the Amounts Are Given"},
        {Line::TaxCarryoversIn, Line::TaxCarryoversIn, 0, "Housing Cr Carried In, New"},
    };
    for (const auto& expected : cases) {
        EXPECT_EQ(GetWindowLabels(plan, expected.Line, expected.SetType).Rows[expected.Index].Label,
                  expected.Label);
    }
    SetUpYears(1990, 10);
    EXPECT_EQ(GetWindowLabels(plan, Line::TaxCarryoversIn).Rows[0].Label,
              "Investment Credit Carried In");
    SetUpYears(1991, 10);
    EXPECT_EQ(GetWindowLabels(plan, Line::TaxCarryoversIn).Rows[0].Label,
              "Housing Cr Carried In, New");
}

// The form reads the long layout; other versions of the program read the short one.
TEST_F(WindowLabelsTest, BothLayoutsGiveTheSameRowsToEveryItem) {
    SetUpYears(2017, 20);
    int items = 0;
    for (int setType = 1; setType < InputLineCount; ++setType) {
        const int format = plan.SetTypes[static_cast<std::size_t>(setType)].ItemFormat();
        for (int item = 0; item < ItemCount; ++item) {
            const int code = station.Tables.FieldFormatsC(format, item);
            if (code == 0 || code >= 20000) continue;
            const int line = code % 1000 + (code >= 10000 ? setType : 0);
            const WindowLabels labels = GetWindowLabels(plan, line, setType);
            const WindowLabels shortLabels = GetShortWindowLabels(plan, line, setType);
            int rows = 0;
            for (const RowLabel& row : labels.Rows) rows += row.Label.empty() ? 0 : 1;
            EXPECT_GT(rows, 0) << "line " << line << " in set type " << setType;
            EXPECT_EQ(rows, shortLabels.Count) << "line " << line << " in set type " << setType;
            EXPECT_EQ(labels.FirstIndex, shortLabels.FirstIndex);
            for (int index = 0; index < rows; ++index) {
                const RowLabel& row = labels.Rows[labels.FirstIndex + index];
                EXPECT_NE(row.Label, "") << "a blank row cuts off those after it";
                EXPECT_NE(station.Help.Text(row.HelpString), "") << row.Label;
                EXPECT_NE(station.Help.TextOfHelpIndex(row.HelpIndex), "") << row.Label;
            }
            ++items;
        }
    }
    EXPECT_GT(items, 900);
}

TEST(SplitItemCode, GivesBothWindowsOfACode) {
    EXPECT_EQ(SplitItemCode(605).Window, 202);
    EXPECT_EQ(SplitItemCode(605).Item, 5);
    EXPECT_EQ(SplitItemCode(17).Window, 17);
    EXPECT_EQ(SplitItemCode(17).Item, 17);
}

}  // namespace
}  // namespace zintra
