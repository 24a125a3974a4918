// The entries of a plan that refer to others, and those that build on them: costs that grow with
// inflation until 2029 and by 1 % from then on follow the inflation to the end. What they read
// changes while a plan is computed, so a projection brings them up to date again and again: their
// texts are taken apart once.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "core/plan.h"
#include "entry/entered_line.h"

namespace zintra {

class ReferringEntries {
  public:
    // Of the active profile as it stands. Set lines may come and go afterwards; a change of the
    // entries themselves needs a new list.
    explicit ReferringEntries(Plan& plan);
    bool IsEmpty() const { return entries_.empty(); }

    // Sets the values back to 0, so that the next ones don't depend on them. Entries that can't be
    // read keep theirs.
    void Clear();
    // Each entry of these year indexes gets its present value. Sets that changed by more than a
    // rounding are flagged for reconsolidation; returns whether there are any.
    bool Reevaluate(int first = 0, int last = EntryTexts::Last);
    // Tells the planner and the plan log which entries couldn't be read the last time; those
    // kept their values.
    void ReportProblems();

  private:
    struct Entry {
        EnteredLine Entered;
        std::string Problem;
        int ProblemRow = 0;
        bool Circular = false;
    };
    void FindCircles();
    bool IsThere(const EnteredLine& entered) const;
    bool Compute(Entry& entry, int first, int last);
    template <typename Action>
    void ForEachRow(const EnteredLine& entered, Action action) const;
    bool Store(const EnteredLine& entered, std::span<const double> before);
    std::string Describe(const Entry& entry) const;

    Plan& plan_;
    std::vector<Entry> entries_;
};

}  // namespace zintra
