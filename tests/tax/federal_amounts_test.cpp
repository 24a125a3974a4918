// The steps of the return that apply the year's amounts.
#include "tax/federal_amounts.h"

#include <gtest/gtest.h>

#include "core/dates.h"
#include "core/tables/year_tables.h"
#include "tax/lump_sum.h"
#include "tax/tax_law.h"
#include "tax/tax_run.h"
#include "tests/support/test_station.h"

namespace zintra {

namespace {

// Station, Household and Run are built in the order of their declaration, each from the one
// before, so that order must stay. GoogleTest makes a new set for each test, but options, sets and
// dates changed within a test stay in force for its later steps.
struct FederalAmounts : testing::Test {
    TestStation Station;
    Plan Household{Station};
    TaxRun Run{Household};

    // Creates a set under the next number and fills the given indexes. In the lump sum tests index
    // 1 is the year, 3 the amount, 6 the capital gain part and 10 the method.
    void AddSet(int line, std::initializer_list<std::pair<int, double>> values) {
        int owner = 0;
        const int setLine =
            Household.CreateSetLine(line, Household.NextDsi++, line, owner, 257, "Test");
        for (const auto& [index, value] : values) {
            Household.SetSetLineValue(setLine, index, value);
        }
    }
    static YearValues Year(int year, FilingStatus status) {
        YearValues values;
        values.Year = year;
        values.Status = status;
        return values;
    }
};

TEST_F(FederalAmounts, AYearStartsWithItsExemptionsAndStandardDeduction) {
    Household.SetFirstPlanYear(2017);
    // Turning 65 on the last day of 2017 is enough for that year's addition. The other birth date
    // is a bare year, which is accepted too and gives an age of 64.
    Household.SetLineValue(Line::PersonalDates, 0, MakeDateNumber(1952, 12, 31));
    Household.SetLineValue(Line::PersonalDates, 1, 1953);
    YearValues year = Year(2017, FilingStatus::Joint);
    StartFederalYear(Run, year);
    EXPECT_EQ(year[Line::TotalDependents], 2);
    EXPECT_EQ(year[Line::PersonalExemptions], 8100);
    EXPECT_EQ(year[Line::StandardDeduction], 12700 + 1250);  // one of them is 65

    year = Year(2017, FilingStatus::HeadOfHousehold);
    year[Line::TotalDependents] = 3;
    StartFederalYear(Run, year);
    EXPECT_EQ(year[Line::PersonalExemptions], 12150);
    EXPECT_EQ(year[Line::StandardDeduction], 9350 + 1550);

    // Without a filing status neither amount is given, although the dates of birth are still in
    // the plan.
    year = Year(2017, FilingStatus::None);
    StartFederalYear(Run, year);
    EXPECT_EQ(year[Line::StandardDeduction], 0);
    EXPECT_EQ(year[Line::PersonalExemptions], 0);
}

TEST_F(FederalAmounts, ExemptionsThatAreLeftOpenFollowTheStatus) {
    // An entry of 0 counts as left open and is replaced: 1 for a single filer, 2 for a head of
    // household. An entry of 1 stands for the head of household but is raised to 2 on a joint
    // return.
    const auto exemptions = [&](FilingStatus status, double entered) {
        YearValues year = Year(2017, status);
        year[Line::TotalDependents] = entered;
        StartFederalYear(Run, year);
        return year[Line::TotalDependents];
    };
    EXPECT_EQ(exemptions(FilingStatus::Single, 0), 1);
    EXPECT_EQ(exemptions(FilingStatus::HeadOfHousehold, 0), 2);
    EXPECT_EQ(exemptions(FilingStatus::HeadOfHousehold, 1), 1) << "as the planner says";
    EXPECT_EQ(exemptions(FilingStatus::Joint, 1), 2);
}

TEST_F(FederalAmounts, TheSurvivorsAgeCountsAfterADeath) {
    Household.SetFirstPlanYear(2017);
    Household.CurrentProfile = Profile::Retirement;
    Household.SetLineValue(Line::PersonalDates, 0, 1940);
    Household.SetLineValue(Line::PersonalDates, 1, 1960);
    SetEvents(Household, Person::Client, {2, 2});  // in 2018
    const auto aged = [&](int calendarYear) {
        YearValues year = Year(calendarYear, FilingStatus::Single);
        // Index 1 is 2017, so the event in year 2 falls in 2018. The index has to move with the
        // calendar year for the death to take effect.
        year.YearIndex = calendarYear - 2016;
        StartFederalYear(Run, year);
        return Run.Federal.AgedCount;
    };
    // In 2017 the client is 77 and the spouse 57. From 2018 the spouse alone counts, at 58, and
    // turns 65 in 2025.
    EXPECT_EQ(aged(2017), 1);
    EXPECT_EQ(aged(2018), 0) << "the return of that year is the survivor's alone";
    EXPECT_EQ(aged(2025), 1);
}

// Schedule A of 2013 to 2016: 7.5 % for whom "either you or your spouse" is 65, who need not file
// together.
TEST_F(FederalAmounts, TheMedicalFloorGoesByTheAgeOfEitherSpouse) {
    Household.SetLineValue(Line::PersonalDates, 0, 1960);
    Household.SetLineValue(Line::PersonalDates, 1, 1949);
    for (const auto& [status, aged] : {std::pair{FilingStatus::Joint, true},
                                       {FilingStatus::MarriedSeparate, true},
                                       {FilingStatus::HeadOfHousehold, false}}) {
        // In 2014 the two are 54 and 65. AgedCount stays 0 on the separate return while AnyoneIs65
        // is true, so neither can be derived from the other.
        YearValues year = Year(2014, status);
        StartFederalYear(Run, year);
        EXPECT_EQ(AnyoneIs65(year, Run), aged);
        EXPECT_EQ(Run.Federal.AgedCount, status == FilingStatus::Joint ? 1 : 0);
    }
}

// The surcharge of 1988 to 1990 takes back 28 % of the exemptions at 5 %: 5.6 times their amount.
TEST_F(FederalAmounts, TheSurchargeLastsUntilTheExemptionsAreTakenBack) {
    struct Case {
        int Year;
        FilingStatus Status;
        double Exemptions;
        double End;
    };
    for (const Case& household :
         {Case{1988, FilingStatus::Single, 1, 89560 + 5.6 * 1950},
          Case{1989, FilingStatus::Joint, 4, 155320 + 5.6 * 8000},
          // Separate filers lose the spouse's exemption too.
          Case{1990, FilingStatus::MarriedSeparate, 1, 123570 + 5.6 * 4100}}) {
        // The number of exemptions has to go in because it moves the bracket's end. For 1988 one
        // exemption of 1,950 takes 5.6 * 1,950 = 10,920 of income to recover, so the bracket ends
        // at 100,480.
        SetFederalAmounts(Run, household.Year, household.Status, 0, household.Exemptions);
        const auto& brackets = Run.Federal.Brackets;
        EXPECT_NEAR(brackets[3].UpperLimit, household.End, 0.001) << household.Year;
        // Above it the tax is 28 % of all income, the exemptions included.
        const double income = household.End + 50000;
        // The exemptions are added back because the brackets apply to income after them. For 1988
        // that is 28 % of 150,480 + 1,950, or 42,680.40.
        const double flat = 0.28 * (income + household.Exemptions * Run.Federal.ExemptionAmount);
        // Separate filers pay back two exemptions while the formula above holds one, so the flat
        // rate does not fit them.
        if (household.Status != FilingStatus::MarriedSeparate) {
            EXPECT_NEAR(TaxFromBrackets(income, brackets).Tax, flat, 0.01) << household.Year;
        }
        EXPECT_LT(Run.Federal.Schedule[3].UpperLimit, household.End);
    }
}

TEST_F(FederalAmounts, HighIncomesLoseTheirExemptionsInSteps) {
    struct Case {
        int Year;
        FilingStatus Status;
        double Excess;
        double ShareLost;
        double ShareKept;
    };
    // A started step of 2,500, or 1,250 for separate filers, costs 2 % in full: two cents into the
    // second step the loss is 4 %, and 122,501 begins the fiftieth. ShareLost is the loss before
    // the relief of later years, so it stays 1 where 2007 applies two thirds of it, 2009 one
    // third, and 2010 and 2012 nothing.
    const Case cases[] = {
        {2017, FilingStatus::Single, 0, 0, 1},
        {2017, FilingStatus::Single, 2500, 0.02, 0.98},
        {2017, FilingStatus::Single, 2500.02, 0.04, 0.96},
        {2017, FilingStatus::Single, 122500, 0.98, 0.02},
        {2017, FilingStatus::Single, 122501, 1, 0},
        {2017, FilingStatus::Single, 900000, 1, 0},
        {2017, FilingStatus::MarriedSeparate, 1250.02, 0.04, 0.96},
        {2007, FilingStatus::Joint, 900000, 1, 1.0 / 3},
        {2009, FilingStatus::Joint, 900000, 1, 2.0 / 3},
        {2010, FilingStatus::Joint, 900000, 1, 1},
        {2012, FilingStatus::Joint, 900000, 1, 1},
        {1990, FilingStatus::Joint, 900000, 0, 1},
    };
    for (const Case& household : cases) {
        SCOPED_TRACE(std::to_string(household.Year) + " " + std::to_string(household.Excess));
        SetFederalAmounts(Run, household.Year, household.Status, 0, 2);
        // The excess is counted from the limit of the row's own year and status, so
        // SetFederalAmounts has to run first.
        const ExemptionDeduction deduction = ExemptionsAfterPhaseOut(
            Run.Federal, 2, Run.Federal.ExemptionPhaseOutFrom + household.Excess);
        EXPECT_NEAR(deduction.ShareLost, household.ShareLost, 1e-9);
        EXPECT_NEAR(deduction.Amount, 2 * Run.Federal.ExemptionAmount * household.ShareKept, 0.001);
    }
    // The deductions add up to 20,800; the result stops at 0 instead of falling to -800.
    EXPECT_EQ(TaxableIncome(20000, 12700, 8100), 0);
}

// The Treasury published the amounts of 2000; those of 2013 are what the law would have led to.
TEST_F(FederalAmounts, PhaseOutsBeginAsBeforeTheActOf2001) {
    // The amounts are set anew at each call, since a switch shows in Run.Federal only after that.
    const auto begin = [&](int year) {
        SetFederalAmounts(Run, year, FilingStatus::Joint, 0, 2);
        return std::pair(Run.Federal.ExemptionPhaseOutFrom, Run.Federal.ItemizedPhaseOutFrom);
    };
    const LawTable before = LawOf(Household, "high-income-limits-before-2001-act", 2000);
    EXPECT_EQ(before.Amount("exemptions", FilingStatus::Joint), 193400);
    EXPECT_EQ(before.Amount("itemized", FilingStatus::Joint), 128950);

    // The switches are turned on one after the other and stay on. The first lowers the itemized
    // limit alone; the second lowers that of the exemptions as well.
    EXPECT_EQ(begin(2013), std::pair(300000., 300000.));
    Station.Options.Switch(static_cast<int>(TaxLawSwitch::ItemizedPhaseOut), true);
    EXPECT_EQ(begin(2013), std::pair(300000., 178150.));
    Station.Options.Switch(static_cast<int>(TaxLawSwitch::ExemptionPhaseOut), true);
    EXPECT_EQ(begin(2013), std::pair(267200., 178150.));
    EXPECT_EQ(begin(2012).second, 173650);
}

TEST_F(FederalAmounts, ExcessRetirementDistributionsWereTaxedUpTo1996) {
    const RetirementDistributions distributions{170000, 0, 160000, 800000};
    // For 1990 the limit is 150,000 for the first and third amounts and five times that for the
    // fourth. A joint return measures the two persons separately, giving 20,000 and 10,000; a
    // single return measures their sum of 330,000, giving 180,000. In 1996 the limits are 155,000
    // and 775,000.
    const auto tax = [&](int year, FilingStatus status) {
        SetFederalAmounts(Run, year, status, 0, 2);
        return ExcessDistributionTax(Run.Federal, distributions);
    };
    EXPECT_EQ(tax(1990, FilingStatus::Joint), 0.15 * (20000 + 10000 + 50000));
    EXPECT_EQ(tax(1990, FilingStatus::Single), 0.15 * (180000 + 50000));
    EXPECT_EQ(tax(1996, FilingStatus::Joint), 0.15 * (15000 + 5000 + 25000));
    EXPECT_EQ(tax(1997, FilingStatus::Joint), 0);
}

TEST_F(FederalAmounts, WhoGetsTheEarnedIncomeCredit) {
    struct Case {
        const char* What;
        int Year;
        FilingStatus Status;
        EarnedIncomeCreditInputs Household;
        double Credit;
    };
    // The inputs are the exemptions, both ages, earned income, total income and investment income.
    // On a joint return 3 exemptions mean one child and 2 mean none; a qualifying widow has a
    // child even with 1. A child brings 34 % of earnings, 3,400 for 10,000, at whatever age the
    // filers are here. Without one the credit is 7.65 % of at most 6,670, and one spouse of a
    // suitable age is enough. Income 1,000 above the limit takes back 15.98 % of it, or 159.80.
    const Case cases[] = {
        {"one child", 2017, FilingStatus::Joint, {3, 70, 70, 10000, 10000, 0}, 3400},
        {"no child, client of 24", 2017, FilingStatus::Single, {1, 24, 0, 7000, 7000, 0}, 0},
        {"no child, client of 64", 2017, FilingStatus::Single, {1, 64, 0, 7000, 7000, 0}, 510.255},
        {"no child, spouse of 64", 2017, FilingStatus::Joint, {2, 70, 64, 7000, 7000, 0}, 510.255},
        {"no child in 1993", 1993, FilingStatus::Single, {1, 40, 0, 4000, 4000, 0}, 0},
        {"separate return", 2017, FilingStatus::MarriedSeparate, {3, 40, 40, 10000, 10000, 0}, 0},
        {"widow with a child",
         2017,
         FilingStatus::QualifyingWidow,
         {1, 40, 0, 10000, 10000, 0},
         3400},
        {"investment income at the limit",
         2017,
         FilingStatus::Joint,
         {3, 40, 40, 10000, 10000, 3450},
         3400},
        {"investment income above it",
         2017,
         FilingStatus::Joint,
         {3, 40, 40, 10000, 10000, 3451},
         0},
        {"no such limit in 1995", 1995, FilingStatus::Joint, {3, 40, 40, 6160, 6160, 9000}, 2094.4},
        {"other income takes it back",
         2017,
         FilingStatus::Joint,
         {3, 40, 40, 10000, 24930, 0},
         3400 - 159.8},
        {"little income but no more work",
         2017,
         FilingStatus::Joint,
         {3, 40, 40, 1000, 9000, 0},
         340},
        {"a loss", 2017, FilingStatus::Joint, {3, 40, 40, -1000, -1000, 0}, 0},
        {"after 2017", 2018, FilingStatus::Joint, {3, 40, 40, 10000, 10000, 0}, 0},
    };
    for (const Case& each : cases) {
        SetFederalAmounts(Run, each.Year, each.Status, 0, 0);
        EXPECT_NEAR(EarnedIncomeCredit(Run, each.Household), each.Credit, 0.001) << each.What;
    }
}

// --- Lump sums -----------------------------------------------------------------------------------

// With a flat tax of 100 % and one year, the tax is the amount that the worksheet leaves taxable.
TEST(LumpSum, SmallDistributionsHaveAnAllowance) {
    const std::vector<BracketRecord> flat{{1e15, 0, 100, 0}};
    const auto taxed = [&](double amount) {
        AveragingInputs inputs;
        inputs.Ordinary = amount;
        inputs.Years = 1;
        return ComputeAveragingTax(inputs, flat);
    };
    // The allowance is half the amount, at most 10,000, less 20 % of what exceeds 20,000. At
    // 40,000 it is 10,000 - 4,000, which leaves 34,000 taxable; at 70,000 it is used up.
    EXPECT_EQ(taxed(0), 0);
    EXPECT_EQ(taxed(15000), 7500);
    EXPECT_EQ(taxed(15001), 7500);  // half of it, raised to a whole dollar, goes free
    EXPECT_EQ(taxed(40000), 34000);
    EXPECT_EQ(taxed(70000), 70000);
    EXPECT_EQ(taxed(70001), 70001);
}

TEST_F(FederalAmounts, LumpSumsAreAveragedOverTenYears) {
    // 100,000 in ten parts by the rates of 1986: the instructions of Form 4972 give 14,471.
    AddSet(Line::ClientLumpSum, {{1, 2017}, {3, 100000}, {10, 3}});
    AddSet(Line::SpouseLumpSum, {{1, 2018}, {3, 50000}});  // another year
    YearValues year = Year(2017, FilingStatus::Joint);
    // The year's lump sum has to be on this line beforehand; the set supplies its year and method.
    year[Line::ClientLumpSum] = 100000;
    StartFederalYear(Run, year);
    EXPECT_EQ(year[Line::LumpSumTax], 14471);
    EXPECT_EQ(year[Line::OrdinaryLumpSum], 100000);
}

TEST_F(FederalAmounts, TheCapitalGainPartOfALumpSum) {
    struct Case {
        int Year;
        int Method;
        double Ordinary;
        double Gain;
        double ElectedGain;
    };
    AddSet(Line::ClientLumpSum, {{3, 100000}, {6, 40000}});
    const int set = Household.SetDirectory(Line::ClientLumpSum).First;
    // Of the gain part of 40,000, 1987 keeps all and 1989 three quarters, with the other 10,000
    // becoming ordinary; 1992 keeps none. Method 2 elects the whole part for the flat 20 %, so it
    // appears under LumpSumGainAt20 and not as a capital gain.
    for (const Case& expected : {Case{1987, 0, 60000, 40000, 0}, Case{1989, 3, 70000, 30000, 0},
                                 Case{1992, 0, 100000, 0, 0}, Case{1995, 2, 60000, 0, 40000}}) {
        SCOPED_TRACE(expected.Year);
        Household.SetSetLineValue(set, 1, expected.Year);
        Household.SetSetLineValue(set, 10, expected.Method);
        YearValues year = Year(expected.Year, FilingStatus::Single);
        year[Line::ClientLumpSum] = 100000;
        StartFederalYear(Run, year);
        EXPECT_EQ(year[Line::OrdinaryLumpSum], expected.Ordinary);
        EXPECT_EQ(year[Line::CapitalGainLumpSum], expected.Gain);
        EXPECT_EQ(year[Line::LumpSumGainAt20], expected.ElectedGain);
        EXPECT_GT(year[Line::LumpSumTax], 0.2 * expected.ElectedGain);
    }
    // Without an ordinary part the elected gain is still taxed.
    Household.SetSetLineValue(set, 6, 100000);
    YearValues year = Year(1995, FilingStatus::Single);
    year[Line::ClientLumpSum] = 100000;
    StartFederalYear(Run, year);
    EXPECT_EQ(year[Line::LumpSumTax], 20000);
}

TEST_F(FederalAmounts, AveragingOverFiveYearsEndedWith1999) {
    struct Case {
        int Year;
        int Method;
        double InIncome;
        double Tax;
    };
    AddSet(Line::ClientLumpSum, {{3, 100000}, {6, 40000}});
    const int set = Household.SetDirectory(Line::ClientLumpSum).First;
    // In 1999: 20,000 a year, 15 % each. Elected gains keep their flat tax.
    for (const Case& expected :
         {Case{1999, 0, 0, 15000}, Case{2000, 0, 100000, 0}, Case{2000, 1, 60000, 8000}}) {
        SCOPED_TRACE(expected.Year);
        Household.SetSetLineValue(set, 1, expected.Year);
        Household.SetSetLineValue(set, 10, expected.Method);
        YearValues year = Year(expected.Year, FilingStatus::Single);
        year[Line::ClientLumpSum] = 100000;
        StartFederalYear(Run, year);
        EXPECT_EQ(year[Line::LumpSumInIncome], expected.InIncome);
        EXPECT_EQ(year[Line::LumpSumTax], expected.Tax);
    }
}

}  // namespace

}  // namespace zintra
