#include "entry/entry_deletion.h"

namespace zintra {

bool DeleteEntries(LoadedSet& /*set*/, DeletionScope /*scope*/, int /*item*/, int /*entryIndex*/) {
    return false;
}

void UndoStore::Record(int /*dsi*/, const LoadedSet& /*set*/, int /*item*/, int /*entryIndex*/) {}
void UndoStore::DropLast(int /*dsi*/, int /*item*/) {}
bool UndoStore::CanUndo(int /*dsi*/, int /*item*/) const {
    return false;
}
int UndoStore::Undo(int /*dsi*/, LoadedSet& /*set*/, int /*item*/) {
    return 0;
}
void UndoStore::Forget(int /*dsi*/) {}

}  // namespace zintra
