// How the planner wants charts to look. The settings files have a section for each kind of chart,
// "Pie Charts", and the palette that all of them share; data/graphs/settings.tsv tells what each
// key does.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "graphs/chart_steps.h"
#include "platform/chart/chart.h"
#include "platform/ini_file.h"

namespace zintra {

// The planner's own settings lie under this name in the work folder, the usual ones in the program
// folder.
inline constexpr std::string_view ChartSettingsFile = "QVG50.INI";
inline constexpr std::string_view ShippedChartSettingsFile = "QVG50D.INI";

// Colours as the settings files write them: "&HFF8000". Digits that are missing count as 0.
ChartColor ReadChartColor(std::string_view text);
std::string ChartColorText(ChartColor color);

class ChartSettings {
  public:
    // What the planner's file lacks or says in a way that can't be read stays as shipped.
    ChartSettings(std::string_view own, std::string_view shipped);
    // The same for one more file, whose settings go before those so far.
    void Add(std::string_view own);

    // Settings that can't be read: "Bar Charts, Rotation".
    const std::vector<std::string>& Unreadable() const { return unreadable_; }

    bool IsOn(std::string_view section, std::string_view key) const;
    // Shares, kept as hundredths in the file, come out as shares: 20 is 0.2.
    double Number(std::string_view section, std::string_view key) const;
    std::string Text(std::string_view section, std::string_view key) const;
    ChartColor Color(std::string_view section, std::string_view key) const;
    bool Has(std::string_view section, std::string_view key) const {
        return settings_.Has(section, key);
    }
    std::vector<std::string> Keys(std::string_view section) const;

    // Changes, in the form that the file has for each kind of setting. They raise InvalidCall for
    // a setting that there isn't and for a value that it can't have.
    void SetOn(std::string_view section, std::string_view key, bool on);
    void SetNumber(std::string_view section, std::string_view key, double number);
    void SetText(std::string_view section, std::string_view key, std::string_view text);
    void SetColor(std::string_view section, std::string_view key, ChartColor color);
    void RestoreShipped(std::string_view section);

    // As the steps of formats ask for them.
    ChartSettingOf Of(std::string_view section) const;
    ChartPalette Palette() const;

    // Gives the chart, whose type, data and series are set, the looks of its section. Slices get
    // their labels, other charts keep the texts at their values to the formats.
    void Dress(Chart& chart, std::string_view section) const;

  private:
    ChartFont Font(std::string_view section, const std::string& nameKey,
                   const std::string& prefix) const;
    ChartArea Area(std::string_view section, const std::string& prefix) const;
    ChartPlace Place(std::string_view section, std::string_view key) const;
    void SetShapes(Chart& chart, std::string_view section) const;
    void SetColours(Chart& chart, std::string_view section) const;
    void SetLegend(Chart& chart, std::string_view section) const;

    IniFile settings_;
    IniFile shipped_;
    std::vector<std::string> unreadable_;
};

}  // namespace zintra
