// Each question is asked where it arises, says what to type, and is gone for good once that is
// done.
#include "analysis/questions/questions.h"

#include <gmock/gmock.h>

#include "analysis/needs/outlook.h"
#include "core/plan_file.h"
#include "engine/plan_parameters.h"
#include "engine/slips/advised_entries.h"
#include "entry/input_form.h"
#include "tests/engine/computed_plan.h"
#include "tests/engine/generated_household.h"

namespace zintra {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// Nothing grows, and what is spent stays below the deductions: sums can be done by head.
const std::string Saver =
    "13|Tax\n|13|Filing Status for 2017|S\n|14|Exemptions for 2017|1\n"
    "|24|Client's Date of Birth|1/1/1950\n|24|Client Retirement Age|66\n"
    "|24|Client Life Expectancy|85\n180|Cash\n|180|Cash to Keep in 2017|1000\n"
    "181|Fund\n|181|Kind of Investment (Code)|33\n|287|% of Excess Cash in 2017|100\n"
    "173|Living\n|173|Expenses in 2017|10000\n";
// The pattern "180|Cash\n" ends with the line break so that it meets only the head of the cash
// item and not its row "Cash to Keep". Ben's three rows are put in front of it, which keeps them
// among the personal data that begin with "13|Tax".
const std::string Savers = Replace(
    Replace(Saver, "2017|S\n|14|Exemptions for 2017|1", "2017|J\n|14|Exemptions for 2017|2"),
    "180|Cash\n",
    "|24|Spouse's Date of Birth|1/1/1950\n|24|Spouse Retirement Age|66\n"
    "|24|Spouse Life Expectancy|85\n180|Cash\n");

// She is 52 and he is 57.
const std::string Workers =
    Replace(Replace(Replace(Savers, "Client's Date of Birth|1/1/1950",
                            "Client's Date of Birth|1/1/1965"),
                    "Spouse's Date of Birth|1/1/1950", "Spouse's Date of Birth|1/1/1960"),
            "Life Expectancy|85", "Life Expectancy|70") +
    "76|Wages\n|76|Wages in 2017|20000\n";

// Rolled over when its owner is 59 1/2.
const std::string PlanOfWorker =
    "76|Wages\n|76|Wages in 2017|11100\n55|401(k)\n|55|Balance at Start of Plan|100000\n"
    "|55|Growth Rate|0\n|55|Employee Contribution %|1\n|55|Withdrawal Code|8\n"
    "|193|% Rolled Over|100\n|193|Date of the Payout|1/1/2022\n"
    "|300|Catch-Up Contribution %|0\n";

// So far above the 50 that is enough for the large plan near the end that the limit doesn't cut
// the search short in the other tests.
const TimeLimit kAnyTime(1e6);

// A computed plan that can be asked and answered like a real one. Type and GapIn select a scenario
// and leave it selected, so code that goes on with the household directly has to select the one it
// needs. Questions empties Told at its end, so a test that fills Told itself calls FindQuestions
// directly.
struct AskedPlan : ComputedPlan {
    // The plan begins in 2017, and that year counts: 5 years end with 2021, the default of 20 with
    // 2036. Most sums below run until 2034, which needs the 25 years that those tests pass. The
    // names go in front of the sets because the texts of the questions speak of Ann and Ben.
    explicit AskedPlan(const std::string& sets, int years = 20)
        : ComputedPlan("1|Plan\n|3|Client Name|Ann\n|4|Spouse Name|Ben\n" + sets, 2017, years) {}

    // All of them, whatever was told.
    std::vector<Slip> Questions() {
        std::vector<Slip> all;
        // Found once, as the loop below changes nothing but what has been told.
        const std::vector<Slip> slips = FindSlips(Household);
        // FindQuestions returns a few at a time and holds others back until these are told. The
        // loop goes on until nothing comes, and it ends only because a question whose name is in
        // Told isn't returned again.
        for (std::vector<Slip> next = FindQuestions(Household, slips, kAnyTime); !next.empty();
             next = FindQuestions(Household, slips, kAnyTime)) {
            for (const Slip& slip : next) {
                Household.Told.insert(slip.Name());
                all.push_back(slip);
            }
        }
        // Without this a second call would find everything told and return nothing, and the tests
        // that look whether a question is gone after its answer would pass for the wrong reason.
        // It also drops whatever a test had put there before the call.
        Household.Told.clear();
        return all;
    }

    // Types the text into the row with this caption, on the item that the question opens.
    void Type(const Slip& slip, const std::string& caption, const std::string& text, int line = 0) {
        // Comes before the form is made, so that the text goes into the scenario of the question.
        // An answer to a question about the base plan is entered there, whichever scenario was
        // read last.
        Results.SelectAlternative(slip.Scenario);
        InputForm form(Household, slip.SetType, slip.Kinds);
        // A question about something that the plan doesn't have yet names no item, and the form
        // then stays as it opens. One with a plan owner code sets the item in any case.
        if (slip.Dsi > 0 || slip.Kinds.PlanOwnerCode != 0) form.SetItem(slip.Dsi);
        const auto item =
            std::ranges::find(form.Options(), line == 0 ? slip.Line : line, &OptionEntry::Line);
        // A failed ASSERT leaves only this function, not the test that called it. The failure is
        // recorded, but the test goes on with a plan that lacks the entry, so the first message is
        // the one to read when several follow.
        ASSERT_NE(item, form.Options().end());
        ASSERT_TRUE(form.SelectOption(static_cast<int>(item - form.Options().begin())));
        const auto row = std::ranges::find(form.Rows(), caption, &GridRow::Label);
        ASSERT_NE(row, form.Rows().end()) << caption;
        // The advice names a caption to type into, so the row has to be one that the user can see,
        // not just one that exists.
        ASSERT_FALSE(row->Hidden) << caption;
        ASSERT_TRUE(form.SelectRow(static_cast<int>(row - form.Rows().begin())));
        form.TypeText(text);
        // Enter may refuse the text, and the form then tells why. This also shows that the advised
        // texts, such as ?173:*0.8 or %-20, are valid entries.
        ASSERT_TRUE(form.Enter()) << form.Problem();
        ASSERT_TRUE(form.Close());
    }

    struct Gap {
        // What would have to be there today to close the gap. It rises when costs are added and
        // falls when money comes in: the 100,000 of a plan that is rolled over at once lower it by
        // 100,000.
        double SumToday;
        // 0 when the money lasts through the whole plan.
        int FirstShortYear;
    };
    // Both figures are read from the results of the selected scenario, so it is selected before
    // either of them is taken.
    Gap GapIn(int scenario) {
        Results.SelectAlternative(scenario);
        return {SumNeededToday(Household, Results.Results()),
                OutlookOf(Results.Results(), Household.CurrentCase).FirstShortYear};
    }
};

// The number of the scenario in front lets a test tell apart the same advice in two scenarios, and
// the line break behind each text lets it check where the advice ends.
std::string TextsOf(const std::vector<Slip>& slips) {
    std::string texts;
    for (const Slip& slip : slips) texts += std::to_string(slip.Scenario) + " " + slip.Text + "\n";
    return texts;
}

TEST(Questions, ArentAskedWhereTheyChangeNothing) {
    const std::string plan = "55|401(k)\n|55|Balance at Start of Plan|100000\n";
    // Each variant takes away another reason to ask: with 900,000 in the bank the costs of 10,000
    // a year are covered, and a share of 0 is already an answer to whether the plan is rolled
    // over.
    for (const std::string& enough :
         {std::string("26|Bank\n|26|Balance at Start of Plan|900000\n"),  // never short
          std::string("|193|% Rolled Over|0\n")}) {                       // no, he won't
        EXPECT_THAT(AskedPlan(Saver + plan + enough).Questions(), IsEmpty()) << enough;
    }
    // Here money is short, but 900 is less than a tenth of the 10,000 that one year costs, so
    // moving it would hardly change the outlook.
    EXPECT_THAT(AskedPlan(Saver + "55|401(k)\n|55|Balance at Start of Plan|900\n").Questions(),
                IsEmpty());
    // What a contract pays matters for what is left, too; what a survivor spends doesn't.
    AskedPlan rich(Savers +
                   "26|Bank\n|26|Balance at Start of Plan|200000\n"
                   "80|Pension\n|80|Pension in 2017|20000\n");
    // The pension of 20,000 pays twice the costs of 10,000, so money isn't short whatever is
    // answered. The question about the pension has to come nevertheless, and the one about living
    // costs must not.
    const std::string asked = TextsOf(rich.Questions());
    EXPECT_THAT(asked, HasSubstr("2 This pension pays 20,000 in 2019, though Ann has died"));
    EXPECT_THAT(asked, Not(HasSubstr("living costs")));
}

// At first the money is used up in any case. Later it depends on the answer.
TEST(Questions, ReturnWhenTheyDecideWhetherTheMoneyLasts) {
    AskedPlan plan(Saver + "55|401(k)\n|55|Balance at Start of Plan|100000\n");
    // Asks for one round only and leaves Told alone, unlike Questions, because this test is about
    // what Told holds between the rounds.
    const auto ask = [&] { return FindQuestions(plan.Household, {}, kAnyTime); };
    const std::vector<Slip> first = ask();
    ASSERT_EQ(first.size(), 1);
    // The name is stored, not the subject. It silences the question as it was put now, but not the
    // same subject when more depends on it.
    plan.Household.Told = {first.front().Name()};
    EXPECT_THAT(ask(), IsEmpty());
    const int living = plan.Household.SetDirectory(Line::Household).FirstDsi;
    // With costs of 10,000 the 100,000 would last ten years, and the plan has 20, so money runs
    // out even if the account is used. With 4,000 they would last 25 years, and the answer decides
    // whether there is enough.
    plan.Type({Line::Household, living, Line::Household, 1, "", ""}, "Expenses in 2017", "4000");
    const std::vector<Slip> second = ask();
    ASSERT_EQ(second.size(), 1);
    // The subject is the same though the first name is told, so the two questions differ in their
    // names.
    EXPECT_EQ(second.front().About, first.front().About);
    plan.Household.Told.insert(second.front().Name());
    EXPECT_THAT(ask(), IsEmpty());
    // The bare subject in Told has to silence the question in both of its forms, else clients with
    // such plans would be asked again what they have already been told.
    plan.Household.Told = {first.front().About};  // as earlier versions have kept it
    EXPECT_THAT(ask(), IsEmpty());
}

// What is entered for the old age leaves the estimate of earlier years as it is.
TEST(Questions, ArentAskedAboutBenefitsThatAreKnown) {
    // The same benefits from 2031 without the item "Work" lead to the question about Ann's
    // disability, as a case in AreGoneOnceTheyAreAnswered shows. The age at which work began and
    // the level of earnings are what makes the difference here.
    AskedPlan worker(
        Workers +
        "106|Ann\n|106|Benefits in 2031|5000\n|300|Owner (Code)|8\n"
        "186|Work\n|186|Client: Age Work Began|22\n|186|Client: Past Earnings Level|5\n");
    EXPECT_THAT(TextsOf(worker.Questions()), Not(HasSubstr("Social Security pays nothing")));
}

TEST(Questions, RolledOverPlansPayWhatIsNeeded) {
    // The same advice for three kinds of plans. Their forms have different captions for the share
    // and the date, and the text has to use those that the user will find.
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
        // Taken before anything is typed, as the plan is changed in place and the two gaps are
        // compared at the end.
        const AskedPlan::Gap before = plan.GapIn(Profile::Retirement);
        const std::vector<Slip> questions = plan.Questions();
        ASSERT_EQ(questions.size(), 1) << test.Sets;
        const Slip& question = questions.front();
        EXPECT_THAT(question.Text, HasSubstr("This plan holds 100,000 when Ann has retired"));
        EXPECT_THAT(question.Text, HasSubstr("Enter 100 as " + std::string(test.Share) +
                                             ", and 1/1/2017 as " + test.Date));
        plan.Type(question, test.Share, "100");
        // The share alone must not count as an answer: the money stays where it is until there is
        // a date, and the question would be lost halfway through.
        EXPECT_EQ(plan.Questions().size(), 1) << "nothing moves without a date: " << test.Sets;
        plan.Type(question, test.Date, "1/1/2017");
        EXPECT_THAT(plan.Questions(), IsEmpty()) << test.Sets;
        const AskedPlan::Gap after = plan.GapIn(Profile::Retirement);
        // 100,000 pay costs of 10,000 for ten years, so the first short year moves by ten, and the
        // sum needed today falls by the whole balance.
        EXPECT_EQ(after.FirstShortYear, before.FirstShortYear + 10) << test.Sets;
        EXPECT_NEAR(after.SumToday, before.SumToday - 100000, 100) << test.Sets;
    }
}

// She goes on working when he dies: what an employer keeps for her is out of reach.
TEST(Questions, PlansWithoutTrusteePayBeforeTheRetirement) {
    // Born in 1955, Ann is 62 in 2017 and retires at 66 in 2021. Her work brings 3,000 and the
    // costs are 10,000, so the 22,000 in the bank last for about three years. The payout that is
    // entered for 2022 comes too late, and an earlier one has to be worth asking for.
    const std::string self =
        Replace(Replace(Workers, "1/1/1965", "1/1/1955"), "76|Wages\n|76|Wages in 2017|20000\n",
                "77|Own work\n|77|Income in 2017|3000\n"
                "26|Bank\n|26|Balance at Start of Plan|22000\n");
    const std::string later = "|193|Date of the Payout|1/1/2022\n|193|% Rolled Over|100\n";
    // The two cases differ only in the kind of account. The SEP-IRA can pay while she still works,
    // so an earlier date is advised; for the 401(k) that advice would be of no use, and the
    // question must not appear.
    for (const auto& [account, isAsked] :
         {std::pair{"54|SEP-IRA\n|54|Balance at Start of Plan|90000\n", true},
          std::pair{"55|401(k)\n|55|Balance at Start of Plan|90000\n", false}}) {
        AskedPlan plan(self + account + later);
        const std::vector<Slip> questions = plan.Questions();
        // Other questions may come up as well, so both the scenario and the line are compared.
        // Without the scenario, a question about rolling over in the base plan would pass for the
        // one meant here.
        const auto found = std::ranges::find_if(questions, [](const Slip& slip) {
            return slip.Scenario == Profile::SpouseDeath && slip.Line == Line::Rollover;
        });
        ASSERT_EQ(found != questions.end(), isAsked) << account << TextsOf(questions);
        if (!isAsked) continue;
        EXPECT_THAT(found->Text, HasSubstr("when Ben has died"));
        EXPECT_THAT(found->Text, HasSubstr("Enter 100 as % Rolled Over, and 1/1/2018 as Date"));
        plan.Type(*found, "% Rolled Over", "100");
        // The share was 100 already, so typing it again changes nothing. What keeps the money away
        // is the date in 2022, and the question has to stay word for word until that is changed.
        EXPECT_THAT(TextsOf(plan.Questions()), HasSubstr(found->Text));
        plan.Type(*found, "Date of the Payout", "1/1/2018");
        // The 90,000 come in 2018 now, and the scenario is no longer short in any year.
        EXPECT_EQ(plan.GapIn(Profile::SpouseDeath).FirstShortYear, 0);
    }
}

// Retired before Social Security begins.
TEST(Questions, PlansCanBridgeSomeYears) {
    AskedPlan plan(Saver +
                   "55|401(k)\n|55|Balance at Start of Plan|100000\n"
                   "106|Benefits\n|106|Benefits in 2020|10000\n");
    // Without the plan money is short at once. From 2020 the benefits of 10,000 equal the costs,
    // so only 2017 to 2019 are open: 30,000 of the 100,000 are enough to bridge them.
    EXPECT_EQ(plan.GapIn(Profile::Retirement).FirstShortYear, 2017);
    const std::vector<Slip> questions = plan.Questions();
    ASSERT_EQ(questions.size(), 1);
    plan.Type(questions.front(), "% to Rollover", "100");
    plan.Type(questions.front(), "Date of Rollover", "1/1/2017");
    EXPECT_EQ(plan.GapIn(Profile::Retirement).FirstShortYear, 0);
}

// Each answer changes the sum that is needed by what it adds up to until 2034.
TEST(Questions, AreGoneOnceTheyAreAnswered) {
    // One step of an answer. Some answers take several of them, typed in this order and into
    // different parts of the item.
    struct Typed {
        const char* Caption;
        const char* Text;
        // 0 stands for the line of the question itself, as in Type. It is set when the advice
        // sends the user elsewhere, for instance to Cash Received for the price of a business.
        int Line = 0;
    };
    const struct {
        // Entries with $ hold for one year, while others go on until the next entry. With living
        // costs of $30000 in 2019 and $12000 in 2025, a fifth less saves 6,000 and 2,400 in those
        // two years, and 2,000 in each of the other 14 years until 2034.
        std::string Sets;
        // Where the question has to be asked and the answer is typed. What concerns the base plan
        // is asked there, even if its effect shows in a scenario.
        int Scenario;
        // A part of the text is enough, so that cases which share a wording can check just the
        // advice that differs. It names the figures, which ties the advice to the plan: for a
        // benefit of 7,000 and a pension of 6,000, two thirds of the pension are 4,000, and 3,000
        // are left to enter.
        const char* Asked;
        // Not always what is advised: one answer confirms the costs of 10,000 and changes nothing,
        // and others enter 0 where half was proposed. Each has to end the question all the same.
        std::vector<Typed> Answer;
        // Worked out by hand. Where Ann dies in 2018, a fifth less of 10,000 saves 2,000 from 2019
        // to 2034, hence -2000 * 16. Money left over before the event counts, too: a pension of
        // 20,000 leaves 10,000 in 2017 and again in 2018, which pay two of the 16 years after it
        // ends, hence 10000 * (16 - 2).
        double Change;
        // Needed only where the question belongs to the base plan. How a disability policy goes
        // with Social Security is asked there, for example, but the sum changes only in the
        // scenario in which Ann is disabled.
        int ChangeIn = Profile::Retirement;  // of an answer in the base plan
    } cases[] = {
        {Savers,
         Profile::ClientDeath,
         "All living costs stay at 10,000 in 2019, though Ann has died. They often fall to about "
         "80%. For that enter ?173:*0.8 in 2019.",
         {{"Expenses in 2019", "?173:*0.8"}},
         -2000 * 16},
        {Savers + "|173|Expenses in 2019|$30000\n|173|Expenses in 2025|$12000\n",
         Profile::ClientDeath,
         "For that enter ?173:*0.8 in 2019.",
         {{"Expenses in 2019", "?173:*0.8"}},
         -2000 * 14 - 6000 - 2400},
        {Savers + "|173|Expenses in 2018|10000+?83*0\n",
         Profile::ClientDeath,
         "For that enter ?173:*0.8 in 2019.",
         {{"Expenses in 2019", "?173:*0.8"}},
         -2000 * 16},
        {Savers + "163|Day care\n|163|Expenses in 2017|5000\n|163|Expenses in 2022|0\n",
         Profile::ClientDeath,
         "All living costs that don't end soon stay at 10,000 in 2019",
         {{"Expenses in 2019", "8000"}},
         -2000 * 16},
        {Savers, Profile::ClientDeath, "All living costs stay", {{"Expenses in 2018", "10000"}}, 0},
        {Savers + "80|Pension\n|80|Pension in 2017|6000\n",
         Profile::ClientDeath,
         "This pension pays 6,000 in 2019, though Ann has died. Often half of it is left: then "
         "enter ?80:*0.5 in 2019.",
         {{"Pension in 2019", "3000"}},
         3000 * 16},
        {Savers + "80|Pension\n|80|Pension in 2017|6000\n",
         Profile::ClientDeath,
         "Enter 0 when it ends",
         {{"Pension in 2019", "0"}},
         6000 * 16},
        {Savers + "80|Pension\n|80|Pension in 2017|20000\n",  // half of it is enough
         Profile::ClientDeath,
         "then enter ?80:*0.5 in 2019. Enter 0 when it ends",
         {{"Pension in 2019", "0"}},
         10000 * (16 - 2)},
        {Savers + "107|School\n|107|Wages in 2017|1\n80|Pension\n|80|Pension in 2017|6000\n"
                  "106|Ann\n|106|Benefits in 2017|1000\n|300|Owner (Code)|8\n"
                  "106|Ben\n|106|Benefits in 2017|7000\n|300|Owner (Code)|1\n",
         Profile::SpouseDeath,
         "When Ben has died, Ann gets a survivor's benefit. By law two thirds of the pension for "
         "work without Social Security tax are taken off it: enter 3000 in 2019.",
         {{"Benefits in 2019", "3000"}},
         1000 * 16 - 8000},  // that is left until then
        {Workers + "106|Ann\n|106|Benefits in 2031|5000\n|300|Owner (Code)|8\n",
         Profile::ClientDisability,
         "These benefits begin in 2031, so Social Security pays nothing when Ann is disabled in "
         "2018. Usually it pays about as much as in 2032, in the prices of the time: enter 5000 in "
         "2019.",
         {{"Benefits in 2019", "5000"}},
         -5000 * 12},
        {Workers + "106|Widow's, then her own\n|106|Benefits in 2025|3000\n"
                   "|106|Benefits in 2032|5000\n|300|Owner (Code)|8\n",
         Profile::ClientDisability,
         "begin in 2025, so Social Security pays nothing when Ann is disabled in 2018. Usually it "
         "pays about as much as in 2032, in the prices of the time: enter 5000 in 2019.",
         {{"Benefits in 2019", "5000"}},
         -5000 * 6 - 2000 * 7},
        {Workers + "106|Mother's, then her own\n|106|Benefits in 2017|3000\n"
                   "|106|Benefits in 2019|0\n|106|Benefits in 2032|5000\n|300|Owner (Code)|8\n",
         Profile::ClientDisability,
         "begin in 2032, so Social Security pays nothing",
         {{"Benefits in 2019", "5000"}},
         -5000 * 13},
        {Workers + "106|Ann\n|106|Benefits in 2018|2000\n|300|Owner (Code)|8\n"
                   "72|Policy\n|72|Yearly Benefit in 2017|4000\n|169|Premium in 2017|100\n"
                   "|300|Owner (Code)|8\n",
         Profile::CommonData,
         "Social Security benefits are taken off what this policy pays. Enter 2 when it pays in "
         "full beside them, or 0.",
         {{"How the Benefit Is Taxed", "2"}},
         -2000 * 12,
         Profile::ClientDisability},
        {Workers + "106|Ann\n|106|Benefits in 2018|2000\n|300|Owner (Code)|8\n"
                   "72|Policy\n|72|Yearly Benefit in 2017|4000\n|300|Owner (Code)|8\n",
         Profile::CommonData,
         "Enter 2 when it pays in full beside them, or 0.",
         {{"How the Benefit Is Taxed", "2"}},
         -2000 * 12,
         Profile::ClientDisability},
        {Replace(Replace(Saver, "1/1/1950", "1/1/1963"), "Age|66", "Age|56") + PlanOfWorker,
         Profile::CommonData,
         "Money is short before this plan is rolled over. It can pay by itself until then, without "
         "the 10% of an early withdrawal: enter 2019 as First Withdrawal Year, and 14000 as "
         "Withdrawal Amount.",
         {{"First Withdrawal Year", "2019"}, {"Withdrawal Amount", "14000"}},
         3 * 360},  // taxes
        {Replace(Replace(Saver, "1/1/1950", "1/1/1967"), "Age|66", "Age|52") +
             Replace(PlanOfWorker, "1/1/2022", "1/1/2026") +
             "|300|Kind of Plan or Dollar Limit|5\n",  // a 457 plan
         Profile::CommonData,
         "enter 2019 as First Withdrawal Year, and 14000 as Withdrawal Amount.",
         {{"First Withdrawal Year", "2019"}, {"Withdrawal Amount", "14000"}},
         7 * 360},
        {Replace(Replace(Savers, "1/1/1950", "1/1/1963"), "Client Retirement Age|66",
                 "Client Retirement Age|56") +
             PlanOfWorker + "83|Wages\n|83|Wages in 2017|11100\n",
         Profile::SpouseDeath,  // else his pay is enough
         "enter 2019 as First Withdrawal Year, and 14000 as Withdrawal Amount.",
         {{"First Withdrawal Year", "2019"}, {"Withdrawal Amount", "14000"}},
         3 * 360},
        {Workers + "80|Pension\n|80|Pension in 2031|4400\n",
         Profile::ClientDisability,
         "Ann is disabled in 2018, and this pension begins in 2031. If it counts the years of "
         "work, enter ?80:*0.705 in 2031.",
         {{"Pension in 2031", "3100"}},
         1300 * 4},
        // The pay before the retirement would have been 25,872.
        {Workers + "|76|Wages in 2018|%2\n80|Pension\n|80|Pension in 2031|4400\n",
         Profile::ClientDisability,
         "If it counts the years of work, enter ?80:*0.545 in 2031",
         {{"Pension in 2031", "2396"}},
         2004 * 4},
        {Workers,
         Profile::ClientDeath,
         "Nobody pays for Ben's health insurance when Ann has died, until Medicare begins. If it "
         "came with the job, enter about 7000 in 2019, and 0 in 2025.",
         {{"Premium in 2019", "7000"}, {"Premium in 2025", "0"}},
         7000 * 6},
        {Replace(Replace(Workers, "Retirement Age|66", "Retirement Age|60"), "1/1/1960",
                 "1/1/1963"),
         Profile::CommonData,
         "Nobody pays for Ann and Ben's health insurance when Ann has retired, until Medicare "
         "begins. If it came with the job, enter about 14000 in 2025, 7000 in 2028, and 0 in 2030.",
         {{"Premium in 2025", "14000"}, {"Premium in 2028", "7000"}, {"Premium in 2030", "0"}},
         14000 * 3 + 7000 * 2},
        {Replace(Replace(Workers, "Client Life Expectancy|70", "Client Life Expectancy|60"),
                 "1/1/1960", "1/1/1963"),
         Profile::Retirement,
         "Nobody pays for Ben's health insurance when Ann has died, until Medicare begins. If it "
         "came with the job, enter about 7000 in 2025, and 0 in 2028.",
         {{"Premium in 2025", "7000"}, {"Premium in 2028", "0"}},
         7000 * 3},
        {Savers + "77|Own work\n|77|Income in 2017|20000\n"
                  "41|Shop\n|41|Value at End of 2017|50000\n|41|Value at End of 2025|0\n"
                  "|289|Received in 2025|$90000\n",
         Profile::ClientDeath,
         "What becomes of this business of 50,000 when Ann has died? When it is sold, enter 0 in "
         "2019, then under Depreciable Asset the price, and 2019 as Year of Sale. Enter 0 in 2019 "
         "for its other income and costs, too.",
         {{"Value at End of 2019", "0"},
          {"Year of Sale", "2019", Line::DepreciableAsset},
          {"Net Sale Price", "40000", Line::DepreciableAsset},
          {"Received in 2019", "0", Line::CashReceipts}},
         90000 - 40000},
        {Savers + "77|Own work\n|77|Income in 2017|20000\n"
                  "61|Practice\n|337|Value at End of 2017|50000\n|337|Value at End of 2025|0\n"
                  "|150|Received in 2025|$90000\n|110|Gain or Loss(-) in 2025|$5000\n",
         Profile::ClientDeath,
         "What becomes of this business of 50,000 when Ann has died? When it is sold, enter 0 in "
         "2019, then under Cash Received the price in 2019 and 0 in 2020. Enter 0 in 2019 for its "
         "other income, gains and costs, too.",
         {{"Value at End of 2019", "0"},
          {"Received in 2019", "40000", Line::CashReceived},
          {"Received in 2020", "0", Line::CashReceived},
          {"Gain or Loss(-) in 2019", "0", Line::LongTermGain}},
         90000 - 40000},
        {Workers + "77|Own work\n|77|Income in 2017|20000\n"
                   "61|Practice\n|337|Value at End of 2017|50000\n|337|Value at End of 2025|0\n"
                   "|150|Received in 2017|100\n|150|Received in 2025|$90000\n|110|Gain or Loss(-) "
                   "in 2025|$5000\n",
         Profile::ClientDisability,
         "Under Long-Term Gain or Loss enter the gain in 2019 and 0 in 2020.",
         {{"Value at End of 2019", "0"},
          {"Received in 2019", "40000", Line::CashReceived},
          {"Received in 2020", "0", Line::CashReceived},
          {"Gain or Loss(-) in 2019", "0", Line::LongTermGain}},
         90000 - 40000 + 100 * 15},
        {Savers + "46|Cabin\n|46|Value at End of 2021|40000\n|156|Purchases in 2021|$40000\n",
         Profile::ClientDeath,
         "This second home of 40,000 is bought in 2021, though Ann has died. If it isn't, enter 0 "
         "in 2021 under Vacation Home, and 0 in 2021 under Purchase of Assets.",
         {{"Value at End of 2021", "0"}, {"Purchases in 2021", "0", Line::PurchaseOfAssets}},
         -40000},
        {Replace(Workers, "Expenses in 2017|10000", "Expenses in 2017|20000") +
             "39|Firm\n|39|Value at End of 2017|50000\n|150|Received in 2017|5000\n"
             "|105|Income in 2017|5000\n",
         Profile::CommonData,
         "What becomes of this business of 50,000 when Ann has retired? When it is sold, enter 0 "
         "in 2031, then under Cash Received the price in 2031 and 0 in 2032. Enter 0 in 2031 for "
         "its other income and costs, too. Under Long-Term Gain or Loss enter the gain in 2031 and "
         "0 in "
         "2032.",
         {{"Value at End of 2031", "0"},
          {"Received in 2031", "10000", Line::CashReceived},
          {"Received in 2032", "0", Line::CashReceived},
          {"Income in 2031", "0", Line::OtherIncomeNoncash}},
         5000 * 4 - 10000},
        {Replace(Saver, "2017|S", "2017|H") +
             "187|Mia\n|187|Year of Birth|2000\n|300|Dependent Until Age|20\n",
         Profile::CommonData,
         "All living costs stay at 10,000 in 2021, though the last child has left. They often fall "
         "to about 80%. For that enter %-20 in 2021, and %0 in 2022.",
         {{"Expenses in 2021", "%-20"}, {"Expenses in 2022", "%0"}},
         -2000 * 14},
        {Replace(Saver, "2017|S", "2017|H") +
             "|173|Expenses in 2025|%-20\n|173|Expenses in 2026|%0\n"
             "187|Mia\n|187|Year of Birth|2000\n|300|Dependent Until Age|20\n",
         Profile::CommonData,
         "These costs fall in 2025, and the last child leaves in 2021. If they fall with that, "
         "enter %-20 in 2021, and %0 in 2022.",
         {{"Expenses in 2021", "%-20"}, {"Expenses in 2022", "%0"}},
         -2000 * 4},
    };
    for (const auto& test : cases) {
        AskedPlan plan(test.Sets, 25);
        // A scenario's own question is measured in that scenario. One about the base plan is
        // measured where the case says, by default in the retirement.
        const int read = test.Scenario == Profile::CommonData ? test.ChangeIn : test.Scenario;
        const double before = plan.GapIn(read).SumToday;
        const auto isAsked = [&](const Slip& slip) {
            return slip.Scenario == test.Scenario && slip.Text.find(test.Asked) != slip.Text.npos;
        };
        const std::vector<Slip> questions = plan.Questions();
        const auto question = std::ranges::find_if(questions, isAsked);
        ASSERT_NE(question, questions.end()) << test.Asked << "\n" << TextsOf(questions);
        // The question is kept from before the first step, so that later steps still go to the
        // same item while the plan changes.
        for (const Typed& typed : test.Answer) {
            plan.Type(*question, typed.Caption, typed.Text, typed.Line);
        }
        const std::vector<Slip> left = plan.Questions();
        // Compared by subject and not by name or text. A question that came back with other
        // figures or for another reason would have another name, but wouldn't be settled.
        EXPECT_EQ(std::ranges::find(left, question->About, &Slip::About), left.end()) << test.Asked;
        // The tolerance takes up the rounding in the answers: 4,400 times 0.705 is 3,102, the case
        // enters 3100, and over four years that makes 8.
        EXPECT_NEAR(plan.GapIn(read).SumToday, before + test.Change, 200) << test.Asked;
    }
}

// An entry with % goes on as a yearly change, so %-20 needs %0 in the year after, or the costs
// would fall by a fifth again and again. Here the plan ends with 2021 and there is no 2022 to
// enter it in. The line break in the expected text shows that the advice stops there.
TEST(Questions, AdviseNothingForYearsBehindThePlan) {
    AskedPlan plan(Replace(Saver, "2017|S", "2017|H") +
                       "187|Mia\n|187|Year of Birth|2000\n|300|Dependent Until Age|20\n",
                   5);
    EXPECT_THAT(TextsOf(plan.Questions()), HasSubstr("For that enter %-20 in 2021.\n"));
}

// Long after a disability the survivor lives on the same. She gets less where the disabled has
// earned a part of the pension alone.
TEST(Questions, AreTheSameForTheOldAgeAfterADisability) {
    AskedPlan plan(Replace(Replace(Workers, "Expenses in 2017|10000", "Expenses in 2017|20000"),
                           "Spouse Life Expectancy|70", "Spouse Life Expectancy|85") +
                       "80|Pension\n|80|Pension in 2031|4400\n",
                   25);
    const int pension = plan.Household.SetDirectory(Line::ClientPensionIncome).FirstDsi;
    const Slip own{Line::ClientPensionIncome, pension, Line::ClientPensionIncome, 1, {}, {}};
    // Enters the pension in one scenario only. Ann, born in 1965 with a life expectancy of 70, has
    // died by 2036, so 2,200 from then on is the half that Ben keeps in the retirement.
    const auto type = [&](int scenario, const char* caption, const char* text) {
        Slip answer = own;
        answer.Scenario = scenario;
        plan.Type(answer, caption, text);
    };
    type(Profile::Retirement, "Pension in 2036", "2200");
    // 3,300 are three quarters of 4,400: what Ann has earned up to her disability. Half of that
    // for Ben is 0.375 of the pension, and this is the factor expected below.
    type(Profile::ClientDisability, "Pension in 2031", "3300");
    std::string asked;
    // Answers each round before it asks for the next, as an answer in one scenario can raise a
    // question in another. The loop ends only if every answer really settles its question, because
    // Questions forgets what was told.
    for (std::vector<Slip> next = plan.Questions(); !next.empty(); next = plan.Questions()) {
        asked += TextsOf(next);
        for (const Slip& question : next) {
            // TypeIn is given only the household and the question and enters into the scenario
            // that is selected, so this has to come first. Type does it by itself.
            plan.Results.SelectAlternative(question.Scenario);
            TypeIn(plan.Household, question);
        }
    }
    const std::string same =
        " In the Retirement this changes when Ann has died. For this scenario, too, enter ";
    // After Ann's disability Ben gets a share of the smaller pension, so a factor is advised.
    // After his own disability her pension is whole, and he gets the same 2,200 as in the
    // retirement.
    EXPECT_THAT(asked, HasSubstr("4" + same + "?80:*0.375 in 2036."));
    EXPECT_THAT(asked, HasSubstr("5" + same + "2200 in 2036."));
    EXPECT_THAT(asked, HasSubstr("5" + same + "?173:*0.8 in 2036."));
    // Once the old age is entered alike, Ben's disability costs nothing more, as he has no wages
    // in this plan.
    EXPECT_NEAR(plan.GapIn(Profile::SpouseDisability).SumToday,
                plan.GapIn(Profile::Retirement).SumToday, 1);
}

// A part of the budget can't take all that a survivor saves. With a parent at home the care for the
// children comes on top.
TEST(Questions, CanTakeEntriesInSeveralItems) {
    std::string parts;
    // Five items of 4,000, with the living costs lowered to 4,000 in the first case: 24,000 in
    // all. A fifth of that is 4,800, more than any one of the items holds, so the saving has to be
    // spread over several of them.
    for (int i = 0; i < 5; ++i) parts += "163|Food\n|163|Expenses in 2017|4000\n";
    const std::string atHome =
        Replace(Workers, "Expenses in 2017|10000", "Expenses in 2017|20000") +
        "187|Mia\n|187|Year of Birth|2010\n|300|Dependent Until Age|20\n";
    const struct {
        std::string Sets;
        int Scenario;
        // How many entries make up the whole answer. Too few would leave a part of the change out,
        // and too many would count some of it twice.
        std::size_t Entries;
        // Care for Mia, born in 2010, adds 10,000 a year from 2019 to 2022, hence 10000 * 4. Where
        // day care is already entered from 2020 until 2023, only 2019 is missing, and a single
        // 10,000 is added.
        double Change;
    } cases[] = {
        {Replace(Savers, "Expenses in 2017|10000", "Expenses in 2017|4000") + parts,
         Profile::ClientDeath, 3, -0.2 * 24000 * 16},
        {Savers + "126|Health\n|126|Premium in 2017|3000\n", Profile::ClientDeath, 2,
         -(0.2 * 10000 + 0.5 * 3000) * 16},
        {atHome, Profile::SpouseDeath, 2, -0.2 * 20000 * 16 + 10000 * 4},
        {atHome + "83|None\n|83|Wages in 2017|1\n", Profile::SpouseDeath, 2,
         -0.2 * 20000 * 16 + 10000 * 4},
        {atHome + "173|Day Care\n|173|Expenses in 2020|100\n|173|Expenses in 2023|0\n",
         Profile::SpouseDeath, 2, -0.2 * 20000 * 16 + 10000},
        {atHome, Profile::SpouseDisability, 1, 10000 * 4},
        {Savers + "77|Own work\n|77|Income in 2017|20000\n"
                  "37|Shop\n|37|Value at End of 2017|50000\n|37|Value at End of 2025|0\n"
                  "|150|Received in 2025|$90000\n110|Shop\n|110|Gain or Loss(-) in 2025|$5000\n"
                  "110|Funds\n|110|Gain or Loss(-) in 2017|300\n",
         Profile::ClientDeath, 3, 90000 - 50000 - 0.2 * 10000 * 16},
    };
    for (const auto& test : cases) {
        AskedPlan plan(test.Sets, 25);
        const double before = plan.GapIn(test.Scenario).SumToday;
        std::vector<Slip> asked = plan.Questions();
        // Leaves the entries that this case is about. Questions on health insurance would arise
        // beside them in the plans with wages and would upset the count and the sum.
        std::erase_if(asked, [&](const Slip& slip) {
            return slip.Scenario != test.Scenario || slip.About.starts_with("health insurance");
        });
        ASSERT_EQ(asked.size(), test.Entries) << TextsOf(asked);
        plan.Results.SelectAlternative(test.Scenario);
        // Typed one after the other without asking in between: entries that are asked for together
        // have to fit together.
        for (const Slip& slip : asked) TypeIn(plan.Household, slip);
        EXPECT_NEAR(plan.GapIn(test.Scenario).SumToday, before + test.Change, 200);
        for (const Slip& left : plan.Questions()) EXPECT_NE(left.About, asked.front().About);
    }
}

// Benefits that are far away are estimated with wages that grow faster than most people's.
TEST(Questions, AskWhetherAllWagesGrowAsFast) {
    // Ann is 37 in 2017 and retires in 2047, so her benefits rest on thirty years of wages still
    // to come. Ben's benefits are entered and need no estimate.
    const std::string worker =
        Replace(Replace(Replace(Savers, "1/1/1950", "1/1/1980"), "Age|66", "Age|67"), "2017|10000",
                "2017|42000") +
        "|173|Expenses in 2018|%2\n76|Wages\n|76|Wages in 2017|60000\n|76|Wages in 2018|%2\n"
        "186|Benefits\n|186|Client: Age Work Began|22\n"
        "106|Ben\n|106|Benefits in 2047|9000\n|300|Owner (Code)|1\n";
    // Both answers have to settle the question, but only the first may change the plan: 0 as the
    // limit leaves the estimate as it is.
    for (const auto& [limit, growth] : {std::pair{"127200", "%2"}, std::pair{"0", "0"}}) {
        AskedPlan plan(worker, 49);
        const auto ask = [&] {
            std::vector<Slip> questions = plan.Questions();
            std::erase_if(questions,
                          [](const Slip& slip) { return slip.SetType != Line::OasdiWageBase; });
            return questions;
        };
        const double before = plan.GapIn(Profile::Retirement).SumToday;
        const std::vector<Slip> asked = ask();
        ASSERT_EQ(asked.size(), 1);
        EXPECT_THAT(asked.front().Text, HasSubstr("enter 127200 in 2017, and %2 in 2018, or 0 to"));
        plan.Type(asked.front(), "Wage Limit for 2017", limit);
        Slip entered = asked.front();
        // The first entry has created the item, while the question still speaks of one that
        // doesn't exist. The second entry needs its number, or it would go into another new item
        // and the limit would have no growth.
        entered.Dsi = plan.Household.SetDirectory(Line::OasdiWageBase).FirstDsi;
        plan.Type(entered, "Wage Limit for 2018", growth);
        EXPECT_THAT(ask(), IsEmpty());
        const double after = plan.GapIn(Profile::Retirement).SumToday;
        // One check for both answers: with the limit of 127200 the sum needed has to rise by more
        // than 2%, as lower benefits are expected, and with 0 it must not.
        EXPECT_EQ(after > before * 1.02, std::string(limit) != "0") << before << " " << after;
    }
}

// The same years would be paid twice.
TEST(Questions, WaitForAnswersOnWhichTheyDepend) {
    AskedPlan plan(Replace(Replace(Workers, "Retirement Age|66", "Retirement Age|60"), "1/1/1960",
                           "1/1/1963"));
    std::vector<std::string> asked;
    // Takes one round at a time, as a user would. Questions would go through all rounds without
    // entering anything, and then the order in which the answers depend on each other couldn't be
    // seen.
    for (int round = 0; round < 6; ++round) {
        plan.Results.SelectAlternative(Profile::CommonData);
        std::string texts;
        for (const Slip& slip : FindQuestions(plan.Household, {}, kAnyTime)) {
            // Told even if it isn't answered below, so that the other questions make room and
            // don't come back in each round.
            plan.Household.Told.insert(slip.Name());
            // Only the insurance in the base plan and in the scenarios up to Ann's death is
            // answered. Everything else stays open on purpose.
            if (slip.SetType != Line::MedicalPremium || slip.Scenario > Profile::ClientDeath) {
                continue;
            }
            texts += slip.Text;
            plan.Results.SelectAlternative(slip.Scenario);
            TypeIn(plan.Household, slip);
        }
        if (!texts.empty()) asked.push_back(texts);
    }
    // The base plan comes first, and its answer pays from 2025 in the scenario as well. The
    // question about Ann's death can therefore stop in 2025, although Ben, born in 1963, gets
    // Medicare only in 2028. Asked in the same round, it would have had to cover those years
    // itself.
    EXPECT_THAT(asked, ElementsAre(HasSubstr("enter about 14000 in 2025"),
                                   HasSubstr("enter about 7000 in 2019, and 0 in 2025.")));
}

// What is set aside as advised would run out.
TEST(Questions, AskForAPlaceForMoneyThatIsLeftOver) {
    const std::size_t cash = Saver.find("180|Cash");
    const std::size_t living = Saver.find("173|Living");
    // Leaves out everything between the two places, which is both the cash item and the fund, so
    // that the plan has no place for money that is left over.
    AskedPlan plan(Saver.substr(0, cash) + Saver.substr(living));
    for (const auto& [type, caption, text] :
         {std::tuple{Line::CashOnHand, "Cash to Keep in 2017", "1000"},
          std::tuple{Line::ExcessCashFund, "Growth Rate", "3"}}) {
        const std::vector<Slip> questions = plan.Questions();
        // Exactly one at a time: where the rest should be invested is asked only after the cash to
        // keep is known.
        ASSERT_EQ(questions.size(), 1) << TextsOf(questions);
        ASSERT_EQ(questions.front().SetType, type);
        plan.Type(questions.front(), caption, text);
    }
    EXPECT_THAT(plan.Questions(), IsEmpty());
}

// The base plan doesn't have it.
TEST(Questions, LeadToWhatOnlyAScenarioHas) {
    AskedPlan plan(Workers + "106|Ann\n|106|Benefits in 2018|2000\n|300|Owner (Code)|8\n", 25);
    constexpr int kPolicy = Line::DisabilityInsurance;
    // A new item that is made while the scenario is selected exists only there.
    plan.Type({kPolicy, Slip::NewSet, kPolicy, 1, {}, {}, Profile::ClientDisability},
              "Yearly Benefit in 2017", "4000");
    plan.Results.SelectAlternative(Profile::ClientDisability);
    // Its number has to be read while the scenario is selected, as the directory of the base plan
    // doesn't list it.
    const int policy = plan.Household.SetDirectory(kPolicy).FirstDsi;
    plan.Type({kPolicy, policy, kPolicy, 1, {}, {}, Profile::ClientDisability}, "Premium in 2017",
              "100", Line::InsurancePremium);
    const auto ask = [&] {
        std::vector<Slip> questions = plan.Questions();
        std::erase_if(questions, [](const Slip& slip) { return slip.SetType != kPolicy; });
        return questions;
    };
    const std::vector<Slip> asked = ask();
    ASSERT_EQ(asked.size(), 1) << TextsOf(plan.Questions());
    // The same question belongs to the base plan when the policy is entered there, as two cases in
    // AreGoneOnceTheyAreAnswered show. Here it has to lead to the scenario, or the user would look
    // for the policy where there is none.
    EXPECT_EQ(asked.front().Scenario, Profile::ClientDisability);
    plan.Type(asked.front(), "How the Benefit Is Taxed", "2");
    EXPECT_THAT(ask(), IsEmpty());
}

// An answer is a part of what the plan has, also in later years and when the client corrects it.
TEST(Questions, HaveAnswersThatFollowThePlan) {
    AskedPlan plan(Savers + "|173|Expenses in 2025|6000\n", 25);
    const std::vector<Slip> questions = plan.Questions();
    const auto living = std::ranges::find(questions, Profile::ClientDeath, &Slip::Scenario);
    ASSERT_NE(living, questions.end());
    EXPECT_THAT(living->Text, HasSubstr("enter ?173:*0.8 in 2019."));
    plan.Results.SelectAlternative(Profile::ClientDeath);
    TypeIn(plan.Household, *living);
    // Changes the base plan after the answer was typed into the scenario. A fixed 8000 would stay
    // as it was, while ?173:*0.8 has to follow.
    plan.Type({Line::Household, living->Dsi, Line::Household, 1, {}, {}}, "Expenses in 2017",
              "9000");
    // The 9 is the column of 2025, as 2017 is the first.
    plan.Type({Line::Household, living->Dsi, Line::Household, 9, {}, {}}, "Expenses in 2025",
              "5400");
    plan.Results.SelectAlternative(Profile::ClientDeath);
    // The years 2018 to 2026. In 2018 Ann dies and the costs are still the whole 9,000. Then come
    // four fifths: 7,200 until 2024, and from 2025 four fifths of 5,400, which are 4,320.
    EXPECT_EQ(plan.Years(Line::Household, 2, 10),
              (std::vector<double>{9000, 7200, 7200, 7200, 7200, 7200, 7200, 4320, 4320}));
}

// Six more years of work have earned more.
TEST(Questions, ReturnWhenTheEventHasAnotherYear) {
    AskedPlan plan(Replace(Workers, "Spouse Life Expectancy|70", "Spouse Life Expectancy|80") +
                       "80|Pension\n|80|Pension in 2031|9000\n",
                   25);
    // The filter takes the scenario and a part of the advice, so it serves both to find one
    // certain factor and, with "?80:", to see that no advice on the pension is left at all.
    const auto ask = [&](int scenario, const char* advised) {
        std::vector<Slip> questions = plan.Questions();
        std::erase_if(questions, [&](const Slip& slip) {
            return slip.Scenario != scenario || slip.Text.find(advised) == slip.Text.npos;
        });
        return questions;
    };
    const struct {
        int Scenario;
        int Event;
        // 0.705 is 31/44 and 0.841 is 37/44: an event in 2024 instead of 2018 adds six years to
        // the 31. When Ann dies, Ben is left with half, which gives 0.352 and 0.42.
        const char* First;
        const char* Later;
    } cases[] = {
        {Profile::ClientDeath, PersonalDate::DeathYear, "?80:*0.352", "?80:*0.42"},
        {Profile::ClientDisability, PersonalDate::DisabilityYear, "?80:*0.705", "?80:*0.841"}};
    for (const auto& test : cases) {
        const std::vector<Slip> first = ask(test.Scenario, test.First);
        ASSERT_EQ(first.size(), 1) << TextsOf(plan.Questions());
        plan.Type(first.front(), "Pension in 2031", test.First);
        EXPECT_THAT(ask(test.Scenario, "?80:"), IsEmpty());
        plan.Results.SelectAlternative(Profile::CommonData);
        // The year of the event belongs to the base plan, so that is selected first. The factor
        // typed before is still in the scenario, but it fits the old year, and the question has to
        // come back with the new one.
        StoreParameters(plan.Household, plan.Results, {{Line::PersonalDates, test.Event, "2024"}});
        const std::vector<Slip> later = ask(test.Scenario, test.Later);
        ASSERT_EQ(later.size(), 1) << TextsOf(plan.Questions());
        plan.Type(later.front(), "Pension in 2031", test.Later);
        EXPECT_THAT(ask(test.Scenario, "?80:"), IsEmpty());
    }
}

// Each of the accounts could be rolled over, in each scenario, and matters only with the others.
TEST(Questions, TakeFewProjectionsInLargePlans) {
    constexpr int kAccounts = 25;
    constexpr int kExpenses = 175;
    // A year costs more than all 25 accounts hold together: 25 times 9,000 are 225,000, against
    // 300,000 and more. No account makes a difference by itself, so trying them one by one would
    // take long and find nothing.
    std::string sets = Replace(Savers, "Expenses in 2017|10000", "Expenses in 2017|300000");
    for (int i = 0; i < kAccounts; ++i) sets += "55|401(k)\n|55|Balance at Start of Plan|9000\n";
    for (int i = 0; i < kExpenses; ++i) sets += "163|Food\n|163|Expenses in 2017|90\n";
    AskedPlan plan(sets, 99);
    constexpr int kFew = 50;
    // The small limit must give the same questions as the generous one, which shows that the
    // search ends by itself long before it is cut off.
    EXPECT_EQ(TextsOf(FindQuestions(plan.Household, {}, TimeLimit(kFew))),
              TextsOf(FindQuestions(plan.Household, {}, kAnyTime)));
    // When the limit is too small there are no questions at all, not the part that was found until
    // then.
    EXPECT_THAT(FindQuestions(plan.Household, {}, TimeLimit(1)), IsEmpty());
}

// The search has to try answers to see what they change, and none of that may remain. Figures,
// file and messages are compared before and after on generated households, each of which can be
// made again from its seed.
TEST(Questions, LeaveThePlanAsItIs) {
    constexpr int kHouseholds = 12;
    TestStation station;
    for (int seed = 1; seed <= kHouseholds; ++seed) {
        const GeneratedHousehold household =
            HouseholdGenerator(static_cast<std::uint64_t>(seed)).Make();
        Plan plan(station);
        EnterHousehold(plan, household.Text());
        Computation results(plan);
        // Alternates between the base plan and a scenario, so that the search has to come back to
        // whatever was selected and can't rely on the base plan.
        results.SelectAlternative(seed % 2 == 0 ? Profile::CommonData : Profile::ClientDisability);
        const Figures figures = FiguresOf(plan);
        const std::string file = WritePlan(plan);
        // Entering the household may have left messages, and the station is shared by all rounds.
        // They are cleared right before the search, so whatever is there afterwards comes from it.
        station.Planner.Shown.clear();
        station.Planner.Status.clear();
        // A single round must not flood the user: three questions are the most that may come at
        // once.
        EXPECT_LE(FindQuestions(plan, {}, kAnyTime).size(), 3) << seed;
        EXPECT_EQ(Difference(figures, FiguresOf(plan)), "") << seed;
        // Compared inside EXPECT_TRUE, so that a failure doesn't print two whole files. The seed
        // is enough to make the household again.
        EXPECT_TRUE(WritePlan(plan) == file) << seed;
        EXPECT_THAT(station.Planner.Shown, IsEmpty()) << seed;
        EXPECT_THAT(station.Planner.Status, IsEmpty()) << seed;
    }
}

}  // namespace
}  // namespace zintra
