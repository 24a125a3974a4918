#include "consolidation/scenario_events.h"

#include <algorithm>
#include <cmath>

#include "core/characteristics.h"
#include "core/dates.h"
#include "core/entry_amount.h"
#include "core/personal_dates.h"
#include "core/tables/window_layouts.h"
#include "entry/evaluation.h"
#include "entry/field_kinds.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

// --- What is planned --------------------------------------------------------------------------

PlannedItem::PlannedItem(const Plan& plan, int setLine) {
    if (setLine == 0) return;
    plan.ReadSetLineTexts(setLine, texts_);
    for (int row = 0; row <= EntryTexts::Last; ++row) {
        const auto at = static_cast<std::size_t>(row);
        const bool isKnown = row <= plan.LastYearIndex();
        const double amount = isKnown ? plan.GetSetLineValue(setLine, row) : In(row - 1);
        isPaid_[at] = isKnown && amount != 0;
        amounts_[at] = row > 0 && texts_[row].starts_with('$') ? In(row - 1) : amount;
    }
}

int PlannedItem::NextYear(int row) const {
    if (isPaid_.none()) return row;
    while (row <= EntryTexts::Last && !isPaid_[static_cast<std::size_t>(row)]) ++row;
    return row;
}

bool PlannedItem::IsPaidOnce(int row) const {
    return NextYear(row) == row && NextYear(row - 1) == row && NextYear(row + 1) != row + 1;
}

double PlannedItem::ShareLeftBy(std::string_view entry, int row) const {
    const bool begins = In(row - 1) == 0 && In(row) > 0;
    const double growth = In(row - 1) > 0 && In(row) > 0 ? In(row) / In(row - 1) : 1;
    if (entry.starts_with('%')) return (1 + LeadingNumber(entry.substr(1)) / 100) / growth;
    return begins && IsOwnAmount(entry) ? LeadingNumber(entry) / In(row) : 0;
}

std::string PlannedItem::EntryFor(int row, double share, double shareAbove) const {
    const std::string& text = texts_[row];
    if (In(row) == 0) return "0";
    if (FollowsOtherValues(text)) {
        return "(" + text + ")*" + DecimalText(RoundHalfUp(1000 * share) / 1000);
    }
    if (In(row - 1) <= 0) return DecimalText(RoundHalfUp(In(row) * share));
    if (share == shareAbove && StartsFromRowAbove(text)) return text;
    const double change = In(row) / In(row - 1) * share / shareAbove - 1;
    return "%" + DecimalText(RoundHalfUp(1000 * change) / 10);
}

// --- Entries ----------------------------------------------------------------------------------

namespace {

constexpr int Never = 9999;

struct Move {
    int Before;
    int Now;
};

// Makes the entries of a set line from those that were typed when its events had other years.
class MovedEntries {
  public:
    // The scenario's own event comes first. Rows are those of years.
    MovedEntries(const EntryTexts& typed, const PlannedItem& planned, int firstRow, int lastRow,
                 std::vector<Move> events)
        : typed_(typed), planned_(planned), first_(firstRow), last_(lastRow) {
        const Move own = events.front();
        std::ranges::stable_sort(events, {}, &Move::Before);
        for (auto event = events.begin(); event != events.end(); ++event) {
            const auto next = std::next(event);
            const int end = next == events.end() ? last_ + 1 : std::min(next->Before, last_ + 1);
            int row = std::max(event->Before, first_);
            while (row < end && !IsChange(row)) ++row;
            if (row >= end) continue;
            changes_.push_back({row, PlaceOf(row, *event, row < own.Before ? first_ : own.Now)});
        }
    }

    bool HasChanges() const { return !changes_.empty(); }
    EntryTexts Make() const {
        EntryTexts made = typed_;
        for (int row = first_; row <= last_; ++row) Make(row, made);
        return made;
    }

  private:
    // Growth behind an entry of the scenario's own is none, nor is the end of an amount for one
    // year.
    bool IsChange(int row) const {
        constexpr double kGrowth = 0.05;
        const auto above = [&](int of) { return of > first_ ? typed_[of - 1] : ""; };
        const std::string& text = typed_[row];
        if (text == above(row)) return false;
        if (above(row).empty()) return true;
        if (text == "0") return above(row) == above(row - 1);
        return !text.starts_with('%') || std::abs(planned_.ShareLeftBy(text, row) - 1) >= kGrowth;
    }

    // With the amounts of single years beside it.
    int EndOfChange(int row) const {
        const auto isOfOneYear = [&](int of) { return typed_[of].starts_with('$'); };
        do {
            ++row;
        } while (row < last_ && (isOfOneYear(row - 1) || isOfOneYear(row)));
        return row;
    }

    int PlaceOf(int row, const Move& event, int earliest) const {
        constexpr int kNear = 2;  // years to the event; what is further away has a date of its own
        if (planned_.IsPaidOnce(row)) return row;
        const int shift = row <= event.Before + kNear ? event.Now - event.Before : 0;
        const int place = std::max({row + shift, earliest, first_});
        if (place == row) return row;
        if (place > last_) return Never;
        // What has ended by then stays ended, and what the plan has no longer isn't sold again.
        const bool isOfOneYear = typed_[std::min(EndOfChange(row), last_)] == "0";
        if (typed_[place] == "0" && !isOfOneYear) return Never;
        const int next = planned_.NextYear(place);
        if (StartsFromRowAbove(typed_[row])) return next;
        return isOfOneYear && next > last_ ? Never : place;
    }

    // Each year has the entry of its calendar year, as far as that lies between the same changes.
    void Make(int row, EntryTexts& made) const {
        auto next = changes_.end();
        while (next != changes_.begin() && std::prev(next)->Now > row) --next;
        const int last = next == changes_.end() ? last_ : next->Before - 1;
        if (next == changes_.begin()) return GoOn(row, std::min(row, last), made);
        const Move& change = *std::prev(next);
        const int end = EndOfChange(change.Before);
        const int source = row + change.Before - change.Now;
        if (source >= end) return GoOn(row, std::max(std::min(row, last), end), made);
        made.Take(row, typed_, source);
        const double share = planned_.ShareLeftBy(typed_[source], source);
        if (source == row || share == 0 || planned_.In(row) == 0) return;
        made.Enter(row, planned_.EntryFor(row, share, 1));
    }

    void GoOn(int row, int source, EntryTexts& made) const {
        if (source == row || source > last_) return;
        const std::string* lasting = source < first_ ? nullptr : typed_.Lasting(source);
        const std::string text = lasting == nullptr ? "" : *lasting;
        const bool isStep = source > row && text.starts_with('%') && planned_.In(row) != 0;
        made.Enter(row, isStep ? planned_.EntryFor(row, 1, 1) : text);
    }

    const EntryTexts& typed_;
    const PlannedItem& planned_;
    const int first_;
    const int last_;
    std::vector<Move> changes_;
};

// A rollover, a sale or a payoff. What the base plan does before that is done with it.
void MoveDate(std::string& text, const std::string& planned, const Move& event) {
    CalendarDate date = SplitDateText(text);
    const int year = YearOfDateText(text);
    if (event.Before == event.Now || (year != event.Before && year != event.Before + 1)) return;
    const int moved = year + event.Now - event.Before;
    const int done = YearOfDateText(planned);
    text = date.Month == 0 ? "" : std::to_string(date.Month) + "/";
    if (date.Day != 0) text += std::to_string(date.Day) + "/";
    text = done != 0 && done < moved ? "" : text + std::to_string(moved);
}

void MoveDates(const Plan& plan, const SetLineRecord& record, int common, const Move& event,
               EntryTexts& texts) {
    constexpr std::array kYears{FieldKind::Year, FieldKind::PlanYear,     FieldKind::LaterYear,
                                FieldKind::Date, FieldKind::YearNearPlan, FieldKind::DateNearPlan};
    const WindowLabels labels = GetWindowLabels(plan, record.Line, record.SetType);
    const int yearly = plan.SetTypes[static_cast<std::size_t>(record.Line)].FirstYearlyIndex();
    for (int row = labels.FirstIndex; row < std::min(yearly, labels.FirstIndex + labels.Count);
         ++row) {
        const int kind = FieldKindOf(record.Line, labels.Rows[row].FieldKind);
        if (std::ranges::find(kYears, kind) == kYears.end()) continue;
        MoveDate(texts[row], GetEntryText(plan.SetLineTexts(common), row), event);
    }
}

// --- What was typed -----------------------------------------------------------------------------

// The entries of an item, with the years that its events had then.
struct TypedEntries {
    std::vector<int> Events;
    EntryTexts Texts;
};

constexpr char kEntries = '\x81';  // stands behind the years, and between the runs of packed texts

TypedEntries ReadTyped(EntryTexts texts, std::vector<int> events) {
    const std::string kept = std::exchange(texts[EntryTexts::Typed], "");
    const std::size_t end = kept.find(kEntries);
    const std::vector<std::string> years = Split(kept.substr(0, end), '.');
    if (end == kept.npos || years.size() != events.size() + 1) return {std::move(events), texts};
    TypedEntries typed;
    for (std::size_t i = 0; i < events.size(); ++i) typed.Events.push_back(LeadingWhole(years[i]));
    std::string packed = kept.substr(end + 1);
    std::ranges::replace(packed, kEntries, RunSeparator);
    UnpackEntryTexts(packed, typed.Texts);
    typed.Texts[EntryTexts::First] = texts[EntryTexts::First];
    return typed;
}

void KeepTyped(TypedEntries typed, EntryTexts& texts) {
    typed.Texts[EntryTexts::First].clear();
    std::string packed = PackEntryTexts(typed.Texts);
    std::ranges::replace(packed, RunSeparator, kEntries);
    std::string years;
    for (const int year : typed.Events) years += std::to_string(year) + ".";
    texts[EntryTexts::Typed] = years + kEntries + packed;
}

// --- Events -------------------------------------------------------------------------------------

Person PersonOf(int profile) {
    return IsAboutSpouse(profile) ? Person::Spouse : Person::Client;
}

int DeathExpected(const Plan& plan, Person person) {
    return RoundToInt(DateOf(plan, PersonalDate::BirthYear, person) +
                      DateOf(plan, PersonalDate::LifeExpectancy, person));
}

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

bool IsPension(const SetLineRecord& record) {
    return record.Line == record.SetType &&
           (record.Line == Line::ClientPensionIncome || record.Line == Line::SpousePensionIncome);
}

}  // namespace

ScenarioEvents::ScenarioEvents(const Plan& plan, int firstYear) {
    for (int profile = Profile::CommonData; profile < Profile::Count; ++profile) {
        Years& years = years_[static_cast<std::size_t>(profile)];
        for (const Person person : EachPerson) {
            const auto at = static_cast<std::size_t>(person);
            const bool isPartOfPlan = person == Person::Client || HasSpouse(plan);
            years.Retirement[at] = RoundToInt(RetirementYear(plan, person));
            years.Death[at] = isPartOfPlan ? DeathExpected(plan, person) : Never;
        }
        years.Event = std::min(years.Death[0], years.Death[1]);
        if (profile <= Profile::Retirement) continue;
        years.Event = EventYearFrom(plan, profile, firstYear);
        const auto affected = static_cast<std::size_t>(PersonOf(profile));
        if (IsAboutDeath(profile)) years.Death[affected] = years.Event;
    }
}

// The dead have no pay, and the base plan has nothing but retirements.
std::vector<int> ScenarioEvents::Of(const Plan& plan, const SetLineRecord& record) const {
    const int profile = record.Profile;
    const Years& years = years_[static_cast<std::size_t>(profile)];
    const Person owner =
        IsPension(record)
            ? record.Line == Line::SpousePensionIncome ? Person::Spouse : Person::Client
            : OwnerOf(plan, record.Dsi);
    const int retirement = years.Retirement[static_cast<std::size_t>(owner)];
    if (profile == Profile::CommonData) return {retirement};
    std::vector<int> events{years.Event};
    if (profile >= Profile::ClientDisability) {
        events.push_back(std::min(years.Death[0], years.Death[1]));
    }
    if (IsPension(record)) events.push_back(retirement);
    const int setLine = plan.FindSetLine(profile, record.Line, record.Dsi);
    const auto earner = EarnerOf(plan, record.SetType, record.Line,
                                 Characteristic(plan, record.Dsi, CharacteristicsField::Owner),
                                 plan.GetSetLineValue(setLine, 0));
    if (!earner) return events;
    const auto at = static_cast<std::size_t>(*earner);
    const int end = std::min(years.Retirement[at], years.Death[at]);
    if (IsAboutDeath(profile) && *earner == PersonOf(profile)) return {end};
    events.push_back(end);
    return events;
}

namespace {

// A scenario gets the values of its entries when it is chosen.
void StoreTexts(Plan& plan, int setLine, int common, const EntryTexts& texts) {
    const SetLineRecord& record = plan.SetLine(setLine);
    EntryTexts stored;
    UnpackEntryTexts(plan.SetLineTexts(setLine), stored);
    plan.SetSetLineTexts(setLine, PackEntryTexts(texts));
    bool changed = false;
    for (int row = 0; row <= plan.LastYearIndex(); ++row) {
        if (texts[row] == stored[row]) continue;
        changed = true;
        if (texts[row].empty()) {
            plan.SetSetLineValue(setLine, row, plan.GetSetLineValue(common, row));
        }
    }
    if (!changed) return;
    plan.FlagSetsForReconsolidation(record.SetType);
    if (record.Profile != Profile::CommonData) return;
    LoadedSet set(plan);
    set.Open(record.SetType, record.Dsi);
    int item = 0;
    while (set.ItemLayout[item].SetLine != setLine) ++item;
    RestoreEnteredValues(set, item);
    plan.SetSetLineValues(setLine, set.ItemValues.Row(item));
}

void Follow(Plan& plan, int setLine, const ScenarioEvents& before, const ScenarioEvents& now) {
    const SetLineRecord& record = plan.SetLine(setLine);
    const int common = record.Profile == Profile::CommonData
                           ? 0
                           : plan.FindSetLine(Profile::CommonData, record.Line, record.Dsi);
    EntryTexts stored;
    UnpackEntryTexts(plan.SetLineTexts(setLine), stored);
    const TypedEntries typed = ReadTyped(stored, before.Of(plan, record));
    const std::vector<int> events = now.Of(plan, record);
    EntryTexts texts = typed.Texts;
    if (events != typed.Events) {
        std::vector<Move> moves;
        for (std::size_t i = 0; i < events.size(); ++i) {
            const int start = plan.FirstPlanYear() - 1;
            moves.push_back({typed.Events[i] - start, events[i] - start});
        }
        const int yearly = plan.SetTypes[static_cast<std::size_t>(record.Line)].FirstYearlyIndex();
        const PlannedItem planned(plan, common);
        const MovedEntries moved(typed.Texts, planned, yearly, plan.PlanYears(), moves);
        texts = moved.Make();
        MoveDates(plan, record, common, {typed.Events[0], events[0]}, texts);
        if (moved.HasChanges() || texts != typed.Texts) KeepTyped(typed, texts);
    }
    if (PackEntryTexts(texts) != plan.SetLineTexts(setLine)) {
        StoreTexts(plan, setLine, common, texts);
    }
}

// What the base plan rolls over, or begins to pay, when its owner retires.
bool BeginsWithRetirement(const Plan& plan, int setLine, const ScenarioEvents& events) {
    const SetLineRecord& record = plan.SetLine(setLine);
    if (!IsPension(record)) return record.Line == Line::Rollover;
    const int row = events.Of(plan, record).front() - plan.FirstPlanYear() + 1;
    return FilledEntries(plan.SetLineTexts(setLine))[EntryTexts::Typed] ||
           (row >= 1 && PlannedItem(plan, setLine).NextYear(0) == row);
}

}  // namespace

void FollowEvents(Plan& plan, const ScenarioEvents& before, const ScenarioEvents& now) {
    if (now == before) return;
    for (int profile = Profile::CommonData; profile < Profile::Count; ++profile) {
        const ProfileScope scope(plan, profile);
        for (int line = 1; line < InputLineCount; ++line) {
            for (const int setLine : plan.SetLinesOf(line)) {
                const bool follows = profile == Profile::CommonData
                                         ? BeginsWithRetirement(plan, setLine, before)
                                         : !IsCommonData(plan.SetLine(setLine).ProfileMark);
                if (follows) Follow(plan, setLine, before, now);
            }
        }
    }
}

Plan WithEventsFrom(const Plan& plan, int firstYear) {
    Plan moved = plan;
    FollowEvents(moved, {plan, plan.FirstPlanYear()}, {plan, firstYear});
    for (int setLine = 1; setLine < moved.SetLineCount(); ++setLine) {
        if (!FilledEntries(moved.SetLineTexts(setLine))[EntryTexts::Typed]) continue;
        EntryTexts texts;
        UnpackEntryTexts(moved.SetLineTexts(setLine), texts);
        texts[EntryTexts::Typed].clear();  // of other rows, once the plan begins in another year
        moved.SetSetLineTexts(setLine, PackEntryTexts(texts));
    }
    return moved;
}

}  // namespace zintra
