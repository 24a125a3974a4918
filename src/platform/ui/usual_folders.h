// Where the planner keeps his files: dialogs begin in the folder of the setup, and until the
// program ends in the one that he used last.
#pragma once

#include <string>
#include <string_view>

#include "platform/file_names.h"

namespace zintra {

class Files;
class Station;

enum class FilesOf { Plans, Reports };

// Without the folder of the setup, for example one on a drive that isn't connected, the planner is
// told, and the shipped one counts until the next start.
Path UsualFolder(Station& station, FilesOf kind);
void RememberFolder(Station& station, FilesOf kind, const Path& file);

// New stations keep plans and reports in folders of the program's own among the planner's
// documents: file dialogs of other programs don't show the work folder. To be called before the
// setup is read.
void ShipVisibleFolders(Files& disk);
// The setup of earlier versions names folders in the work folder, though nobody chose them. Plans
// were looked for elsewhere then, and go on being found there.
void LeaveHiddenFolders(Station& station);

// Without the characters that file systems refuse.
std::string PlainFileName(std::string_view name);
// A file with that name and ending, such as ".zin"; without a name it is the folder alone.
Path FileNamed(const Path& folder, std::string_view name, const char* ending);

}  // namespace zintra
