// What a single entry says about the amount of its row.
#pragma once

#include <string>
#include <string_view>

#include "platform/number.h"

namespace zintra {

// An amount by itself: neither growth nor made from another value of the plan. "$" may stand
// before it.
inline bool IsOwnAmount(std::string_view entry) {
    return !entry.empty() && entry.find_first_of("%@<>?#\\") == entry.npos;
}

// Builds on the row above it: growth, or a link to that row.
inline bool StartsFromRowAbove(std::string_view entry) {
    return entry.find_first_of("%@<>") != entry.npos;
}

// A share of another value, which changes with it from year to year: "?76*0.06". A growth rate
// isn't, nor a part of the line's own amounts.
inline bool FollowsOtherValues(std::string_view entry, int line) {
    const std::size_t reference = entry.find_first_of("?#");
    return !entry.starts_with('%') && reference != entry.npos &&
           !entry.substr(reference + 1).starts_with(std::to_string(line) + ":");
}

// Of a scenario: a part of what the base plan has there, whatever becomes of that. "?173:*0.8" is
// 80 % of the living costs of each year.
inline std::string PartOfBasePlan(int line, double part) {
    return "?" + std::to_string(line) + ":*" + DecimalText(RoundHalfUp(1000 * part) / 1000);
}

}  // namespace zintra
