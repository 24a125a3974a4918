// The income tax on taxable income that holds capital gains or qualified dividends.
#pragma once

#include <span>

#include "tax/capital_gains.h"
#include "tax/rate_tables.h"

namespace zintra {

// The regular schedule of a year and filing status, with the rates for long-term gains. They
// change with the income: as long as it ends in the 15% bracket, above it, and from 2013 on again
// where the top bracket begins.
struct IncomeTaxSchedule {
    IncomeTaxSchedule() = default;
    IncomeTaxSchedule(std::span<const BracketRecord> brackets, int year);

    std::span<const BracketRecord> Brackets;
    int Year = 0;
    double HighestRate = 0;  // percent

    double LowGainRate = 0;
    double FiveYearLowGainRate = 0;
    double GainRate = 0;
    double TopGainRate = 0;
    double LowGainRateEnd = 0;
    double TopGainRateStart = 0;
};

struct CapitalGainTaxResult {
    double TableTax = 0;           // on the whole income at the ordinary rates
    double Tax = 0;                // with the rates for gains and dividends
    double GainPart = 0;           // of Tax, on the capital gain
    double DividendPart = 0;       // of Tax, on the qualified dividends
    double GainAtMaximumRate = 0;  // the gain that a maximum rate applies to

    int Bracket = 0;  // of the income beside gains and dividends; 0 when there is none
    double ToPreviousBracket = 0;
    double ToNextBracket = 0;

    // Two amounts that the minimum tax takes from here: income less the gains and dividends taxed
    // at the general rates for gains, and the income taxed at ordinary rates.
    double IncomeBesideGains = 0;
    double OrdinaryIncome = 0;
};

// Schedule D Tax Worksheet of the year; without gains of the 25% and 28% groups it is the
// Qualified Dividends and Capital Gain Tax Worksheet. From 1987 to 1996 the worksheet for the
// maximum rate of 28%. Gains before 6 May 2003 are taxed like the later ones of that year.
CapitalGainTaxResult CapitalGainTax(const IncomeTaxSchedule& schedule, double taxableIncome,
                                    const GainGroups& gains, double qualifiedDividends);

// The tax of the printed Tax Table below 100,000 (50,000 until 1991), where one tax stands for a
// row of incomes; exact above.
double TaxByTable(double income, const IncomeTaxSchedule& schedule);

}  // namespace zintra
