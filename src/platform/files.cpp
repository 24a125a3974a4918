/*
 * Reads, replaces, extends, copies, finds and deletes files, and picks the tables and the run
 * folder that the program works with. Most work ends in ReadContent, ReplaceContent or
 * AppendContent; where WithRetry surrounds them, the planner sees the error and can have the whole
 * action repeated. Failed system calls go through Check and Fail and become a StepFailed, which
 * carries the step, the file and the reason. Step comes ahead of the operations and lets the
 * BeforeStep hook make one fail. Replaced content is written to a FileBeside and then renamed over
 * its target.
 */
#include "platform/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <utility>

#include "platform/editor_text.h"
#include "platform/error.h"
#include "platform/text.h"

namespace zintra {

namespace {

// The most that one write is given, 65536 bytes; Step runs again before each further block.
constexpr std::size_t kBlock = 1 << 16;

std::string Shown(const Path& path) {
    return ShownFromUtf8(path.native());
}

// Carries apart what IoErrorText puts into its message. WithRetry catches this type alone, so
// other errors pass it without a question.
class StepFailed : public RuntimeError {
  public:
    StepFailed(FileStep step, const Path& path, int number, const std::string& reason)
        : RuntimeError(number, reason + ": " + Shown(path)),
          Step(step),
          File(path),
          Reason(reason) {}

    const FileStep Step;
    const Path File;
    const std::string Reason;
};

struct SystemError {
    int Code;
    int Number;
    const char* Reason;
};
// A code that isn't listed here is reported by Fail as a device error, with the system's own
// words.
constexpr SystemError kSystemErrors[] = {
    {ENOENT, ErrorNumber::FileNotFound, "File not found"},
    {ENOTDIR, ErrorNumber::PathNotFound, "Path not found"},
    {ENAMETOOLONG, ErrorNumber::BadFileName, "Bad file name"},
    {EISDIR, ErrorNumber::FileAccess, "Path/File access error"},
    {EACCES, ErrorNumber::PermissionDenied, "Permission denied"},
    {EPERM, ErrorNumber::PermissionDenied, "Permission denied"},
    {EROFS, ErrorNumber::PermissionDenied, "Permission denied"},
    {ENOSPC, ErrorNumber::DiskFull, "Disk full"},
    {EDQUOT, ErrorNumber::DiskFull, "Disk full"},
    {EFBIG, ErrorNumber::DiskFull, "Disk full"},
};

[[noreturn]] void Fail(FileStep step, const Path& path, int code) {
    std::error_code ignored;
    const Path folder = path.parent_path();
    // The system reports ENOENT for a missing file and for a missing folder alike. Looking for the
    // folder tells error 53, file not found, from error 76, path not found.
    if (code == ENOENT && !folder.empty() && !std::filesystem::exists(folder, ignored)) {
        code = ENOTDIR;
    }
    for (const SystemError& error : kSystemErrors) {
        if (error.Code == code) throw StepFailed(step, path, error.Number, error.Reason);
    }
    throw StepFailed(step, path, ErrorNumber::DeviceIo,
                     std::string("Device I/O error, ") + std::strerror(code));
}

// Reads errno, so no other call that may change it can stand between the system call and this one.
void Check(bool done, FileStep step, const Path& path) {
    if (!done) Fail(step, path, errno);
}

// Owns an open file and closes it at the end of its scope, also when an error is thrown. Copying
// is ruled out because two owners would close the same number twice.
class Handle {
  public:
    explicit Handle(int number) : number_(number) {}
    ~Handle() {
        if (number_ >= 0) close(number_);
    }
    Handle(const Handle&) = delete;
    operator int() const { return number_; }

  private:
    int number_;
};

struct stat Information(int handle, const Path& path) {
    struct stat information;
    Check(fstat(handle, &information) == 0, FileStep::Open, path);
    // A folder can be opened for reading without an error, so it is turned away here, together
    // with pipes and devices.
    if (!S_ISREG(information.st_mode)) Fail(FileStep::Open, path, EISDIR);
    return information;
}

int OpenToRead(const Path& path) {
    // Without O_NONBLOCK a path that leads to a pipe would wait for ever.
    const int handle = open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    Check(handle >= 0, FileStep::Open, path);
    return handle;
}

// The new content before it takes the place of the old. Its name is derived from the file's, so
// that the next replacement takes over what a crash has left; a number is added where another
// program is writing right now.
class FileBeside {
  public:
    explicit FileBeside(const Path& target) {
        constexpr std::size_t longestName = 240;  // a name has 255 bytes at most
        // The point, 240 bytes, ".new" and a number of up to two digits make 247 bytes at most.
        const std::string name = "." + target.filename().native().substr(0, longestName) + ".new";
        for (int i = 0; handle_ < 0; ++i) {
            path_ = target.parent_path() / (i == 0 ? name : name + std::to_string(i));
            handle_ = OpenLocked(path_, O_RDWR, LOCK_EX | LOCK_NB);
            // Kept at once, since the lstat below may change errno.
            const int code = errno;
            struct stat present;
            const bool taken = lstat(path_.c_str(), &present) == 0;
            // Another number is tried only while something stands under the name, such as a file
            // in use. If nothing is there, the folder itself refuses, and other names wouldn't
            // help. Number 99 is the last one tried.
            if (handle_ < 0 && (!taken || i == 99)) Fail(FileStep::Open, target, code);
        }
        // Emptied only now that the lock is held; emptying it on opening could wipe what another
        // program is writing. The destructor doesn't run for a constructor that throws, hence the
        // Remove by hand.
        if (ftruncate(handle_, 0) != 0) {
            const int code = errno;
            Remove();
            Fail(FileStep::Open, target, code);
        }
    }
    ~FileBeside() { Remove(); }
    FileBeside(const FileBeside&) = delete;

    int Number() const { return handle_; }
    // After a successful rename the old name is no longer ours, and moved_ keeps Remove from
    // deleting what another program may have put there.
    bool MoveTo(const Path& target) {
        moved_ = rename(path_.c_str(), target.c_str()) == 0;
        return moved_;
    }

  private:
    void Remove() {
        // Unlinked before the close, while the lock still keeps others from taking over this name.
        if (!moved_) unlink(path_.c_str());
        close(handle_);
    }

    Path path_;
    int handle_ = -1;
    bool moved_ = false;
};

// A rename would replace even a file that is protected against writing.
void CheckWritable(const Path& path) {
    struct stat old;
    // A target that doesn't exist yet has nothing to protect.
    if (stat(path.c_str(), &old) != 0) return;
    if (S_ISDIR(old.st_mode)) Fail(FileStep::Open, path, EISDIR);
    Check(access(path.c_str(), W_OK) == 0, FileStep::Open, path);
}

// Whoever could read and write the model can do so with the new file, and nobody else. A group that
// the system doesn't let us give gets no more than others have. The mode comes last, since a new
// group clears some of its bits.
void TakeRights(const Path& model, int newFile, mode_t atLeast) {
    struct stat old, fresh;
    // Without a model the new file keeps the rights it was made with.
    if (stat(model.c_str(), &old) != 0 || fstat(newFile, &fresh) != 0) return;
    mode_t mode = (old.st_mode & 07777) | atLeast;
    if (fresh.st_gid != old.st_gid && fchown(newFile, static_cast<uid_t>(-1), old.st_gid) != 0) {
        // The bits of the others are moved up three places into those of the group: 0664 becomes
        // 0644.
        mode = (mode & ~static_cast<mode_t>(S_IRWXG)) | (mode & S_IRWXO) << 3;
    }
    fchmod(newFile, mode);
}

// Brings the rename itself to the disk. Some file systems can't flush a folder and need not.
void FlushFolder(const Path& file) {
    const Path folder = file.has_parent_path() ? file.parent_path() : Path(".");
    const Handle handle(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (handle < 0 || fsync(handle) == 0 || errno == EINVAL || errno == ENOTSUP) return;
    Fail(FileStep::Flush, file, errno);
}

// Steps other than opening and reading, such as flushing and renaming, are all told as writing.
std::string IoErrorText(const StepFailed& error) {
    const char* operation = error.Step == FileStep::Open   ? "opening"
                            : error.Step == FileStep::Read ? "reading from"
                                                           : "writing to";
    std::string text = "I/O Error" + std::to_string(error.Number());
    if (!error.Reason.empty()) text += CrLf + "(" + error.Reason + ")";
    return text + CrLf + operation + " file named " + Shown(error.File) + ".";
}

Path ExistingProgramFolder(const Path& folder) {
    std::error_code ignored;
    if (!std::filesystem::is_directory(folder, ignored)) {
        throw RuntimeError(ErrorNumber::PathNotFound,
                           "The program folder " + Shown(folder) + " can't be found.");
    }
    // Made absolute, so that a later change of the current folder doesn't move it.
    return std::filesystem::absolute(folder);
}

Path WritableWorkFolder(const Path& folder) {
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    // Creating a folder that already exists is no error, so the rights are tested apart. Search
    // permission is needed too, to reach the files inside.
    if (!error && access(folder.c_str(), R_OK | W_OK | X_OK) != 0) {
        error.assign(errno, std::generic_category());
    }
    if (error) {
        throw RuntimeError(ErrorNumber::PermissionDenied,
                           "The work folder " + Shown(folder) + " can't be written (" +
                               error.message() + "). Choose another one, or free it for writing.");
    }
    return std::filesystem::absolute(folder);
}

}  // namespace

// Either folder check throws before the body runs, so ChooseTables can count on both folders.
Files::Files(Path programFolder, Path workFolder, Messages& messages)
    : ProgramDirectory(ExistingProgramFolder(programFolder)),
      WorkDirectory(WritableWorkFolder(workFolder)),
      messages_(messages) {
    ChooseTables();
}

void Files::ChooseTables() {
    try {
        const auto shipped = TryRead(ProgramDirectory / TableSet::ShippedIssue);
        // The shipped issue is the mark that a set in the work folder has to pass. If it can't be
        // read, the issue that tables_ started with stays.
        if (shipped) tables_.Issue = ReadTableHeader(*shipped);
    } catch (const RuntimeError&) {
        // The station names what is damaged.
    }
    std::vector<Path> sets = Matching(TablesFolder(WorkDirectory), TableFilePattern);
    // Matching sorts by name, so the last set is tried first, and the loop ends at names that
    // don't sort after that of the shipped issue. A set that fails to read leaves tables_
    // unchanged, and the one before it gets its turn.
    while (!sets.empty() && sets.back().filename() > TableFileName(tables_.Issue)) {
        try {
            tables_ = TableSet::Read(TryRead(sets.back()).value_or(""));
            return;
        } catch (const RuntimeError& error) {
            // Keeps the first refusal only, which belongs to the set with the highest name.
            if (refusedTables_.empty()) refusedTables_ = Shown(sets.back()) + ": " + error.what();
        }
        sets.pop_back();
    }
}

// A table of the chosen set takes the place of the program's file of the same name and comes from
// memory; other names are read from the program folder.
std::string Files::ReadProgramFile(std::string_view name) {
    const auto table = tables_.Files.find(name);
    return table == tables_.Files.end() ? Read(ProgramDirectory / name) : table->second;
}

Files::~Files() {
    // Only a numbered run folder is removed. The work folder itself serves as run folder for the
    // first program and holds files that must last. Members are destroyed after this body, so
    // runLock_ still guards the number during the removal.
    if (runDirectory_.empty() || runDirectory_ == WorkDirectory) return;
    std::error_code ignored;
    std::filesystem::remove_all(runDirectory_, ignored);
}

const Path& Files::RunDirectory() {
    // Chosen at the first call and then kept. The first program locks "Run 1" but works in the
    // work folder itself; a second one finds that lock taken and gets the folder "Run 2".
    for (int i = 1; runDirectory_.empty(); ++i) {
        const Path own = WorkDirectory / ("Run " + std::to_string(i));
        if (!runLock_.Take(own)) continue;
        runDirectory_ = i == 1 ? WorkDirectory : own;
        CreateDirectoryPath(runDirectory_);
    }
    return runDirectory_;
}

void Files::Step(FileStep step, const Path& path) const {
    if (!BeforeStep) return;
    try {
        BeforeStep(step, path);
    } catch (const RuntimeError& error) {
        // Wrapped as a StepFailed so that an error from the hook takes the same way through
        // WithRetry as one from the system.
        throw StepFailed(step, path, error.Number(), error.what());
    }
}

// Runs the action again from its beginning, so an attempt that failed must leave nothing behind
// that a second one would double. Any answer but Retry passes the same error on to the caller.
template <typename Action>
auto Files::WithRetry(Action action) {
    for (;;) {
        try {
            return action();
        } catch (const StepFailed& error) {
            const Answer answer = Planner().Show(IoErrorText(error), "I/O Error", Icon::Warning,
                                                 Buttons::RetryCancel);
            if (answer != Answer::Retry) throw;
        }
    }
}

std::string Files::Read(const Path& path, long largest) {
    return WithRetry([&] { return ReadContent(path, largest); });
}

// Asks the planner nothing. No result stands for any failure, also for a file above the limit,
// while an empty file gives an empty text.
std::optional<std::string> Files::TryRead(const Path& path, long largest) const {
    try {
        return ReadContent(path, largest);
    } catch (const RuntimeError&) {
        return {};
    }
}

void Files::Replace(const Path& path, std::string_view content) {
    WithRetry([&] { ReplaceContent(path, content, Flush::Yes); });
}

// Leaves the error to the caller instead of showing it.
void Files::ReplaceQuietly(const Path& path, std::string_view content) {
    ReplaceContent(path, content, Flush::Yes);
}

void Files::ReplaceCopy(const Path& path, std::string_view content, const Path& original) {
    ReplaceContent(path, content, Flush::Yes, original);
}

// The rename still keeps half a text from appearing under the name, but a power failure soon
// afterwards may lose the new content.
void Files::ReplaceUnflushed(const Path& path, std::string_view content) {
    ReplaceContent(path, content, Flush::No);
}

void Files::Append(const Path& path, std::string_view content) {
    WithRetry([&] { AppendContent(path, content); });
}

std::string Files::ReadContent(const Path& path, long largest) const {
    const Path file = LocateOnDisk(path);
    Step(FileStep::Open, file);
    const Handle handle(OpenToRead(file));
    const long length = Information(handle, file).st_size;
    // Tested before the memory is taken, so a huge file costs nothing.
    if (length > largest) {
        throw StepFailed(FileStep::Open, file, ErrorNumber::FileAccess, "The file is too large");
    }
    std::string content(static_cast<std::size_t>(length), '\0');
    std::size_t done = 0;
    while (done < content.size()) {
        Step(FileStep::Read, file);
        const ssize_t count = read(handle, content.data() + done, content.size() - done);
        // A read broken off by a signal gives -1 with EINTR: it neither fails nor advances, and
        // the loop asks again.
        Check(count >= 0 || errno == EINTR, FileStep::Read, file);
        if (count == 0) break;  // it became shorter
        if (count > 0) done += static_cast<std::size_t>(count);
    }
    content.resize(done);
    return content;
}

void Files::ReplaceContent(const Path& path, std::string_view content, Flush flush,
                           const Path& original) const {
    // The file behind a link is replaced, so the link stays a link. The new file is made in that
    // same folder, since a rename can't cross from one file system to another.
    const Path target = BehindLink(path);
    Step(FileStep::Open, target);
    FileBeside beside(target);
    CheckWritable(target);
    if (original.empty()) {
        // Rights are set while the new file is still empty, so that the content doesn't go into a
        // file with the rights it was merely created with.
        TakeRights(target, beside.Number(), 0);
    } else {  // the next copy has to replace this one, also where the original is protected
        TakeRights(LocateOnDisk(original), beside.Number(), S_IRUSR | S_IWUSR);
    }
    WriteAll(beside.Number(), content, target);
    if (flush == Flush::Yes) {
        // The content has to be on the disk before the rename; otherwise a crash could leave the
        // name leading to an empty or partial file.
        Step(FileStep::Flush, target);
        Check(fsync(beside.Number()) == 0, FileStep::Flush, target);
    }
    Step(FileStep::Rename, target);
    // Until here the target is untouched, and an error makes the destructor of `beside` remove the
    // new file. An error after this line is reported although the new content is already in place.
    Check(beside.MoveTo(target), FileStep::Rename, target);
    if (flush == Flush::Yes) {
        Step(FileStep::Flush, target);
        FlushFolder(target);
    }
}

void Files::AppendContent(const Path& path, std::string_view content) const {
    const Path file = LocateOnDisk(path);
    Step(FileStep::Open, file);
    const Handle handle(open(file.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0666));
    Check(handle >= 0, FileStep::Open, file);
    // Waits for others who append here. While it is held, the length measured next is where this
    // text begins, and cutting back to it takes away nobody else's lines. Closing the handle drops
    // the lock.
    flock(handle, LOCK_EX);
    const off_t length = Information(handle, file).st_size;
    try {
        WriteAll(handle, content, file);
    } catch (const RuntimeError&) {  // a half text would stand there twice after a retry
        if (ftruncate(handle, length) != 0) throw;
        throw;
    }
}

// One write may take less than it was given, so the loop goes on with the rest. The path serves
// only the steps and messages: it names the target even while the file beside it is written.
void Files::WriteAll(int handle, std::string_view content, const Path& path) const {
    while (!content.empty()) {
        Step(FileStep::Write, path);
        const ssize_t count = write(handle, content.data(), std::min(content.size(), kBlock));
        Check(count >= 0 || errno == EINTR, FileStep::Write, path);
        if (count > 0) content.remove_prefix(static_cast<std::size_t>(count));
    }
}

bool Files::FileExists(const Path& path) const {
    std::error_code ignored;
    return !path.empty() && std::filesystem::is_regular_file(LocateOnDisk(path), ignored);
}

bool Files::IsMissingOrEmpty(const Path& path) const {
    std::error_code unreadable;
    // On an error file_size gives the largest number, not 0, so a file whose size can't be told
    // counts as not empty.
    return !FileExists(path) || std::filesystem::file_size(LocateOnDisk(path), unreadable) == 0;
}

bool Files::ShipsWithProgram(const Path& path) const {
    const auto isWithin = [&](const Path& folder) {
        std::error_code ignored;
        const Path place = std::filesystem::weakly_canonical(LocateOnDisk(path), ignored);
        // A place outside the folder gives a path that starts with "..", and the folder itself
        // gives ".", which counts as within.
        const Path inFolder =
            place.lexically_relative(std::filesystem::weakly_canonical(folder, ignored));
        return !inFolder.empty() && *inFolder.begin() != "..";
    };
    // The work folder may lie inside the program folder, and what is in it doesn't count as
    // shipped.
    return isWithin(ProgramDirectory) && !isWithin(WorkDirectory);
}

bool Files::DirectoryExists(const Path& path) const {
    std::error_code ignored;
    return !path.empty() && std::filesystem::is_directory(LocateOnDisk(path), ignored);
}

std::optional<Path> Files::FindDataFile(const Path& name) const {
    if (FileExists(name)) return LocateOnDisk(name);
    // A name that brings its own folder is looked for there alone.
    if (StripDirectory(name.native()) != name.native()) return {};
    // The order is one of precedence: a file in the work folder hides the program's file of the
    // same name.
    for (const Path* folder : {&LinkDirectory, &WorkDirectory, &ProgramDirectory}) {
        if (!folder->empty() && FileExists(*folder / name)) return LocateOnDisk(*folder / name);
    }
    return {};
}

std::optional<Path> Files::FindStationFile(std::string_view stationName,
                                           std::string_view shippedName) const {
    for (const Path& path : {WorkDirectory / stationName, ProgramDirectory / shippedName}) {
        if (FileExists(path)) return LocateOnDisk(path);
    }
    return {};
}

// Gives -1 for a file that isn't there and -2 for one that can't be opened or examined, so callers
// must test for negative values before using the length.
long Files::GetFileLength(const Path& path) const {
    if (!FileExists(path)) return -1;
    try {
        const Path file = LocateOnDisk(path);
        Step(FileStep::Open, file);
        const Handle handle(OpenToRead(file));
        return Information(handle, file).st_size;
    } catch (const RuntimeError&) {
        return -2;
    }
}

std::vector<Path> Files::Matching(const Path& folder, std::string_view pattern) const {
    std::vector<Path> found;
    std::error_code error, ignored;
    std::filesystem::directory_iterator entry(LocateOnDisk(folder), error);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        const std::string name = entry->path().filename().native();
        // Leaving out names with a point in front also hides the ".new" files of replacements that
        // are under way or were broken off.
        if (!name.starts_with('.') && FileNameMatches(name, pattern) &&
            entry->is_regular_file(ignored)) {
            found.push_back(entry->path());
        }
    }
    // ChooseTables relies on this order to find the highest name at the end.
    std::sort(found.begin(), found.end());
    return found;
}

void Files::Delete(const Path& path) {
    const Path file = LocateOnDisk(path);
    Step(FileStep::Delete, file);
    // A file that is already gone counts as deleted.
    Check(unlink(file.c_str()) == 0 || errno == ENOENT, FileStep::Delete, file);
}

// A file that can't be deleted is passed over, so it doesn't keep the others.
void Files::DeleteMatching(const Path& folder, std::string_view pattern) {
    for (const Path& file : Matching(folder, pattern)) {
        try {
            Delete(file);
        } catch (const RuntimeError&) {
            continue;
        }
    }
}

void Files::Copy(const Path& from, const Path& to, long largest) {
    const std::string content = Read(from, largest);
    // Only a new file takes over the rights of its source; an existing one keeps its own, which an
    // empty path asks ReplaceContent for. The content was read before, so a retry repeats the
    // writing alone.
    const Path original = FileExists(to) ? Path() : from;
    WithRetry([&] { ReplaceContent(to, content, Flush::Yes, original); });
}

// Counts the levels of the path, whether they were there or not: "/a/b/c" gives 3 even if nothing
// had to be made. The result therefore doesn't tell whether the folders now exist.
int Files::CreateDirectoryPath(const Path& path) {
    const Path located = LocateOnDisk(path);
    Path folder = located.root_path();
    int levels = 0;
    for (const Path& part : located.relative_path()) {
        if (part.empty()) continue;  // after a separator at the end
        folder /= part;
        ++levels;
        std::error_code ignored;
        if (std::filesystem::is_directory(folder, ignored)) continue;
        try {
            Step(FileStep::CreateFolder, folder);
            std::filesystem::create_directory(folder, ignored);
        } catch (const RuntimeError&) {
            continue;  // whoever writes into the folder will say what is wrong with it
        }
    }
    return levels;
}

std::optional<Path> Files::FindFootnotes(const Path& name) const {
    if (IsPlainFileName(name.native())) return FindStationFile(name.native(), name.native());
    // A path with folders is accepted only when it is exactly the one in OwnFootnotes and
    // absolute; any other is treated as not found, even if the file exists.
    const bool isOwn = name == OwnFootnotes && name.is_absolute() && FileExists(name);
    return isOwn ? std::optional(LocateOnDisk(name)) : std::nullopt;
}

std::vector<std::string> Files::ReadFootnotes(const Path& name) {
    const std::string trimmed(Trim(name.native()));
    if (trimmed.empty()) return {};
    const std::optional<Path> file = FindFootnotes(trimmed);
    if (!file) {
        const bool isForeign = !IsPlainFileName(trimmed) && trimmed != OwnFootnotes;
        Planner().Show(
            "Footnote file could not be found and will not be printed." + CrLf +
                (isForeign ? "A file in another folder is printed where it is your default: enter "
                             "its whole path in Report Options, and tick \"Save as system "
                             "defaults\"."
                           : "Check Report Options for correct footnote file."),
            "Quorvel Reports", Icon::Information);
        return {};
    }
    std::vector<std::string> lines = Split(TextFromEditor(Read(*file)), '\n');
    // A text that ends with a line break leaves an empty piece behind it, which isn't a line:
    // "a\r\nb\r\n" gives "a" and "b".
    if (lines.back().empty()) lines.pop_back();
    for (std::string& line : lines) {
        if (line.ends_with('\r')) line.pop_back();
    }
    return lines;
}

Path UsualWorkFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    // A relative path in this variable is passed over, as its standard demands, and the folder
    // under HOME is used.
    if (data != nullptr && *data == '/') return Path(data) / "zinqv";
    const char* home = std::getenv("HOME");
    return Path(home == nullptr ? "." : home) / ".local" / "share" / "zinqv";
}

}  // namespace zintra
