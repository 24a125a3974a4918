// Running totals that a layout of the ownership and allocation report switches on and off, for
// rows that sum up more than their own lines.
#pragma once

#include <array>
#include <optional>

#include "analysis/ownership/asset_holdings.h"

namespace zintra {

class OwnershipRegisters {
  public:
    static constexpr int First = 7002;
    static constexpr int Last = 7011;  // the fourth less the ninth of them, never summed itself

    // The number of a register: it gathers from here on. With a minus sign its totals also take the
    // place of the amounts of the rows that follow.
    void Switch(int number);
    void SwitchOff() { modes_.fill(0); }

    void Add(const ColumnAmounts& amounts, bool isCash = false);
    void Empty() { totals_ = {}; }
    // What rows show in place of their own amounts, if anything.
    std::optional<ColumnAmounts> Shown() const;

  private:
    static constexpr int kCount = Last - First + 1;
    ColumnAmounts TotalsOf(int number) const;

    std::array<int, kCount> modes_{};  // 0 off, 1 on, -1 on and shown
    std::array<ColumnAmounts, kCount> totals_{};
};

}  // namespace zintra
