// The individual retirement accounts (sets of type 53) through a projection.
//
// Their consolidation has carried each account through all years by itself. What is paid in and
// taken out also depends on the year's income and cash, so the projection takes the accounts
// through each year again, by the same steps:
//
//     accounts.StartYear();
//     ComputeAGI(... accounts.Contributions());  // in every run of the year
//     accounts.BookContributions();              // what the limits have left of them
//
// At any time the accounts stand as they will at the end of the year. What they roll over into
// other plans and annuities is passed on.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "consolidation/consolidation.h"
#include "consolidation/plans_at_work.h"
#include "engine/projection_run.h"
#include "tax/ira_deduction.h"

namespace zintra {

class RetirementAccounts {
  public:
    // Numbers the accounts from 0 in the order of their line.
    explicit RetirementAccounts(ProjectionRun& run);
    ~RetirementAccounts();

    void StartYear();  // from year index 1 on
    std::span<IraContribution> Contributions();
    void BookContributions();
    // Brings the year's lines up to date, after cash management has drawn on accounts.
    void TotalLines();

    // --- For cash management, which draws on accounts to cover a shortfall -----------------------

    int Count() const { return static_cast<int>(accounts_.size()); }
    int FindAccount(int setLine) const;  // by its main set line; -1 when it is none
    Person Owner(int account) const;
    // Share of a withdrawal that isn't taxed, 0 to 1.
    double TaxFreeShare(int account) const;
    // The most that cash management could take from the account in the year altogether. What is
    // paid in within the year stays there.
    double MostToWithdraw(int account) const;
    // What it has taken in the year so far; 0 again at the start of each year.
    double CashWithdrawal(int account) const;
    void SetCashWithdrawal(int account, double amount);  // in whole amounts, no more than the most

  private:
    struct Account;
    Account& At(int account) const;

    void Project(Account& account);
    void Store(Account& account);
    void StorePayout(Account& account);
    void PassOnTransfers();
    void ReloadLinesOf(int dsi);

    ProjectionRun& run_;
    ConsolidationRun consolidation_;
    const PlansAtWork plansAtWork_;
    std::vector<std::unique_ptr<Account>> accounts_;
    std::vector<IraContribution> contributions_;  // by account
    bool linesChanged_ = false;
    bool transfersChanged_ = false;
};

}  // namespace zintra
