#include "tax/surtaxes.h"

#include <gtest/gtest.h>

#include "tests/tax/household.h"

namespace zintra {
namespace {

TEST(Surtaxes, NetInvestmentIncomeTaxOfForm8960) {
    const struct {
        FilingStatus Status;
        double Investments;
        double Income;
        double Base;
    } cases[] = {
        {FilingStatus::Joint, 40000, 270000, 20000},  // income above 250,000 is less
        {FilingStatus::Joint, 15000, 400000, 15000},  // investment income is less
        {FilingStatus::Joint, 15000, 250000, 0},
        {FilingStatus::Joint, -5000, 400000, 0},
        {FilingStatus::Single, 50000, 230000, 30000},
        {FilingStatus::HeadOfHousehold, 50000, 230000, 30000},
        {FilingStatus::MarriedSeparate, 50000, 135000, 10000},
        {FilingStatus::QualifyingWidow, 50000, 260000, 10000},
    };
    for (const auto& c : cases) {
        const SurtaxOnInvestments tax = NetInvestmentIncomeTax(c.Investments, c.Income, c.Status);
        EXPECT_EQ(tax.Base, c.Base) << FilingStatusLetter(c.Status) << c.Income;
        EXPECT_NEAR(tax.Tax, c.Base * 0.038, 0.005);
    }
}

TEST(Surtaxes, AdditionalMedicareTaxOfForm8959) {
    EXPECT_EQ(AdditionalMedicareTax(250000, FilingStatus::Joint), 0);
    EXPECT_NEAR(AdditionalMedicareTax(260000, FilingStatus::Joint), 90, 0.005);
    EXPECT_NEAR(AdditionalMedicareTax(135000, FilingStatus::MarriedSeparate), 90, 0.005);
    // A surviving spouse has the threshold of single persons here.
    EXPECT_NEAR(AdditionalMedicareTax(260000, FilingStatus::QualifyingWidow), 540, 0.005);
}

TEST(Surtaxes, InvestmentIncomeCountsPassiveActivitiesAndAnnuities) {
    Household home;
    home.Add(Line::NetInvestmentIncomeNoncash, Line::Business, 1, 10000);
    home.SetActivity(1, 4);  // passive
    home.Add(Line::NetInvestmentIncomeNoncash, Line::Business, 2, 70000);
    home.SetActivity(2, 1);  // an active business
    home.Add(Line::OtherIncomeNoncash, Line::Annuities, 3, 6000);
    home.Add(Line::OtherIncomeNoncash, Line::Business, 8, -1000);  // an investment on its line
    home.SetActivity(8, 2);
    home.Add(Line::OtherIncomeCash, Line::Business, 4, -9000);  // held back
    home.SetActivity(4, 3);
    // The usual kinds: a partnership is passive, other income isn't from an investment.
    home.Add(Line::LimitedPartnershipIncomeNoncash, Line::LimitedPartnershipIncomeNoncash, 5, 600);
    home.Add(Line::OtherIncomeCash, Line::OtherIncomeCash, 6, 40000);
    home.Add(Line::NetInvestmentIncomeNoncash, Line::Business, 7, 400);
    home.SetActivity(7, 2);  // an investment

    YearValues year;
    year[Line::TaxableInterestAndDividends] = 20000;
    year[Line::NetCapitalGain] = 30000;
    year[Line::Royalties] = 1000;
    year[Line::PassiveLossCarryover] = 9000;
    EXPECT_EQ(NetInvestmentIncome(year, home.Data), 67000);

    // A loss of an investment lowers other income in the year in which it is sold.
    home.Add(Line::NetInvestmentIncomeNoncash, Line::Business, 9, -35000);
    home.SetActivity(9, 2);
    EXPECT_EQ(NetInvestmentIncome(year, home.Data), 67000 - 400);
    home.Add(Line::SaleOfAssets, Line::Business, 9, 60000);
    EXPECT_EQ(NetInvestmentIncome(year, home.Data), 67000 - 35000);
    home.Add(Line::NetInvestmentIncomeNoncash, Line::Business, 10, 35000);
    home.SetActivity(10, 2);

    // Losses of earlier years offset the income, and those that a sale sets free other income too.
    std::array<double, LineCount> before{};
    before[Line::PassiveLossCarryover] = 15000;
    year.Before = before;
    EXPECT_EQ(NetInvestmentIncome(year, home.Data), 67000 - 15000);
    year.Before = {};

    // Who works in a business owes nothing on its gain, as far as there is a gain after losses.
    home.Add(Line::LongTermGain, Line::SCorporation, 11, 12000);
    year[Line::LongTermGain] = 12000;
    EXPECT_EQ(NetInvestmentIncome(year, home.Data), 67000);
    home.SetActivity(11, 1);
    EXPECT_EQ(NetInvestmentIncome(year, home.Data), 67000 - 12000);
    home.SetActivity(11, 0);
    home.Add(Line::GuaranteedPayments, Line::SCorporation, 11, 9000);
    EXPECT_EQ(NetInvestmentIncome(year, home.Data), 67000 - 12000);
    year[Line::LongTermGain] = 0;

    // With itemized deductions a third of the state tax and the investment interest come off.
    year[Line::AllowedDeductions] = 30000;
    year[Line::StandardDeduction] = 12000;
    year[Line::InvestmentInterestCash] = 4000;
    year[Line::InvestmentInterestDisallowedA] = 1000;
    year[Line::StateAndLocalIncomeTax] = 9000;
    year[Line::StateTaxCode] = 131;
    year[Line::StateTax4] = 201000;
    EXPECT_NEAR(NetInvestmentIncome(year, home.Data), 67000 - 3000 - 3000, 0.005);
    year[Line::StateTaxCode] = 0;
    EXPECT_NEAR(NetInvestmentIncome(year, home.Data), 67000 - 3000, 0.005);
}

}  // namespace
}  // namespace zintra
