// The entries of an item row by row: which gives each row its value, and from what the row behind
// it goes on.
//
// What an entry gives one year alone is no base for others: the years behind it go on from the
// entry that lasts underneath. Where an old plan doesn't tell which that is, the stored value of
// the next year is all that is left of it, and stays.
#pragma once

#include <array>
#include <bitset>
#include <utility>
#include <vector>

#include "core/entry_texts.h"
#include "entry/entry_formula.h"

namespace zintra {

class EntrySeries {
  public:
    static constexpr int RowCount = EntryTexts::Last + 1;
    using Rows = std::bitset<RowCount>;

    explicit EntrySeries(const EntryTexts& texts, int firstYearlyRow = 1);

    // Rows that take on another value, and rows from which others go on with another one. An entry
    // for one year alone changes nothing of the latter.
    struct Change {
        Rows Values;
        Rows Lasting;
    };
    // The rows whose values have to be computed after a change: its own, and all that build on
    // them.
    Rows Following(const Change& change) const;
    // Rows that refer to other values of the plan, and all that build on them.
    const Rows& Referring() const { return referring_; }
    // Whether the row has an entry, and that what it starts from is known.
    bool IsKnown(int row) const;

    // The value of the row's entry. The place has the values of the rows before it.
    EntryValue Compute(EntryPlace place) const;
    // The amount from which the row behind goes on.
    double LastingValue(EntryPlace place, int row) const;

    // What the value of a row is made of: entries at rows, and rows of the same item.
    struct Sources {
        std::vector<std::pair<const EntryFormula*, int>> Entries;
        std::vector<int> Rows;
    };
    Sources SourcesOf(int row) const;

  private:
    static constexpr short None = -1;
    static constexpr short Unknown = -2;
    struct Entry {
        int First;  // row at which it begins
        EntryFormula Formula;
    };
    short Add(int row, std::string_view text);
    const Entry* At(short entry) const {
        return entry < 0 ? nullptr : &entries_[static_cast<std::size_t>(entry)];
    }
    const Entry* Shown(int row) const { return At(shown_[static_cast<std::size_t>(row)]); }
    const Entry* Lasting(int row) const { return At(lasting_[static_cast<std::size_t>(row)]); }
    bool HoldsForOneYear(int row) const {
        const auto at = static_cast<std::size_t>(row);
        return shown_[at] != lasting_[at];
    }
    bool GoesOnFromUnknown(int row) const;
    EntryValue Compute(const Entry* entry, EntryPlace& place) const;
    void AddSources(const Entry* entry, int row, Sources& sources) const;
    void AddLastingSources(int row, Sources& sources) const;

    std::vector<Entry> entries_;
    std::array<short, RowCount> shown_;    // by row, places in entries_
    std::array<short, RowCount> lasting_;  // what goes on from the row
    Rows referring_;
};

}  // namespace zintra
