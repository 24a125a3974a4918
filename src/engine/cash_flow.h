// Cash management: keeps the household's cash at what the planner wants on hand.
//
// Each year's cash is added up after its taxes. Excess cash repays the shortfall loan, takes back
// what the year had sold, and is invested; a shortfall is covered by the year's own investments, by
// the assets in their order of sale, and then by borrowing. What was moved changes the year's
// income and taxes, so the year runs again until its cash is settled.
#pragma once

#include <vector>

#include "engine/cash_flow_assets.h"
#include "engine/cash_flow_funds.h"
#include "engine/projection_run.h"
#include "engine/retirement_accounts.h"

namespace zintra {

class CashFlow {
  public:
    // Takes back what an earlier projection drew from the assets, and lists the assets in their
    // order of sale.
    CashFlow(ProjectionRun& run, RetirementAccounts& accounts);
    CashFlow(const CashFlow&) = delete;

    // Carries the funds and the loan of cash management into the year; from year index 0 on.
    void StartYear();

    // After the taxes of a run of the year. Returns the number of the cash pass that has to follow,
    // 0 when the year is settled.
    int BalanceCashFlow();
    // What still differed from the cash wanted when the last year was accepted at the limit of
    // passes; 0 for a year that settled.
    double OpenAmount() const { return openAmount_; }

  private:
    struct FundShare {
        CashFund* Fund;
        double Share;  // percent
    };

    double AmountToMove() const;
    double ShareToMove(double open) const;
    double TaxShare(double amount) const;
    int Settle(double openAmount);
    bool StoreMovedAmounts();

    void CoverShortfall(double need);
    double UndoInvestments();
    void Borrow(double need);

    void UseExcess(double excess);
    double Repay(double excess);
    void Invest(double excess);
    double BuySpecificInvestments(double excess);
    void BuyByPercentages(double excess);

    ProjectionRun& run_;
    CashStep step_;
    std::vector<CashFund> funds_;  // the overall investments, then the specific ones
    std::vector<CashFund> loans_;
    WithdrawalList assets_;

    std::vector<FundShare> shares_;  // of the last purchase
    int pass_ = 0;
    double lastOpen_ = 0;    // before the last pass
    double lastAmount_ = 0;  // that it moved
    double openAmount_ = 0;
};

}  // namespace zintra
