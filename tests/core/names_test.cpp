#include "core/names.h"

#include <gtest/gtest.h>

#include "core/loaded_set.h"
#include "core/station/setup_entries.h"
#include "entry/evaluation.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

TEST(Names, TakeTheWishedLetterCase) {
    const struct {
        int Option;
        const char* Name;
    } cases[] = {{1, "FIRST MORTGAGE (HOME) O'HARA-LEE 401(K)"},
                 {2, "First Mortgage (HOME) O'hara-Lee 401(k)"},
                 {3, "First Mortgage (Home) O'hara-Lee 401(k)"},
                 {4, "first mortgage (HOME) o'hara-lee 401(k)"}};
    for (const auto& [option, name] : cases) {
        std::string text = "first mortgage (HOME) o'hara-lee 401(k)";
        ApplyNameCase(text, option);
        EXPECT_EQ(text, name);
    }
}

TEST(Names, OfLinesAndSetTypes) {
    TestStation station;
    const Plan plan(station);
    EXPECT_EQ(GetLineName(plan, Line::ClientName), "Client Name");
    EXPECT_EQ(GetLineName(plan, Line::ExcessCashFund), "Excess Cash Fund");
    EXPECT_EQ(GetLineName(plan, 0), "");
    EXPECT_EQ(GetLineName(plan, LineCount - 1), "");
    EXPECT_EQ(GetSetTypeShortName(plan, Line::Ira), "Individual Retirement Account");
    EXPECT_EQ(GetSetTypeShortName(plan, Line::Ira, {.Roth = true}), "Roth Retirement Account");
    EXPECT_EQ(GetSetTypeShortName(plan, Line::AmortizedLoans, {.StudentLoans = true}),
              "Student Loans");
    EXPECT_EQ(GetSetTypeShortName(plan, Line::MoneyMarketFunds), "Money Market Funds");
    for (const int several : {26, 179, 182, 230, 238, 241}) EXPECT_TRUE(AllowsSeveralSets(several));
    for (const int one : {1, 25, 180, 186, 231, 237, 239}) EXPECT_FALSE(AllowsSeveralSets(one));
}

TEST(Names, OfPersonsAndSets) {
    TestStation station;
    Plan plan(station);
    LoadedSet set(plan);
    set.Open(Line::CaseTitleHeading, 0);
    set.ItemTexts[2] = "\x03\x7F\x01 anna ";
    set.StoreItems(true);
    const ClientNames names = GetClientNames(plan, 3);
    EXPECT_EQ(names.Client, "Anna");
    EXPECT_EQ(names.Spouse, "");
    for (const auto& [written, called] :
         {std::pair{"Baker, Ann Marie", "Ann"}, {"Dr. Bartholomew", "Dr. Bartholomew"}}) {
        set.ItemTexts[2] = "\x03\x7F\x01" + std::string(written);
        set.StoreItems(true);
        EXPECT_EQ(FirstNameOf(plan, Person::Client), called);
    }

    set.Open(Line::BankAccounts, 0);
    set.ItemValues(0, 1) = 3;
    set.ConsolidatedValues(0, 1) = 100;
    set.StoreItems(true);
    set.StoreResults(true);
    const int main = set.MainSetLine();
    const int balance = set.LineLayout[0].SetLine;
    EXPECT_EQ(GetSetCaption(plan, 0), "");
    EXPECT_EQ(GetSetCaption(plan, balance), "Bank Accounts");
    SetFirstEntryText("..Savings ", set.ItemTexts[0]);
    set.StoreItems(true);
    EXPECT_EQ(GetSetCaption(plan, main), "Savings");
    EXPECT_EQ(GetSetCaption(plan, balance), "Savings");
}

// The office's address below another firm's name would send the client to the wrong house.
TEST(Names, OfTheFirmComeWithItsOwnAddress) {
    TestStation station;
    auto& office = station.Options.SetupStrings;
    office[SetupString::PlanningFirm] = "Elm Planning";
    office[SetupString::FirmAddress] = "Springfield";
    const auto addressOf = [&](const char* firm, const char* address) {
        Plan plan(station);
        LoadedSet set(plan);
        set.Open(Line::CaseTitleHeading, 0);
        for (const auto& [line, text] :
             {std::pair{Line::PlanningFirm, firm}, {Line::FirmAddress, address}}) {
            if (*text != '\0') EnterItemText(set, line - Line::CaseTitleHeading, 0, text);
        }
        set.StoreItems(true);
        return FirmText(plan, Line::FirmAddress);
    };
    EXPECT_EQ(addressOf("", ""), "Springfield");
    EXPECT_EQ(addressOf("ELM  Planning ", ""), "Springfield");
    EXPECT_EQ(addressOf("Oak Advice", ""), "");
    EXPECT_EQ(addressOf("Oak Advice", "Riverton"), "Riverton");
}

}  // namespace
}  // namespace zintra
