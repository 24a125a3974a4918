// Filing statuses by the code that line 13 holds.
#pragma once

#include <array>
#include <cstddef>

namespace zintra {

// In the order of the codes on line 13.
enum class FilingStatus { Single, Joint, HeadOfHousehold, MarriedSeparate, QualifyingWidow, None };

inline constexpr int FilingStatusCount = 6;

// The letter that plan files and rate tables use: S, J, H, M, Q or N.
constexpr char FilingStatusLetter(FilingStatus status) {
    return "SJHMQN"[static_cast<int>(status)];
}
constexpr bool FilesJointly(FilingStatus status) {
    return status == FilingStatus::Joint || status == FilingStatus::QualifyingWidow;
}

struct FilingStatusName {
    char Letter;
    const char* Caption;
};
inline constexpr std::array<FilingStatusName, 6> FilingStatusNames{{{'S', "SINGLE"},
                                                                    {'J', "JOINT"},
                                                                    {'H', "HOUSE HEAD"},
                                                                    {'M', "MRD-SPRATE"},
                                                                    {'Q', "QUAL-WDOW"},
                                                                    {'N', "NONE"}}};

// A code that no status has counts as single.
constexpr const FilingStatusName& FilingStatusOfCode(double code) {
    const bool known = code >= 0 && code < FilingStatusNames.size() - 0.5;
    return FilingStatusNames[known ? static_cast<std::size_t>(code + 0.5) : 0];
}

}  // namespace zintra
