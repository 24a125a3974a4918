// Each question is asked where it arises, says what to type, and is gone for good once that is
// done.
#include "analysis/questions/questions.h"

#include <gmock/gmock.h>

#include "analysis/needs/capital_needs.h"
#include "entry/input_form.h"
#include "tests/engine/computed_plan.h"

namespace zintra {
namespace {

using testing::HasSubstr;
using testing::IsEmpty;

// Nothing grows, and what is spent stays below the deductions: sums can be done by head.
const std::string Saver =
    "13|Tax\n|13|Filing Status for 2017|S\n|14|Exemptions for 2017|1\n"
    "|24|Client's Date of Birth|1/1/1950\n|24|Client Retirement Age|66\n"
    "|24|Client Life Expectancy|85\n180|Cash\n|180|Cash to Keep in 2017|1000\n"
    "181|Fund\n|181|Kind of Investment (Code)|33\n|287|% of Excess Cash in 2017|100\n"
    "173|Living\n|173|Expenses in 2017|10000\n";

struct AskedPlan : ComputedPlan {
    explicit AskedPlan(const std::string& sets, int years = 20)
        : ComputedPlan("1|Plan\n|3|Client Name|Ann\n|4|Spouse Name|Ben\n" + sets, 2017, years) {}

    // All of them, whatever was told.
    std::vector<Slip> Questions() {
        std::vector<Slip> all;
        for (std::vector<Slip> next = FindQuestions(Household); !next.empty();
             next = FindQuestions(Household)) {
            for (const Slip& slip : next) {
                Household.Told.insert(slip.Name());
                all.push_back(slip);
            }
        }
        Household.Told.clear();
        return all;
    }

    // Types the text into the row with this caption, on the item that the question opens.
    void Type(const Slip& slip, const std::string& caption, const std::string& text) {
        Results.SelectAlternative(slip.Scenario);
        InputForm form(Household, slip.SetType);
        if (slip.Dsi > 0) form.SetItem(slip.Dsi);
        const auto item = std::ranges::find(form.Options(), slip.Line, &OptionEntry::Line);
        ASSERT_NE(item, form.Options().end());
        ASSERT_TRUE(form.SelectOption(static_cast<int>(item - form.Options().begin())));
        const auto row = std::ranges::find(form.Rows(), caption, &GridRow::Label);
        ASSERT_NE(row, form.Rows().end()) << caption;
        ASSERT_FALSE(row->Hidden) << caption;
        ASSERT_TRUE(form.SelectRow(static_cast<int>(row - form.Rows().begin())));
        form.TypeText(text);
        ASSERT_TRUE(form.Enter()) << form.Problem();
        ASSERT_TRUE(form.Close());
    }

    CapitalGap GapIn(int scenario) {
        Results.SelectAlternative(scenario);
        return GapOf(Household, Results.Results());
    }
};

TEST(Questions, ArentAskedWhereTheyChangeNothing) {
    const std::string plan = "55|401(k)\n|55|Balance at Start of Plan|100000\n";
    for (const std::string& enough :
         {std::string("26|Bank\n|26|Balance at Start of Plan|900000\n"),  // never short
          std::string("|193|% Rolled Over|0\n")}) {                       // no, he won't
        EXPECT_THAT(AskedPlan(Saver + plan + enough).Questions(), IsEmpty()) << enough;
    }
    EXPECT_THAT(AskedPlan(Saver + "55|401(k)\n|55|Balance at Start of Plan|900\n").Questions(),
                IsEmpty());
}

TEST(Questions, RolledOverPlansPayWhatIsNeeded) {
    const struct {
        std::string Sets;
        const char* Share;
        const char* Date;
    } cases[] = {
        {"55|401(k)\n|55|Balance at Start of Plan|100000\n", "% to Rollover", "Date of Rollover"},
        {"54|SEP\n|54|Balance at Start of Plan|100000\n", "% Rolled Over", "Date of the Payout"},
        {"56|403(b)\n|56|Balance at Start of Plan|100000\n|288|Withdrawal in 2040|0\n",
         "% to Rollover", "Date of Rollover"}};
    for (const auto& test : cases) {
        AskedPlan plan(Saver + test.Sets, 25);
        const CapitalGap before = plan.GapIn(Profile::Retirement);
        const std::vector<Slip> questions = plan.Questions();
        ASSERT_EQ(questions.size(), 1) << test.Sets;
        const Slip& question = questions.front();
        EXPECT_THAT(question.Text, HasSubstr("This plan holds 100,000 when Ann has retired"));
        EXPECT_THAT(question.Text, HasSubstr("Enter 100 as " + std::string(test.Share) +
                                             ", and 1/1/2017 as " + test.Date));
        plan.Type(question, test.Share, "100");
        plan.Type(question, test.Date, "1/1/2017");
        EXPECT_THAT(plan.Questions(), IsEmpty()) << test.Sets;
        const CapitalGap after = plan.GapIn(Profile::Retirement);
        EXPECT_EQ(after.FirstShortYear, before.FirstShortYear + 10) << test.Sets;
        EXPECT_NEAR(after.SumToday, before.SumToday - 100000, 100) << test.Sets;
    }
}

// Retired before Social Security begins.
TEST(Questions, PlansCanBridgeSomeYears) {
    AskedPlan plan(Saver +
                   "55|401(k)\n|55|Balance at Start of Plan|100000\n"
                   "106|Benefits\n|106|Benefits in 2020|10000\n");
    EXPECT_EQ(plan.GapIn(Profile::Retirement).FirstShortYear, 2017);
    const std::vector<Slip> questions = plan.Questions();
    ASSERT_EQ(questions.size(), 1);
    plan.Type(questions.front(), "% to Rollover", "100");
    plan.Type(questions.front(), "Date of Rollover", "1/1/2017");
    EXPECT_EQ(plan.GapIn(Profile::Retirement).FirstShortYear, 0);
}

}  // namespace
}  // namespace zintra
