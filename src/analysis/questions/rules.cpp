/*
 * Supplies what the rules share: the event that a scenario is about, whether the planner has
 * already dealt with it, and the amounts that are usual after it. A rule first gets an Event from
 * DeathIn or DisabilityIn, and stops without one. It then passes the Event on to the other
 * functions, which take the person, the year and the scenario from it. What would have been
 * without the event is read from the Common Data, under a ProfileScope that lasts until the
 * function returns.
 */
#include "analysis/questions/rules.h"

#include <cmath>

#include "core/names.h"
#include "tax/set_lines.h"

namespace zintra {

std::optional<Event> DeathIn(const Plan& plan) {
    const int scenario = plan.ActiveProfile;
    const int client = DeathOf(plan, Person::Client);
    const int spouse = DeathOf(plan, Person::Spouse);
    const Person dead = spouse < client ? Person::Spouse : Person::Client;
    const int year = MinInt(client, spouse);
    // Two deaths in one year leave no survivor. The year must also lie before the last computed
    // one, so that at least one year of the survivor can be read.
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
        // Earnings that end at retirement or later aren't ended by a disability.
        if (scenario != DisabilityProfile(person) || year < 1 || year >= plan.ComputedYears() ||
            year >= RetirementIndex(plan, person)) {
            continue;
        }
        return Event{person, year, scenario};
    }
    return {};
}

bool IsAnswered(const EnteredSet& set, int line, const Event& event) {
    // An entry from before the event says nothing of the time after it, so the search begins in
    // its year.
    int year = event.Year;
    while (year <= EntryTexts::Last && !set.IsOwnEntry(line, year)) ++year;
    // With a death in year 20 a new entry in 20 or 21 is enough here, even if it isn't the
    // scenario's own.
    const bool isPlanned = event.Scenario <= Profile::Retirement;
    return year <= EntryTexts::Last || (isPlanned && (set.IsEnteredAnew(line, event.Year) ||
                                                      set.IsEnteredAnew(line, event.Year + 1)));
}

std::vector<Slip> AtOnce(std::vector<Slip> questions) {
    // FindQuestions tries, counts and asks slips with the same About as one question. An empty
    // list never gets to front().
    for (Slip& question : questions) question.About = questions.front().About;
    return questions;
}

std::string WhatHappens(const Plan& plan, const Event& event) {
    // The disabilities are the last scenarios, so what is neither Common Data nor one of these is
    // told as a death.
    const bool hasRetired = event.Scenario == Profile::CommonData;
    const bool isDisabled = event.Scenario >= Profile::ClientDisability;
    return FirstNameOf(plan, event.Affected) + (hasRetired   ? " has retired"
                                                : isDisabled ? " is disabled"
                                                             : " has died");
}

double WagesWithout(const Plan& plan, const Event& event) {
    // In the scenario itself the event may already have ended these wages.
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
    // With 24,000 in year 10 and an end in 15 the growth is entered in 11 and the 0 in 15. If the
    // end is 11, that row is left to the 0.
    if (amount > 0 && growth > 0 && year + 1 < end)
        entries.Add(year + 1, "%" + DecimalText(growth));
    // An end after the last year of the plan needs no 0: the amount then runs on.
    if (end <= plan.PlanYears()) entries.Add(end, "0");
    return entries;
}

double EarnedPartOfPension(const Plan& plan, const Event& event) {
    constexpr double kUsualStart = 22;  // age
    const Person person = event.Affected;
    const double entered = SocialSecurityEntry(plan, SocialSecurityField::AgeWorkBegan, person);
    // Turns a calendar year into an index, where the first year of the plan is 1. Born in 1980, at
    // work from 22 and with a plan from 2022 on, somebody began in -19.
    const double start = DateOf(plan, PersonalDate::BirthYear, person) +
                         (entered > 0 ? entered : kUsualStart) - plan.FirstPlanYear() + 1;
    const int retirement = RetirementIndex(plan, person);
    // An event in year 11 and retirement in 21 give 30 of 40 years, or 0.75. It stays between 0
    // and 1, also when the event comes before work or after retirement.
    const double years = SmallerOf(NotNegative(event.Year - start) / (retirement - start), 1);
    const ProfileScope base(plan, Profile::CommonData);
    const auto payBefore = [&](int year) {
        return AllEarnings(plan, person, MaxInt(MinInt(year - 1, plan.PlanYears()), 1));
    };
    const double last = payBefore(event.Year);
    const double planned = payBefore(retirement);
    // If the last pay is 60,000 and would have grown to 80,000, the 0.75 of the years becomes
    // 0.5625. Pay that doesn't grow, or is 0, leaves the years alone to count.
    return last > 0 && planned > last ? years * last / planned : years;
}

bool IsOutdated(const EnteredSet& pension, int year, double part, double most) {
    constexpr double kClear = 0.1;  // of the part: not after each year that has passed
    const std::string entry = pension.Entry(pension.Type(), year);
    // The part is the number behind the '*'. Without one find gives npos, npos + 1 is 0, and the
    // entry is read from its start.
    const double entered = LeadingNumber(entry.substr(entry.find('*') + 1));
    // If the part is now 0.4, an entered 0.35 is outdated and 0.38 is not. With a most of 0.5 an
    // entered 0.6 is left alone.
    return pension.IsOwnEntry(pension.Type(), EntryTexts::Typed) && entry.starts_with('?') &&
           entered <= most && std::abs(entered - part) > kClear * part;
}

}  // namespace zintra
