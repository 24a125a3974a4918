// Where the program keeps its own registry values.
#pragma once

#include <string>

namespace zintra::RegistryKey {

inline const std::string Program = "Software\\Dernholt Systems\\Quorvel Zintra";
inline const std::string Startup = Program + "\\Startup";
inline const std::string Folders = Program + "\\Folders";
inline const std::string Printing = Program + "\\Printing";
inline const std::string TabColors = Program + "\\Tab Color Settings";
inline const std::string ButtonColors = Program + "\\Button Color Settings";

}  // namespace zintra::RegistryKey
