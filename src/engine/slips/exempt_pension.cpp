#include "engine/slips/exempt_pension.h"

#include <algorithm>
#include <cmath>

#include "core/names.h"
#include "core/tables/wage_base.h"
#include "engine/recalc.h"
#include "engine/slips/rules.h"

namespace zintra {

bool HasExemptWorkAlone(const Plan& plan, Person person) {
    return !SetsOf(plan, ExemptWagesLine(person)).empty() &&
           SetsOf(plan, WagesLine(person)).empty();
}

std::vector<EnteredSet> EnteredBenefitSetsOf(const Plan& plan, Person person) {
    std::vector<EnteredSet> entered = SetsOf(plan, Line::SocialSecurityIncome);
    std::ranges::copy(SetsOf(plan, Line::SocialSecurityOther), std::back_inserter(entered));
    std::erase_if(entered,
                  [&](const EnteredSet& set) { return OwnerOf(plan, set.Dsi()) != person; });
    return entered;
}

// The own benefit loses half of the pension, up to half of the formula's first step, and one on the
// other's record two thirds of it (42 U.S.C. 415(a)(7), 402(k)(5)).
std::optional<BenefitLeft> BenefitBesidePension(const Plan& estimated, Person person, int first) {
    constexpr int kYearOfMost = 2017;
    const int line = PensionLine(person);
    const Person other = OtherOf(person);
    const bool hasWorked =
        SocialSecurityEntry(estimated, SocialSecurityField::AgeWorkBegan, person) > 0;
    const std::vector<EnteredSet> pensions = SetsOf(estimated, line);
    for (int year = first; year <= estimated.PlanYears(); ++year) {
        const double benefit = estimated.GetLineValue(BenefitLine(person), year);
        double pension = 0;  // without what accounts pay out
        for (const EnteredSet& set : pensions) pension += set(line, year);
        if (benefit < 1 || pension < 1) continue;
        // Who lives with the other can draw half of that benefit, and without other work no more.
        const bool isOwn = hasWorked && !IsDead(estimated, other, year) &&
                           benefit > estimated.GetLineValue(BenefitLine(other), year) / 2 + 1;
        const double most =
            kMostOffOwnBenefit * std::pow(SocialSecurityTable::UsualWageGrowth,
                                          estimated.CalendarYear(year) - kYearOfMost);
        const double off = isOwn ? SmallerOf(pension / 2, most) : pension * 2 / 3;
        return BenefitLeft{year, RoundHalfUp(NotNegative(benefit - off))};
    }
    return {};
}

// The estimate takes nothing off. What is entered replaces it.
void CheckExemptPension(const Plan& plan, Slips& slips) {
    constexpr int kLine = Line::SocialSecurityIncome;
    const bool isEstimated = std::ranges::any_of(EachPerson, [&](Person worker) {
        return SocialSecurityEntry(plan, SocialSecurityField::AgeWorkBegan, worker) > 0;
    });
    for (const Person person : EachPerson) {
        if (!isEstimated || !HasExemptWorkAlone(plan, person) ||
            !EnteredBenefitSetsOf(plan, person).empty()) {
            continue;
        }
        Plan retirement = plan;
        Computation(retirement).SelectAlternative(Profile::Retirement);
        const auto left = BenefitBesidePension(retirement, person, 1);
        if (!left) continue;
        AdvisedEntries entries(plan, kLine);
        entries.Add(left->Year, DecimalText(left->Amount));
        const double growth = plan.GetLineValue(Line::TaxInflationRate, left->Year);
        if (left->Amount > 0 && growth > 0 && left->Year < plan.PlanYears()) {
            entries.Add(left->Year + 1, "%" + DecimalText(growth));
        }
        Slip benefits{kLine, Slip::NewSet, kLine, left->Year, "Social Security Income", {}};
        benefits.Kinds.PlanOwnerCode =
            person == Person::Client ? OwnerCode::Client : OwnerCode::Spouse;
        slips.Add(std::move(benefits),
                  "# draws a pension for work without Social Security tax. By law half of it is "
                  "taken off the own benefit, up to # a year, and two thirds off that of a "
                  "spouse or survivor. The plan takes nothing off: enter #.",
                  FirstNameOf(plan, person), kMostOffOwnBenefit, entries);
    }
}

}  // namespace zintra
