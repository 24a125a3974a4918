#include "analysis/questions/rules.h"

#include "core/entry_amount.h"
#include "core/names.h"

namespace zintra {

std::optional<Event> DeathIn(const Plan& plan) {
    const int scenario = plan.ActiveProfile;
    const int client = DeathOf(plan, Person::Client);
    const int spouse = DeathOf(plan, Person::Spouse);
    const Person dead = spouse < client ? Person::Spouse : Person::Client;
    const bool isPlanned = scenario == Profile::Retirement;
    const int year = MinInt(client, spouse);
    if (!IsForTwo(plan) || client == spouse || year < 1 || year >= plan.ComputedYears() ||
        (!isPlanned && scenario != DeathProfile(dead))) {
        return {};
    }
    return Event{dead, year, isPlanned ? Profile::CommonData : scenario};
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
    for (const int year : {event.Year, event.Year + 1}) {
        if (event.Scenario == Profile::CommonData ? set.IsEnteredAnew(line, year)
                                                  : set.IsOwnEntry(line, year)) {
            return true;
        }
    }
    return false;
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

bool IsChangeOfPlannedDeath(const Plan& plan, int year) {
    if (!IsAboutDeath(plan.ActiveProfile)) return false;
    double death = plan.CalendarYear(plan.PlanYears());
    for (const Person person : EachPerson) {
        const double birth = DateOf(plan, PersonalDate::BirthYear, person);
        const double age = DateOf(plan, PersonalDate::LifeExpectancy, person);
        if (birth > 0 && age > 0) death = SmallerOf(death, birth + age);
    }
    const int after = plan.CalendarYear(year) - static_cast<int>(death);
    return after == 0 || after == 1;
}

AdvisedEntries AmountUntil(const Plan& plan, int line, int year, double amount, int end) {
    AdvisedEntries entries(plan, line);
    entries.Add(year, DecimalText(amount));
    const double growth = plan.GetLineValue(Line::TaxInflationRate, year);
    if (growth > 0 && year + 1 < end) entries.Add(year + 1, "%" + DecimalText(growth));
    if (end <= plan.PlanYears()) entries.Add(end, "0");
    return entries;
}

AdvisedEntries NewAmount(const Plan& plan, const EnteredSet& set, int year, double amount,
                         int growthFrom) {
    AdvisedEntries entries(plan, set.Type());
    entries.Add(year, DecimalText(RoundHalfUp(amount)));
    const ProfileScope base(plan, Profile::CommonData);
    const std::string growth = set.Entry(set.Type(), MaxInt(growthFrom, year) + 1);
    if (year < plan.PlanYears() && growth.starts_with("%")) entries.Add(year + 1, growth);
    return entries;
}

// With the growth behind each of the later amounts.
AdvisedEntries NewAmountInProportion(const Plan& plan, const EnteredSet& set, int year,
                                     double amount) {
    AdvisedEntries entries = NewAmount(plan, set, year, amount);
    const ProfileScope base(plan, Profile::CommonData);
    const int line = set.Type();
    const double planned = set(line, year);
    if (planned <= 0) return entries;
    for (int later = entries.All().back().Row + 1; later <= plan.PlanYears(); ++later) {
        const std::string entry = set.Entry(line, later);
        if (!set.IsEnteredAnew(line, later) || IsChangeOfPlannedDeath(plan, later)) continue;
        if (entry.starts_with('%')) {
            if (entry != entries.All().back().Text) entries.Add(later, entry);
        } else if (IsOwnAmount(entry) && !entry.starts_with('$')) {
            entries.Add(later, DecimalText(RoundHalfUp(set(line, later) * amount / planned)));
        }
    }
    return entries;
}

}  // namespace zintra
