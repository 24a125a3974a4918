#include "core/retirement_terms.h"

namespace zintra {

int FindRetirementPlan(const Plan& plan, int dsi) {
    for (const int setType : {Line::Ira, Line::KeoghPlans, Line::CompanyRetirementPlan,
                              Line::OtherRetirementPlan, Line::Annuities}) {
        const int setLine = plan.FindSetLine(setType, dsi);
        if (setLine != 0) return setLine;
    }
    return 0;
}

}  // namespace zintra
