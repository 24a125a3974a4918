// Filing statuses by the code that line 13 holds.
#pragma once

#include <array>
#include <cstddef>

namespace zintra {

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
