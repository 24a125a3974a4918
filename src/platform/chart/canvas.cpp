/*
 * Turns requests for bars, lines, marks, frames and texts into shapes and labels appended to one
 * ChartDrawing; nothing is painted here. Shape is the root of all outlines, and colours and pens
 * are looked up from the series and its points on the way. Labels at values go through
 * PointLabels, LabelAt and TextIfFree, which share the list of places already taken. The first
 * label to claim a place keeps it, so the order of calls decides which ones are left out.
 * KeepLabelsIn has to come before the labels that it should bound.
 */
#include "platform/chart/canvas.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "platform/chart/readable.h"
#include "platform/chart/value_scale.h"
#include "platform/text.h"

namespace zintra {
namespace {

constexpr ChartColor kShadow = 0x000000;

// Works on the red, green and blue bytes one by one. The clamp keeps a result from spilling into
// the neighbouring byte when the light is out of the usual range.
ChartColor Mapped(ChartColor color, double (*map)(double, double), double with) {
    ChartColor result = 0;
    for (const int shift : {16, 8, 0}) {
        const double part = std::clamp(map((color >> shift) & 0xFF, with), 0.0, 255.0);
        result |= static_cast<ChartColor>(std::lround(part)) << shift;
    }
    return result;
}

std::vector<ChartSpot> Corners(const ChartRect& rect) {
    return {{rect.X, rect.Y},
            {rect.Right(), rect.Y},
            {rect.Right(), rect.Bottom()},
            {rect.X, rect.Bottom()}};
}

ChartRect Shrunk(const ChartRect& rect, double by) {
    return {rect.X + by, rect.Y + by, rect.Width - 2 * by, rect.Height - 2 * by};
}

}  // namespace

// Up to 1 the parts are multiplied: 0x804020 at 0.5 gives 0x402010. Above 1 they cover a share of
// the way to white: a part of 128 at 1.5 becomes 191.5, rounded to 192, and at 2 everything is
// white.
ChartColor Shaded(ChartColor color, double light) {
    if (light <= 1) {
        return Mapped(
            color, [](double part, double by) { return part * by; }, light);
    }
    return Mapped(
        color, [](double part, double by) { return part + (255 - part) * (by - 1); }, light);
}

ChartFill Shaded(ChartFill fill, double light) {
    if (fill.Is == ChartFill::Kind::Solid) fill.First = Shaded(fill.First, light);
    if (fill.Is != ChartFill::Kind::Pattern || light >= 1) return fill;
    constexpr ChartColor kGrey = 0x8C8C8C;
    // Fading grows with the shade but stops at 0.8, so some of the pattern's own colours remain. A
    // light of 0.8 gives 0.36, and from about 0.56 downwards the limit holds.
    const double faded = std::min(1.8 * (1 - light), 0.8);
    fill.First = Blended(fill.First, kGrey, faded);
    fill.Second = Blended(fill.Second, kGrey, faded);
    return fill;
}

// A share of 0 gives the first colour and 1 the last. It has to lie between them, as nothing is
// clamped here.
ChartColor Blended(ChartColor from, ChartColor to, double share) {
    ChartColor result = 0;
    for (const int shift : {16, 8, 0}) {
        const double first = (from >> shift) & 0xFF;
        const double last = (to >> shift) & 0xFF;
        result |= static_cast<ChartColor>(std::lround(first + (last - first) * share)) << shift;
    }
    return result;
}

bool Contains(const ChartShape& shape, const ChartSpot& spot) {
    if (!shape.Closed || shape.Fill.Is == ChartFill::Kind::None) return false;
    // Counts the edges that a ray from the spot to the right crosses; an odd number means inside.
    // With no corners the loop doesn't run, so the wrapped start value of last is never used.
    bool inside = false;
    const std::vector<ChartSpot>& corners = shape.Outline;
    for (std::size_t i = 0, last = corners.size() - 1; i < corners.size(); last = i++) {
        const ChartSpot& a = corners[i];
        const ChartSpot& b = corners[last];
        // Only edges with one end above the spot's height and one not above it count. A corner
        // shared by two edges is thus not counted wrongly, and level edges drop out before the
        // division by their height.
        if ((a.Y > spot.Y) == (b.Y > spot.Y)) continue;
        if (spot.X < (b.X - a.X) * (spot.Y - a.Y) / (b.Y - a.Y) + a.X) inside = !inside;
    }
    return inside;
}

// A number outside the data, such as the -1 of an empty ValueRef, gets a plain series, so callers
// needn't check before they ask for looks.
const ChartSeries& ChartCanvas::Series(int number) const {
    static const ChartSeries plain;
    const auto place = static_cast<std::size_t>(number);
    return number >= 0 && place < Source.Series.size() ? Source.Series[place] : plain;
}

double ChartCanvas::WidestOf(const ChartFont& font, const std::vector<std::string>& texts) const {
    double widest = 0;
    for (const std::string& text : texts) widest = std::max(widest, Width(font, text));
    return widest;
}

std::vector<std::string> ChartCanvas::Wrapped(const ChartFont& font, std::string_view text,
                                              double width) const {
    std::vector<std::string> lines;
    for (const std::string& word : Split(text, ' ')) {
        // A word joins the last line as long as both fit together; the first word, or one that
        // doesn't fit, opens a new line whatever its own width.
        const std::string longer = lines.empty() ? word : lines.back() + ' ' + word;
        if (!lines.empty() && Width(font, longer) <= width) {
            lines.back() = longer;
        } else {
            lines.push_back(word);
        }
    }
    return lines;
}

std::string ChartCanvas::Shortened(const ChartFont& font, const std::string& text,
                                   double width) const {
    if (Width(font, text) <= width) return text;
    std::string shorter = text;
    while (!shorter.empty() && Width(font, shorter + "...") > width) shorter.pop_back();
    // Blanks at the cut are dropped, so no gap stands before the dots. If not even the dots fit,
    // they are returned alone and are wider than asked.
    return std::string(TrimRight(shorter)) + "...";
}

ChartRect ChartCanvas::Bounds(const ChartLabel& label) const {
    const double width = Width(label.Font, label.Text);
    const double height = LineHeight(label.Font);
    // The part of the text that lies before the spot. A centred text 40 wide and 12 high at (100,
    // 50) gets the box from (80, 44). Running upwards it starts at the bottom, so with FromSpot
    // the box reaches from 10 to 50 in height and is 12 wide.
    const double before = label.Stands == ChartLabel::Side::FromSpot  ? 0
                          : label.Stands == ChartLabel::Side::Centred ? width / 2
                                                                      : width;
    if (label.Upwards) {
        return {label.At.X - height / 2, label.At.Y - width + before, height, width};
    }
    return {label.At.X - before, label.At.Y - height / 2, width, height};
}

// Places the text without a check and doesn't enter it in taken_. Change the returned label before
// adding another, as the growing list may move it.
ChartLabel& ChartCanvas::Text(ChartPart part, const std::string& text, const ChartFont& font,
                              ChartSpot at, ChartLabel::Side side) {
    drawing_.Labels.push_back({.Part = part, .Text = text, .Font = font, .At = at, .Stands = side});
    return drawing_.Labels.back();
}

bool ChartCanvas::IsFree(const ChartRect& place) const {
    return std::none_of(taken_.begin(), taken_.end(),
                        [&](const ChartRect& other) { return place.Meets(other); });
}

bool ChartCanvas::TextIfFree(ChartLabel label) {
    if (label.Text.empty()) return false;
    const ChartRect place = Bounds(label);
    // Numbers that touch would read as one.
    const double before = label.Upwards ? 0 : 2;
    const double above = label.Upwards ? 2 : 0;
    // The margin lies only at the two ends of the text, along its direction. It is asked for but
    // not stored in taken_, so two neighbours keep 2 apart and not 4.
    if (!IsFree({place.X - before, place.Y - above, place.Width + 2 * before,
                 place.Height + 2 * above})) {
        return false;
    }
    taken_.push_back(place);
    drawing_.Labels.push_back(std::move(label));
    return true;
}

// Finish with the returned shape before adding the next, as the growing list may move it. Without
// a value the shape carries -1 for series and row.
ChartShape& ChartCanvas::Shape(ChartPart part, std::vector<ChartSpot> outline, ValueRef value) {
    ChartShape& shape = drawing_.Shapes.emplace_back();
    shape.Part = part;
    shape.Series = value.Series;
    shape.Row = value.Row;
    shape.Outline = std::move(outline);
    return shape;
}

ChartShape& ChartCanvas::Line(ChartPart part, std::vector<ChartSpot> path, const ChartPen& pen,
                              ValueRef value) {
    ChartShape& line = Shape(part, std::move(path), value);
    line.Closed = false;
    line.Edge = pen;
    return line;
}

// A point's own colour comes before that of its series.
ChartColor ChartCanvas::ColorOf(ValueRef value) const {
    const ChartSeries& series = Series(value.Series);
    const auto point = series.Points.find(value.Row);
    return point != series.Points.end() ? point->second.Color.value_or(series.Color) : series.Color;
}

ChartColor ChartCanvas::LineColorOf(ValueRef value) const {
    const ChartColor color = ColorOf(value);
    if (IsSolid(Source.Type)) return color;
    // Lines are seen against the plot, or against the whole graph where the plot has no fill. Only
    // a solid ground has one colour to set the line off from; on others the colour stays as it is.
    const ChartFill& ground =
        Source.Plot.Fill.Is == ChartFill::Kind::None ? Source.Graph.Fill : Source.Plot.Fill;
    return ground.Is == ChartFill::Kind::Solid ? LineColorOn(ground.First, color) : color;
}

ChartFill ChartCanvas::FillOf(ValueRef value) const {
    const ChartSeries& series = Series(value.Series);
    // A fill given to the series wins even over the colour of a single point.
    return series.Fill ? *series.Fill : ChartFill::Solid(ColorOf(value));
}

ChartPen ChartCanvas::EdgeOf(ValueRef value) const {
    const ChartSeries& series = Series(value.Series);
    if (series.Edge) return *series.Edge;
    return {.Width = 0.5, .Color = Shaded(ColorOf(value), 0.6)};
}

ChartPen ChartCanvas::LinePenOf(int series) const {
    const ChartSeries& look = Series(series);
    // The row stays at -1, which stands for no point, so the line takes the colour of its series.
    return {look.LineStyle, look.LineWidth, LineColorOf({series}), look.RoundLine};
}

// Lines across the values help to read them; names need lines only where they lie around a middle
// or measure something themselves.
ChartPen ChartCanvas::GridPenOf(Chart::AxisName axis) const {
    const bool usual =
        axis == Chart::Y ||
        (axis == Chart::X && (Source.Type == ChartType::Polar || Source.Type == ChartType::Radar ||
                              Source.Type == ChartType::XY || Source.Type == ChartType::Bubble));
    return Source.Axes[axis].Grid.value_or(usual ? ChartPen{.Width = 0.5, .Color = 0xD3D9E0}
                                                 : NoChartPen);
}

ChartShape& ChartCanvas::ValueShape(std::vector<ChartSpot> outline, ValueRef value) {
    ChartShape& shape = Shape(ChartPart::Value, std::move(outline), value);
    shape.Fill = FillOf(value);
    shape.Edge = EdgeOf(value);
    return shape;
}

void ChartCanvas::Mark(ValueRef value, ChartSpot at, double size) {
    const ChartSeries& series = Series(value.Series);
    // A mark left to the palette is replaced by the series' own number. If the result is negative
    // or beyond the table, no mark is drawn.
    const int number = series.Mark == ChartSeries::PaletteMark ? series.OwnMark : series.Mark;
    if (number < 0 || static_cast<std::size_t>(number) >= Looks.Marks.size()) return;
    const ChartLooks::Mark& mark = Looks.Marks[static_cast<std::size_t>(number)];
    const ChartPen pen = series.MarkPen.value_or(
        ChartPen{.Width = 1.25, .Color = LineColorOf(value), .Round = true});
    if (mark.Is == ChartLooks::Mark::Kind::Picture) {
        // A picture covers a square of four times the size: 14 by 14 at the default of 3.5.
        const double half = size * 2;
        ChartShape& shape =
            Shape(ChartPart::Mark, Corners({at.X - half, at.Y - half, 2 * half, 2 * half}), value);
        shape.Fill = {.Is = ChartFill::Kind::Picture,
                      .Picture = "Graphs/Images/" + mark.Picture + ".svg",
                      .Display = PictureDisplay::CentredInProportion};
        return;
    }
    for (const std::vector<ChartSpot>& stroke : mark.Strokes) {
        std::vector<ChartSpot> outline;
        for (const ChartSpot& corner : stroke) {
            // Strokes are stored in units of the size around the spot: a corner (-1, 1) at (100,
            // 50) with size 3.5 lands on (96.5, 53.5).
            outline.push_back({at.X + corner.X * size, at.Y + corner.Y * size});
        }
        ChartShape& shape = Line(ChartPart::Mark, std::move(outline), pen, value);
        // Line has just opened the outline, so marks other than mere lines are closed again. Open
        // marks get a white fill instead of none, which also lets Contains find them.
        shape.Closed = mark.Is != ChartLooks::Mark::Kind::Lines;
        if (mark.Is == ChartLooks::Mark::Kind::Full) shape.Fill = ChartFill::Solid(pen.Color);
        if (mark.Is == ChartLooks::Mark::Kind::Open) shape.Fill = ChartFill::Solid(0xFFFFFF);
    }
}

void ChartCanvas::Area(const ChartArea& area, const ChartRect& place) {
    if (place.Width <= 0 || place.Height <= 0) return;
    if (area.Shadow > 0 && area.Frame > 0) {
        const double by = area.Shadow;
        // An L-shaped strip along the right and the lower side, moved by the depth of the shadow.
        // It is added ahead of the fill and the frame.
        Shape(ChartPart::Ground, {{place.Right(), place.Y + by},
                                  {place.Right() + by, place.Y + by},
                                  {place.Right() + by, place.Bottom() + by},
                                  {place.X + by, place.Bottom() + by},
                                  {place.X + by, place.Bottom()},
                                  {place.Right(), place.Bottom()}})
            .Fill = ChartFill::Solid(kShadow);
    }
    if (area.Fill.Is != ChartFill::Kind::None) {
        Shape(ChartPart::Ground, Corners(place)).Fill = area.Fill;
    }
    if (FrameWidth(area) <= 0) return;
    double inside = 0;
    bool line = true;
    // The widths alternate between line and gap, from the outside inwards. A pen is centred on its
    // outline, so each rectangle shrinks by half the width more. With 2, 1, 1 the lines lie 1 and
    // 3.5 inside, and the frame reaches 4 inwards.
    for (const double width : Looks.Frames[static_cast<std::size_t>(area.Frame)]) {
        if (line) {
            Shape(ChartPart::Ground, Corners(Shrunk(place, inside + width / 2))).Edge = {
                .Width = width, .Color = area.FrameColor};
        }
        inside += width;
        line = !line;
    }
}

double ChartCanvas::FrameWidth(const ChartArea& area) const {
    const auto frame = static_cast<std::size_t>(std::max(area.Frame, 0));
    if (frame >= Looks.Frames.size()) return 0;
    return std::accumulate(Looks.Frames[frame].begin(), Looks.Frames[frame].end(), 0.0);
}

std::string ChartCanvas::LabelText(ValueRef value, double amount) const {
    const std::vector<std::string>& texts = Series(value.Series).Texts;
    const auto row = static_cast<std::size_t>(value.Row);
    // A row of -1 becomes a huge index and so falls back to the number. An empty text from the
    // data is kept, and PointLabels then writes no value.
    return row < texts.size() ? texts[row] : ChartNumber(amount);
}

void ChartCanvas::PointLabels(ValueRef value, const PointPlaces& places,
                              const std::string& valueText) {
    const ChartSeries& series = Series(value.Series);
    const auto point = series.Points.find(value.Row);
    // The caption goes first and claims its place, so the value has to find room beside it. It is
    // written even where the series shows no values.
    if (point != series.Points.end() && !point->second.Caption.empty()) {
        LabelAt(point->second.CaptionPlace, value, places, point->second.Caption, series.LabelFont);
    }
    if (series.Labels == LabelPlace::None || valueText.empty()) return;
    LabelAt(series.Labels, value, places, valueText, series.LabelFont);
}

void ChartCanvas::LabelAt(LabelPlace place, ValueRef value, const PointPlaces& places,
                          const std::string& text, const ChartFont& font) {
    const double mark = Series(value.Series).ShowMarks ? 3 : 0;
    // Half a line, a gap of 2 and room for a mark: with a font size of 10 the text's middle lies 8
    // from the point, or 11 where marks are shown.
    const double away = LineHeight(font) / 2 + 2 + mark;
    const ChartSpot top = places.Top;
    const ChartSpot above{top.X, top.Y - away};
    const ChartSpot below{top.X, top.Y + away};
    ChartLabel label{.Part = ChartPart::Label,
                     .Series = value.Series,
                     .Row = value.Row,
                     .Text = text,
                     .Font = font,
                     .At = above};
    struct Try {
        ChartSpot At;
        ChartLabel::Side Stands = ChartLabel::Side::Centred;
    };
    // Places are tried in this order until one is free. The cases below replace the list, so the
    // later ones win over the earlier.
    std::vector<Try> tries{{above}, {below}};
    using Run = PointPlaces::Run;
    const auto left = ChartLabel::Side::ToSpot;
    const auto right = ChartLabel::Side::FromSpot;
    // A rising line leaves room at the upper left and the lower right, a falling one at the other
    // two corners. ToSpot puts the text left of the point, FromSpot right of it.
    if (places.Line == Run::Rise) tries = {{above, left}, {below, right}};
    if (places.Line == Run::Fall) tries = {{above, right}, {below, left}};
    // At a peak the line runs down on both sides, so a wish for a label below doesn't change the
    // order there. In a valley, below comes first even unasked.
    const bool asked = place == LabelPlace::Below && places.Line != Run::Peak;
    if (asked || places.Line == Run::Valley) std::swap(tries[0], tries[1]);
    if (places.Standing) {
        label.Upwards = true;
        // A standing text starts 3 above the point and runs away from it; in a valley it ends 3
        // below. There is no second place to try.
        tries = {{{top.X, top.Y - 3}, right}};
        if (places.Line == Run::Valley) tries = {{{top.X, top.Y + 3}, left}};
    }
    if (place == LabelPlace::Centre) tries = {{places.Middle}, {above}};
    if (place == LabelPlace::Base) tries = {{places.Foot}};
    if (places.Level && place != LabelPlace::Centre) {
        // Within a level bar where it is long enough, or else beside it.
        tries = {{{top.X + 4, top.Y}, right}};
        if (top.X < places.Foot.X) tries = {{{top.X - 4, top.Y}, left}};
        if (place == LabelPlace::Base) tries.push_back({{places.Foot.X - 4, top.Y}, left});
        // The 8 are a gap of 4 at either end. With the foot at 50 and the top at 110, a text of 40
        // fits and starts at 54. One of 60 doesn't, so it is tried at 114 to the right of the bar,
        // then ending at 46 to the left of the foot.
        if (place == LabelPlace::Base && Width(font, text) + 8 < top.X - places.Foot.X) {
            tries = {{{places.Foot.X + 4, top.Y}, right}};
        }
    }
    for (const Try& attempt : tries) {
        label.At = attempt.At;
        label.Stands = attempt.Stands;
        ChartRect box = Bounds(label);
        // A label that sticks out on the left is pushed in by just that much: a box at 34 in a
        // room from 40 moves by 6. The box is measured again, as the checks below rely on it.
        if (labelRoom_ && !places.Level && box.X < labelRoom_->X) {  // the first value's
            label.At.X += labelRoom_->X - box.X;
            box = Bounds(label);
        }
        if (labelRoom_ && places.Level) {  // the thin bars at both ends
            // One term pushes the label down from the upper edge, the other up from the lower
            // edge; inside the room both are 0.
            label.At.Y += std::max(labelRoom_->Y - box.Y, 0.0) -
                          std::max(box.Bottom() - labelRoom_->Bottom(), 0.0);
            box = Bounds(label);
        }
        // A place outside the room or over another label is passed over. If none is left, the
        // label is dropped without notice.
        if (labelRoom_ && !labelRoom_->Holds(box)) continue;
        if (!TextIfFree(label)) continue;
        // The box is added only once the label stands, so a label that was left out leaves no
        // empty box behind.
        if (const std::optional<ChartColor>& fill = Series(value.Series).LabelBox) {
            Shape(ChartPart::Label, Corners({box.X - 2, box.Y, box.Width + 4, box.Height}), value)
                .Fill = ChartFill::Solid(*fill);
        }
        return;
    }
}

}  // namespace zintra
