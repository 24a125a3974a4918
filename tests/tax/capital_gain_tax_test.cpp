#include "tax/capital_gain_tax.h"

#include <gtest/gtest.h>

#include "tests/tax/published_schedules.h"

namespace zintra {
namespace {

GainGroups Gains(double rate28, double rate25, double rate20, double fiveYear = 0) {
    return {rate28, rate25, rate20, fiveYear};
}

// Each figure follows the lines of the worksheet that the instructions of the year print. Ordinary
// income below 100,000 is taxed like the middle of its row in the Tax Table.
TEST(CapitalGainTax, FollowsTheWorksheetOfTheYear) {
    const struct {
        const char* Source;
        const std::vector<BracketRecord>& Brackets;
        int Year;
        double Income;
        GainGroups Gains;
        double Dividends;
        double Tax;
    } cases[] = {
        // 50,000 ordinary: 13,354; 30,000 at 28%
        {"1987 Schedule D, maximum rate", kSingle1987, 1987, 80000, Gains(0, 0, 30000), 0, 21754},
        // no maximum rate in these years, although the income reaches the 33% bracket
        {"1989 Tax Rate Schedule X", kSingle1989, 1989, 60000, Gains(0, 0, 20000), 0, 15143.5},
        // 200,000 ordinary: 57,528.50; 100,000 at 28%
        {"1993 Capital Gain Tax Worksheet", kJoint1993, 1993, 300000, Gains(0, 0, 100000), 0,
         85528.5},
        // 60,000 ordinary, which the Tax Table taxes like 60,025: 12,010; 52,000 at 28%
        {"1993 Capital Gain Tax Worksheet", kJoint1993, 1993, 112000, Gains(0, 0, 52000), 0, 26570},
        // 20,000 ordinary: 3,003.75; 5,750 at 10%; 14,250 at 20%
        {"1999 Schedule D part IV", kSingle1999, 1999, 40000, Gains(0, 0, 20000), 0, 6428.75},
        // 35,000 ordinary: 5,253.75; 10,000 of five years at 8%, 200 at 10%, 4,800 at 20%
        {"2001 Schedule D part IV", kJoint2001, 2001, 50000, Gains(0, 0, 5000, 10000), 0, 7033.75},
        // 50,000 ordinary: 6,788.75; 8,100 at 5%; 11,900 at 15%
        {"2004 Qualified Dividends Worksheet", kJoint2004, 2004, 70000, Gains(0, 0, 15000), 5000,
         8978.75},
        // 85,000 ordinary: 13,316.25; 35,000 at 15%
        {"2012 Qualified Dividends Worksheet", kJoint2012, 2012, 120000, Gains(0, 0, 30000), 5000,
         18566.25},
        // 30,000 ordinary: 4,068.75; 5,350 at 0%; 4,650 at 15%
        {"2012 Qualified Dividends Worksheet", kSingle2012, 2012, 40000, Gains(0, 0, 10000), 0,
         4766.25},
        // deductions beyond the ordinary income: 70,700 of the gain at 0%, 9,300 at 15%
        {"2012 gain above the income", kJoint2012, 2012, 80000, Gains(0, 0, 100000), 0, 1395},
        // 90,000 ordinary: 18,667.50; 30,000 at 15%, 20,000 at 25%, 10,000 at 28%
        {"2012 Schedule D Tax Worksheet", kSingle2012, 2012, 150000, Gains(10000, 20000, 30000), 0,
         30967.5},
        // a gain of the 25% group that ends in the 15% bracket is taxed like ordinary income
        {"2012 Schedule D Tax Worksheet", kJoint2012, 2012, 60000, Gains(0, 20000, 0), 0, 8133.75},
        // 28% on collectibles would cost more than the 25% bracket: line 46 takes the smaller tax
        {"2012 Schedule D Tax Worksheet", kSingle2012, 2012, 60000, Gains(10000, 0, 0), 0,
         11036.25},
        // 20,000 ordinary: 2,557.50; 16,250 at 0%, 363,750 at 15%, 100,000 at 20%
        {"2013 Qualified Dividends Worksheet", kSingle2013, 2013, 500000, Gains(0, 0, 480000), 0,
         77120},
        // 300,000 ordinary: 75,313; 150,000 at 15%, 150,000 at 20%
        {"2013 Qualified Dividends Worksheet", kJoint2013, 2013, 600000, Gains(0, 0, 250000), 50000,
         127813},
        // 400,000 ordinary: 108,346; 50,000 each at 15%, 20% and 25%
        {"2013 Schedule D Tax Worksheet", kJoint2013, 2013, 550000, Gains(0, 50000, 100000), 0,
         138346},
    };
    for (const auto& c : cases) {
        const IncomeTaxSchedule schedule(c.Brackets, c.Year);
        EXPECT_NEAR(CapitalGainTax(schedule, c.Income, c.Gains, c.Dividends).Tax, c.Tax, 0.005)
            << c.Source << ", income " << c.Income;
    }
}

TEST(CapitalGainTax, TellsWhatGainsAndDividendsCost) {
    // 2,190 on 15,000 of gain and 5,000 of dividends, see the worksheet of 2004 above.
    const IncomeTaxSchedule schedule(kJoint2004, 2004);
    const CapitalGainTaxResult tax = CapitalGainTax(schedule, 70000, Gains(0, 0, 15000), 5000);
    EXPECT_NEAR(tax.DividendPart, 547.5, 0.005);
    EXPECT_NEAR(tax.GainPart, 1642.5, 0.005);
    EXPECT_EQ(tax.GainAtMaximumRate, 15000);
    EXPECT_NEAR(tax.TableTax, 10981.25, 0.005);  // 70,025 at ordinary rates

    // 1993: only the gain above the 28% bracket has the maximum rate.
    const CapitalGainTaxResult tax1993 =
        CapitalGainTax(IncomeTaxSchedule(kJoint1993, 1993), 100000, Gains(0, 0, 50000), 0);
    EXPECT_EQ(tax1993.GainAtMaximumRate, 10850);
    EXPECT_NEAR(tax1993.GainPart, 3038, 0.005);
}

TEST(CapitalGainTax, BracketIsThatOfTheOrdinaryIncome) {
    const IncomeTaxSchedule schedule(kJoint2012, 2012);
    const CapitalGainTaxResult tax = CapitalGainTax(schedule, 200000, Gains(0, 0, 120000), 0);
    EXPECT_EQ(tax.Bracket, 3);
    EXPECT_EQ(tax.ToPreviousBracket, 80000 - 70700);
    EXPECT_EQ(tax.ToNextBracket, 142700 - 80000);

    const CapitalGainTaxResult onlyGain = CapitalGainTax(schedule, 50000, Gains(0, 0, 50000), 0);
    EXPECT_EQ(onlyGain.Bracket, 0);
    EXPECT_EQ(onlyGain.ToNextBracket, 17400);

    const CapitalGainTaxResult top = CapitalGainTax(schedule, 400000, {}, 0);
    EXPECT_EQ(top.Bracket, 6);
    EXPECT_EQ(top.ToNextBracket, 0);
}

TEST(CapitalGainTax, TaxTableStandsForRowsOfIncomes) {
    // First and last income of a row have one tax; above the table it is exact.
    const IncomeTaxSchedule schedule(kSingle2012, 2012);
    EXPECT_NEAR(TaxByTable(12300, schedule), 1413.75, 0.005);  // the table prints 1,414
    EXPECT_EQ(TaxByTable(12300, schedule), TaxByTable(12349.99, schedule));
    EXPECT_NEAR(TaxByTable(2990, schedule), 298.75, 0.005);
    EXPECT_NEAR(TaxByTable(100001, schedule), 21460.78, 0.005);
    EXPECT_EQ(TaxByTable(-5, schedule), 0);
    // Until 1991 the table ended at 50,000.
    EXPECT_NEAR(TaxByTable(60000, IncomeTaxSchedule(kSingle1989, 1989)), 15143.5, 0.005);
}

TEST(CapitalGains, NetIntoTheGroupsOfScheduleD) {
    const struct {
        const char* What;
        CapitalGains Year;
        GainGroups Groups;
    } cases[] = {
        {"short-term loss takes the 28% gain, then the 25% gain, then the others",
         {.ShortTerm = -10000, .LongTerm = 20000, .Rate28 = 4000, .Rate25 = 5000},
         Gains(0, 0, 19000)},
        {"a carried loss counts against collectibles",
         {.LongTerm = 10000, .Rate28 = 5000, .Carried = {.LongTerm = 3000}},
         Gains(2000, 0, 10000)},
        {"a loss of the year lowers the others first",
         {.LongTerm = -3000, .Rate28 = 4000, .Rate25 = 10000},
         Gains(1000, 10000, 0)},
        {"a loss on collectibles lowers the 25% gain",
         {.LongTerm = 20000, .Rate28 = -7000, .Rate25 = 10000},
         Gains(0, 3000, 20000)},
        {"losses above all gains leave nothing to tax",
         {.ShortTerm = -50000, .LongTerm = 20000, .Rate28 = 4000},
         Gains(0, 0, 0)},
        {"short-term gains aren't taxed at the lower rates",
         {.ShortTerm = 8000, .LongTerm = 5000},
         Gains(0, 0, 5000)},
        {"half of small business stock belongs to the 28% group",
         {.LongTerm = 50000, .SmallBusiness = 40000},
         Gains(40000, 0, 10000)},
        {"gain treated as investment income has no lower rate",
         {.LongTerm = 10000, .TaxedAsOrdinary = 3000},
         Gains(0, 0, 7000)},
        {"five-year gains keep their share of what is left",
         {.LongTerm = -4000, .FiveYear = 10000},
         Gains(0, 0, 0, 6000)},
    };
    for (const auto& c : cases) {
        const GainGroups groups = NetCapitalGain(c.Year);
        EXPECT_EQ(groups.Rate28, c.Groups.Rate28) << c.What;
        EXPECT_EQ(groups.Rate25, c.Groups.Rate25) << c.What;
        EXPECT_EQ(groups.Rate20, c.Groups.Rate20) << c.What;
        EXPECT_EQ(groups.FiveYear, c.Groups.FiveYear) << c.What;
    }
}

}  // namespace
}  // namespace zintra
