// Pensions for work without Social Security tax, beside estimated benefits.
#include <algorithm>

#include "core/names.h"
#include "engine/slips/rules.h"

namespace zintra {

namespace {

bool HasBenefitsOfOwn(const Plan& plan, Person person) {
    const auto isOfPerson = [&](const EnteredSet& set) {
        return OwnerOf(plan, set.Dsi()) == person;
    };
    return std::ranges::any_of(SetsOf(plan, Line::SocialSecurityIncome), isOfPerson) ||
           std::ranges::any_of(SetsOf(plan, Line::SocialSecurityOther), isOfPerson);
}

}  // namespace

// The own benefit loses half of the pension, up to half of the formula's first step, and one on the
// other's record two thirds of it (42 U.S.C. 415(a)(7), 402(k)(5)). The estimate doesn't. What is
// entered replaces it in every scenario.
void CheckExemptPension(const Plan& plan, Slips& slips) {
    constexpr int kBenefits = Line::SocialSecurityIncome;
    constexpr double kMostOffOwn = 12 * 885.0 / 2;  // in 2017
    const bool isEstimated = std::ranges::any_of(EachPerson, [&](Person worker) {
        return SocialSecurityEntry(plan, SocialSecurityField::AgeWorkBegan, worker) > 0;
    });
    for (const Person person : EachPerson) {
        const bool client = person == Person::Client;
        const int wages = client ? Line::ClientExemptWages : Line::SpouseExemptWages;
        const int pensions = client ? Line::ClientPensionIncome : Line::SpousePensionIncome;
        const int year = MaxInt(UsualYearOfBenefits(plan, person) - plan.FirstPlanYear() + 1, 1);
        // Who has other pay, too, can draw it for that.
        const bool isForExemptWork =
            !SetsOf(plan, wages).empty() && SetsOf(plan, WagesLine(person)).empty();
        if (!isEstimated || !isForExemptWork || year > plan.PlanYears() ||
            plan.GetLineValue(pensions, year) <= 0 || HasBenefitsOfOwn(plan, person)) {
            continue;
        }
        Slip benefits{kBenefits, Slip::NewSet, kBenefits, year, "Social Security Income", {}};
        benefits.Entries = {{kBenefits, year, "0"}};
        benefits.Kinds.PlanOwnerCode = client ? OwnerCode::Client : OwnerCode::Spouse;
        slips.Add(
            std::move(benefits),
            "# draws a pension for work without Social Security tax. By law half of it is "
            "taken off the own benefit, up to # a year, and two thirds off that of a spouse or "
            "survivor. The plan takes nothing off: enter what is left in #, or 0#.",
            FirstNameOf(plan, person), kMostOffOwn, plan.CalendarYear(year),
            HasSpouse(plan) ? ", and in the scenario of " + FirstNameOf(plan, OtherOf(person)) +
                                  "'s death what is left then"
                            : std::string());
    }
}

}  // namespace zintra
