#include "consolidation/gift_exclusion.h"

#include <cmath>

namespace zintra {

double AnnualGiftExclusion(const Plan& plan, int calendarYear) {
    constexpr IndexSeries kSeries = IndexSeries::From1997;
    constexpr double kExclusion = 10000;
    constexpr double kStep = 1000;
    if (calendarYear < 2002 || !plan.Index.Holds(kSeries, calendarYear - 1)) return kExclusion;
    const double growth = plan.Index.Factor(kSeries, plan.CurrentCase, calendarYear - 1);
    return std::floor(kExclusion * growth / kStep) * kStep;
}

}  // namespace zintra
