// The copies of the base plan's set lines on which a what-if profile works.

#include "core/plan.h"

namespace zintra {

int Plan::BaseSetLine(const SetLineRecord& record) const {
    return FindSetLine(Profile::CommonData, record.Line, record.Dsi);
}

void Plan::CopyCommonData(int profile) {
    if (profile == Profile::CommonData) return;
    RestoreParkedSets();
    RemoveCommonCopies(profile);
    for (int line = 1; line < InputLineCount; ++line) {
        // A plan file has the totals of the copies that stood here when it was saved.
        InvalidateSum(profile, line);
        for (const int setLine : SetLinesOf(profile, line)) TakeCommonValues(setLine);
        for (const int s : SetLinesOf(Profile::CommonData, line)) CopySetLine(s, profile);
    }
    RemoveRemains(profile);
    AdoptSetLines(profile);
}

void Plan::CopyCommonSetLines(int line, int profile) {
    if (profile == Profile::CommonData) return;
    for (const int s : SetLinesOf(Profile::CommonData, line)) CopySetLine(s, profile);
    AdoptSetLines(profile);
}

void Plan::RemoveCommonCopies(int profile) {
    if (profile == Profile::CommonData) return;
    for (int line = 1; line < InputLineCount; ++line) {
        for (const int setLine : SetLinesOf(profile, line)) {
            if (IsCommonData(SetLine(setLine).ProfileMark)) FreeSetLine(setLine);
        }
    }
    AdoptSetLines(profile);
}

// A set line that the profile owns stays as it is.
void Plan::CopySetLine(int setLine, int profile) {
    const SetLineRecord source = SetLine(setLine);
    if (FindSetLine(profile, source.Line, source.Dsi) != 0) return;
    const ProfileScope scope(*this, profile);
    int owner = 0;
    const int copy = CreateSetLine(source.Line, source.Dsi, source.SetType, owner,
                                   SharedMark(source.ProfileMark, profile), source.Notes);
    SetSetLineValues(copy, SetLineValues(setLine));
    if (source.Owner < 0) SetLine(copy).Owner = -copy;
    setLineTexts_[At(copy)] = setLineTexts_[At(setLine)];
    setLineFlags_[At(copy)] = setLineFlags_[At(setLine)];
}

void Plan::TakeCommonValues(int setLine) {
    const SetLineRecord& record = SetLine(setLine);
    if (FindSetLine(Profile::CommonData, record.SetType, record.Dsi) == 0) return;
    const int common = BaseSetLine(record);  // none for an item that was emptied
    const FilledEntries own(SetLineTexts(setLine));
    for (int year = 0; year <= lastYearIndex_; ++year) {
        if (!own[year]) SetSetLineValue(setLine, year, GetSetLineValue(common, year));
    }
}

// What the profile changed of a set has no use once the set itself is gone.
void Plan::RemoveRemains(int profile) {
    for (int line = 1; line < InputLineCount; ++line) {
        for (const int setLine : SetLinesOf(profile, line)) {
            const SetLineRecord& record = SetLine(setLine);
            const bool named = FindSetLine(profile, record.SetType, record.Dsi) != 0;
            if (!named && BaseSetLine(record) == 0) FreeSetLine(setLine);
        }
    }
}

// Each set line belongs to the main set line of its set in the same profile.
void Plan::AdoptSetLines(int profile) {
    for (int line = 1; line < InputLineCount; ++line) {
        for (const int setLine : SetLinesOf(profile, line)) {
            SetLineRecord& record = SetLine(setLine);
            const int owner = FindSetLine(profile, record.SetType, record.Dsi);
            record.Owner = record.Owner < 0 ? -owner : owner;
        }
    }
}

}  // namespace zintra
