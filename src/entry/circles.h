// Finds entries that refer back to themselves, directly or through others.
#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "entry/entry_series.h"

namespace zintra {

class CircleSearch {
  public:
    // The items of a set that is being worked on stand for those of the plan.
    explicit CircleSearch(Plan& plan, const LoadedSet* set = nullptr) : plan_(plan), set_(set) {}

    // A cell of a circle that the entry at `start` leads into, itself or another. Its entry refers
    // to other values.
    std::optional<EntryCell> Find(const EntryCell& start);
    // What the item refers to from now on.
    void Replace(int line, int dsi, EntrySeries rows);

  private:
    enum class State { OnPath, Done };
    struct Visit {
        EntryCell Cell;
        std::vector<EntryCell> Reads;
        std::size_t Next = 0;
    };

    static std::uint64_t Key(const EntryCell& cell) {
        return static_cast<std::uint64_t>(cell.Dsi) << 16 |
               static_cast<std::uint64_t>(cell.Line << 7 | cell.Row);
    }
    const EntrySeries& RowsOf(int line, int dsi);
    bool Refers(const EntryCell& cell);
    std::vector<EntryCell> CellsReadBy(const EntryCell& cell);

    Plan& plan_;
    const LoadedSet* set_;
    std::unordered_map<std::uint64_t, EntrySeries> rows_;  // by line and DSI
    std::unordered_map<std::uint64_t, State> states_;
};

}  // namespace zintra
