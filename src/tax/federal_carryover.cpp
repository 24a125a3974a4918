#include "tax/federal_carryover.h"

namespace zintra {

FederalCarryover::FederalCarryover(Plan& plan) {
    const auto entered = [&plan](int entry) {
        return plan.GetLineValue(Line::TaxCarryoversIn, entry);
    };
    // For later plans the first entry is a housing credit.
    if (plan.FirstPlanYear() <= 1990) BusinessCredits.Investment = entered(0);
    BusinessCredits.General = entered(4);
    BusinessCredits.UnusedLimit = {entered(5), entered(6), entered(7)};
}

}  // namespace zintra
