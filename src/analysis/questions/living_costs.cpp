/*
 * Proposes new living costs for the time after a death, a disability or the last child's leaving.
 * The year after the event is the first that changes. A death brings questions about all lasting
 * costs and then about health premiums; death and disability alike can bring one about child care.
 * Single parents have an entry point of their own, which first looks for a fall in costs that is
 * already planned and only then shares AskAboutCosts with the survivors. Each helper returns
 * nothing when its question is answered or doesn't arise.
 */
#include <algorithm>

#include "analysis/questions/rules.h"
#include "core/entry_amount.h"
#include "core/names.h"

namespace zintra {

namespace {

constexpr double kUsualCosts = 0.8;  // of what the household spent before

// The living expenses of a year, without day care and the like that end soon. Where one part of the
// budget follows another they are all of them.
std::vector<EnteredSet> LastingCosts(const Plan& plan, int year) {
    constexpr int kLong = 15;  // years
    // Looks 15 years ahead, but not beyond the year before the last computed one: from year 5 that
    // is year 20 in a plan of 40 years, and year 11 in one of 12.
    const int later = MaxInt(MinInt(year + kLong, plan.ComputedYears() - 1), year);
    std::vector<EnteredSet> all;
    std::vector<EnteredSet> lasting;
    double begins = 0;
    double ends = 0;
    for (const int line : kLivingExpenses) {
        for (const EnteredSet& set : SetsOf(plan, line)) {
            const bool isPaidLater = set(line, later) >= 1;
            // Not paid yet: it can't fall now, but it may be what takes the place of a cost that
            // ends.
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
    // When costs of 12000 end and others of 8000 begin, that is more than half, so the budget is
    // taken to be split by time and all of it counts. With 5000 beginning, only the lasting ones
    // do.
    return begins > ends / 2 ? all : lasting;
}

// One answered cost is enough to drop the question for all of them.
bool AreCostsAnswered(const Plan& plan, const Event& event) {
    return std::ranges::any_of(kLivingExpenses, [&](int line) {
        return std::ranges::any_of(SetsOf(plan, line), [&](const EnteredSet& set) {
            return IsAnswered(set, line, event);
        });
    });
}

// In the Common Data, where the amounts go on from the lower one.
AdvisedEntries FallIn(const Plan& plan, const EnteredSet& cost, int year, double part) {
    const int line = cost.Type();
    const auto growth = [](double amount, double before) {
        // Growth in percent, to a tenth. A cost of 41000 after 40000, cut to 0.8, is 32800 and
        // gives %-18. OnlyFallOf knows a fall by that beginning.
        return "%" + DecimalText(RoundHalfUp(1000 * (amount / before - 1)) / 10);
    };
    const double amount = cost(line, year);
    const double before = cost(line, year - 1);
    // A cost that only begins in this year has nothing to grow from, so it gets an amount.
    AdvisedEntries entries = cost.Advise(
        line, year, before > 0 ? growth(part * amount, before) : DecimalText(part * amount));
    const double next = year < plan.PlanYears() ? cost(line, year + 1) : 0;
    // Measured against the uncut amount, so that the planned growth resumes from the lower level.
    // Without this entry the fall could repeat itself each year.
    if (next > 0) entries.Add(year + 1, growth(next, amount));
    return cost.KeepLater(entries);
}

// The largest take the fall of all: as few as can, and no more than half of each.
std::vector<Slip> AskAboutCosts(const Plan& plan, const Event& event, std::string_view topic,
                                const std::string& reason) {
    constexpr double kMostOfOne = 0.5;
    const int year = event.Year + 1;
    const auto amountOf = [&](const EnteredSet& set) { return set(set.Type(), year); };
    std::vector<EnteredSet> costs = LastingCosts(plan, year);
    if (costs.empty() || AreCostsAnswered(plan, event)) return {};
    // The loop further down drops from the end, so the smallest must be there. Equal costs keep
    // their order.
    std::ranges::stable_sort(costs, std::greater(), amountOf);
    double largest = 0;
    for (const EnteredSet& cost : costs) largest += amountOf(cost);
    // Personal expenses count towards what is spent, though no question asks to lower them; the
    // other costs bear their share of the fall.
    const double spent = largest + plan.GetLineValue(Line::Personal, year);
    const double fall = (1 - kUsualCosts) * spent;
    // Drops the smallest while the rest is at least twice the fall. Of 30000, 15000 and 5000,
    // without personal expenses, the fall is 10000, so 30000 alone is enough. It keeps 0.667,
    // which becomes 0.65 in steps of 5%. One cost always stays, since nothing can't cover a fall
    // above 0.
    for (; largest - amountOf(costs.back()) >= fall / kMostOfOne; costs.pop_back()) {
        largest -= amountOf(costs.back());
    }
    // In steps of 5%: easily typed, and still right when an amount of the plan is corrected.
    const double left = LargerOf(RoundHalfUp(20 * (1 - fall / largest)) / 20, kMostOfOne);
    // Within a dollar of the plan's total, nothing was left out as ending soon, and the question
    // may speak of all costs.
    const bool isAll = LivingExpenses(plan, year) < spent + 1;
    std::vector<Slip> questions;
    for (const EnteredSet& cost : costs) {
        const int line = cost.Type();
        const Slip asked{line, cost.Dsi(), line, year, cost.Title(), {}, event.Scenario};
        const AdvisedEntries part = event.Scenario == Profile::CommonData
                                        ? FallIn(plan, cost, year, left)
                                        : PartOfPlan(cost, year, left);
        questions.push_back(
            !questions.empty()
                ? Question(topic, asked, "For that enter #, too.", part)
                : Question(
                      topic, asked,
                      "# stay at # in #, though #. They often fall to about 80%. For that enter #.",
                      std::string(isAll ? "All living costs"
                                        : "All living costs that don't end soon"),
                      spent, plan.CalendarYear(year), reason, part));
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
        // Unlike the living costs, each policy is judged by itself: an answer for one leaves the
        // others open.
        if (policy(kLine, year) < 1 || IsAnswered(policy, kLine, death)) continue;
        questions.push_back(Question(
            topic, Slip{kLine, policy.Dsi(), kLine, year, policy.Title(), {}, death.Scenario},
            "One person often pays half: enter #.", PartOfPlan(policy, year, kUsual)));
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
            // A set that the Common Data lack counts as care whatever it pays in this year. One
            // that both have counts only while it is paid and doesn't last.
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
        // Reads the earnings under the given profile and goes back to the former one on return.
        const ProfileScope scope(plan, profile);
        return Earns(plan, person, in);
    };
    int children = 0;
    int end = year;  // of the care for the youngest
    for (const EnteredSet& child : SetsOf(plan, Line::DependentChild)) {
        // The year of birth becomes a plan index, negative for a child born before the plan: 2012
        // is -8 when index 0 is 2020. At 13 that child is grown in index 5.
        const int born = RoundToInt(child(Line::DependentChild, 0)) - plan.CalendarYear(0);
        // Leaves out children born after the event and those already grown in the year after it.
        if (born > event.Year || born + kGrown <= year) continue;
        ++children;
        end = MaxInt(end, born + kGrown);
    }
    // The Common Data show whether the affected person would have worked anyway; then nobody was
    // at home before either. The other one must be at work in the scenario itself.
    if (children == 0 || earns(event.Affected, Profile::CommonData, event.Year) ||
        !earns(other, plan.ActiveProfile, year)) {
        return {};
    }
    // Stops at the first year with paid care or when the youngest is grown. If care is paid from
    // the start, there is no gap to ask about.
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
    // A fall has a lower rate for one year and something newly entered in the next. The year of
    // the client's retirement is passed over, as costs fall then for another reason.
    const auto falls = [&](int year) {
        return cost.Entry(cost.Type(), year).starts_with("%-") &&
               cost.IsEnteredAnew(cost.Type(), year + 1) &&
               year != RetirementIndex(plan, Person::Client);
    };
    // The first such year wins, and later ones aren't looked at. It has to lie before the last
    // plan year, because MoveFall reads the entry behind it.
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
        // Moving a fall from 10 to 7 puts entry 10 into year 7, and entry 11 into year 10 and into
        // years between that only carried an amount on. Moving it from 7 to 10 fills year 7 with
        // entry 8.
        const int source = year == to ? from : year == from || goesOn(year) ? from + 1 : year;
        const std::string entry = cost.Entry(line, source);
        // Adds an entry only where it differs from that of the year before.
        if (entry != before) moved.Add(year, entry);
        before = entry;
    }
    return moved;
}

}  // namespace

std::vector<Slip> AskAboutLivingCosts(const Plan& plan) {
    const std::optional<Event> death = DeathIn(plan);
    // A death takes precedence: with both, the disability isn't asked about here.
    const std::optional<Event> event = death ? death : DisabilityIn(plan);
    if (!event) return {};
    std::vector<Slip> questions;
    if (death) {
        constexpr std::string_view kTopic = "costs of the survivor";
        questions = AskAboutCosts(plan, *death, kTopic, WhatHappens(plan, *death));
        // Premiums are asked about only together with the costs, whose question explains the
        // reason.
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
        // One child without a known last year ends it all, since the last to leave can't be told.
        if (year == 0) return {};
        // A last year of 2030 in a plan that begins in 2025 is index 6.
        last = MaxInt(last, RoundToInt(year) - plan.FirstPlanYear() + 1);
    }
    // Nobody is affected, and the profile is the Common Data, so AskAboutCosts proposes growth
    // rates through FallIn.
    const Event leaving{Person::Nobody, last, Profile::CommonData};
    // Without children, or with all of them gone before the plan, last stays below 1. A child who
    // stays to the end leaves no year to ask about.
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
    // The general fall to 80% is proposed only when no cost has a fall of its own that could be
    // moved.
    return moved.empty() ? AskAboutCosts(plan, leaving, kTopic, "the last child has left")
                         : AtOnce(std::move(moved));
}

}  // namespace zintra
