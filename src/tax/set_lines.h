// Readings of single data sets, for tax rules that look at them.
#pragma once

#include "core/characteristics.h"
#include "core/household.h"

namespace zintra {

// How much of a set's value counts for a state, by the percentage among its characteristics.
enum class CountedShare { Whole, Percentage, Remainder };
double ShareOf(const Plan& plan, int dsi, CountedShare counted);

// The year in which a person was born, and the age reached in a year. Without a birth date the
// person counts as young.
int BirthYear(const Plan& plan, Person person);
int AgeIn(int year, const Plan& plan, Person person);

// What a person earns in a year by all lines of work; below 0 when a business loses more.
double AllEarnings(const Plan& plan, Person person, int yearIndex);

// What companies of one's own pay is entered twice: as cash received, and as dividends that are
// taxed. What they keep is part of their value. Neither way are these dividends further income.
double DividendsOfOwnCompanies(const Plan& plan, int yearIndex);

}  // namespace zintra
