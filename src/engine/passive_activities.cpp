#include "engine/passive_activities.h"

namespace zintra {

PassiveActivities::PassiveActivities(ProjectionRun& run) : run_(run) {}

void PassiveActivities::GatherPassiveActivityChanges() {
    totals_ = {};
}
void PassiveActivities::AllocatePassiveLossAllowance() {
    run_.SumLine(Line::PassiveLossCarryover);
    run_.SumLine(Line::PassiveLossCarryoverAmt);
}

}  // namespace zintra
