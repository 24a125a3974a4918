// What the input form enters by itself when it shows an item: the usual entries of rows that the
// planner left empty.
#pragma once

#include "core/loaded_set.h"
#include "core/names.h"

namespace zintra {

// What the navigator knows of the sets that it opens the form for. It lasts as long as the form.
struct EntryKinds {
    ShownKinds Shown;       // Roth accounts, student loans
    int PlanOwnerCode = 0;  // of the retirement plan being entered: 8 client, 1 spouse, 6 trust
};

// Only the buffers of the set change. Rows that hold an entry keep it.
void FillEntryDefaults(LoadedSet& set, int item, EntryKinds& kinds);

}  // namespace zintra
