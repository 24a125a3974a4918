// The two taxes on high incomes that began with 2013.
#pragma once

#include "tax/year_values.h"

namespace zintra {

struct SurtaxOnInvestments {
    double Base = 0;
    double Tax = 0;
};
// Form 8960: 3.8% of net investment income, or of the income above the threshold of the filing
// status when that is less.
SurtaxOnInvestments NetInvestmentIncomeTax(double netInvestmentIncome, double adjustedGrossIncome,
                                           FilingStatus status);

// What activities earn that the household doesn't work in, beside gains and royalties, before any
// limit on passive losses. For investments losses beyond the income of a line don't lower other
// income, but for those of a sale.
struct ActivityIncome {
    double Annuities = 0;    // after the losses of investments on their line
    double Investments = 0;  // below 0 after a sale at a loss
    double Passive = 0;
};
ActivityIncome ActivityIncomeOf(const YearValues& year, const Plan& household);

// Parts I and II of Form 8960: interest, dividends, gains but for those on businesses in which
// their owners work, rents and passive income, less the itemized interest and state tax that belong
// to them. The state tax is shared out by income.
double NetInvestmentIncome(const YearValues& year, const Plan& household);

// Form 8959: 0.9% of the earnings that Medicare tax counts, above the threshold. Wages fill it
// first, net earnings from self-employment take what they leave.
double AdditionalMedicareTax(double earnings, FilingStatus status);

}  // namespace zintra
