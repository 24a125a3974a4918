// Whole returns, from the household's income to the total tax, worked out by the tax rate schedules
// and worksheets of each year: Form 1040 with its Schedules A, D and SE and the Forms 4972, 5329,
// 6251, 8582, 8812, 8959 and 8960.
//
// Where the printed Tax Table applies (below 100,000, until 1991 below 50,000), the income ends in
// the middle of one of its rows: there the table has the tax of the schedule.
#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>

#include "engine/recalc.h"
#include "entry/evaluation.h"
#include "entry/household_text.h"
#include "platform/text.h"
#include "tax/federal_return.h"
#include "tax/itemized_deductions.h"
#include "tests/tax/return_fixture.h"

namespace zintra {
namespace {

using enum FilingStatus;
using namespace Line;

FederalYear ComputeFederalReturn(YearValues& year, TaxRun& run, const FederalReturnInputs& inputs) {
    StartFederalYear(run, year);
    FederalYear federal = StartFederalReturn(year, run, inputs);
    DeductExpenses(year, run);
    FinishFederalReturn(year, federal, run);
    return federal;
}

struct WholeReturn {
    const char* What;
    struct {
        int Year;
        FilingStatus Status;
        int Exemptions;
        int Born[8];  // client, spouse, children whose age matters; 0 ends them
    } Household;
    struct {
        int Line;
        double Value;
    } Entries[12];
    struct {
        double AdjustedGrossIncome;
        double Deduction;
        double ExemptionDeduction;
        double TaxableIncome;
        double IncomeTax;
        double MinimumTax;
        double Credits;
        double SelfEmploymentTax;
        double OtherTaxes;
        double TotalTax;
    } Form;
};

constexpr WholeReturn kReturns[] = {
    {"wages and savings interest",
     {1987, Single, 1, {1950}},
     {{ClientWages, 24200}, {TaxableInterestCash, 465}},
     {24665, 2540, 1900, 20225, 3407, 0, 0, 0, 0, 3407}},
    {"long-term gain at 28 %, personal interest at 65 %",
     {1987, Joint, 4, {1945, 1947}},
     {{ClientWages, 96000},
      {TaxableInterestCash, 4000},
      {LongTermGain, 42000},
      {StateTaxDeducted, 6200},
      {RealEstateTax, 2600},
      {HomeMortgageInterest, 9500},
      {Charity50Cash, 1500},
      {PersonalInterestExpense, 2000}},
     {142000, 21100, 7600, 113300, 29805, 0, 0, 0, 0, 29805}},
    {"retired couple, half of the benefits above 32,000",
     {1988, Joint, 2, {1920, 1922}},
     {{ClientPensionIncome, 26000},
      {SocialSecurityIncome, 12000},
      {TaxableInterestCash, 8475},
      {NonqualifiedDividendsCash, 6000}},
     {46475, 6200, 3900, 36375, 6317.5, 0, 0, 0, 0, 6317.5}},
    {"income above the 33 % bracket",
     {1988, Single, 1, {1940}},
     {{ClientWages, 145000},
      {TaxableInterestCash, 6000},
      {LongTermGain, 20000},
      {StateTaxDeducted, 9000},
      {RealEstateTax, 3000},
      {HomeMortgageInterest, 14000}},
     {171000, 26000, 1950, 143050, 40600, 0, 0, 0, 0, 40600}},
    {"self-employed before the deduction for half of the tax",
     {1989, Single, 1, {1952}},
     {{ClientBusinessIncome, 38000}, {TaxableInterestCash, 675}},
     {38675, 3100, 2000, 33575, 6989.5, 0, 0, 4948, 0, 11937.5}},
    {"separate return above the 33 % bracket",
     {1989, MarriedSeparate, 1, {1940}},
     {{ClientWages, 190000},
      {TaxableInterestCash, 3000},
      {StateTaxDeducted, 11000},
      {Charity50Cash, 2000}},
     {193000, 13000, 2000, 178000, 52971.75, 0, 0, 0, 0, 52971.75}},
    {"moved for a new job, minimum tax of 21 %",
     {1990, Joint, 3, {1945, 1948}},
     {{ClientWages, 130000},
      {TaxableInterestCash, 2000},
      {MovingExpense, 6000},
      {StateTaxDeducted, 24000},
      {RealEstateTax, 15000},
      {HomeMortgageInterest, 12000},
      {AmtIncomeAdjustment, 60000}},
     {132000, 57000, 6150, 68850, 15059.5, 14340.5, 0, 0, 0, 29400}},
    {"self-employed with half of the tax deducted",
     {1990, Joint, 4, {1950, 1950}},
     {{SpouseWages, 18000}, {ClientBusinessIncome, 45000}, {TaxableInterestCash, 1204}},
     {61025, 5450, 8200, 47375, 9046.5, 0, 0, 6358, 0, 15404.5}},
    {"exemptions and deductions cut, gain at 28 %",
     {1991, Joint, 4, {1943, 1945}},
     {{ClientWages, 210000},
      {TaxableInterestCash, 9000},
      {LongTermGain, 60000},
      {StateTaxDeducted, 17000},
      {RealEstateTax, 6000},
      {HomeMortgageInterest, 22000},
      {Charity50Cash, 5000}},
     {279000, 44630, 0, 234370, 63970.2, 0, 0, 0, 0, 63970.2}},
    {"parent with two children and the earned income credit",
     {1992, HeadOfHousehold, 3, {1962}},
     {{ClientWages, 15800}, {TaxableInterestCash, 75}},
     {15875, 5250, 6900, 3725, 558.75, 0, 853.48, 0, 0, -294.73}},
    {"top rate of 39.6 %",
     {1993, Single, 1, {1944}},
     {{ClientWages, 330000},
      {TaxableInterestCash, 20000},
      {LongTermGain, 50000},
      {StateTaxDeducted, 24000},
      {RealEstateTax, 9000},
      {HomeMortgageInterest, 18000}},
     {400000, 42253.5, 0, 357746.5, 116639.61, 0, 0, 0, 0, 116639.61}},
    {"retired couple with 85 % of the benefits taxed",
     {1994, Joint, 2, {1924, 1927}},
     {{ClientPensionIncome, 42000},
      {SocialSecurityIncome, 17000},
      {TaxableInterestCash, 11025},
      {FederalTaxFreeInterestCash, 3000},
      {NonqualifiedDividendsCash, 7500}},
     {74975, 7850, 4900, 62225, 12483, 0, 0, 0, 0, 12483}},
    {"child care credit lost to the minimum tax",
     {1994, Joint, 5, {1955, 1957}},
     {{ClientWages, 165000},
      {TaxableInterestCash, 3000},
      {StateTaxDeducted, 16000},
      {RealEstateTax, 12000},
      {HomeMortgageInterest, 9000},
      {AmtIncomeAdjustment, 70000},
      {ChildCare, 960}},
     {168000, 35314, 12005, 120681, 29715.61, 23834.39, 0, 0, 0, 53550}},
    {"business loss beside wages",
     {1995, Joint, 3, {1955, 1956}},
     {{ClientWages, 58000}, {ClientBusinessIncome, -14000}, {TaxableInterestCash, 875}},
     {44875, 6550, 7500, 30825, 4623.75, 0, 0, 0, 0, 4623.75}},
    {"parent with one child and the earned income credit",
     {1996, HeadOfHousehold, 2, {1966}},
     {{ClientWages, 15800}, {TaxableInterestCash, 125}},
     {15925, 5900, 5100, 4925, 738.75, 0, 1462.66, 0, 0, -723.91}},
    {"pension of 200,000: tax on excess distributions",
     {1996, Joint, 2, {1925, 1930}},
     {{ClientPensionIncome, 200000}, {TaxableInterestCash, 30000}},
     {230000, 8300, 2856, 218844, 63278.84, 0, 0, 0, 6750, 70028.84}},
    {"gain across the end of the 15 % bracket",
     {1997, Joint, 2, {1950, 1952}},
     {{ClientWages, 36000}, {TaxableInterestCash, 1475}, {LongTermGain, 30000}},
     {67475, 6900, 5300, 55275, 8198.75, 0, 0, 0, 0, 8198.75}},
    {"widower with a child",
     {1998, QualifyingWidow, 2, {1958, 0, 1990}},
     {{ClientWages, 61000}, {TaxableInterestCash, 1075}},
     {62075, 7100, 5400, 49575, 8375.5, 0, 400, 0, 0, 7975.5}},
    {"rental loss, half of the allowance left",
     {1998, Joint, 4, {1955, 1957}},
     {{ClientWages, 124000},
      {TaxableInterestCash, 1017},
      {NetInvestmentIncomeNoncash, -20000},
      {StateTaxDeducted, 6500},
      {RealEstateTax, 2500},
      {HomeMortgageInterest, 11000}},
     {112525.5, 20000, 10800, 81725.5, 17377.64, 0, 0, 0, 0, 17377.64}},
    {"retired, tax-free interest counts for the benefits",
     {1999, Single, 1, {1928}},
     {{ClientPensionIncome, 19000},
      {SocialSecurityIncome, 11000},
      {TaxableInterestCash, 4017},
      {FederalTaxFreeInterestCash, 5000}},
     {27275.5, 5350, 2750, 19175.5, 2876.33, 0, 0, 0, 0, 2876.33}},
    {"separate return with a loss of 20,000",
     {2000, MarriedSeparate, 1, {1950}},
     {{ClientWages, 57000}, {TaxableInterestCash, 1200}, {LongTermGain, -20000}},
     {56700, 3675, 2800, 50225, 11212.75, 0, 0, 0, 0, 11212.75}},
    {"child credit lowers the minimum tax",
     {2000, Joint, 6, {1958, 1960, 1988, 1990, 1993, 1996}},
     {{ClientWages, 64000},
      {TaxableInterestCash, 1025},
      {StateTaxDeducted, 4000},
      {RealEstateTax, 7000},
      {HomeMortgageInterest, 25000},
      {Charity50Cash, 4000},
      {AmtIncomeAdjustment, 60000}},
     {65025, 40000, 16800, 8225, 1233.75, 12032.75, 2000, 0, 0, 11266.5}},
    {"single, rate reduction credit of 300",
     {2001, Single, 1, {1970}},
     {{ClientWages, 38000}, {TaxableInterestCash, 575}},
     {38575, 4550, 2900, 31125, 5178.13, 0, 300, 0, 0, 4878.13}},
    {"couple with two children, rate reduction credit of 600",
     {2001, Joint, 4, {1965, 1966, 1992, 1995}},
     {{ClientWages, 71000}, {TaxableInterestCash, 875}},
     {71875, 7600, 11600, 52675, 8835.63, 0, 1800, 0, 0, 7035.63}},
    {"parent with a taxable income of 3,525",
     {2001, HeadOfHousehold, 3, {1972, 0, 1995, 1997}},
     {{ClientWages, 18600}, {TaxableInterestCash, 275}},
     {18875, 6650, 8700, 3525, 528.75, 0, 4165.93, 0, 0, -3637.18}},
    {"five-year gain in the 15 % bracket",
     {2002, Joint, 2, {1940, 1942}},
     {{ClientWages, 26000},
      {TaxableInterestCash, 1775},
      {LongTermGain, 6000},
      {FiveYearGain, 14000}},
     {47775, 7850, 6000, 33925, 3208.75, 0, 0, 0, 0, 3208.75}},
    {"10 % bracket",
     {2002, Single, 1, {1975}},
     {{ClientWages, 12000}, {TaxableInterestCash, 725}},
     {12725, 4700, 3000, 5025, 502.5, 0, 0, 0, 0, 502.5}},
    {"dividends and gain at 5 and 15 %",
     {2003, Joint, 2, {1950, 1952}},
     {{ClientWages, 52000},
      {TaxableInterestCash, 2575},
      {QualifiedDividendsCash, 8000},
      {LongTermGain, 20000}},
     {82575, 9500, 6100, 66975, 7563.75, 0, 0, 0, 0, 7563.75}},
    {"minimum tax through taxes and dependants",
     {2004, Joint, 7, {1958, 1960, 1990, 1992, 1994, 1997, 2000}},
     {{ClientWages, 265000},
      {TaxableInterestCash, 5000},
      {QualifiedDividendsCash, 4000},
      {StateTaxDeducted, 24000},
      {RealEstateTax, 14000},
      {HomeMortgageInterest, 12000},
      {Charity50Cash, 3000}},
     {274000, 49061, 11284, 213655, 50811.15, 9078.85, 0, 0, 0, 59890}},
    {"exemptions lost altogether",
     {2005, Single, 1, {1950}},
     {{ClientWages, 310000},
      {TaxableInterestCash, 9000},
      {StateTaxDeducted, 21000},
      {RealEstateTax, 7000},
      {HomeMortgageInterest, 16000}},
     {319000, 38808.5, 0, 280191.5, 79462.2, 1877.81, 0, 0, 0, 81340}},
    {"cuts at two thirds",
     {2006, Joint, 4, {1955, 1957}},
     {{ClientWages, 290000},
      {TaxableInterestCash, 8000},
      {QualifiedDividendsCash, 5000},
      {StateTaxDeducted, 12000},
      {RealEstateTax, 6000},
      {HomeMortgageInterest, 24000},
      {Charity50Cash, 6000}},
     {303000, 44950, 7744, 250306, 61682.48, 1703.52, 0, 0, 0, 63386}},
    {"parent with a child at college, above the child credit's age",
     {2007, HeadOfHousehold, 2, {1960, 0, 1989}},
     {{ClientWages, 54000}, {TaxableInterestCash, 1175}},
     {55175, 7850, 6800, 40525, 5518.75, 0, 0, 0, 0, 5518.75}},
    {"gain within the standard deduction",
     {2008, Joint, 2, {1940, 1941}},
     {{TaxableInterestCash, 3025},
      {QualifiedDividendsCash, 6000},
      {LongTermGain, 25000},
      {RealEstateTax, 2400}},
     {34025, 14000, 7000, 13025, 0, 0, 0, 0, 0, 0}},
    {"cuts at one third",
     {2008, Single, 1, {1950}},
     {{ClientWages, 215000},
      {TaxableInterestCash, 6000},
      {LongTermGain, 30000},
      {StateTaxDeducted, 11000},
      {RealEstateTax, 5000},
      {HomeMortgageInterest, 15000}},
     {251000, 30089.5, 2636.67, 218273.83, 52381.12, 2007.89, 0, 0, 0, 54389}},
    {"three children, credits paid out",
     {2009, Joint, 5, {1975, 1976, 2000, 2003, 2006}},
     {{ClientWages, 29500}, {TaxableInterestCash, 125}},
     {29625, 11400, 18250, 0, 0, 0, 6928.53, 0, 0, -6928.53}},
    {"large gain, no cuts",
     {2010, Joint, 2, {1948, 1950}},
     {{ClientWages, 90000},
      {TaxableInterestCash, 15025},
      {QualifiedDividendsCash, 25000},
      {LongTermGain, 600000},
      {StateTaxDeducted, 30000},
      {RealEstateTax, 12000},
      {Charity50Cash, 20000}},
     {730025, 62000, 7300, 660725, 93430, 17585.25, 0, 0, 0, 111015.25}},
    {"self-employed in a year of the lower payroll tax",
     {2011, Single, 1, {1970}},
     {{ClientBusinessIncome, 62000}, {TaxableInterestCash, 1504}},
     {59125, 5800, 3700, 49625, 8531.25, 0, 0, 7615, 0, 16146.25}},
    {"minimum tax with a large gain",
     {2012, Joint, 4, {1955, 1958, 1997, 2000}},
     {{ClientWages, 150000},
      {TaxableInterestCash, 6025},
      {QualifiedDividendsCash, 10000},
      {LongTermGain, 260000},
      {StateTaxDeducted, 38000},
      {RealEstateTax, 16000},
      {HomeMortgageInterest, 9000}},
     {426025, 63000, 15200, 347825, 52016.25, 23591.88, 0, 0, 0, 75608.13}},
    {"both surtaxes, cuts, gain at 20 %",
     {2013, Joint, 4, {1958, 1960, 1998, 2001}},
     {{ClientWages, 520000},
      {TaxableInterestCash, 20000},
      {QualifiedDividendsCash, 15000},
      {LongTermGain, 90000},
      {StateTaxDeducted, 40000},
      {RealEstateTax, 15000},
      {HomeMortgageInterest, 18000},
      {Charity50Cash, 10000}},
     {645000, 72650, 0, 572350, 153716.6, 7053.4, 0, 0, 7180, 167950}},
    {"separate return with surtaxes",
     {2013, MarriedSeparate, 1, {1960}},
     {{ClientWages, 240000},
      {TaxableInterestCash, 12000},
      {LongTermGain, 20000},
      {StateTaxDeducted, 12000},
      {Charity50Cash, 1500}},
     {272000, 9840, 0, 262160, 73718.36, 863.14, 0, 0, 2251, 76832.5}},
    {"gain at 0, 15 and 20 %",
     {2014, Single, 1, {1950}},
     {{ClientWages, 18000}, {TaxableInterestCash, 2025}, {LongTermGain, 480000}},
     {500025, 6200, 0, 493825, 74512.5, 3586.5, 0, 0, 11400.95, 89499.95}},
    {"widow with investment income",
     {2014, QualifyingWidow, 3, {1968, 0, 2000, 2003}},
     {{ClientWages, 228000},
      {TaxableInterestCash, 9000},
      {QualifiedDividendsCash, 16000},
      {LongTermGain, 30000},
      {StateTaxDeducted, 14000},
      {RealEstateTax, 7000},
      {HomeMortgageInterest, 16000}},
     {283000, 37000, 11850, 234150, 46829, 3367.5, 0, 0, 1506, 51702.5}},
    {"wages and a practice above the Medicare threshold",
     {2015, Joint, 2, {1962, 1963}},
     {{ClientWages, 180000},
      {SpouseBusinessIncome, 150000},
      {TaxableInterestCash, 4000},
      {StateTaxDeducted, 20000},
      {RealEstateTax, 8000},
      {HomeMortgageInterest, 14000}},
     {324644, 41557.68, 7040, 276046.32, 66624.29, 3918.11, 0, 18711, 768.73, 90022.13}},
    {"retired couple without tax on gains",
     {2015, Joint, 2, {1945, 1947}},
     {{ClientPensionIncome, 21000},
      {SocialSecurityIncome, 24000},
      {TaxableInterestCash, 1500},
      {QualifiedDividendsCash, 12000},
      {LongTermGain, 10000}},
     {61125, 15100, 8000, 38025, 1602.5, 0, 0, 0, 0, 1602.5}},
    {"parent with two children",
     {2016, HeadOfHousehold, 3, {1982, 0, 2006, 2010}},
     {{ClientWages, 31700}, {TaxableInterestCash, 75}},
     {31775, 9300, 12150, 10325, 1032.5, 0, 4711, 0, 0, -3678.5}},
    {"depreciation taken back and a collection sold",
     {2016, Joint, 2, {1950, 1952}},
     {{ClientWages, 101000},
      {TaxableInterestCash, 3025},
      {QualifiedDividendsCash, 4000},
      {LongTermGain, 35000},
      {Rate28Gain, 25000},
      {Rate25Gain, 40000}},
     {208025, 13850, 8100, 186075, 34911.25, 0, 0, 0, 0, 34911.25}},
    {"medical expenses above 7.5 %",
     {2017, Single, 1, {1940}},
     {{ClientPensionIncome, 52000},
      {SocialSecurityIncome, 26000},
      {TaxableInterestCash, 6039},
      {QualifiedDividendsCash, 3000},
      {Medicine, 24000},
      {RealEstateTax, 6000},
      {Charity50Cash, 2000}},
     {83139, 25764.58, 4050, 53324.43, 8769.86, 0, 0, 0, 0, 8769.86}},
    {"minimum tax through state taxes",
     {2017, Joint, 5, {1970, 1971, 2002, 2004, 2007}},
     {{ClientWages, 390000},
      {TaxableInterestCash, 6000},
      {QualifiedDividendsCash, 8000},
      {StateTaxDeducted, 34000},
      {RealEstateTax, 22000},
      {HomeMortgageInterest, 16000},
      {Charity50Cash, 5000}},
     {404000, 74294, 5265, 324441, 80842.53, 13488.47, 0, 0, 1792, 96123}},
    {"business loss above all income",
     {2017, Single, 1, {1980}},
     {{ClientWages, 9000}, {ClientBusinessIncome, -45000}, {TaxableInterestCash, 300}},
     {-35700, 6350, 4050, 0, 0, 0, 0, 0, 0, 0}},
};

class WholeReturns : public testing::TestWithParam<WholeReturn> {
  protected:
    void Enter(const WholeReturn& form) {
        const auto& [year, status, exemptions, born] = form.Household;
        Home.Data.SetFirstPlanYear(year);
        Home.Born(born[0], born[1]);
        int dsi = 0;
        for (int child = 2; born[child] != 0; ++child) Home.AddChild(++dsi, born[child]);
        Year = Home.Year(year, status);
        Year[TotalDependents] = exemptions;
        for (const auto& [line, value] : form.Entries) {
            if (line == 0) break;
            Year[line] = value;
            if (line == PersonalInterestExpense) Home.Add(line, PersonalLoans, ++dsi, value);
            // a rental that its owner takes part in
            if (line == NetInvestmentIncomeNoncash) {
                Passive.Rental.Losses = Passive.RentalAmt.Losses = -value;
            }
        }
    }
    ReturnFixture Home;
    PayrollTaxTable PayrollTaxes{Home.Station.Disk.ReadProgramFile("KTTXTB91.QVN")};
    PassiveActivityTotals Passive;
    YearValues Year;
};

TEST_P(WholeReturns, HaveTheTaxOfTheForms) {
    SCOPED_TRACE(std::to_string(GetParam().Household.Year) + ", " + GetParam().What);
    Enter(GetParam());
    const FederalYear federal = ComputeFederalReturn(
        Year, Home.Run, {.Income = {.PayrollTaxes = PayrollTaxes, .Passive = Passive}});

    const auto& form = GetParam().Form;
    constexpr double kDollar = 1;
    EXPECT_NEAR(Year[AdjustedGrossIncome], form.AdjustedGrossIncome, kDollar);
    EXPECT_NEAR(Year[AllowedDeductions], form.Deduction, kDollar);
    EXPECT_NEAR(Year[PersonalExemptions], form.ExemptionDeduction, kDollar);
    EXPECT_NEAR(Year[Line::TaxableIncome], form.TaxableIncome, kDollar);
    EXPECT_NEAR(federal.Regular.Tax, form.IncomeTax, kDollar);
    EXPECT_NEAR(Year[AlternativeMinimumTax], form.MinimumTax, kDollar);
    EXPECT_NEAR(Year[SelfEmploymentTax], form.SelfEmploymentTax, kDollar);
    const double otherTaxes = Year[Surtaxes] + Year[RetirementPlanExciseTax];
    EXPECT_NEAR(otherTaxes, form.OtherTaxes, kDollar);
    EXPECT_NEAR(federal.Regular.Tax + otherTaxes - Year[NetRegularTax], form.Credits, kDollar);
    EXPECT_NEAR(Year[FederalIncomeTax], form.TotalTax, kDollar);
}

// The same household, entered as a planner does.
void EnterAsSets(const WholeReturn& form, Plan& plan) {
    const auto& [year, status, exemptions, born] = form.Household;
    const std::string of = std::to_string(year) + "|";
    std::string sets = "plan|" + of + "1\n13|Tax\n|13|Filing Status for " + of +
                       FilingStatusLetter(status) + "\n|14|Exemptions for " + of +
                       std::to_string(exemptions) + "\n|24|Client's Date of Birth|1/1/" +
                       std::to_string(born[0]) + "\n";
    if (born[1] != 0) sets += "|24|Spouse's Date of Birth|1/1/" + std::to_string(born[1]) + "\n";
    for (int child = 2; born[child] != 0; ++child) {
        sets += "187|Child\n|187|Year of Birth|" + std::to_string(born[child]) + "\n";
    }
    EnterHousehold(plan, Replace(sets, "|", "\t"));
    for (const auto& [line, value] : form.Entries) {
        if (line == 0) break;
        LoadedSet set(plan);
        set.Open(line == StateTaxDeducted ? StateAndLocalTax : line, 0);
        EnterItemText(set, 0, 1, DecimalText(value));
        if (line == NetInvestmentIncomeNoncash) {
            EnterItemText(set, set.CharacteristicsItem(), CharacteristicsField::ActivityKind, "3");
        }
        set.StoreItems(true);
    }
}

TEST_P(WholeReturns, HaveTheSameTaxInAPlan) {
    Plan plan(Home.Station);
    EnterAsSets(GetParam(), plan);
    Computation(plan).Recalculate();
    const auto at = [&](int line) { return plan.GetLineValue(line, 1); };
    const auto& form = GetParam().Form;
    constexpr double kDollar = 1;
    EXPECT_NEAR(at(AdjustedGrossIncome), form.AdjustedGrossIncome, kDollar);
    EXPECT_NEAR(at(AllowedDeductions), form.Deduction, kDollar);
    EXPECT_NEAR(at(Line::TaxableIncome), form.TaxableIncome, kDollar);
    EXPECT_NEAR(at(AlternativeMinimumTax), form.MinimumTax, kDollar);
    EXPECT_NEAR(at(SelfEmploymentTax), form.SelfEmploymentTax, kDollar);
    EXPECT_NEAR(at(FederalIncomeTax), form.TotalTax, kDollar);
}

// A loss is carried on as long as there is no taxable income that it could lower.
TEST(FederalReturn, AnUnusedCapitalLossWaits) {
    ReturnFixture home;
    const PayrollTaxTable payrollTaxes(home.Station.Disk.ReadProgramFile("KTTXTB91.QVN"));
    const auto carried = [&](double pension) {
        YearValues year =
            home.Year(2016, Single, {{ClientPensionIncome, pension}, {LongTermGain, -10000}});
        ComputeFederalReturn(
            year, home.Run,
            {.Income = {.PayrollTaxes = payrollTaxes, .Passive = PassiveActivityTotals{}}});
        return year[CapitalLossCarryover];
    };
    EXPECT_EQ(carried(40000), 7000);
    EXPECT_EQ(carried(8300), 8000);  // 2,000 above the standard deduction of 6,300
    EXPECT_EQ(carried(5000), 10000);
}

std::string NameOf(const testing::TestParamInfo<WholeReturn>& info) {
    std::string name = std::to_string(info.param.Household.Year) + "_" + info.param.What;
    std::ranges::replace_if(
        name, [](unsigned char c) { return !std::isalnum(c); }, '_');
    return name;
}
INSTANTIATE_TEST_SUITE_P(Published, WholeReturns, testing::ValuesIn(kReturns), NameOf);

}  // namespace
}  // namespace zintra
