// The report tree, the printer configurations and the station's copies of the files that
// shape reports and graphs.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files.h"

namespace zintra {

struct ReportCatalogEntry {
    std::string Name;
    int Kind = 0;    // 0 heading, 1 financial profile, 3 capital needs, 4 estate, 5 text,
                     // 6 graphic, 7 data input, 8 ownership analysis
    int Number = 0;  // within the kind
    int Level = 0;   // 1 to 3
    bool Leaf = false;
};

struct PrinterFont {
    std::string Name;
    int Size = 0;
    int Bold = 0;
    int Italic = 0;
    int Underline = 0;
};

struct PrinterDefinition {
    std::string Name = "Default Configuration";
    int LinesPerPage = 58;
    int LinesLandscape = 37;
    int CharsPerLine = 80;
    float TopMargin = 0.5F;
    float BottomMargin = 0.5F;
    float LeftMargin = 0.5F;
    float RightMargin = 0.5F;
    std::string DeviceName;
    std::string Port = "LPT1:";
    int Orientation = -1;  // -1 portrait, 0 landscape
    // Standard text, report title, company and client, headings, footnotes.
    std::array<PrinterFont, 5> Fonts;
};

std::vector<PrinterDefinition> ReadPrinterDefinitions(std::string_view content);
std::string WritePrinterDefinitions(const std::vector<PrinterDefinition>& definitions);

class ReportCatalog {
  public:
    static constexpr int FirstAssignedGraphEntry = 35;

    ReportCatalog() = default;
    // Makes the station copies that are missing, then builds the tree.
    ReportCatalog(Files& files, const std::string& stationPrefix);

    const std::array<ReportCatalogEntry, 51>& Entries() const { return entries_; }

  private:
    std::array<ReportCatalogEntry, 51> entries_;
};

// The first configuration of the station, or the default one with a warning.
PrinterDefinition LoadPrinterConfig(Files& files, const std::string& stationPrefix);

}  // namespace zintra
