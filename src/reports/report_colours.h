// The colours that the planner has chosen for a report.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/station/station.h"
#include "platform/ini_file.h"
#include "platform/workbook/cell_format.h"

namespace zintra {

// A fill is AutomaticColor where the settings have none.
struct ReportColours {
    bool On = false;  // else pages are black on white
    CellColor Heading = AutomaticColor;
    CellColor HeadingText = 0;
    CellColor ColumnHeading = AutomaticColor;
    CellColor ColumnHeadingText = 0;
    CellColor Total = AutomaticColor;
    CellColor TotalText = 0;
    bool TotalBold = true;
    bool TotalItalic = false;
    CellColor Body = AutomaticColor;        // of the dots of a pattern,
    CellColor BodyGround = AutomaticColor;  // and what lies behind them
};

// `formatName` as in ReportText: "KT111", or "" for reports without colours of their own.
ReportColours ReadReportColours(Station& station, std::string_view formatName);

// The section that reports without colours of their own share.
inline constexpr const char* OtherReports = "KT9999";

// The settings themselves. Damaged ones are replaced, with a message.
IniFile ReadColourSettings(Station& station);

// The same from the settings that the planner is changing; `section` names the report there.
ReportColours ColoursIn(const IniFile& settings, std::string_view section);

// The reports that have colours of their own. The first stands for all of them.
struct ColouredReport {
    std::string Section;
    std::string Title;
};
std::vector<ColouredReport> ReadColouredReports(const Files& files);

}  // namespace zintra
