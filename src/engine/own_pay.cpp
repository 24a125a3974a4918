#include "engine/own_pay.h"

#include <algorithm>

#include "core/characteristics.h"
#include "core/personal_dates.h"
#include "core/retirement_terms.h"
#include "entry/evaluation.h"
#include "platform/number.h"

namespace zintra {
namespace {

Person PersonOf(int profile) {
    return IsAboutSpouse(profile) ? Person::Spouse : Person::Client;
}

bool IsDeath(int profile) {
    return profile == Profile::ClientDeath || profile == Profile::SpouseDeath;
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

// A retirement plan that is rolled over with the event: "1/1/2019".
bool MoveDate(EntryTexts& texts, int before, int now) {
    const std::string date = texts[PayoutField::Date];
    const std::string year = std::to_string(before);
    if (before == now || !date.ends_with("/" + year)) return false;
    texts.Enter(PayoutField::Date, date.substr(0, date.size() - year.size()) + std::to_string(now));
    return true;
}

}  // namespace

int EventYearFrom(const Plan& plan, int profile, int firstYear) {
    const Person person = PersonOf(profile);
    const int field = IsDeath(profile) ? PersonalDate::DeathYear : PersonalDate::DisabilityYear;
    const int latest =
        IsDeath(profile) ? DeathExpected(plan, person) : RoundToInt(RetirementYear(plan, person));
    const int now = RoundToInt(DateOf(plan, field, person));
    // One without a year happens in the second year of the plan, and none before its start.
    const int earliest = EnteredDate(plan, field, person) == 0 ? firstYear + 1 : firstYear;
    return std::min(std::max(now, earliest), latest);
}

EndsOfPay::EndsOfPay(const Plan& plan, int firstYear) {
    for (int profile = Profile::Retirement; profile < Profile::Count; ++profile) {
        for (const Person person : EachPerson) {
            const int retirement = RoundToInt(RetirementYear(plan, person));
            Ends ends{retirement, retirement, DeathExpected(plan, person)};
            if (profile != Profile::Retirement && PersonOf(profile) == person) {
                const int event = EventYearFrom(plan, profile, firstYear);
                if (IsDeath(profile)) ends.Death = event;
                ends.Earnings = std::min(retirement, event);
            }
            ends_[static_cast<std::size_t>(profile)][static_cast<std::size_t>(person)] = ends;
        }
    }
}

int EndsOfPay::EventOf(int profile) const {
    const Ends& ends =
        ends_[static_cast<std::size_t>(profile)][static_cast<std::size_t>(PersonOf(profile))];
    return IsDeath(profile) ? ends.Death : ends.Earnings;
}

bool EndsOfPay::Follow(const EndsOfPay& now, const Plan& plan, int setLine,
                       EntryTexts& texts) const {
    const SetLineRecord& record = plan.SetLine(setLine);
    if (record.Line == Line::Rollover) {
        return record.Profile != Profile::Retirement &&
               MoveDate(texts, EventOf(record.Profile), now.EventOf(record.Profile));
    }
    const auto earner = EarnerOf(plan, record.SetType, record.Line,
                                 Characteristic(plan, record.Dsi, CharacteristicsField::Owner),
                                 plan.GetSetLineValue(setLine, 0));
    if (!earner) return false;
    const auto profile = static_cast<std::size_t>(record.Profile);
    const Ends& old = ends_[profile][static_cast<std::size_t>(*earner)];
    const Ends& next = now.ends_[profile][static_cast<std::size_t>(*earner)];
    const auto row = [&](int year) { return year - plan.FirstPlanYear() + 1; };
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

void MoveOwnPay(Plan& plan, const EndsOfPay& before) {
    const EndsOfPay now(plan, plan.FirstPlanYear());
    if (now == before) return;
    for (int profile = Profile::Retirement; profile < Profile::Count; ++profile) {
        const ProfileScope scope(plan, profile);
        for (int line = 1; line < InputLineCount; ++line) {
            for (const int setLine : plan.SetLinesOf(line)) {
                if (IsCommonData(plan.SetLine(setLine).ProfileMark)) continue;
                EntryTexts texts;
                UnpackEntryTexts(plan.SetLineTexts(setLine), texts);
                if (!before.Follow(now, plan, setLine, texts)) continue;
                plan.SetSetLineTexts(setLine, PackEntryTexts(texts));
                plan.FlagSetsForReconsolidation(plan.SetLine(setLine).SetType);
            }
        }
    }
}

}  // namespace zintra
