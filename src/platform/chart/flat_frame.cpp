/*
 * Divides the room of a flat chart between the plot and the titles, names and value labels around
 * it, then draws those and the grid. The constructor settles the direction of the chart and lays
 * it out at once, so the plot and the scales are ready before anything is drawn or placed. Layout
 * is the delicate part: scales depend on the plot's size, and the size depends on how wide the
 * scales' labels are. Rows and values are first turned into shares from 0 to 1, and one method
 * turns shares into points for both directions.
 */
#include "platform/chart/flat_frame.h"

#include <algorithm>
#include <cmath>

#include "platform/chart/plots.h"

namespace zintra {
namespace {

// The layout reserves this distance and the drawing methods use it again, so both have to read it
// from here.
constexpr double kToLabel = 5;  // points between an axis and its labels

}  // namespace

// The number of rows is at least 1, so that an empty chart can still be divided by it.
FlatFrame::FlatFrame(ChartCanvas& canvas, const ChartRect& room,
                     const std::vector<PlottedSeries>& all)
    : canvas_(canvas),
      chart_(canvas.Source),
      all_(all),
      room_(room),
      plot_(room),
      rows_(std::max<std::size_t>(chart_.Data.Values.size(), 1)),
      gantt_(chart_.Type == ChartType::Gantt2D),
      level_(gantt_ || chart_.Type == ChartType::HorizontalBar2D) {
    const auto has = [&](SeriesFigure figure) {
        return std::any_of(all.begin(), all.end(),
                           [&](const PlottedSeries& series) { return series.Figure == figure; });
    };
    // These figures take up width around the middle of their row. If the first row lay on the
    // plot's edge, half of it would be cut off.
    const bool needsSlots = has(SeriesFigure::Bar) || has(SeriesFigure::HighLow) ||
                            has(SeriesFigure::FilledStep) || has(SeriesFigure::StepLine);
    // With a single row RowShare would divide by 0 here, hence more than one. This has to be
    // settled before LayOut, which reads it.
    fromEdges_ = rows_ > 1 && has(SeriesFigure::Area) && !needsSlots;
    LayOut();
}

bool FlatFrame::HasSecond() const {
    return std::any_of(all_.begin(), all_.end(),
                       [](const auto& series) { return series.OnSecondAxis; });
}

// Reads the plot's present size, so during layout the answer can differ from the one that drawing
// gets later.
FlatFrame::ValueTexts FlatFrame::TextsOf(const PlottedSeries& series) const {
    const ChartSeries& look = canvas_.Series(series.Number);
    if (look.Labels == LabelPlace::None) return {};
    double widest = 0;
    for (std::size_t row = 0; row < series.Spans.size(); ++row) {
        widest = std::max(widest, canvas_.Width(look.LabelFont, LabelOf(series, row)));
    }
    const double line = ChartCanvas::LineHeight(look.LabelFont);
    // Level texts extend along the value axis, so their width is what they need there, and their
    // line height decides how many rows can have one.
    if (level_) {
        const int step = NameStep(line, plot_.Height / static_cast<double>(rows_));
        return {.Shown = true, .Step = step, .Height = widest + 6};
    }
    const double slot = plot_.Width / static_cast<double>(rows_);
    // Neighbours on a line seldom stand at one height, and find room where names wouldn't.
    const bool all = series.Figure == SeriesFigure::Line && widest <= 1.4 * slot;
    ValueTexts texts{
        .Shown = true, .Step = all ? 1 : NameStep(widest + 4, slot), .Height = line + 2};
    // A bar series finds at least its own lane, and for other figures the test below ends before
    // it divides by the lanes.
    const auto lanes = static_cast<double>(LanesAbreast(SeriesFigure::Bar).size());
    if (series.Figure != SeriesFigure::Bar || widest <= 1.2 * slot / lanes) return texts;
    // Upright ones leave little of a low plot to the bars.
    const double together = lanes * line;  // those of a year stand side by side
    // Upright texts are given up if they are wider together than the plot or take more than 30
    // percent of its height: 32 + 5 points are too much for a plot of 100. Level ones are then
    // shown for a single lane only.
    if (together > plot_.Width || widest + 5 > 0.3 * plot_.Height) {
        texts.Shown = lanes < 2;
        return texts;
    }
    // Three lanes of 12 points in a slot of 30 need 36, so 3 points are added and the step is
    // found for 39.
    const double inwards = std::max(together - slot, 0.0) / 2;  // a move that both ends may need
    return {.Shown = true,
            .Upwards = true,
            .Step = NameStep(together + inwards, slot),
            .Height = widest + 5};
}

// Values above the highest bar and below the lowest one need a part of the axis.
void FlatFrame::LeaveRoomForTexts(ValueLimits& limits, bool second, double length,
                                  bool fromZero) const {
    double height = 0;
    for (const PlottedSeries& series : all_) {
        const ValueTexts texts = TextsOf(series);
        if (series.OnSecondAxis == second && texts.Shown) height = std::max(height, texts.Height);
    }
    const double lowest = fromZero ? std::fmin(limits.Lowest, 0) : limits.Lowest;
    const double highest = fromZero ? std::fmax(limits.Highest, 0) : limits.Highest;
    // Solved so that the texts still fit after the axis has grown at both ends. Values from 0 to
    // 100 on 200 points with texts of 20 give 100 * 20 / 160 = 12.5; on the new range of 125 that
    // is 20 points again. The lower bound of 1 keeps the divisor positive where texts would fill
    // the axis.
    const double room = (highest - lowest) * height / std::fmax(length - 2 * height, 1);
    // An axis from zero grows only on a side that has values. Otherwise a chart of positive values
    // would get a stretch below zero just for texts.
    if (!fromZero || limits.Highest > 0) limits.Include(limits.Highest + room);
    if (!fromZero || limits.Lowest < 0) limits.Include(limits.Lowest - room);
}

// Takes the values of the series on one axis and the axis's length in points. The length matters
// twice: for the room that texts need and for the number of divisions.
ValueScale FlatFrame::ScaleOf(bool second, double length) const {
    ValueLimits limits;
    bool needsZero = false;
    for (const PlottedSeries& series : all_) {
        if (series.OnSecondAxis != second) continue;
        // Figures that fill the space down to their start would mislead without a zero. Prices and
        // lines don't need one.
        needsZero |= series.Figure != SeriesFigure::HighLow &&
                     series.Figure != SeriesFigure::Line && series.Figure != SeriesFigure::StepLine;
        for (const ValueSpan& span : series.Spans) {
            // The start of a span counts only where it is a value of its own: the lowest price,
            // the first date or the top of what lies below in a stack.
            if (series.Figure == SeriesFigure::HighLow || gantt_ || series.Stacked) {
                limits.Include(span.From);
            }
            limits.Include(span.To);
        }
    }
    const bool prices = std::any_of(all_.begin(), all_.end(), [&](const auto& series) {
        return series.Figure == SeriesFigure::HighLow && series.OnSecondAxis == second;
    });
    const ChartAxis& axis = Axis(second ? Chart::Y2 : Chart::Y);
    // Lines alone still begin at zero. They give it up only where they share the axis with prices,
    // and a bar or an area on that axis brings it back.
    const bool fromZero = !gantt_ && (needsZero || !prices);
    if (!gantt_ && axis.Kind == ChartAxis::Scale::Linear) {
        LeaveRoomForTexts(limits, second, length, fromZero);
    }
    // Level charts have their value labels side by side, so a sample text's width counts; upright
    // ones have them above each other. Labels 12 points high take 22.8, so an axis of 200 points
    // gets at most 8 divisions.
    const double label = level_ ? canvas_.Width(axis.Font, gantt_ ? "00/00" : "000,000") * 1.4
                                : ChartCanvas::LineHeight(axis.Font) * 1.9;
    return ValueScale(axis, {.Lowest = limits.Lowest,
                             .Highest = limits.Highest,
                             .FromZero = fromZero,
                             .Dates = gantt_,
                             .MostDivisions = std::clamp(static_cast<int>(length / label), 1, 10)});
}

double FlatFrame::WidestLabel(const ValueScale& scale, const ChartFont& font) const {
    double widest = 0;
    for (const double tick : scale.Ticks()) {
        widest = std::max(widest, canvas_.Width(font, scale.Label(tick)));
    }
    return widest;
}

// The 14 points cover what DrawEndNames adds to the text: a distance of 4 from the plot and 8 for
// the box, with 2 to spare.
double FlatFrame::EndNamesWidth() const {
    double widest = 0;
    for (const PlottedSeries& series : all_) {
        const std::optional<ChartFont>& font = canvas_.Series(series.Number).NameAtEnd;
        if (font) widest = std::max(widest, canvas_.Width(*font, NameOf(series)) + 14);
    }
    return widest;
}

std::string FlatFrame::NameOf(const PlottedSeries& series) const {
    return NameOfSeries(chart_, series.Columns);
}

// 0 also tells DrawTitles that there is no title to draw.
double FlatFrame::TitleHeight(Chart::AxisName axis) const {
    return Axis(axis).Visible && !Axis(axis).Title.empty()
               ? ChartCanvas::LineHeight(Axis(axis).Font) + 2
               : 0;
}

void FlatFrame::LayOut() {
    plot_ = room_;
    level_ ? LayOutLevel() : LayOutUpright();
}

// The steps depend on each other: label widths give the plot's width, the width decides how the
// names are set, their height gives the plot's height, and only that gives the final scales.
void FlatFrame::LayOutUpright() {
    const ChartAxis& x = Axis(Chart::X);
    const ChartAxis& y = Axis(Chart::Y);
    const double line = ChartCanvas::LineHeight(x.Font);
    // The label of a tick at the very top is centred on it and stands out by half its height.
    plot_.Y += ChartCanvas::LineHeight(y.Font) / 2;
    plot_.Height -= ChartCanvas::LineHeight(y.Font) / 2;
    // The height isn't known before the names are fitted, so label widths are measured on scales
    // for this guess. These scales are thrown away.
    const double guess = plot_.Height - line - TitleHeight(Chart::X);
    double left = TitleHeight(Chart::Y);
    double right = EndNamesWidth();
    if (fromEdges_ && x.Visible && !chart_.Data.Rows.empty()) {  // the last name is centred there
        right = std::max(right, std::min(canvas_.Width(x.Font, chart_.Data.Rows.back()) / 2, 40.0));
    }
    if (y.Visible) left += WidestLabel(ScaleOf(false, guess), y.Font) + kToLabel;
    const bool second = HasSecond();
    // A visible second axis without series repeats the first scale, so its labels need room as
    // well.
    if (second || Axis(Chart::Y2).Visible) {
        right += WidestLabel(ScaleOf(second, guess), Axis(Chart::Y2).Font) + kToLabel +
                 TitleHeight(Chart::Y2);
    }
    plot_.X += left;
    // However narrow the room, 10 points remain, so that widths and slots derived from the plot
    // stay positive before names are fitted.
    plot_.Width = std::max(plot_.Width - left - right, 10.0);
    double below = TitleHeight(Chart::X);
    if (x.Visible) {
        // Between the edges lie one slot fewer than rows. NamesOverhang reads the plot's left and
        // right side, so both must be set by now.
        const double slot =
            plot_.Width / static_cast<double>(fromEdges_ ? rows_ - 1 : rows_) - NamesOverhang();
        names_ = FitRowNames(canvas_, x.Font, chart_.Data.Rows, slot, room_.Height / 4, x.Standing);
        below += names_.Height + kToLabel;
        if (!chart_.Data.Groups.empty()) below += ChartCanvas::LineHeight(GroupFont()) + 2;
    }
    plot_.Height = std::max(plot_.Height - below, 10.0);
    // Built last, because ScaleOf also looks at the plot's size through TextsOf.
    first_ = ScaleOf(false, plot_.Height);
    if (second) second_ = ScaleOf(true, plot_.Height);
}

// How far the names at both ends would leave the picture. They move inwards by that.
double FlatFrame::NamesOverhang() const {
    // Only names centred on the plot's edges can stand out. A first name of 60 points at a plot
    // that begins 20 from the left stands out by 10, plus the margin; the larger of both sides
    // counts, and never less than 0.
    if (!fromEdges_ || chart_.Data.Rows.empty()) return 0;
    const ChartFont& font = Axis(Chart::X).Font;
    const double right = canvas_.Drawing().Width - plot_.Right();
    return std::max({canvas_.Width(font, chart_.Data.Rows.front()) / 2 + NameMargin - plot_.X,
                     canvas_.Width(font, chart_.Data.Rows.back()) / 2 + NameMargin - right, 0.0});
}

// The axes change places here: the X axis has its names and title at the left, the Y axis its
// labels and title below. Names get at most 30 percent of the room.
void FlatFrame::LayOutLevel() {
    const ChartAxis& x = Axis(Chart::X);
    const ChartAxis& y = Axis(Chart::Y);
    const double line = ChartCanvas::LineHeight(x.Font);
    double left = TitleHeight(Chart::X);
    if (x.Visible) {
        nameWidth_ = std::min(canvas_.WidestOf(x.Font, chart_.Data.Rows), room_.Width * 0.3);
        left += nameWidth_ + kToLabel;
    }
    double below = TitleHeight(Chart::Y);
    if (y.Visible) below += ChartCanvas::LineHeight(y.Font) + kToLabel;
    plot_.X += left;
    plot_.Width = std::max(plot_.Width - left - 14, 10.0);  // half a label of the last tick
    plot_.Height = std::max(plot_.Height - below, 10.0);
    nameStep_ = NameStep(line, plot_.Height / static_cast<double>(rows_));
    // Takes at most a quarter of what is left of the width, and has to come before the scale is
    // built on it.
    plot_.Width -= DateRoom();
    first_ = ScaleOf(false, plot_.Width);
}

// Dates beside the last bars of a Gantt chart.
double FlatFrame::DateRoom() const {
    // The width of a long month's name stands for any date. Other charts skip every series and get
    // 0.
    double widest = 0;
    for (const PlottedSeries& series : all_) {
        const ChartSeries& look = canvas_.Series(series.Number);
        if (!gantt_ || look.Labels == LabelPlace::None || look.Labels == LabelPlace::Base) continue;
        widest = std::max(widest, canvas_.Width(look.LabelFont, "September"));
    }
    return std::min(widest, plot_.Width / 4);
}

// Both scales come from the layout. The second exists if any series uses it; the first takes its
// place otherwise.
const ValueScale& FlatFrame::ScaleFor(const PlottedSeries& series) const {
    return series.OnSecondAxis && second_ ? *second_ : *first_;
}
// With five rows, the first and the last lie at 0 and 1 if the plot is filled from edge to edge,
// else at 0.1 and 0.9, the middles of their slots.
double FlatFrame::RowShare(double row) const {
    const auto count = static_cast<double>(rows_);
    return fromEdges_ ? row / (count - 1) : (row + 0.5) / count;
}
// Y grows downwards: level charts have their first row at the top, and upright ones count values
// up from the bottom.
ChartSpot FlatFrame::Place(double rowShare, double valueShare) const {
    if (level_) {
        return {plot_.X + valueShare * plot_.Width, plot_.Y + rowShare * plot_.Height};
    }
    return {plot_.X + rowShare * plot_.Width, plot_.Bottom() - valueShare * plot_.Height};
}
ChartSpot FlatFrame::PlaceOf(const PlottedSeries& series, double row, double value) const {
    return Place(RowShare(row), ScaleFor(series).Share(value));
}
// Where a bar or an area begins: its zero may lie outside the axis.
double FlatFrame::StartShare(const ValueScale& scale, double value) {
    // On an axis from 50 to 100 a bar that starts at 0 begins at 50, the plot's edge, instead of
    // far outside.
    return scale.Share(std::clamp(value, scale.Lowest(), scale.Highest()));
}

// Value lines follow the first scale, also if there is a second. Fine lines come first, so that
// the main ones lie over them.
void FlatFrame::DrawGrid() {
    const auto lines = [&](const std::vector<double>& ticks, const ChartPen& pen) {
        if (pen.Style == 0) return;
        for (const double tick : ticks) {
            const double share = first_->Share(tick);
            canvas_.Line(ChartPart::Grid, {Place(0, share), Place(1, share)}, pen);
        }
    };
    lines(first_->FineTicks(), Axis(Chart::Y).FineGrid);
    lines(first_->Ticks(), canvas_.GridPenOf(Chart::Y));
    // Starting at 0 gives the borders of the slots, at 0.5 their middles. From edge to edge the
    // main lines run through the rows themselves instead.
    const auto across = [&](double first, const ChartPen& pen) {
        for (double row = first; row <= static_cast<double>(rows_) && pen.Style != 0; ++row) {
            const double share = fromEdges_ ? RowShare(row) : row / static_cast<double>(rows_);
            // Four rows from edge to edge have their last line at row 3, share 1; row 4 would lie
            // at 1.33. The small allowance keeps a last line that rounding put just above 1.
            if (share > 1 + 1e-9) break;
            canvas_.Line(ChartPart::Grid, {Place(share, 0), Place(share, 1)}, pen);
        }
    };
    across(0.5, Axis(Chart::X).FineGrid);
    across(0, canvas_.GridPenOf(Chart::X));
}

void FlatFrame::DrawBaseLine() {
    const ChartPen& pen = Axis(Chart::X).Line;
    // Gantt charts have dates along this axis, so their line stands at the plot's beginning. In
    // others it stands at the scale's base, which needn't be an edge.
    const double base = gantt_ ? 0 : first_->Share(first_->Base());
    if (pen.Style != 0) {
        canvas_.Line(ChartPart::Axis, {Place(0, base), Place(1, base)}, pen);
    }
    for (const auto axis : {Chart::Y, Chart::Y2}) {
        const double side = axis == Chart::Y ? 0 : 1;
        const ChartPen& line = Axis(axis).Line;
        if (line.Style == 0 || !Axis(axis).Visible) continue;
        canvas_.Line(ChartPart::Axis, {Place(side, 0), Place(side, 1)}, line);
    }
}

void FlatFrame::DrawAxisLabels() {
    level_ ? DrawLevelNames() : DrawNames();
    DrawValueLabels(*first_, Axis(Chart::Y), false);
    if (second_ || Axis(Chart::Y2).Visible) {
        DrawValueLabels(second_ ? *second_ : *first_, Axis(Chart::Y2), true);
    }
    DrawTitles();
}

void FlatFrame::DrawNames() {
    const ChartAxis& axis = Axis(Chart::X);
    if (!axis.Visible) return;
    const double top = plot_.Bottom() + kToLabel;
    // There may be more names than rows of values; those beyond have no place in the plot.
    for (std::size_t row = 0; row < chart_.Data.Rows.size() && row < rows_; ++row) {
        names_.Draw(canvas_, axis.Font, row, Place(RowShare(static_cast<double>(row)), 0).X, top);
    }
    DrawGroups(top + names_.Height + 2);
}

const ChartFont& FlatFrame::GroupFont() const {
    return chart_.GroupFont ? *chart_.GroupFont : Axis(Chart::X).Font;
}

// A group is as wide as its rows: 4 of 10 rows in a plot of 200 points take 80. The lines between
// groups run from the plot past the names, and the first group has none at its left.
void FlatFrame::DrawGroups(double top) {
    const double bottom = top + ChartCanvas::LineHeight(GroupFont());
    double left = plot_.X;
    for (const ChartGroup& group : chart_.Data.Groups) {
        const double width =
            plot_.Width * static_cast<double>(group.Rows) / static_cast<double>(rows_);
        canvas_.Text(ChartPart::Axis, canvas_.Shortened(GroupFont(), group.Name, width),
                     GroupFont(), {left + width / 2, (top + bottom) / 2});
        if (left > plot_.X) {
            canvas_.Line(ChartPart::Axis, {{left, plot_.Bottom()}, {left, bottom}},
                         Axis(Chart::X).Line);
        }
        left += width;
    }
}

void FlatFrame::DrawLevelNames() {
    const ChartAxis& axis = Axis(Chart::X);
    if (!axis.Visible) return;
    const double line = ChartCanvas::LineHeight(axis.Font);
    const double slot = plot_.Height / static_cast<double>(rows_);
    for (std::size_t row = 0; row < chart_.Data.Rows.size() && row < rows_; ++row) {
        if (row % static_cast<std::size_t>(nameStep_) != 0) continue;
        // A name that would be higher than its slot when wrapped goes back to one line, which is
        // then shortened.
        std::vector<std::string> lines =
            canvas_.Wrapped(axis.Font, chart_.Data.Rows[row], nameWidth_);
        if (static_cast<double>(lines.size()) * line > slot) lines = {chart_.Data.Rows[row]};
        const ChartSpot at = Place(RowShare(static_cast<double>(row)), 0);
        // Centres the lines on the row: with three lines of 12 points the first stands 12 above
        // it.
        double y = at.Y - line * (static_cast<double>(lines.size()) - 1) / 2;
        for (const std::string& text : lines) {
            canvas_
                .Text(ChartPart::Axis, canvas_.Shortened(axis.Font, text, nameWidth_ + 1),
                      axis.Font, {at.X - kToLabel, y}, ChartLabel::Side::ToSpot)
                .Row = static_cast<int>(row);
            y += line;
        }
    }
}

void FlatFrame::DrawValueLabels(const ValueScale& scale, const ChartAxis& axis, bool atRight) {
    // A second axis that has series gets its labels even if it is set to be invisible, since its
    // values couldn't be read from the first.
    if (!axis.Visible && !(atRight && second_)) return;
    double free = -1e9;
    for (const double tick : scale.Ticks()) {
        const std::string text = scale.Label(tick);
        const ChartSpot at = Place(atRight ? 1 : 0, scale.Share(tick));
        if (!level_) {
            canvas_.Text(ChartPart::Axis, text, axis.Font,
                         {at.X + (atRight ? kToLabel : -kToLabel), at.Y},
                         atRight ? ChartLabel::Side::FromSpot : ChartLabel::Side::ToSpot);
            continue;
        }
        if (atRight) return;  // a level chart has one value axis
        const double half = canvas_.Width(axis.Font, text) / 2;
        // If the last label ended at 100, the next may begin at 104. One centred at 110 and 20
        // wide would begin at 100 and is left out.
        if (at.X - half < free) continue;
        free = at.X + half + 4;
        canvas_.Text(ChartPart::Axis, text, axis.Font,
                     {at.X, plot_.Bottom() + kToLabel + ChartCanvas::LineHeight(axis.Font) / 2});
    }
}

// Titles stand at the outer edges of the room, in the strips that TitleHeight reserved, but are
// centred on the plot.
void FlatFrame::DrawTitles() {
    const auto below = [&](Chart::AxisName name) {
        if (TitleHeight(name) == 0) return;
        const ChartFont& font = Axis(name).Font;
        canvas_.Text(ChartPart::Axis, canvas_.Shortened(font, Axis(name).Title, plot_.Width), font,
                     {plot_.Middle().X, room_.Bottom() - ChartCanvas::LineHeight(font) / 2});
    };
    const auto beside = [&](Chart::AxisName name, double x) {
        if (TitleHeight(name) == 0) return;
        const ChartFont& font = Axis(name).Font;
        canvas_
            .Text(ChartPart::Axis, canvas_.Shortened(font, Axis(name).Title, plot_.Height), font,
                  {x, plot_.Middle().Y})
            .Upwards = true;
    };
    const double half = ChartCanvas::LineHeight(Axis(Chart::Y).Font) / 2;
    below(level_ ? Chart::Y : Chart::X);
    beside(level_ ? Chart::X : Chart::Y, room_.X + half);
    if (!level_) beside(Chart::Y2, room_.Right() - half);
}

// Compares only with the lane before, so series of one lane must follow each other: lanes 0, 0, 1
// give two entries, but 0, 1, 0 would give three.
std::vector<int> FlatFrame::LanesAbreast(SeriesFigure figure) const {
    std::vector<int> lanes;
    for (const PlottedSeries& series : all_) {
        if (series.Figure != figure) continue;
        if (lanes.empty() || lanes.back() != series.Lane) lanes.push_back(series.Lane);
    }
    return lanes;
}

// Writes the number found in the data, not the end of the span. Gantt charts write the date on
// which the bar starts instead.
std::string FlatFrame::LabelOf(const PlottedSeries& series, std::size_t row) const {
    const ValueRef value{series.Number, static_cast<int>(row)};
    if (!gantt_) {
        return canvas_.LabelText(value, chart_.Data.At(row, series.Columns.First));
    }
    const std::string& format = canvas_.Series(series.Number).LabelDateFormat;
    // A bare axis that carries nothing but the date format; the format of the series goes before
    // that of the axis.
    ChartAxis axis;
    axis.DateFormat = format.empty() ? Axis(Chart::Y).DateFormat : format;
    return ValueScale(axis, {.Dates = true}).Label(series.Spans[row].From);
}

}  // namespace zintra
