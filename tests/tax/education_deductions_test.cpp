/*
 * Checks the yearly limits for student loan interest and tuition, then the step that applies both
 * to a year's income. The table tests ask for the rules or the deduction directly. The fixture
 * tests write loans or children into a plan, run ComputeStudentLoanInterest on a year with a given
 * income, and read back the plan's cells and the year's lines.
 */
#include "tax/education_deductions.h"

#include <gtest/gtest.h>

#include "tests/tax/return_fixture.h"

namespace zintra {
namespace {

using enum FilingStatus;

// Publication 970 of each year.
TEST(StudentLoanRules, AreThoseOfTheYear) {
    // A widow is held to the single range, from 65,000 and not 135,000; a separate return has a
    // maximum of 0.
    const struct {
        int Year;
        FilingStatus Status;
        double Maximum, From, Range;
    } cases[] = {
        {1997, Single, 0, 40000, 15000},    {1999, Joint, 1500, 60000, 15000},
        {2001, Single, 2500, 40000, 15000}, {2002, Joint, 2500, 100000, 30000},
        {2005, Joint, 2500, 105000, 30000}, {2008, Single, 2500, 55000, 15000},
        {2012, Joint, 2500, 125000, 30000}, {2014, HeadOfHousehold, 2500, 65000, 15000},
        {2017, Joint, 2500, 135000, 30000}, {2017, QualifyingWidow, 2500, 65000, 15000},
        {2017, MarriedSeparate, 0, 0, 0},
    };
    ReturnFixture home;
    for (const auto& c : cases) {
        const StudentLoanRules rules = StudentLoanRulesOf(home.Data, c.Year, c.Status);
        EXPECT_EQ(rules.Maximum, c.Maximum) << c.Year;
        EXPECT_EQ(rules.Range.From, c.From) << c.Year;
        EXPECT_EQ(rules.Range.Range, c.Range) << c.Year;
        EXPECT_EQ(rules.FirstYearsOnly, c.Year < 2002) << c.Year;
    }
}

// Form 8917.
TEST(TuitionDeduction, DependsOnIncomeAndYear) {
    // In 2003 one dollar above 65,000 loses the whole 3,000, while 2004 has a middle step of
    // 2,000. The amounts are caps, so expenses of 1,500 at 150,000 are deducted in full.
    const struct {
        int Year;
        FilingStatus Status;
        double Expenses, Income, Deduction;
    } cases[] = {
        {2001, Single, 5000, 40000, 0},    {2003, Single, 5000, 65000, 3000},
        {2003, Single, 5000, 65001, 0},    {2004, Single, 5000, 60000, 4000},
        {2004, Single, 5000, 70000, 2000}, {2004, Single, 5000, 85000, 0},
        {2005, Joint, 5000, 130000, 4000}, {2005, Joint, 1500, 150000, 1500},
        {2016, Joint, 5000, 160001, 0},    {2005, MarriedSeparate, 5000, 30000, 0},
        {2017, Single, 5000, 40000, 4000}, {2018, Single, 5000, 40000, 0},
    };
    ReturnFixture home;
    for (const auto& c : cases) {
        EXPECT_EQ(TuitionDeduction(home.Data, c.Expenses, c.Income, c.Year, c.Status), c.Deduction)
            << c.Year << ' ' << c.Income;
    }
}

class EducationDeductions : public testing::Test {
  protected:
    // Index 5 takes the loan's first year, index 7 its kind; kind 0 is not a student loan. The
    // deduction starts as the full interest and is replaced by the computation.
    void AddLoan(int dsi, double interest, int startYear, int kind = 9) {
        constexpr int Loan = Line::AmortizedLoans;
        Home.Set(dsi, Loan, Line::AmortizedLoans, 5, startYear);
        Home.Set(dsi, Loan, Line::Characteristics, 7, kind);
        Home.Set(dsi, Loan, Line::PersonalInterestExpense, 1, interest);
        Home.Set(dsi, Loan, Line::OtherAgiDeduction, 1, interest);
    }
    double Deducted(int dsi) { return Home.Value(dsi, Line::OtherAgiDeduction, 1); }
    ReturnFixture Home;
};

TEST_F(EducationDeductions, LoansShareOneMaximum) {
    AddLoan(1, 2000, 2010);
    AddLoan(2, 2000, 2010);
    AddLoan(3, 700, 2010, 0);  // a car
    YearValues year =
        Home.Year(2017, Single, {{Line::AdjustedGrossIncome, 72500}});  // half of the range
    // The first loan's 2,000 fits under the maximum of 2,500 and leaves 500 for the second. The
    // income halves what is left after that cap: 1,000 and 250.
    ComputeStudentLoanInterest(year, Home.Data);
    EXPECT_EQ(Deducted(1), 1000);
    EXPECT_EQ(Deducted(2), 250);
    EXPECT_EQ(year[Line::AdjustedGrossIncome], 72500 - 1250);
    EXPECT_EQ(year[Line::PersonalInterest], 0);
    EXPECT_EQ(year[Line::PersonalInterestDisallowed], 4700 - 1250);

    year[Line::AdjustedGrossIncome] = 72500;  // another run of the year
    // The deduction cells now hold 1,000 and 250, yet the same total must come out. The income had
    // to be set back because each run lowers it.
    ComputeStudentLoanInterest(year, Home.Data);
    EXPECT_EQ(year[Line::AdjustedGrossIncome], 72500 - 1250);
    EXPECT_EQ(year[Line::PersonalInterestDisallowed], 4700 - 1250);
}

TEST_F(EducationDeductions, TheOldLawCountsFiveYearsOfALoan) {
    Home.Station.Options.SetupNumbers[54] = 2;  // any state but "off"
    // Counted from 2013, 2017 is the fifth year and still qualifies; counted from 2012 it is the
    // sixth.
    AddLoan(1, 1000, 2012);
    AddLoan(2, 1000, 2013);
    YearValues year = Home.Year(2017, Single, {{Line::AdjustedGrossIncome, 30000}});
    ComputeStudentLoanInterest(year, Home.Data);
    EXPECT_EQ(Deducted(1), 0);
    EXPECT_EQ(Deducted(2), 1000);
}

TEST_F(EducationDeductions, PartOfPersonalInterestWasAllowedUntil1990) {
    Home.Data.SetFirstPlanYear(1988);
    AddLoan(1, 1000, 1985, 0);
    AddLoan(2, 3000, 1985, 0);
    YearValues year = Home.Year(1988, Single, {{Line::AdjustedGrossIncome, 30000}});
    // Neither loan is a student loan, so 40 % of the 4,000 is allowed in 1988 and the rest is not.
    ComputeStudentLoanInterest(year, Home.Data);
    EXPECT_EQ(year[Line::PersonalInterest], 1600);
    EXPECT_EQ(year[Line::PersonalInterestDisallowed], 2400);
}

TEST_F(EducationDeductions, TuitionIsDividedAmongTheChildren) {
    Home.Data.SetFirstPlanYear(2003);
    const auto addChild = [this](int dsi, double expenses, int benefit) {
        constexpr int Child = Line::ChildEducation;
        Home.Set(dsi, Child, Line::ChildEducation, 1, expenses);
        Home.Set(dsi, Child, Line::ActivationCode, 1, benefit);
        // A leftover that the computation must replace, even with 0 for a child that gets no
        // deduction.
        Home.Set(dsi, Child, Line::OtherAgiDeduction, 1, 99);
    };
    addChild(1, 2000, 3);
    addChild(2, 4000, 3);
    addChild(3, 5000, 1);  // a credit instead
    YearValues year = Home.Year(2003, Single, {{Line::AdjustedGrossIncome, 50000}});
    // Code 3 brings in 6,000 of expenses against a cap of 3,000, so both children get half of
    // their own amount; the first is not served in full before the second.
    ComputeStudentLoanInterest(year, Home.Data);
    EXPECT_EQ(year[Line::AdjustedGrossIncome], 47000);
    EXPECT_EQ(Deducted(1), 1000);
    EXPECT_EQ(Deducted(2), 2000);
    EXPECT_EQ(Deducted(3), 0);
}

}  // namespace
}  // namespace zintra
