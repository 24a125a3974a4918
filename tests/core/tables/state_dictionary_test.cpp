#include "core/tables/state_dictionary.h"

#include <gmock/gmock.h>

#include "core/plan_file.h"
#include "core/tables/window_layouts.h"
#include "entry/household_text.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

using testing::ElementsAre;

class StateSetsTest : public testing::Test {
  protected:
    int Build(int code) { return station.States.BuildStateSets(plan, code); }
    // Follows the chain of state inputs as the navigators do.
    std::vector<int> Inputs() const {
        std::vector<int> lines;
        int line = plan.SetTypes[Line::StateAdjustment1 - 1].StateMark;
        for (; line > 1; line = plan.SetTypes[static_cast<std::size_t>(line)].StateMark) {
            lines.push_back(line);
        }
        EXPECT_EQ(line, 1) << "the chain has no end";
        return lines;
    }

    TestStation station;
    Plan plan{station};
};

TEST_F(StateSetsTest, EveryStateShowsItsOwnInputs) {
    const struct {
        int Code;
        int Result;
        std::string State;
        std::vector<int> Inputs;
    } cases[] = {
        {0, 0, "No State", {243, 244, 245}},
        {11, 11, "New York", {243, 244, 245, 246, 247, 248, 249, 250, 251, 252}},
        {15, 15, "New York", {243, 244, 245, 246, 247, 248, 249, 250, 251, 252}},
        {36, 36, "California", {243, 244, 245, 246, 247, 248, 249, 251, 252, 253}},
        {52, 52, "Connecticut", {243, 244, 245, 246, 247, 248, 249}},
        {71, 71, "Massachusetts", {243, 244, 245, 246, 247, 248, 250, 251, 252, 253}},
        {151, 151, "Minnesota", {243, 244, 247, 248, 249, 250}},
        {281, 281, "Wisconsin", {244, 245, 246, 247, 248, 249, 250, 252}},
        {321, 321, "Utah", {244}},
        {441, 441, "Tennessee", {}},
        {73, -1, "No State", {243, 244, 245}},   // a code that its group doesn't know
        {461, -1, "No State", {243, 244, 245}},  // a group without a state
        {999, -1, "No State", {243, 244, 245}},
    };
    for (const auto& expected : cases) {
        EXPECT_EQ(Build(expected.Code), expected.Result);
        EXPECT_EQ(plan.LineNames[0], expected.State) << expected.Code;
        EXPECT_EQ(Inputs(), expected.Inputs) << expected.State;
        for (int line = Line::StateAdjustment1; line <= Line::StateAdjustment11; ++line) {
            const bool shown = std::count(expected.Inputs.begin(), expected.Inputs.end(), line) > 0;
            EXPECT_EQ(plan.SetTypes[static_cast<std::size_t>(line)].Storage, shown ? 3500 : 3600);
        }
    }
}

// Losses from before the plan are entered where the state asks for them.
TEST_F(StateSetsTest, ThreeStatesTakeLossesFromTheTimeBeforeThePlan) {
    const struct {
        int Code;
        std::vector<int> Lines;
    } cases[] = {{21, {246}}, {72, {247, 248}}, {281, {246, 248}}, {11, {}}};
    for (const auto& state : cases) {
        Build(state.Code);
        std::vector<int> found;
        for (int line = Line::StateAdjustment1; line <= Line::StateAdjustment11; ++line) {
            const WindowLabels labels = GetWindowLabels(plan, line);
            if (labels.FirstIndex == 0 && labels.Rows[0].Label == "Loss Carried Into Plan") {
                found.push_back(line);
            }
        }
        EXPECT_EQ(found, state.Lines) << state.Code;
    }
}

TEST_F(StateSetsTest, EveryCodeOfTheChoiceListHasAState) {
    const struct {
        int First;
        int Last;
    } groups[] = {{11, 15}, {41, 43}, {51, 52}, {71, 72}};
    for (int code = 61; code <= 441; code += 10) EXPECT_EQ(Build(code), code);
    for (const int code : {21, 26, 31, 36}) EXPECT_EQ(Build(code), code);
    for (const auto& group : groups) {
        for (int code = group.First; code <= group.Last; ++code) EXPECT_EQ(Build(code), code);
    }
}

TEST_F(StateSetsTest, InputsAndResultsTakeTheNamesAndHelpOfTheState) {
    Build(31);
    EXPECT_EQ(plan.LineNames[247], "Lump Sum Method (Code)");
    EXPECT_EQ(plan.LineNames[444], "State AGI");
    EXPECT_EQ(plan.LineNames[456], "Tot State/Local Tx") << "not named by the state itself";
    EXPECT_EQ(GetWindowLabels(plan, 247).Rows[1].FieldKind, 13);
    const Plan::StateInput& input = plan.StateInputs[4];
    EXPECT_EQ(input.HelpText, "Enter 3 when California doesn't average the lump sums of the year.");
    EXPECT_EQ(station.States.ReadHelpText(input.HelpPosition),
              "The method applies to lump sums from retirement plans.\r\n");
    EXPECT_EQ(station.States.ReadHelpText(0), "Help not available");

    Build(441);
    EXPECT_EQ(plan.LineNames[247], station.Tables.LineNames[247]);
    EXPECT_EQ(plan.LineNames[444], "Federal AGI");
    EXPECT_EQ(plan.StateInputs[4].HelpPosition, 0);
}

TEST_F(StateSetsTest, AnOpenedPlanHasThoseOfItsState) {
    EnterHousehold(plan,
                   "plan\t2017\t5\n13\tTax\n\t13\tFiling Status for 2017\tS\n"
                   "\t19\tState Tax Code for 2017\t011\n");
    const std::vector<int> inputs = Inputs();
    EXPECT_EQ(inputs.size(), 10U);
    const std::vector<std::string> names(plan.LineNames.begin(), plan.LineNames.end());

    plan = ReadPlan(station, WritePlan(plan));
    EXPECT_EQ(Inputs(), inputs);
    EXPECT_TRUE(std::ranges::equal(plan.LineNames, names));
}

TEST_F(StateSetsTest, ThePlansFirstStateIsTakenWhenNoneIsGiven) {
    plan.ResetPlan(5);
    EXPECT_EQ(Build(-1), 0);
    int owner = 0;
    const int setLine = plan.CreateSetLine(Line::StateTaxCode, 1, Line::TaxFilingStatus, owner,
                                           ProfileMarks[Profile::CommonData], "");
    plan.SetSetLineValue(setLine, 3, 91);
    plan.SetSetLineValue(setLine, 4, 61);
    EXPECT_EQ(Build(-1), 91);
    EXPECT_EQ(plan.LineNames[0], "Ohio");
}

}  // namespace
}  // namespace zintra
