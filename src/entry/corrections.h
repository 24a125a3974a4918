// What else a correction of the Common Data concerns. Each is made before the set is stored, and
// asked once it is.
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/loaded_set.h"
#include "entry/entry_defaults.h"

namespace zintra {

// The levels of past earnings that were proposed for the pay are those of the corrected pay.
class ProposedEarningsLevels {
  public:
    explicit ProposedEarningsLevels(Plan& plan);

    void Follow();

  private:
    void Open();

    Plan& plan_;
    LoadedSet benefits_;
    std::optional<ProposedEntries> proposed_;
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
