// Starts the update utility whenever the planner logs on: an entry in his desktop's folder of
// programs that start by themselves.
#pragma once

#include "platform/files.h"

namespace zintra {

Path LogOnEntryFile();
bool HasLogOnEntry();
// Raise the error when the entry can't be written or deleted.
void AddLogOnEntry(Files& disk, const Path& program);
void RemoveLogOnEntry(Files& disk);

}  // namespace zintra
