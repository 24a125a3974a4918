#include "consolidation/scenario_events.h"

#include <algorithm>
#include <array>
#include <span>

#include "core/characteristics.h"
#include "core/entry_amount.h"
#include "core/personal_dates.h"
#include "core/tables/window_layouts.h"
#include "entry/evaluation.h"
#include "entry/field_kinds.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {
namespace {

constexpr int Never = 9999;

Person PersonOf(int profile) {
    return IsAboutSpouse(profile) ? Person::Spouse : Person::Client;
}

int DeathExpected(const Plan& plan, Person person) {
    return RoundToInt(DateOf(plan, PersonalDate::BirthYear, person) +
                      DateOf(plan, PersonalDate::LifeExpectancy, person));
}

// Rows are those of the first year that is no longer paid.
bool MoveEnd(EntryTexts& texts, int before, int now) {
    const int last = EntryTexts::Last;
    const int first = std::clamp(std::min(before, now), 1, last + 1);
    const int end = std::clamp(std::max(before, now), 1, last + 1);
    if (first == end || first < 2) return false;
    bool changed = false;
    if (now < before) {
        for (int row = first; row < end; ++row) {
            changed |= !texts[row].empty();
            texts.Enter(row, "");
        }
        return changed;
    }
    const std::string* lasting = texts.Lasting(first - 1);
    if (lasting == nullptr || lasting->empty()) return false;
    const std::string text = *lasting;
    for (int row = first; row < end && texts[row].empty(); ++row) {
        texts.Enter(row, text);
        changed = true;
    }
    return changed;
}

// Behind a change that begins in this row, and amounts of single years beside it.
int EndOfChange(const EntryTexts& texts, int row) {
    const auto isOfOneYear = [&](int of) { return texts[of].starts_with('$'); };
    do {
        ++row;
    } while (row < EntryTexts::Last && (isOfOneYear(row - 1) || isOfOneYear(row)));
    return row;
}

// Until its event a scenario is the base plan: what begins with the one begins with the other. Rows
// are those of the event's year. An amount that ends by itself later on, as a calendar year has it,
// has ended when the event comes after that.
bool MoveStart(EntryTexts& texts, int firstRow, std::span<const double> planned, int before,
               int now) {
    const int last = EntryTexts::Last;
    int start = std::max(before, firstRow);
    while (start <= last && texts[start].empty()) ++start;
    if (before == now || start >= last) return false;
    const int behind = std::min(start - before, 1);
    int target = std::clamp(now + behind, firstRow, last);
    // A change starts from what the base plan has in the row above.
    const auto isNothing = [&](int row) {
        return row < static_cast<int>(planned.size()) &&
               planned[static_cast<std::size_t>(row)] == 0;
    };
    while (StartsFromRowAbove(texts[start]) && target < last && isNothing(target - 1)) ++target;
    const bool goesOnBefore = start > firstRow && !texts[start - 1].empty();
    if (start == target || goesOnBefore || (start > before + 1 && start >= target)) return false;

    const EntryTexts old = texts;
    const int next = EndOfChange(old, start);
    const int end = std::min(next + target - start, last + 1);
    for (int row = start; row < target; ++row) texts.Enter(row, "");
    for (int row = end; row < next; ++row) texts.Take(row, old, next);
    if (target > start && old[end - 1] != old[next]) return true;
    for (int row = target; row < end; ++row) texts.Take(row, old, row + start - target);
    return true;
}

// Of "1/1/2019" or "2019", 0 for other texts.
int YearIn(std::string_view text) {
    return LeadingWhole(text.substr(text.find_last_not_of("0123456789") + 1));
}

// A rollover, a sale or a payoff. What the base plan does before that is done with it.
bool MoveYear(std::string& text, const std::string& planned, int before, int now) {
    const int year = YearIn(text);
    if (before == now || (year != before && year != before + 1)) return false;
    const int moved = year + now - before;
    const std::string day = text.substr(0, text.find_last_not_of("0123456789") + 1);
    const bool isDone = YearIn(planned) != 0 && YearIn(planned) < moved;
    text = isDone ? "" : day + std::to_string(moved);
    return true;
}

bool MoveYears(const Plan& plan, const SetLineRecord& record, EntryTexts& texts, int before,
               int now) {
    constexpr std::array kYears{FieldKind::Year, FieldKind::PlanYear,     FieldKind::LaterYear,
                                FieldKind::Date, FieldKind::YearNearPlan, FieldKind::DateNearPlan};
    const WindowLabels labels = GetWindowLabels(plan, record.Line, record.SetType);
    const int yearly = plan.SetTypes[static_cast<std::size_t>(record.Line)].FirstYearlyIndex();
    const int common = record.Profile == Profile::CommonData
                           ? 0
                           : plan.FindSetLine(Profile::CommonData, record.Line, record.Dsi);
    const std::string& planned = plan.SetLineTexts(common);
    bool changed = false;
    for (int row = labels.FirstIndex; row < std::min(yearly, labels.FirstIndex + labels.Count);
         ++row) {
        const int kind = FieldKindOf(record.Line, labels.Rows[row].FieldKind);
        if (std::ranges::find(kYears, kind) == kYears.end()) continue;
        changed |= MoveYear(texts[row], GetEntryText(planned, row), before, now);
    }
    return changed;
}

}  // namespace

int EventYearFrom(const Plan& plan, int profile, int firstYear) {
    const Person person = PersonOf(profile);
    const int field =
        IsAboutDeath(profile) ? PersonalDate::DeathYear : PersonalDate::DisabilityYear;
    const int latest = IsAboutDeath(profile) ? DeathExpected(plan, person)
                                             : RoundToInt(RetirementYear(plan, person));
    const int entered = RoundToInt(EnteredDate(plan, field, person));
    if (entered != 0) return std::min(std::max(entered, firstYear), latest);
    // One without a year happens in the second year of the plan, or with a later marriage.
    const int now = RoundToInt(DateOf(plan, field, person));
    const bool isLater = now > plan.FirstPlanYear() + 1;
    return std::min(isLater ? std::max(now, firstYear + 1) : firstYear + 1, latest);
}

ScenarioEvents::ScenarioEvents(const Plan& plan, int firstYear) {
    for (int profile = Profile::Retirement; profile < Profile::Count; ++profile) {
        for (const Person person : EachPerson) {
            const int retirement = RoundToInt(RetirementYear(plan, person));
            const bool isPartOfPlan = person == Person::Client || HasSpouse(plan);
            Ends ends{retirement, retirement, isPartOfPlan ? DeathExpected(plan, person) : Never};
            if (profile != Profile::Retirement && PersonOf(profile) == person) {
                const int event = EventYearFrom(plan, profile, firstYear);
                if (IsAboutDeath(profile)) ends.Death = event;
                ends.Earnings = std::min(retirement, event);
            }
            ends_[static_cast<std::size_t>(profile)][static_cast<std::size_t>(person)] = ends;
        }
    }
}

int ScenarioEvents::EventOf(int profile) const {
    const auto& people = ends_[static_cast<std::size_t>(profile)];
    if (profile == Profile::Retirement) return std::min(people[0].Death, people[1].Death);
    const Ends& ends = people[static_cast<std::size_t>(PersonOf(profile))];
    return IsAboutDeath(profile) ? ends.Death : ends.Earnings;
}

bool ScenarioEvents::Follow(const ScenarioEvents& now, const Plan& plan, int setLine,
                            EntryTexts& texts) const {
    const SetLineRecord& record = plan.SetLine(setLine);
    if (record.Profile == Profile::CommonData) {
        const auto owner = static_cast<std::size_t>(OwnerOf(plan, record.Dsi));
        return MoveYears(plan, record, texts, ends_[Profile::Retirement][owner].Retirement,
                         now.ends_[Profile::Retirement][owner].Retirement);
    }
    const auto row = [&](int year) { return year - plan.FirstPlanYear() + 1; };
    const int event = EventOf(record.Profile);
    const int nextEvent = now.EventOf(record.Profile);
    const int yearly = plan.SetTypes[static_cast<std::size_t>(record.Line)].FirstYearlyIndex();
    const int common = plan.FindSetLine(Profile::CommonData, record.Line, record.Dsi);
    const std::span<const double> planned =
        common == 0 ? std::span<const double>() : plan.SetLineValues(common);
    const auto moveStart = [&] {
        return MoveStart(texts, yearly, planned, row(event), row(nextEvent));
    };
    bool changed = MoveYears(plan, record, texts, event, nextEvent);
    // Pay up to the event makes room for what begins with it, or takes what that leaves.
    if (event < nextEvent) changed |= moveStart();
    changed |= FollowPay(now, plan, setLine, texts);
    if (nextEvent < event) changed |= moveStart();
    return changed;
}

bool ScenarioEvents::FollowPay(const ScenarioEvents& now, const Plan& plan, int setLine,
                               EntryTexts& texts) const {
    const SetLineRecord& record = plan.SetLine(setLine);
    const auto row = [&](int year) { return year - plan.FirstPlanYear() + 1; };
    const auto earner = EarnerOf(plan, record.SetType, record.Line,
                                 Characteristic(plan, record.Dsi, CharacteristicsField::Owner),
                                 plan.GetSetLineValue(setLine, 0));
    if (!earner) return false;
    const auto profile = static_cast<std::size_t>(record.Profile);
    const Ends& old = ends_[profile][static_cast<std::size_t>(*earner)];
    const Ends& next = now.ends_[profile][static_cast<std::size_t>(*earner)];
    bool changed = MoveEnd(texts, row(old.Earnings), row(next.Earnings));
    // Who works again after a disability or a retirement does so until the next event.
    if (old.Earnings < old.Retirement && old.Retirement < old.Death) {
        changed |= MoveEnd(texts, row(old.Retirement), row(next.Retirement));
    }
    if (old.Earnings < old.Death && next.Earnings < next.Death) {
        changed |= MoveEnd(texts, row(old.Death), row(next.Death));
    }
    return changed;
}

namespace {

// A scenario gets the values of its entries, and of the base plan's, when it is chosen.
void StoreTexts(Plan& plan, int setLine, const EntryTexts& texts) {
    const SetLineRecord& record = plan.SetLine(setLine);
    plan.SetSetLineTexts(setLine, PackEntryTexts(texts));
    plan.FlagSetsForReconsolidation(record.SetType);
    if (record.Profile == Profile::CommonData) {
        LoadedSet set(plan);
        set.Open(record.SetType, record.Dsi);
        int item = 0;
        while (set.ItemLayout[item].SetLine != setLine) ++item;
        RestoreEnteredValues(set, item);
        return plan.SetSetLineValues(setLine, set.ItemValues.Row(item));
    }
    const int common = plan.FindSetLine(Profile::CommonData, record.Line, record.Dsi);
    for (int row = 0; row <= plan.LastYearIndex(); ++row) {
        if (!texts[row].empty()) continue;
        plan.SetSetLineValue(setLine, row, plan.GetSetLineValue(common, row));
    }
}

}  // namespace

void FollowEvents(Plan& plan, const ScenarioEvents& before, const ScenarioEvents& now) {
    if (now == before) return;
    const auto events = std::make_shared<const ScenarioEvents>(before);
    for (int profile = Profile::CommonData; profile < Profile::Count; ++profile) {
        const ProfileScope scope(plan, profile);
        for (int line = 1; line < InputLineCount; ++line) {
            for (const int setLine : plan.SetLinesOf(line)) {
                const bool isOwn = !IsCommonData(plan.SetLine(setLine).ProfileMark);
                const bool isPlanned = profile == Profile::CommonData && line == Line::Rollover;
                if (!isOwn && !isPlanned) continue;
                const std::string stored = plan.SetLineTexts(setLine);
                TypedEntries& typed = plan.BeforeEvents[{profile, line, plan.SetLine(setLine).Dsi}];
                if (!typed.Events || typed.Moved != stored) typed = {stored, events, {}};
                EntryTexts texts;
                UnpackEntryTexts(typed.Texts, texts);
                const bool isMoved = typed.Events->Follow(now, plan, setLine, texts);
                typed.Moved = isMoved ? PackEntryTexts(texts) : typed.Texts;
                if (typed.Moved != stored) StoreTexts(plan, setLine, texts);
            }
        }
    }
}

Plan WithEventsFrom(const Plan& plan, int firstYear) {
    Plan moved = plan;
    FollowEvents(moved, {plan, plan.FirstPlanYear()}, {plan, firstYear});
    moved.BeforeEvents.clear();
    return moved;
}

}  // namespace zintra
