/*
 * Makes a chart from the data of a graph and tells what that chart can't show. MakeReportChart
 * settles the style first, fills the chart with slices or columns, and then lays labels, settings
 * and the format over it in a fixed order. The chart may hold amounts in thousands or millions
 * while the graph's data stay whole, so labels are made from the latter. AmountsLeftOut judges the
 * finished chart beside the data it came from.
 */
#include "graphs/report_chart.h"

#include <algorithm>
#include <cmath>

#include "graphs/graph_types.h"
#include "platform/chart/plotted_series.h"
#include "platform/chart/value_scale.h"
#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"

namespace zintra {
namespace {

// The code of "STACKED_BAR", which is its place in PlainStyles. The two must agree, as
// MakeReportChart stacks the bars by this number.
constexpr int kStackedBars = 5;

const GraphType& TypeOf(int style) {
    return GraphTypes()[static_cast<std::size_t>(GraphTypeOfStyle(style))];
}

bool IsPlain(int style) {
    return static_cast<std::size_t>(style) <= PlainStyles().size();
}

struct Style {
    int Code;
    int Format;  // its place in the list of its type
};

// The planner's choice, or what the graph's own data ask for.
Style StyleFor(const GraphData& data, const GraphAssignment* assignment) {
    // An assignment with a code outside 1 to 114 is passed over without a message, just as one
    // that asks for the default.
    const bool isAssigned = assignment != nullptr && !assignment->UseDefault &&
                            assignment->StyleCode >= 1 && assignment->StyleCode <= LastGraphStyle;
    if (isAssigned) return {assignment->StyleCode, assignment->FormatIndex};
    // Reached without a usable assignment only, so an unknown type in the data does no harm to a
    // graph that has one. "BAR_2D" gives code 3 and format 0, "14" gives code 14 and format 5.
    const std::optional<int> own = StyleNamed(data.Type);
    if (!own) throw RuntimeError(ErrorNumber::BadFileContent, "Unknown Chart Type");
    return {*own, FormatOfStyle(*own)};
}

bool ShowsSlices(const GraphType& type) {
    return type.Formats == "Pie" || type.Formats == "Doughnut";
}

// "$1,234"; "-$20"
std::string Dollars(double amount) {
    // Rounded before the sign is chosen, so that -0.4 becomes "$0" and not "-$0".
    const double rounded = std::round(std::abs(amount));
    return (amount < 0 && rounded > 0 ? "-$" : "$") + GroupedText(rounded);
}

// A row of slices. Labels and legend tell the amount of each.
void FillSlices(Chart& chart, const GraphData& data) {
    // Turns the data on their side: the rows of the first column become columns of a single row,
    // as a pie has a series for each slice.
    chart.Data.Rows = {data.BottomTitle};
    chart.Data.Values.resize(1);
    for (std::size_t row = 0; row < data.Values.Rows.size(); ++row) {
        const double amount = data.Values.At(row, 0);
        // From here on the slices no longer match the rows of the data: of 500, 0 and 300 the
        // third row becomes the second slice.
        if (amount == 0 || std::isnan(amount)) continue;
        chart.Data.Columns.push_back(Dollars(amount) + " " + data.Values.Rows[row]);
        chart.Data.Values.front().push_back(amount);
    }
}

double LargestOf(const ChartData& data) {
    double largest = 0;
    for (const std::vector<double>& row : data.Values) {
        // The function fmax passes over NaN, so gaps don't matter. Without amounts the result is
        // 0.
        for (const double value : row) largest = std::fmax(largest, std::abs(value));
    }
    return largest;
}

void FillColumns(Chart& chart, const GraphData& data) {
    const double largest = LargestOf(data.Values);
    // The largest amount sets the unit for all: 250,000 is drawn as 250 in thousands, 1,500,000 as
    // 1.5 in millions, and 999 as it is.
    const double unit = largest > 999'999 ? 1'000'000 : largest > 999 ? 1000 : 1;
    const char* const unitName = unit > 1000 ? "Millions of " : unit > 1 ? "Thousands of " : "";
    // The data of pies name their amounts above them, and nowhere else.
    const bool isNamedAbove = data.LeftTitle.empty() && data.Values.Columns.size() == 1;
    const std::string& amounts = isNamedAbove ? data.Values.Columns.front() : data.LeftTitle;
    chart.Data = data.Values;
    for (std::vector<double>& row : chart.Data.Values) {
        // A gap stays a gap, as NaN divided by a number is NaN.
        for (double& value : row) value /= unit;
    }
    chart.Axes[Chart::Y].Title = unitName + amounts;
    chart.Axes[Chart::X].Title = data.BottomTitle;
}

bool IsGantt(const Chart& chart) {
    return chart.Type == ChartType::Gantt2D || chart.Type == ChartType::Gantt3D;
}

bool JoinsColumns(const Chart& chart) {
    // Looks at the first series alone, as a sign of how the chart reads its columns.
    const std::vector<SeriesColumns> series = ColumnsOfSeries(chart);
    return !series.empty() && series.front().Count > 1;
}

// Some formats measure something else than amounts by years.
void CorrectTitles(Chart& chart) {
    std::string& amounts = chart.Axes[Chart::Y].Title;
    std::string& names = chart.Axes[Chart::X].Title;
    // Replaces the unit that FillColumns wrote, which says nothing about shares.
    if (chart.Axes[Chart::Y].Kind == ChartAxis::Scale::Percent) amounts = "Percent";
    if (IsGantt(chart)) amounts.clear();  // dates
    const bool measuresBoth = chart.Type == ChartType::XY || chart.Type == ChartType::Bubble;
    if (!measuresBoth || !JoinsColumns(chart)) return;
    // The first column gives the places along the X axis here, so its name goes there, with the
    // unit: "Income (Thousands of Dollars)".
    names = chart.Data.Columns.front() + (amounts.empty() ? "" : " (" + amounts + ")");
}

// Whether an amount below zero takes away from the height of a stack of areas.
bool CoversOthers(const Chart& chart) {
    const std::vector<PlottedSeries> all = PlottedSeriesOf(chart);
    return all.size() > 1 && std::ranges::any_of(all, [&](const PlottedSeries& series) {
               const bool isArea =
                   series.Figure == SeriesFigure::Area || series.Figure == SeriesFigure::FilledStep;
               ValueLimits amounts;
               for (std::size_t row = 0; row < chart.Data.Values.size(); ++row) {
                   amounts.Include(chart.Data.At(row, series.Columns.First));
               }
               // One series must lie on both sides of 0: -50 and 200 count, -50 and -20 don't.
               return isArea && series.Stacked && amounts.Lowest < 0 && amounts.Highest > 0;
           });
}

// Labels tell whole amounts, whatever the unit of the axis is.
void TellAmounts(Chart& chart, const GraphData& data, bool slices) {
    // Needs the series that FitSeriesToData made. Slices take the text that FillSlices put
    // together, since their numbers differ from the rows of the data.
    for (std::size_t i = 0; i < chart.Series.size(); ++i) {
        std::vector<std::string>& texts = chart.Series[i].Texts;
        if (slices) {
            texts = {chart.Data.Columns[i]};
            continue;
        }
        for (std::size_t row = 0; row < data.Values.Rows.size(); ++row) {
            // Read from the graph and not from the chart, where 250,000 may have become 250.
            const double amount = data.Values.At(row, i);
            // Years without an amount would fill the axis with "$0".
            texts.push_back(std::isnan(amount) || amount == 0 ? "" : Dollars(amount));
        }
    }
}

}  // namespace

Chart MakeReportChart(const GraphData& data, const GraphAssignment* assignment,
                      const ChartFormats& formats, const ChartSettings& settings) {
    const Style style = StyleFor(data, assignment);
    const GraphType& type = TypeOf(style.Code);
    const bool slices = ShowsSlices(type);
    const bool plain = IsPlain(style.Code);
    // Plain styles have no entry among the formats. For the others a format index that isn't found
    // falls back on the first of the type.
    const ChartFormat* format = plain ? nullptr : formats.Find(type.Formats, style.Format);
    if (!plain && format == nullptr) format = formats.Find(type.Formats, 0);

    Chart chart;
    chart.Type = format != nullptr ? format->Type
                                   : PlainStyles()[static_cast<std::size_t>(style.Code - 1)].Chart;
    chart.Title.Text = data.Title;
    slices ? FillSlices(chart, data) : FillColumns(chart, data);
    // The series follow the columns filled in above, and TellAmounts then writes into these
    // series.
    FitSeriesToData(chart, settings.Palette());
    TellAmounts(chart, data, slices);
    settings.Dress(chart, type.Settings);
    // The plain stacked bars have the same chart type as "BAR_2D"; this alone sets them apart.
    if (style.Code == kStackedBars) chart.StackFrom = 1;
    if (format != nullptr) formats.Apply(chart, *format, settings.Of(type.Settings));
    // Stands behind the format, because it goes by the final chart type and the final kind of the
    // Y axis.
    if (!slices) CorrectTitles(chart);
    return chart;
}

bool HasAmounts(const ChartData& data) {
    return std::ranges::any_of(data.Values, [](const std::vector<double>& row) {
        return std::ranges::any_of(
            row, [](double amount) { return amount != 0 && !std::isnan(amount); });
    });
}

std::string AmountsLeftOut(const Chart& chart, const GraphData& data) {
    constexpr const char* kOther = "  Graphic Options has others for it.";
    // Gaps don't count: the conditions given to it compare with 0, and a comparison with NaN is
    // false.
    const auto has = [&](auto condition) {
        return std::ranges::any_of(chart.Data.Values, [&](const std::vector<double>& row) {
            return std::ranges::any_of(row, condition);
        });
    };
    // The first reason that fits is the one told, so the order of the tests matters. A graph
    // without any rows isn't said to be all 0.
    if (!data.Values.Rows.empty() && !HasAmounts(data.Values)) return NothingToShow;
    // FillSlices took the first column alone, which matters only if the data have several rows and
    // columns.
    const bool slices = IsPie(chart.Type) && chart.Data.Rows.size() == 1;
    std::string left;
    if (slices && data.Values.Rows.size() > 1 && data.Values.Columns.size() > 1) {
        left = "This type of chart shows \"" + data.Values.Columns.front() + "\" alone.  ";
    }
    if (IsPie(chart.Type) && has([](double value) { return value < 0; })) {
        left += "This type of chart leaves out amounts below 0.";
    }
    // Both sentences may be there. The first ends in two spaces and kOther begins with two, hence
    // the trimming.
    if (!left.empty()) return std::string(Trim(left)) + kOther;
    if (chart.Axes[Chart::Y].Kind == ChartAxis::Scale::Logarithmic &&
        has([](double value) { return value > 0; }) &&
        has([](double value) { return value <= 0; })) {
        return std::string("This type of chart can't show amounts of 0 or less.") + kOther;
    }
    const bool needsTwo = chart.Type == ChartType::Surface || chart.Type == ChartType::Contour;
    if (IsGantt(chart)) {
        return std::string("This type of chart takes amounts for dates.") + kOther;
    }
    const bool needsTwoRows = chart.Type == ChartType::XY || chart.Type == ChartType::Polar ||
                              chart.Type == ChartType::Radar || needsTwo;
    // Comes before the test for a single series, so a surface with one row and one column is told
    // about the years.
    if (needsTwoRows && chart.Data.Rows.size() == 1) {
        return std::string("This type of chart needs more than one year.") + kOther;
    }
    if (CoversOthers(chart)) {
        return "Amounts below 0 cover others in this type of chart.  Graphic Options has stacked "
               "bars, which show them all.";
    }
    // High-low charts are left out, as they draw a series from several columns by their nature.
    // Column 1 exists here, because the first series takes more than one.
    if (JoinsColumns(chart) && chart.Type != ChartType::HighLow) {
        return "This type of chart joins \"" + chart.Data.Columns[0] + "\" and \"" +
               chart.Data.Columns[1] + "\" into one series." + kOther;
    }
    if (needsTwo && chart.Data.Columns.size() < 2) {
        return std::string("This type of chart can't show a graph with a single series.") + kOther;
    }
    return "";
}

}  // namespace zintra
