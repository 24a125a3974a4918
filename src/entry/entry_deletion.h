// Taking entries back: the input form's Delete and Undo.
#pragma once

#include <array>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "core/loaded_set.h"

namespace zintra {

// In a what-if profile, an entry or item that the base plan has too returns to its state there. A
// set is deleted in every profile.
enum class DeletionScope { Entry, Item, Set };

// Entry and item change in the buffers of the set alone, and an entry leaves those of other years
// as they are. A deleted set is gone from the plan, and all that depends on it is consolidated.
// Returns whether anything changed.
bool DeleteEntries(LoadedSet& set, DeletionScope scope, int item, int entryIndex);

// All that a plan holds of a data set, in every profile.
class StoredSet {
  public:
    StoredSet(const Plan& plan, int setType, int dsi);

    int Dsi() const { return dsi_; }
    // Puts the set back into a plan that it was deleted from; all that depends on it is
    // consolidated.
    void Restore(Plan& plan) const;

  private:
    struct Line {
        int SetLine;
        SetLineRecord Record;
        std::string Texts;
        std::vector<double> Values;
        int Flags;
    };
    void PutBack(Plan& plan) const;

    int setType_;
    int dsi_;
    std::vector<Line> lines_;
};

// The steps that the planner can take back while the form is open: the entries and deletions of
// each item of each set, and deleted sets.
class UndoStore {
  public:
    // Before an entry or deletion changes the item. A new set goes by the DSI that it will get.
    void Record(int dsi, const LoadedSet& set, int item, int entryIndex);
    void DropLast(int dsi, int item);  // the entry was refused
    bool CanUndo(int dsi, int item) const;
    // The set becomes what it was before the last step of the item, with what the form entered
    // because of it. Other items keep what was entered since. Returns the entry index of the step.
    int Undo(int dsi, LoadedSet& set, int item);
    void Forget(int dsi);  // the set was never stored

    // Before a set is deleted from the plan.
    void RecordDeletion(const LoadedSet& set);
    // Whether the deletion of a set is to be taken back before any step of the shown item.
    bool IsDeletionNext(int dsi, int item) const;
    // Brings back the set that was deleted last. Returns its DSI.
    int RestoreSet(Plan& plan);

  private:
    struct Item {
        int Index;
        std::string Texts;
        std::vector<double> Values;
    };
    struct Step {
        int Time;
        int EntryIndex;
        std::vector<Item> Items;  // those of the set that hold something
    };
    struct Deletion {
        int Time;
        StoredSet Set;
        std::array<std::array<int, 5>, Profile::Count> ProfileState;
    };
    int LastTime(int dsi, int item) const;  // 0 without a step

    std::map<std::pair<int, int>, std::vector<Step>> steps_;  // by DSI and item
    std::vector<Deletion> deletions_;
    int time_ = 0;  // counts what was recorded
};

}  // namespace zintra
