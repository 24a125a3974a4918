/*
 * Computes the yearly amounts to show for a line or a single set line, leaving out life and
 * disability policies once they have ended. Both functions rely on HasCoverageEnded; other lines
 * keep the plan's own value.
 */
#include "reports/coverage.h"

#include "consolidation/insurance.h"
#include "core/characteristics.h"
#include "core/line.h"

namespace zintra {

namespace {

// Policies that end with a person. Their yearly amounts go on after the death, since the death
// benefit is read from them.
constexpr bool IsCoverage(int line) {
    return line == Line::LifeInsurance || line == Line::DisabilityInsurance;
}

// A life policy ends with the death of the insured person named in its characteristics, who need
// not be the owner. A disability policy ends with its owner.
bool HasCoverageEnded(const Plan& plan, int line, int setLine, int yearIndex) {
    if (!IsCoverage(line)) return false;
    const int dsi = plan.SetLine(setLine).Dsi;
    if (line != Line::LifeInsurance) return IsDead(plan, OwnerOf(plan, dsi), yearIndex);
    const int codes = plan.FindSetLine(Line::InsuranceCharacteristics, dsi);
    return yearIndex >=
           DeathOfInsured(plan, plan.GetSetLineValue(codes, CharacteristicsField::InsuredPerson));
}

}  // namespace

double ShownSetValue(const Plan& plan, int line, int setLine, int yearIndex) {
    return HasCoverageEnded(plan, line, setLine, yearIndex)
               ? 0
               : plan.GetSetLineValue(setLine, yearIndex);
}

// Takes the ended policies off the line's total: 500,000 with an ended policy of 200,000 shows
// 300,000.
double ShownLineValue(const Plan& plan, int line, int yearIndex) {
    double value = plan.GetLineValue(line, yearIndex);
    if (!IsCoverage(line)) return value;
    for (const int policy : plan.SetLinesOf(line)) {
        if (HasCoverageEnded(plan, line, policy, yearIndex)) {
            value -= plan.GetSetLineValue(policy, yearIndex);
        }
    }
    return value;
}

}  // namespace zintra
