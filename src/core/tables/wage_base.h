// The most earnings that Social Security counts, in years that no table has yet.
#pragma once

#include "core/tables/social_security_table.h"

namespace zintra {

// It follows the average wage of two years before, never falls, and stands in steps of 300 dollars.
double NextWageBase(double before, double wageGrowth);

// Of a calendar year, where wages grow as usual after the table.
double UsualWageBase(const SocialSecurityTable& table, int year);

}  // namespace zintra
