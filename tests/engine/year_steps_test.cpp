// Single steps of a projection year.
#include <gmock/gmock.h>

#include "core/names.h"
#include "core/station/setup_entries.h"
#include "tests/engine/computed_plan.h"

namespace zintra {
namespace {

using testing::ElementsAre;

// --- What the plan brings with it ---------------------------------------------------------------

TEST(FirstYear, StartsWithWhatIsCarriedIntoThePlan) {
    ComputedPlan plan(
        Couple +
        "|22|Fed Tax Due/Refund(-) in 2017|3000\n|22|State Tax Due/Refund(-) 2017|-400\n"
        "|22|Federal Tax Due in 2018|500\n|22|Federal Tax Due in 2019|70\n"
        "76|Salary\n|76|Wages in 2017|90000\n"
        "110|Gains\n|110|Loss Carried Into Plan|10000\n"
        "|110|Gain or Loss(-) in 2017|$2000\n"
        "109|Others\n|109|Loss Carried Into Plan|400\n");
    EXPECT_EQ(plan.At(Line::FederalTaxDue, 0), 3570);
    EXPECT_THAT(plan.Years(Line::PastFederalTaxPaid, 1, 3), ElementsAre(3000, 500, 70));
    EXPECT_EQ(plan.At(Line::StateTaxOverpaid, 0), 400);
    EXPECT_EQ(plan.At(Line::StateTaxRefund, 1), 400);
    EXPECT_EQ(plan.At(Line::TaxableStateTaxRefund, 1), 0);  // nobody knows whether it was deducted
    // 2,000 of the loss go with the gain, and 3,000 a year with other income.
    for (const int left : {Line::LongTermLossCarryover, Line::LongTermLossCarryoverAmt}) {
        EXPECT_THAT(plan.Years(left, 0, 3), ElementsAre(10000, 5400, 2400, 0));
    }
    for (const int left : {Line::ShortTermLossCarryover, Line::ShortTermLossCarryoverAmt}) {
        EXPECT_THAT(plan.Years(left, 0, 1), ElementsAre(400, 0));
    }
}

TEST(FirstYear, TakesNoCashForAnAnswerToo) {
    const auto openingCash = [](const std::string& sets) {
        return ComputedPlan(Couple + sets).At(Line::BeginningCash, 1);
    };
    EXPECT_EQ(openingCash("25|Cash\n|25|Cash at Start of Plan|0\n"), 0);
    EXPECT_EQ(openingCash(""), 1000);
}

// A setting of the office is for new plans: clients' plans that are there keep their cash.
TEST(FirstYear, BeginsWithTheSameCashWhateverTheOfficeSets) {
    ComputedPlan plan(Couple);
    plan.Options.SetupStrings[SetupString::CashLimit] = "5000";
    plan.Results.Recalculate();
    EXPECT_EQ(plan.At(Line::BeginningCash, 1), 1000);
}

// Publication 970: up to 2,500 of the interest on student loans lowers the income, once.
TEST(FirstYear, DeductsStudentLoanInterestOnce) {
    ComputedPlan plan(Couple +
                      "76|Salary\n|76|Wages in 2017|90000\n"
                      "65|College\n|65|Amount of the Loan|60000\n|65|Term: Whole Years|20\n"
                      "|65|Interest Rate|5\n|65|Year of First Payment|2017\n"
                      "|65|Month of First Payment|1\n|300|Kind of Loan (Code)|9\n"
                      "180|Cash on Hand\n|180|Cash to Keep in 2017|5000\n"
                      "26|Savings\n|26|Balance at Start of Plan|90000\n");
    EXPECT_THAT(plan.Years(Line::AdjustedGrossIncome, 1, 3), testing::Each(87500));
    EXPECT_THAT(plan.Years(Line::OtherAgiDeduction, 1, 3), testing::Each(2500));
}

// --- Social Security ----------------------------------------------------------------------------

const std::string Benefits = "106|Benefits\n|106|Benefits in 2017|12000\n|300|Owner (Code)|8\n";

TEST(SocialSecurity, GivesWayToWhatThePlannerEntered) {
    const std::string data =
        "186|Social Security\n|186|Client: Age Work Began|22\n"
        "|186|Client: Age Benefits Begin|66\n|186|Spouse: Age Work Began|22\n"
        "|186|Spouse: Age Benefits Begin|66\n";
    ComputedPlan computed(Couple + data, 2017, 20);
    ComputedPlan entered(Couple + data + Benefits, 2017, 20);
    constexpr int kBothRetired = 15;
    const double client = computed.At(Line::SocialSecurityBenefitClient, kBothRetired);
    const double spouse = computed.At(Line::SocialSecurityBenefitSpouse, kBothRetired);
    EXPECT_GT(client, 10000);
    EXPECT_EQ(entered.At(Line::SocialSecurityBenefitClient, kBothRetired), 12000);
    EXPECT_EQ(entered.At(Line::SocialSecurityBenefitSpouse, kBothRetired), spouse);
    EXPECT_NEAR(entered.At(Line::SocialSecurityBenefits, kBothRetired), spouse, 0.01);
}

// Form 502 of Maryland in 2017: the pension exclusion of 29,900 for each is lowered by the
// benefits, and 37,600 are left to tax.
TEST(SocialSecurity, LowersAPensionExclusionOnceWhenItIsEntered) {
    ComputedPlan plan(
        "13|Tax\n|13|Filing Status for 2017|J\n|14|Exemptions for 2017|2\n"
        "|19|State Tax Code for 2017|121\n"
        "|24|Client's Date of Birth|6/14/1945\n|24|Spouse's Date of Birth|6/14/1947\n"
        "80|Pension\n|80|Pension in 2017|40000\n87|Pension\n|87|Pension in 2017|35000\n"
        "106|His\n|106|Benefits in 2017|18000\n|300|Owner (Code)|8\n"
        "106|Hers\n|106|Benefits in 2017|18000\n|300|Owner (Code)|1\n");
    EXPECT_DOUBLE_EQ(plan.At(Line::StateIncomeTax, 1), 1733.5);
}

// --- Survivors ----------------------------------------------------------------------------------

// Revenue Procedure 2011-12: 7.65 % of up to 6,070 for a person of 25 to 64 without children.
TEST(Survivor, HasTheEarnedIncomeCreditOfOwnAge) {
    for (const int profile : {Profile::ClientDeath, Profile::Retirement}) {
        ComputedPlan plan(
            "13|Tax\n|13|Filing Status for 2009|J\n|24|Client's Date of Birth|1/1/1930\n"
            "|24|Spouse's Date of Birth|1/1/1970\n|24|Client Life Expectancy|80\n"
            "83|Salary\n|83|Wages in 2009|6000\n",
            2009);
        plan.Results.SelectAlternative(profile);  // he dies in 2010
        EXPECT_EQ(plan.At(Line::TaxFilingStatus, 3), 0);
        EXPECT_NEAR(plan.At(Line::EarnedIncomeCredit, 3), 459, 5) << ProfileName(profile);
    }
}

// --- Disability ---------------------------------------------------------------------------------

TEST(DisabilityPolicy, PaysLessWhileSocialSecurityPays) {
    const std::string salary = "76|Salary\n|76|Wages in 2017|90000\n" + Benefits;
    const std::string policy =
        "72|Policy\n|72|Yearly Benefit in 2017|50000\n"
        "|169|Premium in 2017|900\n|300|Owner (Code)|8\n";
    struct Case {
        const char* Name;
        std::string Policies;
        double Paid;
    };
    for (const auto& [name, policies, paid] :
         {Case{"one policy", policy, 38000},
          Case{"paid in full", policy + "|300|How the Benefit Is Taxed|2\n", 50000},
          Case{"two policies, up to the pay", policy + policy, 78000}}) {
        ComputedPlan plan(Couple + salary + policies);
        plan.Results.SelectAlternative(Profile::ClientDisability);  // from 2018 on
        EXPECT_THAT(plan.Years(Line::CashReceived, 1, 3), ElementsAre(0, paid, paid)) << name;
    }
}

// --- Passes -------------------------------------------------------------------------------------

// A state tax that deducts the federal one, which in turn deducts the state tax.
TEST(TaxPasses, SettleTaxesThatDependOnEachOther) {
    ComputedPlan plan(Couple +
                      "|20|State Tax Formula for 2017|100.9U5\n"
                      "76|Salary\n|76|Wages in 2017|250000\n130|Taxes\n"
                      "|130|Tax in 2017|20000\n");
    for (int year = 1; year <= 10; ++year) {
        EXPECT_GT(plan.At(Line::StateTaxPaid, year), 1000);
        EXPECT_NEAR(plan.At(Line::StateTaxPaid, year), plan.At(Line::StateAndLocalIncomeTax, year),
                    2);
    }
}

// Hawaii deducts its own tax. In whole dollars this one goes back and forth between two neighbours.
TEST(TaxPasses, TakeADollarMoreOrLessForSettled) {
    ComputedPlan plan(
        "13|Tax\n|13|Filing Status for 2017|J\n|14|Exemptions for 2017|2\n"
        "|19|State Tax Code for 2017|411\n76|Salary\n|76|Wages in 2017|76100\n"
        "130|Taxes\n|130|Tax in 2017|20000\n");
    EXPECT_NEAR(plan.At(Line::StateTaxPaid, 1), plan.At(Line::StateAndLocalIncomeTax, 1), 1);
    EXPECT_FALSE(plan.Disk.FileExists(plan.Log.FilePath()) &&
                 plan.Disk.Read(plan.Log.FilePath()).find("settle") != std::string::npos);
}

// The top rates of 1993 added tax that could be paid in three yearly parts. Plans of that time say
// so with a value that no form offers any more.
TEST(TaxPasses, LetTheIncreaseOf1993BePaidInParts) {
    ComputedPlan plan(
        "13|Tax\n|13|Filing Status for 1993|S\n|17|Federal Tax Paid in 1993|100\n"
        "76|Salary\n|76|Wages in 1993|400000\n",
        1993);
    const double tax = plan.At(Line::FederalIncomeTax, 1);
    EXPECT_EQ(plan.At(Line::FederalTaxPaid, 1), tax);

    const int shares = plan.Household.SetDirectory(Line::FederalTaxPaidInYearPercent).First;
    plan.Household.SetSetLineValue(shares, 0, 1);
    plan.Results.Recalculate();
    EXPECT_EQ(plan.At(Line::FederalIncomeTax, 1), tax);
    const double later = tax - plan.At(Line::FederalTaxPaid, 1);
    EXPECT_GT(later, 10000);
    EXPECT_NEAR(plan.At(Line::FederalTaxDue, 1), later, 1);
    for (int year = 2; year <= 4; ++year) {
        EXPECT_NEAR(plan.At(Line::PastFederalTaxPaid, year), later / 3, 1);
    }
    EXPECT_EQ(plan.At(Line::PastFederalTaxPaid, 5), 0);
}

// --- Totals -------------------------------------------------------------------------------------

TEST(YearTotals, SortAssetsByCategory) {
    ComputedPlan plan(Couple +
                      "25|Cash\n|25|Cash at Start of Plan|700\n"
                      "26|Savings\n|26|Balance at Start of Plan|1000.40\n"
                      "32|Bonds\n|32|Value at Start of Plan|2000\n"
                      "45|Home\n|45|Value at Start of Plan|300000\n"
                      "47|Boat\n|47|Value at Start of Plan|9000\n"
                      "|300|Asset Category (Code)|20\n");
    EXPECT_EQ(plan.At(Line::CashAndEquivalents, 0), 1700);
    EXPECT_EQ(plan.At(Line::FixedIncomeTaxFree, 0), 2000);
    EXPECT_EQ(plan.At(Line::PersonalAssets, 0), 300000);
    EXPECT_EQ(plan.At(Line::NonSalableAssets, 0), 9000);
    EXPECT_EQ(plan.At(Line::NetWorth, 0), 312700);
}

TEST(YearTotals, AddUpPropertyAndBusinesses) {
    ComputedPlan plan(Couple +
                      "40|Cottage\n|40|Value at End of 2017|250000\n"
                      "|67|Amount of the Loan|100000\n|67|Term: Whole Years|30\n"
                      "|67|Interest Rate|5\n|67|Year of First Payment|2017\n"
                      "|273|Income or Loss(-) in 2017|9000\n|275|Expenses in 2017|1000\n"
                      "41|Shop\n|41|Value at End of 2017|50000\n"
                      "62|Practice\n|66|Owed at End of 2017|30000\n");
    EXPECT_EQ(plan.At(Line::PropertyValue, 1), 250000 + 50000);
    EXPECT_EQ(plan.At(Line::PropertyDebt, 1), plan.At(Line::BusinessLoanBalance, 1));
    EXPECT_GT(plan.At(Line::PropertyDebt, 1), 90000);
    EXPECT_EQ(plan.At(Line::BusinessInterestDebt, 1), 30000);
    EXPECT_EQ(plan.At(Line::TotalLiabilities, 1), plan.At(Line::PropertyDebt, 1) + 30000);
}

}  // namespace
}  // namespace zintra
