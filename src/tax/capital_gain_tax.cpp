/*
 * Computes the regular income tax when part of the income is long-term gain or qualified
 * dividends. An IncomeTaxSchedule is built once from the brackets and the year; CapitalGainTax
 * first taxes the whole income by the table, then lets the method of the year lower that result:
 * zones with their own rates from 1997 on, a maximum rate from 1987 to 1996, nothing before. Last
 * it places the income beside gains and dividends in its bracket. Bracket rates are percentages,
 * while gain rates are fractions.
 */
#include "tax/capital_gain_tax.h"

#include <algorithm>
#include <cmath>

#include "platform/number.h"

namespace zintra {

namespace {

// LastYear is the last year a row holds for. Rows must ascend by it, as the search stops at the
// first that reaches the year.
struct GainRates {
    int LastYear;
    double Low;
    double FiveYearLow;
    double General;
    double Top;
};
// The reduced rate of 18% for five-year gains above the 15% bracket would have begun with sales in
// 2006, when the general rate was lower.
constexpr GainRates kGainRates[] = {
    {2000, 0.10, 0.10, 0.20, 0.20}, {2002, 0.10, 0.08, 0.20, 0.20}, {2007, 0.05, 0.05, 0.15, 0.15},
    {2012, 0.00, 0.00, 0.15, 0.15}, {9999, 0.00, 0.00, 0.15, 0.20},
};
constexpr double kRate25 = 0.25;
constexpr double kRate28 = 0.28;

constexpr int kFirstYearOfGainRates = 1997;

const GainRates& GainRatesOf(int year) {
    const GainRates* rates = kGainRates;
    while (rates->LastYear < year) ++rates;
    return *rates;
}

// How the income fills the zones of the Schedule D Tax Worksheet, and what each is taxed.
void TaxWithGainRates(const IncomeTaxSchedule& schedule, double income, const GainGroups& gains,
                      double dividends, CapitalGainTaxResult& result) {
    const double favored = gains.Net() + dividends;
    const double general = gains.Rate20 + gains.FiveYear + dividends;
    const double besideGeneral = NotNegative(income - general);
    const double besideFavored = NotNegative(income - favored);

    const double lowZone = SmallerOf(income, schedule.LowGainRateEnd);
    // Income in the low zone that isn't general gain counts as ordinary, even if it is gain of the
    // 25% or 28% group, because the brackets there tax it less. With income 45,000, general gains
    // 5,000, 25% gains 10,000 and a low zone up to 40,000, ordinary income is 40,000 instead of
    // 30,000.
    const double ordinary = LargerOf(besideFavored, SmallerOf(besideGeneral, lowZone));
    const double taxedGeneral = SmallerOf(income, general);

    // General gains lie on top of the other income and fill the low zone first. Income of 50,000
    // with 20,000 of them and a zone up to 40,000 puts 10,000 here and leaves 10,000 for the
    // higher rates.
    const double low = NotNegative(lowZone - besideGeneral);
    const double fiveYearLow = SmallerOf(low, gains.FiveYear);
    const double middleRoom =
        NotNegative(SmallerOf(income, schedule.TopGainRateStart) - ordinary - low);
    const double middle = SmallerOf(taxedGeneral - low, middleRoom);
    // Until 2012 the general and top rates are equal, so this split only matters later.
    const double top = taxedGeneral - low - middle;

    // Takes off the 25% gain already counted as ordinary. In the example of 45,000 above that is
    // all 10,000, and nothing is left for 28% either.
    const double at25 = NotNegative(gains.Rate25 - NotNegative(favored + ordinary - income));
    const double at28 = NotNegative(income - ordinary - taxedGeneral - at25);

    const double generalTax = schedule.FiveYearLowGainRate * fiveYearLow +
                              schedule.LowGainRate * (low - fiveYearLow) +
                              schedule.GainRate * middle + schedule.TopGainRate * top;
    const double tax =
        TaxByTable(ordinary, schedule) + generalTax + kRate25 * at25 + kRate28 * at28;

    // The worksheet never costs more than the table; the rounding to table rows alone could make
    // it so.
    result.Tax = SmallerOf(tax, result.TableTax);
    result.GainAtMaximumRate = gains.Net();
    result.IncomeBesideGains = besideGeneral;
    result.OrdinaryIncome = ordinary;
    if (general > 0) result.DividendPart = generalTax * dividends / general;
    if (gains.Net() > 0) {
        const double besideTax = TaxByTable(besideFavored, schedule);
        // The gain bears what remains after the tax on the income beside it and the dividends'
        // share.
        result.GainPart = NotNegative(result.Tax - besideTax - result.DividendPart);
    }
}

// The gain that would fall into brackets above 28% is taxed at 28%.
void TaxWithMaximumRate(const IncomeTaxSchedule& schedule, double income, double gain,
                        CapitalGainTaxResult& result) {
    constexpr double kPercent = 28;
    const auto& brackets = schedule.Brackets;
    // Also ensures that both searches below find a bracket, since their results are used
    // unchecked.
    if (brackets.empty() || brackets.back().Rate <= kPercent) return;
    const auto startOf = [&brackets](auto reached) {
        return std::find_if(brackets.begin(), brackets.end(), reached)->LowerLimit;
    };
    const double above = startOf([](const auto& b) { return b.Rate > kPercent; });
    if (income <= above) return;

    // The worksheet takes the gain out of the 28% bracket as well, where it changes nothing but the
    // row of the Tax Table.
    const double from = startOf([](const auto& b) { return b.Rate >= kPercent; });
    // If the 28% bracket starts at 40,000 and the next at 90,000, income of 110,000 with a gain of
    // 30,000 has 80,000 taxed by table and 30,000 at 28%. Only the 20,000 above 90,000 counts as
    // gain at the maximum rate.
    const double ordinary = LargerOf(income - gain, from);
    const double tax = TaxByTable(ordinary, schedule) + kRate28 * (income - ordinary);
    if (tax >= result.TableTax) return;
    result.Tax = tax;
    result.GainAtMaximumRate = SmallerOf(gain, income - above);
    result.GainPart = kRate28 * result.GainAtMaximumRate;
}

void FindBracket(const IncomeTaxSchedule& schedule, double income, CapitalGainTaxResult& result) {
    const auto& brackets = schedule.Brackets;
    const BracketTax found = TaxFromBrackets(income, brackets);
    const auto bracket = static_cast<std::size_t>(found.Bracket);
    if (bracket + 1 < brackets.size()) result.ToNextBracket = brackets[bracket].UpperLimit - income;
    // Without tax, Bracket and ToPreviousBracket stay 0, but the distance to the next bracket is
    // already set.
    if (found.Tax <= 0) return;
    result.Bracket = found.Bracket;
    if (bracket > 0) result.ToPreviousBracket = income - brackets[bracket - 1].UpperLimit;
}

}  // namespace

IncomeTaxSchedule::IncomeTaxSchedule(std::span<const BracketRecord> brackets, int year)
    : Brackets(brackets), Year(year) {
    for (const BracketRecord& bracket : brackets) {
        HighestRate = LargerOf(HighestRate, bracket.Rate);
        // The last match wins, so brackets must come in ascending order.
        if (bracket.Rate <= 15) LowGainRateEnd = bracket.UpperLimit;
    }
    if (!brackets.empty()) TopGainRateStart = brackets.back().LowerLimit;

    const GainRates& rates = GainRatesOf(year);
    LowGainRate = rates.Low;
    FiveYearLowGainRate = rates.FiveYearLow;
    GainRate = rates.General;
    TopGainRate = rates.Top;
}

double TaxByTable(double income, const IncomeTaxSchedule& schedule) {
    double amount = NotNegative(income);
    if (amount > 0 && amount < (schedule.Year < 1992 ? 50000 : 100000)) {
        const double width = amount < 25 ? 5 : amount < 3000 ? 25 : 50;
        // Taxes the middle of the row: 30,020 lies in the row from 30,000 to 30,050 and is taxed
        // as 30,025. Zero skips this, or it would be taxed as 2.50.
        amount = std::floor(amount / width) * width + width / 2;
    }
    return TaxFromBrackets(amount, schedule.Brackets).Tax;
}

CapitalGainTaxResult CapitalGainTax(const IncomeTaxSchedule& schedule, double taxableIncome,
                                    const GainGroups& gains, double qualifiedDividends) {
    const double income = NotNegative(taxableIncome);
    const double net = gains.Net();
    CapitalGainTaxResult result;
    // Must be set before the year's method runs, which compares its own tax with it.
    result.TableTax = TaxByTable(income, schedule);
    result.Tax = result.TableTax;
    result.IncomeBesideGains = income;
    result.OrdinaryIncome = income;
    if (net > 0 || qualifiedDividends > 0) {
        if (schedule.Year >= kFirstYearOfGainRates) {
            TaxWithGainRates(schedule, income, gains, qualifiedDividends, result);
        } else if (schedule.Year >= 1987) {
            TaxWithMaximumRate(schedule, income, net, result);
        }
    }
    FindBracket(schedule, NotNegative(income - net - qualifiedDividends), result);
    return result;
}

}  // namespace zintra
