#include "tax/agi.h"

#include <gtest/gtest.h>

#include "tests/tax/return_fixture.h"

namespace zintra {
namespace {

using enum FilingStatus;

class AdjustedGrossIncome : public testing::Test {
  protected:
    AgiResults Compute(YearValues& year) {
        return ComputeAGI(year, Home.Run,
                          {.PayrollTaxes = Table,
                           .Passive = Passive,
                           .OtherRetirementContributions = Contributions,
                           .IraLimit = 5500,
                           .IraCatchUp = 1000,
                           .IraContributions = Accounts});
    }
    ReturnFixture Home;
    PayrollTaxTable Table{Home.Station.Disk.ReadProgramFile("KTTXTB91.QVN")};
    PassiveActivityTotals Passive;
    double Contributions = 0;
    std::vector<IraContribution> Accounts;
};

// Every amount that a return of 2017 may hold, added up by hand as a report lists them.
TEST_F(AdjustedGrossIncome, AddsUp) {
    Home.Born(1952, 1955);
    std::array<double, LineCount> before{};
    before[Line::ShortTermLossCarryover] = 9000;
    before[Line::PassiveLossCarryover] = 4000;
    YearValues year = Home.Year(2017, Joint,
                                {{Line::ClientWages, 50000},
                                 {Line::SpouseBusinessIncome, 20000},
                                 {Line::SpouseDeferredPay, 3000},
                                 {Line::ClientPensionIncome, 8000},
                                 {Line::TaxableInterestCash, 1000},
                                 {Line::StateTaxFreeInterestNoncash, 200},
                                 {Line::FederalTaxFreeInterestCash, 5000},
                                 {Line::QualifiedDividendsCash, 700},
                                 {Line::NonqualifiedDividendsNoncash, 100},
                                 {Line::Royalties, 400},
                                 {Line::LimitedPartnershipIncomeNoncash, -6000},
                                 {Line::OtherIncomeCash, 900},
                                 {Line::LongTermGain, 4000},
                                 {Line::InvestmentInterestCarryoverE, 600},
                                 {Line::InvestmentInterestDisallowedE, 150},
                                 {Line::OtherAgiDeduction, 50},
                                 {Line::AlimonyPaid, 1200},
                                 {Line::MovingExpense, 800},
                                 {Line::SocialSecurityBenefits, 10000},
                                 {Line::SocialSecurityBenefitClient, 10000}});
    year.Before = before;
    Passive.Other.Losses = 10000;
    Contributions = 2500;
    Accounts = {{10, Person::Client, 6500}};
    Home.Data.SetLineValue(Line::ClientWages, year.YearIndex, 50000);  // enough for the account
    Compute(year);

    constexpr double Earned = 50000 + 20000 + 3000 + 8000;
    constexpr double Investments = 1000 + 200 + 700 + 100 + 400 - 6000 + 900;
    constexpr double LossAllowed = -3000;  // 4,000 less 9,000 carried in
    constexpr double PassiveHeldBack = 10000 - 4000;
    constexpr double InterestHeldBack = 150 - 600;
    constexpr double HalfSelfEmploymentTax = 1413;
    constexpr double Adjustments = 2500 + 6500 + 50 + 1200 + 800 + HalfSelfEmploymentTax;
    constexpr double TaxedBenefits = 8500;
    EXPECT_EQ(year[Line::AdjustedGrossIncome], Earned + Investments + LossAllowed +
                                                   PassiveHeldBack + InterestHeldBack -
                                                   Adjustments + TaxedBenefits);
    EXPECT_EQ(year[Line::CapitalLossCarryover], 2000);
    EXPECT_EQ(year[Line::ShortTermLossCarryover], 2000);
    EXPECT_EQ(year[Line::EarnedIncome], Earned - 2500 - 6500 - 800);
    EXPECT_EQ(year[Line::InterestIncome], 6200);
    EXPECT_EQ(year[Line::QualifiedDividends], 700);
    EXPECT_EQ(year[Line::NonqualifiedDividends], 100);
}

// Cash management may call for another run of the year, which starts from the lines of the first.
TEST_F(AdjustedGrossIncome, IsTheSameWhenAYearIsRunAgain) {
    constexpr int Fund = Line::StocksMutualFunds;
    Home.Set(1, Fund, Line::StateTaxFreeInterestCash, 1, 1000);
    Home.Set(1, Fund, Line::FundOtherDividends, 0, 10);
    Home.Set(2, Fund, Line::StateTaxFreeInterestNoncash, 1, 300);
    Home.Set(2, Fund, Line::FundOtherDividends, 0, 3);
    Home.Set(3, Line::BankAccounts, Line::StateTaxFreeInterestCash, 1, 50);
    constexpr int Loan = Line::AmortizedLoans;
    Home.Set(4, Loan, Line::Characteristics, 7, 9);
    Home.Set(4, Loan, Line::PersonalInterestExpense, 1, 800);

    YearValues year = Home.Year(2017, Single, {{Line::ClientWages, 40000}});
    for (int run = 1; run <= 2; ++run) {
        const AgiResults results = Compute(year);
        EXPECT_EQ(year[Line::AdjustedGrossIncome], 40000 + 1350 - 800) << "run " << run;
        EXPECT_EQ(year[Line::InterestIncome], 50);
        EXPECT_EQ(year[Line::QualifiedDividends], 300);
        EXPECT_EQ(year[Line::NonqualifiedDividends], 1000);

        CountAsInterest(year, results.FromObligations);  // as a state sees it
        EXPECT_EQ(year[Line::StateTaxFreeInterestCash], 1050);
        EXPECT_EQ(year[Line::StateTaxFreeInterestNoncash], 300);
        EXPECT_EQ(year[Line::NonqualifiedDividendsCash], 0);
        CountAsDividends(year, results.FromObligations);
    }
}

TEST_F(AdjustedGrossIncome, WithoutAFilingStatusLossesWait) {
    std::array<double, LineCount> before{};
    before[Line::LongTermLossCarryover] = 5000;
    YearValues year = Home.Year(2017, None,
                                {{Line::ClientWages, 10000},
                                 {Line::ShortTermGain, 2000},
                                 {Line::SocialSecurityBenefits, 30000},
                                 {Line::SocialSecurityBenefitClient, 30000}});
    year.Before = before;
    Compute(year);
    EXPECT_EQ(year[Line::AdjustedGrossIncome], 10000);
    EXPECT_EQ(year[Line::LongTermLossCarryover], 5000);
}

// Schedule D of 1986: 60 % of a long-term gain wasn't taxed, and 2 of long-term loss gave 1 of
// deduction.
TEST_F(AdjustedGrossIncome, TaxedPartOfLongTermGainsUntil1986) {
    YearValues gain =
        Home.Year(1986, Single, {{Line::LongTermGain, 10000}, {Line::ShortTermGain, -2000}});
    Compute(gain);
    EXPECT_EQ(gain[Line::CapitalGainDeduction], 4800);
    EXPECT_EQ(gain[Line::AdjustedGrossIncome], 3200);

    YearValues loss =
        Home.Year(1986, Single, {{Line::LongTermGain, -10000}, {Line::ShortTermGain, -1000}});
    Compute(loss);
    EXPECT_EQ(loss[Line::AdjustedGrossIncome], -3000);
    EXPECT_EQ(loss[Line::CapitalLossCarryover], 6000);
}

TEST_F(AdjustedGrossIncome, DividendsCountAsQualifiedFrom2003UnlessSwitchedOff) {
    const std::initializer_list<std::pair<int, double>> dividends{
        {Line::QualifiedDividendsCash, 500}};
    YearValues year = Home.Year(2002, Single, dividends);
    Compute(year);
    EXPECT_EQ(year[Line::QualifiedDividends], 0);
    year = Home.Year(2003, Single, dividends);
    Compute(year);
    EXPECT_EQ(year[Line::QualifiedDividends], 500);
    Home.Station.Options.SetupNumbers[79] = 1;
    Compute(year);
    EXPECT_EQ(year[Line::QualifiedDividends], 0);
    Home.Data.CurrentCase = 1;
    Compute(year);
    EXPECT_EQ(year[Line::QualifiedDividends], 500);
}

TEST_F(AdjustedGrossIncome, AnImplausibleOneIsPointedOutUntilThePlannerHasSeenEnough) {
    YearValues year = Home.Year(2017, Single, {{Line::OtherIncomeCash, 1e9}});
    Compute(year);
    EXPECT_TRUE(Home.Station.Planner.Shown.empty());

    year[Line::OtherIncomeCash] += 1;
    Home.Station.Planner.Answers = {Answer::Yes, Answer::No};
    for (year.Year = 2017; year.Year < 2020; ++year.Year) {
        for (int run = 0; run < 3; ++run) Compute(year);
    }
    ASSERT_EQ(Home.Station.Planner.Shown.size(), 2u);
    EXPECT_EQ(Home.Station.Planner.Shown[0].Text,
              "AGI exceeds 1 Billion dollars in year  2017\r\n"
              "A potential input error has occurred.\r\n"
              "Press Yes to see this in future years, No to suppress this message.");
}

}  // namespace
}  // namespace zintra
