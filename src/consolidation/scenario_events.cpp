#include <algorithm>
#include <cmath>
#include <map>

#include "consolidation/scenario_events.h"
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

// --- Entries ----------------------------------------------------------------------------------

constexpr int Never = 9999;

// Of an event, or of the change that came with it.
struct Move {
    int Before;
    int Now;
};

// The entries of a set line, always made anew from those typed when its events had other years.
class EntriesOfEvents {
  public:
    EntriesOfEvents(Plan& plan, int setLine)
        : plan_(plan),
          setLine_(setLine),
          record_(plan.SetLine(setLine)),
          isOwn_(record_.Profile != Profile::CommonData),
          common_(isOwn_ ? plan.FindSetLine(Profile::CommonData, record_.Line, record_.Dsi) : 0),
          first_(plan.SetTypes[static_cast<std::size_t>(record_.Line)].FirstYearlyIndex()),
          last_(plan.PlanYears()) {}

    // The years of the events stand in texts as "2017.2019.2051.2040", behind that of the plan.
    void Follow(const std::string& before, std::string now) {
        EntryTexts stored;
        UnpackEntryTexts(plan_.SetLineTexts(setLine_), stored);
        ReadTyped(stored, before);
        std::string then = typed_[EntryTexts::First];
        const bool isPension = record_.Line == PensionLine(Person::Client) ||
                               record_.Line == PensionLine(Person::Spouse);
        // None begins earlier for a retirement.
        if (isPension && !isOwn_ && now.substr(4) < then.substr(4)) now = then;
        // The plan leaves out the year for which it was typed.
        if (isOwn_ && then.substr(5, 4) < now.substr(0, 4)) {
            typed_ = MadeFor(then.replace(5, 4, now, 0, 4));
        }
        EntryTexts texts = MadeFor(now);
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
        EntryTexts typed;
        UnpackEntryTexts(Replace(stored[EntryTexts::Typed], kRunEnd, kSeparator), typed);
        const int passed = LeadingWhole(events) - LeadingWhole(typed[EntryTexts::First]);
        typed_ = passed == 0 ? typed : stored;
        if (passed == 0) return;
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

    EntryTexts MadeFor(const std::string& events) const {
        const auto then = Split(typed_[EntryTexts::First], '.');
        const auto years = Split(events, '.');
        std::vector<Move> moves;
        for (std::size_t i = 1; i < years.size(); ++i) {
            const int start = plan_.FirstPlanYear() - 1;
            moves.push_back({LeadingWhole(then[i]) - start, LeadingWhole(years[i]) - start});
        }
        EntryTexts made = typed_;
        made[EntryTexts::First] = events;
        MoveYears(ChangesWith(moves), made);
        if (moves[0].Before != moves[0].Now) MoveDates(moves[0], made);
        return made;
    }

    // A scenario gets the values of its entries when it is chosen.
    void Store(const EntryTexts& texts) {
        plan_.SetSetLineTexts(setLine_, PackEntryTexts(texts));
        plan_.FlagSetsForReconsolidation(record_.SetType);
        for (int row = isOwn_ ? 0 : first_; row <= plan_.LastYearIndex(); ++row) {
            if (!texts[row].empty()) continue;
            plan_.SetSetLineValue(setLine_, row, plan_.GetSetLineValue(common_, row));
        }
        if (isOwn_) return;
        LoadedSet set(plan_);
        set.Open(record_.SetType, record_.Dsi);
        int item = 0;
        while (set.ItemLayout[item].SetLine != setLine_) ++item;
        RestoreEnteredValues(set, item);
        plan_.SetSetLineValues(setLine_, set.ItemValues.Row(item));
    }

    // --- Yearly entries ---

    // The scenario leaves the base plan, or returns to it.
    struct Change {
        int Before;
        int End;
        int Now;
    };

    // The first one after each event, between the start and the end of the plan.
    std::vector<Change> ChangesWith(const std::vector<Move>& events) const {
        const Move own = isOwn_ ? events.front() : Move{Never, 0};
        // A change mostly comes a year after its event: what else happens then is one with it.
        std::map<int, int> moved;
        for (const auto& [before, now] : events) {
            if (before != own.Before + 1) moved.emplace(before, now);
        }
        std::vector<Change> changes{{0, 0, 0}};
        for (int row = first_; row <= last_; ++row) {
            const auto next = moved.upper_bound(row);
            if (next == moved.begin() || IsOwn(row) == IsOwn(row - 1)) continue;
            const auto [before, now] = *std::prev(next);
            changes.push_back({row, EndOfChange(row), PlaceOf(row, {before, now}, own)});
            moved.erase(moved.begin(), next);
        }
        changes.push_back({last_ + 1, last_ + 1, Never});
        return changes;
    }

    // Each year has the entry of its calendar year, as far as that lies between the same changes.
    void MoveYears(const std::vector<Change>& changes, EntryTexts& made) const {
        for (int row = first_; row <= last_; ++row) {
            const auto change = std::find_if(changes.rbegin(), changes.rend(),
                                             [&](const Change& c) { return c.Now <= row; });
            const int source = change->Before + row - change->Now;
            const int kept = std::max(std::min(row, std::prev(change)->Before - 1), change->End);
            if (row == (source < change->End ? source : kept)) continue;
            if (source < change->End) {
                made.Take(row, typed_, source);
                const std::string text = InAnotherYear(source, row);
                if (!text.empty()) made.Enter(row, text);
            } else {
                const std::string part = kept == change->End ? PartLeftIn(kept - 1) : "";
                made.Enter(row, part.empty() ? LastingIn(kept) : part);
            }
        }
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

    int PlaceOf(int row, const Move& event, const Move& own) const {
        const int near = isOwn_ ? 2 : 1;  // years; what comes later has its own date
        const bool isNear = row <= event.Before + near;
        int place = std::max(isNear ? row + event.Now - event.Before : row, first_);
        const bool isWithOwn = isNear && event.Before == own.Before;
        if (IsOwn(row) && !isWithOwn) place = std::max(place, own.Now + 1);
        const bool isPaidOnce =
            IsPaid(row, row) && !IsPaid(row - 1, row - 1) && !IsPaid(row + 1, row + 1);
        if (place == row || isPaidOnce) return row;
        // What has ended by then stays ended, and what the plan has no longer isn't sold again.
        const bool isOfOneYear = typed_[std::min(EndOfChange(row), last_)] == "0";
        const bool hasEnded =
            place > last_ ||
            (isOfOneYear ? IsPaid(0, last_) && !IsPaid(place, last_) : typed_[place] == "0");
        return hasEnded ? Never : place;
    }

    // --- Amounts ---

    // The base plan has any in these years.
    bool IsPaid(int from, int to) const {
        const auto planned =
            plan_.SetLineValues(common_).first(std::min(to, last_) + 1).subspan(from);
        return std::ranges::any_of(planned, [](double amount) { return amount != 0; });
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
    // In another year "%-20" leaves the same part of the base plan.
    std::string PartLeftIn(int row) const {
        const double planned = typed_[row].starts_with('%') ? PlannedIn(row) : 0;
        if (planned <= 0) return "";
        const double before = PlannedIn(row - 1);
        const double left = ValueOf(row, before > 0 ? before : planned);
        return left == 0 ? "" : PartOfBasePlan(record_.Line, left / planned);
    }
    // An amount that grows with prices is one of its year.
    std::string InAnotherYear(int row, int now) const {
        const int next = std::min(row + 1, last_);
        if (!IsOwnAmount(typed_[row]) || !typed_[next].starts_with('%')) return PartLeftIn(row);
        const double amount = ValueOf(row);
        const double growth = amount == 0 ? 0 : ValueOf(next, amount) / amount;
        return growth <= 1 ? "" : DecimalText(RoundHalfUp(amount * std::pow(growth, now - row)));
    }

    // --- Dates ---

    // Rollovers, sales and payoffs. What the base plan does before that is done with it.
    void MoveDates(const Move& event, EntryTexts& texts) const {
        constexpr std::array kYears{FieldKind::Year,         FieldKind::PlanYear,
                                    FieldKind::LaterYear,    FieldKind::Date,
                                    FieldKind::YearNearPlan, FieldKind::DateNearPlan};
        const WindowLabels labels = GetWindowLabels(plan_, record_.Line, record_.SetType);
        for (int row = labels.FirstIndex; row < labels.FirstIndex + labels.Count; ++row) {
            const int kind = FieldKindOf(record_.Line, labels.Rows[row].FieldKind);
            const auto [typed, month, day] = SplitDateText(texts[row]);
            if (typed <= 0 || std::ranges::find(kYears, kind) == kYears.end()) continue;
            // As its field reads it: "6/15/38" is 2038 for what can lie in the plan.
            const Field field{plan_, record_.SetType, record_.Line, kind};
            const int year =
                RoundToInt(AcceptFieldValue(field, typed).value_or(WithCentury(typed)));
            const int late = year - plan_.CalendarYear(event.Before);
            if (late != 0 && late != 1) continue;
            const int now = plan_.CalendarYear(event.Now) + late;
            texts[row] = month == 0 ? "" : std::to_string(month) + "/";
            if (day != 0) texts[row] += std::to_string(day) + "/";
            texts[row] += std::to_string(now);
            const double done = std::floor(plan_.GetSetLineValue(common_, row));
            if (done != 0 && done < now) texts[row].clear();
        }
    }

    Plan& plan_;
    const int setLine_;
    const SetLineRecord record_;
    const bool isOwn_;
    const int common_;  // its set line of the base plan, 0 for none
    const int first_;   // row
    const int last_;
    EntryTexts typed_;
};

// --- Events -----------------------------------------------------------------------------------

int DeathExpected(const Plan& plan, Person person) {
    return RoundToInt(DateOf(plan, PersonalDate::BirthYear, person) +
                      DateOf(plan, PersonalDate::LifeExpectancy, person));
}

// Pensions, and the health insurance that came with the job before.
bool BeginsWithRetirement(const SetLineRecord& record) {
    constexpr std::array kLines{Line::ClientPensionIncome, Line::SpousePensionIncome,
                                Line::MedicalPremium};
    return record.Line == record.SetType && std::ranges::find(kLines, record.Line) != kLines.end();
}

}  // namespace

ScenarioEvents::ScenarioEvents(const Plan& plan, int firstYear) : firstYear_(firstYear) {
    for (const Person person : EachPerson) {
        const int retirement = RoundToInt(RetirementYear(plan, person));
        retirement_[static_cast<std::size_t>(person)] = retirement;
    }
    const int spouse = HasSpouse(plan) ? DeathExpected(plan, Person::Spouse) : Never;
    event_.fill(std::min(DeathExpected(plan, Person::Client), spouse));
    for (int profile = Profile::ClientDeath; profile < Profile::Count; ++profile) {
        const Person person = IsAboutSpouse(profile) ? Person::Spouse : Person::Client;
        const int field =
            IsAboutDeath(profile) ? PersonalDate::DeathYear : PersonalDate::DisabilityYear;
        event_[static_cast<std::size_t>(profile)] = EventYear(plan, field, person, firstYear);
    }
}

std::string ScenarioEvents::Of(const Plan& plan, int setLine) const {
    const SetLineRecord& record = plan.SetLine(setLine);
    const auto earner = EarnerOf(plan, record.SetType, record.Line,
                                 Characteristic(plan, record.Dsi, CharacteristicsField::Owner),
                                 plan.GetSetLineValue(setLine, 0));
    const bool isSpouse = record.Line == Line::SpousePensionIncome ||
                          earner.value_or(OwnerOf(plan, record.Dsi)) == Person::Spouse;
    const int retirement = retirement_[isSpouse];
    const int event = record.Profile == Profile::CommonData
                          ? retirement
                          : event_[static_cast<std::size_t>(record.Profile)];
    const int death =
        record.Profile >= Profile::ClientDisability ? event_[Profile::Retirement] : event;
    std::string years = std::to_string(firstYear_);
    for (const int year : {event, death, retirement}) years += "." + std::to_string(year);
    return years;
}

void FollowEvents(Plan& plan, const ScenarioEvents& before, const ScenarioEvents& now) {
    if (now == before) return;
    for (int profile = Profile::CommonData; profile < Profile::Count; ++profile) {
        const ProfileScope scope(plan, profile);
        for (int line = 1; line < InputLineCount; ++line) {
            for (const int setLine : plan.SetLinesOf(line)) {
                const SetLineRecord& record = plan.SetLine(setLine);
                const bool follows = profile == Profile::CommonData
                                         ? line == Line::Rollover || BeginsWithRetirement(record)
                                         : !IsCommonData(record.ProfileMark);
                if (!follows) continue;
                EntriesOfEvents(plan, setLine)
                    .Follow(before.Of(plan, setLine), now.Of(plan, setLine));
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
