// The entry language: what the planner typed for an item becomes one value for each row.
//
// A row holds a number, an expression, a projection aid that starts from the row before (">" "<"
// "%" "@") or a reference to another value of the plan ("?" "#" "\"). An entry typed at a yearly
// row carries forward to the rows after it.
#pragma once

#include <string>
#include <string_view>

#include "core/entry_texts.h"
#include "core/loaded_set.h"

namespace zintra {

// Where an expression stands; aids and references start from here.
struct EntryContext {
    LoadedSet& Set;
    int Item = 0;
    int Row = 0;
    int BaseRow = 0;  // the row at which the planner typed the entry
    int FieldKind = 0;
};

struct EntryValue {
    double Number = 0;
    bool Empty = false;   // nothing was entered
    std::string Problem;  // what can't be read; the value then isn't to be used
};
// Never shows a message: the caller knows when the planner should hear of a problem.
EntryValue EvaluateEntryExpression(std::string_view text, const EntryContext& context);

struct EntryResult {
    bool Changed = false;  // a value or text of the set differs from before
    bool Accepted = true;
    int Row = 0;          // of the problem
    std::string Problem;  // in the planner's words, with the entry
};

// A new entry at one row: it applies to that row and, for a yearly row, to all that follow.
// A refused entry changes nothing of the set.
EntryResult EnterItemText(LoadedSet& set, int item, int row, std::string_view text);
// Several rows at once, as a set is made by program: each text is entered at its row.
EntryResult EnterItemTexts(LoadedSet& set, int item, const EntryTexts& texts);
// Takes the stored texts again: rows that refer to other values get their present ones.
EntryResult ReevaluateItem(LoadedSet& set, int item);

// Every set of the active profile whose entries refer to others; changed sets are flagged for
// reconsolidation. A set whose entries can't be read keeps its values and is reported.
void ReevaluateAllEntries(Plan& plan);

}  // namespace zintra
