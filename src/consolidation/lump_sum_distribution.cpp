// Lump sums from retirement plans that the plan of the household doesn't hold (consolidation
// class 15). All is entered; the capital gain part can follow from the years of participation.
#include "consolidation/plan_payout.h"
#include "consolidation/set_values.h"
#include "platform/number.h"

namespace zintra {

void ConsolidateLumpSumDistribution(SetWork& work) {
    const FilledEntries entered = AllEntries(work, PlanItem::Terms);
    const Person receiver =
        work.Set.SetType() == Line::SpouseLumpSum ? Person::Spouse : Person::Client;
    double& year = work.Item(PlanItem::Terms, LumpSumField::Year);
    if (work.WhatIf() && !entered[LumpSumField::Year]) {
        year = work.Household.CalendarYear(work.EarningsEnd(receiver));
    }
    double& gain = work.Item(PlanItem::Terms, LumpSumField::CapitalGain);
    if (!entered[LumpSumField::CapitalGain]) gain = 0;  // computed the last time

    const int yearIndex = RoundToInt(year) - work.Household.FirstPlanYear() + 1;
    if (yearIndex < 1 || yearIndex > work.PlanYears()) return;
    LumpSum lumpSum{};
    for (int field = 1; field < LumpSumField::Count; ++field) {
        lumpSum[static_cast<std::size_t>(field)] = work.Item(PlanItem::Terms, field);
    }
    BookLumpSum(work, yearIndex, lumpSum);
    gain = lumpSum[LumpSumField::CapitalGain];  // read by the tax on lump sums
}

}  // namespace zintra
