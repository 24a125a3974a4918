/*
 * Runs the federal tax computation on small households and compares the resulting lines with known
 * amounts. A Return loads the year's tables when it is created; a test then enters income and
 * deductions and calls Compute. For a following year EndYear hands on the carryovers and lines,
 * and Start then empties the year. Income is given and not derived, so a test that needs wages or
 * Medicare earnings passes them to Compute.
 */
#include "tax/federal_tax.h"

#include <gtest/gtest.h>

#include "tests/tax/household.h"

namespace zintra {
namespace {

// A household whose income and deductions are known, with the program's tables of the year.
struct Return : Household {
    TaxRun Run{Data};
    YearValues Year;
    // Year.Before refers to this vector and is no snapshot: tests write here after Start, and the
    // figures still reach the computation.
    std::vector<double> Before = std::vector<double>(LineCount);

    explicit Return(int year, FilingStatus status = FilingStatus::Joint) { Start(year, status); }

    // Clears the lines and YearIndex, which must be entered again afterwards. Run is kept, and
    // with it the carryovers from EndYear.
    void Start(int year, FilingStatus status) {
        Year = {};
        Year.Year = year;
        Year.Status = status;
        Year.Before = Before;
        SetFederalAmounts(Run, year, status, 0, 2);
    }
    // Uses one figure as both the standard and the allowed deduction, so a test that itemizes has
    // to correct StandardDeduction afterwards. Taxable income stops at 0.
    void SetIncome(double adjustedGrossIncome, double deductions, double exemptions) {
        Year[Line::AdjustedGrossIncome] = adjustedGrossIncome;
        Year[Line::StandardDeduction] = deductions;
        Year[Line::AllowedDeductions] = deductions;
        Year[Line::PersonalExemptions] = exemptions;
        Year[Line::TaxableIncome] = NotNegative(adjustedGrossIncome - deductions - exemptions);
    }
    // The income goes in between the two steps because the first creates the FederalYear that the
    // second reads. What the next year takes over is in the returned Next.
    FederalYear Compute(const AgiResults& income = {}) {
        FederalYear federal = PrepareFederalYear(Year, Run);
        federal.Income = income;
        ComputeFederalTax(Year, federal, Run);
        return federal;
    }
    // Has to run before Start, which clears the lines saved here.
    void EndYear(const FederalYear& federal) {
        Run.Carryover = federal.Next;
        Before.assign(Year.Lines.begin(), Year.Lines.end());
    }
};

void ExpectLines(const YearValues& year, std::initializer_list<std::pair<int, double>> lines) {
    for (const auto& [line, value] : lines)
        EXPECT_NEAR(year[line], value, 0.005) << "line " << line;
}

TEST(FederalTax, ReturnOf2012) {
    // Form 1040 of a couple with one child: wages 80,000, interest 2,000, qualified dividends
    // 3,000, long-term gain 15,000. Taxable income 76,700, of it 58,700 ordinary: 7,938.75.
    // Of the gains and dividends 12,000 fall into the 0% zone, 6,000 are taxed 15%.
    Return form(2012);
    form.SetIncome(100000, 11900, 11400);
    form.AddChild(1, 2002);
    form.Year[Line::LongTermGain] = 15000;
    form.Year[Line::NetCapitalGain] = 15000;
    form.Year[Line::QualifiedDividends] = 3000;
    form.Year[Line::FederalTaxPaidInYearPercent] = 80;
    form.Compute();
    // The tax of 900 on 18,000 of gains and dividends averages 5 %, hence 750 and 150. The
    // distances to the brackets are measured from the ordinary 58,700: 41,300 down to 17,400 and
    // 12,000 up to 70,700. Of the 7,838.75 left after the child credit, 80 % is paid.
    ExpectLines(form.Year, {{Line::GrossFederalTax, 8838.75},
                            {Line::CapitalGainTax, 750},
                            {Line::CapitalGainRate, 5},
                            {Line::QualifiedDividendTax, 150},
                            {Line::DividendTaxRate, 5},
                            {Line::FederalTaxBracket, 15},
                            {Line::PreviousBracket, 10},
                            {Line::NextBracket, 25},
                            {Line::DollarsToPreviousBracket, 41300},
                            {Line::DollarsToNextBracket, 12000},
                            {Line::ChildTaxCredit, 1000},
                            {Line::AlternativeMinimumTax, 0},
                            {Line::NetRegularTax, 7838.75},
                            {Line::FederalIncomeTax, 7838.75},
                            {Line::FederalTaxPaid, 6271},
                            {Line::FederalTaxDueNextYear, 1567.75},
                            {Line::FederalTaxDue, 1567.75}});
}

TEST(FederalTax, HighIncomeOf2013PaysTheSurtaxes) {
    // Taxable income 480,000, all wages but 60,000 of interest. Schedule Y-1: 125,846 + 39.6% of
    // 30,000. Form 8960: 3.8% of 60,000; Form 8959: 0.9% of 190,000.
    Return form(2013);
    form.SetIncome(500000, 20000, 0);
    form.Year[Line::TaxableInterestAndDividends] = 60000;
    // Medicare earnings of 440,000 exceed 250,000 by the 190,000 above. The two surtaxes are 2,280
    // and 1,710.
    form.Compute({.MedicareEarnings = 440000});
    ExpectLines(form.Year, {{Line::RegularTax, 137726},
                            {Line::SurtaxIncomeBase, 60000},
                            {Line::Surtaxes, 3990},
                            {Line::FederalIncomeTax, 141716}});
}

TEST(FederalTax, MinimumTaxComesBackAsCredit) {
    // 2012: depreciation is 50,000 above that of the minimum tax. Form 6251: 320,000 less the
    // exemption of 36,250 gives 75,950; the regular tax on 258,000 is 62,046.50.
    Return form(2012);
    // Charity and mortgage interest cover 30,000 of the 42,000; the minimum tax doesn't allow the
    // rest. In 2012 this makes 300,000 - 30,000 + 50,000 = 320,000.
    const auto setDeductions = [&form] {
        form.SetIncome(300000, 42000, 0);
        form.Year[Line::GrossDeductions] = 42000;
        form.Year[Line::StandardDeduction] = 12000;
        form.Year[Line::CharityDeducted] = 10000;
        form.Year[Line::HomeMortgageInterest] = 20000;
    };
    setDeductions();
    form.Year[Line::AmtIncomeAdjustment] = 50000;
    form.EndYear(form.Compute());
    // The regular tax of 62,046.50 counts as 62,047 in the difference, 13,903.
    ExpectLines(form.Year, {{Line::AlternativeMinimumTax, 75950 - 62047}});

    // 2013 without it: Form 8801 gives back what the regular tax of 61,453 is above the tentative
    // tax of 57,513 (270,000 less 51,775).
    form.Start(2013, FilingStatus::Joint);
    // Start has cleared the deductions and the adjustment of 50,000; only the deductions come
    // back. The credit of 13,903 arrives through EndYear, and 9,963 of it is left over.
    setDeductions();
    form.EndYear(form.Compute());
    ExpectLines(form.Year, {{Line::GrossMinimumTax, 57513},
                            {Line::MinimumTaxCredit, 3940},
                            {Line::MinimumTaxCreditCarryover, 13903 - 3940},
                            {Line::NetRegularTax, 57513}});
}

TEST(FederalTax, CreditsLowerTheIncomeTaxAlone) {
    // Taxable income 5,000 in 2012: 502.50. Child care of 600 takes it, not the tax on the early
    // withdrawal. The child credit is paid out up to 15% of 12,000 - 3,000.
    Return form(2012);
    form.SetIncome(16900, 11900, 0);
    form.AddChild(1, 2005);
    form.AddChild(2, 2007);
    form.Year[Line::ChildCare] = 600;
    form.Year[Line::RetirementPlanExciseTax] = 490;
    form.Compute({.WorkIncome = 12000});
    // Child care stops at the 502.50, so the 490 remains, and the payment of 1,350 turns the
    // result into -860. The credit line still shows the full 2,000.
    ExpectLines(form.Year, {{Line::ChildTaxCredit, 2000}, {Line::NetRegularTax, 490 - 1350}});
}

TEST(FederalTax, BusinessCreditsWaitForRoom) {
    Return form(2012);
    form.SetIncome(100000, 20000, 0);  // tax 12,066.25; the minimum tax is 5,525
    form.Add(Line::BusinessCredit, Line::BusinessCredit, 1, 9000);
    // Matches the index under which the 9,000 was entered. The credit can lower the tax only to
    // the minimum tax, so 12,066.25 - 5,525 leaves room for 6,541.25.
    form.Year.YearIndex = 1;
    form.EndYear(form.Compute());
    ExpectLines(form.Year,
                {{Line::BusinessCreditDisallowed, 9000 - 6541.25}, {Line::NetRegularTax, 5525}});

    form.Start(2013, FilingStatus::Joint);
    form.SetIncome(100000, 20000, 0);
    // No new credit is entered for index 2, so only the waiting 2,458.75 is available, and it
    // fits.
    form.Year.YearIndex = 2;
    form.Compute();
    ExpectLines(form.Year, {{Line::BusinessCreditCarryover, 9000 - 6541.25},
                            {Line::BusinessCreditDisallowed, 0}});
}

TEST(FederalTax, NothingStaysFromAnotherPass) {
    Return form(2012);
    form.AddChild(1, 2005);
    form.AddStudent(2, 4000, 1);
    form.SetIncome(90000, 12000, 7600);
    form.Year[Line::AmtIncomeAdjustment] = 100000;
    const FederalYear first = form.Compute();
    const YearValues expected = form.Year;
    ASSERT_GT(first.Next.MinimumTaxCredit, 1000);

    // This pass changes the gains, the minimum tax and the credits in the same Year, with no Start
    // in between. Back at the first inputs, the lines must be exactly equal; one that is written
    // only under some condition would keep its value from here.
    form.SetIncome(900000, 12000, 0);
    form.Year[Line::LongTermGain] = 200000;
    form.Year[Line::AmtIncomeAdjustment] = 300000;
    form.Compute();
    form.Year[Line::LongTermGain] = 0;
    form.Year[Line::AmtIncomeAdjustment] = 100000;
    form.SetIncome(90000, 12000, 7600);
    const FederalYear again = form.Compute();
    EXPECT_EQ(form.Year.Lines, expected.Lines);
    EXPECT_EQ(again.Next.MinimumTaxCredit, first.Next.MinimumTaxCredit);
}

TEST(FederalTax, WithoutAReturnCarryoversWait) {
    Return form(2012, FilingStatus::None);
    form.Before[Line::MinimumTaxCreditCarryover] = 7000;
    form.Before[Line::LongTermLossCarryoverAmt] = 4000;
    form.Run.Carryover.BusinessCredits.General = 300;
    form.SetIncome(100000, 0, 0);
    form.Year[Line::AdditionalIncomeTax] = 250;
    form.Year[Line::MinimumTaxCredit] = 99;  // from an earlier computation
    const FederalYear federal = form.Compute();
    // The entered 250 is the only tax, the old credit of 99 is cleared, and the carryovers go on
    // unused.
    ExpectLines(form.Year, {{Line::FederalIncomeTax, 250},
                            {Line::MinimumTaxCredit, 0},
                            {Line::MinimumTaxCreditCarryover, 7000},
                            {Line::LongTermLossCarryoverAmt, 4000}});
    EXPECT_EQ(federal.Next.BusinessCredits.General, 300);
}

TEST(FederalTax, PaymentsFollowTheEntry) {
    // A positive entry is a percentage and a negative one an amount in dollars. The exception is
    // -1, which stands for last year's tax; at index 1 it is still a single dollar, leaving 9,999
    // due.
    const struct {
        double Entry;
        int YearIndex;
        double Paid;
        double Due;
        double Refund;
        double LastYearsTax = 6000;
    } cases[] = {
        {0, 1, 10000, 0, 0},  // no entry: all of it
        {75, 1, 7500, 2500, 0}, {120, 1, 12000, 0, 2000},    {-4000, 1, 4000, 6000, 0},
        {-1, 2, 6000, 4000, 0},                               // what last year's tax was
        {-1, 1, 1, 9999, 0},    {-1, 2, 0, 10000, 0, -6000},  // last year's refund isn't paid out
                                                              // again
    };
    for (const auto& c : cases) {
        Return form(2012, FilingStatus::None);
        form.Before[Line::FederalIncomeTax] = c.LastYearsTax;
        form.Before[Line::FederalTaxDueNextYear] = 500;
        form.Before[Line::FederalTaxDueIn2Years] = 40;
        form.Before[Line::FederalRefundDue] = 300;
        form.Before[Line::CreditCarryback] = 20;
        form.Year.YearIndex = c.YearIndex;
        form.Year[Line::OtherFederalTaxes] = 10000;
        form.Year[Line::SelfEmploymentTax] = 3000;  // part of it, and of what is paid
        form.Year[Line::FederalTaxPaidInYearPercent] = c.Entry;
        form.Compute();
        // Postponed amounts move up a year: the 40 joins this year's unpaid tax, the 500 is paid
        // now, and the refund of 300 arrives with the carryback of 20. Self-employment tax is
        // 3,000 of 10,000, so it gets 30 % of the payment, but none of an overpayment.
        ExpectLines(form.Year, {{Line::FederalTaxPaid, c.Paid},
                                {Line::SelfEmploymentTaxPaid, 0.3 * SmallerOf(c.Paid, 10000)},
                                {Line::FederalTaxDueNextYear, 40 + c.Due},
                                {Line::FederalRefundDue, c.Refund},
                                {Line::PastFederalTaxPaid, 500},
                                {Line::FederalTaxRefund, 320}});
    }
}

TEST(FederalTax, EffectiveRateIsThatOfTheIncomeTax) {
    Return form(2012);
    form.SetIncome(16900, 11900, 0);
    form.Year[Line::SelfEmploymentTax] = 12000;
    form.Compute();
    // The rate is 10.05 %; the self-employment tax of 12,000 stays out of it.
    ExpectLines(form.Year, {{Line::EffectiveTaxRate, 100 * 502.5 / 5000}});

    form.Year[Line::SelfEmploymentTax] = 0;
    form.Year[Line::AmtIncomeAdjustment] = 300000;  // taxed by the minimum tax alone
    form.Compute();
    // The base is now the minimum tax's own income, since measured against 5,000 the rate would
    // exceed 100 %.
    ExpectLines(form.Year, {{Line::EffectiveTaxRate, 100 * form.Year[Line::FederalIncomeTax] /
                                                         form.Year[Line::AmtTaxableIncome]}});
}

TEST(FederalTax, RateIncreaseOf1993IsPaidInThreeParts) {
    Return form(1993);
    FederalYear federal = PrepareFederalYear(form.Year, form.Run);
    // Both calls share one FederalYear and one Year, and their order matters: the second spreads
    // what it finds above the first, 36,000 - 30,000, over three payments of 2,000.
    const auto run = [&](RateIncrease increase, double tax) {
        form.Year[Line::OtherFederalTaxes] = tax;
        federal.Increase = increase;
        ComputeFederalTax(form.Year, federal, form.Run);
    };
    run(RateIncrease::LeftOut, 30000);
    run(RateIncrease::PaidInParts, 36000);
    ExpectLines(form.Year, {{Line::FederalTaxPaid, 30000},
                            {Line::FederalTaxDueNextYear, 2000},
                            {Line::FederalTaxDueIn2Years, 2000},
                            {Line::FederalTaxDueIn3Years, 2000},
                            {Line::FederalTaxDue, 6000}});
}

}  // namespace
}  // namespace zintra
