// The year in which a retirement plan has to begin paying out: it follows from the owner's date
// of birth and is entered for the planner.
#pragma once

#include <string_view>
#include <vector>

#include "core/loaded_set.h"
#include "entry/entry_defaults.h"

namespace zintra {

// Entry index of the year in which withdrawals begin, in a plan of type 53 to 55.
int FirstWithdrawalRow(int setType);
// The calendar year in which somebody is half a year older than an age: for who was born in the
// second half of a year the one after the birthday.
int YearOfHalfBirthday(const Plan& plan, Person person, int age);
// Distributions are required from the year of turning 70 1/2 on.
int YearOfFirstDistribution(const Plan& plan, Person person);
int YearOfFirstDistribution(const Plan& plan, double ownerCode);  // of the plan's owner
// Whether a stored first year of withdrawals is the one that was proposed: that of turning 70 1/2,
// in older plans that of turning 70.
bool FollowsFromBirth(const Plan& plan, Person person, double withdrawalYear);

// Before the form leaves a retirement plan (types 53 to 55) that was changed: enters the year where
// it is empty. Returns whether it changed. This and what follows only changes the buffers of the
// set.
bool CheckMRDYear(LoadedSet& set);
// The same where the planner chose to withdraw the required minimum, whatever year was entered.
bool MRDwdYear(LoadedSet& set);
// Enters percentage, start year, method and owner anew; the set is then to be stored.
void RecalcMRD(LoadedSet& set, const EntryKinds& kinds);

}  // namespace zintra
