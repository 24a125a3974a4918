// How long the processor worked for the test, whatever else the machine was doing meanwhile.
#pragma once

#include <ctime>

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

}  // namespace zintra
