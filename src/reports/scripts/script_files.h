// The texts that report scripts and letters name: each other, and parts that several of them share.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/files.h"

namespace zintra {

// Of names that are written without any.
inline constexpr std::string_view ScriptExtension = ".RSP";
inline constexpr std::string_view LetterExtension = ".ASC";

struct ScriptFile {
    std::string Name;  // as it is spelled on the disk, without its folder
    std::string Text;
};

// A script or a letter may come from anywhere, and must not print whatever it likes: only plain
// names are found, in the folder that is to be searched first, the link folder, the work folder and
// the program folder. `extension` is added to a name without any. Names are texts of the program,
// in Windows-1252.
std::optional<Path> FindScriptFile(const Files& disk, std::string_view name,
                                   std::string_view extension, const Path& first = {});
std::optional<ScriptFile> ReadScriptFile(const Files& disk, std::string_view name,
                                         std::string_view extension, const Path& first = {});
bool NamesFolder(std::string_view name);  // and is never found

}  // namespace zintra
