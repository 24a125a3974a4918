// For the length of a block the program computes for itself, mostly on a copy of the plan: the
// planner is neither told nor asked, no status is shown, and log and files stay as they are.
#pragma once

#include <utility>

#include "core/station/station.h"

namespace zintra {

class Silence {
  public:
    explicit Silence(Station& station)
        : station_(station),
          wasMuted_(std::exchange(station.Disk.IsMuted, true)),
          wasPaused_(std::exchange(station.Log.IsPaused, true)) {}
    ~Silence() {
        station_.Disk.IsMuted = wasMuted_;
        station_.Log.IsPaused = wasPaused_;
    }
    Silence(const Silence&) = delete;

  private:
    Station& station_;
    const bool wasMuted_;
    const bool wasPaused_;
};

}  // namespace zintra
