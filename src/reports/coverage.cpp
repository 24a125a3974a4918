#include "reports/coverage.h"

#include "consolidation/insurance.h"

namespace zintra {

bool HasCoverageEnded(const Plan& plan, int line, int setLine, int yearIndex) {
    if (!IsCoverage(line)) return false;
    const int dsi = plan.SetLine(setLine).Dsi;
    if (line != Line::LifeInsurance) return IsDead(plan, OwnerOf(plan, dsi), yearIndex);
    constexpr int kInsured = 1;  // year index of the code
    const int codes = plan.FindSetLine(Line::InsuranceCharacteristics, dsi);
    return yearIndex >= DeathOfInsured(plan, plan.GetSetLineValue(codes, kInsured));
}

}  // namespace zintra
