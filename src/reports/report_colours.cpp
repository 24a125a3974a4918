#include "reports/report_colours.h"

#include <charconv>

#include "platform/ini_file.h"
#include "platform/text.h"
#include "platform/text_items.h"

namespace zintra {

namespace {

// "&HF0E6DC" or a decimal number; anything else stands for no colour.
CellColor ColourOf(std::string_view text, CellColor byDefault) {
    const bool hexadecimal = UpperCase(text.substr(0, 2)) == "&H";
    if (hexadecimal) text.remove_prefix(2);
    CellColor colour = 0;
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, colour, hexadecimal ? 16 : 10);
    const bool whole = !text.empty() && stop == end && error == std::errc{};
    return whole && colour >= 0 && colour <= 0xFFFFFF ? colour : byDefault;
}

bool IsOn(std::string_view text) {
    return SameText(text, "True") || ColourOf(text.substr(text.starts_with('-') ? 1 : 0), 0) != 0;
}

// Reports that are newer than the station's file have no section either.
std::string SectionOf(std::string_view formatName, const IniFile& settings) {
    const std::string own(formatName.substr(0, 6));
    return settings.HasSection(own) ? own : OtherReports;
}

// Settings always say whether there are colours at all. Without that every page would be black on
// white, and nobody would know why.
IniFile ParsedSettings(std::string_view content) {
    IniFile settings(content);
    if (!settings.Has("No Format", "NoDouble")) {
        throw RuntimeError(ErrorNumber::BadFileContent, "These are no report colors");
    }
    return settings;
}

}  // namespace

IniFile ReadColourSettings(Station& station) {
    return station.Copies.Read(ReportColourFile, ParsedSettings);
}

ReportColours ReadReportColours(Station& station, std::string_view formatName) {
    const IniFile settings = ReadColourSettings(station);
    const bool on = settings.Text("No Format", "NoDouble") == "False";
    return on ? ColoursIn(settings, SectionOf(formatName, settings)) : ReportColours();
}

ReportColours ColoursIn(const IniFile& settings, std::string_view section) {
    ReportColours colours;
    colours.On = true;
    const auto colour = [&](const char* key, CellColor byDefault) {
        return ColourOf(settings.Text(section, key), byDefault);
    };
    colours.Heading = colour("HeaderBkgrndColor", AutomaticColor);
    colours.HeadingText = colour("HeaderFontColor", 0);
    colours.ColumnHeading = colour("ColHeaderBkgrndColor", AutomaticColor);
    colours.ColumnHeadingText = colour("ColHeaderFontColor", 0);
    colours.Total = colour("LineOneBkgrndColor", AutomaticColor);
    colours.TotalText = colour("LineOneFontColor", 0);
    colours.TotalBold = IsOn(settings.Text(section, "LineOneFontBold"));
    colours.TotalItalic = IsOn(settings.Text(section, "LineOneFontItalic"));
    colours.Body = colour("BodyBkgrndColor", AutomaticColor);
    colours.BodyGround = colour("BodyForegrndColor", AutomaticColor);
    return colours;
}

std::vector<ColouredReport> ReadColouredReports(const Files& files) {
    std::vector<ColouredReport> reports;
    const std::string content = files.TryRead(files.ProgramDirectory / "RptList.txt").value_or("");
    for (ItemReader items(content); !items.AtEnd();) {
        const int number = items.WholeNumber();
        reports.push_back({number == 0 ? "ALL" : "KT" + std::to_string(number), items.Item()});
    }
    return reports;
}

}  // namespace zintra
