// Retirement plans: the record that every class of plans fills, and the steps of its years.
//
// A class routine opens its plan, says how money is withdrawn, and runs the years with a function
// that gives the contributions of a year:
//
//     RetirementPlan plan = OpenRetirementPlan(work, {.Basis = 1, .Payout = 2});
//     plan.Growth = GetItemFraction(work, 1);
//     plan.Withdrawal = {...};
//     RunPlanYears(plan, [&](int year) { return ContributionsOf(year); });
//
// A year adds the contributions on 1 January, lets the balance grow, pays out the lump sum and
// the rollovers on their day, and takes the withdrawal at its end. Balances are whole amounts at
// the end of every year, and each amount that enters or leaves stands among the results.
#pragma once

#include <limits>

#include "consolidation/annuity_events.h"
#include "consolidation/consolidation.h"

namespace zintra {

// Results of every plan. Those of two persons are the client's; the spouse's stands one higher.
namespace PlanResult {
inline constexpr int Balance = 0;               // at the end of the year
inline constexpr int TaxedPay = 1;              // company contributions that are taxed at once
inline constexpr int CompanyContributions = 3;  // not taxed at once
inline constexpr int Deductible = 4;            // the owner's own contributions
inline constexpr int Nondeductible = 6;
inline constexpr int UntaxedWithdrawals = 7;
inline constexpr int TaxableWithdrawals = 8;
inline constexpr int ConversionIncome = 10;  // taxed on the way into a Roth account
inline constexpr int Basis = 12;             // money in the plan that has been taxed before
inline constexpr int Transfers = 13;         // see TransferField
inline constexpr int LumpSum = 14;           // see LumpSumField
inline constexpr int CapitalGain = 16;       // of the lump sum
inline constexpr int OrdinaryIncome = 17;
inline constexpr int ActuarialValue = 18;
inline constexpr int StateAmounts = 19;  // and 20
}  // namespace PlanResult

// The main item of every plan.
namespace PlanItem {
inline constexpr int Terms = 0;
}  // namespace PlanItem

struct PlanContributions {
    double Company = 0;
    double TaxedPay = 0;
    double Deductible = 0;
    double Nondeductible = 0;

    bool operator==(const PlanContributions&) const = default;
};

inline constexpr int NeverWithdrawn = std::numeric_limits<int>::max();

// How the yearly withdrawal is found. The codes that a planner enters choose among these by the
// age of the owner, see WithdrawalMethodOf.
enum class WithdrawalMethod {
    None,
    FixedAmount,
    SpreadOverYears,         // level payments that use up the balance
    SpreadOverLifetime,      // the balance divided by the years that are left
    LeavesPlan,              // everything goes, and nobody receives it
    ExciseTaxBase,           // what could be withdrawn without the excise tax
    MinimumDistribution,     // required from age 70 1/2 on
    SingleLifeDistribution,  // by the life expectancy of one person
};

struct PlanWithdrawal {
    int Code = 0;
    double Amount = 0;               // the amount, years or life expectancy that the code asks for
    int FirstYear = NeverWithdrawn;  // calendar year
};

// What becomes of a withdrawal.
enum class WithdrawalUse {
    Usual,        // received; the part that was taxed before is free of tax
    TaxFree,      // received, and wholly free of tax
    PaidOutside,  // pays a cost that the plan doesn't hold: nobody receives cash
    Education     // tax free up to the child's expenses of the year; no more is withdrawn
};

// A lump sum and rollovers on one day.
struct PlanPayout {
    int YearIndex = 0;  // 0: none within the plan
    float Day = 0;
    int Item = 0;         // that describes it, see PayoutField
    double Received = 0;  // as the lump sum
};

struct RetirementPlan {
    explicit RetirementPlan(SetWork& work) : Work(work) {}

    SetWork& Work;
    Person Owner = Person::Client;
    bool Roth = false;
    int Kind = 0;       // as entered
    int OpenedIn = 0;   // calendar year of the first contribution; a Roth plan matures
    double Growth = 0;  // of the year, as a share
    PlanWithdrawal Withdrawal;
    WithdrawalUse Use = WithdrawalUse::Usual;
    PlanPayout Payout;

    double Balance = 0;
    double Basis = 0;          // part of it that has been taxed before
    AnnuityEventTable Events;  // what enters the plan on a day of its own

    int YearOf(int yearIndex) const { return Work.Household.CalendarYear(yearIndex); }
    // The person's own one of two results.
    double& OwnerResult(int slot, int yearIndex) const {
        return Work.Result(slot + static_cast<int>(Owner), yearIndex);
    }
};

// Where a set type keeps what all plans have.
struct PlanItems {
    int Basis = 1;   // opening basis, at year index 0
    int Payout = 2;  // date, lump sum and rollovers
};

// Whose the plan is, and of which kind.
void DescribePlan(RetirementPlan& plan);
// The plan at its start: owner, kind, balance, basis, payout, and what other plans roll over into
// it.
RetirementPlan OpenRetirementPlan(SetWork& work, const PlanItems& items);
// Growth, years and withdrawals of a plan that the planner describes by terms: the growth stands
// first, and from the first contribution on the last one, the first withdrawal, its code and its
// amount follow each other.
void ReadPlanTerms(RetirementPlan& plan, int firstContribution);
// Tells the planner of years that can't be meant.
void CheckPlanYears(const RetirementPlan& plan, int firstContribution);

// Reads afresh what other plans roll over into it.
void CollectTransfers(RetirementPlan& plan);

// Books the contributions of a year; they enter the plan on 1 January.
void AddContributions(RetirementPlan& plan, int yearIndex, const PlanContributions& contributions);
// Growth, dated amounts, payout and withdrawal up to the end of the year.
void CarryThroughYear(RetirementPlan& plan, int yearIndex);
// Has the plans consolidated that receive something else than after the last consolidation.
void FlagReceivingPlans(const RetirementPlan& plan);
// The same for plans whose own contributions depend on those of this one.
void FlagPlansOfSameLimits(const RetirementPlan& plan);

template <typename ContributionsOf>
void RunPlanYears(RetirementPlan& plan, ContributionsOf contributionsOf) {
    for (int year = 1; year <= plan.Work.PlanYears(); ++year) {
        AddContributions(plan, year, contributionsOf(year));
        CarryThroughYear(plan, year);
    }
    FlagReceivingPlans(plan);
    FlagPlansOfSameLimits(plan);
}

// A person's age at the end of a calendar year.
int AgeOf(const RetirementPlan& plan, Person person, int calendarYear);

// The classes of plans.
void ConsolidateIra(SetWork& work);                  // class 12, set type 53
void ConsolidateKeoghPlan(SetWork& work);            // 12, set type 54
void ConsolidateCompanyPlan(SetWork& work);          // 13
void ConsolidateOtherRetirementPlan(SetWork& work);  // 14
void ConsolidateLumpSumDistribution(SetWork& work);  // 15
void ConsolidateDeferredAccount(SetWork& work);      // 18 and 25

}  // namespace zintra
