// What an answer counts on after a death or a disability. Planners enter the life of two people at
// work, and hardly ever what changes then; the pages therefore name the amounts.
#pragma once

#include "analysis/needs/figures.h"
#include "core/plan.h"

namespace zintra {

// Of the scenario's event. After a retirement or a disability one of a couple dies, too.
void DescribeLifeAfterEvent(const Plan& plan, int years, NeedsTable& table);

}  // namespace zintra
