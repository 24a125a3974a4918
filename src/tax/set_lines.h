// Readings of single data sets, for tax rules that look at them.
#pragma once

#include "core/household.h"
#include "core/plan.h"

namespace zintra {

// The same as a loop over plan.SetLinesOf(line).
template <typename Visit>
void ForEachSetLine(const Plan& plan, int line, Visit visit) {
    for (const int setLine : plan.SetLinesOf(line)) visit(setLine);
}

// Year indexes of a characteristics set line that tax rules read.
namespace CharacteristicsField {
inline constexpr int Owner = 0;
inline constexpr int WithdrawalOrder = 3;  // in which cash management sells; below 0 never
inline constexpr int Percentage = 6;       // of the value, for the state tax
inline constexpr int Kind = 7;             // its meaning depends on the set type
inline constexpr int ActivityKind = 8;  // for the limits on investment interest and passive losses
}  // namespace CharacteristicsField

// A value of the characteristics that belong to a set; 0 when it has none.
double Characteristic(const Plan& plan, int dsi, int field);

// How much of a set's value counts for a state, by the percentage among its characteristics.
enum class CountedShare { Whole, Percentage, Remainder };
double ShareOf(const Plan& plan, int dsi, CountedShare counted);

// The year in which a person was born, and the age reached in a year. Without a birth date the
// person counts as young.
int BirthYear(const Plan& plan, Person person);
int AgeIn(int year, const Plan& plan, Person person);

// What a person earns in a year by all lines of work; below 0 when a business loses more.
double AllEarnings(const Plan& plan, Person person, int yearIndex);

}  // namespace zintra
