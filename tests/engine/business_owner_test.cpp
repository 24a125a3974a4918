// The taxes of a business owner in California, worked out by hand, and the sale of what he owns.
#include <gtest/gtest.h>

#include "tests/engine/computed_plan.h"
#include "tests/reports/printed_report.h"

namespace zintra {
namespace {

class BusinessOwner : public testing::Test, protected TestStation {
  protected:
    BusinessOwner() {
        EnterHousehold(Household, ReadTestFile("households/business-owner.tsv"));
        Results.Recalculate();
    }
    double In(int calendarYear, int line) {
        return Household.GetLineValue(line, calendarYear - Household.FirstPlanYear() + 1);
    }

    Plan Household{*this};
    Computation Results{Household};
};

TEST_F(BusinessOwner, PaysTheTaxesOf2017) {
    // Schedule SE: 260,000 from the business and 10,000 from the partnership, times 92.35 %; 12.4 %
    // of 127,200 and 2.9 % of it all.
    EXPECT_EQ(In(2017, Line::SelfEmploymentTax), 23004);
    // Form 8582: 14,000 of the S corporation and 7,281 of the rental have to wait.
    EXPECT_EQ(In(2017, Line::PassiveLossCarryover), 21281);
    // 270,000 + 85,000 earned, 18,000 partnership, 5,100 interest, 4,882 dividends, less 11,502
    // half of the tax, 33,717 Keogh (15 % of what is left of 258,498), 5,100 401(k), 18,000
    // alimony.
    EXPECT_EQ(In(2017, Line::AdjustedGrossIncome), 314663);
    // Less 66,354 itemized and 15,876 exemptions, both a little lowered above 313,800. 29,752.50
    // and 28 % above 153,100, dividends 15 %.
    EXPECT_NEAR(In(2017, Line::TaxableIncome), 232433, 0.5);
    EXPECT_EQ(In(2017, Line::FederalTaxLessForeignCredit), 51331);
    // Form 6251: 279,381 less an exemption of 54,880; 58,470 in all.
    EXPECT_EQ(In(2017, Line::AlternativeMinimumTax), 7139);
    // Forms 8959 and 8960: 0.9 % of 84,345 and 3.8 % of 4,285.
    EXPECT_NEAR(In(2017, Line::Surtaxes), 922, 0.5);
    EXPECT_NEAR(In(2017, Line::FederalIncomeTax), 51331 + 7139 + 922 + 23004, 0.5);
    // Form 540: 19,532 on 266,881, less credits of 934.
    EXPECT_EQ(In(2017, Line::StateIncomeTax), 18598);
}

TEST_F(BusinessOwner, SellsBusinessAndRentalOnce) {
    EXPECT_EQ(In(2027, Line::ProprietorshipValue), 0);
    EXPECT_EQ(In(2027, Line::NetCapitalGain), 1000000);
    EXPECT_EQ(In(2027, Line::CashReceived) - In(2026, Line::CashReceived), 1200000);
    EXPECT_EQ(In(2028, Line::CashReceived), In(2026, Line::CashReceived));

    // 600,000 for what cost 320,000, and the depreciation of 220,112 comes back.
    EXPECT_EQ(In(2030, Line::NetCapitalGain), 500112);
    EXPECT_EQ(In(2030, Line::PropertyCashReceived) - In(2029, Line::PropertyCashReceived), 600000);
    EXPECT_GT(In(2029, Line::PassiveLossCarryover), 0);
    EXPECT_EQ(In(2030, Line::PassiveLossCarryover), 0);
    EXPECT_EQ(In(2030, Line::BusinessLoanBalance) + In(2030, Line::RentalHomeValue), 0);
}

// The cash that a company pays and the dividends that are taxed are two entries of one income.
TEST(OwnCompany, PaysItsDividendsOnce) {
    ComputedPlan plan("59|Mill\n|150|Received in 2017|10000\n|98|Dividends in 2017|10000\n");
    EXPECT_EQ(plan.Household.GetLineValue(Line::AdjustedGrossIncome, 1), 10000);
    EXPECT_EQ(plan.Household.GetLineValue(Line::GrossRealIncome, 1), 10000);
}

}  // namespace
}  // namespace zintra
