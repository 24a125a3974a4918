/*
 * Lays a chart out by letting its parts take their share of one shrinking rectangle, the room.
 * `DrawChart` draws the ground, then title, footnote and legend in this order, so that earlier
 * parts stand further out, and the plot gets what is left. They all draw through one
 * `ChartCanvas`, which is given the drawing that is returned. A title drawn as a strip is the
 * exception: its height is reserved last, and `DrawPlotGround` draws it together with the ground
 * of the plot.
 */
#include "platform/chart/chart_drawing.h"

#include <algorithm>
#include <cmath>

#include "platform/chart/canvas.h"
#include "platform/chart/plots.h"
#include "platform/chart/readable.h"
#include "platform/chart/value_scale.h"
#include "platform/text.h"

namespace zintra {
namespace {

constexpr double kMargin = 8;  // points around the whole and between its parts
constexpr double kSwatch = 14;
constexpr double kLongSwatch = 30;  // where dashes tell lines apart

bool AtTop(ChartPlace place) {
    return place == ChartPlace::TopLeft || place == ChartPlace::Top ||
           place == ChartPlace::TopRight;
}
bool AtLeft(ChartPlace place) {
    return place == ChartPlace::TopLeft || place == ChartPlace::Left ||
           place == ChartPlace::BottomLeft;
}
bool AtRight(ChartPlace place) {
    return place == ChartPlace::TopRight || place == ChartPlace::Right ||
           place == ChartPlace::BottomRight;
}

// The part of the length that is free beside something so long: all of it before or behind.
double Beside(double length, double taken, bool atStart, bool atEnd) {
    // With a length of 100 and 30 taken this is 0 at the start, 70 at the end and 35 in the
    // middle.
    return atStart ? 0 : atEnd ? length - taken : (length - taken) / 2;
}

// The lower edge stays where it is, so both fields have to change together.
void TakeFromTop(ChartRect& room, double height) {
    room.Y += height;
    room.Height -= height;
}

// Titles and footnotes: lines in a box at the upper or the lower edge.
void PlaceText(ChartCanvas& canvas, const ChartText& text, ChartRect& room) {
    // A strip takes no room here; `DrawChart` sets its height aside once the legend has its place.
    if (!text.Visible || text.AsStrip || Trim(text.Text).empty()) return;
    std::vector<std::string> lines;
    // Without the carriage returns a Windows line end counts as a single break. Empty lines
    // between others go through the wrapping as well.
    for (const std::string& line : Split(Replace(text.Text, "\r", ""), '\n')) {
        const auto wrapped = canvas.Wrapped(text.Font, line, room.Width - 2 * kMargin);
        lines.insert(lines.end(), wrapped.begin(), wrapped.end());
    }
    const bool boxed = text.Area.Fill.Is != ChartFill::Kind::None || text.Area.Frame > 0;
    // Only a box that can be seen needs padding. It counts twice at the sides: with a frame 1
    // point wide it is 5, so two lines of 12 points make a box 34 high and 20 wider than the
    // longest line.
    const double padding = boxed ? 4 + canvas.FrameWidth(text.Area) : 0;
    const double line = ChartCanvas::LineHeight(text.Font);
    const double height = line * static_cast<double>(lines.size()) + 2 * padding;
    const double width = std::min(canvas.WidestOf(text.Font, lines) + 4 * padding, room.Width);
    // Whatever isn't at the top goes to the lower edge, `Left` and `Right` included.
    const ChartRect box{room.X + Beside(room.Width, width, AtLeft(text.Place), AtRight(text.Place)),
                        AtTop(text.Place) ? room.Y : room.Bottom() - height, width, height};
    canvas.Area(text.Area, box);
    using Side = ChartLabel::Side;
    const Side side = AtLeft(text.Place)    ? Side::FromSpot
                      : AtRight(text.Place) ? Side::ToSpot
                                            : Side::Centred;
    const double x = side == Side::FromSpot ? box.X + 2 * padding
                     : side == Side::ToSpot ? box.Right() - 2 * padding
                                            : box.Middle().X;
    // A blank text still has its box and takes its room, so the rest of the chart stays where it
    // would be with the text.
    for (std::size_t i = 0; i < lines.size() && !text.Blank; ++i) {
        const double y = box.Y + padding + line * (static_cast<double>(i) + 0.5);
        canvas.Text(ChartPart::Title, lines[i], text.Font, {x, y}, side);
    }
    // At the top the room moves down and shrinks; at the bottom shrinking is enough. The shadow
    // lies outside the box and has to be added in both cases.
    if (AtTop(text.Place)) TakeFromTop(room, height + text.Area.Shadow + kMargin);
    if (!AtTop(text.Place)) room.Height -= height + text.Area.Shadow + kMargin / 2;
}

// `Series` is -1 for a colour band of a surface, and only then does `Band` count. Otherwise it is
// the number of the series.
struct LegendEntry {
    std::string Name;
    int Series = -1;
    ChartColor Band = 0;
};

std::vector<LegendEntry> LegendEntries(const Chart& chart) {
    std::vector<LegendEntry> entries;
    if (chart.Type == ChartType::Surface || chart.Type == ChartType::Contour) {
        // Surfaces in one colour or in wires have no bands to explain, so their legend stays
        // empty.
        if (chart.Type == ChartType::Surface && chart.Surface.Drawn != ChartSurface::Look::Bands) {
            return entries;
        }
        const std::vector<SurfaceBand> bands = SurfaceBands(chart);
        for (auto band = bands.rbegin(); band != bands.rend(); ++band) {
            entries.push_back(
                {ChartNumber(band->Lowest) + " to " + ChartNumber(band->Highest), -1, band->Color});
        }
        return entries;
    }
    for (const SeriesColumns& columns : ColumnsOfSeries(chart)) {
        // Numbers are given before nameless entries are removed. If the second of three series has
        // no name, 0 and 2 remain, and each swatch still finds its own series. Skipping such
        // series within this loop would shift the numbers.
        const int number = static_cast<int>(entries.size());
        entries.push_back({NameOfSeries(chart, columns), number});
    }
    std::erase_if(entries, [](const LegendEntry& entry) { return Trim(entry.Name).empty(); });
    return entries;
}

// Decides between a line and a box in the legend. The series must be one that `ColumnsOfSeries`
// finds, as `at` throws for others.
bool ShowsAsLine(const Chart& chart, int series) {
    if (chart.Type == ChartType::Bubble || IsPie(chart.Type)) return false;
    switch (DrawingOf(chart, static_cast<std::size_t>(series))) {
        case SeriesType::Line2D:
        case SeriesType::RadarLine:
            return true;
        case SeriesType::Line3D:
            // Flat XY charts have this drawing too and are lines; in a 3D chart it is a solid
            // ribbon with a box as its swatch.
            return !IsSolid(chart.Type);
        case SeriesType::Step2D:
            return !IsSolid(chart.Type) && chart.StackFrom == 0;
        case SeriesType::HighLow:  // a bar between two prices
            // The last series may be left with one column, which has no second price to reach to,
            // so it is shown as a line.
            return ColumnsOfSeries(chart).at(static_cast<std::size_t>(series)).Count < 2;
        case SeriesType::HighLowClose:
        case SeriesType::HighLowCloseRight:
        case SeriesType::OpenHighLowClose:
        case SeriesType::OpenHighLowCloseBars:
            return true;
        default:
            return false;
    }
}

// Days with an opening price have the colour of gains or of losses, not that of the series.
bool ShowsGains(const Chart& chart, int series) {
    constexpr std::size_t kWithOpening = 4;  // columns
    const auto place = static_cast<std::size_t>(series);
    const SeriesType drawing = DrawingOf(chart, place);
    // The drawing alone doesn't settle it: with 7 columns the second series has only 3, and its
    // opening price or another one is missing.
    return (drawing == SeriesType::OpenHighLowClose ||
            drawing == SeriesType::OpenHighLowCloseBars) &&
           ColumnsOfSeries(chart).at(place).Count >= kWithOpening;
}

// A single dashed line is enough to widen the swatches of the whole legend, which keeps the names
// aligned. Bands have no series and are left out by the test for 0.
bool HasDashes(const Chart& chart, const std::vector<LegendEntry>& entries) {
    return std::ranges::any_of(entries, [&](const LegendEntry& entry) {
        const auto series = static_cast<std::size_t>(std::max(entry.Series, 0));
        return entry.Series >= 0 && series < chart.Series.size() &&
               chart.Series[series].LineStyle > 1 && ShowsAsLine(chart, entry.Series);
    });
}

// Boxes are 14 by 8 points and centred on the spot whatever the width; only lines use all of it.
void DrawSwatch(ChartCanvas& canvas, const LegendEntry& entry, ChartSpot middle, double width) {
    const double half = kSwatch / 2;
    if (entry.Series < 0) {
        canvas
            .Shape(ChartPart::Legend, {{middle.X - half, middle.Y - 4},
                                       {middle.X + half, middle.Y - 4},
                                       {middle.X + half, middle.Y + 4},
                                       {middle.X - half, middle.Y + 4}})
            .Fill = ChartFill::Solid(entry.Band);
        return;
    }
    const ValueRef series{entry.Series, -1};
    const ChartSeries& look = canvas.Series(entry.Series);
    if (ShowsGains(canvas.Source, entry.Series)) {
        // Each half is 7 points wide: gains at the left, losses at the right.
        const auto part = [&](double left, ChartColor color) {
            canvas
                .Shape(ChartPart::Legend,
                       {{left, middle.Y - 4},
                        {left + half, middle.Y - 4},
                        {left + half, middle.Y + 4},
                        {left, middle.Y + 4}},
                       series)
                .Fill = ChartFill::Solid(color);
        };
        part(middle.X - half, look.Gain);
        part(middle.X, look.Loss);
        return;
    }
    if (!ShowsAsLine(canvas.Source, entry.Series)) {
        ChartShape& box = canvas.ValueShape({{middle.X - half, middle.Y - 4},
                                             {middle.X + half, middle.Y - 4},
                                             {middle.X + half, middle.Y + 4},
                                             {middle.X - half, middle.Y + 4}},
                                            series);
        // `ValueShape` isn't told a part, so the box is assigned to the legend afterwards.
        box.Part = ChartPart::Legend;
        box.Tile = 8;
        return;
    }
    if (look.ShowLine) {
        ChartPen pen = canvas.LinePenOf(entry.Series);
        // Dashes are as long as the line is thick; at half the size they are seen more than once.
        pen.Width = std::min(pen.Width, 5.0) / (width > kSwatch ? 2 : 1);
        canvas.Line(ChartPart::Legend,
                    {{middle.X - width / 2, middle.Y}, {middle.X + width / 2, middle.Y}}, pen,
                    series);
    }
    // Comes after the line so that the mark lies on top of it. Series without a line can still
    // have marks.
    if (look.ShowMarks) canvas.Mark(series, middle);
}

// Entries in rows or columns of equal height, and the box around them.
class LegendBox {
  public:
    // The whole layout is done here, so the size is known before `Draw` is given a place. The
    // members are initialised in the order of their declaration: `entries_` must stay ahead of
    // `swatch_`, which is worked out from it, and `legend_` ahead of `padding_`.
    LegendBox(ChartCanvas& canvas, const ChartRect& room)
        : canvas_(canvas),
          legend_(canvas.Source.Legend),
          entries_(LegendEntries(canvas.Source)),
          swatch_(HasDashes(canvas.Source, entries_) ? kLongSwatch : kSwatch),
          padding_(4 + canvas.FrameWidth(legend_.Area)) {
        line_ = ChartCanvas::LineHeight(legend_.Font) + 3;
        const bool wide = legend_.Place == ChartPlace::Top || legend_.Place == ChartPlace::Bottom;
        // Legends at the sides and in the corners may take about three tenths of the width. In a
        // room of 400 points that is 120, which leaves 101 for a name beside a short swatch.
        const double limit = wide ? room.Width - 2 * padding_ : room.Width * 0.3;
        for (LegendEntry& entry : entries_) {
            // Has to happen before the entries are placed, since both ways of filling measure the
            // shortened names.
            entry.Name = canvas.Shortened(legend_.Font, entry.Name, limit - swatch_ - 5);
        }
        wide ? FillRows(limit) : FillColumn(room.Height - 2 * padding_);
    }

    double Width() const { return width_ + 2 * padding_; }
    double Height() const { return height_ + 2 * padding_; }
    bool IsEmpty() const { return entries_.empty(); }

    void Draw(const ChartRect& box) {
        canvas_.Area(legend_.Area, box);
        for (std::size_t i = 0; i < entries_.size(); ++i) {
            // Places count from the inside of the padding, and their Y is the middle of an entry,
            // not its top.
            const ChartSpot at{box.X + padding_ + places_[i].X, box.Y + padding_ + places_[i].Y};
            DrawSwatch(canvas_, entries_[i], {at.X + swatch_ / 2, at.Y}, swatch_);
            canvas_.Text(ChartPart::Legend, entries_[i].Name, legend_.Font,
                         {at.X + swatch_ + 5, at.Y}, ChartLabel::Side::FromSpot);
        }
    }

  private:
    double EntryWidth(const LegendEntry& entry) const {
        // The 5 points between swatch and name are also in the constructor and in `Draw`; the
        // three have to agree.
        return swatch_ + 5 + canvas_.Width(legend_.Font, entry.Name);
    }

    // Fills a row until the next entry would pass the limit, then centres the rows. With a limit
    // of 200 and entries of 90, 80 and 70, the first two need 182 with their gap. The third would
    // make it 264 and starts a new row, which is then moved right by (182 - 70) / 2 = 56.
    void FillRows(double limit) {
        std::vector<std::size_t> starts{0};  // of the rows
        std::vector<double> widths{0};
        const double gap = 12;
        for (std::size_t i = 0; i < entries_.size(); ++i) {
            const double width = EntryWidth(entries_[i]);
            // The test for 0 lets an entry that is wider than the limit stay in its fresh row;
            // otherwise an empty row would stand above it.
            if (widths.back() > 0 && widths.back() + gap + width > limit) {
                starts.push_back(i);
                widths.push_back(0);
            }
            const double x = widths.back() > 0 ? widths.back() + gap : 0;
            places_.push_back({x, line_ * (static_cast<double>(starts.size()) - 0.5)});
            widths.back() = x + width;
        }
        width_ = *std::max_element(widths.begin(), widths.end());
        height_ = line_ * static_cast<double>(starts.size());
        // Marks the end of the last row, so that the loop below can treat it like the others.
        starts.push_back(entries_.size());
        for (std::size_t row = 0; row + 1 < starts.size(); ++row) {
            for (std::size_t i = starts[row]; i < starts[row + 1]; ++i) {
                places_[i].X += (width_ - widths[row]) / 2;
            }
        }
    }

    void FillColumn(double limit) {
        const auto count = static_cast<double>(entries_.size());
        // Too many entries move closer together while the font stays as it is: ten lines of 15
        // points in a limit of 100 get 10 points each.
        if (count * line_ > limit) line_ = limit / count;
        for (const LegendEntry& entry : entries_) {
            // The size before adding is the entry's own number, which puts the first one half a
            // line down.
            places_.push_back({0, line_ * (static_cast<double>(places_.size()) + 0.5)});
            width_ = std::max(width_, EntryWidth(entry));
        }
        height_ = line_ * count;
    }

    ChartCanvas& canvas_;
    const ChartLegend& legend_;
    std::vector<LegendEntry> entries_;
    const double swatch_;
    const double padding_;
    std::vector<ChartSpot> places_;  // left end and middle of each entry
    double line_ = 0;
    double width_ = 0;
    double height_ = 0;
};

// Draws the legend and takes its share from the room. Small rooms and legends without entries
// leave the room untouched.
void PlaceLegend(ChartCanvas& canvas, ChartRect& room) {
    const ChartLegend& legend = canvas.Source.Legend;
    if (!legend.Visible || room.Width < 60 || room.Height < 40) return;
    LegendBox entries(canvas, room);
    if (entries.IsEmpty()) return;
    const double width = entries.Width();
    const double height = entries.Height();
    const ChartPlace place = legend.Place;
    const bool upper = AtTop(place);
    // The two lower corners count as well; `Left` and `Right` are neither upper nor lower and end
    // up at half height.
    const bool lower = !upper && place != ChartPlace::Left && place != ChartPlace::Right;
    const ChartRect box{room.X + Beside(room.Width, width, AtLeft(place), AtRight(place)),
                        room.Y + Beside(room.Height, height, upper, lower), width, height};
    entries.Draw(box);
    const double taken = kMargin + legend.Area.Shadow;
    if (place == ChartPlace::Top) TakeFromTop(room, height + taken);
    if (place == ChartPlace::Bottom) room.Height -= height + taken;
    // A legend in a corner takes a column at its side, not a row. With one 90 wide at the left,
    // without a shadow, a room of 400 starts 98 further right and keeps 302.
    if (AtLeft(place)) room.X += width + taken;
    if (AtLeft(place) || AtRight(place)) room.Width -= width + taken;
}

// One finite number is enough. Gaps are NaN and don't count, nor do infinite values.
bool HasValues(const Chart& chart) {
    if (chart.Data.Columns.empty()) return false;
    return std::any_of(chart.Data.Values.begin(), chart.Data.Values.end(), [](const auto& row) {
        return std::any_of(row.begin(), row.end(),
                           [](double value) { return std::isfinite(value); });
    });
}

// Types with a plot of their own are picked out first, as `IsSolid` is also true for 3D pies,
// rings and surfaces and would send them to the wrong plot.
void DrawPlot(ChartCanvas& canvas, const ChartRect& room) {
    switch (canvas.Source.Type) {
        case ChartType::Pie2D:
        case ChartType::Pie3D:
        case ChartType::Doughnut:
            return DrawPiePlot(canvas, room);
        case ChartType::XY:
        case ChartType::Bubble:
            return DrawXYPlot(canvas, room);
        case ChartType::Polar:
        case ChartType::Radar:
            return DrawRoundPlot(canvas, room);
        case ChartType::Surface:
            return DrawSurfacePlot(canvas, room);
        case ChartType::Contour:
            return DrawContourPlot(canvas, room);
        default:
            return IsSolid(canvas.Source.Type) ? DrawSolidPlot(canvas, room)
                                               : DrawFlatPlot(canvas, room);
    }
}

// Where a pie has little room to its sides, and its names say all that the texts beside it do.
bool NamesSlicesBelow(const Chart& chart, double width, double height) {
    constexpr double kNarrow = 0.8;
    if (!IsPie(chart.Type) || width > kNarrow * height) return false;
    bool any = false;
    for (std::size_t i = 0; i < chart.Data.Columns.size() && i < chart.Series.size(); ++i) {
        const ChartSeries& slice = chart.Series[i];
        // Labels in the centre of a slice or none at all take no room at the sides, so they don't
        // matter here.
        if (slice.Labels == LabelPlace::None || slice.Labels == LabelPlace::Centre) continue;
        // The texts must be exactly one, equal to the name. Anything else, such as a share in
        // percent, would be lost if the legend took its place.
        if (slice.Texts != std::vector{chart.Data.Columns[i]}) return false;
        any = true;
    }
    return any;
}

// Used both to reserve the strip and to draw it; two different heights would leave a gap or an
// overlap.
double StripHeight(const ChartText& title) {
    return ChartCanvas::LineHeight(title.Font) + 8;
}

}  // namespace

// The strip lies above the given rectangle, not within it, so the caller's plot must begin where
// the reserved height ends. Its title is shortened to one line instead of being wrapped.
void DrawPlotGround(ChartCanvas& canvas, const ChartRect& plot) {
    canvas.Area(canvas.Source.Plot, plot);
    const ChartText& title = canvas.Source.Title;
    if (!title.Visible || !title.AsStrip) return;
    const double height = StripHeight(title);
    const ChartRect strip{plot.X, plot.Y - height, plot.Width, height};
    canvas.Area(title.Area, strip);
    if (!title.Blank) {
        canvas.Text(ChartPart::Title, canvas.Shortened(title.Font, title.Text, plot.Width),
                    title.Font, strip.Middle());
    }
}

// Returns what is left inside the ground. A plot 300 wide with a shadow of 4 and a frame 1 point
// wide is drawn 296 wide and leaves 284. Without frame and fill there is nothing to keep away
// from, and the plot is returned whole.
ChartRect DrawGroundOfAll(ChartCanvas& canvas, const ChartRect& room) {
    const ChartArea& area = canvas.Source.Plot;
    const double shadow = area.Frame > 0 ? area.Shadow : 0;
    const ChartRect plot{room.X, room.Y, room.Width - shadow, room.Height - shadow};
    DrawPlotGround(canvas, plot);
    if (area.Frame == 0 && area.Fill.Is == ChartFill::Kind::None) return plot;
    const double inside = 5 + canvas.FrameWidth(area);
    // However small the plot, at least 10 points remain, so those who divide by this size don't
    // meet zero or a negative one.
    return {plot.X + inside, plot.Y + inside, std::max(plot.Width - 2 * inside, 10.0),
            std::max(plot.Height - 2 * inside, 10.0)};
}

ChartDrawing DrawChart(const Chart& chart, const ChartLooks& looks, double width, double height,
                       const ChartTextWidth& textWidth) {
    // Works on a copy, so the caller's chart keeps its labels. With all labels set to `None` the
    // test fails the second time, which ends the recursion after one step.
    if (NamesSlicesBelow(chart, width, height)) {
        Chart named = chart;
        named.Legend.Visible = true;
        named.Legend.Place = ChartPlace::Bottom;
        for (ChartSeries& slice : named.Series) slice.Labels = LabelPlace::None;
        return DrawChart(named, looks, width, height, textWidth);
    }
    ChartDrawing drawing{.Width = width, .Height = height};
    ChartCanvas canvas(chart, looks, textWidth, drawing);
    // The shadow falls beyond the ground, so the ground is made smaller to keep both within the
    // given size.
    ChartRect room{0, 0, width - chart.Graph.Shadow, height - chart.Graph.Shadow};
    canvas.Area(chart.Graph, room);
    const double margin = kMargin + (chart.Graph.Frame > 0 ? 4 : 0);
    room = {margin, margin, room.Width - 2 * margin, room.Height - 2 * margin};
    PlaceText(canvas, chart.Title, room);
    PlaceText(canvas, chart.Footnote, room);
    PlaceLegend(canvas, room);
    // Comes after the legend, so that the strip is as wide as the plot and not as the whole chart.
    if (chart.Title.Visible && chart.Title.AsStrip) TakeFromTop(room, StripHeight(chart.Title));
    // Set ahead of the next test, so it is filled in even when the room is too small for a plot.
    drawing.Plot = room;
    if (room.Width < 20 || room.Height < 20) return drawing;
    if (HasValues(chart)) {
        DrawPlot(canvas, room);
    } else {
        canvas.Text(ChartPart::Label, "There are no values to show.", chart.Axes[Chart::X].Font,
                    room.Middle());
    }
    // Has to stay behind all drawing: texts added later would not be seen by it.
    MakeReadable(canvas);
    return drawing;
}

}  // namespace zintra
