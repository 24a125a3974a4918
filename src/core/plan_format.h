// What the writer and the reader of plan files share.
#pragma once

#include <cstdint>

namespace zintra::PlanFormat {

inline constexpr int Magic = -4965;
inline constexpr float FirstSealedVersion = 6.01F;  // see core/plan_seal.h
inline constexpr int ReservedBytes = 18;            // between the event years and the profile state
inline constexpr int LargestNumber = INT16_MAX;     // of a DSI, and of the characters of a text
inline constexpr long LargestFile = 1L << 30;       // far larger than any plan

}  // namespace zintra::PlanFormat
