// What is recommended to the client, entered as a planner would: money is never short then, and
// next to nothing is left.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "analysis/needs/capital_needs.h"
#include "consolidation/cash_fund.h"
#include "consolidation/consolidation.h"
#include "core/loaded_set.h"
#include "entry/evaluation.h"
#include "tests/engine/computed_plan.h"

namespace zintra {
namespace {

// Second index for single figures, as in needs(PlanCell::YearsOfAnalysis, kPlanRow). The same grid
// also holds a row per year, and there the second index is a Need column instead.
constexpr int kPlanRow = 2;

// Rows that begin with a number and a name open an entry, and rows that begin with a bar fill one
// in. The tests put this text in front of a household so that all excess cash goes into a fund. A
// test that leaves it out does so on purpose.
const std::string kCash =
    "180|Cash\n|180|Cash to Keep in 2017|1000\n"
    "181|Fund\n|181|Kind of Investment (Code)|36\n|181|Growth Rate|4\n"
    "|181|Kind of Income (Code)|98\n|287|% of Excess Cash in 2017|100\n";

// Both spouses earn, and the expenses of 84000 lie between the wages of 90000 and 38000 and their
// total. So the death of either one opens a gap that insurance can close.
const std::string kFamily =
    "13|Tax\n|13|Filing Status for 2017|J\n|14|Exemptions for 2017|4\n|16|Inflation Rate for "
    "2017|2\n"
    "|24|Client's Date of Birth|3/1/1980\n|24|Spouse's Date of Birth|8/1/1981\n"
    "|24|Client Retirement Age|67\n|24|Spouse Retirement Age|67\n"
    "|24|Client Life Expectancy|84\n|24|Spouse Life Expectancy|88\n"
    "186|Work\n|186|Client: Age Work Began|22\n|186|Client: Past Earnings Level|70\n"
    "|186|Spouse: Age Work Began|22\n|186|Spouse: Past Earnings Level|30\n"
    "76|Job\n|76|Wages in 2017|90000\n|76|Wages in 2018|%2\n"
    "83|Job\n|83|Wages in 2017|38000\n|83|Wages in 2018|%2\n"
    "173|Household\n|173|Expenses in 2017|84000\n|173|Expenses in 2018|%2\n"
    "26|Savings\n|26|Balance at Start of Plan|40000\n|26|Rate of Return for 2017|1\n"
    "55|401(k)\n|55|Balance at Start of Plan|90000\n|55|Growth Rate|5\n"
    "|55|Employee Contribution %|6\n|55|Part of Own Share Deductible|100\n"
    "|55|First Withdrawal Year|2050\n|55|Withdrawal Code|8\n|300|Owner (Code)|8\n"
    "|300|Kind of Plan or Dollar Limit|13\n"
    "53|IRA\n|53|Balance at Start of Plan|60000\n|53|Growth Rate|5\n|53|Withdrawal Code|8\n"
    "|300|Owner (Code)|8\n|300|Kind of Account (Code)|12\n";

// The IRA has to stay last, because kParentOfStudent keeps just what stands before "53|IRA" and
// appends its own entries. This constant must also be defined before that one, since its text is
// read while the other is initialised.
const std::string kSingleParent =
    "13|Tax\n|13|Filing Status for 2017|H\n|14|Exemptions for 2017|2\n|16|Inflation Rate for "
    "2017|2\n"
    "|24|Client's Date of Birth|5/1/1975\n|24|Client Retirement Age|67\n"
    "|24|Client Life Expectancy|88\n"
    "186|Work\n|186|Client: Age Work Began|22\n|186|Client: Past Earnings Level|45\n"
    "76|Job\n|76|Wages in 2017|58000\n|76|Wages in 2018|%2\n"
    "173|Household\n|173|Expenses in 2017|50000\n|173|Expenses in 2018|%2\n"
    "26|Savings\n|26|Balance at Start of Plan|15000\n|26|Rate of Return for 2017|1\n"
    "53|IRA\n|53|Balance at Start of Plan|30000\n|53|Growth Rate|5\n|53|Withdrawal Code|8\n"
    "|300|Owner (Code)|8\n|300|Kind of Account (Code)|12\n";

// One test replaces "|250000" in this text to make the couple poorer, so the IRA balance must keep
// that spelling and remain the one place where it occurs.
const std::string kRetiredCouple =
    "13|Tax\n|13|Filing Status for 2017|J\n|14|Exemptions for 2017|2\n|16|Inflation Rate for "
    "2017|2\n"
    "|24|Client's Date of Birth|3/1/1948\n|24|Spouse's Date of Birth|8/1/1950\n"
    "|24|Client Retirement Age|65\n|24|Spouse Retirement Age|65\n"
    "|24|Client Life Expectancy|88\n|24|Spouse Life Expectancy|92\n"
    "106|His\n|106|Benefits in 2017|24000\n|106|Benefits in 2018|%2\n|300|Owner (Code)|8\n"
    "173|Household\n|173|Expenses in 2017|46000\n|173|Expenses in 2018|%2\n"
    "26|Savings\n|26|Balance at Start of Plan|120000\n|26|Rate of Return for 2017|1\n"
    "53|IRA\n|53|Balance at Start of Plan|250000\n|53|Growth Rate|5\n|53|Withdrawal Code|8\n"
    "|300|Owner (Code)|8\n|300|Kind of Account (Code)|12\n";

// The two birth dates are replaced by text in a later test, which relies on their exact spelling
// here. Another test opens the Household entry of this family and types a cost into it.
const std::string kCarpenter =
    "13|Tax\n|13|Filing Status for 2017|J\n|14|Exemptions for 2017|2\n|16|Inflation Rate for "
    "2017|2\n"
    "|24|Client's Date of Birth|3/1/1970\n|24|Spouse's Date of Birth|8/1/1972\n"
    "|24|Client Retirement Age|66\n|24|Spouse Retirement Age|66\n"
    "|24|Client Life Expectancy|84\n|24|Spouse Life Expectancy|88\n"
    "186|Work\n|186|Client: Age Work Began|20\n|186|Client: Past Earnings Level|50\n"
    "|186|Spouse: Age Work Began|20\n|186|Spouse: Past Earnings Level|25\n"
    "77|Workshop\n|77|Income in 2017|72000\n|77|Income in 2018|%2\n"
    "83|Job\n|83|Wages in 2017|30000\n|83|Wages in 2018|%2\n"
    "173|Household\n|173|Expenses in 2017|66000\n|173|Expenses in 2018|%2\n"
    "26|Savings\n|26|Balance at Start of Plan|80000\n|26|Rate of Return for 2017|1\n";

// Later on the pension is enough.
const std::string kParentOfStudent =
    kSingleParent.substr(0, kSingleParent.find("53|IRA")) +
    "80|Pension\n|80|Pension in 2042|60000\n|80|Pension in 2043|%2\n"
    "162|College\n|162|Expenses in 2025|24000\n|162|Expenses in 2029|0\n";

// Gives the worst year from firstYear to the last year of analysis, both included. A shortfall is
// subtracted from the capital, so a year that runs out of money comes out negative instead of
// stopping at zero. If firstYear lies beyond the last year, the result is the starting value 1e12,
// which fails the upper bound in the test below.
double LowestCapital(ComputedPlan& plan, int firstYear) {
    const Grid<double>& needs = plan.Results.Results().Table(ResultTable::CapitalNeeds, 0);
    // The yearly table starts its columns at Need::Yearly, which is why that offset is taken off
    // Need::Shortfall when the column is read.
    const Grid<double>& years = plan.Results.Results().Table(ResultTable::CapitalNeedsYears, 0);
    const int last = static_cast<int>(needs(PlanCell::YearsOfAnalysis, kPlanRow));
    double lowest = 1e12;
    for (int year = firstYear; year <= last; ++year) {
        lowest = std::min(lowest, needs(year, Need::CapitalBeforeShortfall) -
                                      years(year, Need::Shortfall - Need::Yearly));
    }
    return lowest;
}

// One household and one event, with the advice to check and the text by which a planner would
// enter it. The "{}" in Entry is replaced by whole dollars, and years before TestedFrom are left
// out when the lowest capital is looked for.
struct Advised {
    const char* Name;
    std::string Household;
    int Profile;
    int Cell;           // of the amount
    int TestedFrom;     // year index
    std::string Entry;  // of the amount a year
};

class ProvedAdvice : public testing::TestWithParam<Advised> {};

// Computes the plan without the advice, reads the advised amount from it, then computes two new
// plans: one with the full amount and one with 95% of it. The first must just hold and the second
// must run short, which bounds the advice from both sides.
TEST_P(ProvedAdvice, ClosesTheGapAndNoMore) {
    const Advised& advised = GetParam();
    const auto with = [&](double amount) {
        // A sum at death is entered once as it is. The other cells hold amounts a month while
        // their entries are yearly, so 500 a month is entered as 6000.
        const bool isMonthly = advised.Cell != PlanCell::SumNeededAtDeath;
        const std::string entry = Replace(
            advised.Entry, "{}", std::to_string(std::lround(amount * (isMonthly ? 12 : 1))));
        // For an amount of zero the entry is left out altogether, not entered as 0, so the
        // baseline is the household as it stands.
        auto plan = std::make_unique<ComputedPlan>(
            kCash + advised.Household + (amount > 0 ? entry : ""), 2017, 60);
        // This can't be an ASSERT, because the lambda returns a value and a fatal assertion needs
        // a function that returns void.
        EXPECT_TRUE(plan->Results.SelectAlternative(advised.Profile));
        return plan;
    };
    const auto without = with(0);
    const double amount =
        AdviceOf(without->Household, without->Results.Results()).Figures(advised.Cell, kPlanRow);
    // The bounds below are shares of the amount, so a household without a real gap would prove
    // nothing. The test stops here in that case.
    ASSERT_GT(amount, 100);
    EXPECT_EQ(amount, std::round(amount)) << "whole dollars are printed";

    // Tolerances are measured in dollars as entered. For a sum of 100000 the lowest capital must
    // lie between -1500 and 8000, and with 95000 it must fall below -2000. For 1000 a month the
    // scale is 12000, which gives -620, 3600 and -240.
    const double scale = amount * (advised.Cell == PlanCell::SumNeededAtDeath ? 1 : 12);
    const double left = LowestCapital(*with(amount), advised.TestedFrom);
    EXPECT_GT(left, -0.01 * scale - 500);
    EXPECT_LT(left, 0.05 * scale + 3000);
    EXPECT_LT(LowestCapital(*with(amount * 0.95), advised.TestedFrom), -0.02 * scale);
}

// The insured person and the beneficiary are opposite codes, and kInsureSpouse swaps them, so the
// benefit goes to the survivor.
const std::string kInsureClient =
    "71|Advised\n|71|Death Benefit in 2017|{}\n|351|Insured Person (Code)|0\n"
    "|351|Beneficiary (Code)|1\n";
const std::string kInsureSpouse =
    "71|Advised\n|71|Death Benefit in 2017|{}\n|351|Insured Person (Code)|1\n"
    "|351|Beneficiary (Code)|0\n";
const std::string kInsurePay =
    "72|Advised\n|72|Yearly Benefit in 2017|{}\n|300|Owner (Code)|8\n"
    "|300|How the Benefit Is Taxed|2\n";
// Lower spending is entered as additional income of the same yearly amount, which leaves the
// household's own expenses untouched.
const std::string kSpendLess = "178|Advised\n|178|Income in 2017|{}\n";

// The last argument turns Name into the name of the test case, so each Name must be unique and
// consist of letters and digits.
INSTANTIATE_TEST_SUITE_P(
    Households, ProvedAdvice,
    testing::Values(Advised{"FamilyWhenTheClientDies", kFamily, Profile::ClientDeath,
                            PlanCell::SumNeededAtDeath, 2, kInsureClient},
                    Advised{"FamilyWhenTheSpouseDies", kFamily, Profile::SpouseDeath,
                            PlanCell::SumNeededAtDeath, 2, kInsureSpouse},
                    Advised{"CarpenterDies", kCarpenter, Profile::ClientDeath,
                            PlanCell::SumNeededAtDeath, 2, kInsureClient},
                    Advised{"CarpenterIsDisabled", kCarpenter, Profile::ClientDisability,
                            PlanCell::MonthlyDisabilityIncomeNeeded, 20, kInsurePay},
                    Advised{"RetiredClientDies", kRetiredCouple, Profile::ClientDeath,
                            PlanCell::SumNeededAtDeath, 2, kInsureClient},
                    Advised{"SingleParentSpendsLess", kSingleParent, Profile::Retirement,
                            PlanCell::MonthlySavingNeeded, 1, kSpendLess},
                    Advised{"ParentIsShortInCollegeYears", kParentOfStudent, Profile::Retirement,
                            PlanCell::MonthlySavingNeeded, 1, kSpendLess}),
    [](const auto& info) { return info.param.Name; });

// The planner's own plan, his results, the log and the status line are as they were.
TEST(ProvedAdviceOf, IsFoundInSilence) {
    // The state is recorded before AdviceOf is called and compared afterwards. The alternative has
    // to be selected before the snapshot, or its own effects could be taken for those of the
    // advice.
    ComputedPlan plan(kCash + kFamily, 2017, 60);
    ASSERT_TRUE(plan.Results.SelectAlternative(Profile::ClientDeath));
    const Figures before = FiguresOf(plan.Household);
    const std::uint64_t edit = plan.Household.Edit();
    const bool isCurrent = plan.Results.IsCurrent();
    // Messages and status are added up, so growth in either one shows as a difference.
    const std::size_t told = plan.Planner.Shown.size() + plan.Planner.Status.size();
    const auto files = [&] {
        return std::distance(std::filesystem::recursive_directory_iterator(plan.Folder.Name()), {});
    };
    const auto filesBefore = files();
    ComputationResults& results = plan.Results.Results();
    const double found =
        results.Table(ResultTable::CapitalNeeds, 0)(PlanCell::SumNeededAtDeath, kPlanRow);
    // The advice has to differ from the figure already in the table. If it merely repeated that
    // figure, the checks for silence below would pass without any search having taken place.
    EXPECT_NE(AdviceOf(plan.Household, results).Figures(PlanCell::SumNeededAtDeath, kPlanRow),
              found);
    EXPECT_EQ(Difference(before, FiguresOf(plan.Household)), "");
    EXPECT_EQ(plan.Household.Edit(), edit);
    EXPECT_EQ(plan.Results.IsCurrent(), isCurrent);
    EXPECT_EQ(plan.Planner.Shown.size() + plan.Planner.Status.size(), told);
    EXPECT_EQ(files(), filesBefore);
}

// A stored fund that takes nothing can hold any number as its kind of income.
TEST(ProvedAdviceOf, TakesNoCodeOfAFundForALine) {
    ComputedPlan plan(kFamily + "180|Cash\n|180|Cash to Keep in 2017|1000\n181|Fund\n", 2017, 60);
    Plan& household = plan.Household;
    // Both codes are far out of range, one on each side of zero, so using one as a line number
    // would fail whichever bound was checked.
    for (const double code : {9e8, -9e8}) {
        const int fund = household.SetDirectory(Line::ExcessCashFund).First;
        household.SetSetLineValue(fund, CashFundFieldsOf(Line::ExcessCashFund).IncomeLine, code);
        ASSERT_TRUE(plan.Results.SelectAlternative(Profile::ClientDeath));
        EXPECT_GT(AdviceOf(household, plan.Results.Results())
                      .Figures(PlanCell::SumNeededAtDeath, kPlanRow),
                  0);
        // Leaves the death alternative again, so that the next code isn't stored in the fund while
        // that alternative is selected.
        ASSERT_TRUE(plan.Results.SelectAlternative(Profile::CommonData));
    }
}

// Who enters the monthly saving that the retirement needs is asked for no more there, and insures
// only what an event costs besides. An amount that is settled for another event changes nothing.
TEST(ProvedAdviceOf, CountsOnWhatThePlannerHasSettled) {
    // A new plan is computed for each question, so answers can be compared without one call
    // influencing the next.
    const auto advised = [](const std::string& household, int profile, int cell) {
        ComputedPlan plan(kCash + household, 2017, 60);
        EXPECT_TRUE(plan.Results.SelectAlternative(profile));
        return AdviceOf(plan.Household, plan.Results.Results()).Figures(cell, kPlanRow);
    };
    const auto settled = [](const char* row, double amount) {
        return "240|Settings\n|240|" + std::string(row) + "|" +
               std::to_string(std::lround(amount)) + "\n";
    };
    // With retirement at 66 these dates bring it to 2027 and 2028, instead of 2036 and 2038.
    const std::string nearRetirement =
        Replace(Replace(kCarpenter, "3/1/1970", "3/1/1961"), "8/1/1972", "8/1/1962");
    const double saving =
        advised(nearRetirement, Profile::Retirement, PlanCell::RecommendedMonthlySaving);
    ASSERT_GT(saving, 100);
    const std::string saves = nearRetirement + settled("Monthly Saving", saving);
    // Entering the saving doesn't lower what is needed, which stays the same figure. It is the
    // shortage that drops to zero.
    EXPECT_EQ(advised(saves, Profile::Retirement, PlanCell::MonthlySavingNeeded), saving);
    EXPECT_EQ(advised(saves, Profile::Retirement, PlanCell::ShortageWithRecommendation), 0);
    const double sum =
        advised(nearRetirement, Profile::SpouseDeath, PlanCell::RecommendedSumAtDeath);
    // The sum is equal with and without the entry, so the advice for a death already counts on the
    // recommended saving before the planner has settled it.
    EXPECT_EQ(advised(saves, Profile::SpouseDeath, PlanCell::RecommendedSumAtDeath), sum);

    // The smaller IRA leaves the retirement itself short. The spouse's death then adds nothing to
    // insure, and an amount settled for disability must not change that.
    const std::string retired = Replace(kRetiredCouple, "|250000", "|100000");
    for (const std::string& settings :
         {std::string(), settled("Monthly Income if Disabled", 500)}) {
        EXPECT_EQ(
            advised(retired + settings, Profile::SpouseDeath, PlanCell::RecommendedSumAtDeath), 0)
            << "the retirement lacks as much";
    }

    // Who loses no pay has to add as much as for the retirement.
    const std::string savesTooLittle = retired + settled("Monthly Saving", 50);
    const double more = advised(savesTooLittle, Profile::Retirement, PlanCell::MonthlySavingToAdd);
    EXPECT_GT(more, 50);
    EXPECT_EQ(advised(savesTooLittle, Profile::ClientDisability, PlanCell::MonthlySavingToAdd),
              more);
}

// A retirement that nobody could save for, because the planner has entered costs for it alone,
// lowers no insurance.
TEST(ProvedAdviceOf, KnowsWhatOnlyTheRetirementCosts) {
    // The cost is typed in while the retirement is selected and consolidated before the switch to
    // the spouse's death, so it belongs to the retirement alone. Passing an empty text takes the
    // same steps, so the two runs differ in nothing but the cost.
    const auto insured = [](const std::string& own) {
        ComputedPlan plan(kCash + kCarpenter, 2017, 60);
        EXPECT_TRUE(plan.Results.SelectAlternative(Profile::Retirement));
        LoadedSet household(plan.Household);
        household.Open(Line::Household, plan.Household.SetDirectory(Line::Household).FirstDsi);
        EnterItemText(household, 0, 20, own);
        ConsolidateEditedSet(household, "Household");
        EXPECT_TRUE(plan.Results.SelectAlternative(Profile::SpouseDeath));
        return AdviceOf(plan.Household, plan.Results.Results())
            .Figures(PlanCell::RecommendedSumAtDeath, kPlanRow);
    };
    const double sum = insured("");
    // Without this lower bound, two sums of zero would also count as equal.
    EXPECT_GT(sum, 10000);
    EXPECT_EQ(insured("200000"), sum);
}

// Without cash management a plan can't use the money: a fund beside it answers, in whole dollars.
TEST(ProvedAdviceOf, ComesFromAFundWhereNothingCanBeProved) {
    // kCash is left out here, so the plan has neither cash to keep nor a fund for the excess.
    ComputedPlan plan(kFamily, 2017, 60);
    ASSERT_TRUE(plan.Results.SelectAlternative(Profile::ClientDeath));
    const double sum = AdviceOf(plan.Household, plan.Results.Results())
                           .Figures(PlanCell::SumNeededAtDeath, kPlanRow);
    EXPECT_GT(sum, 100000);
    EXPECT_EQ(sum, std::floor(sum));
}

}  // namespace
}  // namespace zintra
