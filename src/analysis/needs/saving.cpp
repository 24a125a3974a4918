#include "analysis/needs/saving.h"

#include <algorithm>
#include <limits>

#include "platform/narrowing.h"
#include "platform/number.h"

namespace zintra {

namespace {

// Places within a block.
constexpr int kAdded = 0;
constexpr int kReturnBelow = 1;  // on what repays the shortfall
constexpr int kReturnAbove = 2;
constexpr int kTax = 3;
constexpr int kBalance = 4;
constexpr int kAbove = 5;
constexpr int kBelow = 6;
constexpr int kMargin = 7;

// Walks through the years of deposits.
class DepositYears {
  public:
    explicit DepositYears(const Deposits& deposits) : deposits_(deposits), next_(deposits.Amount) {}

    double In(int yearIndex) {
        if (yearIndex < deposits_.First || yearIndex > deposits_.Last) return 0;
        last_ = next_;
        next_ *= deposits_.Growth;
        return last_;
    }
    double Last() const { return last_; }

  private:
    const Deposits& deposits_;
    double next_;
    double last_ = 0;
};

// The savings of one year. What comes in during it counts for half of it.
class SavingYear {
  public:
    SavingYear(const NeedsYear& year, const NeedsYear& before, int block)
        : year_(year), before_(before), block_(block) {}

    void Fill(double added, bool beforeTax, bool atOnce) {
        const double tax = beforeTax ? added * year_[Need::TaxRateOnSaving] / 100 : 0;
        At(kAdded) = added;
        At(kTax) = tax;
        AddReturn(added - tax, atOnce);
        At(kBalance) = Before(kBalance) + added - tax + At(kReturnBelow) + At(kReturnAbove);
        At(kBelow) = std::min(At(kBalance), Shortfall());
        At(kAbove) = At(kBalance) - At(kBelow);
        At(kMargin) = year_[Need::CapitalBeforeShortfall] - Shortfall() + At(kBalance);
    }

  private:
    double& At(int place) const { return year_[block_ + place]; }
    double Before(int place) const { return before_[block_ + place]; }
    double Shortfall() const { return year_[Need::Shortfall]; }

    void AddReturn(double saved, bool atOnce) const {
        const double balance = Before(kBalance) + saved;
        const double below = std::min(balance, Shortfall());
        double averageBelow = (Before(kBelow) + below) / 2;
        double averageAbove = (Before(kAbove) + balance - below) / 2;
        if (atOnce) {
            // A shortfall that takes all of it leaves nothing to earn the other return.
            const double taken = std::min(saved, Shortfall() - below);
            averageBelow += taken / 2;
            averageAbove += (saved - taken) / 2;
        }
        At(kReturnBelow) =
            NotNegative(averageBelow) * year_[Need::ReturnOnMoneyThatCoversAShortfall] / 100;
        At(kReturnAbove) = NotNegative(averageAbove) * year_[Need::ReturnOnNewSavings] / 100;
    }

    const NeedsYear year_;
    const NeedsYear before_;
    const int block_;
};

}  // namespace

SavingResult SavingPlan::Simulate(const Saving& saving) {
    const double reserve = table_.Plan(PlanCell::EmergencyReserve);
    DepositYears asked(saving.Asked);
    DepositYears settled(saving.Settled);
    SavingResult result{saving.Asked.Amount, 0, firstTested_, years_,
                        std::numeric_limits<double>::max()};
    for (int year = 1; year <= years_; ++year) {
        SavingYear(table_[year], table_[year - 1], saving.Block)
            .Fill(asked.In(year) + settled.In(year), saving.BeforeTax, saving.AtOnce);
        const double margin = table_[year][saving.Block + kMargin] - reserve;
        if (year < firstTested_ || margin >= result.Margin) continue;
        result.Margin = margin;
        result.CriticalYear = year;
    }
    result.LastAmount = asked.Last();
    return result;
}

SavingResult SavingPlan::Solve(Saving saving) {
    // Even before the highest taxes so many times of what lacks would do, if it came in time.
    constexpr double kMost = 8;
    constexpr double kCent = 0.01;
    const auto attempt = [&](double amount) {
        saving.Asked.Amount = amount;
        return Simulate(saving);
    };
    const auto isTooLittle = [&](double amount) { return !attempt(amount).Enough(); };
    const SavingResult without = attempt(0);
    if (without.Enough()) return without;
    const double most = -without.Margin * kMost;
    if (isTooLittle(most)) return attempt(0);
    return attempt(Narrow({0, most}, kCent, isTooLittle).High);
}

}  // namespace zintra
