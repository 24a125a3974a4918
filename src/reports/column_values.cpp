/*
 * Formats figures for the value columns of a report and finds the yearly rate of return of an
 * investment. ColumnValueText passes a number to one of two formatters, with or without decimals,
 * and puts stars in place of a text wider than the column. SolveRateOfReturn searches for the rate
 * at which PresentValue equals the investment, halving one range of rates after another.
 */
#include "reports/column_values.h"

#include <cmath>
#include <utility>

#include "platform/number.h"

namespace zintra {

namespace {

constexpr auto kWidth = static_cast<std::size_t>(ColumnWidth);

// Tries ever larger divisors until the text fits: 1234567890 takes 13 characters with its
// separators, so it becomes 1,234,568T.
std::string WholeText(double value) {
    struct Scale {
        double Divisor;
        const char* Letter;
    };
    constexpr double kTooLarge = 1e17;  // in billions too
    // The comparison is false for NaN too, which therefore ends as stars.
    if (std::abs(value) < kTooLarge) {
        for (const auto& [divisor, letter] : {Scale{1, ""}, {1e3, "T"}, {1e6, "M"}, {1e9, "B"}}) {
            const double rounded = RoundHalfUp(value / divisor);
            const std::string text = GroupedText(std::abs(rounded)) + letter;
            if (text.size() < kWidth) return (rounded < 0 ? "-" : "") + text;  // room for a sign
        }
    }
    return std::string(kWidth - 1, '*');
}

// Rounds to a whole number of the last decimal and then inserts the point. For -0.05 with two
// decimals, "5" is padded to "005" and becomes "-0.05".
std::string DecimalsText(double value, int decimals) {
    const double magnitude = std::floor(std::abs(value) * std::pow(10, decimals) + 0.5);
    if (!(magnitude < 1e15)) return std::string(kWidth, '*');  // nor what is no number
    std::string text = FixedText(magnitude, 0);
    const auto places = static_cast<std::size_t>(decimals);
    if (text.size() <= places) text.insert(0, places + 1 - text.size(), '0');
    text.insert(text.size() - places, ".");
    return value < 0 ? "-" + text : text;
}

double PresentValue(std::span<const double> cashFlows, double finalValue, double rate) {
    const double discount = 1 / (1 + rate);
    // The half year of discount puts each flow in the middle of its year: at 21 % the first flow
    // is divided by 1.1, not 1.21.
    double factor = std::sqrt(discount);
    double value = 0;
    for (const double flow : cashFlows) {
        value += flow * factor;
        factor *= discount;
    }
    return value + finalValue * std::pow(discount, static_cast<double>(cashFlows.size()));
}

}  // namespace

std::string ColumnValueText(double value, int decimals) {
    const std::string text = decimals > 0 ? DecimalsText(value, decimals) : WholeText(value);
    return text.size() > kWidth ? std::string(kWidth, '*') : text;
}

double SolveRateOfReturn(double investment, double finalValue, std::span<const double> cashFlows) {
    const auto gain = [&](double rate) {
        return PresentValue(cashFlows, finalValue, rate) - investment;
    };
    constexpr double kNothing = 1;       // dollars
    constexpr double kExact = 0.01;      // a cent
    constexpr double kNarrow = 0.00001;  // so that the hundredths of a percent are right
    const auto sign = [](double x) { return (x > 0) - (x < 0); };

    // The order decides which rate wins when several would do: 0 to 20 % comes before higher and
    // negative rates.
    for (auto [low, high] : {std::pair{0.0, 0.2}, {0.2, 2.0}, {-0.6, 0.0}}) {
        int atLow = sign(gain(low));
        int atHigh = sign(gain(high));
        if (low == 0 && std::abs(gain(low)) < kNothing) return 0;
        while (true) {
            const double middle = (low + high) / 2;
            const double value = gain(middle);
            if (std::abs(value) <= kExact) return middle;
            // A root lies where the sign changes. The upper half is tried first, then the lower;
            // with the same sign at all three points the next range gets its turn.
            if (sign(value) != atHigh) {
                low = middle;
                atLow = sign(value);
            } else if (sign(value) != atLow) {
                high = middle;
                atHigh = sign(value);
            } else {
                break;  // no root here
            }
            if (high - low < kNarrow) return middle;
        }
    }
    return 0;
}

}  // namespace zintra
