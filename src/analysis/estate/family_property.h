// What a household holds on the day of a death, by who owns it.
#pragma once

#include <array>
#include <vector>

#include "core/household.h"

namespace zintra {

// A death at the beginning of a year leaves what the year before has ended with.
struct DayOfDeath {
    int Year = 0;            // calendar year, whose law holds
    int ValuesIndex = 0;     // year index of the balances
    int InsuranceIndex = 0;  // of the death benefits
    int FamilyIndex = 0;     // of the marriage
};

struct OwnedProperty {
    double Liquid = 0;    // money, investments and retirement accounts
    double Other = 0;     // home, business and personal property
    double ToSpouse = 0;  // part of both that goes directly to the spouse, less the loans on it
    double Debts = 0;

    double Total() const { return Liquid + Other; }
};

struct LifePolicy {
    double Benefit = 0;  // without the loan on the policy
    double CashValue = 0;
    std::array<double, PersonCount> Shares{};  // nothing of what a trust or another person owns
    // Whose death pays: both have one for a policy that pays at the second death, nobody one for a
    // policy on another person.
    std::array<bool, PersonCount> Lives{};
    std::array<Person, 2> Beneficiaries{};  // the second one after the first has died
    bool IsJoint = false;                   // the survivor owns all of it

    double SharesOfOthers() const { return 1 - Shares[0] - Shares[1]; }
};

struct AnnuityContract {
    std::array<double, PersonCount> Shares{};
    double ToSpouse = 0;                           // part of a share that the spouse goes on with
    std::array<double, PersonCount> ValueAfter{};  // the death of the person alone
    double ValueAfterBoth = 0;
    bool PaysOut = false;
};

struct FamilyProperty {
    std::array<OwnedProperty, 6> ByHolder{};  // see Holder
    std::vector<LifePolicy> Policies;
    std::vector<AnnuityContract> Annuities;

    OwnedProperty& Of(Holder holder) { return ByHolder[static_cast<std::size_t>(holder)]; }
    const OwnedProperty& Of(Holder holder) const {
        return ByHolder[static_cast<std::size_t>(holder)];
    }
};

// Without a spouse all is the client's, or his trust's.
FamilyProperty PropertyOn(Plan& plan, const DayOfDeath& day);

}  // namespace zintra
