// Pensions for work without Social Security tax, beside estimated benefits.
#include <algorithm>
#include <cmath>

#include "core/names.h"
#include "core/tables/wage_base.h"
#include "engine/recalc.h"
#include "engine/slips/rules.h"

namespace zintra {

namespace {

constexpr double kMostOffOwn = 12 * 885.0 / 2;  // in 2017

std::vector<EnteredSet> BenefitsOf(const Plan& plan, Person person) {
    std::vector<EnteredSet> entered = SetsOf(plan, Line::SocialSecurityIncome);
    std::ranges::copy(SetsOf(plan, Line::SocialSecurityOther), std::back_inserter(entered));
    std::erase_if(entered,
                  [&](const EnteredSet& set) { return OwnerOf(plan, set.Dsi()) != person; });
    return entered;
}

// What the law leaves of the benefit that is estimated in a scenario, from its first year beside
// the pension on. The own one loses half of the pension, up to half of the formula's first step,
// and one on the other's record two thirds of it (42 U.S.C. 415(a)(7), 402(k)(5)).
AdvisedEntries BenefitLeft(const Plan& plan, Person person, int scenario, int line) {
    constexpr int kYearOfMost = 2017;
    const int pensions =
        person == Person::Client ? Line::ClientPensionIncome : Line::SpousePensionIncome;
    Plan estimated = plan;
    for (const EnteredSet& set : BenefitsOf(plan, person)) estimated.DeleteSet(set.Dsi());
    Computation(estimated).SelectAlternative(scenario);
    AdvisedEntries left(plan, line);
    for (int year = 1; year <= plan.PlanYears() && left.All().empty(); ++year) {
        const double benefit = estimated.GetLineValue(BenefitLine(person), year);
        const double pension = estimated.GetLineValue(pensions, year);
        if (benefit < 1 || pension < 1) continue;
        // Who lives with the other can draw half of that benefit.
        const bool isOwn =
            !IsAboutDeath(scenario) &&
            benefit > estimated.GetLineValue(BenefitLine(OtherOf(person)), year) / 2 + 1;
        const double most = kMostOffOwn * std::pow(SocialSecurityTable::UsualWageGrowth,
                                                   plan.CalendarYear(year) - kYearOfMost);
        const double off = isOwn ? SmallerOf(pension / 2, most) : pension * 2 / 3;
        const double growth = plan.GetLineValue(Line::TaxInflationRate, year);
        left.Add(year, DecimalText(RoundHalfUp(NotNegative(benefit - off))));
        if (benefit > off && growth > 0 && year < plan.PlanYears()) {
            left.Add(year + 1, "%" + DecimalText(growth));
        }
    }
    return left;
}

}  // namespace

// The estimate takes nothing off. What is entered replaces it in every scenario, also where a
// survivor would get more.
void CheckExemptPension(const Plan& plan, Slips& slips) {
    const bool isEstimated = std::ranges::any_of(EachPerson, [&](Person worker) {
        return SocialSecurityEntry(plan, SocialSecurityField::AgeWorkBegan, worker) > 0;
    });
    for (const Person person : EachPerson) {
        const int wages =
            person == Person::Client ? Line::ClientExemptWages : Line::SpouseExemptWages;
        // Who has other pay, too, can draw it for that.
        const bool isForExemptWork =
            !SetsOf(plan, wages).empty() && SetsOf(plan, WagesLine(person)).empty();
        if (!isEstimated || !isForExemptWork) continue;
        const std::vector<EnteredSet> entered = BenefitsOf(plan, person);
        if (entered.empty()) {
            constexpr int kLine = Line::SocialSecurityIncome;
            const AdvisedEntries left = BenefitLeft(plan, person, Profile::Retirement, kLine);
            if (left.All().empty()) continue;
            Slip benefits{
                kLine, Slip::NewSet, kLine, left.All().front().Row, "Social Security Income", {}};
            benefits.Kinds.PlanOwnerCode =
                person == Person::Client ? OwnerCode::Client : OwnerCode::Spouse;
            slips.Add(
                std::move(benefits),
                "# draws a pension for work without Social Security tax. By law half of it is "
                "taken off the own benefit, up to # a year, and two thirds off that of a "
                "spouse or survivor. The plan takes nothing off: enter #.",
                FirstNameOf(plan, person), kMostOffOwn, left);
        } else if (HasSpouse(plan)) {
            const EnteredSet& own = entered.front();
            const int line = own.Type();
            const int scenario = DeathProfile(OtherOf(person));
            const AdvisedEntries left = BenefitLeft(plan, person, scenario, line);
            if (left.All().empty()) continue;
            const Slip::Entry& first = left.All().front();
            const bool isMore = LeadingNumber(first.Text) > own(line, first.Row) + 1;
            const bool isAnswered = [&] {
                const ProfileScope death(plan, scenario);
                return own.HasOwnEntries(line);
            }();
            if (!isMore || isAnswered) continue;
            slips.Add(
                Slip{line, own.Dsi(), line, first.Row, own.Title(), {}, scenario},
                "#'s benefits stay the same when # has died. By law a survivor gets what the dead "
                "had, less two thirds of the own pension: enter #.",
                FirstNameOf(plan, person), FirstNameOf(plan, OtherOf(person)), left);
        }
    }
}

}  // namespace zintra
