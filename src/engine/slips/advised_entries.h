// What a finding asks the planner to type: its text is made of the entries that the rule has in
// mind, so that one can't say what the other doesn't do.
//
//     AdvisedEntries less(plan, Line::Rent);
//     less.Add(Line::Rent, 3, "9000");
//     less.Add(Line::Rent, 4, "%2");
//     slips.Add(rent, Line::Rent, 3, "The rent goes on. Enter #.", less);
//
// reads "Enter 9000 in 2019, and %2 in 2020." and leaves both in Slip::Entries.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/slips/slips.h"

namespace zintra {

class AdvisedEntries {
  public:
    AdvisedEntries(const Plan& plan, int setType) : plan_(&plan), setType_(setType) {}

    void Add(int line, int row, std::string entry) {
        all_.push_back({line, row, std::move(entry)});
    }
    void Add(int row, std::string entry) { Add(setType_, row, std::move(entry)); }

    const std::vector<Slip::Entry>& All() const { return all_; }
    // "3 in 2018, and 4 in 2020"; "100 as % to Rollover" where the row isn't that of a year.
    std::string Text() const;

  private:
    std::string TextOf(const Slip::Entry& entry) const;

    const Plan* plan_;
    int setType_;
    std::vector<Slip::Entry> all_;
};

// Types the entries of a finding into its set, or into a new one, as the input form would.
void TypeIn(Plan& plan, const Slip& slip);

}  // namespace zintra
