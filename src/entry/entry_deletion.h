// Taking entries back: the input form's Delete and Undo.
#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "core/loaded_set.h"

namespace zintra {

// In a what-if profile, an entry or item that the base plan has too returns to its state there. A
// set is deleted in every profile.
enum class DeletionScope { Entry, Item, Set };

// Entry and item change in the buffers of the set alone; a deleted set is gone from the plan, and
// all that depends on it is consolidated. Returns whether anything changed.
bool DeleteEntries(LoadedSet& set, DeletionScope scope, int item, int entryIndex);

// The steps that the planner can take back, for each item of each set while the form is open.
class UndoStore {
  public:
    // Before an entry changes the item. A new set goes by the DSI that it will get.
    void Record(int dsi, const LoadedSet& set, int item, int entryIndex);
    void DropLast(int dsi, int item);  // the entry was refused
    bool CanUndo(int dsi, int item) const;
    // The item becomes what it was before the last step. Returns the entry index of that step.
    int Undo(int dsi, LoadedSet& set, int item);
    void Forget(int dsi);  // the set was deleted, or never stored

  private:
    struct Step {
        std::string Texts;
        std::vector<double> Values;
        int EntryIndex;
    };
    std::map<std::pair<int, int>, std::vector<Step>> steps_;  // by DSI and item
};

}  // namespace zintra
