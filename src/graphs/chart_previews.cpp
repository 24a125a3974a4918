#include "graphs/chart_previews.h"

#include <algorithm>

#include "platform/error.h"

namespace zintra {

ChartPreviews::ChartPreviews(Files& disk)
    : formats_(disk), samples_(ReadChartSamples(disk.ReadProgramFile("Graphs/previews.tsv"))) {}

Chart ChartPreviews::Draw(int number, std::string_view section, const ChartSettings& settings,
                          const ChartFormat* format) const {
    const ChartFormat* preview = formats_.Find("Preview", number);
    const auto sample =
        std::ranges::find(samples_, preview == nullptr ? "" : preview->Sample, &ChartSample::Name);
    if (sample == samples_.end()) {
        throw RuntimeError(ErrorNumber::BadFileContent, "A sample chart is missing.");
    }
    if (format == nullptr) format = preview;
    Chart chart;
    chart.Type = format->Type;
    chart.Data = sample->Data;
    chart.Title.Text = sample->Title;
    FitSeriesToData(chart, settings.Palette());
    settings.Dress(chart, section);
    if (chart.Footnote.Text.empty()) chart.Footnote.Text = "Footnote";
    formats_.Apply(chart, *format, settings.Of(section));
    return chart;
}

Chart DrawPalette(const ChartPalette& palette, PaletteView view, int chosen) {
    const std::size_t count = palette.size();
    const bool marks = view == PaletteView::Markers;
    Chart chart;
    chart.Type = marks ? ChartType::Line2D : ChartType::Bar2D;
    for (std::size_t i = 0; i < count; ++i) {
        chart.Data.Columns.push_back("C" + std::to_string(i + 1));
        chart.Data.Rows.push_back(chart.Data.Columns.back());
        chart.Data.Values.emplace_back(count, ChartGap);
        chart.Data.Values.back()[i] = marks ? static_cast<double>(i + 1) : 1;
    }
    chart.StackFrom = 1;  // a bar of each series above its name
    chart.Legend.Visible = false;
    chart.Axes[Chart::Y].Visible = false;
    chart.GapAlong = 0.25;
    FitSeriesToData(chart, palette);
    if (view == PaletteView::Patterns) DrawInBlackAndWhite(chart, palette);
    for (ChartSeries& series : chart.Series) series.ShowMarks = marks;
    const auto at = static_cast<std::size_t>(chosen - 1);
    if (marks) {
        ChartPoint& point = chart.Series.at(at).Points[chosen - 1];
        point.Caption = chart.Data.Columns.at(at);
        point.CaptionPlace = LabelPlace::Above;
    } else {
        chart.Series.at(at).Edge = ChartPen{.Width = 3, .Color = 0xD02020, .Round = true};
    }
    return chart;
}

}  // namespace zintra
