// Every format of every chart, drawn from a planner's figures. What stands for an amount is read
// back from the picture, with the numbers beside its axis.
#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <map>
#include <numbers>
#include <set>

#include "graphs/graph_types.h"
#include "graphs/report_chart.h"
#include "platform/chart/canvas.h"
#include "platform/chart/plotted_series.h"
#include "tests/support/program_file.h"
#include "tests/ui/chart_collisions.h"

namespace zintra {
namespace {

// Five rows of four amounts, for five years and four series. The first four rows mix signs and the
// last has amounts above 0 only. The counts of 5 and 4 are written out in several cases below, so
// they have to change together.
const std::vector<std::vector<double>> kAmounts{
    {60, 20, -30, 90}, {52, 25, -22, 40}, {-15, 31, 12, -35}, {44, 38, -8, 17}, {30, 45, 18, 5}};

// Puts amounts into a graph, a row for each year and a column for each series. The rows are called
// "In 2017", "In 2018" and so on, which no number parser accepts, so ReadAxis can't mistake a year
// for an amount. Column names are taken from the first row, so there has to be one, and all rows
// should be equally long.
GraphData Figures(const std::vector<std::vector<double>>& amounts) {
    GraphData data;
    data.Type = "BAR_2D";
    data.Values.Values = amounts;
    for (std::size_t row = 0; row < amounts.size(); ++row) {
        data.Values.Rows.push_back("In " + std::to_string(2017 + row));
    }
    for (std::size_t i = 0; i < amounts.front().size(); ++i) {
        data.Values.Columns.push_back(std::string(1, static_cast<char>('A' + i)));
    }
    return data;
}

// The shipped formats, drawings, looks and settings, with no settings of a planner's own. Making
// one reads the files, so each case makes it once and uses it for all formats.
struct Program {
    ChartFormats Formats{ProgramFile("Graphs/formats.tsv"), ProgramFile("Graphs/drawings.tsv")};
    ChartSettings Settings{"", ProgramFile("QVG50D.INI")};
    ChartLooks Looks = ReadChartLooks(ProgramFile("Graphs/looks.tsv"));

    // Size and text widths are the same for every picture. PlaceOf has to be given the same
    // measure of text, or a label's place wouldn't match the drawing.
    ChartDrawing Draw(const Chart& chart) const {
        return DrawChart(chart, Looks, 760, 475, SameWidthForAll);
    }
};

// Hands over each format's name and chart.
void ForEachFormat(const Program& program, const GraphData& data,
                   const std::function<void(const std::string&, Chart)>& use) {
    for (int type = 0; type < static_cast<int>(GraphTypes().size()); ++type) {
        const GraphType& kind = GraphTypes()[static_cast<std::size_t>(type)];
        // Formats are numbered from 0 without gaps, so the first number that isn't found ends the
        // list.
        for (int format = 0; program.Formats.Find(kind.Formats, format) != nullptr; ++format) {
            const GraphAssignment chosen{"001", "",   StyleOfFormat(type, format),
                                         false, type, format};
            // The chart is made anew for each format and handed over by value, so a case may
            // change it without touching the next.
            use(std::string(kind.Name) + ", " + program.Formats.Find(kind.Formats, format)->Name,
                MakeReportChart(data, &chosen, program.Formats, program.Settings));
        }
    }
}

// True for charts with names along one axis and amounts along the other, which Picture can
// measure. Types not listed here fall to the default and count as measurable unless they are pies,
// so a new type with two axes of amounts has to be added to the list.
bool HasNamesAndValues(const Chart& chart) {
    switch (chart.Type) {
        case ChartType::XY:
        case ChartType::Polar:
        case ChartType::Radar:
        case ChartType::Bubble:
        case ChartType::Gantt2D:
        case ChartType::Gantt3D:
        case ChartType::Surface:
        case ChartType::Contour:
            return false;
        default:
            return !IsPie(chart.Type);
    }
}

// A straight line from places to amounts. With 0 at place 400 and 100 at place 200, PerPoint is
// -0.5 and Start is 200, so place 300 means 50. PerPoint is negative wherever amounts grow as Y
// shrinks, which is why tolerances use its absolute value.
struct Axis {  // its amounts by their places
    double Start = 0;
    double PerPoint = 0;
    double AmountAt(double place) const { return Start + PerPoint * place; }
};

// From the numbers that stand on this side of it. Each has to stand where the others say.
Axis ReadAxis(const Chart& chart, const ChartDrawing& drawing, ChartLabel::Side side,
              const std::function<double(const ChartSpot&)>& placeOf) {
    const ChartAxis::Scale kind = chart.Axes[Chart::Y].Kind;
    std::vector<std::pair<double, double>> numbers;
    for (const ChartLabel& label : drawing.Labels) {
        // The side tells the axes apart: numbers that end at their spot stand left of the plot,
        // those that start there stand right of it, and centred ones stand below.
        if (label.Part != ChartPart::Axis || label.Stands != side) continue;
        std::string text = label.Text;
        // strtod stops at a comma and would read "1,200" as 1.
        std::erase(text, ',');
        char* end = nullptr;
        const double number = std::strtod(text.c_str(), &end);
        const char* const unit = kind == ChartAxis::Scale::Percent ? "%" : "";
        // What follows the number must be exactly the unit, so names drop out, as strtod stops at
        // their first letter. An empty text would pass as 0 on a scale without a unit and is
        // sorted out by itself.
        if (text.empty() || std::string_view(end) != unit) continue;
        // On a logarithmic axis the exponents are evenly spaced, not the amounts, so 1000 is kept
        // as 3. Whoever compares with this axis has to take the logarithm too.
        numbers.emplace_back(placeOf(label.At),
                             kind == ChartAxis::Scale::Logarithmic ? std::log10(number) : number);
    }
    EXPECT_GE(numbers.size(), 2U) << "numbers beside the axis";
    // With fewer than two numbers there is no line to lay, and front() of an empty list would be
    // undefined.
    if (numbers.size() < 2) return {};
    const auto& [place, number] = numbers.front();
    // The line is laid through the first and last number, and the loop below then holds every
    // number against it, to within one point.
    const double perPoint = (numbers.back().second - number) / (numbers.back().first - place);
    const Axis axis{number - perPoint * place, perPoint};
    for (const auto& [at, amount] : numbers) {
        EXPECT_NEAR(axis.AmountAt(at), amount, std::abs(perPoint)) << "beside its line";
    }
    return axis;
}

// Upright axes are measured upwards, level ones to the right.
class Picture {
  public:
    Picture(const Chart& chart, ChartDrawing drawing)
        : chart_(chart),
          drawing_(std::move(drawing)),
          level_(chart.Type == ChartType::HorizontalBar2D ||
                 chart.Type == ChartType::HorizontalBar3D) {
        // The right axis is read only if a series uses it, since other charts have no numbers
        // there and ReadAxis would report that.
        const bool atRight = std::ranges::any_of(chart.Series, &ChartSeries::OnSecondAxis);
        const auto up = [&](const ChartSpot& spot) { return Up(spot); };
        // Level bars have their amounts along the bottom, where numbers are centred under their
        // places.
        const auto side = level_ ? ChartLabel::Side::Centred : ChartLabel::Side::ToSpot;
        first_ = ReadAxis(chart, drawing_, side, up);
        if (atRight) second_ = ReadAxis(chart, drawing_, ChartLabel::Side::FromSpot, up);
    }

    // From the lowest to the highest place that stands for a value; a gap where nothing does.
    ValueSpan Read(int series, int row) const {
        const Axis& axis = OnSecondAxis(series) ? second_ : first_;
        const double name = PlaceOfName(row);
        ValueLimits found;
        ValueLimits along;
        // Shapes come in two kinds. One with a row, such as a bar, belongs to that row and counts
        // with its whole outline. One without a row, such as a line through all years, counts only
        // where it passes the place of the row's name.
        for (const ChartShape& shape : drawing_.Shapes) {
            const bool value = shape.Part == ChartPart::Value || shape.Part == ChartPart::Side;
            if (!value || shape.Series != series) continue;
            if (shape.Row == row) {
                for (const ChartSpot& spot : shape.Outline) {
                    found.Include(axis.AmountAt(Up(spot)));
                    along.Include(Along(spot));
                }
            } else if (shape.Row < 0) {
                for (const double up : Crossings(shape, name)) found.Include(axis.AmountAt(up));
            }
        }
        if (along.Any) {
            // Bars of several series share the room around a name, so each may be off by half the
            // distance between two names. A single column has to stand almost exactly at its name.
            const double most = chart_.Data.Columns.size() > 1 ? Slot() / 2 : Slot() / 10;
            EXPECT_NEAR((along.Lowest + along.Highest) / 2, name, most) << "beside its year";
        }
        // A series with no shape for this row gives an empty span, which differs from a span at 0.
        return found.Any ? ValueSpan{found.Lowest, found.Highest} : ValueSpan{};
    }

    double Precision(int series) const {  // of three points, as thick as lines are
        return std::abs((OnSecondAxis(series) ? second_ : first_).PerPoint) * 3;
    }

  private:
    bool OnSecondAxis(int series) const {  // a single series is measured at the left
        return chart_.Series.size() > 1 &&
               chart_.Series[static_cast<std::size_t>(series)].OnSecondAxis;
    }
    // Up is the direction of the amounts and Along that of the names. Everything else in the class
    // uses these two, so upright and level charts share the same code.
    double Up(const ChartSpot& spot) const { return level_ ? spot.X : spot.Y; }
    double Along(const ChartSpot& spot) const { return level_ ? spot.Y : spot.X; }

    double PlaceOfName(int row) const {
        const auto& name = chart_.Data.Rows[static_cast<std::size_t>(row)];
        // Found by its text alone, so no other label may read the same as a row's name.
        const auto label = std::ranges::find(drawing_.Labels, name, &ChartLabel::Text);
        if (label != drawing_.Labels.end()) return Along(label->At);
        ADD_FAILURE() << name << " is missing";
        // The failure is already noted; 0 lets the remaining checks go on.
        return 0;
    }
    // The distance between two neighbouring names. It needs at least two rows.
    double Slot() const { return std::abs(PlaceOfName(1) - PlaceOfName(0)); }

    // Where an outline passes the place of a name, or a hair beside it at its ends.
    std::vector<double> Crossings(const ChartShape& shape, double name) const {
        std::vector<double> found;
        // At the first and last name an outline may start or end exactly there, and then only one
        // of the two places lies inside it.
        for (const double at : {name - 0.01, name + 0.01}) {
            const std::size_t count = shape.Outline.size();
            // In a closed outline the last corner is joined to the first, so counting starts at 0
            // and a wraps round to the end. An open one has no such edge and starts at 1.
            for (std::size_t i = shape.Closed ? 0 : 1; i < count; ++i) {
                const ChartSpot& a = shape.Outline[(i + count - 1) % count];
                const ChartSpot& b = shape.Outline[i];
                // Passes over edges that don't cross the place. Those that remain have ends with
                // different Along, so the division below can't be by 0.
                if ((Along(a) < at) == (Along(b) < at)) continue;
                // The share of the edge that lies before the place: from 10 to 20, place 15 gives
                // 0.5, and the height is halfway between the two ends.
                const double part = (at - Along(a)) / (Along(b) - Along(a));
                found.push_back(Up(a) + (Up(b) - Up(a)) * part);
            }
        }
        return found;
    }

    // Only a reference, so the chart has to outlive the picture.
    const Chart& chart_;
    const ChartDrawing drawing_;
    // Has to be set before the axes are read, as Up depends on it.
    const bool level_;
    Axis first_;
    Axis second_;
};

// What has to be seen for a row, by the series: from where to where it reaches.
std::vector<ValueSpan> ExpectedSpans(const Chart& chart, const std::vector<double>& row) {
    double total = 0;
    // Shares are taken of the amounts without their signs. The row 60, 20, -30, 90 has a total of
    // 200 and shows as 30, 10, -15 and 45 percent.
    for (const double amount : row) total += std::abs(amount);
    const bool shares = chart.Axes[Chart::Y].Kind == ChartAxis::Scale::Percent;
    std::vector<ValueSpan> spans;
    double above = 0;
    double below = 0;
    for (const SeriesColumns& columns : ColumnsOfSeries(chart)) {
        const double amount = row[columns.First] * (shares ? 100 / total : 1);
        // Each pass adds exactly one span, so their number is also the number of the series in
        // hand.
        const SeriesType drawing = DrawingOf(chart, spans.size());
        const bool bar = drawing == SeriesType::Bar2D || drawing == SeriesType::Bar3D;
        if (chart.StackFrom > 0) {
            // Stacked bars grow away from 0 on both sides: 60, 20, -30, 90 reach from 0 to 60, 60
            // to 80, -30 to 0 and 80 to 170. Other stacked drawings have one running sum, which
            // goes 60, 80, 50, 140.
            double& end = bar && amount < 0 ? below : above;
            spans.push_back({std::min(end, end + amount), std::max(end, end + amount)});
            end += amount;
        } else if (chart.Type == ChartType::HighLow && !bar && drawing != SeriesType::Line2D) {
            // Such a series covers several columns, and its shape reaches from the lowest to the
            // highest of them, not from 0.
            const auto first = row.begin() + static_cast<std::ptrdiff_t>(columns.First);
            const auto [low, high] =
                std::minmax_element(first, first + static_cast<std::ptrdiff_t>(columns.Count));
            spans.push_back({*low, *high});
        } else if (drawing == SeriesType::Line2D || drawing == SeriesType::Line3D ||
                   drawing == SeriesType::Step2D) {
            // A line shows a height and no extent, so both ends are the same.
            spans.push_back({amount, amount});
        } else {
            // What remains stands on the zero line, so an amount of -30 reaches from -30 to 0.
            spans.push_back({std::min(amount, 0.0), std::max(amount, 0.0)});
        }
    }
    return spans;
}

// Solid charts are seen from the front, where nothing is shortened.
Chart ReadyToRead(Chart chart) {
    chart.View.Rotation = 90;
    chart.View.Elevation = 0;
    chart.View.Oblique = true;
    // A format may hide its axes or turn their labels, but Picture needs the numbers and names of
    // both. Without them every check would fail for want of a scale.
    for (const auto axis : {Chart::X, Chart::Y}) {
        chart.Axes[axis].Visible = true;
        chart.Axes[axis].Standing = false;
        chart.Axes[axis].Font.Size = 9;
    }
    if (IsSolid(chart.Type)) {
        for (ChartSeries& series : chart.Series) series.LineStyle = 1;  // a dash may end at a value
    }
    return chart;
}

// Compares the drawn extent of each series in each row with the expected one. The amounts have to
// be those the chart was made from, and the chart should come from ReadyToRead.
void ExpectAmountsToBeRead(const Program& program, const Chart& chart,
                           const std::vector<std::vector<double>>& amounts) {
    const bool tens = chart.Axes[Chart::Y].Kind == ChartAxis::Scale::Logarithmic;
    const Picture picture(chart, program.Draw(chart));
    for (std::size_t row = 0; row < amounts.size(); ++row) {
        const std::vector<ValueSpan> expected = ExpectedSpans(chart, amounts[row]);
        for (std::size_t i = 0; i < expected.size(); ++i) {
            const int series = static_cast<int>(i);
            const ValueSpan seen = picture.Read(series, static_cast<int>(row));
            ValueSpan span = expected[i];
            // ReadAxis gives exponents on such an axis, so both ends are turned into exponents as
            // well. A bar that starts at 0 has no finite logarithm there, and an amount below 0
            // has none at all.
            if (tens) span = {std::log10(span.From), std::log10(span.To)};
            if (span.IsGap()) continue;  // nothing stands for it on such an axis
            EXPECT_NEAR(seen.From, span.From, picture.Precision(series)) << i << ", " << row;
            EXPECT_NEAR(seen.To, span.To, picture.Precision(series)) << i << ", " << row;
        }
    }
}

TEST(DrawnAmounts, StandAboveTheirYearsAndAreAsLargeAsTheAxisSays) {
    const Program program;
    int formats = 0;
    // One column, an odd number and all four. A single series is a case of its own, both for its
    // axis and for where its bars stand.
    for (const std::size_t columns : {1, 3, 4}) {
        std::vector<std::vector<double>> amounts = kAmounts;
        for (std::vector<double>& row : amounts) row.resize(columns);
        ForEachFormat(program, Figures(amounts), [&](const std::string& name, Chart chart) {
            if (!HasNamesAndValues(chart)) return;
            SCOPED_TRACE(name + " of " + std::to_string(columns));
            ++formats;
            ExpectAmountsToBeRead(program, ReadyToRead(std::move(chart)), amounts);
        });
    }
    // Guards against formats being passed over unnoticed, counted over all three numbers of
    // columns.
    EXPECT_GT(formats, 180);
}

// The average of the corners, which is the centre for marks and other even shapes. An outline with
// more corners on one side pulls it that way.
ChartSpot MiddleOf(const std::vector<ChartSpot>& outline) {
    ChartSpot middle;
    for (const ChartSpot& spot : outline) {
        middle.X += spot.X / static_cast<double>(outline.size());
        middle.Y += spot.Y / static_cast<double>(outline.size());
    }
    return middle;
}

// Where something of a series stands: the corners of its lines, and the middle of what a row has.
std::vector<ChartSpot> SpotsOf(const ChartDrawing& drawing, int series) {
    std::vector<ChartSpot> spots;
    for (const ChartShape& shape : drawing.Shapes) {
        if (shape.Series != series) continue;
        // A line that runs through all rows has its amounts at its corners. A shape with a row has
        // them at its middle, as marks and bubbles do.
        const bool line = shape.Part == ChartPart::Value && shape.Row < 0;
        if (line) spots.insert(spots.end(), shape.Outline.begin(), shape.Outline.end());
        if (shape.Row >= 0) spots.push_back(MiddleOf(shape.Outline));
    }
    return spots;
}

TEST(DrawnAmounts, StandWhereBothAxesSay) {
    const Program program;
    int formats = 0;
    ForEachFormat(program, Figures(kAmounts), [&](const std::string& name, Chart chart) {
        if (chart.Type != ChartType::XY && chart.Type != ChartType::Bubble) return;
        ++formats;
        const ChartDrawing drawing = program.Draw(chart);
        const Axis x = ReadAxis(chart, drawing, ChartLabel::Side::Centred,
                                [](const ChartSpot& spot) { return spot.X; });
        const Axis y = ReadAxis(chart, drawing, ChartLabel::Side::ToSpot,
                                [](const ChartSpot& spot) { return spot.Y; });
        // The first series takes its X from the first column and its Y from the second, so the
        // first row has to be found at 60, 20.
        const std::vector<ChartSpot> spots = SpotsOf(drawing, 0);
        for (const std::vector<double>& row : kAmounts) {
            EXPECT_TRUE(std::ranges::any_of(
                spots,
                [&](const ChartSpot& spot) {
                    // Both have to hold for the same spot. Each may be off by two points, measured
                    // on its own axis.
                    return std::abs(x.AmountAt(spot.X) - row[0]) < 2 * std::abs(x.PerPoint) &&
                           std::abs(y.AmountAt(spot.Y) - row[1]) < 2 * std::abs(y.PerPoint);
                }))
                << name << ": " << row[0] << ", " << row[1];
        }
    });
    EXPECT_GT(formats, 0);
}

// Around a middle: amounts by the distance from it, the years clockwise from the scale.
TEST(DrawnAmounts, StandAsFarOutAsTheScaleSays) {
    const Program program;
    std::vector<std::vector<double>> amounts = kAmounts;
    // A single series is enough, as its places around the middle are what is checked.
    for (std::vector<double>& row : amounts) row.resize(1);
    int formats = 0;
    ForEachFormat(program, Figures(amounts), [&](const std::string& name, Chart chart) {
        if (chart.Type != ChartType::Polar && chart.Type != ChartType::Radar) return;
        ++formats;
        SCOPED_TRACE(name);
        // Gives the X axis a plain pen so that its spokes are drawn. The middle is read from one
        // of them.
        chart.Axes[Chart::X].Grid = ChartPen{};
        const ChartDrawing drawing = program.Draw(chart);
        // Rings are closed and spokes are open. A spoke's first corner is the middle.
        const auto spoke = std::ranges::find_if(drawing.Shapes, [](const ChartShape& shape) {
            return shape.Part == ChartPart::Grid && !shape.Closed;
        });
        // Leaves only this call of the lambda, so the remaining formats are still tried.
        ASSERT_NE(spoke, drawing.Shapes.end());
        const ChartSpot middle = spoke->Outline[0];
        const auto distance = [&](const ChartSpot& spot) {
            return std::hypot(spot.X - middle.X, spot.Y - middle.Y);
        };
        const Axis scale =
            ReadAxis(chart, drawing, ChartLabel::Side::ToSpot, [&](const ChartSpot& at) {
                // The numbers end a little left of the scale, and 3 points bring them back to it
                // before the distance is taken.
                return distance({at.X + 3, at.Y});
            });
        const std::vector<ChartSpot> spots = SpotsOf(drawing, 0);
        for (std::size_t row = 0; row < amounts.size(); ++row) {
            // Five rows make steps of 72 degrees, so row 2 lies at 144, or at -144 if the chart
            // turns left.
            const double turn = 360.0 * static_cast<double>(row) / 5 * (chart.TurnLeft ? -1 : 1);
            EXPECT_TRUE(std::ranges::any_of(spots, [&](const ChartSpot& spot) {
                const double angle =
                    std::atan2(spot.Y - middle.Y, spot.X - middle.X) * 180 / std::numbers::pi;
                // Angles that differ by a full turn are the same direction. The remainder brings
                // -360.1 to -0.1, which a plain difference would count as far off.
                return std::abs(std::remainder(angle - chart.StartAngle - turn, 360)) < 1 &&
                       std::abs(scale.AmountAt(distance(spot)) - amounts[row][0]) <
                           2 * std::abs(scale.PerPoint);
            })) << amounts[row][0];
        }
    });
    EXPECT_GT(formats, 0);
}

// From above a relief has a color for each range of heights.
TEST(DrawnAmounts, HaveTheColorsOfTheirRangesInAContourChart) {
    const Program program;
    int formats = 0;
    ForEachFormat(program, Figures(kAmounts), [&](const std::string&, const Chart& chart) {
        if (chart.Type != ChartType::Contour || chart.Surface.ContourLines) return;
        ++formats;
        const ChartDrawing drawing = program.Draw(chart);
        std::vector<ChartColor> colors;
        ChartRect plot;
        for (const ChartShape& shape : drawing.Shapes) {
            // Legend boxes and legend texts come in the same order, so the next text belongs to
            // the color whose number is the count of ranges so far. This needs a different color
            // for each range.
            if (shape.Part == ChartPart::Legend) colors.push_back(shape.Fill.First);
            if (shape.Part != ChartPart::Axis) continue;
            const ChartSpot& corner = shape.Outline[0];
            // Corners 0 and 2 lie opposite each other, which gives place and size of the plot.
            plot = {corner.X, corner.Y, shape.Outline[2].X - corner.X,
                    shape.Outline[2].Y - corner.Y};
        }
        std::map<ChartColor, ValueSpan> ranges;
        for (const ChartLabel& label : drawing.Labels) {
            if (label.Part != ChartPart::Legend) continue;
            const std::size_t to = label.Text.find(" to ");
            ASSERT_NE(to, std::string::npos);
            // stod stops at the space, so "20 to 40" gives 20, and the 4 characters of " to " are
            // skipped to reach 40.
            ranges[colors.at(ranges.size())] = {std::stod(label.Text),
                                                std::stod(label.Text.substr(to + 4))};
        }
        for (std::size_t row = 0; row < 5; ++row) {
            for (std::size_t i = 0; i < 4; ++i) {
                // A hair towards the middle, as the outermost amounts lie on the frame.
                const double along = 0.001 + 0.998 * static_cast<double>(row) / 4;
                const double up = 0.001 + 0.998 * static_cast<double>(i) / 3;
                // Y grows downwards in a picture, so heights are taken off the bottom. Rows run
                // along the width and columns up the height.
                const ChartSpot spot{plot.X + along * plot.Width, plot.Bottom() - up * plot.Height};
                // Searched from the end, as later shapes are drawn over earlier ones and the last
                // that holds the spot is the one seen.
                const auto shape = std::find_if(
                    drawing.Shapes.rbegin(), drawing.Shapes.rend(), [&](const ChartShape& part) {
                        return part.Part == ChartPart::Value && Contains(part, spot);
                    });
                ASSERT_NE(shape, drawing.Shapes.rend());
                // A color that isn't in the legend makes at() throw, which fails the case.
                const ValueSpan& range = ranges.at(shape->Fill.First);
                EXPECT_GE(kAmounts[row][i], range.From - 0.5);
                EXPECT_LE(kAmounts[row][i], range.To + 0.5);
            }
        }
    });
    EXPECT_EQ(formats, 1);
}

// Sums the cross products of neighbouring corners, with the last joined to the first. A rectangle
// of 2 by 3 gives 12, which is halved to 6. The sign depends on the direction of the outline and
// is dropped.
double AreaOf(const std::vector<ChartSpot>& outline) {
    double twice = 0;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const ChartSpot& next = outline[(i + 1) % outline.size()];
        twice += outline[i].X * next.Y - next.X * outline[i].Y;
    }
    return std::abs(twice) / 2;
}

TEST(DrawnAmounts, ShareTheWholePie) {
    const Program program;
    const GraphData data = Figures({{60}, {20}, {-30}, {90}, {30}});
    int formats = 0;
    ForEachFormat(program, data, [&](const std::string& name, Chart chart) {
        if (!IsPie(chart.Type) || chart.Data.Rows.size() > 1) return;
        ++formats;
        SCOPED_TRACE(name);
        // Without a hole and with no slice pulled out, the slices fill one ellipse, so their areas
        // can be compared with it. With 60 sides the outline falls short of it by less than 0.2
        // percent.
        chart.Pie = {.Sides = 60, .Hole = 0};
        for (ChartSeries& slice : chart.Series) slice.Pull = 0;
        std::map<int, double> areas;
        ValueLimits across;
        ValueLimits down;
        for (const ChartShape& shape : program.Draw(chart).Shapes) {
            if (shape.Part != ChartPart::Value) continue;
            // Added up, as a slice may be drawn in more than one piece.
            areas[shape.Series] += AreaOf(shape.Outline);
            for (const ChartSpot& spot : shape.Outline) {
                across.Include(spot.X);
                down.Include(spot.Y);
            }
        }
        // The area of an ellipse from its width and height, so that pies seen at a slant fit too.
        const double circle =
            std::numbers::pi / 4 * (across.Highest - across.Lowest) * (down.Highest - down.Lowest);
        EXPECT_EQ(areas.count(2), 0U) << "no slice can show an amount below 0";
        for (const auto& [series, amount] :
             std::map<int, double>{{0, 60}, {1, 20}, {3, 90}, {4, 30}}) {
            // The amounts above 0 add up to 200, so 60 has to cover 0.30 of the circle and 90 has
            // to cover 0.45. The -30 is left out of the total.
            EXPECT_NEAR(areas[series] / circle, amount / 200, 0.005) << series;
        }
    });
    EXPECT_GT(formats, 0);
}

TEST(DrawnAmounts, AreWrittenBesideTheirBars) {
    const Program program;
    for (const int type : {0, 1}) {
        const GraphAssignment labelled{"001", "", StyleOfFormat(type, 1), false, type, 1};
        const Chart chart =
            MakeReportChart(Figures(kAmounts), &labelled, program.Formats, program.Settings);
        const ChartDrawing drawing = program.Draw(chart);
        int texts = 0;
        for (const ChartLabel& label : drawing.Labels) {
            if (label.Part != ChartPart::Label) continue;
            ++texts;
            const double amount = kAmounts[static_cast<std::size_t>(label.Row)]
                                          [static_cast<std::size_t>(label.Series)];
            // The minus stands before the dollar sign: -30 is written as "-$30".
            EXPECT_EQ(label.Text,
                      (amount < 0 ? "-$" : "$") + std::to_string(std::lround(std::abs(amount))));
            const ChartRect place = PlaceOf(label, SameWidthForAll);
            for (const ChartShape& bar : drawing.Shapes) {
                if (bar.Part != ChartPart::Value || bar.Series != label.Series) continue;
                // Only bars of the label's own series are looked at; it may stand in front of
                // another's.
                EXPECT_FALSE(Contains(bar, place.Middle())) << label.Text;
            }
        }
        // Five rows of four series make 20 labels; the other type shows one for each row.
        EXPECT_EQ(texts, type == 0 ? 20 : 5);
    }
}

// How the shapes of a series look, wherever they stand.
std::set<std::string> LooksOf(const ChartDrawing& drawing, int series, bool legend) {
    std::set<std::string> looks;
    for (const ChartShape& shape : drawing.Shapes) {
        const bool mark = shape.Part == ChartPart::Mark;
        const bool drawn = shape.Part == ChartPart::Value || shape.Part == ChartPart::Side ||
                           (mark && shape.Row >= 0);
        // Marks appear in both places. Those with a row stand in the plot, those without one in
        // the legend.
        const bool listed = shape.Part == ChartPart::Legend || (mark && shape.Row < 0);
        if (shape.Series != series || (legend ? !listed : !drawn)) continue;
        std::string look;
        // The space keeps numbers apart, as 1 and 23 would otherwise read like 12 and 3.
        const auto add = [&](auto part) { look += std::to_string(part) + " "; };
        add(static_cast<int>(shape.Fill.Is));
        // A filled shape is known by its fill, so its edge is left out. Series that differ in
        // nothing but their edges therefore count as alike.
        if (shape.Fill.Is != ChartFill::Kind::None) {
            add(shape.Fill.Number);
            add(shape.Fill.First);
            add(shape.Fill.Second);
            look += shape.Fill.Picture;
        } else {
            add(shape.Edge.Style);
            add(shape.Edge.Color);
            // In half points, so that tiny differences in width don't count as a different look.
            add(std::lround(2 * shape.Edge.Width));
        }
        // Corners are taken relative to the first, so marks of the same form and size are equal
        // wherever they stand.
        for (std::size_t i = 1; i < shape.Outline.size() && mark; ++i) {
            add(std::lround(shape.Outline[i].X - shape.Outline[0].X));
            add(std::lround(shape.Outline[i].Y - shape.Outline[0].Y));
        }
        looks.insert(look);
    }
    return looks;
}

void ExpectSeriesToDiffer(const ChartDrawing& drawing, int count) {
    for (const bool legend : {true, false}) {
        for (int a = 0; a < count; ++a) {
            const std::set<std::string> looks = LooksOf(drawing, a, legend);
            if (looks.empty()) continue;  // no legend, or an amount below 0 in a pie
            // Starts after a, so each pair is compared once.
            for (int b = a + 1; b < count; ++b) {
                EXPECT_NE(looks, LooksOf(drawing, b, legend))
                    << (legend ? "in the legend: " : "") << a << " and " << b;
            }
        }
    }
}

TEST(DrawnAmounts, OfTwoSeriesNeverLookAlike) {
    const Program program;
    // Ten series, more than kAmounts has, and none below 0, so each can have a slice in a pie.
    const std::vector<std::vector<double>> many(5, {9, 8, 7, 6, 5, 4, 3, 2, 1, 10});
    for (const auto& amounts : {kAmounts, many}) {
        ForEachFormat(program, Figures(amounts), [&](const std::string& name, Chart chart) {
            if (chart.Type == ChartType::Surface || chart.Type == ChartType::Contour) return;
            // All prices that rise are green, those of a second fund too.
            if (chart.Type == ChartType::HighLow && amounts == many) return;
            SCOPED_TRACE(name);
            const int count = static_cast<int>(ColumnsOfSeries(chart).size());
            ExpectSeriesToDiffer(program.Draw(chart), count);
            // Changes the chart itself, so the check in color has to come first.
            DrawInBlackAndWhite(chart, program.Settings.Palette());
            ExpectSeriesToDiffer(program.Draw(chart), count);
        });
    }
}

// Whether a part of the series shows that nothing drawn later covers.
bool IsSeen(const ChartDrawing& drawing, int series) {
    for (std::size_t i = 0; i < drawing.Shapes.size(); ++i) {
        const ChartShape& shape = drawing.Shapes[i];
        const bool value = shape.Part == ChartPart::Value || shape.Part == ChartPart::Side;
        // The extent of the shape in both directions, which needs at least one corner.
        const auto [left, right] = std::ranges::minmax(shape.Outline, {}, &ChartSpot::X);
        const auto [top, bottom] = std::ranges::minmax(shape.Outline, {}, &ChartSpot::Y);
        // A shape less than a point in width and height together is too small to count as seen.
        const bool isPoint = right.X - left.X + bottom.Y - top.Y < 1;
        if (!value || shape.Series != series || isPoint) continue;
        const ChartSpot middle = MiddleOf(shape.Outline);
        for (std::size_t corner = 1; corner < shape.Outline.size(); ++corner) {
            const ChartSpot& a = shape.Outline[corner - 1];
            const ChartSpot& b = shape.Outline[corner];
            // The edge of a closed shape is often shared with its neighbour, so the spot moves a
            // fifth of the way to the middle: from 10 towards 20 it lands on 12. An open line has
            // no inside, and its spot stays on it.
            const double inwards = shape.Closed ? 0.2 : 0;
            const ChartSpot spot{(a.X + b.X) / 2 * (1 - inwards) + middle.X * inwards,
                                 (a.Y + b.Y) / 2 * (1 - inwards) + middle.Y * inwards};
            // Shapes are listed in the order they are drawn, so only later ones can cover this
            // one, whatever series or part they belong to.
            const bool covered = std::any_of(
                drawing.Shapes.begin() + static_cast<std::ptrdiff_t>(i) + 1, drawing.Shapes.end(),
                [&](const ChartShape& later) { return Contains(later, spot); });
            // One free spot is enough. The middle of an edge that closes an outline isn't tried.
            if (!covered) return true;
        }
    }
    return false;
}

TEST(DrawnAmounts, OfNoSeriesAreHidden) {
    const Program program;
    // The same row six times, once with a small series between larger ones and once with each
    // series smaller than the one before. Whichever series stands in front, it must not hide the
    // others. kAmounts adds amounts below 0.
    const std::vector<std::vector<double>> steady(6, {60, 20, 30, 90});
    const std::vector<std::vector<double>> falling(6, {90, 60, 30, 20});
    for (const auto& amounts : {steady, falling, kAmounts}) {
        ForEachFormat(program, Figures(amounts), [&](const std::string& name, const Chart& chart) {
            if (!HasNamesAndValues(chart)) return;
            const ChartDrawing drawing = program.Draw(chart);
            for (int series = 0; series < static_cast<int>(ColumnsOfSeries(chart).size());
                 ++series) {
                EXPECT_TRUE(IsSeen(drawing, series)) << name << ": " << series;
            }
        });
    }
}

}  // namespace
}  // namespace zintra
