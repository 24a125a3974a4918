// The alternative minimum tax and the credit for it in later years.
#pragma once

#include "tax/capital_gain_tax.h"
#include "tax/passive_activity.h"

namespace zintra {

struct MinimumTaxSchedule {
    std::span<const BracketRecord> Rates;
    std::span<const BracketRecord> Exemption;  // gives the exemption that an income has
};
MinimumTaxSchedule MinimumTaxScheduleOf(RateTables& tables, int year, FilingStatus status);

struct TentativeMinimumTax {
    double Exemption = 0;
    double TaxableIncome = 0;
    double Tax = 0;
};
// Form 6251: exemption, tax at the minimum tax's rates and, from 1997 on, its part III with the
// rates for gains and dividends. `regular` is the year's regular tax by `schedule`: the low zones
// that its income fills aren't there for the gains again.
TentativeMinimumTax ComputeTentativeMinimumTax(const MinimumTaxSchedule& minimum,
                                               const IncomeTaxSchedule& schedule, double income,
                                               const GainGroups& gains, double qualifiedDividends,
                                               const CapitalGainTaxResult& regular);

// Foreign tax credit that the minimum tax allows: until 2004 at most 90% of the tax.
double ForeignTaxCreditAmt(double tentativeTax, double credit, int year);

// Income that married persons who file separately add on Form 6251 once their exemption is used
// up: a quarter of what is above, until the exemption is taken back a second time.
double SeparateFilerAddition(double income, const MinimumTaxSchedule& minimum);

// What the minimum tax adds for preferences and for items that it counts in other years than the
// regular tax: gains with a basis of their own, passive losses. States go by it, too.
double TimingItemsAmt(const YearValues& year, const PassiveActivityTotals& passive);

// What the computation of a year takes beside its lines.
struct MinimumTaxInputs {
    MinimumTaxSchedule Minimum;
    double MedicalFloor = 0;     // share of income above which the regular tax deducts expenses
    double MedicalFloorAmt = 0;  // the same for the minimum tax
    double InvestmentGains = 0;  // gains that count as investment income
    PassiveActivityTotals Passive;
    double MortgageInterest = 0;  // that this tax deducts
};

struct MinimumTaxResult {
    double Tax = 0;           // above the regular tax
    double TentativeTax = 0;  // after the foreign tax credit
    // The part of the tax that comes from timing differences and is given back as a credit in
    // later years; negative when they turn around.
    double CreditGenerated = 0;
};
// Form 6251 of a year from 1987 on, from adjusted gross income to the minimum tax, and the part
// of next year's Form 8801 that looks back on it. Leaves out the net operating loss.
MinimumTaxResult ComputeMinimumTax(YearValues& year, const MinimumTaxInputs& inputs,
                                   const IncomeTaxSchedule& schedule, const GainGroups& gains,
                                   const CapitalGainTaxResult& regular);

}  // namespace zintra
