#include "entry/entry_deletion.h"

#include <algorithm>
#include <cstdlib>

#include "core/station.h"

namespace zintra {

namespace {

std::vector<double> ValuesOf(const LoadedSet& set, int item) {
    const std::span<const double> values = set.ItemValues.Row(item);
    return {values.begin(), values.end()};
}

// The title of a set stands with the entries of its first item, and stays.
void DeleteItem(LoadedSet& set, int item) {
    const std::string title = GetEntryText(set.ItemTexts[item], EntryTexts::First);
    set.RestoreCommonItem(item);
    SetFirstEntryText(title, set.ItemTexts[item]);
}

void EmptyItems(LoadedSet& set) {
    for (std::string& texts : set.ItemTexts) texts.clear();
    for (std::string& texts : set.CommonItemTexts) texts.clear();
    set.ItemValues.Fill(0);
}

// The base plan and the profile that the planner works in; others take the change over when they
// are chosen.
template <typename Action>
void InShownProfiles(Plan& plan, Action action) {
    const int shown = plan.CurrentProfile;
    for (const int profile : {Profile::CommonData, shown}) {
        const ProfileScope scope(plan, profile);
        action();
        if (shown == Profile::CommonData) break;
    }
}

// First the set becomes nothing, so that others learn what they no longer get from it.
void DeleteSet(Plan& plan, int setType, int dsi) {
    InShownProfiles(plan, [&] {
        if (plan.FindSetLine(setType, dsi) == 0) return;
        const std::string title =
            plan.GetSetLineText(plan.FindSetLine(setType, dsi), setType, EntryTexts::First);
        LoadedSet set(plan);
        for (const std::string& label : {title, std::string()}) {
            set.Open(setType, dsi);
            EmptyItems(set);
            plan.Home().Steps.ConsolidateEditedSet(set, label);
        }
    });
    plan.DeleteSet(dsi);
    for (std::array<int, 5>& state : plan.ProfileState) state[1] = 0;  // not computed
}

}  // namespace

bool DeleteEntries(LoadedSet& set, DeletionScope scope, int item, int entryIndex) {
    Plan& plan = set.Owner();
    if (scope == DeletionScope::Set) {
        if (plan.FindSetLine(set.SetType(), set.Dsi) == 0) return false;
        DeleteSet(plan, set.SetType(), set.Dsi);
        set.Open(set.SetType(), 0);
        return true;
    }
    const std::string texts = set.ItemTexts[item];
    const std::vector<double> values = ValuesOf(set, item);
    if (scope == DeletionScope::Entry) {
        set.RestoreCommonEntry(item, entryIndex);
    } else {
        DeleteItem(set, item);
    }
    const bool changed = texts != set.ItemTexts[item] || values != ValuesOf(set, item);
    plan.PlanChanged |= changed;
    return changed;
}

// --- A set as it was --------------------------------------------------------------------------

StoredSet::StoredSet(const Plan& plan, int setType, int dsi) : setType_(setType), dsi_(dsi) {
    for (int profile = 0; profile < Profile::Count; ++profile) {
        for (int line = 1; line < InputLineCount; ++line) {
            const int s = plan.FindSetLine(profile, line, dsi);
            if (s == 0) continue;
            const auto values = plan.SetLineValues(s);
            lines_.push_back({s,
                              plan.SetLine(s),
                              plan.SetLineTexts(s),
                              {values.begin(), values.end()},
                              plan.SetLineFlags(s)});
        }
    }
}

void StoredSet::PutBack(Plan& plan) const {
    std::map<int, int> places;  // of the set lines, by the one that each had
    for (const Line& line : lines_) {
        const SetLineRecord& record = line.Record;
        const ProfileScope scope(plan, record.Profile);
        int owner = 0;
        const int s = plan.CreateSetLine(record.Line, record.Dsi, record.SetType, owner,
                                         record.ProfileMark, record.Title);
        plan.SetSetLineValues(s, line.Values);
        plan.SetSetLineTexts(s, line.Texts);
        plan.SetSetLineFlags(s, line.Flags);
        places[line.SetLine] = s;
    }
    for (const Line& line : lines_) {
        const int owner = line.Record.Owner;
        const auto place = places.find(std::abs(owner));
        const int now = place == places.end() ? std::abs(owner) : place->second;
        plan.SetLine(places[line.SetLine]).Owner = owner < 0 ? -now : now;
    }
}

void StoredSet::Restore(Plan& plan) const {
    PutBack(plan);
    InShownProfiles(plan, [&] {
        const int main = plan.FindSetLine(setType_, dsi_);
        if (main == 0) return;
        const std::string title = plan.GetSetLineText(main, setType_, EntryTexts::First);
        LoadedSet set(plan);
        set.Open(setType_, dsi_);
        // Others learn of the results when these are new.
        for (const SetItemRecord& result : set.LineLayout) {
            if (result.SetLine != 0) plan.DeleteSetLine(result.SetLine, result.Line);
        }
        set.Open(setType_, dsi_);
        plan.Home().Steps.ConsolidateEditedSet(set, title);
    });
    plan.DeleteSet(dsi_);
    PutBack(plan);
}

// --- Steps ------------------------------------------------------------------------------------

void UndoStore::Record(int dsi, const LoadedSet& set, int item, int entryIndex) {
    Step step{++time_, entryIndex, {}};
    for (int i = 0; i < ItemCount; ++i) {
        if (set.ItemLayout[i].Line == 0 || !set.HoldsItem(i)) continue;
        step.Items.push_back({i, set.ItemTexts[i], ValuesOf(set, i)});
    }
    steps_[{dsi, item}].push_back(std::move(step));
}

void UndoStore::DropLast(int dsi, int item) {
    steps_[{dsi, item}].pop_back();
}

int UndoStore::LastTime(int dsi, int item) const {
    const auto found = steps_.find({dsi, item});
    return found == steps_.end() || found->second.empty() ? 0 : found->second.back().Time;
}

bool UndoStore::CanUndo(int dsi, int item) const {
    return LastTime(dsi, item) != 0;
}

int UndoStore::Undo(int dsi, LoadedSet& set, int item) {
    const Step step = std::move(steps_[{dsi, item}].back());
    steps_[{dsi, item}].pop_back();
    for (int i = 0; i < ItemCount; ++i) {
        if (set.ItemLayout[i].Line == 0 || LastTime(dsi, i) > step.Time) continue;
        const auto before = std::ranges::find(step.Items, i, &Item::Index);
        if (before == step.Items.end()) {
            set.ItemTexts[i].clear();
            std::ranges::fill(set.ItemValues.Row(i), 0);
        } else {
            set.ItemTexts[i] = before->Texts;
            std::ranges::copy(before->Values, set.ItemValues.Row(i).begin());
        }
    }
    set.Owner().PlanChanged = true;
    return step.EntryIndex;
}

void UndoStore::Forget(int dsi) {
    std::erase_if(steps_, [&](const auto& steps) { return steps.first.first == dsi; });
}

// --- Deleted sets -----------------------------------------------------------------------------

void UndoStore::RecordDeletion(const LoadedSet& set) {
    const Plan& plan = set.Owner();
    deletions_.push_back({++time_, StoredSet(plan, set.SetType(), set.Dsi), plan.ProfileState});
}

bool UndoStore::IsDeletionNext(int dsi, int item) const {
    return !deletions_.empty() && deletions_.back().Time > LastTime(dsi, item);
}

int UndoStore::RestoreSet(Plan& plan) {
    const Deletion deletion = std::move(deletions_.back());
    deletions_.pop_back();
    deletion.Set.Restore(plan);
    if (deletion.Time == time_) {  // nothing else has happened: the results fit again
        plan.ProfileState = deletion.ProfileState;
        --time_;
    }
    return deletion.Set.Dsi();
}

}  // namespace zintra
