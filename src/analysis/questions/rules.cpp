#include "analysis/questions/rules.h"

#include "core/entry_amount.h"
#include "core/names.h"

namespace zintra {

std::optional<Event> DeathIn(const Plan& plan) {
    const int scenario = plan.ActiveProfile;
    const int client = DeathOf(plan, Person::Client);
    const int spouse = DeathOf(plan, Person::Spouse);
    const Person dead = spouse < client ? Person::Spouse : Person::Client;
    const int year = MinInt(client, spouse);
    if (!IsForTwo(plan) || client == spouse || year < 1 || year >= plan.ComputedYears() ||
        (scenario != Profile::Retirement && scenario != DeathProfile(dead))) {
        return {};
    }
    return Event{dead, year, scenario};
}

std::optional<Event> DisabilityIn(const Plan& plan) {
    const int scenario = plan.ActiveProfile;
    for (const Person person : EachPerson) {
        const int year = EventsOf(plan, person).EarningsEnd;
        if (scenario != DisabilityProfile(person) || year < 1 || year >= plan.ComputedYears() ||
            year >= RetirementIndex(plan, person)) {
            continue;
        }
        return Event{person, year, scenario};
    }
    return {};
}

bool IsAnswered(const EnteredSet& set, int line, const Event& event) {
    int year = event.Year;
    while (year <= EntryTexts::Last && !set.IsOwnEntry(line, year)) ++year;
    const bool isPlanned = event.Scenario <= Profile::Retirement;
    return year <= EntryTexts::Last || (isPlanned && (set.IsEnteredAnew(line, event.Year) ||
                                                      set.IsEnteredAnew(line, event.Year + 1)));
}

std::string WhatHappens(const Plan& plan, const Event& event) {
    return FirstNameOf(plan, event.Affected) +
           (event.Scenario >= Profile::ClientDisability ? " is disabled" : " has died");
}

double WagesWithout(const Plan& plan, const Event& event) {
    const ProfileScope base(plan, Profile::CommonData);
    return plan.GetLineValue(WagesLine(event.Affected), event.Year);
}

double BusinessIncomeWithout(const Plan& plan, const Event& event) {
    const ProfileScope base(plan, Profile::CommonData);
    return plan.GetLineValue(BusinessLine(event.Affected), event.Year);
}

AdvisedEntries AmountUntil(const Plan& plan, int line, int year, double amount, int end) {
    AdvisedEntries entries(plan, line);
    entries.Add(year, DecimalText(amount));
    const double growth = plan.GetLineValue(Line::TaxInflationRate, year);
    if (growth > 0 && year + 1 < end) entries.Add(year + 1, "%" + DecimalText(growth));
    if (end <= plan.PlanYears()) entries.Add(end, "0");
    return entries;
}

AdvisedEntries PartOfPlan(const Plan& plan, const EnteredSet& set, int year, double part) {
    const int line = set.Type();
    const auto change = [](double by) {
        return "%" + DecimalText(RoundHalfUp(1000 * (by - 1)) / 10);
    };
    const auto isNewAmount = [&](int in) {
        return set.IsEnteredAnew(line, in) && IsOwnAmount(set.Entry(line, in));
    };
    // As a change of the year before, so that it follows the plan's own amounts.
    const auto amount = [&](int in, double share) {
        const double before = set(line, in - 1);
        if (before > 0) return change(set(line, in) / before * share);
        return DecimalText(RoundHalfUp(set(line, in) * part));
    };
    AdvisedEntries entries(plan, line);
    const bool goesOn = set(line, year - 1) > 0 && !isNewAmount(year);
    entries.Add(year, goesOn ? change(part) : amount(year, part));
    for (int later = year + 1; later <= plan.PlanYears(); ++later) {
        const std::string entry = set.Entry(line, later);
        if (entry.starts_with('$')) continue;
        const std::string& last = entries.All().back().Text;
        const std::string next = set(line, later) == 0   ? "0"
                                 : !IsOwnAmount(entry)   ? entry
                                 : isNewAmount(later)    ? amount(later, 1)
                                 : last.starts_with('%') ? "%0"
                                                         : last;
        if (next != last) entries.Add(later, next);
    }
    return entries;
}

double PartOfWorkingLife(const Plan& plan, const Event& event) {
    constexpr double kUsualStart = 22;  // age
    const Person person = event.Affected;
    const double entered = SocialSecurityEntry(plan, SocialSecurityField::AgeWorkBegan, person);
    const double start = DateOf(plan, PersonalDate::BirthYear, person) +
                         (entered > 0 ? entered : kUsualStart) - plan.FirstPlanYear() + 1;
    return SmallerOf(NotNegative(event.Year - start) / (RetirementIndex(plan, person) - start), 1);
}

}  // namespace zintra
