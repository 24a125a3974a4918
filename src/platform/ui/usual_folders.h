// Where the planner keeps his files: each kind is offered in the folder that he used last.
#pragma once

#include <string_view>

#include "platform/file_names.h"

namespace zintra {

class Station;

enum class FilesOf { Plans, Reports };

// Before the first file it is the folder that he has set up for them, or else his documents.
Path UsualFolder(Station& station, FilesOf kind);
void RememberFolder(Station& station, FilesOf kind, const Path& file);

// A file with that name and ending, such as ".zin". Characters that file systems refuse are left
// out; without a name it is the folder alone.
Path FileNamed(const Path& folder, std::string_view name, const char* ending);

}  // namespace zintra
