// What else a correction of the Common Data concerns. Each is made before the set is stored, and
// asked once it is.
#pragma once

#include <array>
#include <string>
#include <utility>
#include <vector>

#include "core/loaded_set.h"

namespace zintra {

// The level that was proposed for the pay is that of the corrected pay; one that the planner knows
// better stays.
class ProposedEarningsLevels {
  public:
    explicit ProposedEarningsLevels(Plan& plan) : plan_(plan), before_(Levels()) {}

    void Follow();

  private:
    std::array<int, 2> Levels() const;

    Plan& plan_;
    const std::array<int, 2> before_;
};

// What a scenario has of its own stays when the Common Data are corrected: half of a pension that
// is another one now.
class OwnAmountsOfScenarios {
  public:
    explicit OwnAmountsOfScenarios(const LoadedSet& set);

    // "Client's Death: 11,000 in 2019", where the common amount of that year is another one now.
    std::string ThatStay() const;

  private:
    std::vector<double> CommonValues(int line) const;
    int FirstOwnAmount(int line, int setLine) const;

    const Plan& plan_;
    const int dsi_;
    std::vector<std::pair<int, std::vector<double>>> before_;  // by line
};

}  // namespace zintra
