// The program is ended from outside: by a signal, or because the connection to the display broke.
#pragma once

#include <functional>

namespace zintra {

// While it lives, such an end calls `keep` first, which can't ask the planner any more. There is
// one at a time.
class SuddenEnd {
  public:
    explicit SuddenEnd(std::function<void()> keep);
    ~SuddenEnd();
    SuddenEnd(const SuddenEnd&) = delete;
};

}  // namespace zintra
