// The same entries give the same figures, however they were reached.
#include <gmock/gmock.h>

#include "consolidation/consolidation.h"
#include "core/names.h"
#include "core/plan_file.h"
#include "entry/evaluation.h"
#include "tests/engine/computed_plan.h"
#include "tests/support/mutator.h"

namespace zintra {
namespace {

constexpr int kYears = 20;

struct Step {
    int Row;
    std::string Text;
};

// Entries that last, from the first year to the last, and some for one year alone.
class RandomEntries {
  public:
    explicit RandomEntries(std::uint64_t seed) : random_(seed) {
        constexpr std::array<std::string_view, 9> kLasting{
            "60000", "%2", "%?16", ">500", "<300", "@3", "%-1", "?76*0.2+%1", "#76*0.3"};
        constexpr std::array<std::string_view, 4> kForOneYear{"$90000", "$%5", "$?76*0.5", "$0"};
        for (int row = 1; row <= kYears; row += 1 + Below(7)) {
            lasting_.push_back({row, Pick(kLasting)});
        }
        for (int row = 1 + Below(5); row <= kYears; row += 1 + Below(8)) {
            forOneYear_.push_back({row, Pick(kForOneYear)});
        }
    }

    // One for a single year can be typed at any time after those that would replace it.
    std::vector<Step> InAnyOrder() {
        std::vector<Step> steps = lasting_;
        for (const Step& step : forOneYear_) {
            auto first = steps.end();
            while (first != steps.begin() &&
                   (std::prev(first)->Text.front() == '$' || std::prev(first)->Row > step.Row)) {
                --first;
            }
            steps.insert(first + Below(static_cast<int>(steps.end() - first) + 1), step);
        }
        return steps;
    }

  private:
    int Below(int limit) {
        return static_cast<int>(random_.Below(static_cast<std::size_t>(limit)));
    }
    template <typename Texts>
    std::string Pick(const Texts& texts) {
        return std::string(texts[random_.Below(texts.size())]);
    }

    Mutator random_;
    std::vector<Step> lasting_;
    std::vector<Step> forOneYear_;
};

struct PlannersPlan : ComputedPlan {
    explicit PlannersPlan(const std::string& inflation)
        : ComputedPlan(Couple + "|16|Inflation Rate for 2017|" + inflation +
                           "\n|16|Inflation Rate for 2021|3\n"
                           "76|Salary\n|76|Wages in 2017|90000\n|76|Wages in 2018|%3\n"
                           "173|Household\n|173|Expenses in 2017|1000\n",
                       2017, kYears) {}

    void Enter(int setType, const std::vector<Step>& steps, int item = 0) {
        LoadedSet set(Household);
        set.Open(setType, Household.SetDirectory(setType).FirstDsi);
        for (const Step& step : steps) {
            const EntryResult result = EnterItemText(set, item, step.Row, step.Text);
            EXPECT_TRUE(result.Accepted) << result.Problem;
        }
        ConsolidateEditedSet(set, GetSetCaption(Household, set.MainSetLine()));
    }
    Figures ComputeIn(int profile) {
        Results.SelectAlternative(profile);
        Results.Recalculate();
        return FiguresOf(Household);
    }
    Figures ComputeWithInflation(const std::string& inflation, int profile) {
        constexpr int kInflation = 3;  // item of the tax data
        Results.SelectAlternative(Profile::CommonData);
        Enter(Line::TaxFilingStatus, {{1, inflation}, {5, "3"}}, kInflation);
        return ComputeIn(profile);
    }
    std::string Expenses() const {
        return Household.SetLineTexts(Household.SetDirectory(Line::Household).First);
    }
};

TEST(SameEntries, GiveTheSameFiguresHoweverTheyWereReached) {
    for (std::uint64_t seed = 1; seed <= 20; ++seed) {
        for (const int profile : {Profile::CommonData, Profile::Retirement}) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", profile " + std::to_string(profile));
            RandomEntries ofBasePlan(seed + 1000);
            RandomEntries entries(seed);
            PlannersPlan plan("2.5");
            PlannersPlan other("4");
            for (PlannersPlan* each : {&plan, &other}) {
                each->Enter(Line::Household, ofBasePlan.InAnyOrder());
                each->Results.SelectAlternative(profile);
                each->Enter(Line::Household, entries.InAnyOrder());
            }
            ASSERT_EQ(plan.Expenses(), other.Expenses()) << "typed in another order";
            const Figures figures = plan.ComputeIn(profile);
            const Figures changed = plan.ComputeWithInflation("4", profile);
            ASSERT_NE(Difference(figures, changed), "");
            ASSERT_EQ(Difference(changed, other.ComputeIn(profile)), "") << "changed later";
            ASSERT_EQ(Difference(figures, plan.ComputeWithInflation("2.5", profile)), "")
                << "changed and changed back";
            plan.ComputeIn(Profile::ClientDeath);
            ASSERT_EQ(Difference(figures, plan.ComputeIn(profile)), "") << "a scenario and back";

            Plan reopened = ReadPlan(plan, WritePlan(plan.Household));
            Computation results(reopened);
            results.SelectAlternative(profile);
            ASSERT_EQ(Difference(figures, FiguresOf(reopened)), "") << "saved and opened";
        }
    }
}

}  // namespace
}  // namespace zintra
