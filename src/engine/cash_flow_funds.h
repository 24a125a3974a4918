// The sets that cash management keeps by itself: investments that take up excess cash, expenses
// that it is spent on, and the loan that covers a shortfall (types 181 to 183).
//
// The planner says what such a set is and how it grows. How much goes in or out in a year follows
// from the household's cash; it counts as moved in the middle of the year.
#pragma once

#include <bitset>

#include "consolidation/cost_at_death.h"
#include "engine/projection_run.h"

namespace zintra {

// What the steps of one balancing share.
struct CashStep {
    explicit CashStep(ProjectionRun& run) : Run(run) {}

    // Stores a value of the year; its line is summed again by SumChangedLines.
    void Store(int setLine, double value);
    void SumChangedLines();

    ProjectionRun& Run;
    double TaxShare = 0;  // of a little more income
    std::bitset<InputLineCount> ChangedLines;
};

class CashFund {
  public:
    enum class Use { None, Investment, Expense, Loan };

    CashFund(CashStep& step, int setLine);

    Use UsedFor() const { return use_; }
    int MainSetLine() const { return main_; }
    int SetType() const { return setType_; }

    // What the planner lets cash management do in the year: the percentage of excess cash that the
    // fund gets, the most that is bought of a specific investment, or whether money is borrowed.
    double Allowance() const;

    void StartYear();  // from year index 0 on
    // What went in during the year, less what went out; of a loan what was borrowed, less what was
    // repaid. In whole amounts.
    double Change() const { return change_; }
    void Add(double amount);  // below 0 takes out
    double Balance() const { return balance_; }
    double MostToTake() const;  // that the fund still holds in the year

    // Money that is moved takes along the income or interest of the rest of the year. How much has
    // to be moved for an amount of cash, and the other way round.
    double AmountForCash(double cash) const;
    double CashOfAmount(double amount) const;

  private:
    void FindSetLines();
    Use FindUse(int investment) const;
    void StoreYear();
    double HeldInYear() const;
    double SaleGain(double basis) const;
    double IncomeAfterTax() const;

    CashStep& step_;
    const int main_;
    const int setType_;
    const CostAtDeath atDeath_;
    Use use_ = Use::None;
    int incomeLine_ = 0;
    double growth_ = 0;  // rates as shares
    double incomeRate_ = 0;
    double distributionRate_ = 0;  // of capital gains

    // The fund's set lines, 0 where it has none.
    int balanceSet_ = 0;
    int incomeSet_ = 0;
    int inSet_ = 0;
    int outSet_ = 0;
    int gainSet_ = 0;
    int distributionSet_ = 0;  // paid out
    int basisSet_ = 0;
    int allowanceSet_ = 0;

    double balanceBefore_ = 0;  // at the end of the year before
    double basisBefore_ = 0;
    double balance_ = 0;
    double basis_ = 0;
    double change_ = 0;
};

}  // namespace zintra
