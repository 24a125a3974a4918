// What insurance still covers in a what-if scenario.
#pragma once

#include "core/line.h"
#include "core/plan.h"

namespace zintra {

// Lines of policies that end with a person. Their yearly amounts go on after the death, since the
// death benefit is read from them.
constexpr bool IsCoverage(int line) {
    return line == Line::LifeInsurance || line == Line::DisabilityInsurance;
}
// Whether a set line of such a line covers nobody any more; of any other line, never.
bool HasCoverageEnded(const Plan& plan, int line, int setLine, int yearIndex);

}  // namespace zintra
