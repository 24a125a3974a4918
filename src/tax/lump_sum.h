// Separate tax on lump-sum distributions from retirement plans, as Form 4972 computes it.
// Leaves out the death benefit exclusion and the estate tax on the distribution.
#pragma once

#include <span>

#include "core/tables/brackets.h"
#include "tax/set_lines.h"
#include "tax/year_values.h"

namespace zintra {

struct TaxRun;

// What the tax leaves free of a small distribution.
double MinimumDistributionAllowance(double total);

struct AveragingInputs {
    double Ordinary = 0;     // taxable amount without its capital gain part
    double CapitalGain = 0;  // averaged with it (up to 1986)
    double Annuity = 0;      // actuarial value of an annuity that is part of the distribution
    int Years = 5;
    double ZeroBracket = 0;  // income of each year that the schedule leaves free of tax
};
// The tax on one of the averaging years, times their number, for the ordinary part.
double ComputeAveragingTax(const AveragingInputs& distribution,
                           std::span<const BracketRecord> brackets);

// Whose distributions count. Only joint returns look at each person on their own; on all others
// the client stands for both.
enum class Recipient { Client, Spouse };

struct LumpSumRules {
    std::span<const BracketRecord> Schedule;         // for five-year averaging, and up to 1986
    std::span<const BracketRecord> TenYearSchedule;  // for ten-year averaging from 1987 on
    double ZeroBracket = 0;
    double ElectedGainRate = 0.2;  // flat tax on the capital gain part of those who elect it
    bool AllowsGainElection = true;
    CountedShare Share = CountedShare::Whole;
};

// Averaging over five years ended with 1999: later distributions whose owner doesn't choose ten
// years belong to his income.
struct LumpSumTaxes {
    double InIncome = 0;  // without a tax of its own
    double Ordinary = 0;
    double CapitalGain = 0;  // left to the rules for capital gains
    double ElectedGain = 0;  // taxed at the flat rate
    double AveragingTax = 0;
    double ElectionTax = 0;
};
// The distributions that the data sets date in the year.
LumpSumTaxes LumpSumDistributionTax(const Plan& plan, const YearValues& year, Recipient recipient,
                                    const LumpSumRules& rules);

// The federal tax of both persons, added to the year's lines; what has no tax of its own goes to
// `run.Federal`.
void AddLumpSumTaxes(TaxRun& run, YearValues& year);

}  // namespace zintra
