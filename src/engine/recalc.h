// Results on demand: computes the open plan when it has changed or isn't computed far enough, and
// switches between the base plan and the what-if profiles.
//
// A computation starts from what the planner entered alone. The same entries therefore give the
// same figures, whatever was computed before.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/plan.h"
#include "core/station/session_choices.h"
#include "core/station/setup.h"
#include "core/station/station.h"
#include "engine/computation_results.h"
#include "engine/social_security.h"
#include "platform/time_limit.h"

namespace zintra {

class ConsolidationRun;
class ReferringEntries;

// From what the two earn in the current profile.
SocialSecurityResults ComputeBenefits(const Plan& plan, bool hasSpouse);

class Computation {
  public:
    // What begins once the time is over ends as after an error.
    explicit Computation(Plan& plan, TimeLimit* limit = nullptr) : plan_(plan), limit_(limit) {}

    // Whether the plan, the settings and the planner's rate files are still those that the results
    // were computed from.
    bool IsCurrent() const { return computed_ == PresentBasis(); }
    void Forget() { computed_.reset(); }  // the next call of Recalculate computes in any case

    // Brings the results of the active profile up to date. A run-time error is reported to the
    // planner and in the plan log; the results are then marked incomplete.
    void Recalculate();

    // Computes a copy of the plan, after values of its set lines were changed in place of entries.
    // Nobody is told, and no analyses follow. False after an error.
    bool RunSilently();

    // Makes a profile the active one and computes it. False, after a message, when the profile is
    // about a spouse whom the plan hasn't. Without its event, people retire and grow old in a
    // profile of a death or disability too.
    bool SelectAlternative(int profile, bool withEvent = true);

    const ComputationResults& Results() const { return results_; }
    ComputationResults& Results() { return results_; }  // for the analyses that add their tables

  private:
    struct Basis {
        std::uint64_t Edit;
        decltype(Setup::SetupNumbers) Numbers;
        decltype(Setup::SetupStrings) Strings;
        std::string RateFiles;
        std::optional<ProjectedDeath> Death;  // the estates among the results follow it
        bool operator==(const Basis&) const = default;
    };
    Basis PresentBasis() const;
    int Horizon(bool hasSpouse) const;
    using Analyses = decltype(Hooks::RunPostComputeAnalyses);
    void RunComputations(int horizon, bool hasSpouse, const Analyses& analyses);
    void Project(int horizon, bool hasSpouse, bool again = false);
    void ProjectAgain(ReferringEntries& references, ConsolidationRun& sets, int horizon,
                      bool hasSpouse);
    void ReportError(const RuntimeError& error) const;
    void ClearResults();

    Plan& plan_;
    TimeLimit* limit_;
    ComputationResults results_;
    std::optional<Basis> computed_;
    int computingYear_ = 0;
    std::string notes_;  // of the last projection, for the plan log
};

}  // namespace zintra
