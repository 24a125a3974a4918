// Results on demand: computes the open plan when it has changed or isn't computed far enough, and
// switches between the base plan and the what-if profiles.
#pragma once

#include "core/plan.h"
#include "engine/computation_results.h"

namespace zintra {

class Computation {
  public:
    explicit Computation(Plan& plan) : plan_(plan) {}

    // The results are out of date. Every change of the plan has to say so.
    bool RecalcNeeded = true;

    // Brings the results of the active profile up to date. A run-time error is reported to the
    // planner and in the plan log; the results are then marked incomplete.
    void Recalculate();

    // Makes a profile the active one and computes it. False, after a message, when a profile needs
    // a spouse whom the plan hasn't.
    bool SelectAlternative(int profile);

    const ComputationResults& Results() const { return results_; }
    ComputationResults& Results() { return results_; }  // for the analyses that add their tables

  private:
    Plan& plan_;
    ComputationResults results_;
};

}  // namespace zintra
