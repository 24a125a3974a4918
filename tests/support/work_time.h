// How long the processor worked for the test, whatever else the machine was doing meanwhile.
#pragma once

#include <algorithm>
#include <ctime>
#include <limits>

namespace zintra {

class WorkTime {
  public:
    // In milliseconds; the sanitizers' own share is taken off as well as it can be.
    double Taken() const {
        return static_cast<double>(std::clock() - begin_) * 1000 / CLOCKS_PER_SEC / kSlowdown;
    }

  private:
#ifdef __SANITIZE_ADDRESS__
    static constexpr double kSlowdown = 6;
#else
    static constexpr double kSlowdown = 1;
#endif
    std::clock_t begin_ = std::clock();
};

// The shortest of several attempts, as a busy machine slows down even the processor's own work.
template <typename Work>
double FastestOf(int attempts, Work work) {
    double fastest = std::numeric_limits<double>::max();
    for (int attempt = 0; attempt < attempts; ++attempt) {
        const WorkTime time;
        work();
        fastest = std::min(fastest, time.Taken());
    }
    return fastest;
}

}  // namespace zintra
