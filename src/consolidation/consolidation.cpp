/*
 * Recomputes the flagged sets of a plan and stores their items and results. The Reconsolidate
 * flags on the set lines are the work list: they are collected in a fixed order, each set is
 * loaded and run through the routine of its class, and its flag falls once its items are stored.
 * Work on one set can flag others, so it goes in rounds with an upper limit. A set whose routine
 * fails keeps its entries and its flag, but is passed over for the rest of the run. Notices gather
 * meanwhile and are shown once the work after an edit is done.
 */
#include "consolidation/consolidation.h"

#include <algorithm>
#include <optional>
#include <tuple>

#include "consolidation/plan_payout.h"
#include "consolidation/scenario_events.h"
#include "core/names.h"
#include "core/retirement_terms.h"
#include "core/station/station.h"
#include "entry/derivation.h"
#include "entry/reevaluation.h"
#include "platform/text.h"

namespace zintra {

namespace {

bool AnySetType(int) {
    return true;
}

bool ReceivesRollovers(int setType) {
    return setType == Line::Annuities || (IsRetirementPlan(setType) && setType != Line::Ira);
}

// Sets that others build on come first: contributions depend on the earned income, and company
// plans roll over into IRAs and annuities.
int Turn(int setType) {
    // Lower numbers run first: flagged wages (0), a company plan (1), an IRA (2) and an annuity
    // (3) are done in that order. The IRA is tested before IsRetirementPlan, which would otherwise
    // give it 1.
    if (setType == Line::Annuities) return 3;
    if (setType == Line::Ira) return 2;
    return IsRetirementPlan(setType) ? 1 : 0;
}

// All policies of a person keep to one limit: a change of one concerns the others.
bool SharesItsLimit(int setType) {
    return setType == Line::DisabilityInsurance;
}

void ClearFlag(Plan& plan, int setLine) {
    plan.SetSetLineFlags(setLine, plan.SetLineFlags(setLine) & ~SetLineFlag::Reconsolidate);
}

std::string SetName(const Plan& plan, int setType, int dsi) {
    const std::string kind = GetSetTypeShortName(plan, setType);
    const std::string caption = GetSetCaption(plan, plan.FindSetLine(setType, dsi));
    // A caption that only repeats the kind is left out, so that no message reads "Bonds: Bonds".
    return caption.empty() || caption == kind ? kind : kind + ": " + caption;
}

}  // namespace

// --- One set ----------------------------------------------------------------------------------

SetWork PrepareWork(ConsolidationRun& run, LoadedSet& set) {
    return {run, set, run.Household};
}

void ConsolidationRun::RunClassRoutine(LoadedSet& set) {
    SetWork work = PrepareWork(*this, set);
    // Decided by set type ahead of the switch, so the class of these two types plays no part.
    if (set.SetType() == Line::SocialSecurityIncome || set.SetType() == Line::SocialSecurityOther) {
        return ConsolidateSocialSecurityIncome(work);
    }
    switch (set.ConsolidationClass()) {
        case ConsolidationClass::RunningDebt:
        case ConsolidationClass::Account:
            return ConsolidateAmountSet(work);
        case ConsolidationClass::TaxData:
            return ConsolidateFilingStatus(work);
        case ConsolidationClass::Loan:
        case ConsolidationClass::PropertyWithLoan:
            return ConsolidateLoanSet(work);
        case ConsolidationClass::RentalProperty:
            return ConsolidateRentalProperty(work);
        case ConsolidationClass::Shares:
            return ConsolidateShareHolding(work);
        case ConsolidationClass::PartnershipUnits:
            return ConsolidatePartnershipUnits(work);
        case ConsolidationClass::Annuity:
            return ConsolidateAnnuity(work);
        case ConsolidationClass::PersonalPlan:
        case ConsolidationClass::CompanyPlan:
        case ConsolidationClass::OtherPlan:
        case ConsolidationClass::LumpSum:
        case ConsolidationClass::FundedDeferredPay:
        case ConsolidationClass::DeferredPay:
            return ConsolidateRetirementPlan(work);
        case ConsolidationClass::CashManagement:
            return ConsolidateCategoryLinkSet(work);
        case ConsolidationClass::Bonds:
            return ProjectBondHolding(work);
        case ConsolidationClass::Insurance:
            return ConsolidateInsurance(work);
        case ConsolidationClass::EarnedByClient:
        case ConsolidationClass::EarnedBySpouse:
            return ConsolidateEarnedIncome(work);
        case ConsolidationClass::OtherIncome:
        case ConsolidationClass::RoyaltiesAndPartnerships:
            return MarkNegativeAmountLines(work);
        case ConsolidationClass::SmallBusinessGain:
            return ConsolidateSmallBusinessGain(work);
        default:  // its items are all there is to it
            return;
    }
}

bool ConsolidationRun::ConsolidateSet(LoadedSet& set, const std::string& title) {
    SetFirstEntryText(title, set.ItemTexts[0]);
    return Consolidate(set, !title.empty());
}

// Returns false only if the routine of the class throws; errors in loading or storing pass through
// to the caller. A title alone makes a set count as filled, even when it has no entries.
bool ConsolidationRun::Consolidate(LoadedSet& set, bool named) {
    // An empty set runs no routine, so these zeros are what it stores as its results.
    set.ConsolidatedValues.Fill(0);
    if (named || !set.IsEmpty()) {
        // A new set gets its number before the routine runs, since the routine and an error report
        // both refer to the set by it.
        if (set.Dsi == 0) set.Dsi = TakeDsi();
        enteredItems_ = set.ItemValues;
        try {
            RunClassRoutine(set);
        } catch (const RuntimeError& error) {
            // StoreResults is not reached on this path, so half-computed results are not written.
            KeepEntries(set, named);
            ReportConsolidationError({set.SetType(), set.Dsi}, error);
            return false;
        }
    } else {
        FlagTransferPartners(Household, set.Dsi);
    }

    // Items go first, because their outcome decides whether the flag may fall and is handed on to
    // StoreResults.
    const bool stored = set.StoreItems(named);
    if (stored) ClearFlag(Household, set.MainSetLine());
    set.DecodeLineLayout();
    set.StoreResults(stored);
    if (set.SetType() == Line::TaxFilingStatus || set.SetType() == Line::MiscPlanningInfo) {
        DerivePlanInputs(Household);
    }
    return true;
}

// The routine may have changed items before it failed.
void ConsolidationRun::KeepEntries(LoadedSet& set, bool named) {
    // After the swap enteredItems_ holds what the routine left behind; the next set to be
    // consolidated overwrites it. The flag is set again so that a later run retries the set.
    std::swap(set.ItemValues, enteredItems_);
    set.StoreItems(named);
    Household.FlagForReconsolidation(set.MainSetLine());
}

void ConsolidationRun::ReportConsolidationError(SetKey key, const RuntimeError& error) {
    // FlaggedSets skips the numbers listed here. Without that, the flag that KeepEntries leaves
    // would bring the set back in each round, with the same message every time.
    failed_.push_back(key.Dsi);
    ReportComputationError(Household.Station(), "Critical Error: ",
                           "Set  " + std::to_string(key.SetType) + " (" +
                               SetName(Household, key.SetType, key.Dsi) + ")",
                           error);
}

void ReportComputationError(Station& station, const std::string& logMark, const std::string& where,
                            const RuntimeError& error) {
    // A number that isn't negative gets a blank in place of the sign: 9 reads "#  9" and -5 reads
    // "# -5".
    const int number = error.Number();
    const std::string message = "Computations have ended due to a Runtime Error in " + where + "." +
                                CrLf + "Runtime error # " + (number < 0 ? "" : " ") +
                                std::to_string(number) + CrLf +
                                "The runtime error description is: " + error.what() + CrLf +
                                "Calculations may not be correct because of this error." + CrLf +
                                "Correct the error in the plan and rerun computations.";
    station.Log.WriteLog(logMark + message, 2);
    station.Planner().Show(message, "Runtime Error", Icon::Critical);
}

// --- Sets that need it ------------------------------------------------------------------------

void ConsolidationRun::ReconsolidateSets() {
    ReconsolidateFlagged(AnySetType);
}

void ConsolidationRun::ReconsolidateAllSets() {
    notices_.clear();  // each set gives its own again
    const auto flag = [&](int setType) {
        for (const int s : Household.SetLinesOf(setType)) {
            if (Household.SetLine(s).SetType == setType) Household.FlagForReconsolidation(s);
        }
    };
    flag(Line::TaxFilingStatus);
    for (int setType = Line::BeginningCash; setType <= Line::ShortfallLoan; ++setType) {
        flag(setType);
    }
    ReconsolidateSets();
}

// Reconsolidating can change values that other entries refer to, so references are evaluated again
// until nothing changes. If the first two passes find changes and the third none, links is 2 and
// the result true. The limit ends references that run in a circle.
bool ConsolidationRun::FollowReferences(ReferringEntries& references) {
    constexpr int kLongestChain = 10;
    int links = 0;
    while (links < kLongestChain && references.Reevaluate()) {
        ReconsolidateSets();
        ++links;
    }
    return links > 0;
}

// Handles only the sets that can receive a rollover; other flagged sets keep their flags. A set
// that is flagged again in a later round appears in the result more than once.
std::vector<int> ConsolidationRun::ReconsolidateReceivers() {
    std::vector<int> changed;
    for (int round = LongestChain(); round > 0; --round) {
        const std::vector<SetKey> flagged = FlaggedSets(ReceivesRollovers);
        if (flagged.empty()) break;
        for (const SetKey key : flagged) {
            Reconsolidate(key);
            changed.push_back(key.Dsi);
        }
    }
    return changed;
}

// A plan that changes what it rolls over flags the one that receives it, and so on along a chain
// that is no longer than there are payouts.
int ConsolidationRun::LongestChain() const {
    // A count of 3 allows 5 rounds.
    return Household.SetDirectory(Line::Rollover).Count + 2;
}

void ConsolidationRun::ReconsolidateFlagged(Choice isWanted) {
    // One flagged policy flags all of its type before the work list is drawn up; hence FlaggedSets
    // is called again below.
    for (const SetKey key : FlaggedSets(isWanted)) {
        if (SharesItsLimit(key.SetType)) Household.FlagSetsForReconsolidation(key.SetType);
    }
    std::vector<SetKey> flagged = FlaggedSets(isWanted);
    // Leaving here keeps the computed years, so a call without work doesn't force the profile to
    // be computed again.
    if (flagged.empty()) return;
    const int rounds = LongestChain();

    Messages& planner = Household.Station().Planner();
    planner.SetStatusText(0, "Reconsolidating...");
    planner.SetStatusText(1, "");
    for (int round = 0; round < rounds && !flagged.empty(); ++round) {
        // The list is a snapshot: what gets flagged during this round waits for the next one.
        for (const SetKey key : flagged) Reconsolidate(key);
        flagged = FlaggedSets(isWanted);
    }
    // Sets still flagged after the last round keep flagging each other. Their flags are dropped so
    // that the next call doesn't start the same circle; failed sets aren't in this list and keep
    // theirs.
    for (const SetKey key : flagged) {
        ClearFlag(Household, Household.FindSetLine(key.SetType, key.Dsi));
    }
    // The profile is to be computed again.
    Household.SetComputedYears(0);
    planner.SetStatusText(0, "Ready");
}

std::vector<ConsolidationRun::SetKey> ConsolidationRun::FlaggedSets(Choice isWanted) const {
    std::vector<SetKey> flagged;
    for (int s = 1; s < Household.SetLineCount(); ++s) {
        if ((Household.SetLineFlags(s) & SetLineFlag::Reconsolidate) == 0) continue;
        const SetLineRecord& record = Household.SetLine(s);
        // A set can cover several set lines, but only its main one, whose line equals the set
        // type, stands for it. Sets of other profiles stay flagged until their profile is the
        // current one.
        const bool main = record.Line != 0 && record.Line == record.SetType;
        if (main && record.Profile == Household.CurrentProfile && isWanted(record.SetType) &&
            std::ranges::find(failed_, record.Dsi) == failed_.end()) {
            flagged.push_back({record.SetType, record.Dsi});
        }
    }
    // Type and number settle ties within a turn, so the order doesn't depend on where the set
    // lines stand.
    std::ranges::sort(flagged, {}, [](SetKey key) {
        return std::tuple(Turn(key.SetType), key.SetType, key.Dsi);
    });
    return flagged;
}

void ConsolidationRun::Reconsolidate(SetKey key) {
    const int setLine = Household.FindSetLine(key.SetType, key.Dsi);
    // The set may have gone since the list was drawn up.
    if (setLine == 0) return;
    const std::string title = Household.GetSetLineText(setLine, key.SetType, EntryTexts::First);
    try {
        loaded_.Open(key.SetType, key.Dsi);
        Consolidate(loaded_, !title.empty());
    } catch (const RuntimeError& error) {
        ReportConsolidationError(key, error);
    }
}

// --- Notices ----------------------------------------------------------------------------------

void ConsolidationRun::Notice(const std::string& text, const std::string& title) {
    const PlannerNotice notice{text, title};
    // A set that runs in several rounds gives the same notice each time; one is enough.
    if (std::ranges::find(notices_, notice) == notices_.end()) notices_.push_back(notice);
}

bool ConsolidationRun::ShowNotices(bool again) {
    bool shown = false;
    std::vector<PlannerNotice> notices;
    notices.swap(notices_);
    for (const PlannerNotice& notice : notices) {
        // Told belongs to the plan and outlasts the run. The text is entered there even when the
        // notice is shown regardless, so a later call without "again" stays silent about it.
        const bool isNew = Household.Told.insert(notice.Text).second;
        if (!isNew && !again) continue;
        Household.Station().Planner().Show(notice.Text, notice.Title, Icon::Warning);
        shown = true;
    }
    return shown;
}

// --- After an edit ----------------------------------------------------------------------------

void ConsolidateEditedSet(LoadedSet& set, const std::string& title) {
    Plan& plan = set.Owner();
    plan.SetComputedYears(0);
    std::optional<ScenarioEvents> before;  // their years stand among the tax data
    if (set.SetType() == Line::TaxFilingStatus) {
        DerivePlanInputs(plan);
        // Has to be taken before ConsolidateSet stores the edited tax data; afterwards the old
        // years could no longer be compared with the new ones.
        before.emplace(plan, plan.FirstPlanYear());
    }
    ConsolidationRun run(plan);
    run.ConsolidateSet(set, title);
    if (before) {
        DerivePlanInputs(plan);
        FollowEvents(plan, *before, {plan, plan.FirstPlanYear()});
    }
    // Consolidating has just cleared the flag of the edited set, so ReconsolidateFlagged would
    // find no reason to flag the others of its type.
    if (SharesItsLimit(set.SetType())) plan.FlagSetsForReconsolidation(set.SetType());
    run.ReconsolidateSets();
    if (plan.CurrentProfile == plan.ActiveProfile) {
        ReferringEntries references(plan);
        run.FollowReferences(references);
    }
    constexpr bool kAgain = true;  // the planner has the set before him
    set.HadNotices = run.ShowNotices(kAgain);
    // The rounds above work on a copy of their own and may have stored new values for this very
    // set, so it is loaded again.
    set.Open(set.SetType(), set.Dsi);
}

}  // namespace zintra
