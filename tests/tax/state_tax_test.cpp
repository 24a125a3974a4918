#include "tax/state_tax.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/tables/jurisdictions.h"
#include "tax/federal_return.h"
#include "tests/tax/states/state_fixture.h"

namespace zintra {
namespace {

using enum FilingStatus;

// --- Payment ---------------------------------------------------------------------------------

// The share paid within the year is entered in percent, an amount with a minus sign.
TEST(StateTaxPayment, LeavesABalanceForTheNextYear) {
    const struct {
        double Entry;
        int YearIndex;
        double StatePaid, LocalPaid, StateDue, LocalDue, StateOverpaid, LocalOverpaid;
    } cases[] = {
        {0, 1, 5000, 1000, 0, 0, 0, 0},
        {90, 1, 4500, 900, 500, 100, 0, 0},
        {150, 1, 7500, 1500, 0, 0, 2500, 500},
        {-5200, 1, 5200, 0, 800, 0, 0, 0},
        {-6400, 1, 6400, 0, 0, 0, 400, 0},
        {-5999, 1, 5999, 0, 0, 0, 0, 0},  // a settled tax, rounded
        {-1, 2, 5500, 0, 500, 0, 0, 0},   // as much as last year's tax
    };
    for (const auto& c : cases) {
        std::array<double, LineCount> before{};
        before[Line::StateAndLocalIncomeTax] = 5500;
        YearValues year;
        year.Year = 2000;
        year.YearIndex = c.YearIndex;
        year.Before = before;
        year[Line::StateTaxPaidInYearPercent] = c.Entry;
        year[Line::StateIncomeTax] = 4800;
        year[Line::StateAndLocalTax] = 200;
        year[Line::LocalIncomeTax] = 1000;
        year[Line::StateAndLocalIncomeTax] = 6000;
        year[Line::LocalTaxDue] = 77;  // of an earlier pass
        PayStateTax(year);
        const std::array results{year[Line::StateTaxPaid],     year[Line::LocalTaxPaid],
                                 year[Line::StateTaxDue],      year[Line::LocalTaxDue],
                                 year[Line::StateTaxOverpaid], year[Line::LocalTaxOverpaid]};
        const std::array expected{c.StatePaid, c.LocalPaid,     c.StateDue,
                                  c.LocalDue,  c.StateOverpaid, c.LocalOverpaid};
        for (std::size_t i = 0; i < results.size(); ++i) {
            EXPECT_NEAR(results[i], expected[i], 1e-9) << c.Entry << " result " << i;
        }
    }
}

TEST(StateTaxPayment, SalesTaxIsDeductedWhenItWasMore) {
    const struct {
        int Year;
        double SalesTax, PaidForYearBefore, Deducted, IncomeTaxDeducted;
    } cases[] = {
        {2003, 3000, 0, 0, 2500},  {2004, 3000, 0, 3000, 0},   {2008, 2400, 0, 0, 2500},
        {2017, 3000, 0, 3000, 0},  {2017, 3000, 400, 2600, 0},  // with the 400 it comes to 3,000
        {2017, 3000, 600, 0, 2500}};
    for (const double entry : {100.0, -2500.0}) {
        for (const auto& c : cases) {
            YearValues year;
            year.Year = c.Year;
            year[Line::StateTaxPaidInYearPercent] = entry;
            year[Line::StateIncomeTax] = year[Line::StateAndLocalIncomeTax] = 2500;
            year[Line::SalesTax] = c.SalesTax;
            YearValues before;
            before[Line::StateTaxDue] = c.PaidForYearBefore;
            year.Before = before.Lines;
            PayStateTax(year);
            EXPECT_EQ(year[Line::SalesTaxDeducted], c.Deducted) << c.Year << ' ' << entry;
            EXPECT_EQ(year[Line::StateTaxDeducted], c.IncomeTaxDeducted) << c.Year << ' ' << entry;
        }
    }
}

TEST(StateTaxPayment, CreditsPaidOutAreNoNegativeDeduction) {
    YearValues year;
    year.Year = 2017;
    year[Line::StateIncomeTax] = year[Line::StateAndLocalIncomeTax] = -955;
    PayStateTax(year);
    EXPECT_EQ(year[Line::StateTaxPaid], -955);
    EXPECT_EQ(year[Line::StateTaxDeducted], 0);

    // What was paid for the year before stays deducted, where there are no sales taxes.
    YearValues before;
    before[Line::StateTaxDue] = 300;
    year.Before = before.Lines;
    PayStateTax(year);
    EXPECT_EQ(year[Line::SalesTaxDeducted], 0);
}

// --- Formulas --------------------------------------------------------------------------------

TEST(TaxFormula, IsReadAsAWholeOrNotAtAll) {
    const struct {
        const char* Entry;
        double AddedIncome, FixedTax, FederalTaxShare, Rate;
    } good[] = {
        {"X2.5", 0, 0, 0, 0.025},    {" 2000 y 5% ", 2000, 0, 0, 0.05},
        {"150Z1", 0, 150, 0, 0.01},  {"$0z3.5", 0, 0, 0, 0.035},
        {"150U2", 0, 150, 1, 0.02},  {"150.5U2", 0, 150, 0.5, 0.02},
        {".25U4", 0, 0, 0.25, 0.04}, {"-500X5", -500, 0, 0, 0.05},
    };
    for (const auto& c : good) {
        ASSERT_TRUE(IsTaxFormula(c.Entry)) << c.Entry;
        const auto formula = ReadTaxFormula(c.Entry);
        ASSERT_TRUE(formula) << c.Entry;
        EXPECT_DOUBLE_EQ(formula->AddedIncome, c.AddedIncome) << c.Entry;
        EXPECT_DOUBLE_EQ(formula->FixedTax, c.FixedTax) << c.Entry;
        EXPECT_DOUBLE_EQ(formula->FederalTaxShare, c.FederalTaxShare) << c.Entry;
        EXPECT_DOUBLE_EQ(formula->Rate, c.Rate) << c.Entry;
    }
    for (const char* bad : {"1x2y3", "Yonkers", "X", "1,000Z5", "12tZ5", "Z5 of income", "1.2.x3U4",
                            "XX5", "1e5X2", "Z3.5.1", "Znan", "infZ5"}) {
        EXPECT_FALSE(ReadTaxFormula(bad)) << bad;
    }
    EXPECT_FALSE(IsTaxFormula("5000"));
}

constexpr double kUnknownState = 499;  // no state has this code

struct StateTaxTest : testing::Test, StateFixture {
    void Enter(int line, const char* entry, double value = 0) {
        Set(1, Line::TaxFilingStatus, line, 1, value);
        EntryTexts texts;
        texts[1] = entry;
        Data.SetSetLineTexts(Data.FindSetLine(line, 1), PackEntryTexts(texts));
    }
    // The household that all formulas are tried on.
    YearValues Income(double stateCode) {
        return Return(2000, Single, stateCode, 80000,
                      {{Line::RealEstateTax, 4000},
                       {Line::OtherTaxes, 500},
                       {Line::Charity50Cash, 3500},
                       {Line::FederalTaxFreeInterestCash, 700},
                       {Line::FederalTaxFreeInterestNoncash, 300},
                       {Line::StateTaxFreeInterestCash, 1500},
                       {Line::StateTaxFreeInterestNoncash, 500},
                       {Line::EnteredStateTaxRefund, 600},
                       {Line::FormulaBaseXAdjustment, 10000},
                       {Line::FormulaBaseYZAdjustment, 20000}});
    }
};

TEST_F(StateTaxTest, FormulasTaxTheIncomeOfTheirLetter) {
    const struct {
        const char* Entry;
        double WithoutState;
        double BesideState;
    } cases[] = {
        {"1000X10", 8940, 7940},                // 80,000 + 1,000 - 2,000 - 600, and 10,000
        {"1000Y10", 9140, 7400},                // 72,000 after deductions
        {"1000Z10", 1000 + 9040, 1000 + 9040},  // 72,000 + 1,000 - 2,000 - 600 + 20,000
    };
    Data.SetFirstPlanYear(2000);
    for (const auto& c : cases) {
        Enter(Line::LocalTaxFormula, c.Entry);
        for (const double code : {0.0, kUnknownState}) {
            YearValues year = Income(code);
            Compute(year);
            EXPECT_EQ(year[Line::LocalIncomeTax], code == 0 ? c.WithoutState : c.BesideState)
                << c.Entry << ' ' << code;
            EXPECT_EQ(year[Line::StateIncomeTax], 0);
        }
    }
}

TEST_F(StateTaxTest, AFormulaCanTakeTheFederalTaxOffTheIncome) {
    Data.SetFirstPlanYear(2000);
    Enter(Line::StateTaxFormula, "U5");
    YearValues year = Return(2000, Single, 0, 60000);
    StartFederalYear(StateFixture::Run, year);
    FederalYear federal = PrepareFederalYear(year, StateFixture::Run);
    const StateYear state = PrepareStateYear(year, StateFixture::Run);
    EXPECT_TRUE(state.NeedsPasses);
    for (int pass = 1; pass <= 3; ++pass) {
        ComputeStateTax(year, state, federal, StateFixture::Run, pass);
        FinishFederalReturn(year, federal, StateFixture::Run);
    }
    // The federal tax on 52,800 is 3,937.50 and 28 % of the income above 26,250.
    EXPECT_EQ(year[Line::StateIncomeTax], 2431);
    EXPECT_EQ(year[Line::StateTax1], 52800);
    EXPECT_EQ(year[Line::StateTax4], 52800);

    // The steps of a state's own return stay.
    YearValues illinois = Return(2000, Single, 131, 60000);
    Compute(illinois);
    EXPECT_EQ(illinois[Line::StateTax1], 60000);
}

TEST_F(StateTaxTest, ANumberIsTheTaxItself) {
    Data.SetFirstPlanYear(2000);
    Enter(Line::StateTaxFormula, "1200", 1200);
    YearValues year = Return(2000, Single, 0, 60000, {{Line::StateTaxFormula, 1200}});
    Compute(year);
    EXPECT_EQ(year[Line::StateIncomeTax], 1200);
    EXPECT_EQ(year[Line::StateAndLocalIncomeTax], 1200);
}

TEST_F(StateTaxTest, AFormulaThatCantBeReadIsRefusedOnce) {
    Data.SetFirstPlanYear(2000);
    Enter(Line::LocalTaxFormula, "3% of Z");
    for (int run = 0; run < 2; ++run) {
        YearValues year = Return(2000, Single, 0, 60000);
        Compute(year);
        EXPECT_EQ(year[Line::LocalIncomeTax], 0);
    }
    ASSERT_EQ(Station.Planner.Shown.size(), 1);
    EXPECT_TRUE(Station.Planner.Said("Local Tax Formula \"3% of Z\" can't be read"));
}

// --- States ----------------------------------------------------------------------------------

TEST_F(StateTaxTest, ACodeThatNoStateHasIsNamedOnce) {
    Station.Log.WriteDatedLogEntry("begin");
    for (const int yearNumber : {2017, 2018}) {
        YearValues year = Return(yearNumber, Joint, kUnknownState, 90000);
        Compute(year);
        EXPECT_EQ(year[Line::StateAndLocalIncomeTax], 0);
    }
    ASSERT_EQ(Station.Planner.Shown.size(), 1);
    EXPECT_TRUE(Station.Planner.Said(
        "The tax of a state with the code 499 can't be computed: the plan counts none"));
    const std::string log = Station.Disk.Read(Station.Log.FilePath());
    const std::size_t first = log.find("code 499");
    EXPECT_NE(first, std::string::npos);
    EXPECT_EQ(log.find("code 499", first + 1), std::string::npos);

    Data.ResetPlan(10);  // another plan
    YearValues year = Return(2017, Joint, kUnknownState, 90000, {{Line::StateTaxFormula, 1200}});
    Compute(year);
    EXPECT_EQ(Station.Planner.Shown.size(), 2);
    EXPECT_TRUE(Station.Planner.Said("the plan counts what the State Tax Formula gives"));
}

TEST_F(StateTaxTest, TheFilingStatusNoneSwitchesAllIncomeTaxesOff) {
    Data.SetFirstPlanYear(2017);
    Enter(Line::LocalTaxFormula, "X3");
    for (const Jurisdiction& state : Jurisdictions()) {
        YearValues year = Return(2017, None, state.FirstCode, 150000);
        Compute(year);
        EXPECT_EQ(year[Line::StateAndLocalIncomeTax], 0) << state.Name;
    }
}

// Medical bills that an insurance has paid are no expenses of the household.
TEST_F(StateTaxTest, CareThatIsPaidForLowersNoTax) {
    for (const Jurisdiction& state : Jurisdictions()) {
        const auto tax = [&](double bills, double covered) {
            YearValues year = Return(2017, Single, state.FirstCode, 60000,
                                     {{Line::MedicalPremium, 9000},
                                      {Line::OtherMedical, bills},
                                      {Line::LongTermCare, covered}});
            Compute(year);
            return year[Line::StateIncomeTax];
        };
        EXPECT_EQ(tax(60000, 60000), tax(0, 0)) << state.Name;
    }
}

// The names and inputs that planners see come from a file of their own.
TEST(Jurisdictions, HaveNamesForAllTheirCodes) {
    TestStation station;
    Plan plan(station);
    for (const Jurisdiction& state : Jurisdictions()) {
        for (int code = state.FirstCode; code <= state.LastCode; ++code) {
            EXPECT_EQ(station.States.BuildStateSets(plan, code), code) << state.Name;
        }
    }
}

TEST(Jurisdictions, AreFoundByTheirWholeCode) {
    EXPECT_STREQ(FindJurisdiction(13)->Name, "New York");
    EXPECT_STREQ(FindJurisdiction(36)->Name, "California");
    EXPECT_STREQ(FindJurisdiction(72)->Name, "Massachusetts");
    for (const double code : {0.0, 10.0, 27.0, 101.5, 500.0}) {
        EXPECT_EQ(FindJurisdiction(code), nullptr) << code;
    }
}

// Its first pass only serves to find the federal tax.
TEST_F(StateTaxTest, AYearOfSeveralPassesBeginsWithoutTheStatesTax) {
    YearValues year = Return(2017, Single, 11, 50000);
    Compute(year);
    EXPECT_GT(year[Line::StateIncomeTax], 2000);
    Compute(year, 1);
    EXPECT_EQ(year[Line::StateIncomeTax], 0);
    EXPECT_EQ(year[Line::StateTax13], 0);
}

TEST_F(StateTaxTest, StatesSeeFundDistributionsAsInterest) {
    Federal.Income.FromObligations.QualifiedCash = 1000;
    YearValues year =
        Return(2017, Single, 11, 50000,
               {{Line::QualifiedDividendsCash, 1500}, {Line::StateTaxFreeInterestCash, 200}});
    Compute(year);
    EXPECT_EQ(year[Line::StateTax13], 50000 - 1200);
    EXPECT_EQ(year[Line::QualifiedDividendsCash], 1500);
    EXPECT_EQ(year[Line::StateTaxFreeInterestCash], 200);
}

// Three years of a nonresident with losses to carry, or of a resident of the city.
std::vector<double> Project(TestStation& station, bool resident) {
    Plan plan(station);
    plan.SetFirstPlanYear(resident ? 2003 : 2015);
    int owner = 0;
    const int gain = plan.CreateSetLine(Line::LongTermGain, 9, Line::Stocks, owner, 257, "");
    const int share = plan.CreateSetLine(Line::Characteristics, 9, Line::Stocks, owner, 257, "");
    plan.SetSetLineValue(gain, 1, resident ? 4000 : -20000);
    plan.SetSetLineValue(share, 6, 100);

    TaxRun run(plan);
    std::vector<double> results;
    for (int index = 1; index <= 3; ++index) {
        YearValues year;
        year.YearIndex = index;
        year.Year = plan.CalendarYear(index);
        year.Status = resident ? Joint : Single;
        year[Line::StateTaxCode] = resident ? 13 : 12;
        year[Line::ClientWages] = year[Line::AdjustedGrossIncome] = 180000;
        year[Line::TotalDependents] = 1;
        SetFederalAmounts(run, year.Year, year.Status, 0, 1);
        ComputeStateTax(year, PrepareStateYear(year, run), {}, run);
        run.State = run.NextState;
        results.insert(results.end(), year.Lines.begin(), year.Lines.end());
    }
    return results;
}

TEST(StateTax, DoesntDependOnThePlansComputedBefore) {
    TestStation station;
    const auto resident = Project(station, true);
    const auto nonresident = Project(station, false);
    EXPECT_NE(resident, nonresident);
    EXPECT_EQ(Project(station, false), nonresident);
    EXPECT_EQ(Project(station, true), resident);
}

}  // namespace
}  // namespace zintra
