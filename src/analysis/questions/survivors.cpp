#include <algorithm>

#include "analysis/questions/rules.h"
#include "core/entry_amount.h"
#include "core/names.h"
#include "core/station/silence.h"
#include "engine/recalc.h"
#include "engine/slips/exempt_pension.h"

namespace zintra {

namespace {

constexpr double kUsualCosts = 0.8;  // of what the household spent before
constexpr double kUsualPension = 0.5;

// The living expenses of a year, without day care and the like that end soon. Where one part of the
// budget follows another they are all of them.
std::vector<EnteredSet> LastingCosts(const Plan& plan, int year) {
    constexpr int kLong = 15;  // years
    const int later = MaxInt(MinInt(year + kLong, plan.ComputedYears() - 1), year);
    std::vector<EnteredSet> all;
    std::vector<EnteredSet> lasting;
    double begins = 0;
    double ends = 0;
    for (const int line : kLivingExpenses) {
        for (const EnteredSet& set : SetsOf(plan, line)) {
            const bool isPaidLater = set(line, later) >= 1;
            if (set(line, year) < 1) {
                begins += set(line, later);
                continue;
            }
            all.push_back(set);
            if (isPaidLater) {
                lasting.push_back(set);
            } else {
                ends += set(line, year);
            }
        }
    }
    return begins > ends / 2 ? all : lasting;
}

bool AreCostsAnswered(const Plan& plan, const Event& event) {
    return std::ranges::any_of(kLivingExpenses, [&](int line) {
        return std::ranges::any_of(SetsOf(plan, line), [&](const EnteredSet& set) {
            return IsAnswered(set, line, event);
        });
    });
}

// One answer takes entries in several items.
std::vector<Slip> AtOnce(std::vector<Slip> questions) {
    for (Slip& question : questions) question.About = questions.front().About;
    return questions;
}

// The largest living expenses take what all of them change by: as few as can, and no more than half
// of each.
std::vector<Slip> AskAboutCosts(const Plan& plan, const Event& event, std::string_view topic,
                                const std::string& reason) {
    constexpr double kMostOfOne = 0.5;
    const int year = event.Year + 1;
    const auto amountOf = [&](const EnteredSet& set) { return set(set.Type(), year); };
    std::vector<EnteredSet> costs = LastingCosts(plan, year);
    if (costs.empty() || AreCostsAnswered(plan, event)) return {};
    double spent = plan.GetLineValue(Line::Personal, year);
    for (const EnteredSet& cost : costs) spent += amountOf(cost);
    const double less = (1 - kUsualCosts) * spent;
    std::ranges::stable_sort(costs, std::greater(), amountOf);
    double changed = 0;
    auto last = costs.begin();
    while (last != costs.end() && changed * kMostOfOne < less) changed += amountOf(*last++);
    costs.erase(last, costs.end());
    const double share = LargerOf(1 - less / changed, kMostOfOne);
    const bool isAll = LivingExpenses(plan, year) < spent + 1;
    std::vector<Slip> questions;
    for (const EnteredSet& cost : costs) {
        const int line = cost.Type();
        const Slip asked{line, cost.Dsi(), line, year, cost.Title(), {}, event.Scenario};
        const auto part = PartOfPlan(plan, cost, year, share);
        questions.push_back(
            !questions.empty()
                ? Question(topic, asked, "For # enter #.", cost.Title(), part)
                : Question(topic, asked,
                           "# stay at # in #, though #. They often fall to 80%. For # enter #.",
                           std::string(isAll ? "All living costs"
                                             : "All living costs that don't end soon"),
                           spent, plan.CalendarYear(year), reason, cost.Title(), part));
    }
    return AtOnce(std::move(questions));
}

// A couple's health insurance is for one from then on.
std::vector<Slip> AskAboutPremiums(const Plan& plan, const Event& death, std::string_view topic) {
    constexpr int kLine = Line::MedicalPremium;
    constexpr double kUsual = 0.5;
    const int year = death.Year + 1;
    std::vector<Slip> questions;
    for (const EnteredSet& policy : SetsOf(plan, kLine)) {
        if (policy(kLine, year) < 1 || IsAnswered(policy, kLine, death)) continue;
        questions.push_back(Question(
            topic, Slip{kLine, policy.Dsi(), kLine, year, policy.Title(), {}, death.Scenario},
            "One person often pays half: enter #.", PartOfPlan(plan, policy, year, kUsual)));
    }
    return questions;
}

// By something that is paid for some years, or entered in this scenario alone.
bool IsCarePaid(const Plan& plan, int year) {
    const std::vector<EnteredSet> lasting = LastingCosts(plan, year);
    return std::ranges::any_of(kLivingExpenses, [&](int line) {
        return std::ranges::any_of(SetsOf(plan, line), [&](const EnteredSet& set) {
            const bool isLasting =
                std::ranges::find(lasting, set.Dsi(), &EnteredSet::Dsi) != lasting.end();
            return plan.FindSetLine(Profile::CommonData, line, set.Dsi()) == 0 ||
                   (set(line, year) >= 1 && !isLasting);
        });
    });
}

// Who stays at home looks after the children; somebody else is paid for it.
std::vector<Slip> AskAboutCare(const Plan& plan, const Event& event) {
    constexpr int kGrown = 13;        // age
    constexpr double kUsual = 10000;  // a year, for each child
    constexpr int kLine = Line::Household;
    const int year = event.Year + 1;
    const Person other = OtherOf(event.Affected);
    const auto earns = [&](Person person, int profile, int in) {
        const ProfileScope scope(plan, profile);
        return Earns(plan, person, in);
    };
    int children = 0;
    int end = year;  // of the care for the youngest
    for (const EnteredSet& child : SetsOf(plan, Line::DependentChild)) {
        const int born = RoundToInt(child(Line::DependentChild, 0)) - plan.CalendarYear(0);
        if (born > event.Year || born + kGrown <= year) continue;
        ++children;
        end = MaxInt(end, born + kGrown);
    }
    if (children == 0 || earns(event.Affected, Profile::CommonData, event.Year) ||
        !earns(other, plan.ActiveProfile, year)) {
        return {};
    }
    int paid = year;
    while (paid < end && !IsCarePaid(plan, paid)) ++paid;
    if (paid == year) return {};
    return {Question(
        "costs of care", Slip{kLine, Slip::NewSet, kLine, year, "Child Care", {}, event.Scenario},
        "Nobody looks after # when # and # is at work. Until # enter about #.",
        std::string(children == 1 ? "the child" : "the children"), WhatHappens(plan, event),
        FirstNameOf(plan, other),
        paid < end ? std::string("others are paid for it") : "the age of " + std::to_string(kGrown),
        AmountUntil(plan, kLine, year, kUsual * children, paid))};
}

// The one year in which a cost falls, not with the retirement; 0 without one.
int OnlyFallOf(const Plan& plan, const EnteredSet& cost) {
    const auto falls = [&](int year) {
        return cost.Entry(cost.Type(), year).starts_with("%-") &&
               cost.IsEnteredAnew(cost.Type(), year + 1) &&
               year != RetirementIndex(plan, Person::Client);
    };
    int year = 1;
    while (year < plan.PlanYears() && !falls(year)) ++year;
    return year < plan.PlanYears() ? year : 0;
}

AdvisedEntries MoveFall(const Plan& plan, const EnteredSet& cost, int from, int to) {
    const int line = cost.Type();
    // An amount that only goes on would undo the fall.
    const auto goesOn = [&](int year) {
        return to < year && year < from && IsOwnAmount(cost.Entry(line, year)) &&
               !cost.IsEnteredAnew(line, year);
    };
    AdvisedEntries moved(plan, line);
    std::string before;
    for (int year = MinInt(from, to); year <= plan.PlanYears(); ++year) {
        const int source = year == to ? from : year == from || goesOn(year) ? from + 1 : year;
        const std::string entry = cost.Entry(line, source);
        if (entry != before) moved.Add(year, entry);
        before = entry;
    }
    return moved;
}

// The first year from this one on that the current scenario changes for itself; 0 without one.
int FirstOwnChange(const Plan& plan, const EnteredSet& set, int year) {
    const int line = set.Type();
    while (year <= plan.PlanYears() &&
           (!set.IsOwnEntry(line, year) || !set.IsEnteredAnew(line, year))) {
        ++year;
    }
    return year <= plan.PlanYears() ? year : 0;
}

// Of an amount it is the part that the current scenario leaves.
AdvisedEntries ChangesInRetirement(const Plan& plan, const EnteredSet& set, int from) {
    const int line = set.Type();
    const int scenario = plan.CurrentProfile;
    const ProfileScope retirement(plan, Profile::Retirement);
    const int year = FirstOwnChange(plan, set, from);
    if (year == 0) return {plan, line};
    const auto amountIn = [&](int profile) {
        return plan.GetSetLineValue(plan.FindSetLine(profile, line, set.Dsi()), year);
    };
    std::string entry = set.Entry(line, year);
    const double planned = amountIn(Profile::CommonData);
    if (planned > 0 && IsOwnAmount(entry) && !entry.starts_with('$')) {
        entry = DecimalText(RoundHalfUp(set(line, year) * amountIn(scenario) / planned));
    }
    return set.KeepLater(set.Advise(line, year, entry));
}

}  // namespace

std::vector<Slip> AskAboutLivingCosts(const Plan& plan) {
    const std::optional<Event> death = DeathIn(plan);
    const std::optional<Event> event = death ? death : DisabilityIn(plan);
    if (!event) return {};
    std::vector<Slip> questions;
    if (death) {
        constexpr std::string_view kTopic = "costs of the survivor";
        questions = AskAboutCosts(plan, *death, kTopic, WhatHappens(plan, *death));
        if (!questions.empty()) {
            std::ranges::copy(AskAboutPremiums(plan, *death, kTopic),
                              std::back_inserter(questions));
        }
    }
    std::ranges::copy(AskAboutCare(plan, *event), std::back_inserter(questions));
    return AtOnce(std::move(questions));
}

// A single parent, once the last child has left. Costs that fall once in another year were the
// answer until a child got another date.
std::vector<Slip> AskAboutCostsWithoutChildren(const Plan& plan) {
    constexpr std::string_view kTopic = "costs without children";
    if (HasSpouse(plan)) return {};
    int last = 0;  // with a child
    for (const EnteredSet& child : SetsOf(plan, Line::DependentChild)) {
        const double year = LastYearAsDependent(plan, child.SetLine());
        if (year == 0) return {};
        last = MaxInt(last, RoundToInt(year) - plan.FirstPlanYear() + 1);
    }
    const Event leaving{Person::Nobody, last, Profile::CommonData};
    if (last < 1 || last >= plan.ComputedYears() || AreCostsAnswered(plan, leaving)) return {};
    std::vector<Slip> moved;
    for (const int line : kLivingExpenses) {
        for (const EnteredSet& cost : SetsOf(plan, line)) {
            const int fall = OnlyFallOf(plan, cost);
            if (fall == 0) continue;
            moved.push_back(Question(
                kTopic,
                Slip{line,
                     cost.Dsi(),
                     line,
                     MinInt(fall, last + 1),
                     cost.Title(),
                     {},
                     leaving.Scenario},
                "These costs fall in #, and the last child leaves in #. If they fall with that, "
                "enter #.",
                plan.CalendarYear(fall), plan.CalendarYear(last + 1),
                MoveFall(plan, cost, fall, last + 1)));
        }
    }
    return moved.empty() ? AskAboutCosts(plan, leaving, kTopic, "the last child has left")
                         : AtOnce(std::move(moved));
}

// One that hasn't begun yet is entered as that of a whole working life.
std::vector<Slip> AskAboutPensionOfDead(const Plan& plan) {
    const std::optional<Event> death = DeathIn(plan);
    if (!death) return {};
    std::vector<Slip> questions;
    const int line = PensionLine(death->Affected);
    for (const EnteredSet& pension : SetsOf(plan, line)) {
        int year = death->Year + 1;
        while (year <= plan.ComputedYears() && pension(line, year) < 1) ++year;
        if (year > plan.ComputedYears() || IsAnswered(pension, line, *death)) continue;
        const bool hasBegun = pension(line, death->Year - 1) >= 1;
        const double left = kUsualPension * (hasBegun ? 1 : EarnedPartOfPension(plan, *death));
        Slip asked{line, pension.Dsi(), line, year, pension.Title(), {}, death->Scenario};
        asked.Entries = {{line, year, "0"}};  // half of it can be just enough
        const std::string name = FirstNameOf(plan, death->Affected);
        questions.push_back(Question(
            "pension of the dead", std::move(asked),
            "This pension pays # in #, though # has died. Often half of # is left: then enter #. "
            "Enter 0 when #.",
            pension(line, year), plan.CalendarYear(year), name,
            std::string(hasBegun ? "it" : "what the years of work have earned"),
            PartOfPlan(plan, pension, year, left),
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
    if (entered.empty() || !HasExemptWorkAlone(plan, survivor)) return {};
    const EnteredSet& own = entered.front();
    const int line = own.Type();
    if (IsAnswered(own, line, *death)) return {};
    const Silence silence(plan.Station());
    Plan estimated = plan;
    for (const EnteredSet& set : entered) estimated.DeleteSet(set.Dsi());
    Computation(estimated).Recalculate();
    const auto left = BenefitBesidePension(estimated, survivor, death->Year + 1);
    if (!left) return {};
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
    if (plan.ActiveProfile < Profile::ClientDisability || !IsForTwo(plan) || client == spouse) {
        return {};
    }
    const Event death{spouse < client ? Person::Spouse : Person::Client, MinInt(client, spouse),
                      Profile::Retirement};
    // A home that is sold then takes entries in several items, some of them new.
    std::vector<int> lines(std::begin(kLivingExpenses), std::end(kLivingExpenses));
    lines.insert(lines.end(),
                 {Line::MedicalPremium, Line::ClientPensionIncome, Line::SpousePensionIncome,
                  Line::SocialSecurityIncome, Line::TaxFreeIncome});
    std::vector<Slip> questions;
    for (const int line : lines) {
        for (const EnteredSet& set : SetsOf(plan, line)) {
            const AdvisedEntries same = ChangesInRetirement(plan, set, death.Year);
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
    return AtOnce(std::move(questions));
}

}  // namespace zintra
