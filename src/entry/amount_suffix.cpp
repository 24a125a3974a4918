#include "entry/amount_suffix.h"

#include <algorithm>

#include "platform/text.h"

namespace zintra {

namespace {

bool GoesOn(char c) {  // a word, not a suffix
    return IsDigit(c) || (UpperCase(c) >= 'A' && UpperCase(c) <= 'Z');
}

std::size_t ZerosOf(char suffix) {
    switch (UpperCase(suffix)) {
        case 'H':
            return 2;
        case 'T':
            return 3;
        case 'M':
            return 6;
        default:
            return 0;
    }
}

// Moves the point in the text, so that no digit is lost to rounding.
std::string TimesPowerOfTen(std::string_view number, std::size_t zeros) {
    const std::size_t point = number.find('.');
    std::string digits(number.substr(0, point));
    std::string decimals(point == std::string_view::npos ? "" : number.substr(point + 1));
    if (decimals.size() < zeros) decimals.append(zeros - decimals.size(), '0');
    digits += decimals.substr(0, zeros);
    decimals.erase(0, zeros);
    return decimals.empty() ? digits : digits + "." + decimals;
}

}  // namespace

std::string ExpandAmountSuffixes(std::string_view entry) {
    std::string expanded;
    for (std::size_t at = 0; at < entry.size();) {
        std::size_t end = entry.find_first_not_of("0123456789.", at);
        if (end == std::string_view::npos) end = entry.size();
        const std::string_view number = entry.substr(at, end - at);
        const std::size_t zeros = number.empty() || end == entry.size() ? 0 : ZerosOf(entry[end]);
        const bool suffix = zeros > 0 && !(end + 1 < entry.size() && GoesOn(entry[end + 1]));
        if (suffix) {
            expanded += TimesPowerOfTen(number, zeros);
            at = end + 1;
        } else {
            expanded += number;
            if (end < entry.size()) expanded += entry[end];
            at = end + 1;
        }
    }
    return expanded;
}

std::string WithoutSeparators(std::string_view entry) {
    constexpr std::size_t kGroup = 3;
    const auto separates = [&](std::size_t at) {
        const std::size_t end =
            std::min(entry.find_first_not_of("0123456789", at + 1), entry.size());
        return entry[at] == ',' && at > 0 && IsDigit(entry[at - 1]) && end == at + 1 + kGroup;
    };
    std::string plain;
    for (std::size_t at = 0; at < entry.size(); ++at) {
        if (!separates(at)) plain += entry[at];
    }
    return plain;
}

}  // namespace zintra
