// All files that the program reads and writes.
//
// The program folder holds what ships and is only read. Everything that a station
// writes lies in the work folder, and so do later tax tables than those that ship. Names match
// without regard to letter case. A file is replaced as a whole: written beside the old one, flushed
// to the disk, then renamed, so that a crash at any moment leaves the old content or the new one.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/file_lock.h"
#include "platform/file_names.h"
#include "platform/messages.h"
#include "platform/table_set.h"

namespace zintra {

// The steps of a file operation, in the order in which a replacement takes them.
enum class FileStep { Open, Read, Write, Flush, Rename, Delete, CreateFolder };

class Files {
  public:
    // Raises PathNotFound when the program folder is missing, PermissionDenied with a clear
    // text when the work folder can't be made or written.
    Files(Path programFolder, Path workFolder, Messages& messages);
    ~Files();
    Files(const Files&) = delete;

    const Path ProgramDirectory;
    const Path WorkDirectory;
    Path PlanDirectory;  // where plans are looked for first
    // Planners' own data files, such as rate tables and texts of letters, and what is saved for
    // them. They are found by bare names, which a plan from elsewhere can hold too: this must be a
    // folder of the program's own.
    Path LinkDirectory;
    // Of new stations, and whenever the planner's own folder is gone.
    Path ShippedPlanDirectory = WorkDirectory / "Plans";
    Path ShippedLinkDirectory = WorkDirectory / "Link";

    // For files that belong to the open plan, such as reports that were formatted. It is the work
    // folder, and for a program that is started beside another one a folder of its own in there.
    const Path& RunDirectory();

    // Who is told and asked; nobody while the program computes for itself.
    Messages& Planner() { return IsMuted ? nobody_ : messages_; }
    bool IsMuted = false;

    // The set of tax tables in use: the newest complete one. It is chosen and read here, once, so
    // that a running program never mixes it with one that arrives meanwhile.
    const TableIssue& Tables() const { return tables_.Issue; }  // year 0 without any
    // Why a newer set isn't used, where there is one.
    const std::string& RefusedTables() const { return refusedTables_; }

    // Reading. A failure shows the Retry/Cancel box "I/O Error"; Cancel raises the error.
    // A larger file than the caller can use is refused before it fills the memory.
    static constexpr long LargestFile = 64L << 20;
    std::string Read(const Path& path, long largest = LargestFile);
    // What ships, or for a table of tax law the one of the set in use.
    std::string ReadProgramFile(std::string_view name);
    // Without a box: nothing when the file is missing or can't be read.
    std::optional<std::string> TryRead(const Path& path, long largest = LargestFile) const;

    // Writing, with the same box. When Replace returns, the new content is on the disk; when it
    // raises, the old file is whole, or (only the last flush of the folder failed) the new one.
    void Replace(const Path& path, std::string_view content);
    void Append(const Path& path, std::string_view content);
    // As Replace, but a failure raises the error at once: for callers that tell the planner.
    void ReplaceQuietly(const Path& path, std::string_view content);
    // The same for a copy: who may read and write the original may do so with the copy, and nobody
    // else. Without an original a file keeps its own rights.
    void ReplaceCopy(const Path& path, std::string_view content, const Path& original);
    // As ReplaceQuietly, for what can be made again: doesn't wait for the disk, so that a crash of
    // the whole system may leave the file empty.
    void ReplaceUnflushed(const Path& path, std::string_view content);

    // Searching. A path that differs from an existing one in letter case only is found too.
    bool FileExists(const Path& path) const;
    bool IsMissingOrEmpty(const Path& path) const;
    bool ShipsWithProgram(const Path& path) const;  // lies in the program folder
    bool DirectoryExists(const Path& path) const;
    // As it is spelled on the disk, as far as it exists there.
    Path Locate(const Path& path) const { return LocateOnDisk(path); }
    // A name without a folder is looked for as given, in the link folder, in the work folder
    // and in the program folder.
    std::optional<Path> FindDataFile(const Path& name) const;
    // The station's own file in the work folder, or the shipped one that it starts from.
    std::optional<Path> FindStationFile(std::string_view stationName,
                                        std::string_view shippedName) const;
    long GetFileLength(const Path& path) const;  // -1 missing, -2 unreadable
    // Files of a folder whose name matches a pattern with * and ?, sorted by name. Hidden ones,
    // whose name begins with a point, are left out.
    std::vector<Path> Matching(const Path& folder, std::string_view pattern) const;

    void Delete(const Path& path);  // a missing file is no error
    void DeleteMatching(const Path& folder,
                        std::string_view pattern);  // skips what it can't delete
    void Copy(const Path& from, const Path& to, long largest = LargestFile);
    // Makes each missing level; returns the number of levels, made or not.
    int CreateDirectoryPath(const Path& path);

    // The file of report footnotes. A plan names it, and one from elsewhere must not print whatever
    // it likes: plain names are found, in the work folder and the program folder, and the one file
    // that the station itself has set up, wherever it lies.
    std::optional<Path> FindFootnotes(const Path& name) const;
    Path OwnFootnotes;
    // Its lines; a missing one is announced and has none.
    std::vector<std::string> ReadFootnotes(const Path& name);

    // Called before every step on the disk that reads or changes something, with the file that the
    // caller named; a test lets chosen steps fail by raising a RuntimeError from it.
    std::function<void(FileStep, const Path&)> BeforeStep;

  private:
    void ChooseTables();
    void Step(FileStep step, const Path& path) const;
    template <typename Action>
    auto WithRetry(Action action);

    std::string ReadContent(const Path& path, long largest) const;
    enum class Flush { Yes, No };
    void ReplaceContent(const Path& path, std::string_view content, Flush flush,
                        const Path& original = {}) const;
    void AppendContent(const Path& path, std::string_view content) const;
    void WriteAll(int handle, std::string_view content, const Path& path) const;

    Messages& messages_;
    QuietMessages nobody_;
    TableSet tables_;  // without files where the shipped ones are in use
    std::string refusedTables_;
    Path runDirectory_;
    FileLock runLock_;
};

// Where programs keep their data for the planner who is logged on.
Path UsualWorkFolder();

}  // namespace zintra
