// How the update utility looks for new tax tables. The main program and the utility both keep these
// values in the registry; the names and texts there are those of all versions.
#pragma once

#include <ctime>
#include <optional>
#include <string>

#include "core/dates.h"
#include "platform/settings.h"

namespace zintra {

enum class UpdateSchedule { EveryFewDays, EveryFewStarts, TimeOfDay };

struct UpdateSettings {
    std::string Server;        // its address; empty: the office has set none
    std::string ServerKey;     // what the server sends must be signed with the other half of it
    std::string Installation;  // goes with each question to the server; holds no comma
    CalendarDate LastCheck;    // or the first start, from which the days are counted; year 0: never
    bool HasChecked = false;   // the server has answered once
    bool Automatic = false;
    UpdateSchedule Schedule = UpdateSchedule::TimeOfDay;
    int Days = 15;
    int Starts = 20;  // of the main program
    int MinuteOfDay = 10 * 60;
    bool KeepsSetBefore = true;
    bool Silent = true;
    int StartsSinceCheck = 0;
    std::string DroppedTables;  // the planner went back from this set
};

bool HasUpdateSettings(SettingsStore& store);
// All values with their defaults, unless there are some. False when they can't be written.
bool InitUpdateSettings(SettingsStore& store, const Path& programFolder, const std::tm& today,
                        bool automatic);

UpdateSettings ReadUpdateSettings(SettingsStore& store);
// What the planner sets. False when it can't be written.
bool WriteUpdateSettings(SettingsStore& store, const UpdateSettings& settings,
                         const Path& programFolder);

// What happens: the main program has started, the server has answered, the planner went back
// to the tables of before.
void NoteProgramStart(SettingsStore& store);
void NoteUpdateCheck(SettingsStore& store, const std::tm& today);
void NoteDroppedTables(SettingsStore& store, const std::string& set);

// `checked` is when the running utility looked last; a fresh one looks at once where a time of day
// is set.
bool IsCheckDue(const UpdateSettings& settings, const std::tm& now,
                const std::optional<std::tm>& checked);

// "10:00:00 AM"; also read without seconds, or by 24 hours.
std::string TimeText(int minuteOfDay);
std::optional<int> ParseTime(std::string_view text);

// Whether texts can be what they must: an address that begins with http:// or https://, and a key
// of 32 bytes in letters and digits.
bool IsServerAddress(std::string_view text);
bool IsServerKey(std::string_view text);

}  // namespace zintra
