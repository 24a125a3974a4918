#include "engine/asset_projection.h"

#include <algorithm>

namespace zintra {

namespace {

constexpr int kWithdrawals = 19;  // the result that keeps them, by year

using ClassRoutine = void (*)(SetWork&);

ClassRoutine RoutineOf(ConsolidationClass type) {
    switch (type) {
        case ConsolidationClass::Account:
            return ConsolidateAmountSet;
        case ConsolidationClass::Shares:
            return ConsolidateShareHolding;
        case ConsolidationClass::Bonds:
            return ProjectBondHolding;
        default:
            return nullptr;
    }
}

bool HoldsAmounts(std::span<const double> values) {
    return std::ranges::any_of(values, [](double value) { return value != 0; });
}

}  // namespace

AssetProjection::AssetProjection(CashStep& step)
    : step_(step),
      consolidation_(step.Run.Household),
      set_(step.Run.Household),
      work_(PrepareWork(consolidation_, set_)) {}

bool AssetProjection::CanProject(const Plan& plan, int setType) {
    return RoutineOf(plan.SetTypes[static_cast<std::size_t>(setType)].ConsolidationClass());
}

double AssetProjection::Withdraw(int setLine, double cash) {
    Open(setLine);
    const double before = CashOfYear();
    work_.CashYear = step_.Run.Index();
    work_.CashNeeded = cash;
    Project();
    return CashOfYear() - before;
}

double AssetProjection::Withdrawn() const {
    return work_.Result(kWithdrawals, step_.Run.Index());
}

void AssetProjection::Restore(int setLine) {
    Open(setLine);
    std::ranges::fill(set_.ConsolidatedValues.Row(kWithdrawals), 0.0);
    work_.CashNeeded = 0;
    Project();
}

void AssetProjection::Open(int setLine) {
    if (setLine == opened_) return;
    const Plan& plan = step_.Run.Household;
    const SetLineRecord& record = plan.SetLine(setLine);
    set_.Open(record.SetType, record.Dsi);
    std::ranges::copy(plan.SetLineValues(set_.LineLayout[kWithdrawals].SetLine),
                      set_.ConsolidatedValues.Row(kWithdrawals).begin());
    opened_ = setLine;
}

void AssetProjection::Project() {
    for (int slot = 0; slot < SlotCount; ++slot) {
        if (slot != kWithdrawals) std::ranges::fill(set_.ConsolidatedValues.Row(slot), 0.0);
    }
    RoutineOf(set_.ConsolidationClass())(work_);
    Store();
}

void AssetProjection::Store() {
    Plan& plan = step_.Run.Household;
    const int year = step_.Run.Index();
    for (int slot = 0; slot < SlotCount; ++slot) {
        const SetItemRecord& result = set_.LineLayout[slot];
        if (result.Line == 0) continue;
        const std::span<const double> values = set_.ConsolidatedValues.Row(slot);
        const double before = plan.GetSetLineValue(result.SetLine, year);
        if (result.SetLine != 0) {
            plan.SetSetLineValues(result.SetLine, values);
        } else if (HoldsAmounts(values)) {
            set_.StoreResult(slot);
        }
        if (plan.GetSetLineValue(result.SetLine, year) != before) {
            step_.ChangedLines.set(static_cast<std::size_t>(result.Line));
        }
    }
}

// What the asset pays out in the year, less what is paid into it.
double AssetProjection::CashOfYear() const {
    const Plan& plan = step_.Run.Household;
    double cash = 0;
    for (const SetItemRecord& result : set_.LineLayout) {
        const SetType& line = plan.SetTypes[static_cast<std::size_t>(result.Line)];
        const double amount = plan.GetSetLineValue(result.SetLine, step_.Run.Index());
        if (line.IsCashReceived()) cash += amount;
        if (line.IsCashPaid()) cash -= amount;
    }
    return cash;
}

}  // namespace zintra
