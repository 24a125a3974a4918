// Social Security benefits: how much of them is taxed.
#pragma once

#include "core/plan.h"
#include "tax/year_values.h"

namespace zintra {

// The benefits of the year, entered and computed.
double SocialSecurityBenefits(const YearValues& year, const Plan& plan);

// The benefits worksheet of Form 1040. `otherIncome` is the adjusted gross income without benefits
// and the tax-free interest.
double TaxableSocialSecurity(double benefits, double otherIncome, int year, FilingStatus status);
// The same for the income that the year's lines hold so far.
double TaxableSocialSecurity(const YearValues& year, const Plan& plan);

}  // namespace zintra
