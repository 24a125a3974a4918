#include "graphs/report_chart.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/chart/value_scale.h"
#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {
namespace {

// The style codes of a kind of chart, up to the next row's.
struct StyleRange {
    int First;
    std::string_view Formats;   // their kind in the table of formats
    std::string_view Settings;  // their section in the settings
};
constexpr StyleRange kStyles[] = {
    {1, "Pie", "Pie Charts"},           {3, "VBar", "Bar Charts"},
    {6, "Line", "Line Charts"},         {8, "Area", "Area Charts"},
    {10, "VBar", "Bar Charts"},         {21, "HBar", "Bar Charts"},
    {30, "Line", "Line Charts"},        {45, "Area", "Area Charts"},
    {51, "Step", "Step Charts"},        {56, "Combo", "Combo Charts"},
    {61, "Pie", "Pie Charts"},          {73, "Marker", "Line Charts"},
    {76, "Polar", "Polar Charts"},      {80, "Radar", "Line Charts"},
    {83, "Bubble", "Bubble Charts"},    {86, "Doughnut", "Doughnut Charts"},
    {95, "Hi-Low", "Combo Charts"},     {100, "Gantt", "Gantt Charts"},
    {106, "Surface", "Surface Charts"}, {112, "Multi", "Multi Charts"},
};
constexpr int kLastStyle = 114;

// Styles without a format: a chart type as it is. Their codes are the places in this list, from 1.
struct PlainStyle {
    const char* Name;  // in the data of a graph
    ChartType Type;
};
constexpr PlainStyle kPlainStyles[] = {
    {"PIE_2D", ChartType::Pie2D}, {"PIE_3D", ChartType::Pie3D},      {"BAR_2D", ChartType::Bar2D},
    {"BAR_3D", ChartType::Bar3D}, {"STACKED_BAR", ChartType::Bar2D}, {"LINE", ChartType::Line2D},
    {"TAPE", ChartType::Line3D},  {"AREA", ChartType::Area2D},       {"3D_AREA", ChartType::Area3D},
};
constexpr int kStackedBars = 5;
constexpr int kPlainStyleCount = static_cast<int>(std::size(kPlainStyles));

const StyleRange& RangeOf(int style) {
    const auto* next =
        std::ranges::find_if(kStyles, [&](const StyleRange& range) { return range.First > style; });
    return *std::prev(next);
}

int StyleOfType(const std::string& type) {
    const auto* plain = std::ranges::find_if(
        kPlainStyles, [&](const PlainStyle& style) { return SameText(type, style.Name); });
    if (plain != std::end(kPlainStyles)) {
        return static_cast<int>(plain - std::begin(kPlainStyles)) + 1;
    }
    for (int style = 1; style <= kLastStyle; ++style) {
        if (type == std::to_string(style)) return style;
    }
    throw RuntimeError(ErrorNumber::BadFileContent, "Unknown Chart Type");
}

// A graph that keeps its own type takes the assigned format only when that is for its kind.
int StyleFor(const GraphData& data, const GraphAssignment* assignment) {
    const int assigned = assignment == nullptr ? 0 : assignment->StyleCode;
    const bool isStyle = assigned >= 1 && assigned <= kLastStyle;
    if (isStyle && !assignment->UseDefault) return assigned;
    const int own = StyleOfType(data.Type);
    const bool fits =
        isStyle && assigned > kPlainStyleCount && RangeOf(assigned).Formats == RangeOf(own).Formats;
    return fits ? assigned : own;
}

bool ShowsSlices(const StyleRange& range) {
    return range.Formats == "Pie" || range.Formats == "Doughnut";
}

// "$1,234"; "-$20"
std::string Dollars(double amount) {
    const double rounded = std::round(std::abs(amount));
    std::string digits = FixedText(rounded, 0);
    for (std::size_t i = digits.size(); i > 3; i -= 3) digits.insert(i - 3, ",");
    return (amount < 0 && rounded > 0 ? "-$" : "$") + digits;
}

// A row of slices. Labels and legend tell the amount of each.
void FillSlices(Chart& chart, const GraphData& data) {
    chart.Data.Rows = {data.BottomTitle};
    chart.Data.Values.resize(1);
    for (std::size_t row = 0; row < data.Values.Rows.size(); ++row) {
        const double amount = data.Values.At(row, 0);
        if (amount == 0 || std::isnan(amount)) continue;
        chart.Data.Columns.push_back(Dollars(amount) + " " + data.Values.Rows[row]);
        chart.Data.Values.front().push_back(amount);
    }
}

double LargestOf(const ChartData& data) {
    double largest = 0;
    for (const std::vector<double>& row : data.Values) {
        for (const double value : row) {
            if (!std::isnan(value)) largest = std::max(largest, std::abs(value));
        }
    }
    return largest;
}

void FillColumns(Chart& chart, const GraphData& data) {
    const double largest = LargestOf(data.Values);
    const double unit = largest > 999'999 ? 1'000'000 : largest > 999 ? 1000 : 1;
    const char* const unitName = unit > 1000 ? "Millions of " : unit > 1 ? "Thousands of " : "";
    chart.Data = data.Values;
    for (std::vector<double>& row : chart.Data.Values) {
        for (double& value : row) value /= unit;
    }
    chart.Axes[Chart::Y].Title = unitName + data.LeftTitle;
    chart.Axes[Chart::X].Title = data.BottomTitle;
}

// Labels tell whole amounts, whatever the unit of the axis is.
void TellAmounts(Chart& chart, const GraphData& data, bool slices) {
    for (std::size_t i = 0; i < chart.Series.size(); ++i) {
        std::vector<std::string>& texts = chart.Series[i].Texts;
        if (slices) {
            texts = {chart.Data.Columns[i]};
            continue;
        }
        for (std::size_t row = 0; row < data.Values.Rows.size(); ++row) {
            const double amount = data.Values.At(row, i);
            texts.push_back(std::isnan(amount) ? "" : Dollars(amount));
        }
    }
}

}  // namespace

Chart MakeReportChart(const GraphData& data, const GraphAssignment* assignment,
                      const ChartFormats& formats, const ChartSettings& settings) {
    const int style = StyleFor(data, assignment);
    const StyleRange& range = RangeOf(style);
    const bool slices = ShowsSlices(range);
    const bool plain = style <= kPlainStyleCount;
    const ChartFormat* format = plain || assignment == nullptr
                                    ? nullptr
                                    : formats.Find(range.Formats, assignment->FormatIndex);
    if (!plain && format == nullptr) format = formats.Find(range.Formats, 0);

    Chart chart;
    chart.Type =
        format != nullptr ? format->Type : kPlainStyles[(style - 1) % kPlainStyleCount].Type;
    chart.Title.Text = data.Title;
    slices ? FillSlices(chart, data) : FillColumns(chart, data);
    FitSeriesToData(chart, settings.Palette());
    TellAmounts(chart, data, slices);
    settings.Dress(chart, range.Settings);
    if (style == kStackedBars) chart.StackFrom = 1;
    if (format != nullptr) formats.Apply(chart, *format, settings.Of(range.Settings));
    return chart;
}

}  // namespace zintra
