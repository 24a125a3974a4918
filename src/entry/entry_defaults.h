// What the input form enters by itself: the usual entries of rows that the planner left empty, or
// doesn't see.
#pragma once

#include "core/household.h"
#include "core/loaded_set.h"
#include "core/names.h"

namespace zintra {

// What the navigator knows of the sets that it opens the form for. It lasts as long as the form.
struct EntryKinds {
    ShownKinds Shown = {};  // Roth accounts, student loans
    int PlanOwnerCode = 0;  // of a new plan or benefit: 8 client, 1 spouse, 6 trust
};

// Completes a set as soon as its first item holds an entry, an individual account also when it only
// has an owner. All of its items: the planner may never open the one that says what kind of account
// it is. Only the buffers of the set change. Rows that hold an entry keep it, and so does a set
// that a what-if profile shares with the base plan.
void FillEntryDefaults(LoadedSet& set, const EntryKinds& kinds);

// The first plan year in which somebody earns anything, 0 without one. Wages of 1 are a pause, in
// which contributions to an IRA go on.
int FirstYearWithPay(const Plan& plan, Person person);
// Past Earnings Level of somebody who has always earned as in that year, 1 to 100; without one that
// of average pay.
int UsualEarningsLevel(const Plan& plan, Person person);

// The first traditional IRA of client or spouse, or the first Roth IRA, by its DSI; 0 for other
// owners, or when there is none.
int GetFirstIndRetPlanOwner(const Plan& plan, const Ownership& owner, bool roth = false);

// Whether the set is the current profile's alone, so that no other profile says how it begins.
bool BelongsToProfile(const LoadedSet& set);

}  // namespace zintra
