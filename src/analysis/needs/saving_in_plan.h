// Savings that are part of the plan: a copy of it receives them, invests them where its own surplus
// goes, and uses them when money is short. With them the household keeps its other savings for
// longer, pays other taxes and borrows less, which no fund beside the plan can know.
#pragma once

#include <map>
#include <vector>

#include "analysis/needs/saving.h"
#include "core/plan.h"
#include "engine/recalc.h"

namespace zintra {

class SavingInPlan : public SavingPlan {
  public:
    // The table has the figures of the plan as it was computed without the savings.
    SavingInPlan(const Plan& plan, NeedsTable& table, int years, TimeLimit* limit = nullptr);

    // Only where cash management balances every year the plan uses what it has.
    static bool CanProve(const Plan& plan, int years);

    // Both raise InvalidCall when the copy can't be computed, or not within the limit.
    SavingResult Simulate(const Saving& saving, int firstTested) override;
    SavingResult Solve(Saving saving, int firstTested) override;  // whole dollars, also a month
    bool IsForClient() const override { return true; }

    int Runs() const { return static_cast<int>(runs_.size()); }

  private:
    struct YearEnd {
        double Capital = 0;     // less what was borrowed for a shortfall
        double OutOfReach = 0;  // of it, in accounts that can't pay yet
    };
    using Amounts = std::vector<double>;  // by year index

    void InvestNewMoney();
    const std::vector<YearEnd>& With(const Amounts& received);
    std::vector<YearEnd> YearEndsOf(const Plan& plan, NeedsTable& table) const;
    double TaxOn(const Saving& saving, int yearIndex, double added) const;
    void Show(const Saving& saving, const Amounts& added, const std::vector<YearEnd>& with);

    NeedsTable& table_;
    const int years_;
    SavingFund fund_;  // for a first guess
    Plan plan_;
    Computation computation_;
    int received_ = 0;  // set lines of the copy: what it receives
    int invested_ = 0;  // and, where it has no fund for its surplus, what it may invest
    std::map<Amounts, std::vector<YearEnd>> runs_;
};

}  // namespace zintra
