/*
 * Asks what becomes of pensions and benefits when one of two has died. Two rules look at the death
 * that DeathIn finds: how much of the dead person's pension goes on, and what survivor's benefit
 * is left beside a pension from exempt work. The third is for the disabilities, where DeathIn
 * finds nothing: it compares the scenario with the Retirement and carries over what changes there
 * after the first death. The rules only read the plan; where a benefit must be estimated, a copy
 * is computed.
 */
#include <algorithm>

#include "analysis/questions/rules.h"
#include "core/names.h"
#include "core/station/silence.h"
#include "engine/recalc.h"
#include "engine/slips/exempt_pension.h"

namespace zintra {

namespace {

// The part of a pension that is advised for the survivor, and the most that IsOutdated still takes
// for an earlier advice.
constexpr double kUsualPension = 0.5;

// The first year from this one on that the current scenario changes for itself; 0 without one.
int FirstOwnChange(const Plan& plan, const EnteredSet& set, int year) {
    const int line = set.Type();
    while (year <= plan.PlanYears() &&
           (!set.IsOwnEntry(line, year) || !set.IsEnteredAnew(line, year))) {
        ++year;
    }
    // Indexes of the years begin with 1, so 0 is free to mean that there is none.
    return year <= plan.PlanYears() ? year : 0;
}

// The same entries, or the same part of what the current scenario has of its own.
AdvisedEntries ChangesInRetirement(const Plan& plan, const EnteredSet& set, int from) {
    const int line = set.Type();
    // Must be read before the scope below switches to the Retirement.
    const int scenario = plan.CurrentProfile;
    const ProfileScope retirement(plan, Profile::Retirement);
    const int year = FirstOwnChange(plan, set, from);
    // Without entries, which tells the caller that the Retirement changes nothing here.
    if (year == 0) return {plan, line};
    const auto amountIn = [&](int profile) {
        return plan.GetSetLineValue(plan.FindSetLine(profile, line, set.Dsi()), year);
    };
    const std::string entry = set.Entry(line, year);
    const double left = set(line, year);
    const double planned = amountIn(Profile::CommonData);
    const double own = amountIn(scenario);
    // The entry is taken over as it stands where the scenario plans the same amount as the Common
    // Data, or where it starts with '$'. So is one where either amount is 0, which also keeps the
    // division below from a planned 0.
    const bool isSame = own == planned || planned * left == 0 || entry.starts_with('$');
    // With 20,000 in the Common Data, 10,000 left in the Retirement and 16,000 in this scenario
    // the part is 0.5 * 0.8 = 0.4. That gives 8,000, again half of what the scenario has.
    return set.KeepLater(isSame ? set.Advise(line, year, entry)
                                : PartOfPlan(set, year, left / planned * own / planned));
}

}  // namespace

// One that hasn't begun yet is entered as that of a whole working life.
std::vector<Slip> AskAboutPensionOfDead(const Plan& plan) {
    const std::optional<Event> death = DeathIn(plan);
    if (!death) return {};
    std::vector<Slip> questions;
    const int line = PensionLine(death->Affected);
    for (const EnteredSet& pension : SetsOf(plan, line)) {
        // Finds the first year after the death in which the pension still pays; if there is none,
        // there is nothing to ask.
        int year = death->Year + 1;
        while (year <= plan.ComputedYears() && pension(line, year) < 1) ++year;
        // The year before is read, as the death can already change its own year.
        const bool hasBegun = pension(line, death->Year - 1) >= 1;
        // A pension that already pays is halved. Before that only the earned part counts: with
        // 0.75 earned, 0.375 is advised.
        const double left = kUsualPension * (hasBegun ? 1 : EarnedPartOfPension(plan, *death));
        // An earlier answer stops the question, unless it is such a part that no longer fits the
        // years.
        const bool isAnswered =
            IsAnswered(pension, line, *death) && !IsOutdated(pension, year, left, kUsualPension);
        if (year > plan.ComputedYears() || isAnswered) continue;
        Slip asked{line, pension.Dsi(), line, year, pension.Title(), {}, death->Scenario};
        asked.Entries = {{line, year, "0"}};  // half of it can be just enough
        const std::string name = FirstNameOf(plan, death->Affected);
        questions.push_back(Question(
            "pension of the dead", std::move(asked),
            "This pension pays # in #, though # has died. Often half of # is left: then enter #. "
            "Enter 0 when #.",
            pension(line, year), plan.CalendarYear(year), name,
            std::string(hasBegun ? "it" : "what the years of work have earned"),
            PartOfPlan(pension, year, left),
            hasBegun ? "it ends"
                     : name + " had no right to it yet, or gave up the survivor's part"));
    }
    return questions;
}

// What is entered beside a pension for work without Social Security tax is the own benefit.
std::vector<Slip> AskAboutBenefitOfSurvivor(const Plan& plan) {
    const std::optional<Event> death = DeathIn(plan);
    if (!death) return {};
    const Person survivor = OtherOf(death->Affected);
    const std::vector<EnteredSet> entered = EnteredBenefitSetsOf(plan, survivor);
    // These tests come first, because the estimate below computes a whole plan.
    if (entered.empty() || !HasExemptWorkAlone(plan, survivor)) return {};
    const EnteredSet& own = entered.front();
    const int line = own.Type();
    if (IsAnswered(own, line, *death)) return {};
    // Lives until the function returns, and so covers the whole computation of the copy.
    const Silence silence(plan.Station());
    Plan estimated = plan;
    // An entered benefit would stand in the way of the estimate. It is deleted in the copy alone,
    // so that own can still be read from the plan below.
    for (const EnteredSet& set : entered) estimated.DeleteSet(set.Dsi());
    Computation(estimated).Recalculate();
    const auto left = BenefitBesidePension(estimated, survivor, death->Year + 1);
    if (!left) return {};
    // The survivor keeps at least the own benefit: with 9,000 estimated and 12,000 entered, 12,000
    // is advised.
    const double amount = RoundHalfUp(LargerOf(left->Amount, own(line, left->Year)));
    return {Question(
        "benefit of the survivor",
        Slip{line, own.Dsi(), line, left->Year, own.Title(), {}, death->Scenario},
        "When #, # gets a survivor's benefit. By law two thirds of the pension for work without "
        "Social Security tax are taken off it: enter #.",
        WhatHappens(plan, *death), FirstNameOf(plan, survivor),
        AmountUntil(plan, line, left->Year, amount, plan.PlanYears() + 1))};
}

// What the planner has said of the years after a death in old age is right after a disability, too.
std::vector<Slip> AskAboutSurvivorOfDisabled(const Plan& plan) {
    const int client = DeathOf(plan, Person::Client);
    const int spouse = DeathOf(plan, Person::Spouse);
    // Only for the disabilities, and only if one outlives the other.
    if (plan.ActiveProfile < Profile::ClientDisability || !IsForTwo(plan) || client == spouse) {
        return {};
    }
    // With the Retirement as its scenario, WhatHappens tells this as a death and not as a
    // disability.
    const Event death{spouse < client ? Person::Spouse : Person::Client, MinInt(client, spouse),
                      Profile::Retirement};
    // A home that is sold then takes entries in several items, some of them new.
    std::vector<int> lines(std::begin(kLivingExpenses), std::end(kLivingExpenses));
    // Besides the living expenses these can change when one of two is left.
    lines.insert(lines.end(),
                 {Line::MedicalPremium, Line::ClientPensionIncome, Line::SpousePensionIncome,
                  Line::SocialSecurityIncome, Line::TaxFreeIncome});
    std::vector<Slip> questions;
    for (const int line : lines) {
        for (const EnteredSet& set : SetsOf(plan, line)) {
            const AdvisedEntries same = ChangesInRetirement(plan, set, death.Year);
            // A change of its own from the death on shows that the planner has dealt with this
            // item here.
            if (same.All().empty() || FirstOwnChange(plan, set, death.Year) != 0) continue;
            questions.push_back(
                Question("survivor of the disabled",
                         Slip{line,
                              set.Dsi(),
                              line,
                              same.All().front().Row,
                              set.Title(),
                              {},
                              plan.ActiveProfile},
                         "In the Retirement this changes when #. For this scenario, too, enter #.",
                         WhatHappens(plan, death), same));
        }
    }
    // All the items become one question, so the scenario takes over the survivor's years as a
    // whole, and they count once towards the most that are asked.
    return AtOnce(std::move(questions));
}

}  // namespace zintra
