#include "entry/entry_defaults.h"

namespace zintra {

void FillEntryDefaults(LoadedSet& /*set*/, int /*item*/, EntryKinds& /*kinds*/) {}

}  // namespace zintra
