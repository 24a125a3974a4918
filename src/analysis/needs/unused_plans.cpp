#include "analysis/needs/unused_plans.h"

#include "analysis/needs/plan_access.h"
#include "core/retirement_terms.h"
#include "engine/cash_flow_assets.h"

namespace zintra {

namespace {

// Calls `visit` with the DSI of each plan for the owner's retirement, from this type on.
template <typename Visit>
void ForEachPlan(const Plan& plan, Person owner, int firstType, Visit visit) {
    for (int type = firstType; type <= Line::OtherRetirementPlan; ++type) {
        for (const int setLine : plan.SetLinesOf(type)) {
            const int dsi = plan.SetLine(setLine).Dsi;
            if (OwnerOf(plan, dsi) != owner || !IsForRetirement(plan, type, dsi)) continue;
            visit(type, dsi);
        }
    }
}

double Amount(const Plan& plan, int line, int dsi, int yearIndex) {
    return plan.GetSetLineValue(plan.FindSetLine(line, dsi), yearIndex);
}

bool HasPaid(const Plan& plan, int annuity, int yearIndex) {
    for (int year = 1; year <= yearIndex; ++year) {
        if (Amount(plan, Line::UntaxedRetirementWithdrawals, annuity, year) != 0) return true;
    }
    return false;
}

}  // namespace

UnusedPlans UnusedPlansOf(const Plan& plan, Person owner, int yearIndex) {
    UnusedPlans unused;
    ForEachPlan(plan, owner, Line::KeoghPlans, [&](int type, int dsi) {
        const EnteredSet account(plan, type, plan.FindSetLine(type, dsi));
        if (yearIndex < AccessTo(plan, account).First()) return;
        unused.CompanyPlans += Amount(plan, type + BalanceOffset, dsi, yearIndex);
    });
    if (yearIndex < FreeWithdrawalYear(plan, owner)) return unused;
    for (const int setLine : plan.SetLinesOf(Line::Annuities)) {
        const int dsi = plan.SetLine(setLine).Dsi;
        if (OwnerOf(plan, dsi) != owner || HasPaid(plan, dsi, yearIndex)) continue;
        unused.Annuities += Amount(plan, Line::AnnuityValue, dsi, yearIndex);
    }
    return unused;
}

double PaidIntoPlans(const Plan& plan, Person owner, int yearIndex) {
    double paid = 0;
    ForEachPlan(plan, owner, Line::Ira, [&](int, int dsi) {
        // Who pays in less there may lose what the employer adds.
        if (Amount(plan, Line::EmployerContributions, dsi, yearIndex) > 0) return;
        for (const int line : {Line::ClientRetirementContributions,
                               Line::SpouseRetirementContributions, Line::EmployeeContributions}) {
            paid += Amount(plan, line, dsi, yearIndex);
        }
    });
    return paid;
}

}  // namespace zintra
