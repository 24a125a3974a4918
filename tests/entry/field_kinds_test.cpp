#include "entry/field_kinds.h"

#include <gtest/gtest.h>

#include "core/dates.h"
#include "entry/evaluation.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

constexpr double Refused = -987654321;

class FieldKindTest : public testing::Test {
  protected:
    FieldKindTest() { Household.ResetPlan(30); }  // 2017 to 2046

    double Accept(int kind, double value, int setType = 0, int line = 0) {
        return AcceptFieldValue({Household, setType, line, kind}, value).value_or(Refused);
    }

    TestStation Station;
    Plan Household{Station};
};

TEST_F(FieldKindTest, AcceptsWhatEachKindTakes) {
    struct Case {
        int Kind;
        std::vector<double> Taken;
        std::vector<double> Refused;
    };
    const std::vector<Case> cases{
        {0, {-1e9, 0.5}, {}},
        {1, {0, 0.01, 1e12}, {-0.01}},
        {2, {0, 12}, {-1, 13, 1.5}},
        {4, {1901, 2199.5}, {1900, 2200, -5, 100}},
        {5, {2017, 2046}, {2016, 2047}},
        {6, {-5}, {}},
        {7, {-250, 250}, {}},
        {8, {0, 150, -100}, {-5, -99}},
        {9, {0, 99}, {100, 0.5}},
        {10, {0, 33.3, 100}, {-1, 100.1}},
        {11, {0, 1}, {2, -1}},
        {15, {5}, {6, 2.5}},
        {20, {10}, {11, 21}},
        {21, {0, 26, -36, 156, 175, -302, 328}, {25, 37, 26.5, 301, 329}},
        {22, {0, 90, 99, 152, 188}, {89, 100, 90.5}},
        {23, {0, 66, 68, 342, 344}, {67, -68, 75, -75}},
        {24, {0, 129, 146}, {128, 147, -130}},
        {25, {0, 2018, 2199}, {50, 2017, 2200, -3}},
        {26, {0, 150.5}, {151, -1}},
        {27, {0, 11, 26, 72, 211, 441}, {10, 27, 212, 442, 999}},
        {28, {16}, {17}},
        {31, {18, 21}, {22}},
        {32, {0, 1, 3, 12}, {2, 6}},
        {38, {0, 5}, {-5}},
        {42, {-40, 0, 40, 1901, 2199}, {-41, 1900, 2200, 2.5, 100}},
        {43, {0, 5000}, {-1, 0.5}},
        {44, {20}, {21}},
        {45, {0, 1901, 2017, 2199}, {-1, 1900, 2200}},
        {47, {}, {0, 1}},
    };
    for (const auto& [kind, taken, refused] : cases) {
        for (const double value : taken) EXPECT_EQ(Accept(kind, value), value) << "kind " << kind;
        for (const double value : refused) {
            EXPECT_EQ(Accept(kind, value), Refused) << "kind " << kind << ": " << value;
        }
    }
}

TEST_F(FieldKindTest, ReturnsLieBelowZeroWhereSharesCanBeHeld) {
    for (const int setType :
         {Line::Section529Plans, Line::OtherRetirementPlan, Line::FundedDeferredCompensation,
          Line::DeferredCompensation, Line::Annuities}) {
        EXPECT_EQ(Accept(FieldKind::Rate, -20, setType), -20) << setType;
        EXPECT_EQ(Accept(FieldKind::Rate, -101, setType), Refused) << setType;
    }
    EXPECT_EQ(Accept(FieldKind::Rate, -20, Line::BankAccounts), Refused);
}

TEST_F(FieldKindTest, GivesYearsTheirCentury) {
    struct Case {
        int Kind;
        double Entered;
        double Kept;
    };
    for (const auto& [kind, entered, kept] : {Case{4, 5, 2005},
                                              {4, 45, 1945},
                                              {4, 0, 2000},
                                              {4, 20, 1920},
                                              {5, 17, 2017},
                                              {5, 16, Refused},
                                              {5, 47, Refused},
                                              {25, 49, 2049},
                                              {25, 51, 1951},
                                              {42, 41, 1941},
                                              {42, 99, 1999},
                                              {45, 35, 2035},
                                              {45, 66, 2066},
                                              {45, 67, 1967},
                                              {45, 1, 2001},
                                              {46, 35.5, 2035.5}}) {
        EXPECT_EQ(Accept(kind, entered), kept) << "kind " << kind << ": " << entered;
    }
}

TEST_F(FieldKindTest, ABondMaturesInThePlan) {
    LoadedSet bond(Household);
    bond.Open(Line::SpecificBonds, 0);
    constexpr int kMaturity = 5;
    for (const auto& [entry, date] :
         {std::pair{"6/15/35", MakeDateNumber(2035, 6, 15)}, {"35", 2035.0}, {"0", 0.0}}) {
        EXPECT_TRUE(EnterItemText(bond, 0, kMaturity, entry).Accepted) << entry;
        EXPECT_EQ(bond.ItemValues(0, kMaturity), date) << entry;
    }
}

TEST_F(FieldKindTest, SomeSetsTakeMoreCodes) {
    EXPECT_EQ(Accept(20, 23, Line::Ira), 23);
    EXPECT_EQ(Accept(20, 13, Line::Ira), Refused);
    EXPECT_EQ(Accept(20, 23, Line::BankAccounts), Refused);
    EXPECT_EQ(Accept(19, 12, Line::StateDeathTax), 12);
    EXPECT_EQ(Accept(14, 14, Line::Partnership, Line::GuaranteedPayments), 14);
    EXPECT_EQ(Accept(14, 5, Line::Partnership, Line::GuaranteedPayments), Refused);
    EXPECT_EQ(Accept(15, 10, Line::StocksMutualFunds, Line::FundOtherDividends), 10);
    EXPECT_EQ(Accept(15, 10, Line::StocksMutualFunds, Line::Dividends), Refused);
}

TEST_F(FieldKindTest, ARolloverGoesIntoAnAccountOfThePlan) {
    int owner = 0;
    Household.CreateSetLine(Line::Ira, 7, Line::Ira, owner, ProfileMarks[0], "IRA");
    EXPECT_EQ(Accept(41, 7), 7);
    EXPECT_EQ(Accept(41, 0), 0);
    EXPECT_EQ(Accept(41, 8), Refused);
    EXPECT_EQ(Accept(41, 1e12), Refused);
}

TEST_F(FieldKindTest, ReadsDatesLettersAndTexts) {
    LoadedSet set(Household);
    set.Open(Line::TaxFilingStatus, 0);
    constexpr int kFilingStatus = 0;
    constexpr int kPersonalDates = 11;
    const auto check = [&](int item, int row, const char* entry, double value) {
        const EntryResult result = EnterItemText(set, item, row, entry);
        EXPECT_EQ(result.Accepted, value != Refused) << entry;
        if (value != Refused) {
            EXPECT_EQ(set.ItemValues(item, row), value) << entry;
        }
    };
    const double birthday = MakeDateNumber(1975, 6, 14);
    for (const char* entry : {"6/14/1975", "6-14-75", "061475", "06141975", " 6/14/75 "}) {
        check(kPersonalDates, 0, entry, birthday);
    }
    check(kPersonalDates, 0, "2/29/2000", MakeDateNumber(2000, 2, 29));
    check(kPersonalDates, 0, "1975", 1975);
    check(kPersonalDates, 0, "6/1975", MakeDateNumber(1975, 6, 0));
    check(kPersonalDates, 0, "", 0);
    for (const char* entry : {"13/1/1975", "2/30/1975", "6/14/1849", "June 1975", "006141975",
                              "1/2/3/4", "99999999999", "1/99999/1999", "141975/1"}) {
        check(kPersonalDates, 0, entry, Refused);
    }
    for (const auto& [entry, code] :
         {std::pair{"J", 1}, {"j", 1}, {"N", 5}, {"S", 0}, {"", 0}, {"HOUSE HEAD", 2}}) {
        check(kFilingStatus, 1, entry, code);
    }
    for (const char* entry : {"X", "JJ", "Married"}) check(kFilingStatus, 1, entry, Refused);
    constexpr int kStateFormula = 7;
    check(kStateFormula, 1, "0.2*x", 0);
    EXPECT_EQ(GetEntryText(set.ItemTexts[kStateFormula], 30), "0.2*x");
    check(kStateFormula, 1, "500", 500);
    check(kStateFormula, 1, "-500", Refused);
    check(kStateFormula, 1, "half", Refused);
}

TEST(FieldFormat, ShowsEachKind) {
    struct Case {
        int Kind;
        double Value;
        const char* Shown;
        double First = 0;
        int SetType = 0;
    };
    for (const auto& [kind, value, shown, first, setType] : std::vector<Case>{
             {-1, 5, "             "},
             {1, 1234567.6, "1,234,568"},
             {1, -999.6, "-1,000"},
             {1, -0.2, "0"},
             {1, 9.9E10, "99,000,000,000"},
             {1, 1E11, " *Too Large* "},
             {1, NoLimit, "  *No Limit* "},
             {4, 2005, "2005"},
             {4, 1E9, " *Too Large* "},
             {7, 5, "5.0000%"},
             {7, 100, "100.0000%"},
             {7, 100.01, " *Too Large* "},
             {7, NoLimit, "  *No Limit* "},
             {8, -0.5, "-0.5000%"},
             {29, 1, "1.0000%"},
             {29, -1, "-1"},
             {29, 150, "150.0000%"},
             {6, 5, "5.0000%", 5},
             {6, 5, "5", 10},
             {30, 5, "5.0000%", 2},
             {30, 5, "5", 1},
             {30, 5, "5", 11, Line::StocksMutualFunds},
             {30, 5, "5.0000%", 12, Line::StocksMutualFunds},
             {42, 1, "1st"},
             {42, 2, "2nd"},
             {42, 11, "11th"},
             {42, 23, "23rd"},
             {42, 40, "40th"},
             {42, 41, "41"},
             {42, 0, "0"},
             {42, 2017, "2017"},
             {33, MakeDateNumber(2005, 1, 15), " Jan 15, 2005"},
             {33, MakeDateNumber(2005, 1, 0), " Jan    , 2005"},
             {33, 1E9, " *Too Large* "},
             {40, 0, "SINGLE"},
             {40, 4, "QUAL-WDOW"},
             {40, 2.5, "**Invalid**"},
             {41, 7, "[7]"},
             {41, 40000, "invalid"},
             {0, 211, "W. Virginia", 0, Line::StateTaxCode},
             {0, 0, "None", 0, Line::StateTaxCode},
             {0, 10, "", 0, Line::StateTaxCode},
             {0, 16, "16"},
         }) {
        EXPECT_EQ(FormatFieldValue(kind, value, first, "", setType), shown)
            << "kind " << kind << ": " << value;
    }
    EXPECT_EQ(FormatFieldValue(35, 0, 0, "A text of twenty one"), "A text of twe");
    EXPECT_EQ(FormatFieldValue(38, 0, 0, "xyz"), "XYZ");
    EXPECT_EQ(FormatFieldValue(38, 1500, 0, "abc"), "1,500");
    EXPECT_EQ(FormatFieldValue(40, 6, 0, "100"), "100");
}

}  // namespace
}  // namespace zintra
