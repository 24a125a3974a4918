// What the planner typed for one item of a data set: a text for each entry index -3 to 100.
// Index -3 to -1 belong to the item as a whole, from 0 on each stands for a year index.
//
// In the plan the texts of an item are packed into one string: runs of equal neighbours in
// rising order, each one character with the length of the run (1 to 104), then the text;
// character 127 separates runs, empty runs at the upper end are left out.
#pragma once

#include <array>
#include <bitset>
#include <string>
#include <string_view>

#include "platform/error.h"

namespace zintra {

class EntryTexts {
  public:
    static constexpr int First = -3;
    static constexpr int Last = 100;
    static constexpr int Count = Last - First + 1;

    std::string& operator[](int index) { return texts_[Offset(index)]; }
    const std::string& operator[](int index) const { return texts_[Offset(index)]; }
    void Clear() {
        for (std::string& text : texts_) text.clear();
    }
    void FillFrom(const EntryTexts& others) {  // what is empty here
        for (std::size_t i = 0; i < texts_.size(); ++i) {
            if (texts_[i].empty()) texts_[i] = others.texts_[i];
        }
    }
    bool operator==(const EntryTexts&) const = default;

  private:
    static std::size_t Offset(int index) {
        if (index < First || index > Last) ThrowOutOfRange("entry index", index, First, Last);
        return static_cast<std::size_t>(index - First);
    }
    std::array<std::string, Count> texts_;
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
