// Pensions for work without Social Security tax: by law they lower the benefits beside them.
#pragma once

#include <optional>
#include <vector>

#include "engine/slips/entered_set.h"

namespace zintra {

// Who has other pay, too, can draw a pension for that.
bool HasExemptWorkAlone(const Plan& plan, Person person);
std::vector<EnteredSet> EnteredBenefitSetsOf(const Plan& plan, Person person);

inline constexpr double kMostOffOwnBenefit = 12 * 885.0 / 2;  // in 2017

struct BenefitLeft {
    int Year;  // index of the first one with a benefit and the pension
    double Amount;
};
// What is left of the benefits that are estimated in a scenario.
std::optional<BenefitLeft> BenefitBesidePension(const Plan& estimated, Person person, int first);

}  // namespace zintra
