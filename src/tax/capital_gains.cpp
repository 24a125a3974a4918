/*
 * Gathers a year's capital gains and loss carryovers, for the regular tax or the minimum tax, and
 * nets them into the groups that are taxed at different rates. A net loss is deducted up to a
 * yearly cap, and the rest is split by term and kind. StoreLossCarryovers writes the regular
 * remainder to the year's lines, where GainsOfYear finds it as the prior year's value, so years
 * have to be computed in order.
 */
#include "tax/capital_gains.h"

#include "platform/number.h"

namespace zintra {

namespace {

// Until 1996 all long-term gains were taxed alike, and were entered on one line.
constexpr int kFirstYearOfRateGroups = 1997;

// The sizes of the losses that gains of the other term have left.
struct NetLosses {
    double ShortTerm;
    double LongTerm;

    // A short-term loss of 5,000 beside a long-term gain of 2,000 leaves 3,000 short-term and no
    // long-term loss. If both terms have losses, both stay whole.
    explicit NetLosses(const CapitalGains& gains)
        : ShortTerm(NotNegative(-gains.ShortTermNet() - NotNegative(gains.LongTermNet()))),
          LongTerm(NotNegative(-gains.LongTermNet() - NotNegative(gains.ShortTermNet()))) {}
};

}  // namespace

CapitalGains GainsOfYear(const YearValues& year) {
    CapitalGains gains;
    gains.ShortTerm = year[Line::ShortTermGain];
    gains.LongTerm =
        year[Line::LongTermGain] + year[Line::ResidenceGain] + year[Line::CapitalGainLumpSum];
    gains.TaxedAsOrdinary = year[Line::LongTermGainAsOrdinary];
    gains.Carried.ShortTerm = year.Prior(Line::ShortTermLossCarryover);
    gains.Carried.LongTerm = year.Prior(Line::LongTermLossCarryover);
    if (year.Year < kFirstYearOfRateGroups) return gains;

    gains.Rate28 = year[Line::Rate28Gain];
    gains.Rate25 = year[Line::Rate25Gain];
    gains.FiveYear = year[Line::FiveYearGain];
    // Only half of the gain counts, and a loss counts as nothing.
    gains.SmallBusiness = NotNegative(year[Line::SmallBusinessGain]) / 2;
    gains.Carried.Rate28 = year.Prior(Line::Rate28LossCarryover);
    gains.Carried.FiveYear = year.Prior(Line::FiveYearLossCarryover);
    return gains;
}

CapitalGains GainsOfYearAmt(const YearValues& year) {
    CapitalGains gains = GainsOfYear(year);
    gains.ShortTerm += year[Line::ShortTermGainAmtAdjustment];
    gains.LongTerm += year[Line::LongTermGainAmtAdjustment];
    // Drops the regular carryovers that GainsOfYear filled in; the minimum tax keeps its own, and
    // the two must not mix.
    gains.Carried = {};
    gains.Carried.ShortTerm = year.Prior(Line::ShortTermLossCarryoverAmt);
    gains.Carried.LongTerm = year.Prior(Line::LongTermLossCarryoverAmt);
    if (year.Year < kFirstYearOfRateGroups) return gains;

    gains.Rate28 += year[Line::Rate28GainAmtAdjustment];
    gains.Rate25 += year[Line::Rate25GainAmtAdjustment];
    gains.FiveYear += year[Line::FiveYearGainAmtAdjustment];
    gains.Carried.Rate28 = year.Prior(Line::Rate28LossCarryoverAmt);
    gains.Carried.FiveYear = year.Prior(Line::FiveYearLossCarryoverAmt);
    return gains;
}

GainGroups NetCapitalGain(const CapitalGains& gains) {
    const double shortTerm = gains.ShortTermNet();
    const double longTerm = gains.LongTermNet();
    // Only a short-term loss matters here; a short-term gain gets no favored rate.
    const double shortTermLoss = SmallerOf(shortTerm, 0);
    const double net = NotNegative(longTerm + shortTermLoss - gains.TaxedAsOrdinary);

    // Carried long-term losses and the short-term loss hit the 28% group first, and what it can't
    // absorb lowers the 25% group. With gains of 2,000 at 28% and 4,000 at 25% and a short-term
    // loss of 3,000, the groups become 0 and 3,000.
    const double rate28 =
        gains.Rate28 + gains.SmallBusiness - gains.Carried.LongTermTotal() + shortTermLoss;
    const double rate25 = gains.Rate25 + SmallerOf(rate28, 0);

    // Losses among the other gains have lowered the net gain; the 25% group gives way last.
    GainGroups groups;
    // The order of these caps decides who loses: for a net of 5,000 with 4,000 at 25% and 2,000 at
    // 28%, the groups get 4,000 and 1,000, and the general one nothing.
    groups.Rate25 = SmallerOf(NotNegative(rate25), net);
    groups.Rate28 = SmallerOf(NotNegative(rate28), net - groups.Rate25);
    const double general = net - groups.Rate25 - groups.Rate28;
    groups.FiveYear = SmallerOf(NotNegative(gains.FiveYear), general);
    groups.Rate20 = general - groups.FiveYear;
    return groups;
}

GainInIncome NetGainOrLoss(const CapitalGains& gains, FilingStatus status,
                           double longTermLossShare) {
    const double net = gains.ShortTermNet() + gains.LongTermNet();
    if (net >= 0) return {net, {}};
    const NetLosses losses(gains);
    // With a share of 0.5, losses of 1,000 short-term and 6,000 long-term count as 4,000, which a
    // cap of 3,000 cuts.
    const double allowed = SmallerOf(losses.ShortTerm + longTermLossShare * losses.LongTerm,
                                     3000 * ShareForSeparateFilers(status));
    return {-allowed, LossesLeft(gains, allowed, longTermLossShare)};
}

double UsedLoss(double allowed, double income) {
    // A loss of 3,000 is used up to 2,000 at an income of -1,000, not at all at -3,000 or less,
    // and in full from 0 up.
    return SmallerOf(allowed, NotNegative(allowed + income));
}

LossCarryovers LossesLeft(const CapitalGains& gains, double used, double longTermLossShare) {
    const NetLosses net(gains);
    LossCarryovers losses;
    losses.ShortTerm = NotNegative(net.ShortTerm - used);
    // Dividing by the share turns the deduction back into the loss it took, so the share must not
    // be 0. In the example of NetGainOrLoss, 2,000 of the 3,000 is long-term and uses up 4,000,
    // leaving 2,000.
    double left = net.LongTerm - NotNegative(used - net.ShortTerm) / longTermLossShare;

    // Which kind a long-term loss came from only matters for some states: each kind keeps what is
    // left of its own loss, general long-term losses last.
    const auto keep = [&left](double gain, double carried) {
        // A carried loss of 4,000 with a gain of 1,000 of its kind keeps 3,000, if that much is
        // left. Each kind reduces `left`, so the parts add up to the long-term total.
        const double kept = SmallerOf(left, NotNegative(carried - gain));
        left -= kept;
        return kept;
    };
    losses.Rate28 = keep(gains.Rate28, gains.Carried.Rate28);
    losses.FiveYear = keep(gains.FiveYear, gains.Carried.FiveYear);
    losses.LongTerm = left;
    return losses;
}

// Zeros are written too, so running a year again leaves no old carryover behind.
void StoreLossCarryovers(YearValues& year, const LossCarryovers& losses) {
    year[Line::ShortTermLossCarryover] = losses.ShortTerm;
    year[Line::LongTermLossCarryover] = losses.LongTerm;
    year[Line::Rate28LossCarryover] = losses.Rate28;
    year[Line::FiveYearLossCarryover] = losses.FiveYear;
    year[Line::CapitalLossCarryover] = losses.Total();
}

}  // namespace zintra
