// What the writer and the reader of plan files share.
#pragma once

#include <cstdint>

namespace zintra::PlanFormat {

inline constexpr int Magic = -4965;
inline constexpr int ReservedBytes = 18;         // between the event years and the profile state
inline constexpr int FirstReportYear = 26;       // the report options from here on are years
inline constexpr int LargestNumber = INT16_MAX;  // of a DSI, and of the characters of a text

}  // namespace zintra::PlanFormat
