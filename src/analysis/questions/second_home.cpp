/*
 * Asks whether a second home that is planned for after a death will still be bought. It takes the
 * first purchase after the death for each home, and advises a 0 for the home and for what is paid
 * for it that year. The price can stand in other items, so one question can consist of several
 * slips, held together by the same About.
 */
#include "analysis/questions/rules.h"
#include "core/names.h"
#include "engine/slips/property_lines.h"

namespace zintra {

// Planned for two, and hardly bought by the survivor.
std::vector<Slip> AskAboutSecondHome(const Plan& plan) {
    constexpr int kHome = Line::VacationHome;
    constexpr int kPrice = Line::PurchaseOfAssets;
    constexpr double kLeast = 0.1;  // of its value, that is paid at once
    const std::optional<Event> death = DeathIn(plan);
    // DeathIn also finds the death at the end of a long life in the Retirement, which is not asked
    // about here.
    if (!death || !IsAboutDeath(plan.ActiveProfile)) return {};
    std::vector<Slip> questions;
    for (const EnteredSet& home : SetsOf(plan, kHome)) {
        int year = death->Year + 1;
        while (year <= plan.ComputedYears() && !IsBoughtIn(home, kHome, year)) ++year;
        // Anything the scenario has of its own for this home is taken as the planner's answer.
        if (year > plan.ComputedYears() || home.HasOwnEntries(kHome)) continue;
        const double value = home(kHome, year);
        Slip asked{kHome, home.Dsi(), kHome, year, home.Title(), {}, death->Scenario};
        AdvisedEntries entries(plan, kHome);
        entries.Add(kHome, year, "0");
        if (home.HasEntries(kPrice)) entries.Add(kPrice, year, "0");
        questions.push_back(
            Question("second home", std::move(asked),
                     "This second home of # is bought in #, though # has died. If it isn't, enter "
                     "#.",
                     value, plan.CalendarYear(year), FirstNameOf(plan, death->Affected), entries));
        // A copy, since the next push_back can move the slips and leave a reference dangling.
        const std::string about = questions.back().About;
        for (const EnteredSet& price : SetsOf(plan, kPrice)) {
            // For a home of 300,000 a new payment of 40,000 in that year is taken as part of its
            // price, one of 20,000 is not.
            if (!price.IsEnteredAnew(kPrice, year) || price(kPrice, year) < kLeast * value) {
                continue;
            }
            questions.push_back(Question(
                "second home",
                Slip{kPrice, price.Dsi(), kPrice, year, price.Title(), {}, death->Scenario},
                "If the second home isn't bought, enter #.", price.Advise(kPrice, year, "0")));
            // Question has named it after the item of the price. Under the name of the home, and
            // right behind it, it is tried and asked together with the home.
            questions.back().About = about;
        }
    }
    return questions;
}

}  // namespace zintra
