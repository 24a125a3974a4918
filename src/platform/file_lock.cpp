#include "platform/file_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

namespace zintra {

namespace {

// Whether the name still leads to the opened file: its last user may have removed it between our
// opening and locking it, and a lock on a file without a name keeps nobody out.
bool StillNamed(int handle, const Path& path) {
    struct stat opened, named;
    return fstat(handle, &opened) == 0 && lstat(path.c_str(), &named) == 0 &&
           opened.st_dev == named.st_dev && opened.st_ino == named.st_ino;
}

// An existing file is opened without O_CREAT: in shared folders the system may refuse that for
// files of other users.
int OpenOrMake(const Path& path, int access) {
    const int flags = access | O_NOFOLLOW | O_CLOEXEC;
    for (;;) {
        int handle = open(path.c_str(), flags);
        if (handle >= 0 || errno != ENOENT) return handle;
        handle = open(path.c_str(), flags | O_CREAT | O_EXCL, 0666);
        if (handle >= 0 || errno != EEXIST) return handle;
    }
}

// False when somebody else holds it. A file system without locks lets everybody in.
bool Lock(int handle, int operation) {
    while (flock(handle, operation) != 0) {
        if (errno == EWOULDBLOCK) return false;
        if (errno != EINTR) return true;
    }
    return true;
}

}  // namespace

int OpenLocked(const Path& path, int access, int operation) {
    for (;;) {
        const int handle = OpenOrMake(path, access);
        if (handle < 0) return -1;
        const bool locked = Lock(handle, operation);
        if (locked && StillNamed(handle, path)) return handle;
        close(handle);
        if (!locked) {
            errno = EWOULDBLOCK;
            return -1;
        }
    }
}

bool FileLock::Take(const Path& path) {
    return TakeWith(path, LOCK_EX | LOCK_NB);
}

void FileLock::Wait(const Path& path) {
    TakeWith(path, LOCK_EX);
}

bool FileLock::TakeWith(const Path& path, int operation) {
    // One plan may be reached by several spellings and links.
    std::error_code ignored;
    Path lock = std::filesystem::weakly_canonical(LocateOnDisk(path), ignored);
    if (lock.empty()) lock = path;
    lock += ".lock";
    if (handle_ >= 0 && lock == lock_) return true;

    const int handle = OpenLocked(lock, O_RDONLY, operation);
    if (handle < 0 && errno == EWOULDBLOCK) return false;
    Release();
    if (handle >= 0) fchmod(handle, 0666);  // other users of the folder must be able to ask for it
    handle_ = handle;
    lock_ = std::move(lock);
    return true;
}

void FileLock::Release() {
    if (handle_ < 0) return;
    // Removed while it is still held, so that nobody else's lock is.
    if (StillNamed(handle_, lock_)) unlink(lock_.c_str());
    close(handle_);
    handle_ = -1;
}

}  // namespace zintra
