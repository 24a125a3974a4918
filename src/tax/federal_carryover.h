// What the federal tax of one year leaves for the next, beside the carryovers that have lines.
#pragma once

#include <array>

#include "core/plan.h"

namespace zintra {

// Business credits that wait for other years.
struct BusinessCreditCarryover {
    double Investment = 0;
    double General = 0;
    // Room that the limit left in the years before, the latest first. Credits can be carried back
    // to it.
    std::array<double, 3> UnusedLimit{};
};

// By the share of income that they may reach: 50, 30 and 20 percent.
using CharityGroups = std::array<double, 3>;
// Gifts to charity that were too much for the income of their year, the latest year first: five
// more years can deduct them.
using GiftCarryover = std::array<CharityGroups, 5>;

struct FederalCarryover {
    FederalCarryover() = default;
    // What the planner has entered as carried into the plan.
    explicit FederalCarryover(Plan& plan);

    BusinessCreditCarryover BusinessCredits;
    // Minimum tax of the year that later years give back; negative where timing differences have
    // turned around.
    double MinimumTaxCredit = 0;
};

}  // namespace zintra
