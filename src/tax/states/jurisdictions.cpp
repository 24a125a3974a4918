#include "core/tables/jurisdictions.h"

#include <algorithm>

#include "core/line.h"
#include "tax/states/returns.h"

namespace zintra {

namespace {

constexpr Jurisdiction kJurisdictions[] = {
    {11, 20, "New York", "New York", Line::StateTax13, false, ComputeNewYorkTax},
    {21, 26, "California", "California", Line::StateTax1, false, ComputeCaliforniaTax},
    {31, 36, "California", "California", Line::StateTax1, false, ComputeCaliforniaTax},
    {41, 43, "New Jersey", "New Jersey", Line::StateTax5, false, ComputeNewJerseyTax},
    {51, 52, "Connecticut", "Connecticut", Line::StateTax19, false, ComputeConnecticutTax},
    {61, 61, "Pennsylvania", "Penn.", Line::StateTax1, false, ComputePennsylvaniaTax},
    {71, 72, "Massachusetts", "Mass.", Line::StateTax10, true, ComputeMassachusettsTax, true},
    {81, 81, "Georgia", "Georgia", Line::StateTax3, true, ComputeGeorgiaTax, true},
    {91, 91, "Ohio", "Ohio", Line::StateTax3, false, ComputeOhioTax},
    {101, 101, "the District of Columbia", "Wash. DC", Line::StateTax4, true,
     ComputeDistrictOfColumbiaTax, true},
    {111, 111, "Virginia", "Virginia", Line::StateTax13, true, ComputeVirginiaTax, true},
    {121, 121, "Maryland", "Maryland", Line::StateTax4, true, ComputeMarylandTax, true},
    {131, 131, "Illinois", "Illinois", Line::StateTax4, false, ComputeIllinoisTax},
    {141, 141, "Colorado", "Colorado", Line::StateTax3, true, ComputeColoradoTax},
    {151, 151, "Minnesota", "Minnesota", Line::StateTax5, true, ComputeMinnesotaTax, true},
    {161, 161, "South Carolina", "S. Carolina", Line::StateTax3, true, ComputeSouthCarolinaTax},
    {171, 171, "Delaware", "Delaware", Line::StateTax3, true, ComputeDelawareTax},
    {181, 181, "Arizona", "Arizona", Line::StateTax4, true, ComputeArizonaTax},
    {191, 191, "North Carolina", "N. Carolina", Line::StateTax8, true, ComputeNorthCarolinaTax},
    {201, 201, "Indiana", "Indiana", Line::StateTax3, false, ComputeIndianaTax},
    {211, 211, "West Virginia", "W. Virginia", Line::StateTax5, true, ComputeWestVirginiaTax},
    {221, 221, "Kentucky", "Kentucky", Line::StateTax4, false, ComputeKentuckyTax},
    {231, 231, "Michigan", "Michigan", Line::StateTax5, false, ComputeMichiganTax},
    {241, 241, "Alabama", "Alabama", Line::StateTax1, true, ComputeAlabamaTax},
    {251, 251, "Kansas", "Kansas", Line::StateTax4, true, ComputeKansasTax, true},
    {261, 261, "Maine", "Maine", Line::StateTax3, true, ComputeMaineTax},
    {271, 271, "Nebraska", "Nebraska", Line::StateTax3, true, ComputeNebraskaTax},
    {281, 281, "Wisconsin", "Wisconsin", Line::StateTax4, false, ComputeWisconsinTax},
    {291, 291, "Rhode Island", "Rhode Island", Line::StateTax3, true, ComputeRhodeIslandTax},
    {301, 301, "Vermont", "Vermont", Line::StateTax4, true, ComputeVermontTax},
    {311, 311, "Missouri", "Missouri", Line::StateTax4, true, ComputeMissouriTax, true},
    {321, 321, "Utah", "Utah", Line::StateTax4, true, ComputeUtahTax, true},
    {331, 331, "Oklahoma", "Oklahoma", Line::StateTax4, true, ComputeOklahomaTax, true},
    {341, 341, "Oregon", "Oregon", Line::StateTax4, true, ComputeOregonTax},
    {351, 351, "New Mexico", "New Mexico", Line::StateTax4, true, ComputeNewMexicoTax},
    {361, 361, "Louisiana", "Louisiana", Line::StateTax4, true, ComputeLouisianaTax},
    {371, 371, "Arkansas", "Arkansas", Line::StateTax4, false, ComputeArkansasTax},
    {381, 381, "Iowa", "Iowa", Line::StateTax4, true, ComputeIowaTax},
    {391, 391, "Idaho", "Idaho", Line::StateTax4, true, ComputeIdahoTax},
    {401, 401, "Mississippi", "Mississippi", Line::StateTax4, true, ComputeMississippiTax},
    {411, 411, "Hawaii", "Hawaii", Line::StateTax4, true, ComputeHawaiiTax},
    {421, 421, "North Dakota", "North Dakota", Line::StateTax4, true, ComputeNorthDakotaTax},
    {431, 431, "Montana", "Montana", Line::StateTax4, true, ComputeMontanaTax},
    {441, 441, "Tennessee", "Tennessee", 0, false, ComputeTennesseeTax},
};

}  // namespace

std::span<const Jurisdiction> Jurisdictions() {
    return kJurisdictions;
}

const Jurisdiction* FindJurisdiction(double stateTaxCode) {
    const auto found = std::ranges::find_if(Jurisdictions(), [&](const Jurisdiction& one) {
        return stateTaxCode >= one.FirstCode && stateTaxCode <= one.LastCode;
    });
    return found == Jurisdictions().end() ? nullptr : &*found;
}

bool IsNonresident(double stateTaxCode) {
    constexpr int kCodes[] = {12, 15, 17, 20, 31, 32, 33, 34, 35, 36, 43, 52};
    return std::ranges::find(kCodes, stateTaxCode) != std::end(kCodes);
}

}  // namespace zintra
