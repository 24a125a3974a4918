// Files that planners write in an editor of their own: letters, report scripts, footnotes.
#pragma once

#include <string>

namespace zintra {

// The text as the program holds it, in Windows-1252. Older editors saved it so, those of today save
// UTF-8.
std::string TextFromEditor(std::string content);

}  // namespace zintra
