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

namespace {

// --- Entries ----------------------------------------------------------------------------------

constexpr int Never = 9999;

// Of an event, or of the change that came with it.
struct Move {
    int Before;
    int Now;
};

// Makes the yearly entries of a set line from those typed when its events had other years.
class RemadeEntries {
  public:
    // The scenario's own event comes first; the base plan has none.
    RemadeEntries(const Plan& plan, int common, const EntryTexts& typed, int firstRow,
                  std::vector<Move> events)
        : line_(plan.SetLine(common).Line),
          planned_(plan.SetLineValues(common)),
          typed_(typed),
          first_(firstRow),
          last_(plan.PlanYears()) {
        plan.ReadSetLineTexts(common, plannedTexts_);
        const Move own = common != 0 ? events.front() : Move{Never, Never};
        std::ranges::stable_sort(events, {}, &Move::Before);
        // What happens at once is one event. A change mostly comes a year after its own one.
        const auto others = std::ranges::unique(events, [&](const Move& one, const Move& next) {
            return next.Before <= one.Before + (one.Before == own.Before ? 1 : 0);
        });
        events.erase(others.begin(), others.end());
        for (auto event = events.begin(); event != events.end(); ++event) {
            const auto next = std::next(event);
            const int end = next == events.end() ? Never : next->Before;
            int row = std::max(event->Before, first_);
            while (row < end && row <= last_ && !IsChange(row)) ++row;
            if (row < end && row <= last_) Changes.push_back({row, PlaceOf(row, *event, own)});
        }
    }

    // Each year has the entry of its calendar year, as far as that lies between the same changes.
    EntryTexts Make() const {
        EntryTexts made = typed_;
        for (int row = first_; row <= last_; ++row) {
            auto next = Changes.end();
            while (next != Changes.begin() && std::prev(next)->Now > row) --next;
            const auto [before, now] = next == Changes.begin() ? Move{0, row} : *std::prev(next);
            const int end = next == Changes.begin() ? 0 : EndOfChange(before);
            const bool isChange = row - now < end - before;
            const int last = next == Changes.end() ? row : next->Before - 1;
            const int source = isChange ? before + row - now : std::max(std::min(row, last), end);
            if (source == row) continue;
            if (isChange) made.Take(row, typed_, source);
            std::string text =
                isChange || source == end ? PartLeftIn(isChange ? source : end - 1) : "";
            if (text.empty()) text = isChange ? GrownUntil(row, source) : LastingIn(source);
            if (!isChange || !text.empty()) made.Enter(row, text);
        }
        return made;
    }

    std::vector<Move> Changes;

  private:
    // The scenario leaves the base plan, or returns to it.
    bool IsChange(int row) const { return IsOwn(row) != (row > first_ && IsOwn(row - 1)); }
    bool IsOwn(int row) const { return !typed_[row].empty() || !LastingIn(row).empty(); }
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

    // By which "%2" multiplies; 0 for other entries.
    static double GrowthIn(const std::string& text) {
        const bool isRate =
            text.starts_with('%') && text.find_first_not_of("-.0123456789", 1) == text.npos;
        return isRate ? 1 + LeadingNumber(text.substr(1)) / 100 : 0;
    }
    // In another year "%-20" leaves the same part of the base plan.
    std::string PartLeftIn(int row) const {
        const double growth = GrowthIn(typed_[row]);
        const double planned = PlannedIn(row);
        if (growth == 0 || planned <= 0) return "";
        const double before = PlannedIn(row - 1);
        return PartOfBasePlan(line_, before > 0 ? growth * before / planned : growth);
    }
    // An amount that grows with prices is one of its year.
    std::string GrownUntil(int row, int source) const {
        const std::string& text = typed_[source];
        const double growth = GrowthIn(typed_[std::min(source + 1, last_)]);
        const bool isAmount = !text.empty() && text.find_first_not_of(".0123456789") == text.npos;
        if (growth <= 1 || !isAmount) return "";
        return DecimalText(RoundHalfUp(LeadingNumber(text) * std::pow(growth, row - source)));
    }

    // Without what is paid in one year alone.
    double PlannedIn(int row) const {
        while (row > 0 && plannedTexts_[row].starts_with('$')) --row;
        return row < 0 || row >= std::ssize(planned_) ? 0 : planned_[static_cast<std::size_t>(row)];
    }

    // The first year from this one on with any amount. What the plan doesn't have fits everywhere.
    int NextPlanned(int row) const {
        const auto isPaid = [](double amount) { return amount != 0; };
        if (std::ranges::none_of(planned_, isPaid)) return row;
        const auto from = planned_.begin() + std::clamp<int>(row, 0, std::ssize(planned_));
        return static_cast<int>(std::find_if(from, planned_.end(), isPaid) - planned_.begin());
    }

    int PlaceOf(int row, const Move& event, const Move& own) const {
        const int near = own.Now == Never ? 1 : 2;  // years; what comes later has its own date
        const bool isNear = row <= event.Before + near;
        int place = std::max(isNear ? row + event.Now - event.Before : row, first_);
        const bool isWithOwn = isNear && event.Before == own.Before;
        const bool begins = row >= own.Before && IsOwn(row);
        if (begins && !isWithOwn) place = std::max(place, own.Now + 1);
        const bool isPaidOnce = NextPlanned(row - 1) == row && PlannedIn(row + 1) == 0;
        if (place == row || isPaidOnce) return row;
        // What has ended by then stays ended, and what the plan has no longer isn't sold again.
        const bool isOfOneYear = typed_[std::min(EndOfChange(row), last_)] == "0";
        const bool hasEnded = isOfOneYear ? NextPlanned(place) > last_ : typed_[place] == "0";
        return place > last_ || hasEnded ? Never : place;
    }

    const int line_;
    const std::span<const double> planned_;
    EntryTexts plannedTexts_;
    const EntryTexts& typed_;
    const int first_;
    const int last_;
};

// The year as its field reads it: "6/15/38" is 2038 for what can lie in the plan. 0 for none.
int YearTyped(const Plan& plan, const SetLineRecord& record, int kind, std::string_view text) {
    const int year = SplitDateText(text).Year;
    if (year <= 0) return 0;
    const Field field{plan, record.SetType, record.Line, kind};
    return RoundToInt(AcceptFieldValue(field, year).value_or(WithCentury(year)));
}

// Rollovers, sales and payoffs. What the base plan does before that is done with it.
void MoveDates(const Plan& plan, const SetLineRecord& record, int common, int before, int now,
               EntryTexts& texts) {
    constexpr std::array kYears{FieldKind::Year, FieldKind::PlanYear,     FieldKind::LaterYear,
                                FieldKind::Date, FieldKind::YearNearPlan, FieldKind::DateNearPlan};
    const WindowLabels labels = GetWindowLabels(plan, record.Line, record.SetType);
    const int yearly = plan.SetTypes[static_cast<std::size_t>(record.Line)].FirstYearlyIndex();
    const int end = std::min(yearly, labels.FirstIndex + labels.Count);
    for (int row = labels.FirstIndex; row < end; ++row) {
        const int kind = FieldKindOf(record.Line, labels.Rows[row].FieldKind);
        if (before == now || std::ranges::find(kYears, kind) == kYears.end()) continue;
        const int year = YearTyped(plan, record, kind, texts[row]);
        if (year != before && year != before + 1) continue;
        const int done =
            YearTyped(plan, record, kind, GetEntryText(plan.SetLineTexts(common), row));
        const auto [_, month, day] = SplitDateText(texts[row]);
        texts[row] = month == 0 ? "" : std::to_string(month) + "/";
        if (day != 0) texts[row] += std::to_string(day) + "/";
        texts[row] += std::to_string(year + now - before);
        if (done != 0 && done < year + now - before) texts[row].clear();
    }
}

constexpr std::string_view kRunEnd = "\x81";  // of entries that are packed into one
constexpr std::string_view kSeparator(&RunSeparator, 1);

// With the years of their events in place of the title. They count in a plan that has begun later
// since, too, unless it leaves some of them out.
EntryTexts TypedEntries(const EntryTexts& stored, const std::string& events, int firstRow,
                        int lastRow) {
    EntryTexts typed;
    UnpackEntryTexts(Replace(stored[EntryTexts::Typed], kRunEnd, kSeparator), typed);
    const int passed = LeadingWhole(events) - LeadingWhole(typed[EntryTexts::First]);
    if (passed == 0) return typed;
    EntryTexts kept = stored;
    kept[EntryTexts::Typed].clear();
    kept[EntryTexts::First] = events;
    int row = firstRow;
    while (row < EntryTexts::Last && typed[row].empty()) ++row;
    if (passed < 0 || row - StartsFromRowAbove(typed[row]) < firstRow + passed || firstRow > 1)
        return kept;
    for (row = firstRow; row <= lastRow; ++row) {
        const int before = std::min(row + passed, EntryTexts::Last);
        const bool isAdded = before > lastRow && typed[before].empty();  // it goes on
        kept.Take(row, typed, isAdded ? lastRow : before);
    }
    kept[EntryTexts::First].replace(4, events.npos, typed[EntryTexts::First], 4, events.npos);
    return kept;
}

// A scenario gets the values of its entries when it is chosen.
void StoreTexts(Plan& plan, int setLine, int common, int yearly, const EntryTexts& texts) {
    const SetLineRecord& record = plan.SetLine(setLine);
    plan.SetSetLineTexts(setLine, PackEntryTexts(texts));
    plan.FlagSetsForReconsolidation(record.SetType);
    for (int row = common == 0 ? yearly : 0; row <= plan.LastYearIndex(); ++row) {
        if (!texts[row].empty()) continue;
        plan.SetSetLineValue(setLine, row, plan.GetSetLineValue(common, row));
    }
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
    const bool isOwn = record.Profile != Profile::CommonData;
    const int common = isOwn ? plan.FindSetLine(Profile::CommonData, record.Line, record.Dsi) : 0;
    const int yearly = plan.SetTypes[static_cast<std::size_t>(record.Line)].FirstYearlyIndex();
    EntryTexts stored;
    UnpackEntryTexts(plan.SetLineTexts(setLine), stored);
    EntryTexts typed = TypedEntries(stored, before.Of(plan, setLine), yearly, plan.PlanYears());
    auto then = Split(typed[EntryTexts::First], '.');
    const auto makeFor = [&](const std::vector<std::string>& years) {
        std::vector<Move> events;
        for (std::size_t i = 1; i < years.size(); ++i) {
            const int start = plan.FirstPlanYear() - 1;
            events.push_back({LeadingWhole(then[i]) - start, LeadingWhole(years[i]) - start});
        }
        EntryTexts texts = RemadeEntries(plan, common, typed, yearly, events).Make();
        MoveDates(plan, record, common, LeadingWhole(then[1]), LeadingWhole(years[1]), texts);
        return texts;
    };
    auto years = Split(now.Of(plan, setLine), '.');
    const bool isPension =
        record.Line == PensionLine(Person::Client) || record.Line == PensionLine(Person::Spouse);
    if (isPension && !isOwn && years[1] < then[1]) years = then;  // none begins earlier for that
    if (isOwn && then[1] < years[0]) {  // the year for which it was typed is left out of the plan
        std::string first = typed[EntryTexts::First];
        first.replace(5, 4, years[0]);
        typed = makeFor(Split(first, '.'));
        typed[EntryTexts::First] = first;
        then = Split(first, '.');
    }
    EntryTexts texts = makeFor(years);
    const bool isMoved = !std::equal(then.begin() + 1, then.end(), years.begin() + 1);
    if (isMoved) {
        texts[EntryTexts::Typed] = Replace(PackEntryTexts(typed), kSeparator, kRunEnd);
    }
    texts[EntryTexts::First] = stored[EntryTexts::First];
    if (texts != stored) StoreTexts(plan, setLine, common, yearly, texts);
}

// --- Events -----------------------------------------------------------------------------------

int DeathExpected(const Plan& plan, Person person) {
    return RoundToInt(DateOf(plan, PersonalDate::BirthYear, person) +
                      DateOf(plan, PersonalDate::LifeExpectancy, person));
}

int EventYearFrom(const Plan& plan, int profile, int firstYear) {
    const Person person = IsAboutSpouse(profile) ? Person::Spouse : Person::Client;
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
        event_[static_cast<std::size_t>(profile)] = EventYearFrom(plan, profile, firstYear);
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
                if (follows) Follow(plan, setLine, before, now);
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
