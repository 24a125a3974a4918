/*
 * Looks for a script or letter by its plain name in a fixed row of folders and reads the first
 * match, so the order of the folders decides between files of the same name.
 */
#include "reports/scripts/script_files.h"

#include <filesystem>

#include "platform/editor_text.h"
#include "platform/file_names.h"
#include "platform/text.h"

namespace zintra {

bool NamesFolder(std::string_view name) {
    return name.starts_with('.') || name.find_first_of("/\\:") != name.npos;
}

std::optional<Path> FindScriptFile(const Files& disk, std::string_view name,
                                   std::string_view extension, const Path& first) {
    std::string plain(Trim(name));
    // The name is judged after Trim, so a leading blank can't hide a dot.
    if (plain.empty() || NamesFolder(plain)) return std::nullopt;
    if (plain.find('.') == plain.npos) plain += extension;
    for (const Path& folder :
         {first, disk.LinkDirectory, disk.WorkDirectory, disk.ProgramDirectory}) {
        // An empty folder would make the path relative to the current directory.
        if (folder.empty()) continue;
        const Path file = disk.Locate(folder / Utf8FromText(plain));
        std::error_code ignored;
        if (std::filesystem::is_regular_file(file, ignored)) return file;
    }
    return std::nullopt;
}

std::optional<ScriptFile> ReadScriptFile(const Files& disk, std::string_view name,
                                         std::string_view extension, const Path& first) {
    constexpr long kLargest = 4 << 20;
    const std::optional<Path> file = FindScriptFile(disk, name, extension, first);
    if (!file) return std::nullopt;
    std::optional<std::string> text = disk.TryRead(*file, kLargest);
    // A file that is found but can't be read ends the search; later folders aren't tried.
    if (!text) return std::nullopt;
    return ScriptFile{ShownFromUtf8(file->filename().string()), TextFromEditor(std::move(*text))};
}

}  // namespace zintra
