#include "tax/ira_deduction.h"

#include <gtest/gtest.h>

#include "entry/household_text.h"
#include "tests/tax/return_fixture.h"

namespace zintra {
namespace {

using enum FilingStatus;

// Publication 590, tables of each year: where the ranges of income begin.
TEST(IraPhaseOut, BeginsWherePublished) {
    const struct {
        int Year;
        double Single, Joint, SpouseCovered, RothSingle;
    } cases[] = {
        {1998, 30000, 50000, 150000, 95000},  {2005, 50000, 70000, 150000, 95000},
        {2007, 52000, 83000, 156000, 99000},  {2008, 53000, 85000, 159000, 101000},
        {2009, 55000, 89000, 166000, 105000}, {2010, 56000, 89000, 167000, 105000},
        {2011, 56000, 90000, 169000, 107000}, {2012, 58000, 92000, 173000, 110000},
        {2013, 59000, 95000, 178000, 112000}, {2014, 60000, 96000, 181000, 114000},
        {2015, 61000, 98000, 183000, 116000}, {2016, 61000, 98000, 184000, 117000},
        {2017, 62000, 99000, 186000, 118000},
    };
    ReturnFixture home;
    const Plan& plan = home.Data;
    for (const auto& c : cases) {
        EXPECT_EQ(IraDeductionPhaseOut(plan, c.Year, Single).From, c.Single) << c.Year;
        EXPECT_EQ(IraDeductionPhaseOut(plan, c.Year, Joint).From, c.Joint) << c.Year;
        EXPECT_EQ(IraDeductionPhaseOut(plan, c.Year, QualifyingWidow).From, c.Joint) << c.Year;
        EXPECT_EQ(SpousalIraPhaseOut(plan, c.Year, Joint).From, c.SpouseCovered) << c.Year;
        EXPECT_EQ(RothIraPhaseOut(plan, c.Year, Joint).From, c.SpouseCovered) << c.Year;
        EXPECT_EQ(RothIraPhaseOut(plan, c.Year, HeadOfHousehold).From, c.RothSingle) << c.Year;
        EXPECT_EQ(RothIraPhaseOut(plan, c.Year, MarriedSeparate).From, 0) << c.Year;
    }
    EXPECT_EQ(IraDeductionPhaseOut(plan, 2006, Joint).Range, 10000);
    EXPECT_EQ(IraDeductionPhaseOut(plan, 2007, Joint).Range, 20000);
}

// Publication 590 of each year.
TEST(IraContributionLimits, AreThePublishedOnes) {
    constexpr struct {
        int First, Last;
        double Limit, CatchUp;
    } cases[] = {{2001, 2001, 2000, 0},    {2002, 2004, 3000, 500},  {2005, 2005, 4000, 500},
                 {2006, 2007, 4000, 1000}, {2008, 2012, 5000, 1000}, {2013, 2017, 5500, 1000}};
    ReturnFixture home;
    const auto expect = [&](int year, double limit, double catchUp) {
        const IraContributionLimit of = IraContributionLimitOf(home.Data, year);
        EXPECT_EQ(of.Limit, limit) << year;
        EXPECT_EQ(of.CatchUp, catchUp) << year;
    };
    for (const auto& c : cases) {
        for (int year = c.First; year <= c.Last; ++year) expect(year, c.Limit, c.CatchUp);
    }

    // Prices rise by 3 percent a year from 2017 on.
    EnterHousehold(home.Data, "plan\t2017\t30\n13\tTax\n\t16\tInflation Rate for 2017\t3\n");
    expect(2020, 6000, 1000);
    expect(2027, 7500, 1000);
    expect(2037, 10000, 1000);

    home.Station.Options.SetupNumbers[57] = 1;
    expect(2012, 5000, 1000);
    expect(2013, 2000, 0);
}

// Worksheets 1-2 and 2-2 of Publication 590.
TEST(IraPhaseOut, RoundsTheReducedLimit) {
    EXPECT_EQ(PhasedOutIraLimit(5500, 109000, {99000, 20000}), 2750);
    EXPECT_EQ(PhasedOutIraLimit(5500, 113000, {112000, 15000}), 5140);
    EXPECT_EQ(PhasedOutIraLimit(5000, 176160, {173000, 10000}), 3420);
    EXPECT_EQ(PhasedOutIraLimit(5500, 118999, {99000, 20000}), 200);
    EXPECT_EQ(PhasedOutIraLimit(5500, 119000, {99000, 20000}), 0);
    EXPECT_EQ(PhasedOutIraLimit(5500, 99000, {99000, 20000}), 5500);
}

TEST(IraPhaseOut, OfEducationIras) {
    ReturnFixture home;
    const struct {
        int Year;
        FilingStatus Status;
        double Limit, From;
    } cases[] = {{1997, Joint, 0, 0},
                 {2001, Joint, 500, 150000},
                 {2002, Joint, 2000, 190000},
                 {2017, MarriedSeparate, 2000, 95000},
                 {2017, Joint, 2000, 190000}};
    for (const auto& c : cases) {
        const EducationIraLimit limit = EducationIraLimitOf(home.Data, c.Year, c.Status);
        EXPECT_EQ(limit.Limit, c.Limit) << c.Year;
        EXPECT_EQ(limit.Range.From, c.From) << c.Year;
    }
    home.Station.Options.SetupNumbers[53] = 1;
    EXPECT_EQ(EducationIraLimitOf(home.Data, 2017, Joint).Limit, 500);
    EXPECT_EQ(EducationIraLimitOf(home.Data, 2012, Joint).Limit, 2000);
}

class IraContributions : public testing::Test {
  protected:
    void SetUp() override { Earn(90000); }
    void Earn(double wages) { Home.Data.SetLineValue(Line::ClientWages, 1, wages); }

    // The deductible and the other part of each account, in a year with a limit of 5,500.
    struct Account {
        int Kind;
        Person Owner;
        double Amount, Deductible, Other;
    };
    void Expect(FilingStatus status, double income, std::vector<Account> accounts) {
        std::vector<IraContribution> contributions;
        for (const Account& account : accounts) {
            contributions.push_back({account.Kind, account.Owner, account.Amount});
        }
        YearValues year = Home.Year(2017, status, {{Line::AdjustedGrossIncome, income}});
        DeductIraContributions(year, Home.Data, 0, 5500, 1000, contributions);
        double deducted = 0;
        for (std::size_t i = 0; i < accounts.size(); ++i) {
            EXPECT_EQ(contributions[i].Deductible, accounts[i].Deductible) << "account " << i;
            EXPECT_EQ(contributions[i].Other, accounts[i].Other) << "account " << i;
            deducted += accounts[i].Deductible;
        }
        EXPECT_EQ(year[Line::AdjustedGrossIncome], income - deducted);
    }
    ReturnFixture Home;
};

TEST_F(IraContributions, AreDividedByTheLimitsOfTheirOwner) {
    constexpr Person Client = Person::Client;
    constexpr Person Spouse = Person::Spouse;
    Home.Born(1980, 1960);
    // Without another plan income doesn't matter; two accounts share the limit.
    Expect(Single, 500000, {{0, Client, 5000, 5000, 0}, {0, Client, 5000, 500, 0}});
    // Covered by a plan: half of the limit; the rest only where the planner wants it.
    Expect(Single, 67000, {{1, Client, 5500, 2750, 0}});
    Expect(Single, 67000, {{2, Client, 5500, 2750, 2750}});
    // An account for a spouse needs a joint return, unless nobody is covered.
    Expect(Single, 50000, {{4, Client, 5500, 0, 0}});
    Expect(MarriedSeparate, 5000, {{5, Client, 5500, 0, 5500}});
    Expect(Single, 50000, {{3, Client, 5500, 5500, 0}});
    Expect(Joint, 50000, {{4, Client, 5500, 5500, 0}});
    // Only the spouse is covered. The spouse is 57 and may pay in 1,000 more.
    Expect(Joint, 191000, {{7, Client, 5500, 2750, 0}, {11, Spouse, 6500, 0, 0}});
    Expect(Joint, 80000, {{7, Client, 5500, 5500, 0}, {11, Spouse, 6500, 6500, 0}});
    // A Roth account takes what the others leave, wherever it stands in the list.
    Expect(Single, 80000, {{6, Client, 5500, 0, 3500}, {0, Client, 2000, 2000, 0}});
    Expect(Joint, 191000, {{6, Client, 5500, 0, 2750}, {36, Spouse, 6500, 0, 3250}});
    // Education accounts don't count against the limit.
    Expect(Joint, 205000, {{9, Client, 2000, 0, 1000}, {9, Client, 800, 0, 800}});
}

// Publication 590: no more than the couple earns, whoever owns the accounts.
TEST_F(IraContributions, StayWithinWhatIsEarned) {
    Home.Born(1980, 1980);
    Earn(4000);
    Expect(Joint, 50000, {{6, Person::Spouse, 4000, 0, 1000}, {0, Person::Client, 3000, 3000, 0}});
}

// A person of 57 could pay in 6,500, but wants to only in the last case.
TEST_F(IraContributions, TakeTheFurtherAmountOnlyWhereItIsWanted) {
    constexpr Person Client = Person::Client;
    Home.Born(1960, 1960);
    Expect(Single, 50000, {{0, Client, 5500, 5500, 0}, {0, Client, 5500, 0, 0}});
    Expect(Single, 50000, {{0, Client, 5500, 5500, 0}, {6, Client, 5500, 0, 0}});
    Expect(Single, 50000, {{0, Client, 5500, 5500, 0}, {10, Client, 6500, 1000, 0}});
}

TEST_F(IraContributions, ConversionsDontCountForRothLimits) {
    Home.Born(1980, 1980);
    Home.Set(3, Line::Ira, Line::OtherIncomeNoncash, 1, 60000);
    Expect(Single, 150000, {{6, Person::Client, 5500, 0, 5500}});
}

}  // namespace
}  // namespace zintra
