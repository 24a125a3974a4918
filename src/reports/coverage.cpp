#include "reports/coverage.h"

#include "consolidation/insurance.h"
#include "core/characteristics.h"

namespace zintra {

bool HasCoverageEnded(const Plan& plan, int line, int setLine, int yearIndex) {
    if (!IsCoverage(line)) return false;
    const int dsi = plan.SetLine(setLine).Dsi;
    if (line != Line::LifeInsurance) return IsDead(plan, OwnerOf(plan, dsi), yearIndex);
    const int codes = plan.FindSetLine(Line::InsuranceCharacteristics, dsi);
    return yearIndex >=
           DeathOfInsured(plan, plan.GetSetLineValue(codes, CharacteristicsField::InsuredPerson));
}

}  // namespace zintra
