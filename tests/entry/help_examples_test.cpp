// The examples of the help book are entered as they stand there: item, row and entry must be those
// that the input form shows and accepts.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "entry/input_form.h"
#include "platform/text.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

std::vector<std::string> LinesOf(const std::filesystem::path& file) {
    std::ifstream in(file);
    std::vector<std::string> lines;
    for (std::string line; std::getline(in, line);) lines.push_back(line);
    EXPECT_THAT(lines, testing::Not(testing::IsEmpty())) << file;
    return lines;
}

struct Example {
    std::string Item;
    std::string Row;
    std::string Entry;
};
struct ExampleTable {
    std::string Place;
    std::vector<Example> Entries;
};

// The tables below each heading of a page.
std::map<std::string, std::vector<ExampleTable>> ReadExamples(const std::filesystem::path& page) {
    std::map<std::string, std::vector<ExampleTable>> sections;
    std::string heading;
    bool table = false;
    int number = 0;
    for (const std::string& line : LinesOf(page)) {
        ++number;
        if (line.starts_with("#")) heading = line.substr(line.find(' ') + 1);
        if (line == "| Item | Row | Entry |") {
            table = true;
            sections[heading].push_back(
                {page.filename().string() + ":" + std::to_string(number), {}});
        } else if (!line.starts_with("|")) {
            table = false;
        } else if (table && !line.starts_with("|-")) {
            std::vector<std::string> cells = Split(line, '|');
            for (std::string& cell : cells) cell = Trim(cell);
            std::erase(cells[3], '`');
            sections[heading].back().Entries.push_back({cells[1], cells[2], cells[3]});
        }
    }
    return sections;
}

template <typename Rows, typename Name>
int Find(const Rows& rows, Name name, const std::string& wanted) {
    for (std::size_t i = 0; i < rows.size(); ++i) {
        if (!rows[i].Hidden && rows[i].*name == wanted) return static_cast<int>(i);
    }
    return -1;
}

TEST(HelpExamplesTest, CanBeEnteredAsTheyStand) {
    const std::filesystem::path folder = std::filesystem::path(ZINQV_DATA_FOLDER) / "help";
    std::map<std::string, std::map<std::string, std::vector<ExampleTable>>> pages;
    TestStation station;
    Plan plan(station);
    std::set<std::string> entered;
    std::set<std::string> offered;

    for (const std::string& line : LinesOf(folder / "topics.tsv")) {
        const std::vector<std::string> cells = Split(line, '\t');
        if (cells.size() < 4 || !cells[3].starts_with("input form")) continue;
        EntryKinds kinds;
        const int topic = std::stoi(cells[0]);
        int setType = topic;
        if (setType == Line::Ira) kinds.Shown.Roth = true;
        if (setType == Line::AmortizedLoans) kinds.Shown.StudentLoans = true;
        if (setType > 100) setType -= 100;

        if (!pages.contains(cells[1])) pages[cells[1]] = ReadExamples(folder / cells[1]);
        for (const ExampleTable& table : pages[cells[1]][cells[2]]) {
            offered.insert(table.Place);
            plan.ResetPlan(30);
            InputForm form(plan, setType, kinds);
            EXPECT_EQ(form.HelpTopic(), topic);
            // Some sections tell of several kinds of data.
            if (Find(form.Options(), &OptionEntry::Name, table.Entries.front().Item) < 0) continue;
            entered.insert(table.Place);
            for (const Example& example : table.Entries) {
                SCOPED_TRACE(table.Place + ", type " + std::to_string(setType) + ": " +
                             example.Item + ", " + example.Row + ", " + example.Entry);
                const int option = Find(form.Options(), &OptionEntry::Name, example.Item);
                ASSERT_GE(option, 0) << "no such item";
                ASSERT_TRUE(form.SelectOption(option));
                const int row = Find(form.Rows(), &GridRow::Label, example.Row);
                EXPECT_GE(row, 0) << "no such row";
                if (row < 0) continue;
                EXPECT_TRUE(form.SelectRow(row));
                form.TypeText(example.Entry);
                EXPECT_TRUE(form.Enter()) << form.Problem();
                form.RevertText();
            }
            EXPECT_TRUE(form.Close());
        }
    }
    EXPECT_EQ(entered, offered);
    EXPECT_GT(entered.size(), 50U);
}

}  // namespace
}  // namespace zintra
