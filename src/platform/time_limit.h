// How long a search may take that somebody waits for. It counts the time that the program computes:
// what else the computer does changes nothing.
#pragma once

#include <ctime>

namespace zintra {

class TimeLimit {
  public:
    explicit TimeLimit(double seconds) : most_(seconds), begun_(std::clock()) {}

    bool IsOver() const {
        return static_cast<double>(std::clock() - begun_) > most_ * CLOCKS_PER_SEC;
    }

  private:
    const double most_;
    const std::clock_t begun_;
};

}  // namespace zintra
