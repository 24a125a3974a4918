// Dates and ages of client and spouse: what the planner entered, and what follows from them.
#pragma once

#include "core/household.h"

namespace zintra {

// As it was entered in the base plan, 0 when it wasn't: DateOf then has an assumed one. `field` is
// one of PersonalDate.
double EnteredDate(const Plan& plan, int field, Person person);

// The calendar year in which somebody means to retire, whatever the current profile assumes.
double RetirementYear(const Plan& plan, Person person);

// The age in the year in which work ends. The entered one comes a year later where the last pay is
// that of a part of the year.
double AgeAtRetirement(const Plan& plan, Person person);

// The calendar year of a death or disability, once the plan begins in `firstYear`. One that the
// planner gave no year happens in the second year of the plan, or later.
int EventYear(const Plan& plan, int field, Person person, int firstYear);

}  // namespace zintra
