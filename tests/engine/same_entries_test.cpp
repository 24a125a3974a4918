// The same entries give the same figures, however they were reached.
#include <gmock/gmock.h>

#include "consolidation/consolidation.h"
#include "core/names.h"
#include "core/plan_file.h"
#include "entry/evaluation.h"
#include "entry/input_form.h"
#include "tests/engine/computed_plan.h"
#include "tests/support/mutator.h"

namespace zintra {
namespace {

// Serves as the length of the plans and as the last row that a random entry can have, so the
// entries can't run past the plan.
constexpr int kYears = 20;

// An entry in a row of the grid. Row 1 is the plan's first year, and a text that begins with a
// dollar sign holds for its own year alone.
struct Step {
    int Row;
    std::string Text;
};

// Entries that last, from the first year to the last, and some for one year alone.
class RandomEntries {
  public:
    // Some refer to the wages; in a scenario they can be parts of the base plan's amounts, too.
    explicit RandomEntries(std::uint64_t seed, std::string referred = "?76")
        : random_(seed), referred_(std::move(referred)) {
        // These stay in force until the next entry. The list mixes amounts, changes, limits and
        // references to other sets, so that a change of inflation or wages has various ways to
        // reach the expenses.
        constexpr std::array<std::string_view, 10> kLasting{
            "60000", "%2", "%?16", ">500", "<300", "@3", "%-1", "?76*0.2+%1", "#76*0.3", "#36*0.1"};
        constexpr std::array<std::string_view, 4> kForOneYear{"$90000", "$%5", "$?76*0.5", "$0"};
        // The first entry is in row 1, so no year is without one. The gaps are 1 to 7 rows, which
        // leaves the rows ascending and without duplicates.
        for (int row = 1; row <= kYears; row += 1 + Below(7)) {
            lasting_.push_back({row, Pick(kLasting)});
        }
        // Starts in one of the rows 1 to 5 and proceeds on its own, so an entry for one year can
        // fall on the row of one that lasts.
        for (int row = 1 + Below(5); row <= kYears; row += 1 + Below(8)) {
            forOneYear_.push_back({row, Pick(kForOneYear)});
        }
    }

    // One for a single year can be typed at any time after those that would replace it.
    std::vector<Step> InAnyOrder() {
        // Works on a copy, so each call begins with the same entries. The random numbers go on
        // from call to call, so two calls usually give two different orders of the same entries.
        std::vector<Step> steps = lasting_;
        for (const Step& step : forOneYear_) {
            auto first = steps.end();
            // Walks back from the end to the last lasting entry whose row isn't later than this
            // one's, since that one has to be typed first. With lasting entries in rows 1, 4 and
            // 9, an entry for row 5 can go before or after the one in row 9, but not before the
            // one in row 4.
            while (first != steps.begin() &&
                   (std::prev(first)->Text.front() == '$' || std::prev(first)->Row > step.Row)) {
                --first;
            }
            // The range includes the end, hence the 1 that is added. It also keeps the limit above
            // 0 when nothing follows the position found.
            steps.insert(first + Below(static_cast<int>(steps.end() - first) + 1), step);
        }
        return steps;
    }

  private:
    // Gives 0 to limit - 1. The limit has to be positive, as a negative one would turn into a huge
    // size.
    int Below(int limit) {
        return static_cast<int>(random_.Below(static_cast<std::size_t>(limit)));
    }
    template <typename Texts>
    std::string Pick(const Texts& texts) {
        // Replaces the reference to the wages alone: "?76*0.2+%1" becomes "?173:*0.2+%1", while
        // "#76*0.3" and "%?16" stay as they are.
        return Replace(std::string(texts[random_.Below(texts.size())]), "?76", referred_);
    }

    // Advanced by the constructor and by InAnyOrder alike. The constructor's draws come first, so
    // a seed fixes the entries however often orders are drawn from them later.
    Mutator random_;
    std::string referred_;
    std::vector<Step> lasting_;
    std::vector<Step> forOneYear_;
};

// A plan with a rate of inflation chosen by the test. The expenses start with a single entry that
// the random ones are typed over, and the other sets give them something to refer to.
struct PlannersPlan : ComputedPlan {
    explicit PlannersPlan(const std::string& inflation)
        : ComputedPlan(Couple + "|16|Inflation Rate for 2017|" + inflation +
                           "\n|16|Inflation Rate for 2021|3\n"
                           "76|Salary\n|76|Wages in 2017|90000\n|76|Wages in 2018|%3\n"
                           "173|Household\n|173|Expenses in 2017|1000\n"
                           "180|Cash\n|180|Cash to Keep in 2017|8000\n"
                           "181|Savings\n|181|Kind of Investment (Code)|36\n",
                       2017, kYears) {}

    // Types the steps in the given order into the first set of a type and consolidates once at the
    // end. A refused entry is reported with its problem, and the remaining ones are still typed.
    void Enter(int setType, const std::vector<Step>& steps, int item = 0) {
        LoadedSet set(Household);
        set.Open(setType, Household.SetDirectory(setType).FirstDsi);
        for (const Step& step : steps) {
            const EntryResult result = EnterItemText(set, item, step.Row, step.Text);
            EXPECT_TRUE(result.Accepted) << result.Problem;
        }
        ConsolidateEditedSet(set, GetSetCaption(Household, set.MainSetLine()));
    }
    // Selects the profile before recalculating, so the figures returned are those of the given
    // scenario.
    Figures ComputeIn(int profile) {
        Results.SelectAlternative(profile);
        Results.Recalculate();
        return FiguresOf(Household);
    }
    Figures ComputeWithInflation(const std::string& inflation, int profile) {
        constexpr int kInflation = 3;  // item of the tax data
        // Inflation is changed in the base plan. Typed while a scenario is selected, it would be
        // an entry of that scenario, and the plan could no longer agree with one that was built
        // with the other rate.
        Results.SelectAlternative(Profile::CommonData);
        // Rows 1 and 5 are 2017 and 2021. The 3% are typed again after the first rate, as in the
        // constructor, so that the first rate is all that differs.
        Enter(Line::TaxFilingStatus, {{1, inflation}, {5, "3"}}, kInflation);
        return ComputeIn(profile);
    }
    // The texts as they are stored, not the amounts that follow from them.
    std::string Expenses() const {
        return Household.SetLineTexts(Household.SetDirectory(Line::Household).First);
    }
};

TEST(SameEntries, GiveTheSameFiguresHoweverTheyWereReached) {
    for (std::uint64_t seed = 1; seed <= 20; ++seed) {
        // Each seed is used for the base plan alone and again with a scenario on top of it.
        for (const int profile : {Profile::CommonData, Profile::Retirement}) {
            SCOPED_TRACE("seed " + std::to_string(seed) + ", profile " + std::to_string(profile));
            // Another seed than for the second round of entries, so that the scenario doesn't
            // repeat what the base plan already holds.
            RandomEntries ofBasePlan(seed + 1000);
            // In a scenario every second seed lets the entries refer to set 173, the expenses
            // themselves, in place of the wages. The base plan has no amounts beneath it to refer
            // to, so it keeps the wages.
            const bool areParts = profile != Profile::CommonData && seed % 2 == 0;
            RandomEntries entries(seed, areParts ? "?173:" : "?76");
            // The two plans differ by their first rate of inflation. The second one never has
            // another rate and shows what the first must come to once it is changed.
            PlannersPlan plan("2.5");
            PlannersPlan other("4");
            for (PlannersPlan* each : {&plan, &other}) {
                // Both plans get the same entries, but InAnyOrder is called anew for each and
                // shuffles them again. The base plan is filled before the scenario is selected,
                // because entries go to the profile that is active.
                each->Enter(Line::Household, ofBasePlan.InAnyOrder());
                each->Results.SelectAlternative(profile);
                each->Enter(Line::Household, entries.InAnyOrder());
            }
            // The stored texts are compared first. If they differed, the comparisons of the
            // figures below would say nothing about the calculation.
            ASSERT_EQ(plan.Expenses(), other.Expenses()) << "typed in another order";
            const Figures figures = plan.ComputeIn(profile);
            const Figures changed = plan.ComputeWithInflation("4", profile);
            // The rate has to matter to the figures. Otherwise a plan that ignored the change
            // would pass both of the next checks.
            ASSERT_NE(Difference(figures, changed), "");
            ASSERT_EQ(Difference(changed, other.ComputeIn(profile)), "") << "changed later";
            ASSERT_EQ(Difference(figures, plan.ComputeWithInflation("2.5", profile)), "")
                << "changed and changed back";
            // Works out another scenario in between. Anything it left behind in the plan would
            // show when the first one is selected again.
            plan.ComputeIn(Profile::ClientDeath);
            ASSERT_EQ(Difference(figures, plan.ComputeIn(profile)), "") << "a scenario and back";

            Plan reopened = ReadPlan(plan, WritePlan(plan.Household));
            Computation results(reopened);
            results.SelectAlternative(profile);
            // The reopened plan starts without results of its own, so the figures have to follow
            // from what the file holds and from the selected profile.
            ASSERT_EQ(Difference(figures, FiguresOf(reopened)), "") << "saved and opened";
        }
    }
}

// --- In the input form --------------------------------------------------------------------------

// What the planner does in one form: "line|row|text" is an entry, "line" alone deletes the item,
// "delete" the set. Without a type he chooses a scenario.
struct Form {
    // For a choice of scenario this is 0, and the first step holds the number of the profile as
    // text.
    int SetType;
    std::vector<std::string> Steps;
};

// Plays a list of forms against a couple with a salary and a practice. Forms take effect in the
// profile that an earlier element of the list has selected, so the order of the list is part of
// the case.
struct FormsOfPlanner : ComputedPlan {
    FormsOfPlanner(const std::string& sets, const std::vector<Form>& forms)
        : ComputedPlan(Couple +
                           "|24|Year of Client's Death|2020\n76|Salary\n|76|Wages in 2017|90000\n"
                           "77|Practice\n|77|Income in 2017|20000\n" +
                           sets,
                       2017, kYears) {
        for (const Form& form : forms) {
            if (form.SetType == 0) {
                Results.SelectAlternative(std::stoi(form.Steps[0]));
            } else {
                FillIn(form);
            }
        }
    }

    // Carries out the steps in one form that stays open between them, which is what gives an undo
    // something to take back. The form is closed before the recalculation.
    void FillIn(const Form& steps) {
        InputForm form(Household, steps.SetType);
        for (const std::string& step : steps.Steps) {
            if (step == "delete") form.Delete(DeletionScope::Set);
            if (step == "undo") form.Undo();
            // These two words hold no line number, and std::stoi would throw on them.
            if (step == "delete" || step == "undo") continue;
            const std::vector<std::string> parts = Split(step, '|');
            Select(form, std::stoi(parts[0]), parts.size() > 1 ? parts[1] : "");
            // A step has either one part or three. "73" deletes the item, while "54|Largest
            // Contribution a Year|" types an empty text into a row and so clears this entry alone.
            if (parts.size() == 1) {
                form.Delete(DeletionScope::Item);
            } else {
                form.TypeText(parts[2]);
                EXPECT_TRUE(form.Enter()) << form.Problem();
            }
        }
        EXPECT_TRUE(form.Close());
        Results.Recalculate();
    }
    static void Select(InputForm& form, int line, const std::string& label) {
        const auto item = std::ranges::find(form.Options(), line, &OptionEntry::Line);
        ASSERT_TRUE(form.SelectOption(static_cast<int>(item - form.Options().begin())));
        // Without a label the item as a whole is meant, as for a deletion, and no row is selected.
        if (label.empty()) return;
        const auto row = std::ranges::find(form.Rows(), label, &GridRow::Label);
        // A hidden row counts as missing, because a planner couldn't select it. Cases therefore
        // have to make the entries that bring a row into view before they use it.
        ASSERT_TRUE(row != form.Rows().end() && !row->Hidden) << label;
        form.SelectRow(static_cast<int>(row - form.Rows().begin()));
    }
};

// What the form works out from an entry is worked out anew once that is corrected or deleted.
TEST(SameEntries, LeaveNoTraceOfWhatWasTypedBefore) {
    const Form base{0, {"0"}};
    const Form retirement{0, {"1"}};
    const Form death{0, {"2"}};
    // Steps that several cases share are named, so that a detour and its straight way type exactly
    // the same text.
    const std::string balance = "53|Balance at Start of Plan|50000";
    const std::string careAge = "300|Age When Care Begins|66";
    const std::string costs = "128|Expenses in 2017|85000";
    const std::string benefit = "73|Yearly Benefit in 2017|40000";
    const std::vector<std::string> benefits{"186|Client: Age Work Began|22",
                                            "186|Client: Age Benefits Begin|67"};
    const std::vector<std::string> shares{"36|Shares Held at Start of Plan|800",
                                          "36|Price at Start of Plan|50",
                                          "36|Cost of One Share Held|30", "300|Owner (Code)|8"};
    // The home is placed in service without a depreciation method. Its case expects the form to
    // supply the method, so the straight plan names it in its text.
    const std::string rental =
        "40|Rental\n|289|Received in 2017|24000\n|268|Cost of the Asset|200000\n"
        "|268|Year Placed in Service|2014\n|268|Month Placed in Service|5\n";
    // A detour and the direct way to the same entries. Both have to end in the same profile, since
    // the figures compared are those of the profile in which each ends.
    struct Case {
        const char* What;
        std::vector<Form> Detour;
        std::vector<Form> Straight;
        std::string Sets = {};          // that the plan holds
        std::string StraightSets = {};  // when it holds others
    };
    // In the first case a contribution typed in the scenario has to bring along the same derived
    // terms as one typed in the base plan. In the second, a contribution of 0 has to remove what
    // the base plan's 2,000 had added. The small job shows a derived value openly: the straight
    // way types an earnings level of 40, which the detour leaves to the form. Two undos take back
    // first the new wages and then the deletion of the job.
    const std::vector<Case> cases{
        {"a contribution to an IRA in a scenario alone",
         {{53, {balance}}, retirement, {53, {"53|Largest Contribution a Year|4000"}}},
         {{53, {balance, "53|Largest Contribution a Year|4000"}}, retirement}},
        {"no contribution in a scenario",
         {{53, {balance, "53|Largest Contribution a Year|2000"}},
          retirement,
          {53, {"53|Largest Contribution a Year|0"}}},
         {{53, {balance}}, retirement}},
        {"a contribution to an IRA, deleted in the base plan alone",
         {{53, {balance, "53|Largest Contribution a Year|2000"}},
          retirement,
          {53, {"53|Largest Contribution a Year|4000"}},
          base,
          {53, {"53|Largest Contribution a Year|"}},
          retirement},
         {{53, {balance, "53|Largest Contribution a Year|4000"}}, retirement}},
        {"a contribution to a Keogh plan, deleted",
         {{54, {"54|Balance at Start of Plan|9000", "54|Largest Contribution a Year|2000"}},
          {54, {"54|Largest Contribution a Year|"}}},
         {{54, {"54|Balance at Start of Plan|9000"}}}},
        {"costs of care, entered later",
         {{73, {"126|Premium in 2017|3000", careAge}}, {73, {costs}}, retirement},
         {{73, {"126|Premium in 2017|3000", careAge, costs}}, retirement}},
        {"a benefit for care, deleted",
         {{73, {benefit, costs, careAge}}, {73, {"73"}}, retirement},
         {{73, {costs, careAge}}, retirement}},
        {"growth of care in a scenario",
         {{73, {costs, careAge}}, retirement, {73, {"128|Expenses in 2019|%7"}}},
         {{73, {costs, "128|Expenses in 2019|%7", careAge}}, retirement}},
        {"a premium without any care, corrected in a scenario",
         {{73, {"126|Premium in 2017|3000"}}, retirement, {73, {"126|Premium in 2017|4000"}}},
         {{73, {"126|Premium in 2017|4000"}}, retirement}},
        {"the owner of benefits, corrected in a scenario",
         {{106, {"106|Benefits in 2017|20000"}}, death, {106, {"300|Owner (Code)|1"}}},
         {{106, {"106|Benefits in 2017|20000", "300|Owner (Code)|1"}}, death}},
        {"the owner of an IRA, corrected in a scenario",
         {{53, {balance, "300|Owner (Code)|1"}}, retirement, {53, {"300|Owner (Code)|8"}}},
         {{53, {balance, "300|Owner (Code)|8"}}, retirement}},
        {"the owner of contributions, entered last",
         {death, {56, {"276|Contributions in 2017|9000", "300|Owner (Code)|1"}}},
         {death, {56, {"300|Owner (Code)|1", "276|Contributions in 2017|9000"}}}},
        {"shares that a scenario alone holds", {death, {36, shares}}, {{36, shares}, death}},
        {"the owner of a 401(k), deleted",
         {{55, {"55|Employee Contribution %|10", "300|Owner (Code)|8"}},
          {55, {"300", "300|Owner (Code)|8"}}},
         {{55, {"55|Employee Contribution %|10", "300|Owner (Code)|8"}}}},
        {"a job, entered anew",
         {{186, benefits}, {76, {"delete"}}, {76, {"76|Wages in 2017|30000"}}, retirement},
         {{76, {"76|Wages in 2017|30000"}}, {186, benefits}, retirement}},
        {"a job, deleted and brought back after another was begun",
         {{186, benefits}, {76, {"delete", "76|Wages in 2017|9000", "undo", "undo"}}},
         {{186, benefits}}},
        {"a small job that only begins in the plan",
         {{76, {"delete"}}, {77, {"delete"}}, {186, benefits}, {76, {"76|Wages in 2020|6000"}}},
         {{76, {"delete", "76|Wages in 2020|6000"}},
          {77, {"delete"}},
          {186, {benefits[0], "186|Client: Past Earnings Level|40", benefits[1]}}}},
        {"the kind of an investment",
         {{182, {"182|Amount at Start of Plan|9000", "182|Income Rate|3"}},
          {182, {"182|Kind of Investment (Code)|28"}}},
         {{182,
           {"182|Kind of Investment (Code)|28", "182|Amount at Start of Plan|9000",
            "182|Income Rate|3"}}}},
        {"the person that a policy insures",
         {{71, {"71|Death Benefit in 2017|300000"}}, {71, {"351|Insured Person (Code)|1"}}, death},
         {{71, {"71|Death Benefit in 2017|300000", "351|Insured Person (Code)|1"}}, death}},
        {"a beneficiary that a scenario holds on to",
         {{71, {"71|Death Benefit in 2017|300000"}},
          death,
          {71, {"351|Beneficiary (Code)|1"}},
          base,
          {71, {"351|Beneficiary (Code)|2"}},
          death},
         {{71, {"71|Death Benefit in 2017|300000"}}, death}},
        {"half of costs that the base plan has no longer",
         {{45, {"130|Tax in 2017|5000", "171|Expenses in 2017|6000"}},
          death,
          {45, {"171|Expenses in 2021|?171:*0.5"}},
          base,
          {45, {"171|Expenses in 2017|"}},
          death},
         {{45, {"130|Tax in 2017|5000"}}, death}},
        {"a rental home without a value",
         {{40, {"275|Expenses in 2017|6000"}}},
         {{40, {"275|Expenses in 2017|6000"}}},
         rental,
         rental + "|268|Depreciation Method (Code)|18\n"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.What);
        // The detour starts from its own sets and the straight plan from others where a case names
        // them. With both left empty they start alike.
        FormsOfPlanner detour(c.Sets, c.Detour);
        FormsOfPlanner straight(c.StraightSets, c.Straight);
        Figures expected = FiguresOf(straight.Household);
        expected[0].clear();  // codes stand beside the amounts from before the plan
        EXPECT_EQ(Difference(expected, FiguresOf(detour.Household)), "");

        Plan reopened = ReadPlan(detour, WritePlan(detour.Household));
        Computation results(reopened);
        // The file is opened in the scenario in which the detour ended, so the same expected
        // figures apply to it. This shows that nothing was right merely because the form or an
        // earlier calculation had left it in memory.
        results.SelectAlternative(detour.Household.ActiveProfile);
        EXPECT_EQ(Difference(expected, FiguresOf(reopened)), "") << "saved and opened";
    }
}

}  // namespace
}  // namespace zintra
