#include "tax/states/jurisdictions.h"

#include <algorithm>
#include <iterator>

namespace zintra {

namespace {

constexpr Jurisdiction kJurisdictions[] = {
    {11, 20, "New York", false, ComputeNewYorkTax},
    {21, 26, "California", false},
    {31, 36, "California", false},
    {41, 43, "New Jersey", false},
    {51, 52, "Connecticut", false},
    {61, 61, "Pennsylvania", false},
    {71, 71, "Massachusetts", true},
    {72, 72, "Massachusetts", false},
    {81, 81, "Georgia", true},
    {91, 91, "Ohio", false},
    {101, 101, "the District of Columbia", true},
    {111, 111, "Virginia", true},
    {121, 121, "Maryland", true},
    {131, 131, "Illinois", false},
    {141, 141, "Colorado", true},
    {151, 151, "Minnesota", true},
    {161, 161, "South Carolina", true},
    {171, 171, "Delaware", true},
    {181, 181, "Arizona", true},
    {191, 191, "North Carolina", true},
    {201, 201, "Indiana", false},
    {211, 211, "West Virginia", true},
    {221, 221, "Kentucky", false},
    {231, 231, "Michigan", false},
    {241, 241, "Alabama", true},
    {251, 251, "Kansas", true},
    {261, 261, "Maine", false},
    {271, 271, "Nebraska", true},
    {281, 281, "Wisconsin", false},
    {291, 291, "Rhode Island", true},
    {301, 301, "Vermont", true},
    {311, 311, "Missouri", true},
    {321, 321, "Utah", false},
    {331, 331, "Oklahoma", true},
    {341, 341, "Oregon", true},
    {351, 351, "New Mexico", false},
    {361, 361, "Louisiana", true},
    {371, 371, "Arkansas", false},
    {381, 381, "Iowa", true},
    {391, 391, "Idaho", true},
    {401, 401, "Mississippi", true},
    {411, 411, "Hawaii", false},
    {421, 421, "North Dakota", true},
    {431, 431, "Montana", true},
    {441, 441, "Tennessee", false},
};

}  // namespace

const Jurisdiction* FindJurisdiction(double stateTaxCode) {
    const auto* const found = std::ranges::find_if(kJurisdictions, [&](const Jurisdiction& one) {
        return stateTaxCode >= one.FirstCode && stateTaxCode <= one.LastCode;
    });
    return found == std::end(kJurisdictions) ? nullptr : found;
}

}  // namespace zintra
