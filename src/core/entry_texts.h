// What the planner typed for one item of a data set: a text for each entry index -3 to 100.
// Index -3 to -1 belong to the item as a whole, from 0 on each stands for a year index.
//
// In the plan the texts of an item are packed into one string: runs of equal neighbours in
// rising order, each one character with the length of the run (1 to 104), then the text;
// character 127 separates runs, empty runs at the upper end are left out.
//
// An entry that begins with "$" holds for its own year alone, and so does a deleted one. It covers
// the entry that lasts from year to year: the years behind it go on from that. Mostly the
// neighbours tell what it is. Where they don't, it is packed at index -2.
#pragma once

#include <array>
#include <bitset>
#include <map>
#include <string>
#include <string_view>

#include "platform/error.h"

namespace zintra {

class EntryTexts {
  public:
    static constexpr int First = -3;
    static constexpr int Typed = -1;  // what the rest was made from, when events got other years
    static constexpr int Last = 100;
    static constexpr int Count = Last - First + 1;

    std::string& operator[](int index) { return texts_[Offset(index)]; }
    const std::string& operator[](int index) const { return texts_[Offset(index)]; }
    void Clear() { *this = EntryTexts(); }
    void FillFrom(const EntryTexts& common);  // what is empty here

    // Replaces what the index holds, also what is covered there.
    void Enter(int index, std::string text);
    // Covers what lasts.
    void EnterForOneYear(int index, std::string text);
    // Leaves alone what holds for this year only.
    void EnterLasting(int index, std::string text);
    // What another index holds, with what is covered there.
    void Take(int index, const EntryTexts& texts, int source);
    bool HoldsForOneYear(int index) const;
    // What lasts beyond the index: empty for nothing, null where an old plan doesn't tell.
    const std::string* Lasting(int index) const;

    bool operator==(const EntryTexts&) const = default;

  private:
    static std::size_t Offset(int index) {
        if (index < First || index > Last) ThrowOutOfRange("entry index", index, First, Last);
        return static_cast<std::size_t>(index - First);
    }
    using Covered = std::map<int, std::string>;  // by entry index
    Covered CoveredByNeighbours() const;
    std::string PackCovered() const;
    void UnpackCovered();
    friend std::string PackEntryTexts(const EntryTexts& texts);
    friend void UnpackEntryTexts(std::string_view packed, EntryTexts& texts);

    std::array<std::string, Count> texts_;
    Covered covered_;
};

// Which entries hold a text, read without taking the texts apart.
class FilledEntries {
  public:
    FilledEntries() = default;
    explicit FilledEntries(std::string_view packed);

    bool operator[](int index) const {
        return index >= EntryTexts::First && index <= EntryTexts::Last &&
               filled_[static_cast<std::size_t>(index - EntryTexts::First)];
    }
    FilledEntries& operator|=(const FilledEntries& others) {
        filled_ |= others.filled_;
        return *this;
    }

  private:
    std::bitset<EntryTexts::Count> filled_;
};

inline constexpr char RunSeparator = '\x7F';

// A text can't hold the separator: the character is left out.
std::string PackEntryTexts(const EntryTexts& texts);
void UnpackEntryTexts(std::string_view packed, EntryTexts& texts);
std::string GetEntryText(std::string_view packed, int index);
inline constexpr std::size_t ShortTextLength = 19;
std::string GetShortText(std::string_view packed);  // entry -3, cut after that many characters
void SetFirstEntryText(std::string_view text, std::string& packed);  // entry -3
// Whether an entry of index 0 or later holds the text.
bool EntryTextsContain(std::string_view packed, std::string_view find);
// Whether entries refer to other values of the plan: "?", "#" and "\" mark them.
bool HoldReferences(std::string_view packed);

}  // namespace zintra
