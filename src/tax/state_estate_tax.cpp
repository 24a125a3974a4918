/*
 * Looks up how the household's state taxes estates in a year of death. The plan gives the state,
 * and the table of that year's law gives the amounts.
 */
#include "tax/state_estate_tax.h"

#include <algorithm>

#include "core/plan.h"
#include "core/tables/jurisdictions.h"
#include "core/tables/year_tables.h"

namespace zintra {

std::optional<StateEstateTax> StateEstateTaxOf(const Plan& plan, int year) {
    // The clamped index only chooses the year whose state counts; the law below is still that of
    // the year asked for. A death after the plan's end thus takes the state of the last plan year.
    const int yearIndex = std::clamp(year - plan.CalendarYear(0), 1, plan.PlanYears());
    const double code = plan.GetLineValue(Line::StateTaxCode, yearIndex);
    const Jurisdiction* state = FindJurisdiction(code);
    if (state == nullptr || IsNonresident(code)) return std::nullopt;
    const LawTable law = LawOf(plan, "state-estate-tax", year);
    for (std::size_t row = 0; row < law.Rows(); ++row) {
        if (law.Cell(row, "state") != state->FirstCode) continue;
        const double free = law.Cell(row, "as_federal") == 1
                                ? LawOf(plan, "estate-exemptions", year).Amount("exemption")
                                : law.Cell(row, "free") + law.Cell(row, "free_with_prices");
        // LostAt is entered as a percentage of the free amount: 1,000,000 free and 105 give
        // 1,050,000.
        return StateEstateTax{free, free * law.Cell(row, "lost_at") / 100,
                              law.Cell(row, "from_heirs")};
    }
    return std::nullopt;
}

}  // namespace zintra
