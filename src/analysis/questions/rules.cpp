#include "analysis/questions/rules.h"

#include <algorithm>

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

double WagesWithout(const Plan& plan, const Event& event) {
    const ProfileScope base(plan, Profile::CommonData);
    return plan.GetLineValue(WagesLine(event.Affected), event.Year);
}

double BusinessIncomeWithout(const Plan& plan, const Event& event) {
    const ProfileScope base(plan, Profile::CommonData);
    return plan.GetLineValue(BusinessLine(event.Affected), event.Year);
}

NewAmount::NewAmount(const Plan& plan, const EnteredSet& set, int year, double amount,
                     int growthFrom) {
    const auto enter = [&](int row, const std::string& text) {
        Entries.push_back({set.Type(), row, text});
        Text +=
            (Text.empty() ? "" : ", and ") + text + " in " + std::to_string(plan.CalendarYear(row));
    };
    enter(year, DecimalText(RoundHalfUp(amount)));
    const ProfileScope base(plan, Profile::CommonData);
    const std::string growth = set.Entry(set.Type(), MaxInt(growthFrom, year) + 1);
    if (year < plan.PlanYears() && growth.starts_with("%")) enter(year + 1, growth);
}

}  // namespace zintra
