// A data set seen as an investment over the years of a report page: what it cost, what it brought
// and what both are worth at the start of the first year.
#pragma once

#include <vector>

#include "core/plan.h"

namespace zintra {

struct AnalysisSum {
    double Total = 0;
    double Present = 0;  // value at the start of the first year

    AnalysisSum operator+(const AnalysisSum& other) const {
        return {Total + other.Total, Present + other.Present};
    }
};

class InvestmentAnalysis {
  public:
    // Year indexes; the discount rate is a fraction.
    InvestmentAnalysis(Plan& plan, int firstYear, int lastYear, double discountRate);

    // What a line of the set means here: its value, a debt on it, or neither.
    enum class Role { Asset, Debt, Other };
    void AddLine(int line, int setLine, Role role);

    AnalysisSum TaxEffect;  // above 0 where taxes are saved
    AnalysisSum Inflow;
    AnalysisSum Outflow;
    double BeginValue = 0;  // before the first year, less debts
    double EndValue = 0;
    std::vector<double> YearTotals;  // cash and taxes of each year, from the first one on
    bool HasAmounts = false;         // in any of the years

    double PresentEndValue() const;
    double RateOfReturn() const;  // a fraction; 0 when there is none

    // What the first year alone has brought, and the capital that worked for it.
    double FirstYearGain() const;
    double FirstYearCapital() const;

  private:
    void Accumulate(AnalysisSum& sum, int yearIndex, double amount, double sign = 1);
    void AddTaxEffect(int line, int dsi, int yearIndex, double value, double yearBefore);
    double TaxRate(int line, int dsi, int yearIndex) const;

    Plan& plan_;
    const int firstYear_;
    const int lastYear_;
    const double discountRate_;
    double endOfFirstYear_ = 0;  // value, less debts
};

}  // namespace zintra
