// One data set as it stands when its plan begins later: what the years left out have made of its
// balance, shares, bonds, annuity, loan and passive losses.
#pragma once

#include <span>
#include <utility>
#include <vector>

#include "engine/plan_move.h"

namespace zintra {

void EnterComputedBalance(const PlanMove& move, MovedEntries& moved, int index);
// Of a fund for surplus cash. Loans and accounts have none.
void EnterUntaxedGain(const PlanMove& move, MovedEntries& moved);
// Nothing is paid into an account any more that has paid out or passed on all its money.
void EndContributionsWithPayout(const PlanMove& move, MovedEntries& moved);
// Nor by somebody whose pay has ended, until it begins again: the new start knows of no earlier
// pay, and who has never had any lives on that of the spouse.
void EndContributionsWithPay(const PlanMove& move, MovedEntries& moved);

// A loan without a year has begun with the plan.
void BringLoanToStart(const PlanMove& move, MovedEntries& moved, int firstPayment);
// One of the base plan that was paid off by the new start, by an entry or at a death, in the
// profile which the household begins with: the cash is gone, so no profile owes it again.
void EndLoanPaidOff(const PlanMove& move, MovedEntries& moved, int firstPayment,
                    std::span<MovedEntries> ofProfiles);
// Premiums, and what an annuity is worth beyond them. One that has begun to pay is entered with
// the fund that its payments began with.
void BringAnnuityToStart(const PlanMove& move, MovedEntries& moved);

// Number of shares, price and cost of one share at the new start.
void BringFundToStart(const PlanMove& move, MovedEntries& moved);
// The yearly prices have moved already; the cost of a share stands with the sales.
void BringStockToStart(const PlanMove& move, MovedEntries& moved);
void BringBondsToStart(const PlanMove& move, MovedEntries& moved);
// Each purchase has its year first. What was bought before the new start is held there already.
void DropPastPurchases(const PlanMove& move, MovedEntries& moved);

// Passive losses held back until the new start are brought into the plan by the income of their
// sets.
struct LossesAtStart {
    std::vector<NewEntry> Entries;
    std::vector<std::pair<int, double>> OfIncomeAlone;  // by main set line
};
LossesAtStart PassiveLossesAtStart(const PlanMove& move, int line);

}  // namespace zintra
