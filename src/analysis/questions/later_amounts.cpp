/*
 * Finds amounts of a scenario that run on past a year in which the Common Data begin a new amount,
 * and asks whether the scenario should follow. YearOfLostAmount looks for that year in each data
 * set, and AskAboutLostAmount works out what to propose. Both read the same set under two
 * profiles: a ProfileScope switches the plan to the Common Data until the scope ends, so it
 * matters on which side of it a value is read.
 */
#include <algorithm>
#include <cmath>

#include "analysis/questions/rules.h"
#include "core/entry_amount.h"
#include "core/names.h"

namespace zintra {

namespace {

constexpr int kMore[] = {Line::Rent,
                         Line::ClientPensionIncome,
                         Line::SpousePensionIncome,
                         Line::SocialSecurityIncome,
                         Line::ClientWages,
                         Line::SpouseWages};

// Not one that counts in its own year alone.
bool IsLastingAmount(const std::string& entry) {
    return IsOwnAmount(entry) && !entry.starts_with('$');
}

// The first year in which the plan itself has another amount, while an earlier one of the scenario
// goes on; 0 without one.
int YearOfLostAmount(const Plan& plan, const EnteredSet& set) {
    constexpr double kApart = 0.01;  // of the amount
    const int line = set.Type();
    for (int year = 2; year <= plan.ComputedYears(); ++year) {
        const bool goesOn = set.IsOwnEntry(line, year - 1) && set.IsOwnEntry(line, year) &&
                            !set.IsEnteredAnew(line, year);
        if (!goesOn || IsChangeOfPlannedDeath(plan, year)) continue;
        // Must be read before the scope below begins; after it the same call gives the amount of
        // the Common Data.
        const double amount = set(line, year);
        const ProfileScope base(plan, Profile::CommonData);
        const double planned = set(line, year);
        // With 12000 planned and 10000 in the scenario, the gap of 2000 is over 1% of the plan, or
        // 120, and the year counts. Under the Common Data themselves nothing is found, as the year
        // can't be both entered anew and not.
        if (set.IsEnteredAnew(line, year) && IsLastingAmount(set.Entry(line, year)) &&
            std::abs(planned - amount) > kApart * planned) {
            return year;
        }
    }
    return 0;
}

// The loop has no upper end: call it only for a set that has an entry of its own in some year, as
// YearOfLostAmount has made sure.
int FirstOwnYear(const EnteredSet& set) {
    int year = 1;
    while (!set.IsOwnEntry(set.Type(), year)) ++year;
    return year;
}

Slip AskAboutLostAmount(const Plan& plan, const EnteredSet& set, int year) {
    const int line = set.Type();
    const auto planned = [&](int in) {
        const ProfileScope base(plan, Profile::CommonData);
        return set(line, in);
    };
    const double before = planned(year - 1);
    // With 30000 against 40000 in the year before, the share is 0.75, so a planned 50000 becomes
    // 37500. Without an earlier planned amount the new one is taken whole.
    const double share = before > 0 ? set(line, year - 1) / before : 1;
    const auto usual = NewAmountInProportion(plan, set, year, planned(year) * share);
    return Question(
        "later amounts", Slip{line, set.Dsi(), line, year, set.Title(), {}, plan.ActiveProfile},
        "The Common Data have # in #, but what the scenario # has from # on goes on there with "
        "#. In proportion, enter #.",
        planned(year), plan.CalendarYear(year), std::string(ProfileName(plan.ActiveProfile)),
        plan.CalendarYear(FirstOwnYear(set)), set(line, year), usual);
}

}  // namespace

// A new amount in a scenario goes on to the end of the plan.
std::vector<Slip> AskAboutLaterAmounts(const Plan& plan) {
    std::vector<Slip> questions;
    const auto ask = [&](int setType) {
        for (const EnteredSet& set : SetsOf(plan, setType)) {
            const int year = YearOfLostAmount(plan, set);
            if (year != 0) questions.push_back(AskAboutLostAmount(plan, set, year));
        }
    };
    std::ranges::for_each(kLivingExpenses, ask);
    std::ranges::for_each(kMore, ask);
    return questions;
}

}  // namespace zintra
