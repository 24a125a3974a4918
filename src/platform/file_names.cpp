/*
 * Finds files by names whose letter case or separators differ from those on the disk. Folded makes
 * names comparable, both for patterns and for the search through folders. LocateOnDisk goes down a
 * path part by part with Find and Candidates, and BehindLink builds on it. The remaining functions
 * cut or test names as text alone.
 */
#include "platform/file_names.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "platform/text.h"

namespace zintra {

namespace {

constexpr std::string_view kSeparators = "/\\";

// What is compared in place of a name. Letters outside the program's character set count only as
// they are written.
std::string Folded(std::string_view name) {
    if (const std::optional<std::string> text = TextFromUtf8(name)) return LowerCase(*text);
    std::string folded(name);
    for (char& c : folded) {
        // In UTF-8, bytes from 0x80 up are pieces of longer characters, and changing one would
        // spoil the character.
        if (static_cast<unsigned char>(c) < 0x80) c = LowerCase(c);
    }
    return folded;
}

// Both texts must be folded already. On a mismatch only the last star is widened. For "abcb" and
// "*b" the star first takes "a", but the name goes on after the b, so it grows until it holds
// "abc".
bool FoldedMatches(std::string_view name, std::string_view pattern) {
    std::size_t n = 0, p = 0;
    std::size_t star = pattern.npos, afterStar = 0;
    while (n < name.size()) {
        if (p < pattern.size() && pattern[p] == '*') {
            star = p++;
            afterStar = n;
        } else if (p < pattern.size() && (pattern[p] == '?' || pattern[p] == name[n])) {
            ++p;
            ++n;
        } else if (star != pattern.npos) {  // let the last star take one character more
            p = star + 1;
            n = ++afterStar;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of('*', p) == pattern.npos;
}

// The link itself is asked about, not its target, so a link that leads nowhere still counts as
// present.
bool OnDisk(const Path& path) {
    std::error_code ignored;
    return std::filesystem::exists(std::filesystem::symlink_status(path, ignored));
}

// Entries of a folder that the name means, the one spelled alike first.
std::vector<Path> Candidates(const Path& folder, const Path& name) {
    std::vector<Path> found;
    const std::string wanted = Folded(name.native());
    std::error_code error;
    std::filesystem::directory_iterator entry(folder.empty() ? Path(".") : folder, error);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        const Path entryName = entry->path().filename();
        if (entryName != name && Folded(entryName.native()) == wanted) {
            found.push_back(folder / entryName);
        }
    }
    // Folders list their entries in no fixed order; sorting gives the same choice each time.
    std::sort(found.begin(), found.end());
    if (OnDisk(folder / name)) found.insert(found.begin(), folder / name);
    return found;
}

// Tries the candidates in depth: where "Data" and "data" both exist and only the second holds the
// rest of the path, the first leads nowhere and the search goes on with the second.
std::optional<Path> Find(const Path& folder, Path::const_iterator part, Path::const_iterator end) {
    if (part == end) return folder;
    const auto next = std::next(part);
    for (const Path& candidate : Candidates(folder, *part)) {
        if (std::optional<Path> found = Find(candidate, next, end)) return found;
    }
    return {};
}

}  // namespace

std::string StripExtension(std::string_view path) {
    const std::size_t point = path.rfind('.');
    // The point must come after the last separator: "v1.2/plan" keeps its whole text.
    const bool inName = point != path.npos && path.find_first_of(kSeparators, point) == path.npos;
    return std::string(inName ? path.substr(0, point) : path);
}

std::string StripDirectory(std::string_view path) {
    // Without a separator npos + 1 wraps to 0, which keeps the whole path.
    return std::string(path.substr(path.find_last_of(kSeparators) + 1));
}

bool IsPlainFileName(std::string_view name) {
    const bool harmless = std::none_of(name.begin(), name.end(), [](char c) {
        return c == '/' || c == '\\' || c == ':' || static_cast<unsigned char>(c) < ' ';
    });
    // Refuses "", "." and "..", and other names made of points and spaces alone.
    return harmless && name.find_first_not_of(". ") != name.npos;
}

bool FileNameMatches(std::string_view name, std::string_view pattern) {
    if (pattern == "*.*") pattern = "*";  // it always meant every file, with a point or without
    return FoldedMatches(Folded(name), Folded(pattern));
}

Path LocateOnDisk(const Path& path) {
    if (path.empty() || OnDisk(path)) return path;
    std::string spelled = path.native();
    std::replace(spelled.begin(), spelled.end(), '\\', '/');
    while (spelled.size() > 1 && spelled.ends_with('/')) spelled.pop_back();
    const Path wanted(spelled);
    const Path relative = wanted.relative_path();
    if (relative.empty()) return wanted;
    if (auto found = Find(wanted.root_path(), relative.begin(), relative.end())) return *found;
    // Nothing on the disk fits the whole path, so its folder is located and the last name kept as
    // typed. A new file thus lands in the existing "plans" when "Plans" was typed.
    return LocateOnDisk(wanted.parent_path()) / wanted.filename();
}

Path BehindLink(const Path& path) {
    const Path located = LocateOnDisk(path);
    std::error_code error;
    if (!std::filesystem::is_symlink(located, error)) return located;
    const Path target = std::filesystem::weakly_canonical(located, error);
    return error ? located : target;
}

}  // namespace zintra
