// Partnership units (class 8): their income less their deductions is taxed, whatever is received in
// cash. Who holds units takes no part in the business, unless the planner says so.
#include "consolidation/partnership_units.h"

#include <algorithm>

#include "consolidation/set_values.h"
#include "platform/number.h"

namespace zintra {

namespace {

enum Item { Units = 0, Deductions = 4, Income = 6 };
enum Result {
    NetIncome = 8,
    PassiveLoss = 14,  // brought into the plan, by regular and by minimum tax
    PassiveLossAmt = 15
};

}  // namespace

double DeductionOfUnits(std::span<const double> units, std::span<const double> schedule,
                        int calendarYear, int lastYearIndex) {
    const int held = RoundToInt(calendarYear - units[1]) + 1;
    if (held <= 0 || schedule.empty()) return 0;
    return schedule[static_cast<std::size_t>(std::min(held, lastYearIndex))] * units[0];
}

void ConsolidatePartnershipUnits(SetWork& work) {
    double& activity = work.Characteristic(CharacteristicsField::ActivityKind);
    if (activity <= 0) activity = ActivityKind::Passive;
    if (activity > ActivityKind::Investment) {
        work.Result(PassiveLoss, 0) = work.Result(PassiveLossAmt, 0) = work.Item(Income, 0);
        work.KeepLine(PassiveLoss);
        work.KeepLine(PassiveLossAmt);
    }
    for (int year = 1; year <= work.PlanYears(); ++year) {
        work.Result(NetIncome, year) =
            work.Item(Income, year) -
            DeductionOfUnits(work.Set.ItemValues.Row(Units), work.Set.ItemValues.Row(Deductions),
                             work.Household.CalendarYear(year), work.LastYear());
    }
}

}  // namespace zintra
