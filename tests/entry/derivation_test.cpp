#include "entry/derivation.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "core/plan_file.h"
#include "core/station/setup_entries.h"
#include "entry/default_sets.h"
#include "entry/evaluation.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

class DerivationTest : public testing::Test {
  protected:
    DerivationTest() { Start(2017, 30); }

    void Start(int firstYear, int years) {
        Household.ResetPlan(years);
        Household.SetFirstPlanYear(firstYear);
        General.Open(Line::TaxFilingStatus, 0);
        DerivePlanInputs(Household);
    }
    // An entry of the general data: the item of a line from 13 to 24.
    void Enter(int line, int row, std::string_view text) {
        const EntryResult result = EnterItemText(General, line - Line::TaxFilingStatus, row, text);
        EXPECT_TRUE(result.Accepted) << result.Problem;
    }
    void Derive() {
        General.StoreItems(true);
        DerivePlanInputs(Household);
    }
    double Date(int field) { return Household.GetLineValue(Line::PersonalDates, field); }
    double Factor(IndexSeries series, int year) { return Household.Index.Factor(series, 0, year); }

    TestStation Station;
    Plan Household{Station};
    LoadedSet General{Household};
};

constexpr int Client = 0;
constexpr int Spouse = 1;

TEST_F(DerivationTest, APlanWithoutDatesGetsTheUsualOnes) {
    EXPECT_EQ(Date(PersonalDate::BirthYear), 1977);
    EXPECT_EQ(Date(PersonalDate::RetirementAge + Spouse), 65);
    EXPECT_EQ(Date(PersonalDate::LifeExpectancy), 79) << "a man of 40 has 38.59 years";
    EXPECT_EQ(Date(PersonalDate::LifeExpectancy + Spouse), 83);
    EXPECT_EQ(Date(PersonalDate::DeathYear), 2018);
    EXPECT_EQ(Date(PersonalDate::DisabilityYear + Spouse), 2018);
}

TEST_F(DerivationTest, AgesFollowFromTheBirthDate) {
    struct Case {
        const char* Born;
        const char* Retires;
        const char* Lives;
        int BirthYear;
        int RetirementAge;
        int LifeExpectancy;
    };
    for (const auto& [born, retires, lives, birthYear, retirementAge, lifeExpectancy] :
         {Case{"6/14/1950", "", "", 1950, 67, 83},
          {"1947", "60", "90", 1947, 70, 90},
          {"1957", "92", "91", 1957, 91, 91},
          {"1957", "66", "55", 1957, 60, 60},
          {"1890", "", "150", 1918, 99, 150},
          {"2030", "", "", 2017, 65, 76}}) {
        Enter(Line::PersonalDates, PersonalDate::BirthYear, born);
        Enter(Line::PersonalDates, PersonalDate::RetirementAge, retires);
        Enter(Line::PersonalDates, PersonalDate::LifeExpectancy, lives);
        Derive();
        EXPECT_EQ(Date(PersonalDate::BirthYear), birthYear) << born;
        EXPECT_EQ(Date(PersonalDate::RetirementAge), retirementAge) << born << " " << retires;
        EXPECT_EQ(Date(PersonalDate::LifeExpectancy), lifeExpectancy) << born << " " << lives;
    }
}

TEST_F(DerivationTest, EventsStayWithinThePlanAndALife) {
    Enter(Line::PersonalDates, PersonalDate::BirthYear, "1950");
    Enter(Line::PersonalDates, PersonalDate::RetirementAge, "70");
    Enter(Line::PersonalDates, PersonalDate::LifeExpectancy, "80");
    Enter(Line::PersonalDates, PersonalDate::BirthYear + Spouse, "1990");
    Enter(Line::PersonalDates, PersonalDate::DeathYear, "2040");
    Enter(Line::PersonalDates, PersonalDate::DeathYear + Spouse, "2060");
    Enter(Line::PersonalDates, PersonalDate::DisabilityYear, "2021");
    Enter(Line::PersonalDates, PersonalDate::DisabilityYear + Spouse, "2010");
    Derive();
    EXPECT_EQ(Date(PersonalDate::DeathYear), 2030);
    EXPECT_EQ(Date(PersonalDate::DeathYear + Spouse), 2047);
    EXPECT_EQ(Date(PersonalDate::DisabilityYear), 2020);
    EXPECT_EQ(Date(PersonalDate::DisabilityYear + Spouse), 2017);

    Household.CopyCommonData(Profile::ClientDeath);  // a what-if profile is about the same people
    const ProfileScope scope(Household, Profile::ClientDeath);
    Household.SetSetLineValue(Household.SetDirectory(Line::PersonalDates).First, 0, 1999);
    DerivePlanInputs(Household);
    EXPECT_EQ(Date(PersonalDate::BirthYear), 1950);
    EXPECT_EQ(Date(PersonalDate::DeathYear), 2030);
}

TEST_F(DerivationTest, EventsOfACoupleWaitForTheWedding) {
    Enter(Line::TaxFilingStatus, 1, "S");
    Enter(Line::TaxFilingStatus, 7, "J");
    Derive();
    EXPECT_EQ(Date(PersonalDate::DeathYear), 2023);
    EXPECT_EQ(Date(PersonalDate::DeathYear + Spouse), 2023);
    EXPECT_EQ(Date(PersonalDate::DisabilityYear), 2018) << "the client can be disabled before";
    EXPECT_EQ(Date(PersonalDate::DisabilityYear + Spouse), 2023);
    Enter(Line::PersonalDates, PersonalDate::DeathYear, "2020");
    Derive();
    EXPECT_EQ(Date(PersonalDate::DeathYear), 2020);
}

TEST_F(DerivationTest, TheFilingStatusWordFollowsTheEntries) {
    EXPECT_EQ(Household.FilingStatusText, "SINGLE");
    EXPECT_EQ(Household.GetLineValue(Line::MiscPlanningInfo, PlanningField::WillType), 1);
    Enter(Line::TaxFilingStatus, 1, "J");
    Derive();
    EXPECT_EQ(Household.FilingStatusText, "JOINT");
    EXPECT_EQ(Household.GetLineValue(Line::MiscPlanningInfo, PlanningField::WillType), 2);
    EXPECT_EQ(Household.GetLineValue(Line::TaxFilingStatus, 1), 1) << "a couple stays a couple";
    EXPECT_EQ(Household.GetLineValue(Line::TaxFilingStatus, 30), 1);
}

TEST_F(DerivationTest, PlanningInformationHasDefaults) {
    const auto field = [&](int index) {
        return Household.GetLineValue(Line::MiscPlanningInfo, index);
    };
    EXPECT_EQ(field(PlanningField::DiscountRate), 3);
    EXPECT_EQ(field(PlanningField::WithdrawalOrder), 100);

    Enter(Line::TaxFilingStatus, 1, "J");
    Derive();
    LoadedSet set(Household);
    set.Open(Line::MiscPlanningInfo, 0);
    EnterItemText(set, 0, 4, "2020");
    S239Default(set);
    set.StoreItems(true);
    DerivePlanInputs(Household);
    EXPECT_EQ(field(PlanningField::DefaultOwner), 8);
    EXPECT_EQ(field(PlanningField::WillType), 2);
    EXPECT_EQ(field(4), 2020) << "what the planner entered stays";
    EXPECT_TRUE(Household.Set239Adjusted);

    // A what-if profile starts from the base plan's.
    const ProfileScope scope(Household, Profile::Retirement);
    DerivePlanInputs(Household);
    EXPECT_EQ(field(4), 2020);
}

TEST_F(DerivationTest, CashOnHandHasADefaultForAllYears) {
    LoadedSet set(Household);
    set.Open(Line::CashOnHand, 0);
    S180Default(set);
    set.StoreItems(true);
    EXPECT_EQ(Household.GetLineValue(Line::CashOnHand, 1), 1000);
    EXPECT_EQ(Household.GetLineValue(Line::CashOnHand, 30), 1000);
}

// --- Index series -----------------------------------------------------------------------------

TEST_F(DerivationTest, IndexSeriesGrowWithTheEnteredInflation) {
    const double last = Factor(IndexSeries::From1983, 2016);
    const double limits = Factor(IndexSeries::From2001B, 2016);
    Enter(Line::TaxInflationRate, 1, "2");
    Enter(Line::TaxInflationRate, 3, "5");
    for (int pass = 0; pass < 2; ++pass) {  // a second pass changes nothing
        Derive();
        EXPECT_DOUBLE_EQ(Factor(IndexSeries::From1983, 2017), last * 1.02);
        EXPECT_DOUBLE_EQ(Factor(IndexSeries::From1983, 2019), last * 1.02 * 1.02 * 1.05);
        EXPECT_DOUBLE_EQ(Factor(IndexSeries::From2001B, 2018), limits * 1.02 * 1.02);
        EXPECT_EQ(Household.GetLineValue(Line::TaxInflationRate, 1), 2);
    }
    Start(2017, 99);
    EXPECT_EQ(Factor(IndexSeries::From2013, 2115), Factor(IndexSeries::From2013, 2016));
    EXPECT_EQ(Household.Index.LastYear(IndexSeries::From2013), 2116);
}

TEST_F(DerivationTest, YearsBeforeThePlanShareOneEntry) {
    Start(2020, 10);
    const double last = Factor(IndexSeries::From1983, 2016);
    Enter(Line::TaxInflationRate, 0, "9");
    Enter(Line::TaxInflationRate, 1, "2");
    Derive();
    EXPECT_DOUBLE_EQ(Factor(IndexSeries::From1983, 2017), last * std::cbrt(1.09));
    EXPECT_DOUBLE_EQ(Factor(IndexSeries::From1983, 2019), last * 1.09);
    EXPECT_DOUBLE_EQ(Factor(IndexSeries::From1983, 2020), last * 1.09 * 1.02);
}

TEST_F(DerivationTest, KnownYearsShowTheirRealInflation) {
    Start(2010, 10);
    Enter(Line::TaxInflationRate, 1, "50");
    Derive();
    const double real =
        100 * (Factor(IndexSeries::From1983, 2016) / Factor(IndexSeries::From1983, 2015) - 1);
    EXPECT_DOUBLE_EQ(Household.GetLineValue(Line::TaxInflationRate, 7), real);
    EXPECT_EQ(Household.GetLineValue(Line::TaxInflationRate, 8), 50);
    EXPECT_DOUBLE_EQ(Factor(IndexSeries::From1983, 2017),
                     1.5 * Factor(IndexSeries::From1983, 2016));
}

// The new plans of an office can begin in years whose inflation is known, an opened one later.
TEST(OpenedPlan, HasNoInflationOfOtherYears) {
    TestStation station;
    Plan plan(station);
    const std::string file = WritePlan(plan);
    station.Options.SetupStrings[SetupString::StartYear] = " 2014";
    const Plan opened = ReadPlan(station, file);
    EXPECT_EQ(opened.FirstPlanYear(), 2017);
    for (const int year : {1, 2, 3})
        EXPECT_EQ(opened.GetLineValue(Line::TaxInflationRate, year), 0);
}

// Whatever rate a plan holds, other computations can divide by the factors.
TEST_F(DerivationTest, FactorsStayPositiveNumbers) {
    Start(2020, 99);
    Enter(Line::TaxInflationRate, 0, "-250");
    for (const double rate : {-100.0, 99999999.0}) {
        const auto rates = General.ItemValues.Row(Line::TaxInflationRate - Line::TaxFilingStatus);
        std::ranges::fill(rates.subspan(1), rate);
        Derive();
        for (int year = 2017; year < 2119; ++year) {
            ASSERT_GT(Factor(IndexSeries::From1983, year), 0) << year;
            ASSERT_TRUE(std::isfinite(Factor(IndexSeries::From1983, year))) << year;
        }
    }
}

}  // namespace
}  // namespace zintra
