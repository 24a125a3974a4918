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
// set is deleted in every profile; of one that is a part of another (the loan on a house) that part
// alone.
enum class DeletionScope { Entry, Item, Set };

// Entry and item change in the buffers of the set alone, and an entry leaves those of other years
// as they are. A deleted set is gone from the plan, and all that depends on it is consolidated.
// Returns whether anything changed.
bool DeleteEntries(LoadedSet& set, DeletionScope scope, int item, int entryIndex);

// A set that was deleted, with all that the deletion changed in the plan.
class DeletedSet {
  public:
    // Deletes the set.
    explicit DeletedSet(LoadedSet& set);

    int Dsi() const { return dsi_; }
    // Brings the plan back to where it was, to the results. With other changes `since`, the set
    // returns as it was and all that depends on it is consolidated.
    void Restore(Plan& plan, bool since) const;

  private:
    struct Key {
        int Profile;
        int Line;
        int Dsi;
    };
    struct StoredLine {
        SetLineRecord Record;
        Key Owner;
        std::string Texts;
        std::vector<double> Values;
        int Flags;
    };
    void Compare(const Plan& before, const Plan& after);
    void PutBack(Plan& plan, bool others) const;
    bool WasRenamed(const Plan& plan) const;
    void Consolidate(Plan& plan) const;

    int setType_;
    int dsi_;
    std::vector<StoredLine> lines_;  // as they were before
    std::vector<Key> added_;
    std::array<std::array<int, 5>, Profile::Count> profileState_;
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

    // Deletes a set from the plan, which can be taken back too.
    void DeleteSet(LoadedSet& set);
    // Whether the deletion of a set is to be taken back before any step of the shown item.
    bool IsDeletionNext(int dsi, int item) const;
    // Brings back the set that was deleted last. Returns its DSI.
    int RestoreSet(Plan& plan);

  private:
    struct Item {  // empty when the set holds nothing there
        std::string Texts;
        std::vector<double> Values;
        bool operator==(const Item&) const = default;
    };
    using Items = std::array<Item, ItemCount>;
    struct Step {
        int Time;
        int EntryIndex;
        Items Before;
        Items After;  // known once the next step begins
    };
    static Items ItemsOf(const LoadedSet& set);
    void FinishLast(int dsi, const LoadedSet& set);
    struct Deletion {
        int Time;
        DeletedSet Set;
    };
    int LastTime(int dsi, int item) const;  // 0 without a step

    std::map<std::pair<int, int>, std::vector<Step>> steps_;  // by DSI and item
    std::map<int, int> unfinished_;  // DSI and item of steps without their end
    std::vector<Deletion> deletions_;
    int time_ = 0;  // counts what was recorded
};

}  // namespace zintra
