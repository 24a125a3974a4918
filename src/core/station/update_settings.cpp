#include "core/station/update_settings.h"

#include <algorithm>
#include <charconv>
#include <cstdio>

#include "core/station/version.h"
#include "platform/text.h"

namespace zintra {
namespace {

constexpr std::string_view kRoot = "HKLM";
constexpr std::string_view kKey = "Software\\Quorvel Zintra\\Update";

std::string DateText(const CalendarDate& date) {
    if (date.Year == 0) return "";
    return std::to_string(date.Year) + "-" + std::to_string(date.Month) + "-" +
           std::to_string(date.Day);
}

CalendarDate DateOf(const std::tm& time) {
    return {time.tm_year + 1900, time.tm_mon + 1, time.tm_mday};
}

// As written here, or with the month first as earlier versions did. What a damaged file holds
// counts as missing.
CalendarDate DateOf(const std::string& text) {
    CalendarDate date;
    const auto read = [&](const char* form, int* first, int* second, int* third) {
        int end = 0;
        return std::sscanf(text.c_str(), form, first, second, third, &end) == 3 &&
               text.c_str()[end] == '\0' && date.Year >= 1900 && date.Month >= 1 &&
               date.Month <= 12 && date.Day >= 1 && date.Day <= DaysInMonth(date.Month, date.Year);
    };
    const bool sound = read("%4d-%2d-%2d%n", &date.Year, &date.Month, &date.Day) ||
                       read("%2d%*1[/-]%2d%*1[/-]%4d%n", &date.Month, &date.Day, &date.Year);
    return sound ? date : CalendarDate{};
}

std::string YesNo(bool yes) {
    return yes ? "True" : "False";
}

int Whole(const std::string& text, int lowest, int highest, int byDefault) {
    const std::string word = Split(Trim(text), ' ').front();  // of "15 Days"
    const char* end = word.data() + word.size();
    int number = 0;
    const auto read = std::from_chars(word.data(), end, number);
    const bool sound = read.ec == std::errc() && read.ptr == end;
    return sound && number >= lowest && number <= highest ? number : byDefault;
}

int MinuteOf(const std::tm& time) {
    return time.tm_hour * 60 + time.tm_min;
}

}  // namespace

bool HasUpdateSettings(SettingsStore& store) {
    return store.Text(kRoot, kKey, "Counter", "0") != "0";
}

bool InitUpdateSettings(SettingsStore& store, const Path& programFolder, const std::tm& today,
                        bool automatic) {
    if (HasUpdateSettings(store)) return true;
    return store.WriteTexts(kRoot, kKey,
                            {{"Counter", "1"},
                             {"Key", "00000"},
                             {"VerNum", ProgramVersion},
                             {"Path", programFolder.string()},
                             {"LastDate", DateText(DateOf(today))},
                             {"AutoUpdateYes", automatic ? "TRUE" : "FALSE"},
                             {"AutoUpdateNo", automatic ? "FALSE" : "TRUE"},
                             {"UpdateDaysYes", "TRUE"},
                             {"UpdateDaysNo", "FALSE"},
                             {"NumDays", "15 Days"},
                             {"NumTimes", "20"},
                             {"FileReplaceYes", "TRUE"},
                             {"FileReplaceNo", "FALSE"},
                             {"PrvVer", ProgramVersion},
                             {"SilentUpdateYes", "TRUE"},
                             {"SilentUpdateNo", "FALSE"},
                             {"UpdateTimeYes", "TRUE"},
                             {"DayTime", "10:00:00 AM"}}) == SettingResult::Success;
}

UpdateSettings ReadUpdateSettings(SettingsStore& store) {
    const auto text = [&](std::string_view name) { return store.Text(kRoot, kKey, name); };
    const auto yes = [&](std::string_view name, bool byDefault) {
        const std::string value = text(name);
        return SameText(value, "True") || (byDefault && !SameText(value, "False"));
    };
    UpdateSettings settings;
    settings.Server = text("Server");
    settings.ServerKey = text("ServerKey");
    settings.Installation = text("Key");
    std::erase(settings.Installation, ',');
    settings.LastCheck = DateOf(text("LastDate"));
    // Earlier versions noted no more than that no program has started since.
    settings.HasChecked = yes("HasChecked", false) || text("StartsSinceCheck") == "0";
    settings.Automatic = yes("AutoUpdateYes", false);
    // A first start sets the days as well; the time of day then holds.
    settings.Schedule = yes("UpdateTimeYes", false)   ? UpdateSchedule::TimeOfDay
                        : yes("UpdateDaysNo", false)  ? UpdateSchedule::EveryFewStarts
                        : yes("UpdateDaysYes", false) ? UpdateSchedule::EveryFewDays
                                                      : UpdateSchedule::TimeOfDay;
    settings.Days = Whole(text("NumDays"), 1, 60, settings.Days);
    settings.Starts = Whole(text("NumTimes"), 1, 999, settings.Starts);
    settings.MinuteOfDay = ParseTime(text("DayTime")).value_or(settings.MinuteOfDay);
    settings.KeepsSetBefore = yes("FileReplaceYes", true);
    settings.Silent = yes("SilentUpdateYes", true);
    settings.StartsSinceCheck = Whole(text("StartsSinceCheck"), 0, 9999, 0);
    settings.DroppedTables = text("DroppedTables");
    return settings;
}

bool WriteUpdateSettings(SettingsStore& store, const UpdateSettings& settings,
                         const Path& programFolder) {
    const auto scheduled = [&](UpdateSchedule schedule) {
        return YesNo(settings.Schedule == schedule);
    };
    return store.WriteTexts(kRoot, kKey,
                            {{"Server", settings.Server},
                             {"ServerKey", settings.ServerKey},
                             {"VerNum", ProgramVersion},
                             {"Path", programFolder.string()},
                             {"LastDate", DateText(settings.LastCheck)},
                             {"HasChecked", YesNo(settings.HasChecked)},
                             {"AutoUpdateYes", YesNo(settings.Automatic)},
                             {"AutoUpdateNo", YesNo(!settings.Automatic)},
                             {"UpdateDaysYes", scheduled(UpdateSchedule::EveryFewDays)},
                             {"UpdateDaysNo", scheduled(UpdateSchedule::EveryFewStarts)},
                             {"NumDays", std::to_string(settings.Days) + " Days"},
                             {"NumTimes", std::to_string(settings.Starts)},
                             {"FileReplaceYes", YesNo(settings.KeepsSetBefore)},
                             {"FileReplaceNo", YesNo(!settings.KeepsSetBefore)},
                             {"SilentUpdateYes", YesNo(settings.Silent)},
                             {"SilentUpdateNo", YesNo(!settings.Silent)},
                             {"UpdateTimeYes", scheduled(UpdateSchedule::TimeOfDay)},
                             {"DayTime", TimeText(settings.MinuteOfDay)}}) ==
           SettingResult::Success;
}

void NoteProgramStart(SettingsStore& store) {
    const std::string before = store.Text(kRoot, kKey, "VerNum", ProgramVersion);
    if (before != ProgramVersion) {
        store.WriteTexts(kRoot, kKey, {{"PrvVer", before}, {"VerNum", ProgramVersion}});
    }
    const UpdateSettings settings = ReadUpdateSettings(store);
    if (!settings.Automatic || settings.Schedule != UpdateSchedule::EveryFewStarts) return;
    store.WriteTexts(kRoot, kKey,
                     {{"StartsSinceCheck", std::to_string(settings.StartsSinceCheck + 1)}});
}

void NoteUpdateCheck(SettingsStore& store, const std::tm& today) {
    store.WriteTexts(kRoot, kKey,
                     {{"LastDate", DateText(DateOf(today))},
                      {"HasChecked", YesNo(true)},
                      {"StartsSinceCheck", "0"}});
}

void NoteDroppedTables(SettingsStore& store, const std::string& set) {
    store.WriteTexts(kRoot, kKey, {{"DroppedTables", set}});
}

bool IsCheckDue(const UpdateSettings& settings, const std::tm& now,
                const std::optional<std::tm>& checked) {
    if (!settings.Automatic || settings.Server.empty()) return false;
    const auto day = [](const CalendarDate& date) {
        return DayNumberFromDate(date.Year, date.Month, date.Day);
    };
    switch (settings.Schedule) {
        case UpdateSchedule::EveryFewDays:
            return day(DateOf(now)) - day(settings.LastCheck) >= static_cast<float>(settings.Days);
        case UpdateSchedule::EveryFewStarts:
            return settings.StartsSinceCheck >= settings.Starts;
        default: {
            if (!checked) return true;
            const bool wasToday = DateOf(now) == DateOf(*checked);
            return MinuteOf(now) >= settings.MinuteOfDay &&
                   !(wasToday && MinuteOf(*checked) >= settings.MinuteOfDay);
        }
    }
}

std::string TimeText(int minuteOfDay) {
    const int hour = minuteOfDay / 60;
    const int shown = hour % 12 == 0 ? 12 : hour % 12;
    const std::string minutes = std::to_string(minuteOfDay % 60);
    return std::to_string(shown) + (minutes.size() < 2 ? ":0" : ":") + minutes +
           (hour < 12 ? ":00 AM" : ":00 PM");
}

std::optional<int> ParseTime(std::string_view text) {
    std::string time = UpperCase(Trim(text));
    const bool morning = time.ends_with("AM");
    const bool afternoon = time.ends_with("PM");
    if (morning || afternoon) time = Trim(time.substr(0, time.size() - 2));
    const std::vector<std::string> parts = Split(time, ':');
    if (parts.size() > 3) return {};
    int numbers[3] = {0, 0, 0};
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const char* end = parts[i].data() + parts[i].size();
        const auto read = std::from_chars(parts[i].data(), end, numbers[i]);
        if (read.ec != std::errc() || read.ptr != end || numbers[i] < 0 || numbers[i] > 59) {
            return {};
        }
    }
    int hour = numbers[0];
    if (morning || afternoon) {
        if (hour < 1 || hour > 12) return {};
        hour = hour % 12 + (afternoon ? 12 : 0);
    }
    if (hour > 23) return {};
    return hour * 60 + numbers[1];
}

bool IsServerAddress(std::string_view text) {
    const std::string address = LowerCase(text);
    for (const std::string_view begin : {"http://", "https://"}) {
        if (!address.starts_with(begin) || address.size() == begin.size()) continue;
        return std::ranges::all_of(address, [](char c) { return c > ' ' && c < 127 && c != '?'; });
    }
    return false;
}

bool IsServerKey(std::string_view text) {
    constexpr std::size_t kLength = 44;  // with "=" at the end
    return text.size() == kLength && text.back() == '=' &&
           std::ranges::all_of(text.substr(0, kLength - 1), [](char c) {
               return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
                      c == '+' || c == '/';
           });
}

}  // namespace zintra
