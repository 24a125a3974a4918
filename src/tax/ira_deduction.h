// Contributions to individual retirement accounts: what may be paid in and what may be deducted.
#pragma once

#include <array>
#include <span>

#include "core/plan.h"
#include "tax/phase_out.h"
#include "tax/set_lines.h"
#include "tax/year_values.h"

namespace zintra {

// What one person may pay into all accounts of a year together, and how much more from age 50 on.
struct IraContributionLimit {
    double Limit = 0;
    double CatchUp = 0;
};
IraContributionLimit IraContributionLimitOf(const Plan& plan, int year);

// What a person earns in a year, by the rules for these accounts.
double EarningsForIra(const Plan& plan, Person person, int yearIndex);

struct IraContribution {
    int Kind = 0;  // the account's miscellaneous code: 0 to 9, 10 more with catch-up, 26, 36 Roth
    Person Owner = Person::Client;
    double Amount = 0;  // what the owner wants to pay in

    double Deductible = 0;  // paid in and deducted from income
    double Other = 0;       // paid in without a deduction: Roth, education and nondeductible
};

// Ranges of income of a year, as published for it.
IncomePhaseOut IraDeductionPhaseOut(const Plan& plan, int year, FilingStatus status);  // has a plan
IncomePhaseOut SpousalIraPhaseOut(const Plan& plan, int year,
                                  FilingStatus status);  // the spouse has
IncomePhaseOut RothIraPhaseOut(const Plan& plan, int year, FilingStatus status);

struct EducationIraLimit {
    double Limit = 0;  // for each account
    IncomePhaseOut Range;
};
EducationIraLimit EducationIraLimitOf(const Plan& plan, int year, FilingStatus status);

// An IRA limit at an income: rounded up to a multiple of 10, and 200 as long as anything is left.
double PhasedOutIraLimit(double limit, double income, const IncomePhaseOut& range);

struct IraLimits {
    std::array<double, PersonCount> Limit{};  // of each person, all accounts together
    double LimitWithoutCatchUp = 0;           // of each person's accounts that don't take it
    double Earnings = 0;                      // of both: nobody pays in more
    bool JointReturn = false;                 // others deduct nothing for a covered spouse
    double SpousalLimit = 0;                  // of an account for a spouse without earnings
    double Income = 0;                        // modified adjusted gross income
    double RothIncome = 0;                    // the same without conversions
    IncomePhaseOut Covered;
    IncomePhaseOut SpouseCovered;
    IncomePhaseOut Roth;
    EducationIraLimit Education;
};
// The limits of a year at an income, the same for both persons. `rothIncome` leaves out what came
// from converting accounts.
IraLimits IraLimitsOf(const Plan& plan, int year, FilingStatus status,
                      const IraContributionLimit& contribution, double income, double rothIncome);

// Divides each contribution by the limits: deductible accounts first, Roth accounts take what
// the person's limit leaves.
void LimitIraContributions(std::span<IraContribution> contributions, const IraLimits& limits);

// Income of the year from converting other accounts and plans into Roth accounts.
double RothConversionIncome(const Plan& plan, int yearIndex);
double RothConversionIncome(const Plan& plan, Person owner, int yearIndex);

// Takes the deductible contributions of the year off the income. `taxableSocialSecurity` belongs
// to the income that the limits depend on.
void DeductIraContributions(YearValues& year, Plan& plan, double taxableSocialSecurity,
                            double limit, double catchUp, std::span<IraContribution> contributions);

}  // namespace zintra
