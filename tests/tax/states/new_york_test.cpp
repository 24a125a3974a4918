// New York State and New York City income tax, worked out by the tax rate schedules and the tax
// computation worksheets of Form IT-201.
#include <gtest/gtest.h>

#include "tax/states/new_york_city.h"
#include "tax/states/new_york_lines.h"
#include "tax/states/new_york_recapture.h"
#include "tests/tax/states/state_fixture.h"

namespace zintra {
namespace {

using enum FilingStatus;

// Residence codes that go to Return as its third argument. They decide which rules apply: 11 and
// 13 are taxed as residents, 12 only on the New York part. Code 17, used once further down, is a
// nonresident whose percentages for property are read the other way round.
constexpr int kResident = 11;
constexpr int kNonresident = 12;
constexpr int kCityResident = 13;
constexpr int kCityNonresident = 14;

// Joining the two bases lets a test call Set, Return and Compute directly. GoogleTest builds a new
// object for each TEST_F, so entries don't leak between tests. Loops whose cases need different
// entries build their own StateFixture instead, because entries made in Data would still be there
// for the next case.
struct NewYorkTest : testing::Test, StateFixture {};

// One row for each year in which a schedule or the standard deduction changed: wages without other
// deductions. The worksheets round what is taken back to whole dollars.
constexpr FilingStatus kStatuses[] = {Single, Joint, MarriedSeparate, HeadOfHousehold,
                                      QualifyingWidow};
// A row can be checked by hand. Single, 2006, wages of 60,000: less the standard deduction of
// 7,500 leaves 52,500, and 973 + 6.85 % of the 32,500 above 20,000 gives 3,199.25. Joint, the
// deduction is 15,000 and the tax 2,288.50.
constexpr struct {
    int Year;
    double Wages;
    // State tax before credits, in the order of kStatuses, so the position in both arrays matters.
    // From 100,000 of income the worksheets add to the schedule: single, 2009, 130,000 gives 973 +
    // 6.85 % of 102,500 = 7,994.25. The lower rates are worth 1,370 - 973 = 397, of which 30,000 /
    // 50,000 is taken back, 238.20, together 8,232.45.
    double State[5];
    // City tax in the same order of statuses. The school tax credit of city residents isn't in it,
    // since that is taken from the state's tax.
    double City[5];
} kTaxes[] = {
    {1987, 60000, {4364, 3933, 4444.75, 4226, 3933}, {1746.9, 1575.95, 1778.72, 1699.15, 1575.95}},
    {1987, 130000, {10314, 9883, 10394.75, 10176, 9883}, {4125.1, 3929.3, 4157.4, 4073.85, 3929.3}},
    {1988,
     60000,
     {4170.5, 3441.62, 4233.31, 4031.88, 3441.62},
     {1700, 1468.75, 1725.12, 1652.25, 1468.75}},
    {1988,
     320000,
     {25945.5, 25216.62, 26008.31, 25806.88, 25216.62},
     {10537.5, 10280.5, 10563, 10486.25, 10280.5}},
    {1989,
     60000,
     {3893.75, 3259.38, 3992.19, 3690, 3259.38},
     {1666.5, 1435.25, 1708.38, 1618.75, 1435.25}},
    {1989,
     530000,
     {40906.25, 40271.88, 41004.69, 40702.5, 40271.88},
     {17643.5, 17386.5, 17686, 17592.25, 17386.5}},
    {1990,
     60000,
     {3893.75, 3259.38, 3992.19, 3690, 3259.38},
     {1900, 1620.95, 1948.25, 1848.57, 1620.95}},
    {1990,
     2150000,
     {168481.25, 167846.88, 168579.69, 168277.5, 167846.88},
     {83616, 83311.2, 83664.88, 83561.07, 83311.2}},
    {1991,
     60000,
     {3893.75, 3259.38, 3992.19, 3690, 3259.38},
     {2166, 1847.95, 2221.25, 2107.57, 1847.95}},
    {1991,
     130000,
     {9621.5, 9202.38, 9719.94, 9492.75, 9202.38},
     {5283, 4935.2, 5338.88, 5220.07, 4935.2}},
    {1995,
     60000,
     {3764.59, 3155.19, 3855.72, 3509.05, 3155.19},
     {2143.09, 1797.07, 2195.89, 2055.4, 1797.07}},
    {1995,
     320000,
     {23798.81, 23479.88, 23889.94, 23681.11, 23479.88},
     {13728.56, 13352.8, 13782.05, 13634.87, 13352.8}},
    {1996,
     60000,
     {3486.5, 2872.56, 3573.78, 3206.25, 2872.56},
     {2107.88, 1728.87, 2161.79, 1974, 1728.87}},
    {1996,
     530000,
     {37235.25, 36882.56, 37322.53, 37050, 36882.56},
     {23053.44, 22644.25, 23108.05, 22912.95, 22644.25}},
    {1997,
     60000,
     {3199.25, 2425.5, 3267.75, 2827.75, 2425.5},
     {2171.03, 1819.28, 2215.6, 2023.21, 1819.28}},
    {1997,
     2150000,
     {146761.25, 146384.5, 146829.75, 146555.75, 146384.5},
     {95330.69, 94954.43, 95375.26, 95176.89, 94954.43}},
    {1999,
     60000,
     {3199.25, 2425.5, 3267.75, 2827.75, 2425.5},
     {1887.03, 1603.07, 1925.3, 1753.7, 1603.07}},
    {1999,
     130000,
     {8232.45, 7696.9, 8300.95, 7960.55, 7696.9},
     {4566.31, 4257.85, 4604.59, 4427, 4257.85}},
    {2000,
     60000,
     {3199.25, 2425.5, 3267.75, 2827.75, 2425.5},
     {1863.99, 1584.61, 1901.78, 1732.59, 1584.61}},
    {2000,
     320000,
     {21406.25, 21029.5, 21474.75, 21200.75, 21029.5},
     {11689.65, 11385.76, 11727.44, 11552.26, 11385.76}},
    {2001,
     60000,
     {3199.25, 2398.1, 3267.75, 2827.75, 2398.1},
     {1664.87, 1396.25, 1700.79, 1541.97, 1396.25}},
    {2001,
     530000,
     {35791.25, 35387.1, 35859.75, 35585.75, 35387.1},
     {18547.27, 18158.59, 18583.19, 18395.32, 18158.59}},
    {2002,
     60000,
     {3199.25, 2343.3, 3267.75, 2827.75, 2343.3},
     {1797.21, 1483.6, 1833.69, 1670.16, 1483.6}},
    {2002,
     2150000,
     {146761.25, 146302.3, 146829.75, 146555.75, 146302.3},
     {78040.41, 77701.6, 78076.89, 77907.37, 77701.6}},
    {2003,
     60000,
     {3199.25, 2315.9, 3267.75, 2827.75, 2315.9},
     {1797.21, 1469.23, 1833.69, 1670.16, 1469.23}},
    {2003,
     130000,
     {8378.7, 7587.3, 8453.7, 7960.55, 7587.3},
     {4486.26, 3997.41, 4528.76, 4217.77, 3997.41}},
    {2004,
     60000,
     {3199.25, 2315.9, 3267.75, 2827.75, 2315.9},
     {1797.21, 1469.23, 1833.69, 1670.16, 1469.23}},
    {2004,
     320000,
     {23046.88, 22523.25, 23120.62, 22825.62, 22523.25},
     {12401.89, 11747.57, 12443.64, 12121.29, 11747.57}},
    {2005,
     60000,
     {3199.25, 2315.9, 3267.75, 2827.75, 2315.9},
     {1797.21, 1469.23, 1833.69, 1670.16, 1469.23}},
    {2005,
     530000,
     {39332.5, 38785.8, 39409.5, 39101.5, 38785.8},
     {20731.26, 20119.92, 20775.76, 20473.66, 20119.92}},
    {2006,
     60000,
     {3199.25, 2288.5, 3199.25, 2827.75, 2288.5},
     {1797.21, 1454.87, 1797.21, 1670.16, 1454.87}},
    {2006,
     2150000,
     {146761.25, 146247.5, 146761.25, 146555.75, 146247.5},
     {78040.41, 77672.42, 78040.41, 77907.37, 77672.42}},
    {2009,
     60000,
     {3199.25, 2288.5, 3199.25, 2827.75, 2288.5},
     {1797.21, 1454.87, 1797.21, 1670.16, 1454.87}},
    {2009,
     130000,
     {8232.45, 7559.9, 8232.45, 7960.55, 7559.9},
     {4350.81, 3982.82, 4350.81, 4217.77, 3982.82}},
    {2010,
     60000,
     {3199.25, 2288.5, 3199.25, 2827.75, 2288.5},
     {1797.21, 1454.87, 1797.21, 1670.16, 1454.87}},
    {2010,
     320000,
     {23331.25, 22142.5, 23331.25, 22795.75, 22142.5},
     {11282.01, 10914.02, 11282.01, 11148.97, 10914.02}},
    {2012,
     60000,
     {3069.25, 2268.5, 3069.25, 2717.25, 2268.5},
     {1797.21, 1454.87, 1797.21, 1670.16, 1454.87}},
    {2012,
     1080000,
     {94594.5, 72952.5, 94594.5, 73260.75, 72952.5},
     {40312.11, 39927.02, 40312.11, 40172.23, 39927.02}},
    {2013,
     60000,
     {3047.8, 2224.75, 3047.8, 2684.53, 2224.75},
     {1789.91, 1440.73, 1789.91, 1659.38, 1440.73}},
    {2013,
     2150000,
     {188950.86, 188271.72, 188950.86, 188677.44, 188271.72},
     {81777.56, 81384.71, 81777.56, 81633.8, 81384.71}},
    {2014,
     60000,
     {3036.78, 2198.57, 3036.78, 2667.28, 2198.57},
     {1786.27, 1431.9, 1786.27, 1654, 1431.9}},
    {2014,
     130000,
     {7886.73, 7049.87, 7886.73, 7569.65, 7049.87},
     {4339.87, 3959.11, 4339.87, 4201.36, 3959.11}},
    {2015,
     60000,
     {3025.75, 2175.62, 3025.75, 2650.55, 2175.62},
     {1782.62, 1424.83, 1782.62, 1648.61, 1424.83}},
    {2015,
     320000,
     {21378.85, 20225.98, 21378.85, 21159.65, 20225.98},
     {11267.42, 10883.01, 11267.42, 11127.08, 10883.01}},
    {2018,
     60000,
     {2978.98, 2153.04, 2978.98, 2618.36, 2153.04},
     {1778.97, 1417.76, 1778.97, 1645.02, 1417.76}},
    {2018,
     1080000,
     {74466.8, 72880.57, 74466.8, 73212.8, 72880.57},
     {41425.89, 41014.01, 41425.89, 41276.89, 41014.01}},
    {2025,
     130000,
     {7005.76, 6083.38, 7005.76, 6692.86, 6083.38},
     {4332.57, 3944.51, 4332.57, 4192.24, 3944.51}},
};

TEST_F(NewYorkTest, TaxesFollowTheSchedulesAndWorksheetsOfTheirYear) {
    for (const auto& expected : kTaxes) {
        for (int i = 0; i < 5; ++i) {
            YearValues year = Return(expected.Year, kStatuses[i], kCityResident, expected.Wages);
            // Has to come between Return and Compute, because Compute works from the lines already
            // in the year. The 1987 figures hold for a count of zero; in the other years the count
            // that Return put there stays.
            year[Line::TotalDependents] = expected.Year == 1987 ? 0 : year[Line::TotalDependents];
            Compute(year);
            // The line before credits is compared, not StateIncomeTax, from which the school tax
            // credit would already be gone. The tolerance leaves room for the half dollar by which
            // a worksheet's rounding can differ from the exact amount.
            EXPECT_NEAR(year[NewYork::TaxAfterProration], expected.State[i], 0.6)
                << expected.Year << ' ' << expected.Wages << ' '
                << FilingStatusLetter(kStatuses[i]);
            // Half a cent and a little more: the city's figures are only rounded to cents, so a
            // wrong rate or bracket can't hide in the tolerance.
            EXPECT_NEAR(year[Line::LocalIncomeTax], expected.City[i], 0.006)
                << expected.Year << ' ' << expected.Wages << ' '
                << FilingStatusLetter(kStatuses[i]);
        }
    }
}

// The recapture base amounts that the worksheets of 2012 to 2017 print: what has been taken back
// when the income has passed one range of 50,000 and the next hasn't begun.
constexpr struct {
    int Year;
    FilingStatus Status;
    // Income decides how much is taken back, while TaxableIncome decides which rates are involved.
    // They are set independently here, so a row may pair an income of 2,050,000 with a taxable
    // income of 100,000.
    double Income;
    double TaxableIncome;
    // The amounts are cumulative: 934 for a couple at 300,000 in 2012 contains the 634 of the
    // range before. Inside a range the share grows evenly, so at 120,000 it is 20,000 / 50,000 of
    // 634, or 253.60. The row of 1990 expects nothing even at 500,000.
    double Recapture;
} kRecaptures[] = {
    {2012, Joint, 150000, 200000, 634},
    {2012, Joint, 300000, 400000, 934},
    {2012, Joint, 2000000, 2500000, 1534},
    {2012, Single, 200000, 300000, 467},
    {2012, Single, 1000000, 1500000, 867},
    {2012, HeadOfHousehold, 250000, 300000, 675},
    {2012, HeadOfHousehold, 1500000, 1600000, 1175},
    {2013, QualifyingWidow, 154350, 200000, 652},
    {2013, QualifyingWidow, 308750, 400000, 961},
    {2013, Joint, 2058550, 2500000, 1578},
    {2013, MarriedSeparate, 205850, 300000, 480},
    {2013, Single, 1029250, 1500000, 892},
    {2013, HeadOfHousehold, 257300, 300000, 695},
    {2013, HeadOfHousehold, 1543900, 1600000, 1209},
    {2014, Joint, 156900, 200000, 662},
    {2014, Joint, 313850, 400000, 976},
    {2014, Joint, 2092800, 2500000, 1604},
    {2014, Single, 209250, 300000, 487},
    {2014, Single, 1046350, 1500000, 905},
    {2014, HeadOfHousehold, 261550, 300000, 706},
    {2014, HeadOfHousehold, 1569550, 1600000, 1229},
    {2015, Joint, 159350, 200000, 672},
    {2015, Joint, 318750, 400000, 991},
    {2015, Joint, 2125450, 2500000, 1628},
    {2017, Joint, 161550, 200000, 681},
    {2018, Joint, 125000, 108950, 218.16},
    {2015, Single, 212500, 300000, 494},
    {2015, Single, 1062650, 1500000, 919},
    {2015, HeadOfHousehold, 265600, 300000, 716},
    {2015, HeadOfHousehold, 1594050, 1600000, 1247},
    // Nothing at the limit, 40 % of 654 at 120,000, all of it later.
    {2012, Joint, 100000, 90000, 0},
    {2012, Joint, 120000, 100000, 253.6},
    {2012, Joint, 150000, 100000, 634},
    // The highest rate is for all with the income: 8.82 % of 100,000 less 5,816.
    {2012, Joint, 2050000, 100000, 3004},
    {1990, Joint, 500000, 400000, 0},
};

TEST_F(NewYorkTest, HighIncomesLoseTheBenefitOfTheLowerRates) {
    for (const auto& c : kRecaptures) {
        // The schedule and the recapture rules are separate tables of the law data, and both have
        // to be read for the same year and status.
        const TaxSchedule schedule = LawOf(Data, "new-york state", c.Year).Rates(c.Status);
        // Calls the worksheet function directly, without a return around it, so that each range
        // can be reached exactly. The tolerance covers the half dollar lost in the printed
        // whole-dollar amounts.
        EXPECT_NEAR(TaxBenefitRecapture(schedule, c.TaxableIncome, c.Income, c.Status,
                                        LawOf(Data, "new-york-recapture", c.Year)),
                    c.Recapture, 0.51)
            << c.Year << ' ' << FilingStatusLetter(c.Status) << ' ' << c.Income;
    }
}

// --- Income ----------------------------------------------------------------------------------

TEST_F(NewYorkTest, IncomeDiffersFromTheFederalOne) {
    // Makes the couple 67 and 62 years old in 2017, so both are old enough for the pension
    // exclusion.
    Born(1950, 1955);
    YearValues year = Return(2017, Joint, kResident, 0,
                             {{Line::AdjustedGrossIncome, 100000},
                              {Line::ClientPensionIncome, 45000},
                              {Line::SpousePensionIncome, 12000},
                              {Line::TaxableSocialSecurity, 17000},
                              {Line::StateTaxFreeInterestCash, 3000},
                              {Line::FederalTaxFreeInterestNoncash, 1500},
                              {Line::EnteredStateTaxRefund, 200},
                              {Line::TaxableStateTaxRefund, 300},
                              {Line::StateAdjustment3, 400}});
    Compute(year);
    // The exclusion is counted for each spouse: 20,000 of the client's 45,000, but all of the
    // 12,000 of the spouse, who can't pass on the unused 8,000. Social security and the 3,000 of
    // interest come off, the 1,500 of interest free only of federal tax is added, and both refund
    // lines, 200 + 300, are removed. The result is 49,400.
    EXPECT_EQ(year[NewYork::AdjustedGrossIncome],
              100000 - 20000 - 12000 - 17000 - 3000 + 1500 - 500 + 400);
    // The four parts must always add up to the state's adjusted gross income. An adjustment that
    // changes the total has to change one of the parts too.
    EXPECT_EQ(year[NewYork::EarnedIncome] + year[NewYork::CapitalGains] +
                  year[NewYork::OtherIncome] + year[NewYork::IncomeShownApart],
              year[NewYork::AdjustedGrossIncome]);

    // At 58 the client loses the exclusion of 20,000 while the spouse keeps the 12,000, so 49,400
    // becomes 69,400. Computing the same year again must replace the earlier result, not adjust it
    // a second time.
    Data.SetLineValue(Line::PersonalDates, 0, 1959);  // 58 years old
    Compute(year);
    EXPECT_EQ(year[NewYork::AdjustedGrossIncome], 69400);
}

// The state's rules for a plan: 0 neither deducts nor taxes, 2 leaves withdrawals free of tax.
TEST_F(NewYorkTest, RetirementPlansFollowTheRulesOfTheState) {
    const struct {
        // The value entered as StatePlanClass; -1 means that nothing is entered, which has to give
        // the same income as 1, the federal treatment.
        int Rules;
        // Contributions are 5,000 and withdrawals 8,000. Rule 0 adds back the first and removes
        // the second, giving 57,000; rule 2 only removes the withdrawals, giving 52,000.
        double Income;
    } cases[] = {{-1, 60000}, {0, 60000 + 5000 - 8000}, {1, 60000}, {2, 60000 - 8000}};
    for (const auto& c : cases) {
        // A new household for each case, since a StatePlanClass left over from another one would
        // spoil the case in which none is entered.
        StateFixture home;
        // The value at index 1 belongs to the first plan year, so the plan has to begin in the
        // year that is computed.
        home.Data.SetFirstPlanYear(2017);
        home.Set(9, Line::CompanyRetirementPlan, Line::ClientRetirementContributions, 1, 5000);
        home.Set(9, Line::CompanyRetirementPlan, Line::ClientPensionIncome, 1, 8000);
        if (c.Rules >= 0) {
            home.Set(9, Line::CompanyRetirementPlan, Line::StatePlanClass, 1, c.Rules);
        }
        YearValues year = home.Return(2017, Single, kResident, 60000);
        home.Compute(year);
        EXPECT_EQ(year[NewYork::AdjustedGrossIncome], c.Income) << c.Rules;
    }
}

TEST_F(NewYorkTest, DeductsContributionsToItsEducationPlans) {
    // More than the couple may deduct: of the 12,000 only 10,000 count, which leaves 50,000 of the
    // 60,000.
    Set(9, Line::OtherRetirementPlan, Line::EmployeeContributions, 1, 12000);
    Set(9, Line::OtherRetirementPlan, Line::Characteristics, 7, 11);
    YearValues year = Return(2017, Joint, kResident, 60000);
    Compute(year);
    EXPECT_EQ(year[NewYork::AdjustedGrossIncome], 50000);
}

// --- Deductions and credits ------------------------------------------------------------------

TEST_F(NewYorkTest, ItemizedDeductionsLeaveOutIncomeTaxesAndShrinkWithIncome) {
    const struct {
        int Year;
        FilingStatus Status;
        double Income;
        double RealEstateTax;
        double Gifts;
        // The first row keeps the full 12,000 + 10,000, and no income tax is added to it. At
        // 350,000 only 29,346 of 40,000 remain. In 2010 the real estate tax counts for nothing
        // above a million, so 150,000 is half of the gifts alone; in 2008 a part of that tax still
        // counted.
        double Deduction;
    } cases[] = {
        {2014, Joint, 100000, 12000, 10000, 22000},
        {2014, Joint, 350000, 30000, 10000, 29346},
        {1993, Single, 150000, 14000, 6000, 14391},
        // Above a million only half of the gifts count, above ten millions a quarter.
        {2010, Single, 2000000, 50000, 300000, 150000},
        {2010, Single, 12000000, 50000, 300000, 75000},
        {2008, Single, 2000000, 50000, 0, 22523},
    };
    for (const auto& c : cases) {
        YearValues year =
            Return(c.Year, c.Status, kResident, c.Income,
                   {{Line::RealEstateTax, c.RealEstateTax}, {Line::Charity50Cash, c.Gifts}});
        Compute(year);
        // Deductions are stored as negative amounts, hence the minus sign.
        EXPECT_NEAR(-year[NewYork::Deduction], c.Deduction, 1) << c.Year << ' ' << c.Income;
    }
}

TEST_F(NewYorkTest, CreditsLowerTheTaxOrArePaidOut) {
    // 973 + 6.85 % of 32,500, the taxable income of 52,500 above 20,000. It holds only for a
    // single resident without other entries.
    constexpr double kTax = 3199.25;  // single, 60,000 of wages, 1997 to 2011
    const struct {
        int Year;
        int Line;
        double Entry;
        // The two adjustment lines stop at zero: 5,000 against a tax of 3,199.25 leaves 0, not a
        // refund. The child care credit depends on the year: none in 1998, 20 % of the 480 in 1999
        // and 47 % in 2000.
        double Tax;
    } cases[] = {
        {2006, Line::StateAdjustment10, 1000, kTax - 1000},
        {2006, Line::StateAdjustment10, 5000, 0},
        {2006, Line::StateAdjustment7, 700, kTax - 700},
        {2006, Line::StateAdjustment7, 5000, 0},
        {1998, Line::ChildCare, 480, kTax},
        {1999, Line::ChildCare, 480, kTax - 0.2 * 480},
        {2000, Line::ChildCare, 480, kTax - 0.47 * 480},  // the step that ends at 60,000
    };
    for (const auto& c : cases) {
        YearValues year = Return(c.Year, Single, kResident, 60000, {{c.Line, c.Entry}});
        Compute(year);
        EXPECT_NEAR(year[Line::StateIncomeTax], c.Tax, 0.001) << c.Year << ' ' << c.Line;
    }
    // With 7,000 of wages the standard deduction of 7,500 leaves no tax. The child care credit is
    // then paid out, 110 % of the 100, and shows as a negative tax.
    YearValues poor = Return(2006, Single, kResident, 7000, {{Line::ChildCare, 100}});
    Compute(poor);
    EXPECT_NEAR(poor[Line::StateIncomeTax], -110, 1e-9);
}

TEST_F(NewYorkTest, LongTermCareInsuranceHasACredit) {
    Set(9, Line::LongTermCare, Line::LongTermCare, 1, 0);
    // The premium is entered in the plan and again as a line of the year below. The credit is 20 %
    // of it, 400. As an itemized deduction 2,000 would stay under the standard deduction of 7,500,
    // so the credit is all that changes the tax.
    Set(9, Line::LongTermCare, Line::MedicalPremium, 1, 2000);
    YearValues year = Return(2006, Single, kResident, 60000, {{Line::MedicalPremium, 2000}});
    Compute(year);
    EXPECT_NEAR(year[Line::StateIncomeTax], 3199.25 - 400, 0.001);
}

// Form IT-272: the deduction or the credit, whichever saves more. Only residents have the credit.
TEST_F(NewYorkTest, TuitionIsDeductedOrCredited) {
    const struct {
        int Code;
        int Year;
        double Tuition;
        double OtherDeductions;
        // Tuition counts up to 10,000. The credit is 4 % of that, 400, but at least 200 for the
        // tuition of 4,000, and in 2002 only half. Deducting 10,000 beats the standard deduction
        // by just 2,500 and saves 171.25, so the resident takes the credit. With 10,000 of other
        // deductions the full 20,000 exceeds it by 12,500 and saves 856.25, so the deduction wins.
        double Tax;  // 6.85 % above 20,000
    } cases[] = {
        {kResident, 2006, 12000, 0, 3199.25 - 400},
        {kNonresident, 2006, 12000, 0, 3199.25 - 0.0685 * 2500},
        {kResident, 2006, 4000, 0, 3199.25 - 200},
        {kResident, 2002, 12000, 0, 3199.25 - 200},
        {kResident, 2006, 12000, 10000, 3199.25 - 0.0685 * 12500},
    };
    for (const auto& c : cases) {
        StateFixture home;
        // Moves the start of the plan to the year of the case, so that the tuition at index 1
        // falls into it.
        home.Data.SetFirstPlanYear(c.Year);
        home.Set(9, Line::ChildEducation, Line::ChildEducation, 1, c.Tuition);
        home.Set(9, Line::ChildEducation, Line::Characteristics, 7, 11);
        YearValues year =
            home.Return(c.Year, Single, c.Code, 60000, {{Line::RealEstateTax, c.OtherDeductions}});
        home.Compute(year);
        EXPECT_NEAR(year[Line::StateIncomeTax], c.Tax, 0.001)
            << c.Code << ' ' << c.Year << ' ' << c.Tuition;
    }
}

TEST_F(NewYorkTest, CityResidentsGetBackSchoolTaxes) {
    EXPECT_EQ(SchoolTaxCredit(1997, Single, true, 0), 0);
    EXPECT_EQ(SchoolTaxCredit(1999, Joint, false, 0), 35);
    EXPECT_EQ(SchoolTaxCredit(1999, Joint, true, 0), 125);
    EXPECT_EQ(SchoolTaxCredit(2000, HeadOfHousehold, false, 0), 45);
    // The income limit is inclusive: 250,000 still gets the 63, one dollar more gets nothing.
    EXPECT_EQ(SchoolTaxCredit(2017, Single, false, 250000), 63);
    EXPECT_EQ(SchoolTaxCredit(2017, Single, false, 250001), 0);

    // Through the whole return the credit comes off the state's tax, although only residents of
    // the city have it.
    YearValues year = Return(2015, Joint, kCityResident, 60000);
    Compute(year);
    EXPECT_NEAR(year[Line::StateIncomeTax], 2175.63 - 125, 0.01);
}

// --- Minimum tax and lump sums ---------------------------------------------------------------

// Form IT-220: 6 % of what the preferences exceed 5,000 and the income tax, and 2.5 % for the city.
TEST_F(NewYorkTest, PreferencesPayAMinimumTax) {
    Data.SetFirstPlanYear(1989);
    // Together with the 30,000 of the next entry this makes the 100,000 of preferences; the 9,000
    // after them must stay out.
    Set(9, Line::Business, Line::InvestmentTaxPreference, 1, 70000);
    Set(10, Line::StateAdjustment4, Line::StateAdjustment4, 1, 30000);
    Set(11, Line::SCorporationStock, Line::OtherTaxPreferences, 1, 9000);  // doesn't count
    YearValues year = Return(1989, Single, kCityResident, 50000);
    Compute(year);
    EXPECT_EQ(year[NewYork::TaxPreferences], 100000);
    // 100,000 - 5,000 - 3,106.25 = 91,893.75, and 6 % of it is 5,513.63, rounded to whole dollars.
    // The 3,106.25 is the state's ordinary tax on 50,000 of wages.
    EXPECT_EQ(year[NewYork::MinimumTax], 5514);  // of 100,000 - 5,000 - 3,106.25
    // The city applies its 2.5 % to the same 91,893.75, so the state's income tax is subtracted
    // here too: 2,297.34, rounded to 2,297.
    EXPECT_EQ(year[NewYork::CityMinimumTax], 2297);
    // Only the state's minimum tax is added here; the city's 2,297 must not show up in it.
    EXPECT_NEAR(year[Line::StateIncomeTax], 3106.25 + 5514, 0.001);

    // The city's tax ended with 1999.
    for (const int yearNumber : {1999, 2000}) {
        StateFixture home;
        home.Data.SetFirstPlanYear(yearNumber);
        home.Set(9, Line::Business, Line::InvestmentTaxPreference, 1, 70000);
        YearValues later = home.Return(yearNumber, Single, kCityResident, 50000);
        home.Compute(later);
        // Compares two truth values, so it fails both if the tax is missing in 1999 and if it is
        // still there in 2000.
        EXPECT_EQ(later[NewYork::CityMinimumTax] > 0, yearNumber == 1999);
    }
}

// Form IT-230 with the rates of 1986: one tenth of 100,000 is taxed ten times.
TEST_F(NewYorkTest, LumpSumsHaveATaxOfTheirOwn) {
    Data.SetFirstPlanYear(1990);
    constexpr int kYear = 1;
    // Positions in the set line of the lump sum. The taxable amount of 140,000 includes the gain
    // of 40,000, so 100,000 are left for averaging.
    constexpr int kTaxableAmount = 3;
    constexpr int kCapitalGain = 6;
    constexpr int kMethod = 10;
    Set(9, Line::ClientLumpSum, Line::ClientLumpSum, kYear, 1990);
    // Looked up after Set has made the entry, because the other values are written to the line
    // found here.
    const int setLine = Data.FindSetLine(Line::ClientLumpSum, 9);
    Data.SetSetLineValue(setLine, kTaxableAmount, 140000);
    Data.SetSetLineValue(setLine, kCapitalGain, 40000);
    Data.SetSetLineValue(setLine, kMethod, 2);  // ten years, the gain at its own rate
    YearValues year = Return(1990, Single, kCityResident, 0, {{Line::ClientLumpSum, 140000}});
    Compute(year);
    // One tenth of the 100,000 is 10,000 with a tax of 450, and ten times that is 4,500. The gain
    // pays 5.4 %, 2,160. The city works the same way with 184 for each tenth and 1.72 % on the
    // gain.
    EXPECT_NEAR(year[NewYork::LumpSumTax], 4500 + 0.054 * 40000, 0.001);
    EXPECT_NEAR(year[NewYork::CityLumpSumTax], 1840 + 0.0172 * 40000, 0.001);
    // 4,500 + 2,160 and nothing more: the lump sum isn't taxed again as ordinary income, although
    // it is also a line of the year, and the city's share stays out.
    EXPECT_NEAR(year[Line::StateIncomeTax], 6660, 0.001);
}

// --- Nonresidents ----------------------------------------------------------------------------

TEST_F(NewYorkTest, NonresidentsPayTheNewYorkPartOfTheTax) {
    Data.SetFirstPlanYear(2000);
    Set(8, Line::StateAdjustment1, Line::StateAdjustment1, 1, 40);  // % earned in New York
    Set(9, Line::Business, Line::NetInvestmentIncomeNoncash, 1, 20000);
    // The share of this business that belongs to New York, in percent: 25 % of 20,000 is 5,000.
    Set(9, Line::Business, Line::Characteristics, 6, 25);
    // Computes the same household under different residence codes, so that only the code can
    // explain a difference in tax.
    const auto taxOf = [&](int code) {
        YearValues year =
            Return(2000, Single, code, 70000,
                   {{Line::AdjustedGrossIncome, 90000}, {Line::NetInvestmentIncomeNoncash, 20000}});
        Compute(year);
        return year[Line::StateIncomeTax];
    };
    // The tax on the whole income of 90,000, less 7,500 of standard deduction. Nonresidents start
    // from this full amount too and then owe the New York share of it, 33,000 / 90,000. That keeps
    // their rate at the level of their entire income.
    const double resident = 973 + 0.0685 * (82500 - 20000);
    EXPECT_NEAR(taxOf(kResident), resident, 0.001);
    EXPECT_NEAR(taxOf(kNonresident), resident * (28000 + 5000) / 90000, 0.001);
    // Code 17 reads the percentages as the part from elsewhere.
    EXPECT_NEAR(taxOf(17), resident * (28000 + 15000) / 90000, 0.001);
}

TEST_F(NewYorkTest, LossesFromNewYorkWaitForGainsFromThere) {
    Data.SetFirstPlanYear(2000);
    // The loss of 2000 at index 1; the gain of 2001 follows at index 2. Index 0 holds a loss from
    // before the plan, entered as a positive 1,000.
    Set(9, Line::Stocks, Line::LongTermGain, 1, -10000);
    Data.SetSetLineValue(Data.FindSetLine(Line::LongTermGain, 9), 2, 5000);
    Data.SetSetLineValue(Data.FindSetLine(Line::LongTermGain, 9), 0,
                         1000);  // carried into the plan
    Set(9, Line::Stocks, Line::Characteristics, 6, 100);
    for (const int yearNumber : {2000, 2000, 2001}) {
        // Hands the loss carried forward on to the next year, so it may run only once and only
        // after 2000 has been computed for the last time.
        if (yearNumber == 2001) FinishYear();
        YearValues year = Return(yearNumber, Single, kNonresident, 50000);
        Compute(year);  // 2000 runs twice, as when the cash of a year is balanced
        // In 2000 the loss is 1,000 + 10,000 = 11,000, of which 3,000 count and 8,000 wait. In
        // 2001 the gain of 5,000 reduces these to 3,000, which count in full. If the second run of
        // 2000 had added to the carried loss, 2001 could still show -3,000, but the loss left over
        // would be wrong.
        EXPECT_EQ(year[NewYork::SourceGains], -3000) << yearNumber;
    }
    // Who has moved away in between has nothing to carry: only the gain of the year counts.
    StateFixture::Run.State.State = 9;
    YearValues year = Return(2001, Single, kNonresident, 50000);
    Compute(year);
    EXPECT_EQ(year[NewYork::SourceGains], 5000);
}

TEST_F(NewYorkTest, PeopleWhoOnlyWorkInTheCityPaidATaxOnTheirEarnings) {
    const struct {
        int Year;
        FilingStatus Status;
        // Wages pay 0.45 % and business income 0.65 %: 225 on 50,000 and 65 on 10,000. On a joint
        // return the spouse's 15,000 has an exclusion of its own, 2,000, so 58.50 is rounded to
        // 59. On the single return nothing is excluded and 67.50 becomes 68. By 2000 the tax is
        // gone.
        double Tax;
    } cases[] = {{1998, Joint, 225 + 59 + 65}, {1998, Single, 225 + 68 + 65}, {2000, Joint, 0}};
    for (const auto& c : cases) {
        YearValues year = Return(c.Year, c.Status, kCityNonresident, 50000,
                                 {{Line::SpouseWages, 15000}, {Line::ClientBusinessIncome, 10000}});
        Compute(year);
        EXPECT_EQ(year[Line::LocalIncomeTax], c.Tax) << c.Year;
    }
    // The exclusion of 3,000 up to earnings of 10,000; none above 30,000.
    const LawTable rates = LawOf(Data, "new-york-city-earnings-tax", 1998);
    // 10,000 less 3,000 leaves 7,000, and 0.45 % of it is 31.50, rounded up to 32.
    EXPECT_EQ(EarningsTaxOfNonresident({10000, 0}, rates).Tax, 32);
    // The exclusion is larger than the earnings here; the tax has to stop at zero and not turn
    // negative.
    EXPECT_EQ(EarningsTaxOfNonresident({2000, 0}, rates).Tax, 0);
    EXPECT_EQ(EarningsTaxOfNonresident({20000, 20000}, rates).Itemized, 95);
}

}  // namespace
}  // namespace zintra
