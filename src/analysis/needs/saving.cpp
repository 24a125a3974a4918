#include "analysis/needs/saving.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/narrowing.h"
#include "platform/number.h"

namespace zintra {

namespace {

// The savings of one year. What comes in during it counts for half of it.
class SavingYear {
  public:
    SavingYear(const NeedsYear& year, const NeedsYear& before, int block)
        : year_(year), before_(before), block_(block) {}

    void Fill(double added, bool beforeTax, bool atOnce) {
        const double tax = beforeTax ? added * year_[Need::TaxRateOnSaving] / 100 : 0;
        At(SavingBlock::Added) = added;
        At(SavingBlock::Tax) = tax;
        AddReturn(added - tax, atOnce);
        At(SavingBlock::Balance) = Before(SavingBlock::Balance) + added - tax +
                                   At(SavingBlock::ReturnBelow) + At(SavingBlock::ReturnAbove);
        At(SavingBlock::Below) = std::min(At(SavingBlock::Balance), Shortfall());
        At(SavingBlock::Above) = At(SavingBlock::Balance) - At(SavingBlock::Below);
        At(SavingBlock::Margin) =
            year_[Need::CapitalBeforeShortfall] - Shortfall() + At(SavingBlock::Balance);
    }

  private:
    double& At(int place) const { return year_[block_ + place]; }
    double Before(int place) const { return before_[block_ + place]; }
    double Shortfall() const { return year_[Need::Shortfall]; }

    void AddReturn(double saved, bool atOnce) const {
        const double balance = Before(SavingBlock::Balance) + saved;
        const double below = std::min(balance, Shortfall());
        double averageBelow = (Before(SavingBlock::Below) + below) / 2;
        double averageAbove = (Before(SavingBlock::Above) + balance - below) / 2;
        if (atOnce) {
            // A shortfall that takes all of it leaves nothing to earn the other return.
            const double taken = std::min(saved, Shortfall() - below);
            averageBelow += taken / 2;
            averageAbove += (saved - taken) / 2;
        }
        At(SavingBlock::ReturnBelow) =
            NotNegative(averageBelow) * year_[Need::ReturnOnMoneyThatCoversAShortfall] / 100;
        At(SavingBlock::ReturnAbove) =
            NotNegative(averageAbove) * year_[Need::ReturnOnNewSavings] / 100;
    }

    const NeedsYear year_;
    const NeedsYear before_;
    const int block_;
};

}  // namespace

double RoundedUp(const Deposits& deposits, double amount) {
    constexpr int kMonths = 12;
    const double step = deposits.IsMonthly ? kMonths : 1;
    return std::ceil(amount / step) * step;
}

double DepositYears::In(int yearIndex) {
    if (yearIndex < deposits_.First || yearIndex > deposits_.Last) return 0;
    last_ = next_;
    next_ *= deposits_.Growth;
    return last_;
}

SavingResult ResultOf(const Saving& saving, double lastAmount, int firstTested, int years,
                      NeedsTable& table) {
    const double reserve = table.Plan(PlanCell::EmergencyReserve);
    SavingResult result{saving.Asked.Amount, lastAmount, firstTested, years,
                        std::numeric_limits<double>::max()};
    for (int year = firstTested; year <= years; ++year) {
        const double margin = table[year][saving.Block + SavingBlock::Margin] - reserve;
        if (margin >= result.Margin) continue;
        result.Margin = margin;
        result.CriticalYear = year;
    }
    return result;
}

SavingResult SavingFund::Simulate(const Saving& saving, int firstTested) {
    DepositYears asked(saving.Asked);
    DepositYears settled(saving.Settled);
    for (int year = 1; year <= years_; ++year) {
        SavingYear(table_[year], table_[year - 1], saving.Block)
            .Fill(asked.In(year) + settled.In(year), saving.BeforeTax, saving.AtOnce);
    }
    return ResultOf(saving, asked.Last(), firstTested, years_, table_);
}

SavingResult SavingFund::Solve(Saving saving, int firstTested) {
    // Even before the highest taxes so many times of what lacks would do, if it came in time.
    constexpr double kMost = 8;
    constexpr double kCent = 0.01;
    const auto attempt = [&](double amount) {
        saving.Asked.Amount = amount;
        return Simulate(saving, firstTested);
    };
    const auto isTooLittle = [&](double amount) { return !attempt(amount).Enough(); };
    const SavingResult without = attempt(0);
    if (without.Enough()) return without;
    const double most = -without.Margin * kMost;
    if (isTooLittle(most)) return attempt(0);
    const double enough = Narrow({0, most}, kCent, isTooLittle).High;
    return attempt(isForClient_ ? RoundedUp(saving.Asked, enough) : enough);
}

}  // namespace zintra
