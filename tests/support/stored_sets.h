// Data sets for tests of the store: made with something in every place, and listed so that two
// plans can be compared.
#pragma once

#include <ostream>
#include <string>
#include <vector>

#include "core/entry_texts.h"
#include "core/loaded_set.h"
#include "core/plan.h"

namespace zintra {

inline std::string EntryOf(const std::string& title, const std::string& entry) {
    EntryTexts texts;
    texts[-3] = title;
    texts[0] = entry;
    texts[3] = "=" + entry;
    return PackEntryTexts(texts);
}

// Fills every item and result of the set in the current profile, each with values of its own.
inline void FillSet(Plan& plan, int setType, int dsi) {
    LoadedSet set(plan);
    set.Open(setType, dsi);
    set.Dsi = dsi;
    set.Notes = "Set " + std::to_string(setType);
    const double base = plan.CurrentProfile * 1e6 + setType * 1e3;
    for (int item = 0; item < ItemCount; ++item) {
        if (set.ItemLayout[item].Line == 0) continue;
        set.ItemTexts[item] = EntryOf(set.Notes, std::to_string(item));
        for (int year = 0; year <= plan.LastYearIndex(); ++year) {
            set.ItemValues(item, year) = base + item + year / 128.0;
        }
    }
    set.StoreItems(true);
    set.DecodeLineLayout();
    for (int slot = 0; slot < SlotCount; ++slot) {
        if (set.LineLayout[slot].Line == 0) continue;
        for (int year = 0; year <= plan.LastYearIndex(); ++year) {
            set.ConsolidatedValues(slot, year) = base + 500 + slot + year / 128.0;
        }
    }
    set.StoreResults(true);
}

struct StoredSetLine {
    int Profile = 0;
    int Line = 0;
    int Dsi = 0;
    int SetType = 0;
    int ProfileMark = 0;
    bool NegativeOwner = false;
    std::string Notes;
    std::string Texts;
    std::vector<double> Values;
    bool operator==(const StoredSetLine&) const = default;
};

inline void PrintTo(const StoredSetLine& stored, std::ostream* out) {
    *out << "profile " << stored.Profile << " line " << stored.Line << " DSI " << stored.Dsi
         << " type " << stored.SetType << " mark " << stored.ProfileMark << " owner "
         << (stored.NegativeOwner ? "-" : "+") << " title \"" << stored.Notes << "\" texts of "
         << stored.Texts.size() << " characters";
}

// What the planner entered and what follows from it, in the order of the lists. The copies that a
// what-if profile shares with the base plan are left out: they come and go with the profile.
inline std::vector<StoredSetLine> StoredSetLines(const Plan& plan) {
    std::vector<StoredSetLine> stored;
    for (int profile = 0; profile < Profile::Count; ++profile) {
        for (int line = 0; line < InputLineCount; ++line) {
            for (const int setLine : plan.SetLinesOf(profile, line)) {
                const SetLineRecord& record = plan.SetLine(setLine);
                if (profile != 0 && IsCommonData(record.ProfileMark)) continue;
                const auto values = plan.SetLineValues(setLine);
                stored.push_back({profile,
                                  line,
                                  record.Dsi,
                                  record.SetType,
                                  record.ProfileMark,
                                  record.Owner < 0,
                                  line == record.SetType ? record.Notes : "",
                                  plan.SetLineTexts(setLine),
                                  {values.begin(), values.end()}});
            }
        }
    }
    return stored;
}

}  // namespace zintra
