#include <gmock/gmock.h>

#include <set>

#include "consolidation/consolidation.h"
#include "core/household.h"
#include "engine/recalc.h"
#include "entry/entry_defaults.h"
#include "entry/evaluation.h"
#include "entry/form_layout.h"
#include "platform/text.h"
#include "reports/report_run.h"
#include "tests/engine/generated_household.h"
#include "tests/reports/printed_report.h"
#include "tests/support/sample_household.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

constexpr int kEntries = 3;  // numbers of the report
constexpr int kAmounts = 1;

struct DataInputTest : testing::Test, TestStation {
    Plan Household{*this};
    Computation Results{Household};

    // The report's rows, with " | " between the cells.
    std::vector<std::string> Listing(int number = kEntries) {
        const auto report =
            ReportTextOf(Household, Results.Results(), {ReportKind::DataInput, number});
        std::vector<std::string> rows;
        for (const std::string& row : report->Rows) {
            rows.emplace_back(TrimRight(Replace(row, "\t", " | ")));
        }
        return rows;
    }
};

bool IsYear(std::string_view text) {
    return text.size() == 4 && text.find_first_not_of("0123456789") == std::string_view::npos;
}

// "Wages in 2018-2020: %3" as a row for each year.
std::set<std::string> EntryOfEachYear(const std::vector<std::string>& rows) {
    constexpr std::size_t kYear = 4;
    std::set<std::string> entries;
    for (const std::string& row : rows) {
        const std::string entry(Trim(row));
        const std::string caption = entry.substr(0, entry.find(": "));
        std::size_t dash = caption.find('-', kYear);
        while (dash != std::string::npos && !(IsYear(caption.substr(dash - kYear, kYear)) &&
                                              IsYear(caption.substr(dash + 1, kYear)))) {
            dash = caption.find('-', dash + 1);
        }
        if (dash == std::string::npos) {
            entries.insert(entry);
            continue;
        }
        const std::size_t first = dash - kYear;
        const int last = std::stoi(caption.substr(dash + 1, kYear));
        for (int year = std::stoi(caption.substr(first, kYear)); year <= last; ++year) {
            entries.insert(entry.substr(0, first) + std::to_string(year) +
                           entry.substr(dash + 1 + kYear));
        }
    }
    return entries;
}

// Every entry as "caption: text", with the set type.
std::vector<std::pair<int, std::string>> StoredEntries(const Plan& plan) {
    std::vector<std::pair<int, std::string>> entries;
    for (int line = 1; line < InputLineCount; ++line) {
        for (const int setLine : plan.SetLinesOf(line)) {
            EntryTexts texts;
            UnpackEntryTexts(plan.SetLineTexts(setLine), texts);
            const int type = plan.SetLine(setLine).SetType;
            const WindowLabels labels = LabelsOfItem(plan, type, line);
            for (int row = 0; row <= plan.LastYearIndex(); ++row) {
                if (texts[row].empty() || labels.Rows[row].Label.empty()) continue;
                entries.emplace_back(type, labels.Rows[row].Label + ": " + texts[row]);
            }
        }
    }
    return entries;
}

TEST_F(DataInputTest, EveryStoredEntryIsListed) {
    const auto check = [&](const std::string& household) {
        Household.ReportOptions[2] = "1250";  // no entry takes a second line
        const std::set<std::string> listed = EntryOfEachYear(Listing());
        const auto entries = StoredEntries(Household);
        EXPECT_GT(entries.size(), 100U) << household;
        for (const auto& [type, entry] : entries) {  // a value may follow in brackets
            const auto found = listed.lower_bound(entry);
            ASSERT_TRUE(found != listed.end() &&
                        (*found == entry || found->starts_with(entry + " (")))
                << household << ", set type " << type << ", " << entry;
        }
    };
    MakeSampleHousehold(Household);
    check("sample household");
    for (std::uint64_t seed = 1; seed <= 20; ++seed) {
        const GeneratedHousehold made = HouseholdGenerator(seed).Make();
        const std::string plan = "plan|" + std::to_string(made.FirstYear) + "|" +
                                 std::to_string(made.Years) + "\n" + made.Sets;
        EnterHousehold(Household, Replace(plan, "|", "\t"));
        Results.Recalculate();
        check("household " + std::to_string(seed));
    }
}

TEST_F(DataInputTest, NothingIsCut) {
    const std::string name = "Savings Account at the Bank Around the Corner, Shared With a Cousin";
    const std::string reference = "?76*0.02+?83*0.015+?104*0.0125";
    EnterHousehold(Household, "plan\t2017\t10\n26\t" + name +
                                  "\n\t26\tBalance at Start of Plan\t1234567.89"
                                  "\n136\tGifts\n\t136\tGifts in 2017\t" +
                                  reference + "\n");
    Household.SetLine(Household.SetDirectory(Line::BankAccounts).First).Notes =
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

TEST_F(DataInputTest, YearsThatThePlanLostAreNotListed) {
    EnterHousehold(Household, "plan\t2017\t5\n76\tSalary\n\t76\tWages in 2017\t50000\n");
    Household.ResizePlanYears(2);
    const std::vector<std::string> rows = Listing();
    const auto wages = std::ranges::find(rows, "   Wages in 2017-2018: 50000");
    ASSERT_NE(wages, rows.end());
    EXPECT_EQ(wages[1], "") << "the end of the listing";
}

// There the form keeps what it has proposed.
TEST_F(DataInputTest, RowsThatThePlannerDoesntSeeAreNotListed) {
    EnterHousehold(Household, "76\tSalary\n\t76\tWages in 2017\t60000\n");
    LoadedSet benefits(Household);
    benefits.Open(Line::SocialSecurityData, 0);
    ASSERT_TRUE(EnterItemText(benefits, 0, SocialSecurityField::AgeWorkBegan, "22").Accepted);
    FillEntryDefaults(benefits, {});
    ConsolidateEditedSet(benefits, "Benefits");
    const std::vector<std::string> rows = Listing();
    const auto level = std::ranges::find(rows, "   Client: Past Earnings Level: 47");
    ASSERT_NE(level, rows.end());
    EXPECT_EQ(*(level + 1), "");
}

TEST_F(DataInputTest, AnEmptyPlanHasNothingBelowTheHeading) {
    EXPECT_TRUE(Listing().back().empty());
    for (const std::string& row : Listing()) EXPECT_EQ(row.find('('), std::string::npos) << row;
}

TEST_F(DataInputTest, AWhatIfProfileStaysInForceWhileTheBasePlanIsListed) {
    MakeSampleHousehold(Household);
    const std::vector<std::string> base = Listing();
    ASSERT_TRUE(Results.SelectAlternative(Profile::ClientDeath));
    std::vector<std::string> listed = Listing();
    EXPECT_THAT(listed, testing::Contains(testing::EndsWith("E N T R I E S (Common Data)")));
    for (std::string& row : listed) row = Replace(row, " (Common Data)", "");
    EXPECT_EQ(listed, base);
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
