#include "reports/investment_analysis.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/number.h"
#include "reports/column_values.h"
#include "tax/agi.h"

namespace zintra {

namespace {

bool IsTaxedIncome(int line) {
    struct Range {
        int First;
        int Last;
    };
    constexpr std::array kRanges{
        Range{Line::ClientWages, Line::ClientNoncashBusinessIncome},
        Range{Line::SpouseWages, Line::SpouseNoncashBusinessIncome},
        Range{Line::TaxableInterestCash, Line::TaxableInterestCash},
        Range{Line::StateTaxFreeInterestCash, Line::TaxableInterestNoncash},
        Range{Line::StateTaxFreeInterestNoncash, Line::OtherIncomeNoncash},
        Range{Line::ClientExemptWages, Line::ShortTermGain}};
    return std::ranges::any_of(kRanges,
                               [&](const Range& r) { return line >= r.First && line <= r.Last; });
}

bool IsLongTermGain(int line) {
    constexpr std::array kGains{Line::LongTermGain, Line::ResidenceGain, Line::Rate28Gain,
                                Line::FiveYearGain, Line::Rate25Gain};
    return std::ranges::find(kGains, line) != kGains.end();
}

// The share of a long-term gain that goes to federal tax; `marginal` is the bracket's rate.
double UsualGainRate(int year, double marginal) {
    if (year < 1987) return SmallerOf(0.4 * marginal, 0.28);
    return SmallerOf(marginal, year < 1999 ? 0.28 : year < 2003 ? 0.20 : 0.15);
}

}  // namespace

InvestmentAnalysis::InvestmentAnalysis(Plan& plan, int firstYear, int lastYear, double discountRate)
    : YearTotals(static_cast<std::size_t>(lastYear - firstYear + 1)),
      plan_(plan),
      firstYear_(firstYear),
      lastYear_(lastYear),
      discountRate_(discountRate) {}

void InvestmentAnalysis::AddLine(int line, int setLine, Role role) {
    const auto value = [&](int year) { return plan_.GetSetLineValue(setLine, year); };
    const SetType& type = plan_.SetTypes.at(static_cast<std::size_t>(line));
    for (int year = firstYear_; year <= lastYear_; ++year) {
        HasAmounts = HasAmounts || value(year) != 0;
        AddTaxEffect(line, plan_.SetLine(setLine).Dsi, year, value(year), value(year - 1));
        if (type.IsCashReceived()) Accumulate(Inflow, year, value(year));
        if (type.IsCashPaid()) Accumulate(Outflow, year, value(year), -1);
    }
    if (role == Role::Other) return;
    const double sign = role == Role::Debt ? -1 : 1;
    BeginValue += sign * value(firstYear_ - 1);
    endOfFirstYear_ += sign * value(firstYear_);
    EndValue += sign * value(lastYear_);
}

void InvestmentAnalysis::AddTaxEffect(int line, int dsi, int yearIndex, double value,
                                      double yearBefore) {
    if (IsTaxedIncome(line) || IsLongTermGain(line)) {
        Accumulate(TaxEffect, yearIndex, -value * TaxRate(line, dsi, yearIndex));
    } else if (line == Line::BusinessCredit || line == Line::RefundableCredits) {
        Accumulate(TaxEffect, yearIndex, value);
    } else if (line == Line::PassiveLossCarryover) {
        Accumulate(TaxEffect, yearIndex, (yearBefore - value) * TaxRate(line, dsi, yearIndex));
    }
}

// Gains and qualified dividends have the rate that the income statement shows, where the household
// has any that year.
double InvestmentAnalysis::TaxRate(int line, int dsi, int yearIndex) const {
    const auto percentage = [&](int rate) { return plan_.GetLineValue(rate, yearIndex) / 100; };
    const auto taxed = [&](int amount) { return plan_.GetLineValue(amount, yearIndex) > 0; };
    const double marginal = percentage(Line::FederalTaxBracket);
    if (IsLongTermGain(line)) {
        if (taxed(Line::LongTermGainAtMaximumRate)) return percentage(Line::CapitalGainRate);
        if (line == Line::Rate25Gain) return SmallerOf(marginal, 0.25);
        return UsualGainRate(plan_.CalendarYear(yearIndex), marginal);
    }
    const bool qualified =
        (line == Line::QualifiedDividendsCash || line == Line::QualifiedDividendsNoncash) &&
        !PaysNonqualifiedDividends(plan_, dsi);
    return qualified && taxed(Line::QualifiedDividends) ? percentage(Line::DividendTaxRate)
                                                        : marginal;
}

// Amounts come and go in the middle of their year.
void InvestmentAnalysis::Accumulate(AnalysisSum& sum, int yearIndex, double amount, double sign) {
    const int years = yearIndex - firstYear_;
    sum.Total += amount;
    sum.Present += amount / std::pow(1 + discountRate_, years + 0.5);
    YearTotals[static_cast<std::size_t>(years)] += sign * amount;
}

double InvestmentAnalysis::PresentEndValue() const {
    return EndValue / std::pow(1 + discountRate_, lastYear_ - firstYear_ + 1);
}

double InvestmentAnalysis::RateOfReturn() const {
    return SolveRateOfReturn(BeginValue, EndValue, YearTotals);
}

double InvestmentAnalysis::FirstYearGain() const {
    return endOfFirstYear_ + YearTotals.front() - BeginValue;
}

double InvestmentAnalysis::FirstYearCapital() const {
    return BeginValue - YearTotals.front() / 2;
}

}  // namespace zintra
