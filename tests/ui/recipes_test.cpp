// The recipes of the help book are entered as they stand there, into households that need them, and
// must give the figures that the page prints.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>
#include <fstream>
#include <map>
#include <optional>

#include "analysis/estate/estate_analysis.h"
#include "dialogs/kind_list.h"
#include "entry/household_text.h"
#include "entry/input_form.h"
#include "platform/number.h"
#include "platform/text.h"
#include "tests/ui/desk.h"

namespace zintra {
namespace {

// Those of the examples; a household of recipes.tsv adds what else it has.
constexpr const char* AnnAndBen =
    "plan\t2017\t40\n"
    "1\tAnn and Ben Marsh\n"
    "\t2\tCommon Last Name\tMarsh\n"
    "\t3\tClient Name\tAnn\n"
    "\t4\tSpouse Name\tBen\n"
    "13\tTax Filing Status\n"
    "\t13\tFiling Status for 2017\tJ\n"
    "\t14\tExemptions for 2017\t2\n"
    "\t16\tInflation Rate for 2017\t2\n"
    "\t24\tClient's Date of Birth\t4/12/1970\n"
    "\t24\tSpouse's Date of Birth\t9/3/1972\n"
    "\t24\tClient Retirement Age\t67\n"
    "\t24\tSpouse Retirement Age\t67\n"
    "\t24\tClient Life Expectancy\t88\n"
    "\t24\tSpouse Life Expectancy\t90\n";

constexpr std::array<const char*, Profile::Count> Scenarios{"Common Data",     "Retirement",
                                                            "Client Dies",     "Spouse Dies",
                                                            "Client Disabled", "Spouse Disabled"};

// An empty kind or item is that of the entry above. Behind a kind stands, in brackets, the title of
// the set, or that it is a new one: "Home Mortgage (new)".
struct RecipeEntry {
    std::string Kind;
    std::string Item;
    std::string Row;
    std::string Entry;
};
struct RecipeTable {
    int Scenario = Profile::CommonData;
    std::vector<RecipeEntry> Entries;
};
struct Recipe {
    std::string Text;
    std::vector<RecipeTable> Tables;
};
constexpr int EstateTax = 0;  // in place of a line: the federal tax on the client's estate
struct PrintedFigure {
    int Scenario;
    int Line;
    int Year;
    double Amount;
};
struct Example {
    RecipeTable Household;
    std::vector<PrintedFigure> Figures;
};

std::vector<std::string> LinesOf(const std::string& file) {
    std::ifstream in(std::string(ZINQV_DATA_FOLDER) + "/" + file);
    std::vector<std::string> lines;
    for (std::string line; std::getline(in, line);) lines.push_back(line);
    EXPECT_THAT(lines, testing::Not(testing::IsEmpty())) << file;
    return lines;
}

// The text above a table names its scenario in bold, or it belongs to the common data.
int ScenarioIn(const std::string& text) {
    for (int profile = 0; profile < Profile::Count; ++profile) {
        if (text.find("**" + std::string(Scenarios[profile]) + "**") != std::string::npos)
            return profile;
    }
    return Profile::CommonData;
}

// By their headings.
std::map<std::string, Recipe> ReadRecipes() {
    std::map<std::string, Recipe> recipes;
    Recipe* recipe = nullptr;
    std::string above;
    bool inTable = false;
    for (const std::string& line : LinesOf("help/recipes.md")) {
        if (line.starts_with("#")) {
            recipe = &recipes[line.substr(line.find(' ') + 1)];
        } else if (line == "| Kind | Item | Row | Entry |") {
            recipe->Tables.push_back({ScenarioIn(above), {}});
            inTable = true;
        } else if (!line.starts_with("|")) {
            recipe->Text += line + "\n";
            if (!line.empty()) above = line;
            inTable = false;
        } else if (inTable && !line.starts_with("|-")) {
            std::vector<std::string> cells = Split(line, '|');
            for (std::string& cell : cells) cell = Trim(cell);
            std::erase(cells.at(4), '`');
            recipe->Tables.back().Entries.push_back({cells[1], cells[2], cells[3], cells[4]});
        }
    }
    return recipes;
}

std::map<std::string, Example> ReadExamples() {
    std::map<std::string, Example> examples;
    Example* example = nullptr;
    for (const std::string& line : LinesOf("../tests/ui/recipes.tsv")) {
        if (line.empty() || line.starts_with("#")) continue;
        const std::vector<std::string> cells = Split(line, '\t');
        if (cells.size() == 1) {
            example = &examples[line];
        } else if (cells.size() == 4) {
            example->Household.Entries.push_back({cells[0], cells[1], cells[2], cells[3]});
        } else {
            const auto scenario = std::ranges::find(Scenarios, cells.at(1));
            EXPECT_NE(scenario, Scenarios.end()) << line;
            example->Figures.push_back(
                {static_cast<int>(scenario - Scenarios.begin()),
                 cells.at(2) == "estate tax" ? EstateTax : std::stoi(cells[2]),
                 std::stoi(cells.at(3)), std::stod(cells.at(4))});
        }
    }
    return examples;
}

class RecipesTest : public testing::TestWithParam<std::string>, protected Desk {
  protected:
    void Enter(const RecipeTable& table) {
        ASSERT_TRUE(table.Scenario == Profile::CommonData
                        ? Household.CurrentProfile == Profile::CommonData
                        : Results.SelectAlternative(table.Scenario));
        std::optional<InputForm> form;
        for (const RecipeEntry& entry : table.Entries) {
            SCOPED_TRACE(entry.Kind + " > " + entry.Item + " > " + entry.Row + ": " + entry.Entry);
            if (!entry.Kind.empty()) {
                ASSERT_TRUE(!form || form->Close());
                ASSERT_NO_FATAL_FAILURE(Open(entry.Kind, form));
            }
            if (!entry.Item.empty()) {
                const int item = Find(form->Options(), &OptionEntry::Name, entry.Item);
                ASSERT_GE(item, 0)
                    << "the items are " << NamesOf(form->Options(), &OptionEntry::Name);
                ASSERT_TRUE(form->SelectOption(item));
            }
            const int row = Find(form->Rows(), &GridRow::Label, entry.Row);
            ASSERT_GE(row, 0) << "the rows are " << NamesOf(form->Rows(), &GridRow::Label);
            ASSERT_TRUE(form->SelectRow(row));
            form->TypeText(entry.Entry);
            ASSERT_TRUE(form->Enter()) << form->Problem();
        }
        ASSERT_TRUE(!form || form->Close());
    }

    double Figure(const PrintedFigure& figure) {
        if (figure.Scenario != Household.CurrentProfile) Results.SelectAlternative(figure.Scenario);
        Results.Recalculate();
        if (figure.Line != EstateTax) {
            const int year = figure.Year - Household.FirstPlanYear() + 1;
            return Household.GetLineValue(figure.Line, year);
        }
        ProjectedDeath death = UsualDeath(Household);
        death.Year = figure.Year;
        return AnalyzeEstates(Household, Results.Results(), death).Orders[0].First.FederalTax;
    }

  private:
    struct Door {
        int SetType;
        EntryKinds Kinds = {};
    };

    // A button, or what Other Kinds of Data and State Inputs list.
    std::optional<Door> DoorTo(const std::string& kind) const {
        for (const NavigatorPage& page : NavigatorPages()) {
            for (const NavigatorButton& button : page.Buttons) {
                if (button.Caption == kind && button.StandsIn(NavigatorStyle::Tabs))
                    return Door{button.SetType, {button.Kind}};
            }
        }
        for (const Opens list : {Opens::OtherKinds, Opens::StateInputs}) {
            for (const int setType : KindsWithoutButton(Household, list, NavigatorStyle::Tabs)) {
                if (ListedName(Household, setType) == kind) return Door{setType};
            }
        }
        return std::nullopt;
    }

    void Open(const std::string& cell, std::optional<InputForm>& form) {
        const std::size_t bracket = cell.find(" (");
        const std::string title =
            bracket == std::string::npos ? "" : cell.substr(bracket + 2, cell.size() - bracket - 3);
        const std::optional<Door> door = DoorTo(cell.substr(0, bracket));
        ASSERT_TRUE(door) << "no such kind of data";
        form.emplace(Household, door->SetType, door->Kinds);
        if (title.empty()) return;
        for (int i = 0; i < form->ItemCount() && form->Title() != title; ++i) form->ShowNextSet();
        if (form->Title() == title) return;
        ASSERT_TRUE(form->IsNew() || form->NewSet());
        if (title != "new") form->SetTitle(title);
    }

    template <typename Rows, typename Name>
    static std::string NamesOf(const Rows& rows, Name name) {
        std::string names;
        for (const auto& row : rows) {
            if (!row.Hidden) names += (names.empty() ? "" : ", ") + row.*name;
        }
        return names.substr(0, 600);
    }
    template <typename Rows, typename Name>
    static int Find(const Rows& rows, Name name, const std::string& wanted) {
        const auto found = std::ranges::find_if(
            rows, [&](const auto& row) { return !row.Hidden && row.*name == wanted; });
        return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
    }
};

std::vector<std::string> Headings() {
    std::vector<std::string> headings;
    for (const auto& [heading, example] : ReadExamples()) headings.push_back(heading);
    return headings;
}
std::string NameOf(const testing::TestParamInfo<std::string>& info) {
    std::string name;
    for (const char letter : info.param) {
        if (std::isalnum(static_cast<unsigned char>(letter)) != 0) name += letter;
    }
    return name;
}
INSTANTIATE_TEST_SUITE_P(Help, RecipesTest, testing::ValuesIn(Headings()), NameOf);

TEST_P(RecipesTest, GiveTheFiguresThatThePagePrints) {
    const Recipe recipe = ReadRecipes()[GetParam()];
    const Example example = ReadExamples()[GetParam()];
    EnterHousehold(Household, AnnAndBen);
    ASSERT_NO_FATAL_FAILURE(Enter(example.Household));
    for (const RecipeTable& table : recipe.Tables) ASSERT_NO_FATAL_FAILURE(Enter(table));
    EXPECT_FALSE(example.Figures.empty());
    for (const PrintedFigure& figure : example.Figures) {
        EXPECT_EQ(GroupedText(Figure(figure)), GroupedText(figure.Amount))
            << "line " << figure.Line << " of " << figure.Year;
        EXPECT_THAT(recipe.Text, testing::HasSubstr(GroupedText(figure.Amount)));
    }
}

TEST(RecipePageTest, ListsEachRecipeAndHasAnExampleForIt) {
    const std::vector<std::string> examples = Headings();
    const std::map<std::string, Recipe> recipes = ReadRecipes();
    const std::string& list = recipes.at("What to enter when ...").Text;
    for (const auto& [heading, recipe] : recipes) {
        if (recipe.Tables.empty()) continue;
        EXPECT_EQ(std::ranges::count(examples, heading), 1) << heading;
        EXPECT_THAT(list, testing::HasSubstr("[" + heading + "]("));
    }
}

}  // namespace
}  // namespace zintra
