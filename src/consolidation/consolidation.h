// Consolidation: the entries of one data set become the yearly values of the lines it feeds.
//
// The consolidation class of a set type chooses the routine. A routine reads the items of the
// loaded set and fills its results; storing them is done here, so a routine that fails leaves
// the stored results as they were.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/household.h"
#include "core/loaded_set.h"
#include "core/plan.h"

namespace zintra {

class ReferringEntries;

// One run over the sets of a plan: an edited set with those that depend on it, or all sets before
// a projection. Everything happens in the plan's current profile.
class ConsolidationRun {
  public:
    explicit ConsolidationRun(Plan& plan) : Household(plan), loaded_(plan) {}

    Plan& Household;

    // Consolidates the set and stores it under the title; a set without title and entries is
    // removed. False when an error ended its routine: the planner has been told, the entries are
    // kept, the results stay as they were stored, and the set stays flagged.
    bool ConsolidateSet(LoadedSet& set, const std::string& title);

    // Every flagged set, and those that get flagged on the way; one that fails is done once.
    void ReconsolidateSets();
    // In the middle of a projection, which looks after the individual accounts itself: other plans
    // and annuities that receive something else than before. Returns their DSIs.
    std::vector<int> ReconsolidateReceivers();
    // Every set that feeds the projection, flagged or not.
    void ReconsolidateAllSets();
    // Gives the entries that refer to others their present values, and consolidates their sets,
    // until nothing moves: within as many steps as the references have links. Returns whether any
    // did.
    bool FollowReferences(ReferringEntries& references);

    // Texts for the planner, each once however often its set is consolidated. ShowNotices shows
    // and clears them; one that he has seen since the plan was opened only `again`.
    void Notice(const std::string& text, const std::string& title = "Error");
    bool ShowNotices(bool again = false);  // whether there were any to show

    // Numbers for sets that a routine creates.
    int TakeDsi() { return Household.NextDsi++; }

  private:
    struct SetKey {
        int SetType;
        int Dsi;
    };
    using Choice = bool (*)(int setType);
    std::vector<SetKey> FlaggedSets(Choice isWanted) const;
    int LongestChain() const;
    void ReconsolidateFlagged(Choice isWanted);
    void Reconsolidate(SetKey key);

    bool Consolidate(LoadedSet& set, bool named);
    void RunClassRoutine(LoadedSet& set);
    void KeepEntries(LoadedSet& set, bool named);
    void ReportConsolidationError(SetKey key, const RuntimeError& error);

    struct PlannerNotice {
        std::string Text;
        std::string Title;
        bool operator==(const PlannerNotice&) const = default;
    };
    std::vector<PlannerNotice> notices_;
    std::vector<int> failed_;    // DSIs
    LoadedSet loaded_;           // the set that is reconsolidated
    Grid<double> enteredItems_;  // of the set in work, as they were before its routine
};

// What a class routine works with.
struct SetWork {
    ConsolidationRun& Run;
    LoadedSet& Set;
    Plan& Household;
    // In the middle of a projection, cash management asks an asset for money in one year.
    int CashYear = -1;
    double CashNeeded = 0;

    double& Item(int item, int yearIndex) const { return Set.ItemValues(item, yearIndex); }
    double& Characteristic(int field) const { return Set.Characteristic(field); }
    double& Result(int slot, int yearIndex) const {
        return Set.ConsolidatedValues(slot, yearIndex);
    }
    int PlanYears() const { return Household.PlanYears(); }
    int LastYear() const { return Household.LastYearIndex(); }

    bool WhatIf() const { return Household.CurrentProfile != Profile::CommonData; }
    int EarningsEnd(Person person) const { return EventsOf(Household, person).EarningsEnd; }
    int Death(Person person) const { return DeathOf(Household, person); }

    // The set keeps its line for this result even while all values are 0.
    void KeepLine(int slot) const { Set.LineLayout[slot].FormatDigit = 2; }
};

SetWork PrepareWork(ConsolidationRun& run, LoadedSet& set);

// Tells the planner and the log of an error that has ended the computations, and where.
void ReportComputationError(Station& station, const std::string& logMark, const std::string& where,
                            const RuntimeError& error);

// The class routines. Each file says what its items and results are.
void ConsolidateAmountSet(SetWork& work);             // classes 1 and 2: accounts
void ConsolidateFilingStatus(SetWork& work);          // 3
void ConsolidateLoanSet(SetWork& work);               // 5 and 9: loans, property with a loan
void ConsolidateRentalProperty(SetWork& work);        // 6
void ConsolidateShareHolding(SetWork& work);          // 7
void ConsolidatePartnershipUnits(SetWork& work);      // 8
void ConsolidateAnnuity(SetWork& work);               // 10
void ConsolidateRetirementPlan(SetWork& work);        // 12 to 15, 18 and 25
void ConsolidateCategoryLinkSet(SetWork& work);       // 16
void ProjectBondHolding(SetWork& work);               // 23
void ConsolidateInsurance(SetWork& work);             // 24
void ConsolidateEarnedIncome(SetWork& work);          // 27 the client's, 28 the spouse's
void MarkNegativeAmountLines(SetWork& work);          // 30 and 31
void ConsolidateSmallBusinessGain(SetWork& work);     // 32
void ConsolidateSocialSecurityIncome(SetWork& work);  // entered benefits, types 106 and 153

// After a dialog or the input form: the set and then all that depend on it or refer to it. A new
// set gets its DSI. The set is then opened again, so that it shows what the plan holds now.
void ConsolidateEditedSet(LoadedSet& set, const std::string& title);

}  // namespace zintra
