#include "consolidation/plans_at_work.h"

#include <algorithm>

#include "core/characteristics.h"
#include "core/household.h"
#include "core/retirement_terms.h"
#include "platform/number.h"

namespace zintra {

namespace {

// Contributions to a 457 plan don't make their owner one who has a retirement plan.
bool CountsAsPlan(const Plan& household, const SetLineRecord& set) {
    if (!IsRetirementPlan(set.SetType) || set.SetType == Line::Ira ||
        !IsForRetirement(household, set.SetType, set.Dsi)) {
        return false;
    }
    if (set.SetType != Line::CompanyRetirementPlan) return true;
    const int kind = RoundToInt(Characteristic(household, set.Dsi, CharacteristicsField::Kind));
    constexpr std::array k457Plans{5, 6, 15, 16};
    return std::ranges::find(k457Plans, kind) == k457Plans.end();
}

}  // namespace

PlansAtWork::PlansAtWork(const Plan& household) : household_(household) {
    constexpr int kContributions[] = {Line::ClientNoncashPay,
                                      Line::SpouseNoncashPay,
                                      Line::EmployerContributions,
                                      Line::TaxedEmployerContributions,
                                      Line::ClientRetirementContributions,
                                      Line::SpouseRetirementContributions,
                                      Line::PreTaxContributions,
                                      Line::EmployeeContributions};
    for (std::vector<bool>& years : covered_) {
        years.resize(static_cast<std::size_t>(household.PlanYears() + 1));
    }
    for (const int line : kContributions) AddContributions(line);
}

void PlansAtWork::AddContributions(int line) {
    for (const int setLine : household_.SetLinesOf(line)) {
        const SetLineRecord& set = household_.SetLine(setLine);
        if (!CountsAsPlan(household_, set)) continue;
        const bool spouse = OwnerOf(household_, set.Dsi) == Person::Spouse;
        std::vector<bool>& years = covered_[spouse ? 1 : 0];
        for (std::size_t year = 1; year < years.size(); ++year) {
            if (household_.GetSetLineValue(setLine, static_cast<int>(year)) > 0) years[year] = true;
        }
    }
}

bool PlansAtWork::Covers(Person person, int yearIndex) const {
    return covered_[person == Person::Spouse ? 1 : 0][static_cast<std::size_t>(yearIndex)];
}

int PlansAtWork::KindInYear(int kind, Person owner, int yearIndex) const {
    if (kind != AccountKind::Traditional) return kind;
    if (Covers(owner, yearIndex)) return AccountKind::PlanAtWork;
    const FilingStatus status = StatusIn(household_, yearIndex);
    const bool married = status == FilingStatus::Joint || status == FilingStatus::MarriedSeparate;
    return married && Covers(OtherOf(owner), yearIndex) ? AccountKind::OnlySpouseHasPlan
                                                        : AccountKind::NoPlanAtWork;
}

}  // namespace zintra
