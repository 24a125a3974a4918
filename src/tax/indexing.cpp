/*
 * Carries an amount from one year to another by the ratio of their index factors, then rounds it
 * to a step.
 */
#include "tax/indexing.h"

#include <cmath>

#include "platform/number.h"

namespace zintra {

double InflateAmount(const Plan& plan, IndexSeries series, double amount, int fromYear, int toYear,
                     double step, Rounding rounding) {
    if (toYear < fromYear || !plan.Index.Holds(series, fromYear) ||
        !plan.Index.Holds(series, toYear)) {
        return amount;
    }
    const double value = amount * plan.Index.Factor(series, plan.CurrentCase, toYear) /
                         plan.Index.Factor(series, plan.CurrentCase, fromYear);
    switch (rounding) {
        case Rounding::Nearest:
            return RoundToMultiple(value, step);
        case Rounding::Down:
            // With a step of 50, 2480 becomes 2450 here but 2500 under Nearest.
            return step * std::floor(value / step);
        default:
            return value;
    }
}

}  // namespace zintra
