// New savings of the household: how they grow, and how much it takes so that capital never falls
// below its reserve.
//
// Two ways answer that. The figures that pages and scripts find in the tables count savings in a
// fund beside the plan, as it was projected without them. What is recommended to the client is
// proved: the plan itself runs with the money in it (saving_in_plan.h).
#pragma once

#include "analysis/needs/figures.h"

namespace zintra {

// The same amount each year, or one that grows; nothing when the last year lies before the first.
struct Deposits {
    int First = 1;  // year indexes
    int Last = 0;
    double Amount = 0;       // of the first year
    double Growth = 1;       // from one year to the next
    bool IsMonthly = false;  // a twelfth of it each month, in whole dollars where it is recommended
    bool IsSpentAtOnce = false;  // an income that pays for living, not savings for later
};

// What is saved, as one question after another asks it.
struct Saving {
    int Block = 0;           // the first of the figures that show it, one of SavingBlock
    Deposits Asked;          // its amount is what the question is about
    Deposits Settled;        // comes in besides
    bool BeforeTax = false;  // the tax is taken off before money is saved
    bool AtOnce = false;     // at the start of a year, not spread over it
};

namespace SavingBlock {
inline constexpr int Retirement = Need::RetirementSavingAdded;
inline constexpr int BeforeTax = Need::SavingBeforeTaxAdded;
inline constexpr int Today = Need::SavingTodayAdded;
inline constexpr int Scenario = Need::ScenarioSavingAdded;
// Places within a block.
inline constexpr int Added = 0;
inline constexpr int ReturnBelow = 1;  // on what repays the shortfall
inline constexpr int ReturnAbove = 2;
inline constexpr int Tax = 3;
inline constexpr int Balance = 4;
inline constexpr int Above = 5;
inline constexpr int Below = 6;
inline constexpr int Margin = 7;
constexpr int BalanceOf(int block) {
    return block + Balance;
}
}  // namespace SavingBlock

struct SavingResult {
    double Amount = 0;      // that was asked for, of the first year
    double LastAmount = 0;  // of the last one
    int FirstTested = 1;    // what lacks before this year isn't looked at
    int CriticalYear = 0;   // in which the least is left; the earlier of two
    double Margin = 0;      // what is left then beyond the reserve
    bool Enough() const { return Margin >= 0; }
};

class SavingPlan {
  public:
    virtual ~SavingPlan() = default;

    // Shows the saving as it is, and looks at the years from this one on.
    virtual SavingResult Simulate(const Saving& saving, int firstTested) = 0;
    // Finds the smallest amount that is enough. Where none is the result says so, and shows no
    // saving.
    virtual SavingResult Solve(Saving saving, int firstTested) = 0;

    // Whether the amounts are told to the client: in whole dollars, and enough for all years in
    // which they can help.
    virtual bool IsForClient() const = 0;
};

// The savings lie in a fund of their own. As far as the household has borrowed for a shortfall they
// repay that, and earn the interest that it costs; beyond that they earn the return on savings.
class SavingFund : public SavingPlan {
  public:
    SavingFund(NeedsTable& table, int years, bool isForClient)
        : table_(table), years_(years), isForClient_(isForClient) {}

    SavingResult Simulate(const Saving& saving, int firstTested) override;
    SavingResult Solve(Saving saving, int firstTested) override;
    bool IsForClient() const override { return isForClient_; }

  private:
    NeedsTable& table_;
    const int years_;
    const bool isForClient_;  // else amounts go to the cent
};

// In whole dollars, also a month.
double RoundedUp(const Deposits& deposits, double amount);

// What comes in by year index, before the tax that is taken off it.
class DepositYears {
  public:
    explicit DepositYears(const Deposits& deposits) : deposits_(deposits), next_(deposits.Amount) {}

    double In(int yearIndex);  // asked for each year in turn
    double Last() const { return last_; }

  private:
    const Deposits& deposits_;
    double next_;
    double last_ = 0;
};

// The year in which the least is left of the figures of a saving, and how much that is.
SavingResult ResultOf(const Saving& saving, double lastAmount, int firstTested, int years,
                      NeedsTable& table);

}  // namespace zintra
