// What leaves a retirement plan at the end of a year.
#pragma once

#include "consolidation/retirement_plan.h"
#include "entry/distribution_start.h"

namespace zintra {

// The method that the plan's code stands for in a year; most codes change over to the required
// minimum when the owner turns 70 1/2.
WithdrawalMethod WithdrawalMethodOf(const RetirementPlan& plan, int calendarYear);

// Whether a code spreads withdrawals over years, or ends them after some: these count from the
// first.
constexpr bool CountsFromFirstWithdrawal(int code) {
    return code == 2 || code == 3 || code == 9 || code == 10 || (code >= 21 && code <= 23);
}

// Whether all that leaves a Roth plan is free of tax: after five years, from age 59 on, and after
// the owner's death or disability.
bool IsMatureRoth(const RetirementPlan& plan, int yearIndex);

// What the plan still has to pay out in the year by law, after its lump sum.
double RequiredDistributionIn(const RetirementPlan& plan, int yearIndex);

// Takes the year's withdrawal out of the balance and books it.
void WithdrawAtYearEnd(RetirementPlan& plan, int yearIndex);

// --- Withdrawals beyond the plan's own, at the end of a year -------------------------------------

double AvailableIn(const RetirementPlan& plan, int yearIndex);
// The share of a withdrawal that isn't taxed, 0 to 1.
double UntaxedShareIn(const RetirementPlan& plan, int yearIndex);
// Takes an amount out as far as there is one, and books it with the plan's balance.
void Withdraw(RetirementPlan& plan, int yearIndex, double wanted);

}  // namespace zintra
