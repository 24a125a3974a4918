/*
 * Exercises a settings store that keeps registry-like keys under named roots and also reads and
 * writes INI files given by path. The tests check the returned code together with the value handed
 * back, because a failed read still delivers the default. They go on to cover failures in the
 * middle of a write, a damaged store file and several processes writing at once.
 */
#include "platform/settings.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/error.h"
#include "tests/support/test_station.h"

namespace zintra {
namespace {

using namespace std::string_literals;

constexpr char kKey[] = "Software\\Quorvel Zintra\\Update";

// Gives each test its own folder, disk and store. The members are built in the order declared, and
// Disk needs Folder and Planner while Store needs Disk, so they must not be reordered.
class SettingsTest : public testing::Test {
  protected:
    // Leaves the result in Value and returns the code, so a test checks Value before its next
    // read.
    int Read(std::string_view root, std::string_view key, std::string_view name, char type,
             const SettingValue& byDefault) {
        return Store.ReadSetting(root, key, name, type, byDefault, Value);
    }

    TestFolder Folder;
    RecordedMessages Planner;
    Files Disk{Folder.Name(), Folder.Name() / "work", Planner};
    SettingsStore Store{Disk};
    SettingValue Value;
};

TEST_F(SettingsTest, AnyTextSurvivesInTheRegistry) {
    // Holds each byte value once, including NUL, line ends, quotes and brackets, which would break
    // a plain name=value line.
    std::string all;
    for (int c = 0; c < 256; ++c) all += static_cast<char>(c);
    for (const std::string& text :
         {all, " a "s, "\"a\""s, "%41"s, "True"s, std::string(5000, 'x')}) {
        for (const std::string& name : {"Path"s, ""s, "a=b"s, "[x] ;"s, all}) {
            ASSERT_EQ(Store.WriteSetting("hkcu", kKey, name, 's', text), SettingResult::Success);
            // A new store does the reading, so the value must come from the disk and not from the
            // writer's memory. The root is also given in other letter case.
            EXPECT_EQ(SettingsStore(Disk).Text("HKCU", kKey, name), text);
        }
    }
    EXPECT_EQ(Store.Text("HKLM", kKey, "Path", "none"), "none") << "roots are apart";
}

// Each row writes a value as one type and reads it as another. A stored true has all 16 bits set,
// which reads as 65535 if written as 'B' and as -1 if written as 'D'. Where the sizes do not fit,
// the code is MoreData and the default comes back; an empty text or an unknown type gives the
// default with code 0.
TEST_F(SettingsTest, ConvertsBetweenTypesAsStoredBytesDo) {
    const SettingValue none = "none"s;
    const struct {
        char Written;
        SettingValue Stored;
        char ReadAs;
        int Code;
        SettingValue Result;
    } cases[] = {
        {'S', true, 'S', 0, "True"s},
        {'S', -12, 'S', 0, "-12"s},
        {'S', ""s, 'S', 0, none},
        {'S', "True"s, 'B', SettingResult::MoreData, none},
        {'B', "false"s, 'B', 0, false},
        {'B', 7, 'B', 0, true},
        {'B', true, 'D', 0, 65535},
        {'D', "-5"s, 'D', 0, -5},
        {'D', 12, 'B', SettingResult::MoreData, none},
        {'D', true, 'D', 0, -1},
        {'S', "x"s, 'Q', 0, none},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Store.WriteSetting("HKCU", "k", "v", c.Written, c.Stored), 0);
        EXPECT_EQ(Read("HKCU", "K", "V", c.ReadAs, none), c.Code);
        EXPECT_EQ(Value, c.Result) << c.Written << c.ReadAs;
    }
    // A 'D' takes neither a number beyond 16 signed bits nor text without a number.
    for (const SettingValue& bad : {SettingValue(40000), SettingValue("many"s)}) {
        EXPECT_EQ(Store.WriteSetting("HKCU", "k", "v", 'D', bad), SettingResult::BadValue);
    }
    // The "x" comes from the last row of the table above.
    EXPECT_EQ(Store.Text("HKCU", "k", "v"), "x") << "a refused value leaves the old one";
}

TEST_F(SettingsTest, KeysExistWithTheirParents) {
    EXPECT_EQ(Read("HKLM", kKey, "Path", 'S', "none"s), SettingResult::NotFound);
    EXPECT_EQ(Value, SettingValue("none"s));
    // Deleting a key that does not exist counts as success.
    EXPECT_EQ(Store.DeleteSettingsKey("HKLM", "Software\\Quorvel Zintra", "Update"), 0);
    Store.WriteSetting("HKLM", kKey, "VerNum", 'S', "5.11"s);
    Store.WriteSetting("HKLM", kKey, "On", 'B', true);
    Store.WriteSetting("HKLM", kKey, "Days", 'D', -3);

    std::string all;
    EXPECT_EQ(Store.ReadAllSettings("HKLM", kKey, all), 0);
    // Each name=value pair ends with a NUL and one more NUL closes the list. The pairs come in the
    // order they were written.
    EXPECT_EQ(all, "VerNum=5.11\0On=65535\0Days=-3\0\0"s);
    all.clear();
    EXPECT_EQ(Store.ReadAllSettings("HKLM", "Software", all), 0);
    // The parent came into being with the key below it but has no settings, so only the closing
    // NULs are returned.
    EXPECT_EQ(all, "\0\0"s);
    // A key must match as a whole name; being the beginning of "Software" is not enough.
    EXPECT_EQ(Store.ReadAllSettings("HKLM", "Soft", all), SettingResult::NotFound);

    EXPECT_EQ(Store.DeleteSettingsKey("HKLM", "Software", "Quorvel Zintra"),
              SettingResult::AccessDenied)
        << "it holds another key";
    EXPECT_EQ(Store.Text("HKLM", kKey, "VerNum"), "5.11");
    EXPECT_EQ(Store.DeleteSettingsKey("HKLM", "software\\Quorvel Zintra", "update"), 0);
    EXPECT_EQ(Read("HKLM", kKey, "VerNum", 'S', ""s), SettingResult::NotFound);
    // The parent stays when its last child key is deleted.
    EXPECT_EQ(Store.ReadAllSettings("HKLM", "Software\\Quorvel Zintra", all), 0);
}

TEST_F(SettingsTest, ReadsAndWritesIniFiles) {
    const std::string ini = Disk.WorkDirectory / "colours.ini";
    std::string all;
    EXPECT_EQ(Store.WriteSetting(ini, "Font", "Size", 'S', 12), SettingResult::NoRoot);
    EXPECT_EQ(Read(ini, "Font", "Size", 'S', 9), SettingResult::NoRoot);
    EXPECT_EQ(Read("HKEY_CURRENT_USER", "Font", "Size", 'S', 9), SettingResult::NoRoot);
    EXPECT_EQ(Store.ReadAllSettings(ini, "Font", all), SettingResult::NoRoot);
    // Neither the reads nor the refused write may create the file.
    EXPECT_FALSE(Disk.FileExists(ini));

    Disk.Replace(ini, "; mine\r\n[Font]\r\nName=" + std::string(300, 'n') + "\r\n");
    EXPECT_EQ(Store.WriteSetting(ini, "Font", "Size", 'S', 12), 0);
    // An INI file accepts only writes of type 'S', though it can be read as 'D' below.
    EXPECT_EQ(Store.WriteSetting(ini, "Font", "Size", 'D', 13), SettingResult::NoRoot);
    // The line break would otherwise start a new section inside the value.
    EXPECT_EQ(Store.WriteSetting(ini, "Font", "Size", 'S', "1\r\n[x]"s), SettingResult::BadValue);
    EXPECT_EQ(Read(ini, "font", "SIZE", 'D', 9), 0);
    EXPECT_EQ(Value, SettingValue(12));
    // Unlike in the registry, a missing setting here is no error, and the default is converted to
    // the type asked for.
    EXPECT_EQ(Read(ini, "Font", "Missing", 'S', 9), 0);
    EXPECT_EQ(Value, SettingValue("9"s));
    // The stored name has 300 characters, and a read returns at most 254 of them.
    EXPECT_EQ(Store.Text(ini, "Font", "Name").size(), 254U);
    EXPECT_NE(Store.DeleteSettingsKey(ini, "", "Font"), 0);
    EXPECT_TRUE(Disk.Read(ini).starts_with("; mine\r\n[Font]\r\n"));
}

TEST_F(SettingsTest, AFailedWriteSaysSoAndLosesNothing) {
    Store.WriteSetting("HKCU", kKey, "a", 'S', "1"s);
    for (int step = 0; step < 3; ++step) {
        int steps = 0;
        // Throws at the step whose number equals the round, so the three rounds break the write at
        // its first, second and third step.
        Disk.BeforeStep = [&](FileStep, const Path&) {
            if (steps++ == step) throw RuntimeError(ErrorNumber::DeviceIo, "Device I/O error");
        };
        EXPECT_EQ(Store.WriteSetting("HKCU", kKey, "b", 'S', "2"s), SettingResult::AccessDenied);
        // The hook refers to a counter that ends with this round, so it has to go before the next
        // use of Disk.
        Disk.BeforeStep = nullptr;
        EXPECT_EQ(Store.Text("HKCU", kKey, "a"), "1") << step;
        EXPECT_EQ(Store.Text("HKCU", kKey, "b", "none"), "none") << step;
    }
    // The return code is the only report; the planner sees no message.
    EXPECT_TRUE(Planner.Shown.empty());
}

TEST_F(SettingsTest, SetsAFileAsideThatHoldsNoSettings) {
    // A store without a file has nothing to set aside.
    EXPECT_FALSE(Store.SetDamagedAside());
    Store.WriteSetting("HKCU", kKey, "Path", 'S', "a"s);
    EXPECT_FALSE(Store.SetDamagedAside());
    const Path file = Folder.Name() / "work" / "Registry.ini";
    // The length is given because the leading NUL would otherwise end the string at once.
    const std::string noise("\0\x81 no settings", 15);
    Disk.Replace(file, noise);
    EXPECT_TRUE(Store.SetDamagedAside());
    // The damaged file has already been moved, so a second call finds nothing.
    EXPECT_FALSE(Store.SetDamagedAside());
    EXPECT_EQ(Disk.Read(Path(file).replace_extension(".OLD")), noise);
}

// Four processes write 25 settings each into one key at the same time. If a write put back a stale
// copy of the file, values of the other processes would be missing at the end.
TEST_F(SettingsTest, ProgramsKeepEachOthersValues) {
    constexpr int programs = 4, values = 25;
    std::vector<pid_t> children;
    for (int program = 0; program < programs; ++program) {
        const pid_t child = fork();
        if (child != 0) {
            children.push_back(child);
            continue;
        }
        for (int i = 0; i < values; ++i) {
            // The names do not overlap: program 2 writes its value 3 under "53", and the check
            // below gets 3 back as 53 % 25.
            Store.WriteSetting("HKCU", kKey, std::to_string(program * values + i), 'D', i);
        }
        // Ends the child without destructors or exit handlers, so it neither continues the
        // parent's loop nor tears down the fixture.
        _exit(0);
    }
    // The values are complete only once all children have ended.
    for (const pid_t child : children) waitpid(child, nullptr, 0);
    for (int i = 0; i < programs * values; ++i) {
        EXPECT_EQ(Read("HKCU", kKey, std::to_string(i), 'D', -1), 0) << i;
        EXPECT_EQ(Value, SettingValue(i % values));
    }
}

}  // namespace
}  // namespace zintra
