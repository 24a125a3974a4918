#include "consolidation/gift_exclusion.h"

#include "core/tables/year_tables.h"

namespace zintra {

double AnnualGiftExclusion(const Plan& plan, int calendarYear) {
    return LawOf(plan, "gifts", calendarYear).Amount("yearly_exclusion");
}

}  // namespace zintra
