// What federal law fixes for one year and filing status, and the steps of the tax return that
// apply it: exemptions, taxable income, earned income credit, excess retirement distributions.
#pragma once

#include <span>
#include <vector>

#include "core/person.h"
#include "tax/rate_tables.h"
#include "tax/year_values.h"

namespace zintra {

struct TaxRun;

// Set once a year, before the year's tax passes. Amounts that the year's law doesn't have are 0.
struct FederalYearAmounts {
    int Year = 0;
    FilingStatus Status = FilingStatus::None;
    int AgedCount = 0;  // taxpayers who are 65 by the end of the year

    double StandardDeduction = 0;  // without the addition for age
    double AgedAddition = 0;       // to the standard deduction, for each of them
    double ExemptionAmount = 0;    // for one person

    // Adjusted gross income from which on exemptions and itemized deductions are cut (from 1991;
    // in 2010 to 2012 some states alone go by them).
    double ExemptionPhaseOutFrom = 0;
    double ItemizedPhaseOutFrom = 0;
    double HighIncomeShare = 0;  // of the cut that is in force: the act of 2001 lifted it by thirds
    // Yearly retirement distributions from which on the excess is taxed; five times as much for
    // lump sums (1987 to 1996).
    double ExcessDistributionFrom = 0;

    // The schedule as published, which state taxes start from.
    std::span<const BracketRecord> Schedule;
    // The schedule for the regular tax: in 1988 to 1990 its 33 % bracket lasts until the
    // household's exemptions are taken back too.
    std::vector<BracketRecord> Brackets;
};

// Prepares a year before its tax passes: the amounts above in `run.Federal`, the lines of
// exemptions and standard deduction, and the tax on lump-sum distributions.
void StartFederalYear(TaxRun& run, YearValues& year);

// Who files when only one does: the client, or the spouse who has survived him.
Person SoleTaxpayer(const Plan& plan, int yearIndex);

// Whether the lower medical floor of the aged holds: a spouse who files separately counts too.
bool AnyoneIs65(const YearValues& year, TaxRun& run);

// The amounts alone. `exemptions` is the number of personal exemptions.
void SetFederalAmounts(TaxRun& run, int year, FilingStatus status, int agedCount,
                       double exemptions);

// Deduction for personal exemptions after the cut for high incomes, from 1991 on 2 % of it for
// each 2,500 above the threshold (1,250 for separate filers).
struct ExemptionDeduction {
    double Amount = 0;
    double ShareLost = 0;  // 0 to 1, before the relief of 2006 to 2012: state taxes go by it
};
ExemptionDeduction ExemptionsAfterPhaseOut(const FederalYearAmounts& federal, double exemptions,
                                           double adjustedGrossIncome);

double TaxableIncome(double adjustedGrossIncome, double deductions, double exemptionDeduction);

// Tax of 15 % on retirement distributions above the year's limit, up to 1996.
struct RetirementDistributions {
    double Client = 0;
    double ClientLumpSum = 0;
    double Spouse = 0;
    double SpouseLumpSum = 0;
};
double ExcessDistributionTax(const FederalYearAmounts& federal,
                             const RetirementDistributions& distributions);

// Earned income credit of the year in `run.Federal`.
struct EarnedIncomeCreditInputs {
    double Exemptions = 0;  // all personal exemptions: the children are those beyond the taxpayers
    int ClientAge = 0;      // at the end of the year; 0 for a person who isn't alive
    int SpouseAge = 0;
    double EarnedIncome = 0;
    double AdjustedGrossIncome = 0;
    // With tax-free interest, gains, and what activities earn that nobody works in.
    double InvestmentIncome = 0;
};
double EarnedIncomeCredit(TaxRun& run, const EarnedIncomeCreditInputs& household);
double EarnedIncomeCredit(const Plan& plan, int year, FilingStatus status,
                          const EarnedIncomeCreditInputs& household);

}  // namespace zintra
