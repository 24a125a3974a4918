// Social Security benefits of the household for every year of the plan: retirement, disability,
// spouses, survivors, parents who care for a child, children; the earnings test and the limits on
// what a family can draw.
//
// Years are whole: a benefit is paid from the year in which a person reaches the age at which it
// begins. The law's roundings to dimes and dollars are left out.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "core/person.h"
#include "core/plan.h"
#include "platform/table.h"
#include "tax/set_lines.h"

namespace zintra {

// By year index, 0 to the plan's last.
using YearlyAmounts = std::vector<double>;

// Columns of SocialSecurityResults::Record. Its rows are calendar years: row 1 is 1951.
namespace PiaColumn {
inline constexpr int AverageWage = 0;
inline constexpr int WageBase = 1;
inline constexpr int CostOfLiving = 2;  // how benefits have grown by the end of the year
inline constexpr int Earnings = 3;      // two columns, client and spouse
// Seven columns for each earnings record: the client's, the spouse's, and the one from which the
// survivor of an early death draws.
inline constexpr int CappedEarnings = 5;
inline constexpr int IndexedEarnings = 6;  // in wages of the indexing year
inline constexpr int DroppedIn = 7;        // the year from which it no longer counts; 0 counts
inline constexpr int AverageEarnings = 8;  // a year
inline constexpr int PrimaryAmount = 9;    // a month, before increases
inline constexpr int Increase = 10;        // percent since the first year of eligibility
inline constexpr int YearlyAmount = 11;    // with the increases
inline constexpr int OfRecord = 7;         // columns from one record to the next
inline constexpr int MedicareBase = 26;
inline constexpr int Count = 27;
}  // namespace PiaColumn

// Columns of SocialSecurityResults::Pay. Its rows are year indexes.
namespace PayColumn {
// Nineteen columns for each person. Amounts are dollars a year, adjustments percent.
inline constexpr int FullBenefit = 0;  // own benefit at full retirement age
inline constexpr int Adjustment = 1;   // for beginning before or after that age
inline constexpr int OwnBenefit = 2;
inline constexpr int AuxiliaryRate = 3;  // 50 of a spouse, 100 of a survivor
inline constexpr int AuxiliaryBase = 4;
inline constexpr int AuxiliaryAdjustment = 5;
inline constexpr int AuxiliaryBenefit = 6;  // with the own benefit in it
inline constexpr int ParentBenefit = 7;     // for the care of a child under 16
inline constexpr int BestBenefit = 8;
inline constexpr int ChildRate = 9;  // on this person's record
inline constexpr int ChildBenefit = 10;
inline constexpr int ExemptEarnings = 11;  // 0 when earnings don't matter
inline constexpr int Earnings = 12;        // with those that are exempt from the tax
inline constexpr int ExcessEarnings = 13;
inline constexpr int Withheld = 14;  // for the person's own earnings
// The rest of what the other person's earnings cost, taken from his benefit on this record.
inline constexpr int WithheldOfAuxiliary = 15;
inline constexpr int FamilyBenefits = 16;  // on this person's record, within the limits
inline constexpr int PayableBenefits = 17;
inline constexpr int FamilyMaximum = 18;
inline constexpr int OfPerson = 19;  // columns from the client to the spouse

inline constexpr int Children = 39;  // under 18
inline constexpr int ChildBenefits = 40;
inline constexpr int BothMaximums = 41;
inline constexpr int OverallMaximum = 42;
inline constexpr int HouseholdMaximum = 43;  // at full own benefits
inline constexpr int Adjustments = 44;       // of the own benefits
inline constexpr int AdjustedMaximum = 45;
inline constexpr int BothPayable = 46;
inline constexpr int Household = 47;
inline constexpr int YoungChildren = 48;  // under 16
inline constexpr int Count = 49;
}  // namespace PayColumn

struct SocialSecurityResults {
    // What each person and the household with its children are paid, after the earnings test and
    // the family limits. It is 0 without Social Security data.
    std::array<YearlyAmounts, PersonCount> Benefits;
    YearlyAmounts Household;
    // At which each person would have begun to draw the own benefit, had it not been withheld for
    // earnings until then.
    std::array<YearlyAmounts, PersonCount> BenefitAges;
    // The wage base of years that no table gives, 0 for the others.
    YearlyAmounts WageBase;

    // How the benefits come about, by column and row.
    Grid<double> Record;
    Grid<double> Pay;
};

// Reads birth years, benefit ages and past earnings from the plan, and the events of the active
// profile from its EventYears. `earned` is the income of each person that is subject to Social
// Security tax; `exempt` isn't, but lowers the benefits too. Without `hasSpouse` only the client's
// benefits are computed.
SocialSecurityResults ComputeSocialSecurity(
    const Plan& plan, bool hasSpouse, const std::array<YearlyAmounts, PersonCount>& earned,
    const std::array<YearlyAmounts, PersonCount>& exempt = {});

// What a planner would enter for the earnings up to a calendar year, so that they count as they do
// in the results. Nothing for somebody who has earned nothing.
struct PastEarnings {
    int AgeWorkBegan = 0;
    double Level = 0;  // see SocialSecurityField::PastEarningsLevel
    // Later than planned by the months that were withheld; 0 is full retirement age.
    std::optional<double> BenefitAge;
};
std::optional<PastEarnings> PastEarningsUntil(Plan& plan, const SocialSecurityResults& benefits,
                                              Person person, int lastYear);

}  // namespace zintra
