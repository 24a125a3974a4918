#include "core/station/station_files.h"

#include "platform/ini_file.h"
#include "platform/text.h"

namespace zintra {

StationFiles::StationFiles(Files& files, std::string stationPrefix)
    : files_(files), stationPrefix_(std::move(stationPrefix)) {
    for (const StationFile& file :
         {PrinterFile, ReportColourFile, GraphAssignmentFile, AssetFormatFile}) {
        if (files_.IsMissingOrEmpty(PathOf(file))) MakeCopy(file);
    }
}

Path StationFiles::PathOf(const StationFile& file) const {
    return files_.WorkDirectory / (stationPrefix_ + std::string(file.Name));
}

// Without a copy the shipped file is read in its place, so a failure needs no message.
void StationFiles::MakeCopy(const StationFile& file) {
    auto content = files_.TryRead(files_.ProgramDirectory / file.Shipped);
    if (!content) return;
    try {
        if (file.Name == ReportColourFile.Name) {  // names the file that its colours come from
            IniFile colours(*content);
            colours.Set("Report Name", "RptName", PathOf(file).string());
            content = colours.Content();
        }
        files_.ReplaceUnflushed(PathOf(file), *content);
    } catch (const RuntimeError&) {
    }
}

void StationFiles::ReplaceDamagedCopy(const StationFile& file) {
    const Path copy = PathOf(file);
    const Path kept = Path(copy).replace_extension(".OLD");
    files_.Planner().Show(
        "The file " + copy.filename().string() +
            " is damaged.  The settings that came with the program will be used." + CrLf +
            "Please check " + std::string(file.Window) + ".",
        "Quorvel Zintra Error", Icon::Warning);
    try {
        files_.Copy(copy, kept);
    } catch (const RuntimeError&) {
        return;  // rather damaged than lost
    }
    MakeCopy(file);
}

}  // namespace zintra
