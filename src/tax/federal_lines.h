// Readings of a year's lines that several federal forms share.
#pragma once

#include "tax/year_values.h"

namespace zintra {

// From 1987 on the larger of the two deductions is taken.
inline bool TakesItemizedDeductions(const YearValues& year) {
    return year[Line::GrossDeductions] > year[Line::StandardDeduction];
}

// Investment interest on Schedule A, after the limit of Form 4952.
inline double ItemizedInvestmentInterest(const YearValues& year) {
    return year[Line::InvestmentInterestCash] + year[Line::InvestmentInterestNoncash] +
           year[Line::InvestmentInterestCarryoverA] - year[Line::InvestmentInterestDisallowedA];
}

// Wages and business income, less what goes into retirement plans before tax.
inline double TaxableEarnedIncome(const YearValues& year) {
    return year[Line::EarnedIncome] - year[Line::ClientPensionIncome] -
           year[Line::SpousePensionIncome] - year[Line::ClientDeferredPay] -
           year[Line::SpouseDeferredPay];
}

}  // namespace zintra
