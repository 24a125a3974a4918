#include "engine/recalc.h"

#include <algorithm>

#include "consolidation/consolidation.h"
#include "consolidation/self_employed_earnings.h"
#include "core/names.h"
#include "core/station/silence.h"
#include "core/station/station.h"
#include "engine/profile_switch.h"
#include "engine/projection.h"
#include "entry/derivation.h"
#include "entry/evaluation.h"
#include "entry/reevaluation.h"
#include "platform/number.h"
#include "platform/text.h"
#include "tax/rate_tables.h"

namespace zintra {

namespace {

// What lowers the benefits drawn beside it though Social Security doesn't count it; a loss raises
// these.
YearlyAmounts OtherEarnings(const Plan& plan, Person person) {
    YearlyAmounts earned(static_cast<std::size_t>(plan.LastYearIndex() + 1));
    for (int year = 1; year <= plan.PlanYears(); ++year) {
        earned[static_cast<std::size_t>(year)] = plan.GetLineValue(ExemptWagesLine(person), year) +
                                                 SmallerOf(BusinessResult(plan, person, year), 0);
    }
    return earned;
}

// Reports are made anew from new results.
void DeleteReportFiles(Station& station) {
    if (station.Disk.IsMuted) return;  // the planner's own results are as they were
    for (const char* pattern : {"RPT*.tmp", "RPT*.xls"}) {
        station.Disk.DeleteMatching(station.Disk.RunDirectory(), station.StationPrefix + pattern);
    }
}

}  // namespace

SocialSecurityResults ComputeBenefits(const Plan& plan, bool hasSpouse) {
    const auto ofBoth = [&](YearlyAmounts (*earnings)(const Plan&, Person)) {
        return std::array{earnings(plan, Person::Client), earnings(plan, Person::Spouse)};
    };
    return ComputeSocialSecurity(plan, hasSpouse, ofBoth(TaxedEarnings), ofBoth(OtherEarnings));
}

// --- Recalculation ------------------------------------------------------------------------------

// A what-if profile ends with the last death.
int Computation::Horizon(bool hasSpouse) const {
    int lastDeath = DeathOf(plan_, Person::Client);
    if (hasSpouse) lastDeath = std::max(lastDeath, DeathOf(plan_, Person::Spouse));
    return std::min(lastDeath - 1, plan_.PlanYears());
}

Computation::Basis Computation::PresentBasis() const {
    const Station& station = plan_.Station();
    return {plan_.Edit(), station.Options.SetupNumbers, station.Options.SetupStrings,
            StateOfOwnRateFiles(plan_), station.Session.Death};
}

void Computation::Recalculate() {
    const DerivesValues derived(plan_);
    Messages& planner = plan_.Station().Planner();
    DeleteReportFiles(plan_.Station());
    DerivePlanInputs(plan_);
    const bool hasSpouse = IsForTwo(plan_);
    const int horizon = Horizon(hasSpouse);
    const bool isCurrent = IsCurrent();
    const bool isComplete = results_.Complete && results_.Profile == plan_.CurrentProfile &&
                            results_.PlanCase == plan_.CurrentCase &&
                            plan_.ComputedYears() >= horizon;
    if (isCurrent && isComplete) return;

    planner.SetStatusText(0, "Recalculating...");
    if (!isCurrent) results_.Clear();
    computed_ = PresentBasis();
    RunComputations(horizon, hasSpouse, plan_.Station().Steps.RunPostComputeAnalyses);
    planner.SetStatusText(0, results_.Complete ? "Ready" : "Results incomplete");
    planner.SetStatusText(1, "");
}

bool Computation::RunSilently() {
    const Silence silence(plan_.Station());
    const DerivesValues derived(plan_);
    const bool hasSpouse = IsForTwo(plan_);
    RunComputations(Horizon(hasSpouse), hasSpouse, nullptr);
    return results_.Complete;
}

void Computation::RunComputations(int horizon, bool hasSpouse, const Analyses& analyses) {
    notes_.clear();
    results_.Begin(plan_.CurrentProfile, plan_.CurrentCase);
    computingYear_ = plan_.CalendarYear(0);
    try {
        ClearResults();
        ReferringEntries references(plan_);
        references.Clear();
        ConsolidationRun sets(plan_);
        sets.ReconsolidateAllSets();
        // In a scenario the insured pay may be one that refers to other values.
        if (sets.FollowReferences(references) && plan_.CurrentProfile != Profile::CommonData) {
            sets.ReconsolidateAllSets();
        }
        Project(horizon, hasSpouse);
        ProjectAgain(references, sets, horizon, hasSpouse);
        if (analyses) analyses(plan_, results_);
        if (!notes_.empty()) plan_.Station().Log.WriteDatedLogEntry(notes_);
        references.ReportProblems();
        sets.ShowNotices();
        results_.Complete = true;
    } catch (const RuntimeError& error) {
        ReportError(error);
    }
}

// What an entry refers to may come out of the projection, mostly of the year before: each further
// projection then has one more year right. All sets start from their entries again, but the entries
// keep what the last projection gave them.
void Computation::ProjectAgain(ReferringEntries& references, ConsolidationRun& sets, int horizon,
                               bool hasSpouse) {
    constexpr int kMoreThanYears = 5;  // for entries that refer to their own year
    for (int left = horizon + kMoreThanYears; sets.FollowReferences(references); --left) {
        sets.ReconsolidateAllSets();
        Project(horizon, hasSpouse, true);
        if (left > 0) continue;
        notes_ += "Entries that refer to results don't settle: their last values stay." + CrLf;
        return;
    }
}

void Computation::Project(int horizon, bool hasSpouse, bool again) {
    if (limit_ != nullptr) {
        if (limit_->IsOver()) throw RuntimeError(ErrorNumber::InvalidCall, "This takes too long");
        limit_->Count();
    }
    const SocialSecurityResults benefits = ComputeBenefits(plan_, hasSpouse);
    plan_.Station().Planner().SetStatusText(0, "Recalculating...");  // after the sets' own state
    Projection projection(plan_, benefits, results_);
    try {
        projection.RunProjection(horizon, again);
        notes_ = projection.Notes();
    } catch (const RuntimeError&) {
        computingYear_ = projection.ComputingYear();
        throw;
    }
}

// Nothing of an earlier computation may enter this one, nor stand for years that it doesn't reach.
void Computation::ClearResults() {
    plan_.SetComputedYears(-1);
    for (int year = 0; year <= plan_.LastYearIndex(); ++year) {
        const std::span<double> row = plan_.YearRow(year);
        std::fill(row.begin() + InputLineCount, row.end(), 0.0);
    }
    for (const int line :
         {Line::BeginningCash, Line::CashBalance, Line::InvestmentInterestCarryoverE,
          Line::InvestmentInterestCarryoverA}) {
        plan_.InvalidateLineSum(line);
    }
}

void Computation::ReportError(const RuntimeError& error) const {
    ReportComputationError(plan_.Station(),
                           "Error in 34Strt: ", "year  " + std::to_string(computingYear_), error);
}

// --- Profiles -----------------------------------------------------------------------------------

bool Computation::SelectAlternative(int profile, bool withEvent) {
    Station& station = plan_.Station();
    if (IsAboutSpouse(profile) && !IsAboutSpouse(plan_.ActiveProfile) && !HasSpouse(plan_)) {
        const std::string message =
            "This alternative cannot be chosen unless the client has a spouse." + CrLf +
            "You can indicate the existence of a spouse by selecting Joint" + CrLf +
            "filing status under Planning / Tax Parameters.";
        station.Log.WriteLog(message, 2);
        station.Planner().ShowErrorMessage(message);
        return false;
    }

    const DerivesValues derived(plan_);
    // A scenario can have a part of amounts that follow the results of the base plan.
    const bool leavesBase =
        plan_.ActiveProfile == Profile::CommonData && profile != Profile::CommonData;
    if (leavesBase && !IsCurrent() && !ReferringEntries(plan_).IsEmpty()) {
        DerivePlanInputs(plan_);
        RunSilently();
    }
    if (plan_.ActiveProfile != profile) plan_.RemoveCommonCopies(plan_.ActiveProfile);
    plan_.ActiveProfile = plan_.CurrentProfile = profile;
    plan_.CopyCommonData(profile);
    station.States.BuildStateSets(plan_, -1);  // a profile may live in another state
    DerivePlanInputs(plan_);
    SetEventYears(plan_, withEvent ? profile : MinInt(profile, Profile::Retirement));
    if (profile != Profile::CommonData) {
        // Own entries go on from what the profile leaves of the year before: pay may have ended.
        ConsolidationRun(plan_).ReconsolidateAllSets();
        RestoreOwnEntries(plan_);
    }
    if (plan_.RecalcState != 1) plan_.RecalcState = 2;

    Forget();
    Recalculate();
    station.Planner().SetStatusText(2, ProfileName(profile));
    if (profile != Profile::CommonData && results_.Complete) {
        station.Planner().SetStatusText(0, "Reports");
        station.Planner().SetStatusText(1, "Ready");
    }
    return true;
}

}  // namespace zintra
