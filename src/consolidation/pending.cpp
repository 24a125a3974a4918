// Classes whose routines are still to come: their sets keep what they held.
#include "consolidation/plan_limits.h"
#include "consolidation/retirement_plan.h"

namespace zintra {

namespace {

[[noreturn]] void NotAvailable(const char* sets) {
    throw RuntimeError(ErrorNumber::InvalidCall,
                       std::string("The consolidation of ") + sets + " is not available yet");
}

}  // namespace

void ConsolidateAnnuity(SetWork&) {
    NotAvailable("annuities");
}

void ConsolidateCompanyPlan(SetWork&) {
    NotAvailable("company retirement plans");
}

void ConsolidateOtherRetirementPlan(SetWork&) {
    NotAvailable("other retirement plans");
}

void ConsolidateDeferredAccount(SetWork&) {
    NotAvailable("deferred savings accounts");
}

std::vector<PlanYearLimits> ComputePlanYearLimits(const SetWork&, int) {
    NotAvailable("Keogh plans");
}

}  // namespace zintra
