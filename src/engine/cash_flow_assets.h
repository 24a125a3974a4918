// What is sold when cash is short: the investments of excess cash, accounts, shares, bonds and
// retirement accounts, in the order that the planner has given them.
#pragma once

#include <memory>
#include <vector>

#include "engine/asset_projection.h"
#include "engine/cash_flow_funds.h"
#include "engine/retirement_accounts.h"

namespace zintra {

// Amounts are cash as far as it is known within a year: income that is lost with an asset is
// counted, the tax on a gain only shows when the year runs again.
class CashSource {
  public:
    virtual ~CashSource() = default;

    // Sells for up to the need, or takes back up to the excess of what was sold in the year.
    // Returns the cash that this has raised or used.
    virtual double Raise(double need) = 0;
    virtual double TakeBack(double excess) = 0;
    virtual double Withdrawn() const = 0;  // from the asset in the year
};

// Year index from which a person's accounts can be drawn on without a penalty: from the age of 59
// and a half on, or after the death or disability that the profile assumes.
int FreeWithdrawalYear(const Plan& plan, Person person);

class WithdrawalList {
  public:
    // Of the household's assets; the funds are those of cash management.
    WithdrawalList(CashStep& step, RetirementAccounts& accounts, std::vector<CashFund>& funds);

    double Raise(double need);       // returns what is still missing
    double TakeBack(double excess);  // from the last sold to the first; returns what is left
    double Withdrawn() const;

  private:
    struct Entry {
        double Order;
        std::unique_ptr<CashSource> Source;
    };
    void RestoreAssets();
    void Add(double order, std::unique_ptr<CashSource> source);
    void AddAccount(RetirementAccounts& accounts, int setLine);
    double OrderOf(int setLine) const;

    CashStep& step_;
    AssetProjection projection_;
    std::vector<Entry> entries_;
};

}  // namespace zintra
