/*
 * Checks when a look for updates is due, how the settings behind that are stored and read, and how
 * the update utility is entered to start at log-on. IsCheckDue works on settings held in memory,
 * while the storage tests go through a SettingsStore on a temporary disk, where starts are counted
 * until a check sets the count back to zero.
 */
#include "core/station/update_settings.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "core/station/logon_entry.h"
#include "platform/error.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

std::tm At(int day, int hour, int minute) {  // in March 2017
    std::tm time = TestDate();
    time.tm_mday = day;
    time.tm_hour = hour;
    time.tm_min = minute;
    return time;
}

TEST(UpdateSettingsTest, LooksAsOftenAsIsSet) {
    UpdateSettings settings;
    settings.Server = "https://example.com";
    settings.Automatic = true;
    settings.LastCheck = {2017, 3, 1};
    settings.Days = 15;
    settings.Starts = 3;
    const auto due = [&](const std::tm& now, const std::optional<std::tm>& checked = {}) {
        return IsCheckDue(settings, now, checked);
    };

    // Without a second argument nothing has been checked since the start, and the check is due at
    // once. With one, it is due when ten o'clock was reached between that check and now: from 9:00
    // to 10:00 it is, from 10:00 to 9:00 the next day it isn't.
    EXPECT_TRUE(due(At(14, 9, 0))) << "at the start";
    EXPECT_FALSE(due(At(14, 9, 59), At(14, 9, 0)));
    EXPECT_TRUE(due(At(14, 10, 0), At(14, 9, 0)));
    EXPECT_FALSE(due(At(14, 23, 0), At(14, 10, 0)));
    EXPECT_FALSE(due(At(15, 9, 0), At(14, 10, 0)));
    EXPECT_TRUE(due(At(15, 10, 1), At(14, 23, 0)));

    settings.Schedule = UpdateSchedule::EveryFewDays;
    // March 1 and 15 days make March 16, and the check is due from midnight on.
    EXPECT_FALSE(due(At(15, 12, 0)));
    EXPECT_TRUE(due(At(16, 0, 0)));
    settings.LastCheck = {};
    EXPECT_TRUE(due(At(1, 0, 0))) << "never before";

    settings.Schedule = UpdateSchedule::EveryFewStarts;
    EXPECT_FALSE(due(At(14, 12, 0)));
    settings.StartsSinceCheck = 3;
    EXPECT_TRUE(due(At(14, 12, 0)));

    // The check was due just above, so switching off Automatic or clearing the server must each be
    // enough to stop it.
    settings.Automatic = false;
    EXPECT_FALSE(due(At(14, 12, 0)));
    settings.Automatic = true;
    settings.Server.clear();
    EXPECT_FALSE(due(At(14, 12, 0)));
}

TEST(UpdateSettingsTest, CountsStartsUntilTheServerAnswers) {
    TestDisk desk;
    SettingsStore store(desk.Disk);
    InitUpdateSettings(store, "/program", TestDate(), false);
    EXPECT_EQ(ReadUpdateSettings(store).LastCheck, (CalendarDate{2017, 3, 14}));
    UpdateSettings settings = ReadUpdateSettings(store);
    settings.Automatic = true;
    settings.Schedule = UpdateSchedule::EveryFewStarts;
    ASSERT_TRUE(WriteUpdateSettings(store, settings, "/program"));
    NoteProgramStart(store);
    NoteProgramStart(store);
    EXPECT_EQ(ReadUpdateSettings(store).StartsSinceCheck, 2);
    NoteUpdateCheck(store, At(20, 0, 0));
    EXPECT_EQ(ReadUpdateSettings(store).StartsSinceCheck, 0);
    EXPECT_EQ(ReadUpdateSettings(store).LastCheck, (CalendarDate{2017, 3, 20}));
    EXPECT_TRUE(HasUpdateSettings(store)) << "what was set holds at the next start";
}

// One damaged character must not keep the program from starting.
TEST(UpdateSettingsTest, TakesDamagedValuesAsMissing) {
    TestDisk desk;
    SettingsStore store(desk.Disk);
    const auto with = [&](const char* name, const char* value) {
        store.WriteTexts("HKLM", "Software\\Quorvel Zintra\\Update", {{name, value}});
        // Counting a start between writing and reading shows that it, too, gets past the damaged
        // value.
        NoteProgramStart(store);
        return ReadUpdateSettings(store);
    };
    for (const char* date : {"2027111-1", "2e17-3-14", "2017-13-1", "2017-2-30", "9/9/99999999",
                             "1e999", "99999999999999999999-1-1", "-", ""}) {
        EXPECT_EQ(with("LastDate", date).LastCheck, CalendarDate()) << date;
    }
    EXPECT_EQ(with("LastDate", "3/14/2017").LastCheck, (CalendarDate{2017, 3, 14}));
    // A number that is too large, zero, negative or no number at all gives way to the default of
    // 15 days or 20 starts.
    for (const char* days : {"1e999 Days", "99999999999999999999 Days", "0", "-5", "many"}) {
        EXPECT_EQ(with("NumDays", days).Days, 15) << days;
        EXPECT_EQ(with("NumTimes", days).Starts, 20) << days;
    }
    EXPECT_EQ(with("NumDays", " 30 Days").Days, 30);
}

TEST(UpdateSettingsTest, ReadsTimesAsPeopleWriteThem) {
    const struct {
        const char* Text;
        // Minutes after midnight, or nothing if the text is refused: 12:05 am is 5, and 1:15PM is
        // 13 * 60 + 15 = 795.
        std::optional<int> Minute;
    } times[] = {{"10:00:00 AM", 600}, {"12:05 am", 5}, {"12:30 PM", 750}, {"1:15PM", 795},
                 {" 17:45 ", 1065},    {"7", 420},      {"13:00 PM", {}},  {"24:00", {}},
                 {"10:60", {}},        {"", {}},        {"noon", {}},      {"1:2:3:4", {}},
                 {"-1:00", {}}};
    for (const auto& time : times) EXPECT_EQ(ParseTime(time.Text), time.Minute) << time.Text;
    for (int minute = 0; minute < 24 * 60; ++minute) {
        EXPECT_EQ(ParseTime(TimeText(minute)), minute) << TimeText(minute);
    }
}

TEST(LogOnEntryTest, StartsTheUtilityWhateverItsFolderIsCalled) {
    TestDisk desk;
    // Leads the entry into the test's own folder, so the user's real log-on entries are left
    // alone.
    setenv("XDG_CONFIG_HOME", (desk.Folder.Name() / "settings").c_str(), 1);
    EXPECT_FALSE(HasLogOnEntry());
    for (int i = 0; i < 2; ++i) AddLogOnEntry(desk.Disk, "/opt/Zin QV/100%/a\"b$c\\d/qvupdater");
    EXPECT_TRUE(HasLogOnEntry());
    const std::string entry = desk.Disk.Read(LogOnEntryFile());
    // The path is escaped twice: a quote, dollar sign or backslash first gets a backslash before
    // it, then each backslash is doubled. One backslash in the path so becomes four, and a quote
    // has two before it. The percent sign is doubled because a single one would begin a field
    // code.
    EXPECT_NE(entry.find("\nExec=\"/opt/Zin QV/100%%/a\\\\\"b\\\\$c\\\\\\\\d/qvupdater\"\n"),
              std::string::npos)
        << entry;
    // A line break in the path would end the Exec line and begin another key.
    EXPECT_THROW(AddLogOnEntry(desk.Disk, "/opt/a\nExec=b"), RuntimeError);
    for (int i = 0; i < 2; ++i) RemoveLogOnEntry(desk.Disk);
    EXPECT_FALSE(HasLogOnEntry());
    unsetenv("XDG_CONFIG_HOME");
}

}  // namespace
}  // namespace zintra
