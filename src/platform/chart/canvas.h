// What all kinds of charts draw with: shapes and texts in the chart's looks, and labels that don't
// cover each other.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/chart/chart_drawing.h"

namespace zintra {

// Which value a shape stands for.
struct ValueRef {
    int Series = -1;
    int Row = -1;
};

ChartColor Shaded(ChartColor color, double light);  // 1 as it is, less is darker, more lighter
ChartColor Blended(ChartColor from, ChartColor to, double share);
// A side that lies in the shade. Patterns fade to grey there, or nobody could tell it from the top.
ChartFill Shaded(ChartFill fill, double light);

bool Contains(const ChartShape& shape, const ChartSpot& spot);  // a closed and filled one

class ChartCanvas {
  public:
    ChartCanvas(const Chart& chart, const ChartLooks& looks, const ChartTextWidth& textWidth,
                ChartDrawing& drawing)
        : Source(chart), Looks(looks), drawing_(drawing), textWidth_(textWidth) {}

    const Chart& Source;
    const ChartLooks& Looks;

    const ChartSeries& Series(int number) const;

    // Texts
    double Width(const ChartFont& font, std::string_view text) const {
        return text.empty() ? 0 : textWidth_(font, text);
    }
    static double LineHeight(const ChartFont& font) { return font.Size * 1.2; }
    double WidestOf(const ChartFont& font, const std::vector<std::string>& texts) const;
    // Lines of whole words that fit the width; a word that is longer stands alone.
    std::vector<std::string> Wrapped(const ChartFont& font, std::string_view text,
                                     double width) const;
    std::string Shortened(const ChartFont& font, const std::string& text, double width) const;
    ChartRect Bounds(const ChartLabel& label) const;

    ChartLabel& Text(ChartPart part, const std::string& text, const ChartFont& font, ChartSpot at,
                     ChartLabel::Side side = ChartLabel::Side::Centred);
    // Leaves the label out when it would cover another one; tells whether it stands.
    bool TextIfFree(ChartLabel label);
    // Labels at values stay within this place.
    void KeepLabelsIn(const ChartRect& place) { labelRoom_ = place; }
    bool IsFree(const ChartRect& place) const;

    // Shapes
    ChartShape& Shape(ChartPart part, std::vector<ChartSpot> outline, ValueRef value = {});
    ChartShape& Line(ChartPart part, std::vector<ChartSpot> path, const ChartPen& pen,
                     ValueRef value = {});
    // Filled as the series, or the point, looks.
    ChartShape& ValueShape(std::vector<ChartSpot> outline, ValueRef value);
    ChartFill FillOf(ValueRef value) const;
    ChartPen EdgeOf(ValueRef value) const;
    ChartPen LinePenOf(int series) const;
    ChartPen GridPenOf(Chart::AxisName axis) const;
    ChartColor ColorOf(ValueRef value) const;
    ChartColor LineColorOf(ValueRef value) const;  // seen on the plot
    void Mark(ValueRef value, ChartSpot at, double size = 3.5);
    void Area(const ChartArea& area, const ChartRect& place);
    double FrameWidth(const ChartArea& area) const;  // how far its frame reaches inwards

    // The value at a point and the point's own text, where the series shows them. Above and below
    // are directions on the picture; `inside` is the middle and the foot of a bar.
    struct PointPlaces {
        ChartSpot Top;
        ChartSpot Middle;
        ChartSpot Foot;
        bool Level = false;  // a horizontal bar: above is to its right
        // How a line runs through the point. Where it only rises or falls, there is room beside it;
        // below a valley there is more than above.
        enum class Run : std::uint8_t { None, Peak, Valley, Rise, Fall } Line = Run::None;
        bool Standing = false;  // the text runs upwards, as narrow bars leave it no room
    };
    void PointLabels(ValueRef value, const PointPlaces& places, const std::string& valueText);
    // What a label says: the text that came with the data, or else the value.
    std::string LabelText(ValueRef value, double amount) const;

    ChartDrawing& Drawing() { return drawing_; }

  private:
    void LabelAt(LabelPlace place, ValueRef value, const PointPlaces& places,
                 const std::string& text, const ChartFont& font);

    ChartDrawing& drawing_;
    const ChartTextWidth& textWidth_;
    std::vector<ChartRect> taken_;
    std::optional<ChartRect> labelRoom_;
};

}  // namespace zintra
