// Keeps programs, and parts of one program, from writing the same file at the same time. The lock
// is a file of its own beside it ("name.lock"), since a save replaces the file itself. The system
// drops it when its holder ends, however that happens: a lock file left by a crash means nothing.
#pragma once

#include "platform/file_names.h"

namespace zintra {

class FileLock {
  public:
    FileLock() = default;
    // False when somebody else holds the lock; then a lock taken before stays as it was. Where no
    // lock can be made, as in a folder that can't be written, the answer is true.
    bool Take(const Path& path);
    void Wait(const Path& path);  // takes it as soon as it is free
    void Release();
    ~FileLock() { Release(); }
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

  private:
    bool TakeWith(const Path& path, int operation);

    int handle_ = -1;
    Path lock_;
};

// Opens a file, or makes it, for its only user: -1 with errno EWOULDBLOCK when somebody else has
// opened it this way. `access` and `operation` are those of open and flock.
int OpenLocked(const Path& path, int access, int operation);

}  // namespace zintra
