// Adjusted gross income of a projection year: page 1 of Form 1040 with its worksheets.
#pragma once

#include <span>

#include "tax/ira_deduction.h"
#include "tax/passive_activity.h"
#include "tax/payroll_tax.h"
#include "tax/tax_run.h"
#include "tax/year_values.h"

namespace zintra {

struct AgiInputs {
    const PayrollTaxTable& PayrollTaxes;
    double ProjectedWageBase = 0;  // Social Security wage base of a year after the table's last
    const PassiveActivityTotals& Passive;
    double OtherRetirementContributions = 0;  // lines 118 and 121 without those of IRAs
    double IraLimit = 0;                      // what the law lets a person contribute in the year
    double IraCatchUp = 0;                    // more from the year of turning 50
    // The contribution of each IRA; what the limits make of it is written there.
    std::span<IraContribution> IraContributions{};
};

// Distributions of funds that come from U.S. obligations. The federal return has them as
// dividends, a state as interest that it doesn't tax.
struct FundDividends {
    double QualifiedCash = 0;
    double OtherCash = 0;
    double QualifiedNoncash = 0;
    double OtherNoncash = 0;
};
// Moves them between the interest and the dividend lines of the year.
void CountAsDividends(YearValues& year, const FundDividends& dividends);
void CountAsInterest(YearValues& year, const FundDividends& dividends);

// Whether a holding pays dividends that are taxed like interest.
bool PaysNonqualifiedDividends(const Plan& plan, int dsi);
// What such holdings have paid among the qualified dividends.
double DividendsNotQualified(const YearValues& year, const Plan& plan);

struct AgiResults {
    FundDividends FromObligations{};  // counted as dividends when ComputeAGI returns
    PassiveAllowance Allowance{};     // what rental losses have left for passive credits
    double WorkIncome = 0;            // what the credits for working families count as earned
    double MedicareEarnings = 0;      // what the additional Medicare tax counts
};

// Computes the adjusted gross income and the lines that lead to it, last year's state tax refunds
// among them. Called once in every run of a year, before its tax passes; calling it again for the
// same year gives the same result.
AgiResults ComputeAGI(YearValues& year, TaxRun& run, const AgiInputs& inputs);

}  // namespace zintra
