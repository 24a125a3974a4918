// The individual retirement accounts (sets of type 53) through a projection.
//
// What goes into and out of an account depends on the year's income, limits and cash, so the
// projection takes the accounts through each year itself:
//
//     accounts.StartYear();                    // growth, events, transfers, required withdrawals
//     accounts.SplitDistributions();           // in every run of the year: what is taxed
//     ComputeAGI(... accounts.Contributions());
//     accounts.BookContributions();            // what the limits allow
//     accounts.TotalLines();                   // after each step that changed an account
//     accounts.CloseYear();                    // once the year is settled
#pragma once

#include <span>

#include "engine/projection_run.h"
#include "tax/ira_deduction.h"

namespace zintra {

class RetirementAccounts {
  public:
    // Numbers the accounts from 0 in the order of their line, and gathers their dated events.
    explicit RetirementAccounts(ProjectionRun& run);
    ~RetirementAccounts();

    // From year index 1 on.
    void StartYear();
    void SplitDistributions();
    std::span<IraContribution> Contributions();
    void BookContributions();
    void TotalLines();
    void CloseYear();

    // --- For cash management, which draws on accounts to cover a shortfall -----------------------

    int Count() const;
    int FindAccount(int setLine) const;  // by its main set line; -1 when it is none
    Person Owner(int account) const;
    // Share of a withdrawal that has been taxed before, 0 to 1.
    double TaxFreeShare(int account) const;
    // The most that cash management could take from the account in the year altogether.
    double MostToWithdraw(int account) const;
    // What it has taken in the year so far; 0 again at the start of each year.
    double CashWithdrawal(int account) const;
    void SetCashWithdrawal(int account, double amount);

  private:
    ProjectionRun& run_;
};

}  // namespace zintra
