#include "entry/entry_series.h"

#include "platform/text.h"

namespace zintra {

EntrySeries::EntrySeries(const EntryTexts& texts, int firstYearlyRow) {
    Change referring;
    const auto refers = [&](short entry) {
        return entry >= 0 && !At(entry)->Formula.References().empty();
    };
    const std::string* before = nullptr;
    for (int row = 0; row < RowCount; ++row) {
        const auto at = static_cast<std::size_t>(row);
        const bool yearly = row >= firstYearlyRow;
        const bool forOneYear = yearly && texts.HoldsForOneYear(row);
        const std::string* lasting = yearly ? texts.Lasting(row) : &texts[row];
        if (lasting == nullptr) {
            lasting_[at] = Unknown;
        } else if (row > firstYearlyRow && before != nullptr && *before == *lasting) {
            lasting_[at] = lasting_[at - 1];
        } else {
            lasting_[at] = Add(row, *lasting);
        }
        before = lasting;
        shown_[at] = forOneYear ? Add(row, texts[row]) : lasting_[at];
        referring.Values[at] = refers(shown_[at]);
        referring.Lasting[at] = refers(lasting_[at]);
    }
    referring_ = Following(referring);
}

short EntrySeries::Add(int row, std::string_view text) {
    if (text.starts_with('$')) text.remove_prefix(1);
    if (Trim(text).empty()) return None;
    entries_.push_back({row, EntryFormula(Trim(text))});
    return static_cast<short>(entries_.size() - 1);
}

bool EntrySeries::GoesOnFromUnknown(int row) const {
    return row > 0 && lasting_[static_cast<std::size_t>(row - 1)] == Unknown;
}

bool EntrySeries::IsKnown(int row) const {
    const Entry* const entry = Shown(row);
    return entry != nullptr && !(entry->Formula.ReadsRowBefore() && GoesOnFromUnknown(row));
}

EntrySeries::Rows EntrySeries::Following(const Change& change) const {
    Rows following;
    bool lastingChanged = false;  // of the row before
    for (int row = 0; row < RowCount; ++row) {
        const auto at = static_cast<std::size_t>(row);
        const auto follows = [&](const Entry* entry, bool changed) {
            const bool builds = entry != nullptr && entry->Formula.ReadsRowBefore();
            if (builds && GoesOnFromUnknown(row)) return false;
            return changed || (builds && lastingChanged);
        };
        following[at] = follows(Shown(row), change.Values[at]);
        lastingChanged = follows(Lasting(row), change.Lasting[at]);
    }
    return following;
}

// --- Values -------------------------------------------------------------------------------------

EntryValue EntrySeries::Compute(EntryPlace place) const {
    return Compute(Shown(place.Row), place);
}

EntryValue EntrySeries::Compute(const Entry* entry, EntryPlace& place) const {
    if (entry == nullptr) return {0, true, {}};
    if (entry->Formula.ReadsRowBefore()) place.Before = LastingValue(place, place.Row - 1);
    if (entry->Formula.ReadsBase()) place.Base = LastingValue(place, entry->First - 1);
    return ComputeField(entry->Formula, place);
}

double EntrySeries::LastingValue(EntryPlace place, int row) const {
    if (row < 0) return 0;
    if (!HoldsForOneYear(row)) return place.Values[static_cast<std::size_t>(row)];
    place.Row = row;
    return Compute(Lasting(row), place).Number;
}

// --- Sources ------------------------------------------------------------------------------------

EntrySeries::Sources EntrySeries::SourcesOf(int row) const {
    Sources sources;
    AddSources(Shown(row), row, sources);
    return sources;
}

void EntrySeries::AddSources(const Entry* entry, int row, Sources& sources) const {
    if (entry == nullptr) return;
    const bool builds = entry->Formula.ReadsRowBefore();
    if (builds && GoesOnFromUnknown(row)) return;
    sources.Entries.emplace_back(&entry->Formula, row);
    if (builds) AddLastingSources(row - 1, sources);
    if (entry->Formula.ReadsBase()) AddLastingSources(entry->First - 1, sources);
}

void EntrySeries::AddLastingSources(int row, Sources& sources) const {
    if (row < 0) return;
    if (HoldsForOneYear(row)) {
        AddSources(Lasting(row), row, sources);
    } else {
        sources.Rows.push_back(row);
    }
}

}  // namespace zintra
