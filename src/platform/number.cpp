/*
 * Reads numbers from typed text, rounds doubles to whole numbers and writes numbers as text.
 * LeadingNumber removes blanks and a plus sign, then Converted parses what is left and gives 0 or
 * a limit where it could fail. Rounding raises Overflow instead, so LeadingWhole clamps before it
 * rounds. No state is kept between calls.
 */
#include "platform/number.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "platform/error.h"
#include "platform/text.h"

namespace zintra {

namespace {

bool IsSkipped(char c) {
    return c == ' ' || c == '\t' || c == '\n';
}

// Whether a number begins here: the conversion below would also take "inf" and "nan".
bool BeginsNumber(std::string_view text) {
    // A minus sign and then a point may stand before the first digit: "-.5" counts, "-" and "-inf"
    // don't.
    if (text.starts_with('-')) text.remove_prefix(1);
    if (text.starts_with('.')) text.remove_prefix(1);
    return !text.empty() && IsDigit(text.front());
}

double Converted(std::string_view text) {
    if (!BeginsNumber(text)) return 0;
    double value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    // A number out of range leaves value at 0, so the sign of the exponent tells which end was
    // passed: "1e-999" gives 0, "1e999" the largest Double and "-1e999" the lowest.
    if (result.ec != std::errc::result_out_of_range) return value;
    const std::string_view number = text.substr(0, result.ptr - text.data());
    const bool tiny = number.find("e-") != number.npos || number.find("E-") != number.npos;
    if (tiny) return 0;
    return text.starts_with('-') ? std::numeric_limits<double>::lowest()
                                 : std::numeric_limits<double>::max();
}

int Rounded(double x, long lower, long upper) {
    const long whole = std::lrint(x);  // the default rounding mode takes halves to the even one
    // The rounded value is compared, not x: for 16 bits 32767.4 passes as 32767, while 32767.5
    // becomes 32768 and raises.
    if (whole < lower || whole > upper) {
        throw RuntimeError(ErrorNumber::Overflow, "Overflow: " + DecimalText(x) + " is outside " +
                                                      std::to_string(lower) + " to " +
                                                      std::to_string(upper));
    }
    return static_cast<int>(whole);
}

std::string Shortest(double x, int digits) {
    if (x == 0) return "0";
    char buffer[32];
    const auto result =
        std::to_chars(buffer, buffer + sizeof buffer, x, std::chars_format::general, digits);
    for (char* c = buffer; c != result.ptr; ++c) {
        if (*c == 'e') *c = 'E';
    }
    return std::string(buffer, result.ptr);
}

}  // namespace

int RoundToInt(double x) {
    return Rounded(x, INT32_MIN, INT32_MAX);
}
int RoundToInt16(double x) {
    return Rounded(x, INT16_MIN, INT16_MAX);
}

double LeadingNumber(std::string_view text) {
    while (!text.empty() && IsSkipped(text.front())) text.remove_prefix(1);
    if (text.empty()) return 0;
    // Blanks within a number are rare: only then is a copy without them needed.
    std::string packed;
    if (text.find_first_of(" \t\n") != text.npos) {
        for (const char c : text) {
            if (!IsSkipped(c)) packed += c;
        }
        text = packed;
    }
    // std::from_chars takes no plus sign. Once it is gone, "+-5" would read as -5, so that gives
    // 0.
    if (text.front() == '+') {
        text.remove_prefix(1);
        if (text.starts_with('-')) return 0;
    }
    return Converted(text);
}

int LeadingWhole(std::string_view text) {
    // Clamped first, as RoundToInt would raise Overflow: "9999999999" gives 2147483647.
    return RoundToInt(std::clamp<double>(LeadingNumber(text), INT32_MIN, INT32_MAX));
}

std::string DecimalText(double x) {
    return Shortest(x, 15);
}

std::string NumberText(double x) {
    return x == 0 ? "" : Shortest(x, 7);
}

std::string FixedText(double x, int places) {
    char buffer[400];  // the largest Double has 309 digits before its point
    const auto result =
        std::to_chars(buffer, buffer + sizeof buffer, x, std::chars_format::fixed, places);
    return {buffer, result.ptr};
}

std::string GroupedText(double x) {
    const double whole = RoundHalfUp(x);
    std::string text = FixedText(std::abs(whole), 0);
    // Goes from right to left, so that the places still to come don't shift: "1234567" becomes
    // "1234,567", then "1,234,567".
    for (std::size_t place = text.size(); place > 3; place -= 3) text.insert(place - 3, ",");
    // The sign is that of the rounded amount, so -0.4 gives "0" and not "-0".
    return whole < 0 ? "-" + text : text;
}

}  // namespace zintra
