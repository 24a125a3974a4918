// New savings beside the household's capital: how they grow, and how much it takes so that capital
// never falls below its reserve.
//
// The savings lie in a fund of their own. As far as the household has borrowed for a shortfall they
// repay that, and earn the interest that it costs; beyond that they earn the return on savings.
#pragma once

#include "analysis/needs/figures.h"

namespace zintra {

// The same amount each year, or one that grows; nothing when the last year lies before the first.
struct Deposits {
    int First = 1;  // year indexes
    int Last = 0;
    double Amount = 0;  // of the first year
    double Growth = 1;  // from one year to the next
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
constexpr int BalanceOf(int block) {
    return block + Need::RetirementSavingBalance - Need::RetirementSavingAdded;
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
    // Looks at the years from `firstTested` to `years`.
    SavingPlan(NeedsTable& table, int years, int firstTested)
        : table_(table), years_(years), firstTested_(firstTested) {}

    // Shows the saving as it is.
    SavingResult Simulate(const Saving& saving);
    // Finds the smallest amount, to the cent, that is enough. Where money lacks before anything is
    // saved there is none: the result then says so, and shows no saving.
    SavingResult Solve(Saving saving);

  private:
    NeedsTable& table_;
    const int years_;
    const int firstTested_;
};

}  // namespace zintra
