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

// The own benefit loses half of the pension, up to half of the formula's first step, and one on the
// other's record two thirds of it (42 U.S.C. 415(a)(7), 402(k)(5)).
std::string TakenByExemptPension(const Plan& plan, Person person, double pension) {
    constexpr double kMostOffOwn = 12 * 885.0 / 2;  // in 2017
    const auto hasWorked = [&](Person worker) {
        return SocialSecurityEntry(plan, SocialSecurityField::AgeWorkBegan, worker) > 0;
    };
    std::string taken;
    if (hasWorked(person)) {
        taken = "up to " + GroupedText(SmallerOf(kMostOffOwn, pension / 2)) +
                " a year off the own benefit";
    }
    if (HasSpouse(plan) && hasWorked(OtherOf(person))) {
        taken += (taken.empty() ? "" : " and ") + GroupedText(pension * 2 / 3) +
                 " off that of a spouse or survivor";
    }
    return taken;
}

// An entered benefit replaces the estimate of every scenario.
std::string AfterADeath(const Plan& plan, Person person) {
    const Person other = OtherOf(person);
    if (!HasSpouse(plan) ||
        SocialSecurityEntry(plan, SocialSecurityField::AgeWorkBegan, other) <= 0) {
        return "";
    }
    return " In the scenario of " + FirstNameOf(plan, other) +
           "'s death enter what is left of a survivor's benefit.";
}

}  // namespace

// A pension for work without Social Security tax lowers the benefits that the plan estimates.
void CheckExemptPension(const Plan& plan, Slips& slips) {
    constexpr int kBenefits = Line::SocialSecurityIncome;
    for (const Person person : EachPerson) {
        const bool client = person == Person::Client;
        const int wages = client ? Line::ClientExemptWages : Line::SpouseExemptWages;
        const int pensions = client ? Line::ClientPensionIncome : Line::SpousePensionIncome;
        const int year = MaxInt(UsualYearOfBenefits(plan, person) - plan.FirstPlanYear() + 1, 1);
        // Who has other pay, too, can draw it for that.
        const bool isForExemptWork =
            !SetsOf(plan, wages).empty() && SetsOf(plan, WagesLine(person)).empty();
        if (!isForExemptWork || year > plan.PlanYears()) continue;
        double pension = 0;
        for (const EnteredSet& set : SetsOf(plan, pensions)) pension += set(pensions, year);
        const std::string taken = TakenByExemptPension(plan, person, pension);
        if (pension <= 0 || taken.empty() || HasBenefitsOfOwn(plan, person)) continue;
        Slip benefits{kBenefits, Slip::NewSet, kBenefits, year, "Social Security Income", {}};
        benefits.Entries = {{kBenefits, year, "0"}};
        benefits.Kinds.PlanOwnerCode = client ? OwnerCode::Client : OwnerCode::Spouse;
        slips.Add(
            std::move(benefits),
            "# draws a pension for work without Social Security tax. By law that takes #. The "
            "plan takes nothing off: enter what is left in #, or 0.#",
            FirstNameOf(plan, person), taken, plan.CalendarYear(year), AfterADeath(plan, person));
    }
}

}  // namespace zintra
