// Files that ship with the program and that each station may change: it works with copies of its
// own in the work folder.
#pragma once

#include <string>
#include <string_view>

#include "platform/error.h"
#include "platform/files.h"

namespace zintra {

struct StationFile {
    std::string_view Name;  // follows the station prefix
    std::string_view Shipped;
    std::string_view Window;  // in which the planner changes it
};
inline constexpr StationFile PrinterFile{"PDS.QVN", "QUORPDS.QVN", "Printer Options"};
inline constexpr StationFile ReportColourFile{"KT8.INI", "Default.rpt", "Report Options"};
inline constexpr StationFile GraphAssignmentFile{"KT7.INI", "GraphKT7.FMT", "Graphic Options"};
inline constexpr StationFile AssetFormatFile{"KT9.INI", "AssetKT9.FMT", "Report Options"};

class StationFiles {
  public:
    // Makes the copies that are missing.
    StationFiles(Files& files, std::string stationPrefix);

    Path PathOf(const StationFile& file) const;

    // What the station's copy says, or the shipped file where there is no copy. `parse` raises
    // RuntimeError for damaged content: a damaged copy is then kept as .OLD and the shipped file
    // takes its place, with a message. Without either file the result is empty.
    template <typename Result>
    Result Read(const StationFile& file, Result (*parse)(std::string_view)) {
        if (const auto content = files_.TryRead(PathOf(file))) {
            try {
                return parse(*content);
            } catch (const RuntimeError&) {
                ReplaceDamagedCopy(file);
            }
        }
        const auto shipped = files_.TryRead(files_.ProgramDirectory / file.Shipped);
        return shipped ? parse(*shipped) : Result();
    }

  private:
    void MakeCopy(const StationFile& file);
    void ReplaceDamagedCopy(const StationFile& file);

    Files& files_;
    const std::string stationPrefix_;
};

}  // namespace zintra
