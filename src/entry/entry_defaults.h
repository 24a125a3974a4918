// What the input form enters by itself: the usual entries of rows that the planner left empty, or
// doesn't see.
#pragma once

#include <string>
#include <vector>

#include "core/household.h"
#include "core/loaded_set.h"
#include "core/names.h"

namespace zintra {

// What the navigator knows of the sets that it opens the form for. It lasts as long as the form.
struct EntryKinds {
    ShownKinds Shown = {};  // Roth accounts, student loans
    int PlanOwnerCode = 0;  // of a new plan or benefit: 8 client, 1 spouse, 6 trust
};

// What the form enters in a set, in all of its items: the planner may never open the one that says
// what kind of account it is. Some of it follows another entry, such as the beneficiary the insured
// person, for as long as it is what the form would propose; what the planner typed stays. Only the
// buffers of the set change. A set that a what-if profile shares with the base plan gets what the
// profile's own entries change alone.
class ProposedEntries {
  public:
    // For the set as it stands.
    ProposedEntries(LoadedSet& set, const EntryKinds& kinds);
    ~ProposedEntries();
    ProposedEntries(const ProposedEntries&) = delete;

    // After a change of the set, or of another one that it follows.
    void Follow();

  private:
    struct Row;
    void ReadLevelOfPay(Row& row) const;
    std::string EntryOf(const Row& row) const;
    std::string ProposalFor(const Row& row) const;
    std::string UsualEntryOf(const Row& row) const;
    bool IsProposal(const Row& row) const;
    void Enter(int item, int row, const std::string& text);

    LoadedSet& set_;
    Plan& plan_;
    const EntryKinds kinds_;
    double owner_;         // code
    std::string catchUp_;  // in a stored plan an empty row is all of it
    std::vector<Row> rows_;
};

// For a set that nobody goes on to change.
void FillEntryDefaults(LoadedSet& set, const EntryKinds& kinds);

// The first plan year in which somebody earns anything, 0 without one. Wages of 1 are a pause, in
// which contributions to an IRA go on.
int FirstYearWithPay(const Plan& plan, Person person);
// Past Earnings Level of somebody who has always earned as in that year, 1 to 100; without one that
// of average pay.
int UsualEarningsLevel(const Plan& plan, Person person);

// The first traditional IRA of client or spouse, or the first Roth IRA, by its DSI; 0 for other
// owners, or when there is none.
int GetFirstIndRetPlanOwner(const Plan& plan, const Ownership& owner, bool roth = false);

// Whether the set is the current profile's alone, so that no other profile says how it begins.
bool BelongsToProfile(const LoadedSet& set);

}  // namespace zintra
