// Names of files and folders. They are kept in UTF-8, as the disk holds them, and match without
// regard to letter case. "/" and "\" both separate folders, since a path may come from another
// system.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace zintra {

using Path = std::filesystem::path;

std::string StripExtension(std::string_view path);
std::string StripDirectory(std::string_view path);
// Whether a name stays within the folder that it is put into: for names that a planner typed or
// that a plan brought along.
bool IsPlainFileName(std::string_view name);

bool FileNameMatches(std::string_view name, std::string_view pattern);  // with * and ?

// The path as it is spelled on the disk, as far as it exists there; an exact match comes first.
Path LocateOnDisk(const Path& path);
// The same, but for a link the file that it leads to.
Path BehindLink(const Path& path);

}  // namespace zintra
