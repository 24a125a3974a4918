// Consolidation: the entries of one data set become the yearly values of the lines it feeds.
//
// The consolidation class of a set type chooses the routine. A routine reads the items of the
// loaded set and adds to its results; storing them is done here, so a routine that fails leaves
// the plan as it was.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/loaded_set.h"
#include "core/plan.h"

namespace zintra {

// One run over the sets of a plan: an edited set with those that depend on it, or all sets before
// a projection.
class ConsolidationRun {
  public:
    explicit ConsolidationRun(Plan& plan) : Household(plan) {}

    Plan& Household;

    // Consolidates the set and stores it. An empty set without a title is removed. False when an
    // error ended its routine: the planner has been told, the stored values stand, and the set
    // stays flagged.
    bool ConsolidateSet(LoadedSet& set, const std::string& title);
    // Every flagged set of the active profile, until none is left that this run hasn't done.
    void ReconsolidateSets();
    void ReconsolidateRetirementPlans();

    // Texts for the planner, each once however often its set is consolidated; ShowNotices shows
    // and clears them.
    void Notice(const std::string& text);
    void ShowNotices();

    // Numbers for sets that a routine creates.
    int TakeDsi() { return Household.NextDsi++; }

    double ExcludedSaleGain = 0;  // tax-free part of the last home sale, read by the state tax

  private:
    std::vector<std::string> notices_;
};

// What a class routine works with.
struct SetWork {
    ConsolidationRun& Run;
    LoadedSet& Set;
    Plan& Household;
    // Year indexes at which the profile's event ends a person's income or starts a payout: 0 and
    // 1 the client's, 2 and 3 the spouse's; beyond the plan in the base plan.
    std::array<int, 4> EventYears{};
    // In the middle of a projection, cash management asks an asset for money in one year.
    int CashYear = -1;
    double CashNeeded = 0;

    double& Item(int item, int yearIndex) { return Set.ItemValues(item, yearIndex); }
    double& Result(int slot, int yearIndex) { return Set.ConsolidatedValues(slot, yearIndex); }
    int LastYear() const { return Household.LastYearIndex(); }
};

SetWork PrepareWork(ConsolidationRun& run, LoadedSet& set);

// The class routines. Each file says what its items and results are.
void ConsolidateAmountSet(SetWork& work);             // classes 1 and 2: accounts
void ConsolidateFilingStatus(SetWork& work);          // 3
void ConsolidateLoanSet(SetWork& work);               // 5 and 9: loans, property with a loan
void ConsolidateRentalProperty(SetWork& work);        // 6
void ConsolidateShareHolding(SetWork& work);          // 7
void ConsolidateRetirementPlan(SetWork& work);        // 12 to 15, 18 and 25
void ConsolidateCategoryLinkSet(SetWork& work);       // 16
void ProjectBondHolding(SetWork& work);               // 23
void ConsolidateInsurance(SetWork& work);             // 24
void ConsolidateEarnedIncome(SetWork& work);          // 27 the client's, 28 the spouse's
void MarkNegativeAmountLines(SetWork& work);          // 30 and 31
void ConsolidateSocialSecurityIncome(SetWork& work);  // entered benefits, types 106 and 153
void ConsolidateAnnuity(SetWork& work);               // 10

// After a dialog or the input form: the set and then all that depend on it. A DSI of 0 becomes
// the next free one.
void ConsolidateEditedSet(LoadedSet& set, const std::string& title);

}  // namespace zintra
