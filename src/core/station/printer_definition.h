// The named printer configurations of a station: page geometry and the fonts of reports.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "core/station/station_files.h"

namespace zintra {

struct PrinterFont {
    std::string Name = "Arial";
    int Size = 10;  // points
    int Bold = 0;   // 1 is on, here and below
    int Italic = 0;
    int Underline = 0;
    bool operator==(const PrinterFont&) const = default;
};

struct PrinterDefinition {
    std::string Name = "Default Configuration";
    int LinesPerPage = 58;
    int LinesLandscape = 37;
    int CharsPerLine = 80;
    double TopMargin = 0.5;  // inches
    double BottomMargin = 0.5;
    double LeftMargin = 0.5;
    double RightMargin = 0.5;
    std::string DeviceName;
    std::string Port = "LPT1:";
    int Orientation = -1;  // -1 portrait, 0 landscape
    // Standard text, report title, company and client, headings, footnotes.
    std::array<PrinterFont, 5> Fonts;
    bool operator==(const PrinterDefinition&) const = default;
};

// The content of a printer file: at least one. Raises RuntimeError when it is damaged.
std::vector<PrinterDefinition> ReadPrinterDefinitions(std::string_view content);
std::string WritePrinterDefinitions(const std::vector<PrinterDefinition>& definitions);

// All configurations of the station, or the shipped ones; none when there is no file.
std::vector<PrinterDefinition> LoadPrinterDefinitions(StationFiles& copies);

// The configuration at a position counted from 1, else the first; the default one, with a
// warning, when there is none at all.
PrinterDefinition LoadPrinterConfig(StationFiles& copies, Messages& planner, int position);
// Puts it back at that position of the station's file. Raises the error when that can't be written.
void KeepPrinterConfig(StationFiles& copies, Files& files, int position,
                       const PrinterDefinition& definition);

}  // namespace zintra
