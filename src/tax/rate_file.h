// Files of tax schedules: the three that ship with the program, and planners' own.
//
// A shipped file begins with an index: the position of each tax type's table. A planner's own
// file is one such table. All numbers are little-endian.
#pragma once

#include <string_view>
#include <vector>

#include "core/tables/brackets.h"

namespace zintra {

namespace RateFile {
inline constexpr int Magic = -30584;
inline constexpr int TitleLength = 50;
inline constexpr double Unlimited = 1e15;  // upper limit of the highest bracket
// How an indexed limit is rounded to a multiple of the step; any other value: to the nearest.
inline constexpr int RoundUp = 1;
inline constexpr int RoundDown = 2;
}  // namespace RateFile

struct RateSchedule {
    int LastYear = 0;  // the last schedule of a table also serves all later years
    // The limits stand as they are up to BaseYear + Lag, then prices raise them. The highest
    // TopBrackets follow prices from a base year of their own.
    int BaseYear = 0;
    int Lag = 0;
    double Step = 1;
    int Rounding = 0;
    int SecondBaseYear = 0;
    int TopBrackets = 0;
    std::vector<std::vector<BracketRecord>> Columns;

    const std::vector<BracketRecord>& Column(int column) const;  // counted from 1
};

struct RateTable {
    int TaxType = 0;
    std::vector<RateSchedule> Schedules;  // by rising year

    const RateSchedule& ForYear(int year) const;
};

// An exemption that high incomes lose: a quarter of the income above the limit.
std::vector<BracketRecord> MinimumTaxExemptionBrackets(double exemption, double phaseOutFrom);

// Both raise BadFileContent with the reason in words.
RateTable ReadShippedRateTable(std::string_view file, int taxType);
RateTable ReadOwnRateTable(std::string_view file, int taxType);

}  // namespace zintra
