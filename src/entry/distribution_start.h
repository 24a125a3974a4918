// The year in which a retirement plan has to begin paying out: it follows from the owner's birth
// year and is entered for the planner.
#pragma once

#include "core/loaded_set.h"
#include "entry/entry_defaults.h"

namespace zintra {

// Before the form leaves a retirement plan (types 53 to 56) that was changed: brings the year up
// to date. Only the buffers of the set change; returns whether they did.
bool CheckMRDYear(LoadedSet& set);
// The same where the planner chose the method that asks for it, before the form begins a new set.
bool MRDwdYear(LoadedSet& set);
// Enters percentage, start year, method and owner anew.
void RecalcMRD(LoadedSet& set, EntryKinds& kinds);

}  // namespace zintra
