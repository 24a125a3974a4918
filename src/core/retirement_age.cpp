#include "core/retirement_age.h"

#include "platform/number.h"

namespace zintra {

// Two months more for each year of birth, twice over five years.
double NormalRetirementAge(int birthYear) {
    constexpr int kLastBornFor65 = 1937;
    constexpr int kLastBornFor66 = 1954;
    const auto later = [birthYear](int lastBorn) {
        return SmallerOf(1, NotNegative(birthYear - lastBorn) / 6);
    };
    return 65 + later(kLastBornFor65) + later(kLastBornFor66);
}

}  // namespace zintra
