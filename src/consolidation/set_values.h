// Readings of a set's items that the class routines share.
#pragma once

#include "consolidation/consolidation.h"
#include "core/characteristics.h"
#include "core/entry_texts.h"
#include "core/household.h"

namespace zintra {

// What the planner entered for an item in the current profile. In a what-if profile the entries
// of the base plan don't count: events change those years.
FilledEntries OwnEntries(const SetWork& work, int item);
FilledEntries AllEntries(const SetWork& work, int item);  // with those of the base plan

// Years from the first one on without an own entry become 0. Nothing happens in the base plan.
void ClearYearsWithoutEntry(SetWork& work, int item, int firstYear);
// The same from the year in which the person's earnings end.
void EndWithEarnings(SetWork& work, int item, Person person);

// Whose the set is, as its items say.
Ownership OwnershipOf(const SetWork& work);
inline Person OwnerOf(const SetWork& work) {
    return OwnershipOf(work).Earner;
}
// Year indexes in which the first and the last owner die in the profile.
std::pair<int, int> GetDeathsOfOwners(const Plan& plan, const Ownership& owner);
std::pair<int, int> GetDeathsOfOwners(const SetWork& work);
int GetDeathOfOwner(const SetWork& work);  // the last, which pays off debts

// An entry below 0 is a total, another one an amount for each unit (share, bond).
double ExpandPerUnitAmount(double value, double count);
// A gain or loss; less than a cent is left by rounding and counts as none.
double DropRounding(double gain);
double GetItemFraction(const SetWork& work, int yearIndex);  // the percentage of item 0 as a share
// How much of the untaxed gain on small business stock counts for the minimum tax (Internal Revenue
// Code, section 57(a)(7)).
double SmallBusinessPreference(int calendarYear);
// Half of the gain on small business stock is taxed, and a part of the rest is a preference of the
// minimum tax: adds both to their results, in whole amounts.
void AddSmallBusinessGain(SetWork& work, std::span<const double> gain, int taxedSlot,
                          int preferenceSlot);

// A gain that was entered with the price of a property tells its cost, which changes at a death.
void TakeGainOfHeirs(SetWork& work);
// The gain on the sale of a home, less what the law leaves untaxed.
void ComputeSaleGainExclusion(SetWork& work);
void MarkLinkedRetirementSet(Plan& plan, int dsi);  // flags it for reconsolidation

// Tells the planner about an entry of this set, under its name.
void NoticeOf(const SetWork& work, const std::string& text, const std::string& boxTitle = "Error");

}  // namespace zintra
