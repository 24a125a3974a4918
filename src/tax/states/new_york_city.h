// Taxes and credits of New York City that stand beside its income tax schedule.
#pragma once

#include "core/tables/year_tables.h"
#include "tax/year_values.h"

namespace zintra {

struct CityEarnings {
    double Wages = 0;
    double SelfEmployment = 0;
};
struct CityEarningsTax {
    double Tax = 0;
    double Itemized = 0;  // the part that the state lets people deduct
};
// The tax on what people earn in the city who live elsewhere: Form NYC-203, until 1999. The rates
// are those of new-york-city-earnings-tax.
CityEarningsTax EarningsTaxOfNonresident(const CityEarnings& earnings, const LawTable& rates);

// Credit of city residents for the school taxes that they bear, from 1998 on.
double SchoolTaxCredit(int year, FilingStatus status, bool anyoneIs65, double income);

}  // namespace zintra
