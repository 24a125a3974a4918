// Social Security benefits: how much of them is taxed.
#pragma once

#include "tax/year_values.h"

namespace zintra {

// The benefits of client and spouse, entered and computed. Those of children are theirs to tax.
double SocialSecurityBenefits(const YearValues& year);

// The benefits worksheet of Form 1040. `otherIncome` is the adjusted gross income without benefits
// and the tax-free interest.
double TaxableSocialSecurity(double benefits, double otherIncome, int year, FilingStatus status);
// The same for the income that the year's lines hold so far.
double TaxableSocialSecurity(const YearValues& year);

}  // namespace zintra
