#include "tax/passive_losses.h"

#include <gtest/gtest.h>

#include "tests/tax/return_fixture.h"

namespace zintra {
namespace {

using enum FilingStatus;

// Form 8582 worked by hand; rentals have active participation.
TEST(PassiveLosses, AreLimitedToGainsAndTheRentalAllowance) {
    const struct {
        FilingStatus Status;
        double Income;
        PassiveFlow Rental, Other;
        double AllowedForRentals, HeldBack;
    } cases[] = {
        {Joint, 90000, {0, 31000}, {}, 25000, 6000},
        {Joint, 120000, {0, 31000}, {}, 15000, 16000},
        {Joint, 150000, {0, 31000}, {}, 0, 31000},
        {MarriedSeparate, 60000, {0, 31000}, {}, 7500, 23500},
        {Joint, 90000, {0, 10000}, {0, 8000}, 10000, 8000},
        {Joint, 90000, {0, 10000}, {6000, 0}, 4000, 0},
        {Joint, 146000, {0, 10000}, {6000, 0}, 2000, 2000},
        {Joint, 90000, {12000, 0}, {0, 20000}, 0, 8000},
        {Joint, 90000, {12000, 5000}, {0, 0}, 0, 0},
    };
    for (const auto& c : cases) {
        PassiveActivityTotals totals;
        totals.Rental = c.Rental;
        totals.Other = c.Other;
        const PassiveLossLimit limit = LimitPassiveLosses(totals, c.Income, 2017, c.Status);
        EXPECT_EQ(limit.Rental, c.AllowedForRentals) << c.Income;
        EXPECT_EQ(limit.HeldBack, c.HeldBack) << c.Income;
    }
}

TEST(PassiveLosses, CreditsMayUseWhatIsLeftOfTheAllowance) {
    PassiveActivityTotals totals;
    totals.Rental.Losses = 5000;
    const PassiveAllowance left = LimitPassiveLosses(totals, 120000, 2017, Joint).Left;
    EXPECT_EQ(left.Rental, 10000);
    EXPECT_EQ(left.EarlyHousing, 20000);
    EXPECT_EQ(left.Housing, 20000);
    EXPECT_EQ(LimitPassiveLosses(totals, 230000, 2017, Joint).Left.EarlyHousing, 10000);
}

TEST(PassiveLosses, OldActivitiesWerePhasedIn) {
    PassiveActivityTotals totals;
    totals.Other.Losses = 10000;
    totals.EarlyOther.Losses = 4000;
    EXPECT_EQ(LimitPassiveLosses(totals, 90000, 1987, Joint).HeldBack, 7400);
    EXPECT_EQ(LimitPassiveLosses(totals, 90000, 1990, Joint).HeldBack, 9600);
    EXPECT_EQ(LimitPassiveLosses(totals, 90000, 1991, Joint).HeldBack, 10000);
}

// A rental loses 40,000, is held back in part, and earns 30,000 in the next year: over both years
// the income has changed by what the activity brought in, less what is still held back.
TEST(PassiveLosses, ChangeIncomeByTheChangeOfWhatIsHeldBack) {
    ReturnFixture home;
    PassiveActivityTotals totals;
    totals.Rental.Losses = 40000;
    YearValues first = home.Year(2017, Joint, {{Line::AdjustedGrossIncome, 80000}});
    LimitPassiveLosses(first, totals);  // modified income 120,000
    EXPECT_EQ(first[Line::AdjustedGrossIncome], 80000 + 25000);

    std::array<double, LineCount> before{};
    before[Line::PassiveLossCarryover] = 25000;
    totals.Rental = {5000, 0};  // 30,000 less the 25,000 carried in
    YearValues second = home.Year(2018, Joint, {{Line::AdjustedGrossIncome, 150000}});
    second.Before = before;
    LimitPassiveLosses(second, totals);
    EXPECT_EQ(second[Line::AdjustedGrossIncome], 150000 - 25000);
}

// 1989: the phased-in loss of 2,000 lowers the investment income from 3,000 to 1,000; 20 % of the
// excess of 9,000 is still allowed.
TEST(PassiveLosses, LowerTheInvestmentIncomeDuringThePhaseIn) {
    ReturnFixture home;
    PassiveActivityTotals totals;
    totals.Other.Losses = 10000;
    YearValues year = home.Year(1989, Joint,
                                {{Line::AdjustedGrossIncome, 100000},
                                 {Line::PassiveLossAllowedPhaseIn, 2000},
                                 {Line::InvestmentInterestExpense, 10000},
                                 {Line::InvestmentExpenses, 5000},
                                 {Line::InvestmentInterestAllowed, 3000},
                                 {Line::InvestmentInterestDisallowedE, 2800}});
    LimitInvestmentInterestAgain(year, home.Data, totals);
    EXPECT_EQ(year[Line::InvestmentInterestDisallowed], 7200);
    EXPECT_EQ(year[Line::InvestmentInterestDisallowedE], 3600);
    EXPECT_EQ(year[Line::InvestmentInterestDisallowedA], 3600);
    EXPECT_EQ(year[Line::AdjustedGrossIncome], 100800);
    EXPECT_EQ(home.Data.GetLineValue(Line::InvestmentInterestCarryoverE, 2), 3600);
}

}  // namespace
}  // namespace zintra
