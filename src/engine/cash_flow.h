// Cash management: keeps the household's cash at what the planner wants on hand.
//
// Each year's cash is added up after its taxes. Excess cash repays the shortfall loan and is
// invested; a shortfall is covered by the funds and assets in their order of sale, and then
// borrowed. What was moved changes the year's income and taxes, so the year runs again until its
// cash is settled.
#pragma once

#include "engine/projection_run.h"
#include "engine/retirement_accounts.h"

namespace zintra {

class CashFlow {
  public:
    // Takes back what an earlier projection drew from the assets, and lists the assets in their
    // order of sale.
    CashFlow(ProjectionRun& run, RetirementAccounts& accounts);
    ~CashFlow();

    // Carries the funds and the loan of cash management into the year; from year index 0 on.
    void StartYear();

    // After the taxes of a run of the year. Returns the number of the cash pass that has to follow,
    // 0 when the year is settled.
    int BalanceCashFlow();
    // What still differed from the cash wanted when the last year was accepted at the limit of
    // passes; 0 for a year that settled.
    double OpenAmount() const;

    // Lines 381 to 407, 465 and 466: the cash received and paid, and what is left of it.
    void SumCashFlow();

  private:
    ProjectionRun& run_;
    RetirementAccounts& accounts_;
};

}  // namespace zintra
