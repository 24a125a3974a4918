// Whose a data set is, by the code that its characteristics begin with:
//   1, 5 spouse   2, 9 joint              6 client's trust   0 the plan's default owner
//   4, 8 client   3, 10 community property  7 spouse's trust
// Of two owners 2 and 3 name the client as the one with the income, 9 and 10 the spouse.
#pragma once

#include "core/plan.h"

namespace zintra {

namespace OwnerCode {
inline constexpr int Spouse = 1;
inline constexpr int Client = 8;
}  // namespace OwnerCode

// The code as entered, or that of the plan; 0 only when the plan has no default.
int EffectiveOwnerCode(Plan& plan, double entered);
constexpr bool IsSpousesCode(int code) {
    return code == 1 || code == 5 || code == 7 || code == 9 || code == 10;
}

}  // namespace zintra
