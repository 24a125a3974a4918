#include "engine/recalc.h"

#include "consolidation/consolidation.h"
#include "engine/projection.h"
#include "entry/derivation.h"

namespace zintra {

void Computation::Recalculate() {
    if (!RecalcNeeded) return;
    DerivePlanInputs(plan_);
    ConsolidationRun(plan_).ReconsolidateAllSets();
    const SocialSecurityResults benefits = ComputeSocialSecurity(plan_, true, {});
    Projection(plan_, benefits, results_).RunProjection(plan_.PlanYears());
    RecalcNeeded = false;
}

bool Computation::SelectAlternative(int profile) {
    if (profile != Profile::CommonData) plan_.CopyCommonData(profile);
    plan_.CurrentProfile = plan_.ActiveProfile = profile;
    RecalcNeeded = true;
    Recalculate();
    return true;
}

}  // namespace zintra
