// What flat charts are drawn in: names along one axis, values along the other, the lines between
// them and the place of every value.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/chart/canvas.h"
#include "platform/chart/plotted_series.h"
#include "platform/chart/row_names.h"
#include "platform/chart/value_scale.h"

namespace zintra {

class FlatFrame {
  public:
    // The series have to outlive the frame.
    FlatFrame(ChartCanvas& canvas, const ChartRect& room, const std::vector<PlottedSeries>& all);

    void DrawGrid();
    void DrawBaseLine();
    void DrawAxisLabels();

    const ChartRect& Room() const { return room_; }
    const ChartRect& Plot() const { return plot_; }  // between the axes
    std::size_t Rows() const { return rows_; }
    bool IsLevel() const { return level_; }           // values run to the right, names downwards
    bool ReachesEdges() const { return fromEdges_; }  // from the first value to the last

    const ValueScale& ScaleFor(const PlottedSeries& series) const;
    // Shares run from 0 to 1 along the names and along the values.
    double RowShare(double row) const;
    ChartSpot Place(double rowShare, double valueShare) const;
    ChartSpot PlaceOf(const PlottedSeries& series, double row, double value) const;
    // Where a bar or an area begins: its zero may lie outside the axis.
    static double StartShare(const ValueScale& scale, double value);
    // Bars of one row stand side by side, those of one lane on each other; so do prices.
    std::vector<int> LanesAbreast(SeriesFigure figure) const;

    std::string NameOf(const PlottedSeries& series) const;
    std::string LabelOf(const PlottedSeries& series, std::size_t row) const;
    // How the values of a series are written above its points: level, upwards where bars are
    // narrow, or only some of them.
    struct ValueTexts {
        bool Shown = false;
        bool Upwards = false;
        int Step = 1;
        double Height = 0;
    };
    ValueTexts TextsOf(const PlottedSeries& series) const;

  private:
    const ChartAxis& Axis(Chart::AxisName name) const { return chart_.Axes[name]; }
    const ChartFont& GroupFont() const;
    bool HasSecond() const;

    void LayOut();
    void LayOutUpright();
    void LayOutLevel();
    ValueScale ScaleOf(bool second, double length) const;
    void LeaveRoomForTexts(ValueLimits& limits, bool second, double length, bool fromZero) const;
    double WidestLabel(const ValueScale& scale, const ChartFont& font) const;
    double EndNamesWidth() const;
    double NamesOverhang() const;
    double TitleHeight(Chart::AxisName axis) const;
    double DateRoom() const;

    void DrawNames();
    void DrawGroups(double top);
    void DrawLevelNames();
    void DrawValueLabels(const ValueScale& scale, const ChartAxis& axis, bool atRight);
    void DrawTitles();

    ChartCanvas& canvas_;
    const Chart& chart_;
    const std::vector<PlottedSeries>& all_;
    const ChartRect room_;
    ChartRect plot_;
    const std::size_t rows_;
    const bool gantt_;
    const bool level_;
    bool fromEdges_ = false;
    std::optional<ValueScale> first_;
    std::optional<ValueScale> second_;
    RowNames names_;
    double nameWidth_ = 0;
    int nameStep_ = 1;
};

}  // namespace zintra
