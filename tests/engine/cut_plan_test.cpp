#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/plan_file.h"
#include "tests/engine/computed_plan.h"
#include "tests/support/sample_household.h"

namespace zintra {
namespace {

using testing::HasSubstr;

int EntryCount(const Plan& plan) {
    int count = 0;
    for (int setLine = 1; setLine < plan.SetLineCount(); ++setLine) {
        count += plan.SetLineTexts(setLine).empty() ? 0 : 1;
    }
    return count;
}

Figures ComputeAll(Plan& plan) {
    Computation results(plan);
    Figures figures;
    for (int profile = 0; profile < Profile::Count; ++profile) {
        results.SelectAlternative(profile);
        for (std::vector<double>& year : FiguresOf(plan)) figures.push_back(std::move(year));
    }
    return figures;
}

// Half-copied files are like that. What is told, and what is there, goes with the length; whatever
// is left can be computed.
TEST(CutPlanTest, HoldsWhatWasEnteredUpToTheCut) {
    TestStation station;
    Plan household(station);
    MakeSampleHousehold(household);
    const Figures whole = ComputeAll(household);
    Computation(household).SelectAlternative(Profile::CommonData);
    const std::string content = WritePlan(household);
    const int entries = EntryCount(ReadPlan(station, content));

    int before = 0, complete = 0;
    for (std::size_t length = content.size() / 10; length < content.size();
         length += std::min(content.size() / 29, content.size() - length - 1) + 1) {
        SCOPED_TRACE(std::to_string(length) + " of " + std::to_string(content.size()));
        RestOfPlan rest = ReadRestOfPlan(station, content.substr(0, length));
        const int found = EntryCount(rest.Plan);
        ASSERT_GE(found, before);
        before = found;
        const Figures figures = ComputeAll(rest.Plan);
        if (found == entries) {
            ++complete;
            EXPECT_THAT(rest.Missing, HasSubstr("All that was entered can be read"));
            EXPECT_EQ(Difference(whole, figures), "");
        } else {
            EXPECT_THAT(rest.Missing, HasSubstr("It can be read up to \""));
            EXPECT_THAT(rest.Missing, HasSubstr("planning assumptions"));
        }
    }
    EXPECT_GT(complete, 3);
    EXPECT_THAT(station.Planner.Shown, testing::IsEmpty());
}

}  // namespace
}  // namespace zintra
