// Capital gains and losses of a year, netted as Schedule D does.
#pragma once

#include "tax/year_values.h"

namespace zintra {

// Losses by the kind of gain that made them; the amounts are positive.
struct LossCarryovers {
    double ShortTerm = 0;
    double LongTerm = 0;
    double Rate28 = 0;
    double FiveYear = 0;

    double LongTermTotal() const { return LongTerm + Rate28 + FiveYear; }
    double Total() const { return ShortTerm + LongTermTotal(); }
};

// What was won (positive) and lost (negative) in the year, by the rate that the law taxes it at.
struct CapitalGains {
    double ShortTerm = 0;
    double LongTerm = 0;       // sales, the home, lump sums, the taxed half of small business stock
    double Rate28 = 0;         // collectibles
    double Rate25 = 0;         // depreciation taken back on real estate
    double FiveYear = 0;       // property held for more than five years
    double SmallBusiness = 0;  // the part of LongTerm that comes from small business stock
    double TaxedAsOrdinary = 0;  // gain that the household treats as investment income
    LossCarryovers Carried{};    // from the year before

    double ShortTermNet() const { return ShortTerm - Carried.ShortTerm; }
    double LongTermNet() const {
        return LongTerm + Rate28 + Rate25 + FiveYear - Carried.LongTermTotal();
    }
};

// The year's figures for the regular tax and, with its own basis and carryovers, the minimum tax.
CapitalGains GainsOfYear(const YearValues& year);
CapitalGains GainsOfYearAmt(const YearValues& year);

// The net capital gain of a year by the rates that it is taxed at; no part is negative.
struct GainGroups {
    double Rate28 = 0;
    double Rate25 = 0;
    double Rate20 = 0;    // taxed at the general rates for long-term gains
    double FiveYear = 0;  // the same, with a rate of its own in 2001 and 2002

    double Net() const { return Rate28 + Rate25 + Rate20 + FiveYear; }
};
// Schedule D with its worksheets for the 28% rate gain and for unrecaptured section 1250 gain:
// short-term losses and carryovers lower the gain of the highest rate first.
GainGroups NetCapitalGain(const CapitalGains& gains);

// What capital gains and losses add to income, and the losses left for the next year.
struct GainInIncome {
    double Amount = 0;  // the net gain, or the loss that is allowed as a negative amount
    LossCarryovers Carryover;
};
// Schedule D and its capital loss carryover worksheet. The allowed loss uses up short-term losses
// first. A long-term loss is worth the given share of its size: a half until 1986.
GainInIncome NetGainOrLoss(const CapitalGains& gains, FilingStatus status,
                           double longTermLossShare = 1);
// Capital Loss Carryover Worksheet: a loss that lowers no income isn't used up. `income` is what
// the allowed loss has left of it.
double UsedLoss(double allowed, double income);
// What a net loss leaves for the next year when only a part of it has been used.
LossCarryovers LossesLeft(const CapitalGains& gains, double used, double longTermLossShare = 1);

void StoreLossCarryovers(YearValues& year, const LossCarryovers& losses);

}  // namespace zintra
