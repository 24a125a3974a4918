// Number rules that every computation shares.
#pragma once

#include <cmath>
#include <string>
#include <string_view>

namespace zintra {

inline double LargerOf(double a, double b) {
    return a > b ? a : b;
}
inline double SmallerOf(double a, double b) {
    return a > b ? b : a;
}
inline double NotNegative(double x) {
    return x > 0 ? x : 0.0;
}
inline int MaxInt(int a, int b) {
    return a > b ? a : b;
}
inline int MinInt(int a, int b) {
    return a > b ? b : a;
}

// a / b held to 0..1; 0 when either isn't positive.
inline double CappedRatio(double a, double b) {
    if (a <= 0 || b <= 0) return 0;
    return a > b ? 1 : a / b;
}

// Rounds to whole amounts, halves up (also below 0: -2.5 gives -2).
inline double RoundHalfUp(double x) {
    return std::floor(x + 0.5);
}
// To a multiple of the step, halves up.
inline double RoundToMultiple(double value, double step) {
    return step * std::floor((value + step / 2) / step);
}

// Rounds to a whole number, halves to the even one: how a value becomes a code,
// a count or a year. Raises Overflow outside the range of a 32-bit number.
int RoundToInt(double x);
int RoundToInt16(double x);  // the same within -32768 to 32767, the range of most codes in files

// The number at the start of a text, as a planner would read it: blanks, tabs and line
// feeds are skipped, what follows the number is ignored, no number gives 0. It never fails,
// whatever was typed or damaged: a number that no Double holds is the largest one.
double LeadingNumber(std::string_view text);
// The same as a whole number, halves to the even one, and at most the largest.
int LeadingWhole(std::string_view text);

// Shortest decimal text with a point, whatever the locale, with at most fifteen significant
// digits: "0.3", "-1500", "1E+20"; 0 gives "0".
std::string DecimalText(double x);
// At most seven significant digits; "" for 0.
std::string NumberText(double x);
// With as many places behind the point: "62.40".
std::string FixedText(double x, int places);
// A whole amount with commas between its thousands, rounded as RoundHalfUp: "-1,234,567".
std::string GroupedText(double x);

}  // namespace zintra
