// Takes money out of an account, a share holding or a lot of bonds in the middle of a projection.
//
// The consolidation of the set carries it through all years again; what cash management takes out
// stands among its results, so that later years and further withdrawals build on it.
#pragma once

#include "consolidation/consolidation.h"
#include "engine/cash_flow_funds.h"

namespace zintra {

class AssetProjection {
  public:
    explicit AssetProjection(CashStep& step);

    static bool CanProject(const Plan& plan, int setType);

    // Asks the asset for more cash in the year in work than before, or for less. Returns the cash
    // that this has raised: it counts the income that the asset loses.
    double Withdraw(int setLine, double cash);
    double Withdrawn() const;  // in the year from the asset of the last call

    // As if nothing had ever been taken out.
    void Restore(int setLine);

  private:
    void Open(int setLine);
    void Project();
    void Store();
    double CashOfYear() const;

    CashStep& step_;
    ConsolidationRun consolidation_;
    LoadedSet set_;
    SetWork work_;
    int opened_ = 0;  // main set line
};

}  // namespace zintra
