/*
 * Deletes an entry, an item or a whole set, and keeps what is needed to take such steps back.
 * Before a set leaves the plan it is emptied and consolidated, so that whatever used it adjusts
 * first. DeletedSet compares a copy of the plan from before the deletion with the plan after it
 * and holds the set lines that differ. UndoStore keeps the state of all items around each step,
 * and numbers steps and deletions with one counter, which tells which came last and whether a
 * deletion can be reversed exactly.
 */
#include "entry/entry_deletion.h"

#include <algorithm>
#include <cstdlib>

#include "core/station/station.h"
#include "entry/corrections.h"
#include "entry/derivation.h"
#include "entry/evaluation.h"

namespace zintra {

namespace {

// A copy, because Row gives a view into the set that would change along with it.
std::vector<double> ValuesOf(const LoadedSet& set, int item) {
    const std::span<const double> values = set.ItemValues.Row(item);
    return {values.begin(), values.end()};
}

// The title of a set stands with the entries of its first item, and stays.
void DeleteItem(LoadedSet& set, int item) {
    // Read before the item is restored, since the restore works on the same texts that hold the
    // title.
    const std::string title = GetEntryText(set.ItemTexts[item], EntryTexts::First);
    set.RestoreCommonItem(item);
    SetFirstEntryText(title, set.ItemTexts[item]);
}

// CommonItemTexts goes along with the set's own texts, so that an emptied set keeps no entries of
// the base plan either.
void EmptyItems(LoadedSet& set) {
    for (std::string& texts : set.ItemTexts) texts.clear();
    for (std::string& texts : set.CommonItemTexts) texts.clear();
    set.ItemValues.Fill(0);
}

// The base plan and the profile that the planner works in; others take the change over when they
// are chosen.
template <typename Action>
void InShownProfiles(Plan& plan, Action action) {
    // Kept from before the loop, so that the choice of profiles doesn't depend on the one that a
    // scope has made current.
    const int shown = plan.CurrentProfile;
    for (const int profile : {Profile::CommonData, shown}) {
        const ProfileScope scope(plan, profile);
        action();
        // With the base plan shown, both turns of the loop would be the same profile, and the
        // action would run twice.
        if (shown == Profile::CommonData) break;
    }
}

// The type of the whole set: a loan can belong to a house.
int WholeSetType(const Plan& plan, int setType, int dsi) {
    // The record of a set line names the type of the set it belongs to. When that differs from the
    // type asked for, DeleteSet takes the set for a part and leaves the rest alone.
    const int main = plan.FindSetLine(setType, dsi);
    return main == 0 ? setType : plan.SetLine(main).SetType;
}

std::string TitleOf(const Plan& plan, int setType, int dsi) {
    return plan.GetSetLineText(plan.FindSetLine(setType, dsi), setType, EntryTexts::First);
}

// First the set becomes nothing, so that others learn what they no longer get from it.
void DeleteWholeSet(Plan& plan, int setType, int dsi) {
    // Each profile is consolidated twice with empty items, first under the old title and then
    // under an empty one. The list reads the old title before the first turn can change it. The
    // set is opened anew each time, so that the second turn starts from what the first one left in
    // the plan.
    InShownProfiles(plan, [&] {
        if (plan.FindSetLine(setType, dsi) == 0) return;
        LoadedSet set(plan);
        for (const std::string& title : {TitleOf(plan, setType, dsi), std::string()}) {
            set.Open(setType, dsi);
            EmptyItems(set);
            plan.Station().Steps.ConsolidateEditedSet(set, title);
        }
    });
    // Comes last, because Open and the consolidation above still need the set in the plan.
    plan.DeleteSet(dsi);
}

// What the set is a part of stays.
void DeletePart(Plan& plan, int setType, int wholeType, int dsi) {
    InShownProfiles(plan, [&] {
        LoadedSet whole(plan);
        whole.Open(wholeType, dsi);
        for (int item = 0; item < ItemCount; ++item) {
            // Only the items on the line of the part are emptied. The others go through the
            // consolidation unchanged, under the title of the whole set.
            if (whole.ItemLayout[item].Line != setType) continue;
            whole.ItemTexts[item].clear();
            whole.CommonItemTexts[item].clear();
            std::ranges::fill(whole.ItemValues.Row(item), 0);
        }
        plan.Station().Steps.ConsolidateEditedSet(whole, TitleOf(plan, wholeType, dsi));
    });
    // The consolidation ran in two profiles at most, but the set line has to go from all of them.
    for (int profile = 0; profile < Profile::Count; ++profile) {
        const ProfileScope scope(plan, profile);
        plan.DeleteSetLineOfDsi(dsi, setType);
    }
}

bool DeleteSet(Plan& plan, int setType, int dsi) {
    if (plan.FindSetLine(setType, dsi) == 0) return false;
    const int wholeType = WholeSetType(plan, setType, dsi);
    // Set up before the deletion and followed up after it, so that it spans the whole change.
    // Restore keeps the same order.
    ProposedEarningsLevels levels(plan);
    if (wholeType == setType) {
        DeleteWholeSet(plan, setType, dsi);
    } else {
        DeletePart(plan, setType, wholeType, dsi);
    }
    levels.Follow();
    // Other profiles weren't consolidated, yet their results rest on the deleted set too, so the
    // mark is cleared in each.
    for (std::array<int, 5>& state : plan.ProfileState) state[1] = 0;  // not computed
    return true;
}

}  // namespace

bool DeleteEntries(LoadedSet& set, DeletionScope scope, int item, int entryIndex) {
    Plan& plan = set.Owner();
    if (scope == DeletionScope::Set) {
        if (!DeleteSet(plan, set.SetType(), set.Dsi)) return false;
        // The loaded set still describes what is gone from the plan, so it is opened again with
        // DSI 0.
        set.Open(set.SetType(), 0);
        return true;
    }
    if (scope == DeletionScope::Entry) return DeleteItemText(set, item, entryIndex).Changed;
    // Restoring an item can leave it just as it was. The copies from before show whether anything
    // changed, and only then is an edit counted.
    const std::string texts = set.ItemTexts[item];
    const std::vector<double> values = ValuesOf(set, item);
    DeleteItem(set, item);
    const bool changed = texts != set.ItemTexts[item] || values != ValuesOf(set, item);
    if (changed) plan.CountEdit();
    return changed;
}

// --- Deleted sets -----------------------------------------------------------------------------

DeletedSet::DeletedSet(LoadedSet& set)
    : setType_(WholeSetType(set.Owner(), set.SetType(), set.Dsi)),
      dsi_(set.Dsi),
      profileState_(set.Owner().ProfileState) {
    // The initializers above and this copy must come before DeleteEntries, which changes the plan
    // and opens the set again with DSI 0.
    const Plan before = set.Owner();
    DeleteEntries(set, DeletionScope::Set, 0, 0);
    Compare(before, set.Owner());
}

// Set lines are matched by profile, line and DSI, because their numbers can differ between the two
// plans. Lines that are gone or differ go to lines_ as they were before; lines that only the later
// plan has go to added_. Lines with DSI 0 are left out of both.
void DeletedSet::Compare(const Plan& before, const Plan& after) {
    const auto placeIn = [](const Plan& plan, const SetLineRecord& record) {
        return plan.FindSetLine(record.Profile, record.Line, record.Dsi);
    };
    for (int s = 1; s < before.SetLineCount(); ++s) {
        const SetLineRecord& record = before.SetLine(s);
        if (record.Dsi == 0) continue;
        const std::span<const double> values = before.SetLineValues(s);
        const int now = placeIn(after, record);
        if (now != 0 && std::ranges::equal(values, after.SetLineValues(now)) &&
            before.SetLineTexts(s) == after.SetLineTexts(now) &&
            before.SetLineFlags(s) == after.SetLineFlags(now) &&
            record.ProfileMark == after.SetLine(now).ProfileMark) {
            continue;
        }
        // The number of an owner can be negative, so the sign is dropped for the lookup. The owner
        // is stored by its key, as its number may be another one when the line is put back.
        const SetLineRecord& owner = before.SetLine(std::abs(record.Owner));
        lines_.push_back({record,
                          {owner.Profile, owner.Line, owner.Dsi},
                          before.SetLineTexts(s),
                          {values.begin(), values.end()},
                          before.SetLineFlags(s)});
    }
    for (int s = 1; s < after.SetLineCount(); ++s) {
        const SetLineRecord& record = after.SetLine(s);
        if (record.Dsi != 0 && placeIn(before, record) == 0) {
            added_.push_back({record.Profile, record.Line, record.Dsi});
        }
    }
}

// Without others, only the lines of the deleted set itself are touched, and changes to other sets
// stand.
void DeletedSet::PutBack(Plan& plan, bool others) const {
    const auto isWanted = [&](int dsi) { return others || dsi == dsi_; };
    for (const Key& added : added_) {
        const ProfileScope scope(plan, added.Profile);
        if (isWanted(added.Dsi)) plan.DeleteSetLineOfDsi(added.Dsi, added.Line);
    }
    for (const StoredLine& line : lines_) {
        const SetLineRecord& record = line.Record;
        if (!isWanted(record.Dsi)) continue;
        const ProfileScope scope(plan, record.Profile);
        int owner = 0;
        const int s = plan.CreateSetLine(record.Line, record.Dsi, record.SetType, owner,
                                         record.ProfileMark, record.Notes);
        plan.SetLine(s).ProfileMark = record.ProfileMark;
        plan.SetSetLineValues(s, line.Values);
        plan.SetSetLineTexts(s, line.Texts);
        plan.SetSetLineFlags(s, line.Flags);
    }
    // Owners need a second pass: an owner may come later in lines_ than the line that it owns, and
    // has a number only once it is created. The sign is carried over, so an owner stored as -7
    // that now stands at 12 becomes -12.
    for (const StoredLine& line : lines_) {
        const SetLineRecord& record = line.Record;
        if (!isWanted(record.Dsi)) continue;
        const int owner = plan.FindSetLine(line.Owner.Profile, line.Owner.Line, line.Owner.Dsi);
        plan.SetLine(plan.FindSetLine(record.Profile, record.Line, record.Dsi)).Owner =
            record.Owner < 0 ? -owner : owner;
    }
}

void DeletedSet::Consolidate(Plan& plan) const {
    if (plan.FindSetLine(setType_, dsi_) == 0) return;
    LoadedSet set(plan);
    set.Open(setType_, dsi_);
    for (const SetItemRecord& result : set.LineLayout) {  // others learn of new results
        if (result.SetLine != 0) plan.DeleteSetLine(result.SetLine, result.Line);
    }
    // Opened again because the layout still holds the numbers of the result lines that were just
    // deleted.
    set.Open(setType_, dsi_);
    plan.Station().Steps.ConsolidateEditedSet(set, TitleOf(plan, setType_, dsi_));
}

// A new title isn't among the steps that are counted.
bool DeletedSet::WasRenamed(const Plan& plan) const {
    // Putting back the stored texts of another set would overwrite a title given since. Restore
    // therefore treats a new title like any other change and brings back the deleted set alone.
    return std::ranges::any_of(lines_, [&](const StoredLine& line) {
        const SetLineRecord& record = line.Record;
        const int now = plan.FindSetLine(record.Profile, record.Line, record.Dsi);
        return now != 0 && record.Dsi != dsi_ &&
               GetEntryText(plan.SetLineTexts(now), EntryTexts::First) !=
                   GetEntryText(line.Texts, EntryTexts::First);
    });
}

void DeletedSet::Restore(Plan& plan, bool since) const {
    since |= WasRenamed(plan);
    ProposedEarningsLevels levels(plan);
    PutBack(plan, !since);
    InShownProfiles(plan, [&] { since ? Consolidate(plan) : DerivePlanInputs(plan); });
    if (since) {
        levels.Follow();
    } else {
        // The deletion cleared the computed marks. With every line back as it was, the earlier
        // results hold again, so the earlier state returns with them.
        plan.ProfileState = profileState_;
    }
}

// --- Steps ------------------------------------------------------------------------------------

UndoStore::Items UndoStore::ItemsOf(const LoadedSet& set) {
    Items items;
    for (int i = 0; i < ItemCount; ++i) {
        // Skipped items stay empty, so an item that the set doesn't hold compares equal to another
        // such item.
        if (set.ItemLayout[i].Line == 0 || !set.HoldsItem(i)) continue;
        items[static_cast<std::size_t>(i)] = {set.ItemTexts[i], ValuesOf(set, i)};
    }
    return items;
}

// Completes the latest step of a set with the state that it led to. An entry in unfinished_ names
// the item whose last step still lacks its After.
void UndoStore::FinishLast(int dsi, const LoadedSet& set) {
    const auto last = unfinished_.find(dsi);
    if (last == unfinished_.end()) return;
    steps_[{dsi, last->second}].back().After = ItemsOf(set);
    unfinished_.erase(last);
}

void UndoStore::Record(int dsi, const LoadedSet& set, int item, int entryIndex) {
    // Must precede the new step: when the same item changes twice in a row, back() would otherwise
    // be the new step and the older one would stay without its end.
    FinishLast(dsi, set);
    steps_[{dsi, item}].push_back({++time_, entryIndex, ItemsOf(set), {}});
    unfinished_[dsi] = item;
}

// Meant for the step just recorded for this set, because the mark in unfinished_ goes with it.
void UndoStore::DropLast(int dsi, int item) {
    steps_[{dsi, item}].pop_back();
    unfinished_.erase(dsi);
}

int UndoStore::LastTime(int dsi, int item) const {
    const auto found = steps_.find({dsi, item});
    // An item whose steps were all taken back keeps an empty list. Times start at 1, which leaves
    // 0 free for "no step".
    return found == steps_.end() || found->second.empty() ? 0 : found->second.back().Time;
}

bool UndoStore::CanUndo(int dsi, int item) const {
    return LastTime(dsi, item) != 0;
}

// Needs a step to take back, so CanUndo must hold. The latest step is finished first, or its After
// would be empty and no other item would follow.
int UndoStore::Undo(int dsi, LoadedSet& set, int item) {
    FinishLast(dsi, set);
    const Step step = std::move(steps_[{dsi, item}].back());
    steps_[{dsi, item}].pop_back();
    const Items now = ItemsOf(set);
    for (int i = 0; i < ItemCount; ++i) {
        const auto index = static_cast<std::size_t>(i);
        const Item& before = step.Before[index];
        // Another item goes back only if the step changed it and it still holds what the step
        // left. If it went from 10 to 20 and is 20 now, it returns to 10; if it has been set to 30
        // since, it stays.
        const bool followed = before != step.After[index] && now[index] == step.After[index];
        if (set.ItemLayout[i].Line == 0 || (i != item && !followed)) continue;
        set.ItemTexts[i] = before.Texts;
        // Cleared first, because the stored values are empty for an item that the set didn't hold.
        std::ranges::fill(set.ItemValues.Row(i), 0);
        std::ranges::copy(before.Values, set.ItemValues.Row(i).begin());
    }
    set.Owner().CountEdit();
    return step.EntryIndex;
}

void UndoStore::Forget(int dsi) {
    std::erase_if(steps_, [&](const auto& steps) { return steps.first.first == dsi; });
    unfinished_.erase(dsi);
}

void UndoStore::DeleteSet(LoadedSet& set) {
    // The deletion itself happens in the constructor of DeletedSet.
    deletions_.push_back({++time_, DeletedSet(set)});
}

bool UndoStore::IsDeletionNext(int dsi, int item) const {
    // With the last step of the item at time 3 and a deletion at 5, the deletion comes first. For
    // an item without steps, any deletion does.
    return !deletions_.empty() && deletions_.back().Time > LastTime(dsi, item);
}

// Needs a deletion to bring back, so IsDeletionNext must have been true.
int UndoStore::RestoreSet(Plan& plan) {
    const Deletion deletion = std::move(deletions_.back());
    deletions_.pop_back();
    const bool since = deletion.Time != time_;
    deletion.Set.Restore(plan, since);
    // Setting the counter back lets an earlier deletion be reversed exactly too. Of two deletions
    // at 4 and 5, restoring the second leaves the counter at 4, which is the time of the first.
    if (!since) --time_;
    return deletion.Set.Dsi();
}

}  // namespace zintra
