// The passive activities of a projection year by data set (lines 277 and 278): what the limit on
// passive losses needs to know of them, and how the losses held back are spread over them.
#pragma once

#include <array>
#include <vector>

#include "engine/projection_run.h"
#include "tax/passive_activity.h"

namespace zintra {

class PassiveActivities {
  public:
    explicit PassiveActivities(ProjectionRun& run);

    // Once a year, before its taxes.
    void GatherPassiveActivityChanges();
    // In every run of the year, after the adjusted gross income.
    void AllocatePassiveLossAllowance();

    const PassiveActivityTotals& Totals() const { return totals_; }

  private:
    ProjectionRun& run_;
    PassiveActivityTotals totals_;
};

}  // namespace zintra
