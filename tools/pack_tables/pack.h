// Makes what an update server holds: a signed set of tables, and the signed news that names it.
#pragma once

#include <string>

#include "platform/file_names.h"

namespace zintra {

// Takes the tables of a program folder. `text` tells planners what is new, in UTF-8.
void PackTables(const Path& programFolder, const std::string& secretKey, const Path& serverFolder,
                const std::string& programVersion, const std::string& text);

}  // namespace zintra
