#include "tax/capital_gains.h"

#include "platform/number.h"

namespace zintra {

namespace {

// Until 1996 all long-term gains were taxed alike, and were entered on one line.
constexpr int kFirstYearOfRateGroups = 1997;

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
    gains.SmallBusiness = NotNegative(year[Line::SmallBusinessGain]) / 2;
    gains.Carried.Rate28 = year.Prior(Line::Rate28LossCarryover);
    gains.Carried.FiveYear = year.Prior(Line::FiveYearLossCarryover);
    return gains;
}

CapitalGains GainsOfYearAmt(const YearValues& year) {
    CapitalGains gains = GainsOfYear(year);
    gains.ShortTerm += year[Line::ShortTermGainAmtAdjustment];
    gains.LongTerm += year[Line::LongTermGainAmtAdjustment];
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
    const double shortTermLoss = SmallerOf(shortTerm, 0);
    const double net = NotNegative(longTerm + shortTermLoss - gains.TaxedAsOrdinary);

    const double rate28 =
        gains.Rate28 + gains.SmallBusiness - gains.Carried.LongTermTotal() + shortTermLoss;
    const double rate25 = gains.Rate25 + SmallerOf(rate28, 0);

    // Losses among the other gains have lowered the net gain; the 25% group gives way last.
    GainGroups groups;
    groups.Rate25 = SmallerOf(NotNegative(rate25), net);
    groups.Rate28 = SmallerOf(NotNegative(rate28), net - groups.Rate25);
    const double general = net - groups.Rate25 - groups.Rate28;
    groups.FiveYear = SmallerOf(NotNegative(gains.FiveYear), general);
    groups.Rate20 = general - groups.FiveYear;
    return groups;
}

GainInIncome NetGainOrLoss(const CapitalGains& gains, FilingStatus status,
                           double longTermLossShare) {
    const double shortTerm = gains.ShortTermNet();
    const double longTerm = gains.LongTermNet();
    const double net = shortTerm + longTerm;
    if (net >= 0) return {net, {}};

    const double limit = status == FilingStatus::MarriedSeparate ? 1500 : 3000;
    const double shortTermLeft = NotNegative(-shortTerm - NotNegative(longTerm));
    const double longTermLeft = -net - shortTermLeft;
    const double allowed = SmallerOf(shortTermLeft + longTermLossShare * longTermLeft, limit);
    GainInIncome result{-allowed, {}};
    result.Carryover.ShortTerm = NotNegative(shortTermLeft - allowed);
    double left = longTermLeft - NotNegative(allowed - shortTermLeft) / longTermLossShare;

    // Which kind a long-term loss came from only matters for some states: each kind keeps what is
    // left of its own loss, general long-term losses last.
    const auto keep = [&left](double gain, double carried) {
        const double kept = SmallerOf(left, NotNegative(carried - gain));
        left -= kept;
        return kept;
    };
    result.Carryover.Rate28 = keep(gains.Rate28, gains.Carried.Rate28);
    result.Carryover.FiveYear = keep(gains.FiveYear, gains.Carried.FiveYear);
    result.Carryover.LongTerm = left;
    return result;
}

}  // namespace zintra
