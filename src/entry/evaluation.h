// The entry language: what the planner typed for an item becomes one value for each row.
//
// A row holds a number, an expression, a projection aid that starts from the row before (">" "<"
// "%" "@") or a reference to another value of the plan ("?" "#" "\"). An entry typed at a yearly
// row carries forward to the rows after it; "$" before it keeps it to its row. "=" takes the row's
// entry again or, where there is none, that of the row above.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/entry_texts.h"
#include "core/loaded_set.h"
#include "core/person.h"
#include "entry/entry_formula.h"

namespace zintra {

// Where an expression stands; aids and references start from here.
struct EntryContext {
    LoadedSet& Set;
    int Item = 0;
    int Row = 0;
    int BaseRow = 0;  // the row at which the planner typed the entry
    int FieldKind = 0;
};

// Never shows a message: the caller knows when the planner should hear of a problem.
EntryValue EvaluateEntryExpression(std::string_view text, const EntryContext& context);

// In months. Above it stands an amount that was typed in the wrong row.
inline constexpr int LongestLoan = 1200;

struct EntryResult {
    bool Changed = false;  // a value or text of the set differs from before
    bool Accepted = true;
    int Row = 0;          // of the problem
    std::string Problem;  // in the planner's words, with the entry
};

// A new entry at one row: it applies to that row and, for a yearly row, to all that follow.
// A refused entry changes nothing of the set.
EntryResult EnterItemText(LoadedSet& set, int item, int row, std::string_view text);
// The same, but the entry reaches only as far as the one that it replaces: where a window shows the
// first year alone, what was entered for later ones stays.
EntryResult ReplaceItemText(LoadedSet& set, int item, int row, std::string_view text);
// Takes back one row's entry; in a what-if profile the base plan's returns. Other years stay.
EntryResult DeleteItemText(LoadedSet& set, int item, int row);
// In a what-if profile entries that went on up to the end of an owner's pay go on up to that of the
// new one.
void EndPayWithOwner(LoadedSet& set, double ownerBefore);
// Several rows at once, as a set is made by program: each text that isn't empty is entered at its
// row, from the first to the last. All are taken or none.
EntryResult EnterItemTexts(LoadedSet& set, int item, const EntryTexts& texts);
// Takes the stored texts again: rows that refer to other values get their present ones.
EntryResult ReevaluateItem(LoadedSet& set, int item);
// Gives the rows that hold an entry the value of that entry, whatever a consolidation made of it.
// Entries that refer to others get theirs with each computation.
void RestoreEnteredValues(LoadedSet& set, int item);
// The same for a set line, whose set is opened for it, and stored.
void RestoreEntries(LoadedSet& set, int setLine);
// The same for all entries that the current profile has of its own, once its other years follow the
// base plan: "%0" keeps the value that the year before has now.
void RestoreOwnEntries(Plan& plan);

// Whose pay the line of a set holds, what is contributed from it or what insures it; nobody for
// other lines. In a what-if profile it ends with the working life. `firstValue` is that at year
// index 0, which can hold a code.
std::optional<Person> EarnerOf(const Plan& plan, int setType, int line, double ownerCode,
                               double firstValue);

// Every entry of the active profile that refers to others gets its present value; sets that
// changed are flagged for reconsolidation. An entry that can't be read keeps its values and is
// reported. Returns whether a set changed by more than a rounding. A projection, which does this
// many times, keeps a ReferringEntries in place of calling this.
bool ReevaluateAllEntries(Plan& plan);

}  // namespace zintra
