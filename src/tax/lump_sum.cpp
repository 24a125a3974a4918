#include "tax/lump_sum.h"

#include <algorithm>
#include <cmath>

#include "core/retirement_terms.h"
#include "platform/number.h"
#include "tax/tax_run.h"

namespace zintra {

namespace {

// How the planner has the distribution taxed; the highest one of the year counts for all.
enum Method { FiveYear, FiveYearGainElection, TenYearGainElection, TenYear };

// --- Worksheet ----------------------------------------------------------------------------------

double AveragedTax(double amount, const AveragingInputs& distribution,
                   std::span<const BracketRecord> brackets) {
    const double yearly = RoundHalfUp(amount / distribution.Years) + distribution.ZeroBracket;
    return TaxFromBrackets(yearly, brackets).Tax * distribution.Years;
}

double FourDecimals(double fraction) {
    return RoundHalfUp(fraction * 10000) / 10000;
}

// --- Distributions of a year -------------------------------------------------------------------

struct Distributions {
    double Ordinary = 0;
    double CapitalGain = 0;
    double Annuity = 0;
    int Method = FiveYear;
};

void Gather(const Plan& plan, int setType, int year, CountedShare rule, Distributions& sum) {
    for (const int set : plan.SetLinesOf(setType)) {
        if (plan.GetSetLineValue(set, LumpSumField::Year) != year) continue;
        const double share = ShareOf(plan, plan.SetLine(set).Dsi, rule);
        const double gain = plan.GetSetLineValue(set, LumpSumField::CapitalGain);
        sum.Ordinary += share * (plan.GetSetLineValue(set, LumpSumField::Taxable) - gain);
        sum.CapitalGain += share * gain;
        sum.Annuity += share * plan.GetSetLineValue(set, LumpSumField::ActuarialValue);
        const int method = RoundToInt(plan.GetSetLineValue(set, LumpSumField::TaxMethod));
        if (method <= TenYear) sum.Method = MaxInt(sum.Method, method);
    }
}

Distributions DistributionsOf(const Plan& plan, const YearValues& year, Recipient recipient,
                              CountedShare rule) {
    Distributions sum;
    const bool joint = year.Status == FilingStatus::Joint;
    const bool hasGain = year[Line::LumpSumCapitalGain] != 0;
    const auto gather = [&](int setType) {
        if (hasGain || year[setType] != 0) Gather(plan, setType, year.Year, rule, sum);
    };
    if (recipient == Recipient::Client) gather(Line::ClientLumpSum);
    if (joint == (recipient == Recipient::Spouse)) gather(Line::SpouseLumpSum);
    return sum;
}

constexpr int LastYearOfFiveYearAveraging = 1999;

// Capital gain treatment was phased out from 1988 to 1992.
double GainTaxedAsOrdinary(int year) {
    static constexpr double Shares[] = {0, 0.05, 0.25, 0.5, 0.75, 1};
    return Shares[std::clamp(year - 1987, 0, 5)];
}

}  // namespace

// Half of it, up to 10,000; the relief ends at 70,000.
double MinimumDistributionAllowance(double total) {
    if (total > 70000) return 0;
    return SmallerOf(RoundHalfUp(total / 2), 10000) - RoundHalfUp(0.2 * NotNegative(total - 20000));
}

double ComputeAveragingTax(const AveragingInputs& distribution,
                           std::span<const BracketRecord> brackets) {
    const double paidOut = distribution.Ordinary + distribution.CapitalGain;
    const double total = paidOut + distribution.Annuity;
    if (distribution.Ordinary == 0 || paidOut <= 0 || total <= 0) return 0;

    const double allowance = MinimumDistributionAllowance(total);
    double tax = AveragedTax(total - allowance, distribution, brackets);
    if (distribution.Annuity != 0) {
        const double ofAllowance =
            RoundHalfUp(allowance * FourDecimals(distribution.Annuity / total));
        tax -= AveragedTax(distribution.Annuity - ofAllowance, distribution, brackets);
    }
    return RoundHalfUp(FourDecimals(distribution.Ordinary / paidOut) * tax);
}

LumpSumTaxes LumpSumDistributionTax(const Plan& plan, const YearValues& year, Recipient recipient,
                                    const LumpSumRules& rules) {
    const Distributions sum = DistributionsOf(plan, year, recipient, rules.Share);
    const bool before1987 = year.Year < 1987;
    const bool tenYears = before1987 || sum.Method >= TenYearGainElection;
    const bool elects = rules.AllowsGainElection && !before1987 &&
                        (sum.Method == FiveYearGainElection || sum.Method == TenYearGainElection);

    LumpSumTaxes taxes;
    const double moved =
        before1987 || elects ? 0 : sum.CapitalGain * GainTaxedAsOrdinary(year.Year);
    taxes.Ordinary = sum.Ordinary + moved;
    (elects ? taxes.ElectedGain : taxes.CapitalGain) = sum.CapitalGain - moved;
    taxes.ElectionTax = taxes.ElectedGain * rules.ElectedGainRate;
    if (!tenYears && year.Year > LastYearOfFiveYearAveraging) {
        std::swap(taxes.InIncome, taxes.Ordinary);
        return taxes;
    }
    if (taxes.Ordinary + sum.Annuity > 0) {
        AveragingInputs inputs;
        inputs.Ordinary = taxes.Ordinary;
        inputs.CapitalGain = before1987 ? taxes.CapitalGain : 0;
        inputs.Annuity = sum.Annuity;
        inputs.Years = tenYears ? 10 : 5;
        inputs.ZeroBracket = rules.ZeroBracket;
        taxes.AveragingTax = ComputeAveragingTax(
            inputs, tenYears && !before1987 ? rules.TenYearSchedule : rules.Schedule);
    }
    return taxes;
}

void AddLumpSumTaxes(TaxRun& run, YearValues& year) {
    if (year[Line::ClientLumpSum] + year[Line::SpouseLumpSum] <= 0) return;
    LumpSumRules rules;
    rules.Schedule = run.Rates.Brackets(TaxType::IncomeTax, FilingStatus::Single, year.Year);
    rules.TenYearSchedule = run.Rates.Brackets(TaxType::TenYearAveraging, 1, 1986);
    if (year.Year < 1987) rules.ZeroBracket = rules.Schedule.front().UpperLimit;
    for (const Recipient recipient : {Recipient::Client, Recipient::Spouse}) {
        const LumpSumTaxes taxes = LumpSumDistributionTax(run.Household, year, recipient, rules);
        year[Line::LumpSumInIncome] += taxes.InIncome;
        year[Line::OrdinaryLumpSum] += taxes.Ordinary;
        year[Line::CapitalGainLumpSum] += taxes.CapitalGain;
        year[Line::LumpSumGainAt20] += taxes.ElectedGain;
        year[Line::LumpSumTax] += taxes.AveragingTax + taxes.ElectionTax;
    }
}

}  // namespace zintra
