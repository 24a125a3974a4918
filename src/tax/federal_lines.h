// Readings of a year's lines that several federal forms share.
#pragma once

#include "tax/year_values.h"

namespace zintra {

// Whether itemized deductions lower the income. From 1987 on the standard deduction is taken in
// their place.
inline bool TakesItemizedDeductions(const YearValues& year) {
    return year[Line::AllowedDeductions] != (year.Year < 1987 ? 0 : year[Line::StandardDeduction]);
}

// The taxable income before it is held at 0: below it where deductions and exemptions exceed the
// income.
inline double FederalIncomeLessDeductions(const YearValues& year) {
    return year[Line::AdjustedGrossIncome] - year[Line::AllowedDeductions] -
           year[Line::PersonalExemptions];
}

// Interest that the federal return leaves out, whether a state taxes it or not.
inline double TaxFreeInterest(const YearValues& year) {
    return year[Line::FederalTaxFreeInterestCash] + year[Line::FederalTaxFreeInterestNoncash] +
           year[Line::TaxFreeInterestCash] + year[Line::TaxFreeInterestNoncash];
}

// Investment interest on Schedule A, after the limit of Form 4952.
inline double ItemizedInvestmentInterest(const YearValues& year) {
    return year[Line::InvestmentInterestCash] + year[Line::InvestmentInterestNoncash] +
           year[Line::InvestmentInterestCarryoverA] - year[Line::InvestmentInterestDisallowedA];
}

// Moving expenses were an itemized deduction from 1987 to 1993, before and after one from gross
// income.
inline double ItemizedMovingExpense(const YearValues& year) {
    return year.Year >= 1987 && year.Year <= 1993 ? year[Line::MovingExpense] : 0;
}

}  // namespace zintra
