/*
 * Layers the three texts of chart settings for reading, writes chosen sections back to the
 * planner's file, and words for the planner what is wrong with it. A file that exists but can't be
 * read counts as locked: saving refuses it, and the message about problems names it before
 * anything else. A missing file counts as empty text and passes both checks of the file.
 */
#include "graphs/chart_settings_file.h"

#include <algorithm>

#include "platform/error.h"
#include "platform/text.h"

namespace zintra {
namespace {

// Reading, saving and the checks get the path here, so they mean the same file.
Path OwnFile(const Files& disk) {
    return disk.Locate(disk.WorkDirectory / ChartSettingsFile);
}

// The existence test keeps a missing file from counting as locked; otherwise a planner without one
// could not save.
bool IsLocked(const Files& disk) {
    return disk.FileExists(OwnFile(disk)) && !disk.TryRead(OwnFile(disk));
}

// A file with other sections alone belongs to something else or is damaged.
bool HoldsSettings(std::string_view content, const ChartSettings& settings) {
    const std::vector<std::string> names = IniFile(content).SectionNames();
    // One section with known keys is enough.
    return Trim(content).empty() || std::ranges::any_of(names, [&](const std::string& name) {
               return !settings.Keys(name).empty();
           });
}

}  // namespace

ChartSettings ReadChartSettings(Files& disk) {
    const std::string shipped = disk.ReadProgramFile(ShippedChartSettingsFile);
    const Path file = disk.Locate(disk.ProgramDirectory / ChartSettingsFile);
    const std::string office = disk.TryRead(file).value_or("");
    // As they come with the program both files are the same.
    ChartSettings settings(office == shipped ? "" : office, shipped);
    settings.Add(disk.TryRead(OwnFile(disk)).value_or(""));
    return settings;
}

void SaveChartSettings(Files& disk, const ChartSettings& settings,
                       const std::vector<std::string>& sections) {
    const Path file = OwnFile(disk);
    // Below, a file that can't be read would look empty, and its replacement would hold these
    // sections alone.
    if (IsLocked(disk)) {  // rather not saved than replaced unseen
        throw RuntimeError(ErrorNumber::PermissionDenied,
                           std::string(ChartSettingsFile) + " can't be read.");
    }
    IniFile content(disk.TryRead(file).value_or(""));
    for (const std::string& section : sections) {
        for (const std::string& key : settings.Keys(section)) {
            content.Set(section, key, settings.Text(section, key));
        }
    }
    disk.ReplaceQuietly(file, content.Content());
}

std::string ProblemOfChartSettings(Files& disk, const ChartSettings& settings) {
    constexpr std::size_t kNamed = 8;
    const std::string name = std::string(ChartSettingsFile);
    // Has to come first: the next check would take a locked file for an empty one and let it pass.
    if (IsLocked(disk)) {
        return "The chart settings in " + name +
               " can't be read.  The settings that came with the program are shown.";
    }
    if (!HoldsSettings(disk.TryRead(OwnFile(disk)).value_or(""), settings)) {
        return name + " holds no chart settings.  The settings that came with the program are " +
               "shown.";
    }
    const std::vector<std::string>& unreadable = settings.Unreadable();
    if (unreadable.empty()) return "";
    return "Some chart settings in " + name +
           " can't be read.  These are shown as they came with the program:" + CrLf +
           ListLines(unreadable, kNamed);
}

}  // namespace zintra
