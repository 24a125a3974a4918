#include "reports/scripts/letter_value.h"

#include "platform/number.h"
#include "reports/scripts/script_value.h"

namespace zintra {

std::string AmountInLetter(double amount) {
    const double whole = RoundHalfUp(amount);
    return whole == 0 ? "" : FormatValue(whole, "$#,##0;-$#,##0");
}

}  // namespace zintra
