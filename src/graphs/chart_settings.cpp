#include "graphs/chart_settings.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <optional>

#include "graphs/chart_formats.h"
#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {
namespace {

constexpr std::string_view kBars = "Bar Charts";

bool IsColor(std::string_view text) {
    return text.size() == 8 && (text.starts_with("&H") || text.starts_with("&h")) &&
           text.find_first_not_of("0123456789ABCDEFabcdef", 2) == std::string_view::npos;
}
bool IsNumber(std::string_view text) {
    const std::size_t digits = text.starts_with('-') ? 1 : 0;
    return text.size() > digits && text.size() < 8 &&
           text.find_first_not_of("0123456789.", digits) == std::string_view::npos;
}
bool IsYesOrNo(std::string_view text) {
    return SameText(text, "True") || SameText(text, "False");
}

// The shipped value tells what kind of setting it is.
bool IsOfKind(std::string_view value, std::string_view shipped) {
    if (std::ranges::any_of(value, [](char c) { return c >= 0 && c < ' '; })) return false;
    if (IsColor(shipped)) return IsColor(value);
    if (IsYesOrNo(shipped)) return IsYesOrNo(value) || IsNumber(value);
    return !IsNumber(shipped) || IsNumber(value);
}

// Offices keep files that other versions or people have written: "40 degrees" is 40, and an empty
// color is black. Nothing for what isn't of the setting's kind even so.
std::optional<std::string> ReadAs(std::string_view shipped, std::string_view value) {
    std::string read(value);
    if (IsColor(shipped)) {
        read = ChartColorText(ReadChartColor(value));
    } else if (IsNumber(shipped)) {
        read = DecimalText(std::trunc(LeadingNumber(value)));
    }
    return IsOfKind(read, shipped) ? std::optional(read) : std::nullopt;
}

bool IsShare(std::string_view key) {
    constexpr std::array kShares{"TopRatio", "TopRadius", "Thickness", "InteriorRatio",
                                 "Chart",    "Ratio",     "Label"};
    return std::ranges::find(kShares, key) != kShares.end() || key.ends_with("FrameOffset");
}

// A damaged file may ask for a bar of a million sides.
struct Limits {
    const char* Key;
    double Lowest;
    double Highest;
};
constexpr Limits kLimits[] = {
    {"Rotation", -360, 360},   {"Elevation", 0, 90},     {"StartAngle", -360, 360},
    {"WHRatio", 0, 100},       {"DHRatio", 0, 100},      {"Sides", 0, 360},
    {"Smooth", 0, 100},        {"SmoothCol", 0, 100},    {"SmoothRow", 0, 100},
    {"LineThickness", 0, 100}, {"LineStyle", 1, 8},      {"TopRatio", 0, 1},
    {"TopRadius", 0, 1},       {"Thickness", 0, 1},      {"InteriorRatio", 0, 1},
    {"Chart", 0, 1},           {"Ratio", 0, 1},          {"Label", 0, 1},
    {"FrameStyle", 0, 4},      {"FrameOffset", 0, 10},   {"ColorStyle", 0, 2},
    {"ColorChanges", 0, 3},    {"PictureDisplay", 0, 6}, {"Position", 0, 7},
};

// Those of "FrameStyle" hold for the frames of all areas, "TFrameStyle" and the others.
const Limits* LimitsOf(std::string_view key) {
    const auto* found = std::ranges::find_if(
        kLimits, [&](const Limits& limits) { return key.ends_with(limits.Key); });
    return found == std::end(kLimits) ? nullptr : found;
}

// Settings that give the drawn chart its shape. A section has those that mean something to it.
struct Shape {
    const char* Key;
    void (*Set)(Chart& chart, double value);
};
constexpr Shape kShapes[] = {
    {"Rotation",
     [](Chart& chart, double value) {
         if (chart.Type == ChartType::Polar) {
             chart.TurnLeft = value != 0;
         } else {
             chart.View.Rotation = value;
         }
     }},
    {"Elevation", [](Chart& chart, double value) { chart.View.Elevation = value; }},
    {"WHRatio", [](Chart& chart, double value) { chart.View.Width = value; }},
    {"DHRatio", [](Chart& chart, double value) { chart.View.Depth = value; }},
    {"StartAngle", [](Chart& chart, double value) { chart.StartAngle = value; }},
    {"TopRadius", [](Chart& chart, double value) { chart.Pie.Top = value; }},
    {"Thickness", [](Chart& chart, double value) { chart.Pie.Height = value; }},
    {"InteriorRatio", [](Chart& chart, double value) { chart.Pie.Hole = value; }},
    {"Sides",
     [](Chart& chart, double value) {
         chart.Pie.Sides = RoundToInt(value);
         for (ChartSeries& series : chart.Series) series.BarSides = RoundToInt(value);
     }},
    {"TopRatio",
     [](Chart& chart, double value) {
         for (ChartSeries& series : chart.Series) series.BarTop = value;
     }},
    {"Markers",
     [](Chart& chart, double value) {
         for (ChartSeries& series : chart.Series) series.ShowMarks = value != 0;
     }},
    {"Chart", [](Chart& chart, double value) { chart.BubbleSize = value; }},
    {"Smooth",
     [](Chart& chart, double value) {
         for (ChartSeries& series : chart.Series) {
             series.SmoothPoints = RoundToInt(value);
             series.SmoothKind = 1;
         }
     }},
    {"SmoothCol",
     [](Chart& chart, double value) { chart.Surface.SmoothColumns = RoundToInt(value); }},
    {"SmoothRow", [](Chart& chart, double value) { chart.Surface.SmoothRows = RoundToInt(value); }},
    {"LineThickness",
     [](Chart& chart, double value) {
         if (!chart.Series.empty()) chart.Series.front().LineWidth = value;
     }},
    {"LineStyle",
     [](Chart& chart, double value) {
         if (!chart.Series.empty()) chart.Series.front().LineStyle = RoundToInt(value);
     }},
};

}  // namespace

ChartColor ReadChartColor(std::string_view text) {
    ChartColor color = 0;
    for (std::size_t place = 2; place < 8; place += 2) {
        const std::string_view digits = Trim(text.substr(std::min(place, text.size()), 2));
        ChartColor part = 0;  // of red, green or blue
        std::from_chars(digits.data(), digits.data() + digits.size(), part, 16);
        color = color << 8 | part;
    }
    return color;
}

std::string ChartColorText(ChartColor color) {
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    std::string text = "&H";
    for (int shift = 20; shift >= 0; shift -= 4) text += kDigits[(color >> shift) & 15];
    return text;
}

ChartSettings::ChartSettings(std::string_view own, std::string_view shipped)
    : settings_(shipped), shipped_(settings_) {
    Add(own);
}

void ChartSettings::Add(std::string_view own) {
    const IniFile added(own);
    for (const std::string& section : shipped_.SectionNames()) {
        for (const auto& [key, usual] : shipped_.Section(section)) {
            if (!added.Has(section, key)) continue;
            const std::string value(Trim(added.Text(section, key)));
            const std::string name = section + ", " + key;
            std::erase(unreadable_, name);  // the last file that has it counts
            if (const std::optional<std::string> read = ReadAs(usual, value)) {
                settings_.Set(section, key, *read);
            } else {
                unreadable_.push_back(name);
            }
        }
    }
}

std::vector<std::string> ChartSettings::Keys(std::string_view section) const {
    std::vector<std::string> keys;
    for (const auto& [key, value] : shipped_.Section(section)) keys.push_back(key);
    return keys;
}

void ChartSettings::SetText(std::string_view section, std::string_view key, std::string_view text) {
    const std::string_view value = Trim(text);
    if (!Has(section, key) || !IsOfKind(value, shipped_.Text(section, key))) {
        throw RuntimeError(ErrorNumber::InvalidCall, std::string(section) + ", " +
                                                         std::string(key) + " can't be \"" +
                                                         std::string(value) + "\".");
    }
    settings_.Set(section, key, value);
}

void ChartSettings::SetOn(std::string_view section, std::string_view key, bool on) {
    const bool inWords = IsYesOrNo(shipped_.Text(section, key));
    SetText(section, key, inWords ? (on ? "True" : "False") : (on ? "-1" : "0"));
}

void ChartSettings::SetNumber(std::string_view section, std::string_view key, double number) {
    SetText(section, key, std::to_string(RoundToInt(IsShare(key) ? number * 100 : number)));
}

void ChartSettings::SetColor(std::string_view section, std::string_view key, ChartColor color) {
    SetText(section, key, ChartColorText(color));
}

void ChartSettings::RestoreShipped(std::string_view section) {
    for (const auto& [key, value] : shipped_.Section(section)) settings_.Set(section, key, value);
}

std::string ChartSettings::Text(std::string_view section, std::string_view key) const {
    return settings_.Text(section, key);
}

bool ChartSettings::IsOn(std::string_view section, std::string_view key) const {
    const std::string value = Text(section, key);
    return SameText(value, "True") || (!IsYesOrNo(value) && LeadingNumber(value) != 0);
}

double ChartSettings::Number(std::string_view section, std::string_view key) const {
    const std::string value = Text(section, key);
    if (IsYesOrNo(value)) return IsOn(section, key) ? 1 : 0;
    const double number = IsShare(key) ? LeadingNumber(value) / 100 : LeadingNumber(value);
    const Limits* limits = LimitsOf(key);
    return limits == nullptr ? number : std::clamp(number, limits->Lowest, limits->Highest);
}

ChartSettingOf ChartSettings::Of(std::string_view section) const {
    return [this, section = std::string(section)](std::string_view key) {
        return LimitsOf(key) != nullptr ? DecimalText(Number(section, key)) : Text(section, key);
    };
}

ChartPalette ChartSettings::Palette() const {
    return ReadChartPalette(settings_);
}

ChartColor ChartSettings::Color(std::string_view section, std::string_view key) const {
    return ReadChartColor(Text(section, key));
}

ChartFont ChartSettings::Font(std::string_view section, const std::string& nameKey,
                              const std::string& prefix) const {
    constexpr double kSmallest = 4;
    constexpr double kLargest = 72;
    const std::string name = Text(section, nameKey);
    return {.Name = name.empty() ? Text("Font", "Graphfont") : name,
            .Size = std::clamp(Number(section, prefix + "FontSize"), kSmallest, kLargest),
            .Bold = IsOn(section, prefix + "FontBold"),
            .Italic = IsOn(section, prefix + "FontItalic"),
            .Underline = IsOn(section, prefix + "FontUnderline"),
            .Strikeout = IsOn(section, prefix + "FontStrikethru"),
            .Color = Color(section, prefix + "FontColor")};
}

ChartArea ChartSettings::Area(std::string_view section, const std::string& prefix) const {
    const auto whole = [&](const char* key) { return RoundToInt(Number(section, prefix + key)); };
    const ChartColor first = Color(section, prefix + "BackColorFrom");
    const ChartColor second = Color(section, prefix + "BackColorTo");
    const int style = whole("ColorStyle");
    const int choice = whole("ColorChanges");
    ChartArea area;
    if (style == 2) {
        area.Fill = {.Is = ChartFill::Kind::Gradient,
                     .First = first,
                     .Second = second,
                     .Gradient = static_cast<GradientKind>(choice)};
    } else if (style == 1 && choice == 1) {
        area.Fill = ChartFill::Solid(second);
    } else if (style == 1 && choice == 2) {
        area.Fill = {.Is = ChartFill::Kind::Picture,
                     .Picture = Text(section, prefix + "Picture"),
                     .Display = static_cast<PictureDisplay>(whole("PictureDisplay"))};
    } else if (style == 1 && choice == 3) {
        area.Fill = {.Is = ChartFill::Kind::Hatch, .Number = 3, .First = first, .Second = second};
    }
    area.Frame = whole("FrameStyle");
    area.FrameColor = Color(section, prefix + "FrameColor");
    if (area.Frame != 0 && IsOn(section, prefix + "FrameShadow")) {
        area.Shadow = Number(section, prefix + "FrameOffset");
    }
    return area;
}

ChartPlace ChartSettings::Place(std::string_view section, std::string_view key) const {
    return static_cast<ChartPlace>(RoundToInt(Number(section, key)));
}

void ChartSettings::SetShapes(Chart& chart, std::string_view section) const {
    for (const Shape& shape : kShapes) {
        if (Has(section, shape.Key)) shape.Set(chart, Number(section, shape.Key));
    }
}

// Kinds without these switches follow the bars.
void ChartSettings::SetColours(Chart& chart, std::string_view section) const {
    const std::string_view switches = Has(section, "DisplayColor") ? section : kBars;
    // Without shades a surface would have no shape.
    chart.View.Shades = chart.Type == ChartType::Surface || IsOn(switches, "3DShading");
    if (!IsOn(switches, "DisplayColor")) DrawInBlackAndWhite(chart, Palette());
}

void ChartSettings::SetLegend(Chart& chart, std::string_view section) const {
    chart.Legend = {.Visible = IsOn(section, "Legend"),
                    .Font = Font(section, "LgFont", "Lg"),
                    .Place = Place(section, "LgPosition"),
                    .Area = Area(section, "Lg")};
    if (!Has(section, "Labels") || !IsOn(section, "Labels")) return;
    for (ChartSeries& series : chart.Series) series.Labels = LabelPlace::Outside;
}

void ChartSettings::Dress(Chart& chart, std::string_view section) const {
    chart.Title.Font = Font(section, "TFont", "T");
    chart.Title.Area = Area(section, "T");
    chart.Footnote.Text = Text(section, "FNText");
    chart.Footnote.Font = Font(section, "Font", "FN");
    chart.Footnote.Place = Place(section, "FootnotePosition");
    // Without a fill an area has no frame either.
    const bool filled = Number(section, "GrColorStyle") != 0;
    chart.Graph = filled ? Area(section, "Gr") : ChartArea{};
    const bool plotFilled = Number(section, "ChColorStyle") != 0;
    chart.Plot = plotFilled ? Area(section, "Ch") : ChartArea{};
    if (Has(section, "LFont")) chart.LabelFont = Font(section, "LFont", "L");
    for (ChartSeries& series : chart.Series) series.LabelFont = chart.LabelFont;
    SetLegend(chart, section);
    SetShapes(chart, section);
    SetColours(chart, section);
}

}  // namespace zintra
