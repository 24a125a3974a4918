#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "core/window_layouts.h"
#include "engine/recalc.h"
#include "platform/text.h"
#include "reports/report_run.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

constexpr int kEntries = 2;  // numbers of the report
constexpr int kAmounts = 1;

struct DataInputTest : testing::Test, TestStation {
    Plan Household{Home};
    Computation Results{Household};

    // The report's rows, with " | " between the cells.
    std::vector<std::string> Listing(int number = kEntries) {
        const auto report =
            ProduceReport(Household, Results.Results(), {ReportKind::DataInput, number});
        std::vector<std::string> rows;
        for (const std::string& row : report->Rows) {
            rows.emplace_back(TrimRight(Replace(row, "\t", " | ")));
        }
        return rows;
    }
};

std::vector<std::string> ExpectedRows(const std::string& name) {
    std::ifstream file(std::string(ZINQV_DATA_FOLDER) + "/../tests/reports/" + name);
    std::vector<std::string> rows;
    for (std::string row; std::getline(file, row);) rows.push_back(row);
    return rows;
}

TEST_F(DataInputTest, TheSampleHouseholdCanBeProofRead) {
    MakeSampleHousehold(Household);
    Results.Recalculate();
    const std::vector<std::string> rows = Listing();
    const std::vector<std::string> expected = ExpectedRows("sample_data_input.txt");
    for (std::size_t i = 0; i < std::min(rows.size(), expected.size()); ++i) {
        ASSERT_EQ(rows[i], expected[i]) << "line " << i + 1;
    }
    EXPECT_EQ(rows.size(), expected.size());
}

// "Wages in 2018-2020: %3" as a row for each year.
std::set<std::string> EntryOfEachYear(const std::vector<std::string>& rows) {
    std::set<std::string> entries;
    for (const std::string& row : rows) {
        const std::string entry(Trim(row));
        const std::size_t dash = entry.find('-');
        const bool years = dash != std::string::npos && dash >= 4 &&
                           std::isdigit(entry[dash - 1]) != 0 && entry.substr(dash + 5, 1) == ":";
        if (!years) {
            entries.insert(entry);
            continue;
        }
        const int last = std::stoi(entry.substr(dash + 1, 4));
        for (int year = std::stoi(entry.substr(dash - 4, 4)); year <= last; ++year) {
            entries.insert(entry.substr(0, dash - 4) + std::to_string(year) +
                           entry.substr(dash + 5));
        }
    }
    return entries;
}

TEST_F(DataInputTest, EveryEntryOfTheSamplePlanIsListed) {
    MakeSampleHousehold(Household);
    const std::set<std::string> listed = EntryOfEachYear(Listing());
    const auto isListed = [&](const std::string& entry) {  // a value may follow in brackets
        const auto found = listed.lower_bound(entry);
        return found != listed.end() && (*found == entry || found->starts_with(entry + " ("));
    };
    int entries = 0;
    for (int line = 1; line < InputLineCount; ++line) {
        for (int setLine = Household.SetDirectory(line).First; setLine != 0;
             setLine = Household.SetLine(setLine).Next) {
            EntryTexts texts;
            UnpackEntryTexts(Household.SetLineTexts(setLine), texts);
            const int type = Household.SetLine(setLine).SetType;
            const WindowLabels labels = GetWindowLabels(Household, line, type);
            for (int row = 0; row <= EntryTexts::Last; ++row) {
                if (texts[row].empty()) continue;
                ++entries;
                const std::string entry = labels.Rows[row].Label + ": " + texts[row];
                EXPECT_TRUE(isListed(entry)) << "set type " << type << ", " << entry;
            }
        }
    }
    EXPECT_GT(entries, 1000);
}

TEST_F(DataInputTest, NothingIsCut) {
    const std::string name = "Savings Account at the Bank Around the Corner, Shared With a Cousin";
    const std::string reference = "?76*0.02+?83*0.015+?104*0.0125";
    EnterHousehold(Household, "plan\t2017\t10\n26\t" + name +
                                  "\n\t26\tBalance at Start of Plan\t1234567.89"
                                  "\n136\tGifts\n\t136\tGifts in 2017\t" +
                                  reference + "\n");
    Household.SetLine(Household.SetDirectory(Line::BankAccounts).First).Title =
        "Opened in 1998.\r\nThe cousin has a card.";
    const std::vector<std::string> rows = Listing();
    for (const std::string& row : {name + " | 1234567.89 | % |",
                                   std::string("   Note: Opened in 1998. The cousin has a card."),
                                   "   Gifts in 2017-2026: " + reference + " (0)"}) {
        EXPECT_TRUE(std::ranges::any_of(rows, [&](const std::string& listed) {
            return SameText(TrimRight(listed), row);
        })) << row;
    }
}

TEST_F(DataInputTest, AnEmptyPlanHasNothingBelowTheHeading) {
    EXPECT_TRUE(Listing().back().empty());
    for (const std::string& row : Listing()) EXPECT_EQ(row.find('('), std::string::npos) << row;
}

TEST_F(DataInputTest, AWhatIfProfileStaysInForceWhileTheBasePlanIsListed) {
    MakeSampleHousehold(Household);
    const std::vector<std::string> base = Listing();
    ASSERT_TRUE(Results.SelectAlternative(Profile::ClientDeath));
    EXPECT_EQ(Listing(), base);
    EXPECT_EQ(Household.CurrentProfile, Profile::ClientDeath);
    EXPECT_EQ(Household.ActiveProfile, Profile::ClientDeath);

    Disk.BeforeStep = [](FileStep, const Path& file) {
        if (file.filename() == "combo2.QVN") throw RuntimeError(ErrorNumber::BadFileContent, "");
    };
    EXPECT_THROW(Listing(), RuntimeError);
    EXPECT_EQ(Household.CurrentProfile, Profile::ClientDeath);
}

TEST_F(DataInputTest, AmountsCanStandInPlaceOfEntries) {
    EnterHousehold(
        Household,
        "plan\t2017\t10\n76\tSalary\n\t76\tWages in 2017\t50000\n\t76\tWages in 2018\t%3\n");
    const std::vector<std::string> rows = Listing(kAmounts);
    const auto salary = std::ranges::find(rows, "Salary | 50,000 | 51,500 | 53,045");
    ASSERT_NE(salary, rows.end());
    EXPECT_EQ(std::ranges::count_if(
                  rows, [](const std::string& r) { return r.find("Wages in") != r.npos; }),
              0);
}

}  // namespace
}  // namespace zintra
