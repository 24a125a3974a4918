#include "entry/owners.h"

#include "entry/derivation.h"
#include "platform/number.h"

namespace zintra {

int EffectiveOwnerCode(Plan& plan, double entered) {
    const int code = RoundToInt16(entered);
    if (code != 0) return code;
    return RoundToInt16(plan.GetLineValue(Line::MiscPlanningInfo, PlanningField::DefaultOwner));
}

}  // namespace zintra
