#include "consolidation/scenario_events.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>

#include "core/characteristics.h"
#include "core/dates.h"
#include "core/entry_amount.h"
#include "core/personal_dates.h"
#include "core/tables/window_layouts.h"
#include "entry/entry_formula.h"
#include "entry/evaluation.h"
#include "entry/field_kinds.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

// Of an event, or of the change that came with it.
struct Move {
    int Before;
    int Now;
};

constexpr bool IsPension(int line) {
    return line == Line::ClientPensionIncome || line == Line::SpousePensionIncome;
}

// The entries of a set line, always made anew from those typed when its events had other years.
class EntriesOfEvents {
  public:
    EntriesOfEvents(Plan& plan, int setLine) : plan_(plan), setLine_(setLine) {}

    void Follow(const std::string& before, const std::string& now) {
        EntryTexts stored;
        UnpackEntryTexts(plan_.SetLineTexts(setLine_), stored);
        ReadTyped(stored, before);
        std::string then = typed_[EntryTexts::First];
        // The plan leaves out the year for which it was typed.
        if (isOwn_ && then.substr(5, 4) < now.substr(0, 4)) {
            typed_ = MadeFor(then.replace(5, 4, now, 0, 4));
        }
        // No pension begins earlier for an earlier retirement.
        const bool stays = !isOwn_ && IsPension(record_.Line) && now.substr(4) < then.substr(4);
        EntryTexts texts = MadeFor(stays ? then : now);
        if (then.substr(4) != now.substr(4)) {
            texts[EntryTexts::Typed] = Replace(PackEntryTexts(typed_), kSeparator, kRunEnd);
        }
        texts[EntryTexts::First] = stored[EntryTexts::First];
        if (texts != stored) Store(texts);
    }

  private:
    static constexpr std::string_view kRunEnd = "\x81";  // of entries that are packed into one
    static constexpr std::string_view kSeparator{&RunSeparator, 1};

    // With the years of their events in place of the title. They count in a plan that has begun
    // later since, too, unless it leaves out some of them, or what they grow from.
    void ReadTyped(const EntryTexts& stored, const std::string& events) {
        UnpackEntryTexts(Replace(stored[EntryTexts::Typed], kRunEnd, kSeparator), typed_);
        const int passed = LeadingWhole(events) - LeadingWhole(typed_[EntryTexts::First]);
        if (passed == 0) return;
        const EntryTexts typed = std::exchange(typed_, stored);
        typed_[EntryTexts::Typed].clear();
        typed_[EntryTexts::First] = events;
        int row = first_;
        while (row < EntryTexts::Last && typed[row].empty()) ++row;
        const bool isLeftOut = row - StartsFromRowAbove(typed[row]) < first_ + passed;
        if (passed < 0 || isLeftOut || first_ > 1) return;
        for (row = first_; row <= last_; ++row) {
            const int before = std::min(row + passed, EntryTexts::Last);
            const bool isAdded = before > last_ && typed[before].empty();  // it goes on
            typed_.Take(row, typed, isAdded ? last_ : before);
        }
        typed_[EntryTexts::First].replace(4, events.npos, typed[EntryTexts::First], 4, events.npos);
    }

    void Store(const EntryTexts& texts) {
        plan_.SetSetLineTexts(setLine_, PackEntryTexts(texts));
        plan_.FlagSetsForReconsolidation(record_.SetType);
        for (int row = first_; row <= plan_.LastYearIndex(); ++row) {
            plan_.SetSetLineValue(setLine_, row, plan_.GetSetLineValue(common_, row));
        }
        LoadedSet set(plan_);
        RestoreEntries(set, setLine_);
    }

    EntryTexts MadeFor(const std::string& events) const {
        const auto then = Split(typed_[EntryTexts::First], '.');
        const auto now = Split(events, '.');
        const int start = plan_.FirstPlanYear() - 1;
        const Move own{LeadingWhole(then[1]) - start, LeadingWhole(now[1]) - start};
        // A change mostly comes a year after its event: what else happens then is one with it.
        std::map<int, int> moved{{own.Before, own.Now}};
        for (std::size_t i = 2; i < now.size(); ++i) {
            const int before = LeadingWhole(then[i]) - start;
            if (before != own.Before + 1) moved.emplace(before, LeadingWhole(now[i]) - start);
        }
        EntryTexts made = typed_;
        made[EntryTexts::First] = events;
        MoveYears(own, moved, made);
        if (own.Before != own.Now) MoveDates(own, made);
        return made;
    }

    // The first change after each event moves with it: the scenario leaves the base plan, or
    // returns to it.
    void MoveYears(const Move& own, const std::map<int, int>& events, EntryTexts& made) const {
        int nextEvent = last_ + 1;
        int nextChange = last_ + 1;
        for (const auto& [year, moved] : events | std::views::reverse) {
            int row = std::max(year, first_);
            while (row < nextEvent && IsOwn(row) == IsOwn(row - 1)) ++row;
            if (row < nextEvent) {
                const int place = PlaceOf(row, {year, moved}, own);
                if (place != row) MoveChange({row, place}, nextChange, made);
                nextChange = std::min(nextChange, place);
            }
            nextEvent = std::min(nextEvent, year);
        }
    }

    // Until it comes the years go on as before it, and from then on as after it.
    void MoveChange(const Move& change, int next, EntryTexts& made) const {
        const int end = EndOfChange(change.Before);
        const int late = change.Now - change.Before;
        const int last = std::min(next, std::max(end, end + late)) - 1;
        for (int row = std::min(change.Before, change.Now); row <= last; ++row) {
            if (row < change.Now) {
                made.Enter(row, LastingIn(change.Before - 1));
            } else if (row >= end + late) {
                made.Enter(row, PartLeftIn(end - 1, end));
            } else {
                made.Take(row, typed_, row - late);
                made.EnterLasting(row, InAnotherYear(row - late, row));
            }
        }
    }

    int PlaceOf(int row, const Move& event, const Move& own) const {
        // What comes some years after an event has a date of its own.
        const bool isNear = row <= event.Before + (isOwn_ ? 2 : 1);
        int place = std::max(isNear ? row + event.Now - event.Before : row, first_);
        const bool isWithOwn = isNear && event.Before == own.Before;
        if (row >= own.Before && IsOwn(row) && !isWithOwn) place = std::max(place, own.Now + 1);
        const int lastPaid = LastPaid();
        const bool isPaidOnce = row == lastPaid && plan_.GetSetLineValue(common_, row - 1) == 0;
        if (isPaidOnce) return row;
        if (place == row || place > last_) return place;
        // What has ended by then stays ended, and what the plan has no longer isn't sold again.
        const bool isSingle = typed_[std::min(EndOfChange(row), last_)] == "0";
        const bool hasEnded = isSingle ? lastPaid != 0 && place > lastPaid : typed_[place] == "0";
        return hasEnded ? last_ + 1 : place;
    }

    bool IsOwn(int row) const {
        return row >= first_ && (!typed_[row].empty() || !LastingIn(row).empty());
    }
    std::string LastingIn(int row) const {
        const bool isKnown = row >= first_ && row <= last_ && typed_.Lasting(row);
        return isKnown ? *typed_.Lasting(row) : "";
    }
    // With what holds for single years beside it.
    int EndOfChange(int row) const {
        do {
            ++row;
        } while (row < last_ && (typed_.HoldsForOneYear(row - 1) || typed_.HoldsForOneYear(row)));
        return row;
    }

    // The last year with an amount in the base plan, 0 for none.
    int LastPaid() const {
        int row = last_;
        while (row > 0 && plan_.GetSetLineValue(common_, row) == 0) --row;
        return row;
    }
    // Without what is paid in one year alone.
    double PlannedIn(int row) const {
        while (row > 0 && plan_.GetSetLineText(common_, record_.Line, row).starts_with('$')) --row;
        return plan_.GetSetLineValue(common_, row);
    }
    // Of an amount by itself, or of growth from the amount before.
    double ValueOf(int row, double before = 0) const {
        const ProfileScope base(plan_, Profile::CommonData);
        const EntryPlace place{.Household = plan_, .Row = row, .Before = before};
        return EntryFormula(typed_[row]).Compute(place).Number;
    }
    // In another year "%-20" leaves the same part of the base plan. Other entries stay as they are.
    std::string PartLeftIn(int row, int other) const {
        const double planned = typed_[row].starts_with('%') ? PlannedIn(row) : 0;
        if (planned <= 0) return LastingIn(other);
        return PartOfBasePlan(record_.Line, ValueOf(row, PlannedIn(row - 1)) / planned);
    }
    // An amount that grows with prices is one of its year. In the base plan it stays as entered.
    std::string InAnotherYear(int row, int now) const {
        const int next = std::min(row + 1, last_);
        const double amount = isOwn_ && IsOwnAmount(typed_[row]) ? ValueOf(row) : 0;
        const double grown = typed_[next].starts_with('%') ? ValueOf(next, amount) : 0;
        if (amount <= 0 || grown <= amount) return PartLeftIn(row, row);
        return DecimalText(RoundHalfUp(amount * std::pow(grown / amount, now - row)));
    }

    // Rollovers, sales and payoffs. What the base plan does before that is done with it.
    void MoveDates(const Move& event, EntryTexts& texts) const {
        const WindowLabels labels = GetWindowLabels(plan_, record_.Line, record_.SetType);
        for (int row = labels.FirstIndex; row < labels.FirstIndex + labels.Count; ++row) {
            const int kind = FieldKindOf(record_.Line, labels.Rows[row].FieldKind);
            const auto [typed, month, day] = SplitDateText(texts[row]);
            if (typed <= 0 || (!IsYear(kind) && FormOfEntry(kind, "") != EntryForm::Date)) continue;
            // As its field reads it: "6/15/38" is 2038 for what can lie in the plan.
            const Field field{plan_, record_.SetType, record_.Line, kind};
            const double year = AcceptFieldValue(field, typed).value_or(WithCentury(typed));
            const int late = RoundToInt(year) - plan_.CalendarYear(event.Before);
            if (late != 0 && late != 1) continue;
            const int now = plan_.CalendarYear(event.Now) + late;
            texts[row] = month == 0 ? "" : std::to_string(month) + "/";
            if (day != 0) texts[row] += std::to_string(day) + "/";
            texts[row] += std::to_string(now);
            const double done = plan_.GetSetLineValue(common_, row);
            if (done != 0 && done < now) texts[row].clear();
        }
    }

    Plan& plan_;
    const int setLine_;
    const SetLineRecord record_ = plan_.SetLine(setLine_);
    const bool isOwn_ = record_.Profile != Profile::CommonData;
    const int common_ =  // its set line of the base plan, 0 for none
        isOwn_ ? plan_.FindSetLine(Profile::CommonData, record_.Line, record_.Dsi) : 0;
    const int first_ = plan_.SetTypes[static_cast<std::size_t>(record_.Line)].FirstYearlyIndex();
    const int last_ = plan_.PlanYears();
    EntryTexts typed_;
};

}  // namespace

ScenarioEvents::ScenarioEvents(const Plan& plan, int firstYear) : firstYear_(firstYear) {
    for (const Person person : EachPerson) {
        const int death = YearOfBirth(plan, person) +
                          RoundToInt(DateOf(plan, PersonalDate::LifeExpectancy, person));
        if (person == Person::Client || HasSpouse(plan)) firstDeath_ = std::min(firstDeath_, death);
        retirement_[static_cast<int>(person)] = RoundToInt(RetirementYear(plan, person));
        event_[DeathProfile(person)] = EventYear(plan, PersonalDate::DeathYear, person, firstYear);
        event_[DisabilityProfile(person)] =
            EventYear(plan, PersonalDate::DisabilityYear, person, firstYear);
    }
    event_[Profile::Retirement] = firstDeath_;
}

std::string ScenarioEvents::Of(const Plan& plan, int setLine) const {
    const SetLineRecord& record = plan.SetLine(setLine);
    const auto earner = EarnerOf(plan, record.SetType, record.Line,
                                 Characteristic(plan, record.Dsi, CharacteristicsField::Owner),
                                 plan.GetSetLineValue(setLine, 0));
    const bool isSpouse = record.Line == Line::SpousePensionIncome ||
                          earner.value_or(OwnerOf(plan, record.Dsi)) == Person::Spouse;
    const int retirement = retirement_[isSpouse];
    const int event = record.Profile == Profile::CommonData ? retirement : event_[record.Profile];
    std::string years = std::to_string(firstYear_);
    for (const int year : {event, firstDeath_, retirement}) years += "." + std::to_string(year);
    return years;
}

void FollowEvents(Plan& plan, const ScenarioEvents& before, const ScenarioEvents& now) {
    if (now == before) return;
    for (int profile = Profile::CommonData; profile < Profile::Count; ++profile) {
        const ProfileScope scope(plan, profile);
        for (int line = 1; line < InputLineCount; ++line) {
            for (const int s : plan.SetLinesOf(line)) {
                const SetLineRecord& record = plan.SetLine(s);
                // Also the health insurance that came with the job before.
                const bool begins =
                    line == record.SetType && (IsPension(line) || line == Line::MedicalPremium);
                const bool follows = profile != Profile::CommonData
                                         ? !IsCommonData(record.ProfileMark)
                                         : begins || line == Line::Rollover;
                if (follows) EntriesOfEvents(plan, s).Follow(before.Of(plan, s), now.Of(plan, s));
            }
        }
    }
}

Plan WithEventsFrom(const Plan& plan, int firstYear) {
    Plan moved = plan;
    FollowEvents(moved, {plan, plan.FirstPlanYear()}, {plan, firstYear});
    return moved;
}

}  // namespace zintra
