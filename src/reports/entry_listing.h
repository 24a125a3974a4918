// What the planner entered, in the words of the input windows.
#pragma once

#include <string>
#include <vector>

#include "core/plan.h"

namespace zintra {

struct ListedEntry {
    std::string Caption;  // of the row; "Wages in 2018-2041" for an entry that holds on
    std::string Text;     // as it was typed
    std::string Value;    // what it comes to, where the text alone doesn't say so
};

struct ListedItem {
    std::string Name;                  // empty where the captions say enough
    std::vector<ListedEntry> Entries;  // at least one
};

struct ListedSet {
    std::string Name;  // whole, however long
    std::string Note;
    std::vector<ListedItem> Items;  // those with entries, as the input form lists them
};

class EntryListing {
  public:
    explicit EntryListing(Plan& plan);

    std::string NameOf(int mainSetLine) const;  // whole, however long
    // The set of a main set line of the current profile.
    ListedSet List(int mainSetLine) const;

  private:
    Plan& plan_;
    const std::string choices_;  // that the input form offers for codes
};

}  // namespace zintra
