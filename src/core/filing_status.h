// How a household files its tax returns.
#pragma once

#include <array>
#include <cstddef>
#include <string_view>

namespace zintra {

// In the order of the codes on line 13.
enum class FilingStatus { Single, Joint, HeadOfHousehold, MarriedSeparate, QualifyingWidow, None };

inline constexpr int FilingStatusCount = 6;

constexpr bool FilesJointly(FilingStatus status) {
    return status == FilingStatus::Joint || status == FilingStatus::QualifyingWidow;
}

// Spouses who file apart have half of many limits and allowances each.
constexpr double ShareForSeparateFilers(FilingStatus status) {
    return status == FilingStatus::MarriedSeparate ? 0.5 : 1;
}

// Those who file the return, each with an exemption.
constexpr int FilingPersons(FilingStatus status) {
    if (status == FilingStatus::None) return 0;
    return status == FilingStatus::Joint ? 2 : 1;
}
// Exemptions of a household for which none are entered. Nobody is head of a household or a
// qualifying widow or widower without a dependent.
constexpr int UsualExemptions(FilingStatus status) {
    const bool hasDependent =
        status == FilingStatus::HeadOfHousehold || status == FilingStatus::QualifyingWidow;
    return FilingPersons(status) + (hasDependent ? 1 : 0);
}

struct FilingStatusName {
    char Letter;
    const char* Caption;
};
inline constexpr std::array<FilingStatusName, FilingStatusCount> FilingStatusNames{
    {{'S', "SINGLE"},
     {'J', "JOINT"},
     {'H', "HOUSE HEAD"},
     {'M', "MRD-SPRATE"},
     {'Q', "QUAL-WDOW"},
     {'N', "NONE"}}};

// The letter that plan files and rate tables use.
constexpr char FilingStatusLetter(FilingStatus status) {
    return FilingStatusNames[static_cast<std::size_t>(status)].Letter;
}
// A code that no status has counts as single.
constexpr FilingStatus StatusOfCode(double code) {
    const bool known = code >= 0 && code < FilingStatusNames.size() - 0.5;
    return known ? static_cast<FilingStatus>(static_cast<int>(code + 0.5)) : FilingStatus::Single;
}
constexpr const FilingStatusName& FilingStatusOfCode(double code) {
    return FilingStatusNames[static_cast<std::size_t>(StatusOfCode(code))];
}

// What the planner entered: the first letter decides, and what isn't a status counts as single. "$"
// marks an entry for one year alone.
FilingStatus StatusOfEntry(std::string_view entry);

}  // namespace zintra
