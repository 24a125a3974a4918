// The station's setup file: folders, defaults for new plans, options and tax-law switches.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "platform/files.h"

namespace zintra {

class Setup {
  public:
    // Reads the setup file. Missing file: writes the defaults. Damaged file: says so, keeps it
    // as .OLD, writes the defaults.
    Setup(Files& files, const std::string& stationPrefix, int shippedTaxYear);

    const int ShippedTaxYear;  // of the tax tables in use

    // Takes over the folders and writes the file; raises the error when it can't be written.
    void WriteSetupFile();
    // Files are looked for where this setup names them from now on.
    void ApplyFolders();
    int StartYear() const;  // first year of a new plan, whatever plan is open

    // A number that switches something on or off, however the file holds that.
    bool IsOn(int number) const;
    void Switch(int number, bool on);

    // Offices that plan without risk classes and recommendations have 1 here.
    bool HasRecommendations() const { return SetupFirstValue != 1; }
    int SetupFirstValue = 0;
    std::array<int, 81> SetupNumbers{};
    // Strings that name a folder or file hold a path (UTF-8); all others are texts.
    std::array<std::string, 41> SetupStrings;

  private:
    void ReadSetupFile();
    void TakeContent(std::string_view content);
    std::string Content() const;
    void SetDefaults();
    std::string HeldStartYear(const std::string& text) const;

    Files& files_;
    const Path file_;
};

}  // namespace zintra
