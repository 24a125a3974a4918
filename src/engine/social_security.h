// Social Security benefits of the household for every year of the plan.
#pragma once

#include <array>
#include <vector>

#include "core/plan.h"
#include "platform/table.h"
#include "tax/set_lines.h"

namespace zintra {

// By year index, 0 to the plan's last.
using YearlyAmounts = std::vector<double>;

struct SocialSecurityResults {
    // Benefits of each person and of the household with its children, after the earnings test and
    // the family limits. They are 0 without Social Security data.
    std::array<YearlyAmounts, PersonCount> Benefits;
    YearlyAmounts Household;
    // The wage base of years that no table gives, 0 for the others.
    YearlyAmounts WageBase;

    // The tables "pia" and "pay" by column and row, for reports and the capital needs analysis.
    Grid<double> Record;
    Grid<double> Pay;
};

// Reads birth years, benefit ages and past earnings from the plan, and the events of the active
// profile from its EventYears. `earned` is the income of each person that is subject to Social
// Security tax. Without `hasSpouse` only the client's benefits are computed.
SocialSecurityResults ComputeSocialSecurity(Plan& plan, bool hasSpouse,
                                            const std::array<YearlyAmounts, PersonCount>& earned);

}  // namespace zintra
